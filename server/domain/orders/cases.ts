/*
 * Reads after-sale cases for their buyers, for the shops that send the goods and for those who
 * sold them for others, and turns the rows into the records of the API. The three lists differ
 * only in their condition on whose cases are meant; `page` adds the state filter and the paging to
 * it. `caseFor` joins the same three kinds of condition with `or` to find a single case. Both ways
 * end in `caseRecords`, which loads what belongs to the whole batch first and then puts each
 * record together in memory.
 */
import { and, desc, eq, exists, inArray, or, type SQL } from 'drizzle-orm'
import type { AfterSaleCase } from '@contract/families/afterSaleApi'
import {
  afterSaleKinds,
  afterSaleStates,
  casesOfQuery,
  type CaseFacts,
} from '@contract/rules/afterSale'
import { paymentCodes } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { behind, placeOf, type PageWish } from '../../db/lists'
import { afterSale, shopOrder } from '../../db/schema'
import { refuse } from '../../refusal'
import { waysBack } from '../wallet/refunds'
import { expertShares } from '../wallet/shares'
import { hiddenMark, isBroughtBy, isCaseOf, sentBy, type Order, type RefundCase } from './order'
import { aheadBack, dueFor, gather, savedOn } from './records'

/** Where a case stands, as the rules ask. */
export const caseFactsOf = (row: RefundCase, { offline }: Order): CaseFacts => ({
  offline,
  silence: row.silence,
  state: row.state,
  allAddress: row.returnAddress,
  createTimestamp: +row.createTime,
  examineTimestamp: +(row.examineTime ?? 0),
  deliveryTimestamp: +(row.postTime ?? 0),
})

/**
 * Keeps the order of `cases`. The order, the item and the parcel of each case have to be among the
 * gathered ones, as the lookups assert them with `!`. The price shown is the sum already returned,
 * and as long as `returned` is null it is what `dueFor` works out.
 */
async function caseRecords(db: Db, caller: Caller, cases: RefundCase[]): Promise<AfterSaleCase[]> {
  // An empty page needs no queries, and `caseFor` relies on the empty list to notice that nothing
  // was found.
  if (!cases.length) return []
  const ids = cases.map(({ orderId }) => orderId)
  const orders = await gather(
    db,
    await db.select().from(shopOrder).where(inArray(shopOrder.id, ids)),
  )
  // Gives a function that is asked for each order id below, so the query runs once for the batch
  // and not once per case.
  const wayBack = await waysBack(db, ids)
  const isExpert = caller.kind === 'expert'
  const shares = isExpert ? await expertShares(db, caller.userId, ids) : []
  return cases.map((row) => {
    const gathered = orders.find((one) => one.order.id === row.orderId)!
    const { order, items, parcels, settled } = gathered
    const item = items.find(({ id }) => id === row.itemId)!
    const parcel = parcels.find(({ id }) => id === row.parcelId)!
    // Decides whether a commission is shown at all: a caller who is the buyer of the case gets an
    // empty `rebate`, even one who also sells.
    const sells = row.buyerId !== caller.userId
    // An expert reads the own part of an item, and not what a partner has of it.
    const earned = shares.filter(({ itemId }) => itemId === row.itemId)
    // Shares are in cents, and an item may have several of them for the same expert, hence the
    // sum.
    const commission = isExpert ? sum(earned, ({ cents }) => cents) : item.commission
    return {
      ...caseFactsOf(row, order),
      afterSaleId: row.id,
      orderId: row.orderId,
      isReturnGoods: afterSaleKinds[row.kind],
      state: afterSaleStates[row.state],
      reason: row.reason,
      explanation: row.explanation,
      images: row.images.join(),
      returnPrice: yuan(row.returned ?? dueFor(gathered, item, parcel)),
      wayBack: wayBack(row.orderId),
      aheadBack: aheadBack(settled.filter(({ itemId }) => itemId === item.id)),
      savedPrice: yuan(savedOn(item, parcel)),
      rebate: sells && commission ? yuan(commission) : '',
      goodsPrice: yuan(item.price),
      num: String(item.num),
      color: item.color,
      size: item.size,
      skuImage: item.image,
      productName: item.name,
      shopName: order.sellerName,
      sellerId: order.sellerId,
      userHead: order.buyerHead,
      userName: order.buyerName,
      buyId: order.buyerId,
      buyHead: order.buyerHead,
      buyName: order.buyerName,
      distributionOrderId: row.distributorId && row.parcelId,
      distributorUserId: row.distributorId,
      paymentMethod: order.offline
        ? paymentCodes.parties
        : order.paidBy && paymentCodes[order.paidBy],
      types: row.images.length ? '2' : '1',
      createTime: timeText(row.createTime),
      examineTime: timeText(row.examineTime),
      examineRemark: row.examineRemark,
      returnTime: row.state === 'refunded' ? timeText(row.endTime) : '',
      receivingName: row.returnName,
      receivingPhone: row.returnPhone,
      logisticsCode: row.logisticsCode,
      logisticsNumber: row.logisticsNumber,
      logisticsName: row.logisticsCompany,
      logisticsCompany: row.logisticsCompany,
    }
  })
}

