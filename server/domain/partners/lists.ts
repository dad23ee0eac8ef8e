/*
 * Reads the lists that suppliers, partners, inviters and experts see of partnerships and of the
 * money that comes from them. Each function builds a condition from the person who asks, lets the
 * database join, sort and cut the page, and then turns the rows into contract shapes with amounts
 * through yuan and times through timeText. Partners and suppliers go through one shared query that
 * differs in the side it joins, and the list of rewards and their sum share one condition. Nothing
 * is written here, so the functions can be called in any order.
 */
import { and, asc, desc, eq, gt, inArray, lte, min, ne, sql, sum, type SQL } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import type {
  AppliedShop,
  GoodsRechargeRecord,
  InvitedPartner,
  PartnerOrder,
  PartnerShop,
  ReceivedApplication,
} from '@contract/families/shoppingMall/partners'
import {
  applicationStates,
  waitingApplications,
  type ApplicationState,
} from '@contract/rules/application'
import { mallStates } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { statesIn } from '@contract/rules/orderStages'
import {
  partnerOrders,
  settlements,
  type PartnerOrderWay,
  type Settlement,
  type SettlementCode,
} from '@contract/rules/partner'
import { arrivedShares } from '@contract/rules/payment'
import { wordOf } from '@contract/rules/steps'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { holdsAll, isOneOf, placeOf, type PageWish } from '../../db/lists'
import { account, entry, orderParcel, partnership, product, share } from '../../db/schema'
import { figuresSince } from '../figures'

/**
 * The account table is joined twice in some queries, once for the other side and once for the
 * inviter, so the second one needs a name of its own.
 */
const inviterAccount = alias(account, 'inviter')

/**
 * Takes the amounts stored with the partnership itself, not the supplier's present settings, so a
 * row keeps showing what was agreed for it.
 */
const agreedFee = ({ price, agencyFee }: typeof partnership.$inferSelect) => ({
  price: yuan(price),
  agencyFee: yuan(agencyFee),
})

/** Applications that wait, before the latest that were decided. */
export async function receivedApplications(
  db: Db,
  supplierId: string,
): Promise<ReceivedApplication[]> {
  // The left join keeps applications without an inviter. Descending order on a boolean puts true
  // first, so waiting ones lead, and the limit of 500 cuts off the oldest decided ones before it
  // touches them.
  const rows = await db
    .select({ own: partnership, inviter: inviterAccount.name })
    .from(partnership)
    .leftJoin(inviterAccount, eq(inviterAccount.id, partnership.inviterId))
    .where(and(eq(partnership.supplierId, supplierId), ne(partnership.state, 'ended')))
    .orderBy(desc(isOneOf(partnership.state, waitingApplications)), desc(partnership.createTime))
    .limit(500)
  // An application is free only when both parts are zero: 500 goods money with no agency fee still
  // counts as paid. A missing inviter becomes an empty text.
  return rows.map(({ own, inviter }) => ({
    id: own.id,
    name: own.name,
    createTime: timeText(own.createTime),
    phone: own.phone,
    wechat: own.wechat,
    address: own.address,
    message: own.message,
    applicationState: Number(applicationStates[own.state as ApplicationState]),
    payType: own.payType,
    isFree: !(own.price + own.agencyFee),
    recharge: own.credited ? '1' : '0',
    inviteUserName: inviter ?? '',
    reward: yuan(own.reward),
    fee: agreedFee(own),
  }))
}

interface Search extends PageWish {
  queryName: string
  /**
   * Without a wish, as with any value but earliestFirst, the latest partnerships come first.
   */
  sort?: (typeof partnerOrders)[PartnerOrderWay]
}

/** The number of a supplier's products in a partner's shop. */
const taken = sql<number>`(select count(*)::int from ${product}
  where ${product.ownerId} = ${partnership.partnerId} and ${product.sourceProductId} <> ''
    and ${product.sourceUserId} = ${partnership.supplierId} and ${product.deletedTime} is null)`

