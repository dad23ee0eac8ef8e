/*
 * Tells callers how their sales went: `salesSummary` gives totals for all time, the month and the
 * day, `salesList` the single sales. The summary works from stored figures, except that an
 * expert's pieces, turnover and customers are counted from the shares. The list takes a page of
 * paid parcels that `soldBy` assigns to the caller, loads the shares of their orders and works out
 * each row in memory. Amounts stay in cents until `yuan` writes them out.
 */
import { and, desc, eq, gte, inArray, sql, type SQL } from 'drizzle-orm'
import type { SalesStatRow, SalesSummary } from '@contract/families/shoppingMall/sales'
import type { AccountKind } from '@contract/rules/account'
import { yuan } from '@contract/rules/money'
import { isStanding, standingShares } from '@contract/rules/payment'
import { sum } from '@contract/rules/sum'
import { saleStates, type SaleState } from '@contract/rules/wallet'
import { startOf, timeText } from '../../clock'
import type { Caller } from '../../context'
import { readRows, type Db } from '../../db/connection'
import { isOneOf, type PageWish } from '../../db/lists'
import { account, orderParcel, share, shopOrder } from '../../db/schema'
import { found } from '../../refusal'
import { bookOf, figuresSince, incomeOf, periods, type Figures } from '../figures'
import { agencyFeesBack } from '../wallet/agencyFee'
import { gains, totalOf, type Share } from '../wallet/shares'

/**
 * Names are joined with a comma, so a head office answers '公司总部,自营店铺'. The `Record` type makes a
 * new account kind fail to compile until it has an entry here.
 */
const roleNames: Record<AccountKind, string[]> = {
  buyer: ['普通用户'],
  seller: ['自营店铺'],
  partner: ['合伙人'],
  expert: ['达人'],
  head: ['公司总部', '自营店铺'],
  store: ['下级店铺', '自营店铺'],
  staff: ['公司员工'],
  gone: [],
}

export async function salesSummary(db: Db, caller: Caller): Promise<SalesSummary> {
  const { userId } = caller
  const [person] = await db
    .select({ head: account.head, name: account.name })
    .from(account)
    .where(eq(account.id, userId))
  const book = bookOf(caller)
  // The caller and the book can be two different ids. Income, pieces and distribution are read for
  // the first, the number of customers for the second.
  const figuresOf = await figuresSince(db, [userId, book], periods())
  const { all, mon, day } = figuresOf(userId)
  const sold =
    caller.kind === 'expert'
      ? await soldByExpert(db, userId)
      : { all, mon, day, customers: figuresOf(book).all.customers }
  // Income includes what partners' sales brought, which is reported separately below. A seller
  // with 318 from own sales and 120 from a partner's has an income of 438 and shows 318 here.
  const profit = (figures: typeof all) =>
    yuan(incomeOf(figures) - figures.distributionIncome) || '0'
  const fees = all.distributionIncome ? await agencyFeesBack(db, userId) : []
  const distributed = (figures: typeof all, since?: 'month' | 'day') => {
    // The fees are loaded once and cut to each period here, so that the day's profit loses just
    // the fees of orders paid that day.
    const counted = since ? fees.filter(({ payTime }) => payTime >= startOf(since)) : fees
    return yuan(figures.distributionIncome - totalOf(counted)) || '0'
  }
  return {
    ...found(person, '账号不存在'),
    roles: roleNames[caller.kind].join(),
    allProfit: profit(all),
    monProfit: profit(mon),
    dayProfit: profit(day),
    allSales: sold.all.soldPieces,
    monSales: sold.mon.soldPieces,
    daySales: sold.day.soldPieces,
    allUserNum: sold.customers,
    allSalesVolume: yuan(sold.all.turnover) || '0',
    distributionProfit: distributed(all),
    distributionMonProfit: distributed(mon, 'month'),
    distributionDayProfit: distributed(day, 'day'),
    distributionAllSales: all.distributedPieces,
    distributionMonSales: mon.distributedPieces,
    distributionDaySales: day.distributedPieces,
  }
}