interface CasesWish extends PageWish {
  queryState?: number
}

async function page(
  db: Db,
  caller: Caller,
  { queryState = 0, ...wish }: CasesWish,
  whose: SQL | undefined,
) {
  // A wish without `queryState`, or with 0, asks for cases in any state; `and` leaves out the
  // undefined condition.
  const states = queryState ? inArray(afterSale.state, casesOfQuery(queryState)) : undefined
  const { limit, skipped } = placeOf(wish)
  // The id breaks ties between cases of the same moment. `behind` gets the same two columns in the
  // same order, so the next page can go on exactly after the last case of this one.
  const cases = await db
    .select()
    .from(afterSale)
    .where(and(whose, states, behind(afterSale.createTime, afterSale.id, wish.after)))
    .orderBy(desc(afterSale.createTime), desc(afterSale.id))
    .limit(limit)
    .offset(skipped)
  return { list: await caseRecords(db, caller, cases) }
}

export const casesOfBuyer = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, eq(afterSale.buyerId, caller.userId))

/**
 * Which column hides a case depends on the caller, so one party can clear its list while another
 * still sees the case. `caseFor` doesn't look at this mark, so a hidden case can still be opened
 * by its id.
 */
export const casesOfSupplier = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, and(sentBy(caller, afterSale), eq(afterSale[hiddenMark(caller)], false)))

/** Cases of goods that the caller sold for others: a partner in its shop, an expert by bringing the buyer. */
function ofDistributor(db: Db, { kind, userId, shopId }: Caller) {
  // Everybody but an expert is matched by shop, with the id that the case itself carries, so the
  // order isn't needed.
  if (kind !== 'expert') return eq(afterSale.distributorId, shopId)
  const brought = and(
    eq(shopOrder.id, afterSale.orderId),
    // The index of cases goes by their buyers.
    eq(shopOrder.buyerId, afterSale.buyerId),
    isBroughtBy(userId),
  )
  // With `exists` the outer query still selects from cases alone, so it yields plain case rows and
  // each of them once.
  return and(
    isCaseOf(userId),
    exists(db.select({ id: shopOrder.id }).from(shopOrder).where(brought)),
  )
}

export const casesOfDistributor = (db: Db, caller: Caller, wish: CasesWish) =>
  page(db, caller, wish, ofDistributor(db, caller))

/**
 * A case of strangers and an id that doesn't exist end in the same refusal, so the answer doesn't
 * tell which of them it was.
 */
export async function caseFor(db: Db, caller: Caller, id: string) {
  const theirs = or(
    eq(afterSale.buyerId, caller.userId),
    sentBy(caller, afterSale),
    ofDistributor(db, caller),
  )
  const cases = await db
    .select()
    .from(afterSale)
    .where(and(eq(afterSale.id, id), theirs))
  const [record] = await caseRecords(db, caller, cases)
  return record ?? refuse('售后申请不存在')
}