/** Partnerships with whoever stands on the other side. */
function partnerships(db: Db, side: AnyPgColumn, whose: SQL | undefined, wish: Search) {
  const { limit, skipped } = placeOf(wish)
  // The caller's side column decides whose account is joined as the other one, and the name search
  // runs on that account. The count in taken refers to the partnership of the outer row, so it is
  // worked out per partnership. The id as second sort key keeps pages steady when two were made at
  // the same time.
  return db
    .select({ own: partnership, other: account, inviter: inviterAccount.name, num: taken })
    .from(partnership)
    .innerJoin(account, eq(account.id, side))
    .leftJoin(inviterAccount, eq(inviterAccount.id, partnership.inviterId))
    .where(and(whose, holdsAll(account.name, wish.queryName)))
    .orderBy(
      (wish.sort === partnerOrders.earliestFirst ? asc : desc)(partnership.createTime),
      partnership.id,
    )
    .limit(limit)
    .offset(skipped)
}

export async function partnersOf(db: Db, supplierId: string, wish: Search): Promise<PartnerShop[]> {
  // Only granted partnerships count here; those that wait, were refused or have ended are left
  // out.
  const theirs = and(eq(partnership.supplierId, supplierId), eq(partnership.state, 'granted'))
  const rows = await partnerships(db, partnership.partnerId, theirs, wish)
  // Contacts typed in the application win over those of the account, which fill in where the
  // application has none.
  return rows.map(({ own, other, inviter, num }) => ({
    userId: other.id,
    name: other.name,
    head: other.head,
    time: timeText(own.createTime),
    phone: own.phone || other.telephone,
    wechat: own.wechat || other.wechat,
    address: own.address,
    num,
    distributorId: own.id,
    recharge: own.credited ? '1' : '0',
    inviteUserName: inviter ?? '',
    reward: yuan(own.reward),
    fee: agreedFee(own),
  }))
}

export async function suppliersOf(
  db: Db,
  partnerId: string,
  { state, ...wish }: Search & { state: string },
): Promise<AppliedShop[]> {
  // The state arrives as a code and is turned back into the stored word. The assertion relies on
  // the caller passing one of the codes in applicationStates.
  const theirs = and(
    eq(partnership.partnerId, partnerId),
    eq(partnership.state, wordOf(applicationStates, state)!),
  )
  const rows = await partnerships(db, partnership.supplierId, theirs, wish)
  // The figures are fetched in one call for all shops of the page, and then looked up by id while
  // the rows are mapped.
  const shops = rows.map(({ other }) => other.id)
  const figures = await figuresSince(db, shops, { all: '' })
  return rows.map(({ own, other, num }) => ({
    userId: other.id,
    head: other.head,
    name: other.name,
    time: timeText(own.createTime),
    shopProNum: figures(other.id).all.products,
    num,
  }))
}

/**
 * A partnership carries its reward from before it is earned, so the credited flag decides. Both
 * the list and the sum use this condition, which keeps the total in step with the rows; the state
 * is not asked.
 */
const rewarded = (inviterId: string) =>
  and(eq(partnership.inviterId, inviterId), partnership.credited)

/** The partners whom somebody has brought, each with the reward. */
export async function invitedBy(db: Db, inviterId: string, wish: PageWish) {
  const { limit, skipped } = placeOf(wish)
  const rows = await db
    .select({ own: partnership, head: account.head, name: account.name })
    .from(partnership)
    .innerJoin(account, eq(account.id, partnership.partnerId))
    .where(rewarded(inviterId))
    .orderBy(desc(partnership.createTime), partnership.id)
    .limit(limit)
    .offset(skipped)
  return rows.map(({ own, head, name }): InvitedPartner => {
    return { head, name, createTime: timeText(own.createTime), price: yuan(own.reward) }
  })
}

export async function rewardsOf(db: Db, inviterId: string) {
  const [row] = await db
    .select({ cents: sum(partnership.reward).mapWith(Number) })
    .from(partnership)
    .where(rewarded(inviterId))
  // A sum over no rows is null in SQL, which reads as zero here.
  return yuan(row?.cents ?? 0)
}