/**
 * The sales that an expert has brought to shops. Figures count them for those shops; here they are summed
 * up from the payments.
 */
async function soldByExpert(db: Db, userId: string) {
  const stands = isOneOf(share.state, standingShares)
  const sold = (since?: Date) => {
    // The filter is part of the aggregate and so has to stand inside `coalesce`, which turns the
    // null that `sum` gives for a period without sales into 0.
    const counted = since ? sql`filter (where time >= ${since.toISOString()})` : sql``
    return sql`json_build_object('soldPieces', coalesce(sum(pieces) ${counted}, 0),
      'turnover', coalesce(sum(cents) ${counted}, 0))`
  }
  type Sold = Pick<Figures, 'soldPieces' | 'turnover'>
  // The inner query makes one line per item. Its money is divided among shares, so cents are added
  // up, but each share repeats the pieces, so those are taken once with `max`. With 31.8 for the
  // expert and 286.2 for the shop, 2 pieces give 31800 cents and still 2 pieces, not 4. The
  // expert's share merely selects the parcels; the turnover sums the standing shares of all roles.
  const [row] = await readRows<{ customers: number } & Record<'all' | 'mon' | 'day', Sold>>(
    db,
    sql`
    select ${sold()} as all, ${sold(startOf('month'))} as mon, ${sold(startOf('day'))} as day,
      count(distinct payer)::int as customers
    from (
      select min(${share.payerId}) as payer, min(${share.time}) as time,
        sum(${share.cents}) as cents, max(${share.pieces}) as pieces
      from ${share} where ${stands} and (${share.ofId}, ${share.parcelId}) in (
        select ${share.ofId}, ${share.parcelId} from ${share}
        where ${and(eq(share.userId, userId), eq(share.role, 'expert'), stands)})
      group by ${share.parcelId}, ${share.itemId}
    ) item`,
  )
  // An aggregate without an outer `group by` answers exactly one row, even if no parcel matches.
  return row!
}

/**
 * Whose sales these are; what stands in the text finds its own index. Staff read those that they brought to the
 * company where they work now, and none of its partners'.
 */
function soldBy({ kind, userId, shopId }: Caller, distributed: boolean): SQL | undefined {
  // This is decided before the kind of caller. It compares with the caller's own id, not the
  // shop's, so staff don't get the company's distributed sales.
  if (distributed)
    return and(eq(orderParcel.supplierId, userId), sql`${orderParcel.distributorId} <> ''`)
  if (kind === 'staff')
    return and(
      eq(orderParcel.staffId, userId),
      sql`${orderParcel.staffId} <> ''`,
      eq(orderParcel.supplierId, shopId),
    )
  if (kind === 'partner')
    return and(eq(orderParcel.distributorId, userId), sql`${orderParcel.distributorId} <> ''`)
  // Shares of any state qualify, unlike in `soldByExpert`: a refunded sale leaves the sums but
  // keeps its row.
  if (kind === 'expert')
    return sql`${orderParcel.id} in (select ${share.parcelId} from ${share}
      where ${and(eq(share.userId, userId), eq(share.role, 'expert'))})`
  // An empty distributor marks a sale without a partner, which keeps this list and the distributed
  // one from sharing a row.
  return and(eq(orderParcel.supplierId, shopId), eq(orderParcel.distributorId, ''))
}

interface SalesWish extends PageWish {
  /** Sales of partners, with the shop's goods. */
  distributed: boolean
  since?: 'month' | 'day'
}