/** A partner's payments to a supplier, the latest first. */
export async function paidIn(
  db: Db,
  { partnerId, supplierId }: { partnerId: string; supplierId: string },
): Promise<GoodsRechargeRecord[]> {
  // Only positive entries are payments in; money that was used up or taken back has no place in
  // this list.
  const rows = await db
    .select()
    .from(entry)
    .where(
      and(
        eq(entry.owner, partnerId),
        inArray(entry.kind, ['goodsMoney', 'agencyFee']),
        eq(entry.at, supplierId),
        gt(entry.cents, 0),
        eq(entry.category, 201),
      ),
    )
    .orderBy(desc(entry.time), desc(entry.kind))
    .limit(1000)
  return rows.map(({ ofId, transferId, title, cents, time }) => {
    const createTime = timeText(time)
    // Cuts the month out of the text: "2020-12-31 23:59:59" gives 12, and "03" becomes 3.
    const mon = Number(createTime.slice(5, 7))
    return { mon, orderId: ofId || transferId, title, price: yuan(cents), createTime }
  })
}

/**
 * The condition for each settlement and the words shown with it. Held shares are split by how far
 * the parcel is, while arrived and returned ones are known by the share alone.
 */
const stages: Record<Settlement, [SQL | undefined, string]> = {
  unsent: [
    and(eq(share.state, 'held'), isOneOf(orderParcel.state, statesIn(mallStates, 'unsent'))),
    '等待发货',
  ],
  travelling: [
    and(eq(share.state, 'held'), isOneOf(orderParcel.state, statesIn(mallStates, 'travelling'))),
    '收货后到账',
  ],
  paid: [inArray(share.state, arrivedShares), '已到账'],
  refunded: [eq(share.state, 'takenBack'), '订单已退款'],
}

/**
 * The earnings of others from a shop's sales, an order a row; an expert reads the own ones, by buyers.
 * A partner pays its own experts, and nobody else does for sales through it.
 */
export async function commissionsOf(
  db: Db,
  { userId, kind }: Caller,
  { role, type, ...wish }: PageWish & { role: 'partner' | 'expert'; type: SettlementCode },
): Promise<PartnerOrder[]> {
  const { limit, skipped } = placeOf(wish)
  const [stands, text] = stages[wordOf(settlements, type)!]
  const isOwn = kind === 'expert'
  // A partner is found by the parcels sold through it, any other shop by the shares of its own
  // supply. For experts such a shop sees direct sales only, as the partner answers for the rest.
  const payer =
    kind === 'partner'
      ? eq(orderParcel.distributorId, userId)
      : and(
          eq(share.supplierId, userId),
          role === 'expert' ? eq(orderParcel.distributorId, '') : undefined,
        )
  // A row gathers several shares, so the smallest id stands for the group. It is also what a
  // reader sends back as `after` to go on from that row.
  const id = min(share.id)
  // Looks up the time of the share where the last page ended. Without `after` this is falsy, and
  // neither of the two conditions below applies.
  const last =
    wish.after && sql`(select ${share.time} from ${share} where ${share.id} = ${wish.after})`
  // Paging needs two steps: the where clause drops later shares early but keeps those of the same
  // time, and the having clause compares time and group id together, since the smallest id is
  // known only after grouping. It must match the sort order, or rows would be skipped or repeated.
  // The joined account is the buyer for an expert and the earner for a shop.
  const rows = await db
    .select({
      id,
      head: account.head,
      name: account.name,
      time: min(orderParcel.createTime),
      cents: sum(share.cents).mapWith(Number),
    })
    .from(share)
    .innerJoin(orderParcel, eq(orderParcel.id, share.parcelId))
    .innerJoin(account, eq(account.id, isOwn ? share.payerId : share.userId))
    .where(
      and(
        isOwn ? eq(share.userId, userId) : payer,
        eq(share.role, role),
        stands,
        last ? lte(share.time, last) : undefined,
      ),
    )
    .groupBy(share.time, share.ofId, account.id)
    .having(last ? sql`(${share.time}, ${id}) < (${last}, ${wish.after})` : undefined)
    .orderBy(desc(share.time), desc(id))
    .limit(limit)
    .offset(skipped)
  // The type and text are the same in all rows, because one settlement is asked for at a time. The
  // id can't be null, as a group has at least one share.
  return rows.map(({ time, cents, ...row }) => {
    return {
      ...row,
      id: row.id!,
      createTime: timeText(time),
      type: Number(type),
      rebate: yuan(cents),
      text,
    }
  })
}