/** Sales that were paid, the latest first, each with the caller's part of the money. */
export async function salesList(
  db: Db,
  caller: Caller,
  { distributed, since, limit = 10, offset = 1 }: SalesWish,
): Promise<SalesStatRow[]> {
  // `offset` is a page number that starts at 1: page 3 with a limit of 10 skips 20 rows. The id
  // settles the order of parcels paid at the same moment, so that pages don't overlap.
  const rows = await db
    .select({ parcel: orderParcel, order: shopOrder })
    .from(orderParcel)
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        soldBy(caller, distributed),
        eq(orderParcel.side, 'mall'),
        sql`${orderParcel.payTime} is not null`,
        since && gte(orderParcel.payTime, startOf(since)),
      ),
    )
    .orderBy(desc(orderParcel.payTime), desc(orderParcel.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  if (!rows.length) return []
  const orderIds = rows.map(({ order }) => order.id)
  const shares = await db.select().from(share).where(inArray(share.ofId, orderIds))
  const fees = distributed ? await agencyFeesBack(db, caller.shopId, orderIds) : []
  return rows.map(({ parcel, order }) => {
    const all = shares.filter(({ parcelId }) => parcelId === parcel.id)
    const standing = all.filter(isStanding)
    // Goods that were refunded don't count; a sale of which nothing is left tells what it was.
    const parts = standing.length ? standing : all
    // What staff earn is noted on the shop's shares, so for them those are the ones to look
    // through.
    const earner = caller.kind === 'staff' ? caller.shopId : caller.userId
    const mine = parts.filter(({ userId }) => userId === earner)
    // This differs from `mine` only when everything was refunded. Then `mine` still names the
    // income, while the empty `kept` adds nothing to the profit.
    const kept = mine.filter(isStanding)
    const fee = totalOf(fees.filter(({ orderId }) => orderId === order.id))
    const of = (role: Share['role']) => parts.filter((part) => part.role === role)
    // Keyed by item, because each share repeats the pieces: one piece divided between supplier and
    // partner counts as 1, not 2.
    const items = new Map(parts.map(({ itemId, pieces }) => [itemId, pieces]))
    // The price sums everybody's parts, the profit just the caller's. A phone number of exactly 11
    // digits loses its middle ones, as in 138****0001; others stay as they are. `paidBefore`
    // checks the length first, since `every` is true for an empty list.
    return {
      id: parcel.id,
      orderId: order.id,
      name: order.buyerName || order.receivingName,
      phone: order.receivingPhone.replace(/^(\d{3})\d{4}(?=\d{4}$)/, '$1****'),
      time: timeText(distributed ? parcel.createTime : parcel.payTime),
      price: sumOf(parts),
      // The bonus for a customer who paid in ahead came from the shop itself.
      profit:
        caller.kind === 'staff'
          ? staffPartOf(kept.filter(({ staffId }) => staffId === caller.userId))
          : yuan(totalOf(kept.filter(({ source }) => source !== 'bonus')) - fee) || '0',
      // A sale that brings the caller nothing is one all the same.
      state: saleStates[stateOf(kept.length ? kept : standing)],
      incomeName:
        gains[mine[0]?.role ?? (caller.kind === 'partner' ? 'partner' : 'supplier')].title,
      paidBefore: kept.length > 0 && kept.every(({ source }) => source === 'goodsMoney'),
      num: sum(items.values()),
      partnerCommission: sumOf(of('partner')),
      agency: yuan(fee) || '0',
    }
  })
}

/** Each share of an item tells the staff's earnings by the whole item. */
function staffPartOf(shares: Share[]) {
  // The map keeps one entry per item. If two shares of an item both say 1590, the employee earned
  // 15.9 and not 31.8.
  const earned = new Map(shares.map(({ itemId, staffEarnings }) => [itemId, staffEarnings]))
  return yuan(sum(earned.values())) || '0'
}

const sumOf = (shares: Share[]) => yuan(totalOf(shares)) || '0'

function stateOf(kept: Share[]): SaleState {
  if (!kept.length) return 'givenBack'
  const states = kept.map(({ state }) => state)
  // The order of these checks decides mixed sales: while one share is held, the whole sale is on
  // its way, even if another is released.
  if (states.includes('held')) return 'onItsWay'
  if (states.includes('released')) return 'inWallet'
  // What remains is neither held nor released. A single share from stored value or a bonus is
  // enough to call the whole sale `storedValue`.
  const isPaidAhead = kept.some(({ source }) => ['storedValue', 'bonus'].includes(source))
  return isPaidAhead ? 'storedValue' : 'settled'
}
