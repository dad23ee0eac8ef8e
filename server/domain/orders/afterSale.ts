import { and, eq, gte, inArray, lt, ne, or, sql } from 'drizzle-orm'
import {
  addressDeadline,
  afterSaleStates,
  afterSaleSteps,
  caseDeadlines,
  lacksAddress,
  mayAsk,
  obstacleTo,
  openCases,
  secondsLeftInCase,
  silenceAbout,
  type AfterSaleKind,
  type AfterSaleState,
  type AfterSaleStep,
} from '@contract/rules/afterSale'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { isIn } from '@contract/rules/orderStages'
import { missing, needs } from '@contract/rules/needs'
import { keysOf } from '@contract/rules/steps'
import { isByHand } from '@contract/rules/tracking'
import { ago, day, now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import { forgetMade } from '../../db/once'
import { given, prepared } from '../../db/prepared'
import { eachAlone, transaction } from '../../db/transaction'
import { address, afterSale, balance, orderItem, shopOrder } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { notify } from '../../notices'
import { leftAmong, readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { addressOf, findAddress, listAddresses, usualAddress } from '../addresses/addresses'
import { checkStep, takeStep, type Machine } from '../steps'
import { onMoney } from '../wallet/ledger'
import { dueFromSeller, openCasesOf } from '../wallet/returns'
import { ShortWallet } from '../wallet/shares'
import { caseFactsOf } from './cases'
import { checkNumber, fateOfParcel } from './couriers'
import {
  casesOf,
  followParcels,
  forgetOrder,
  hiddenMark,
  itemsOf,
  lockedOrder,
  notifyOf,
  orderOfBuyer,
  parcelsOf,
  refundStateOf,
  sends,
  stepParcels,
  type Order,
  type Parcel,
  type RefundCase,
} from './order'
import { refundItems } from './refund'
import { isLongOverdue, timeToSendAgain, waitLonger } from './timeToSend'

/** A wish for money back, with the order and the parcel that it is about. */
interface Case extends RefundCase {
  order: Order
  parcel: Parcel
}
const factsOf = (one: Case) => caseFactsOf(one, one.order)

const machine: Machine<AfterSaleState> = {
  table: afterSale,
  steps: afterSaleSteps,
  stands: {
    applied: '该申请等待商家处理',
    rejected: '该申请已被驳回',
    approved: '该申请已通过，等待买家寄回商品',
    owed: '该申请等待商家退款',
    refunded: '该申请已退款',
    withdrawn: '该申请已撤销',
    posted: '买家已寄回商品',
  },
}
function checkCase(one: Case, name: AfterSaleStep) {
  checkStep(machine, name, one.state)
  const obstacle = obstacleTo(name, factsOf(one))
  if (obstacle) refuse(obstacle)
}
function move(db: Db, one: Case, name: AfterSaleStep, changes: Partial<RefundCase> = {}) {
  checkCase(one, name)
  return takeStep(db, machine, [one], name, changes)
}
/** Ends a wish without the money; whoever may ask again may do it in the same words. */
async function endWish(
  db: Db,
  one: Case,
  name: 'reject' | 'withdraw',
  changes: Partial<RefundCase> = {},
) {
  await move(db, one, name, { ...changes, endTime: now() })
  await forgetMade(db, [one.buyerId], one.id)
}

/** Tells one side what the other did about a case. */
async function tellOf(db: Db, one: Case, whom: 'buyerId' | 'supplierId', title: string) {
  const { order, parcel } = one
  const items = (await itemsOf(db, order.id)).filter(({ id }) => id === one.itemId)
  // The next step is taken there; the screen finds the side of whoever comes.
  const open = `/pages/shopMall/order/aftersaleInfo_buy?id=${one.id}`
  await notifyOf(db, order, items, parcel, one[whom], title, open)
}

interface Wish {
  orderId: string
  itemId: string
  kind: AfterSaleKind
  reason: string
  explanation?: string
  images?: string[]
}

/** Before an item is sent only its money can come back; once it has arrived, the goods can too. */
export async function applyForRefund(db: Db, caller: Caller, wish: Wish) {
  const order = await orderOfBuyer(db, caller, wish.orderId)
  // What is sold from an album is settled by its seller.
  if (order.side === 'album') refuse('该商品暂不能申请售后')
  const item = found((await itemsOf(db, order.id)).find(({ id }) => id === wish.itemId))
  const parcelNow = async () =>
    (await parcelsOf(db, order.id)).find(({ id }) => id === item.parcelId)!
  let parcel = await parcelNow()
  const cases = await casesOf(db, order.id)
  if (!mayAsk(refundStateOf(order, parcel, item, cases))) refuse('该商品已申请过售后')
  const isDenied = isIn(parcel.state, 'travelling') && isByHand(parcel)
  if (isDenied) {
    // Whoever got nothing says so by this wish.
    const again = timeToSendAgain(order, parcel, { onlySaid: true })
    await stepParcels(db, order, [parcel], 'fail', again)
    await followParcels(db, order)
    parcel = await parcelNow()
  }
  if (isIn(parcel.state, 'travelling')) refuse('商品正在运输途中，请确认收货后再申请')
  if (isIn(parcel.state, 'unsent') ? wish.kind === 'return' : !isIn(parcel.state, 'received'))
    refuse('该商品暂不能申请售后')
  if ((await leftAmong(db, [parcel.supplierId])).length) refuse('商家已注销账号，无法再申请售后')
  const { supplierId, staffId, distributorId, receivingTime } = parcel
  const former = cases.filter(
    ({ itemId, createTime }) => itemId === item.id && receivingTime && createTime >= receivingTime,
  )
  const [row] = await db
    .insert(afterSale)
    .values({
      ...wish,
      id: newId(),
      parcelId: parcel.id,
      supplierId,
      staffId,
      distributorId,
      buyerId: caller.userId,
      silence: silenceAbout(wish.kind, receivingTime, former, now()),
      createTime: now(),
    })
    .returning()
  await waitLonger(db, order, [parcel])
  const told = isDenied
    ? '买家未收到当面交付的商品并申请退款，订单已恢复为待发货，请及时处理'
    : '买家申请退款，请及时处理'
  await tellOf(db, { ...row!, order, parcel }, 'supplierId', told)
  return row!.id
}

/** A case under the lock of its order, because money may follow. */
async function lockedCase(db: Db, id: string): Promise<Case> {
  const read = async () =>
    found((await db.select().from(afterSale).where(eq(afterSale.id, id)))[0], '售后申请不存在')
  const order = await lockedOrder(db, (await read()).orderId)
  const row = await read()
  const parcel = (await parcelsOf(db, order.id)).find((one) => one.id === row.parcelId)!
  return { ...row, order, parcel }
}

async function caseOfBuyer(db: Db, caller: Caller, id: string) {
  const one = await lockedCase(db, id)
  return one.buyerId === caller.userId ? one : refuse('售后申请不存在')
}

async function caseOfSupplier(db: Db, caller: Caller, id: string) {
  const one = await lockedCase(db, id)
  return sends(caller, one.parcel) ? one : refuse('售后申请不存在')
}

/** Gives the money back, and the goods to the stock where they are there. */
async function refund(db: Db, id: string, by: 'buyer' | 'seller' = 'seller') {
  const one = await lockedCase(db, id)
  const { order, parcel } = one
  checkCase(one, 'refund')
  const all = await itemsOf(db, order.id)
  const items = all.filter((item) => item.id === one.itemId)
  const goodsBack = one.postTime !== null
  const { said } = await refundItems(db, order, parcel, items, { goodsBack })
  await followParcels(db, order)
  // After the receipt it stays done, even if nothing of it is left.
  if (all.every((item) => items.includes(item) || item.refunded >= item.paid))
    await forgetOrder(db, order)
  if (by === 'buyer') await tellOf(db, one, 'supplierId', '买家已确认收到退款')
  else await tellOf(db, one, 'buyerId', said ? `退款成功，${said}` : '商家已同意退款')
}

/** Grants a refund at once, or that the goods come back to one of the seller's addresses first. */
export async function approveRefund(db: Db, caller: Caller, id: string, returnTo = '') {
  const one = await caseOfSupplier(db, caller, id)
  if (!lacksAddress(factsOf(one))) checkStep(machine, 'approve', one.state)
  if (one.kind === 'refund') {
    await db.update(afterSale).set({ examineTime: now() }).where(eq(afterSale.id, id))
    return refund(db, id)
  }
  if (!returnTo) refuse(needs.returnAddress.returnTo)
  const to = await addressForReturn(db, caller, returnTo)
  await allowReturn(db, one, to)
  if (caller.userId === caller.shopId) return
  const { staffName } = await readAccount(db, caller.userId)
  const { name, phone, allAddress } = to
  await notify(db, caller.shopId, 'order', `员工${staffName}已同意买家退货`, {
    message: `商品将寄往：${name} ${phone} ${allAddress}`,
    orderId: one.orderId,
  })
}

/** Goods come back to the shop that sent them: to the company, when its staff name an address of their own. */
async function addressForReturn(db: Db, { userId, shopId }: Caller, id: string) {
  if (userId === shopId) return addressOf(db, userId, id)
  const to = (await findAddress(db, shopId, id)) ?? (await usualAddress(db, shopId))
  return to ?? refuse('公司还没有收货地址，请联系公司添加')
}

type ReturnAddress = Pick<typeof address.$inferSelect, 'name' | 'phone' | 'allAddress'>

async function allowReturn(db: Db, one: Case, { name, phone, allAddress }: ReturnAddress) {
  const to = { returnName: name, returnPhone: phone, returnAddress: allAddress }
  const step = lacksAddress(factsOf(one)) ? 'nameAddress' : 'approve'
  await move(db, one, step, { ...to, examineTime: now() })
  await tellOf(db, one, 'buyerId', '商家已同意退货，请寄回商品')
}

export async function rejectRefund(db: Db, caller: Caller, id: string, examineRemark: string) {
  const lacking = missing('rejection', { examineRemark })
  if (lacking) refuse(lacking)
  const one = await caseOfSupplier(db, caller, id)
  const { order, parcel } = one
  if (isLongOverdue(order, parcel)) refuse('付款后已超过15天未发货，不能再驳回退款')
  await waitLonger(db, order, [parcel])
  await endWish(db, one, 'reject', { examineRemark, examineTime: now() })
  await tellOf(db, one, 'buyerId', '商家驳回了您的退款申请')
}

export async function postReturn(
  db: Db,
  caller: Caller,
  id: string,
  label: Pick<RefundCase, 'logisticsCode' | 'logisticsNumber'> & Partial<RefundCase>,
) {
  const one = await caseOfBuyer(db, caller, id)
  if (label.logisticsNumber) checkNumber(label)
  await move(db, one, 'post', { ...label, postTime: now() })
  await tellOf(db, one, 'supplierId', '买家已寄回商品，收货后请退款')
  return one
}

/** The seller has the goods back. */
export async function receiveReturn(db: Db, caller: Caller, id: string) {
  checkCase(await caseOfSupplier(db, caller, id), 'receive')
  await refund(db, id)
}

/** The buyer has got the money, outside the app. */
export async function settleOutside(db: Db, caller: Caller, id: string) {
  const one = await caseOfBuyer(db, caller, id)
  checkCase(one, 'settle')
  await refund(db, id, 'buyer')
}

export async function withdrawRefund(db: Db, caller: Caller, id: string, seen?: string) {
  const one = await caseOfBuyer(db, caller, id)
  if (seen && seen !== afterSaleStates[one.state])
    refuse(`${machine.stands[one.state]}，请确认后再操作`)
  await endWish(db, one, 'withdraw')
  await waitLonger(db, one.order, [one.parcel], { content: true })
  await tellOf(db, one, 'supplierId', '买家已撤销售后申请')
}

/**
 * The courier brings goods after all for which their buyer wanted the money back: nobody gets both. Once the
 * goods are there, the buyer may ask again.
 */
export async function endWishes(db: Db, parcelIds: string[]) {
  const open = await db
    .select({ id: afterSale.id })
    .from(afterSale)
    .where(and(inArray(afterSale.parcelId, parcelIds), isOneOf(afterSale.state, openCases)))
  for (const { id } of open) {
    const one = await lockedCase(db, id)
    await endWish(db, one, 'withdraw')
    await tellOf(db, one, 'buyerId', '快递已重新派送，退款申请已关闭，收货后可再次申请')
    await tellOf(db, one, 'supplierId', '快递已重新派送，买家的退款申请已关闭')
  }
}

/** Takes a case that is over off the list of whoever sent the goods. */
export async function hideCase(db: Db, caller: Caller, id: string) {
  const one = await caseOfSupplier(db, caller, id)
  await move(db, one, 'hide', { [hiddenMark(caller)]: true })
}

const waiting = prepared((db) =>
  db
    .select({ id: afterSale.id })
    .from(afterSale)
    .where(
      and(inArray(afterSale.id, openCasesOf(db, given('owner'))), sql`${afterSale.state} = 'owed'`),
    )
    .orderBy(afterSale.createTime),
)

/** A refund waits for the seller's wallet; any other fault is one. */
function unlessShort(error: unknown) {
  if (!(error instanceof ShortWallet)) throw error
}

const payOwed = (db: Db, id: string) =>
  transaction(db, async (part) => {
    const { state, order } = await lockedCase(part, id)
    if (state === 'owed' && !order.offline) await refund(part, id)
  }).catch(unlessShort)

// A refund that is owed is paid as soon as its seller, and those who earned on it, have the money.
onMoney(async (db, owners) => {
  for (const owner of owners)
    for (const { id } of await waiting(db, { owner })) await payOwed(db, id)
})

/** Refunds whose money came just before the server was stopped. */
export async function payForgottenRefunds(db: Db) {
  const covered = await db
    .select({ id: afterSale.id })
    .from(afterSale)
    .innerJoin(
      balance,
      and(
        eq(balance.owner, afterSale.supplierId),
        eq(balance.kind, 'wallet'),
        gte(balance.cents, dueFromSeller(db)),
      ),
    )
    .where(sql`${afterSale.state} = 'owed'`)
    .limit(500)
  for (const { id } of covered) await payOwed(db, id)
}

/** The time of whoever has the next step is over. */
const isOverdue = (one: Case) => (secondsLeftInCase(factsOf(one), +now()) ?? 0) < 0

/** The return is granted, and its seller has no address to which the goods could go. */
async function askForAddress(db: Db, one: Case) {
  await move(db, one, 'approve', { examineTime: now() })
  const { days } = addressDeadline
  const asked = `售后申请超时已自动同意，请在${days}天内提供退货地址，否则将直接退款`
  await tellOf(db, one, 'supplierId', asked)
  await tellOf(db, one, 'buyerId', '商家已同意退货，请等待商家提供退货地址')
}

/** Goods that were posted back come there, as far as their courier knows. */
const comesBack = async (db: Db, one: Case) =>
  !!one.logisticsNumber && (await fateOfParcel(db, one)) === 'comes'

/** A seller who has the goods can still say so. */
async function askForParcel(db: Db, one: Case) {
  await move(db, one, 'miss', { examineTime: now() })
  const asked = '您寄回的商品没有送达，请填写正确的快递单号，或重新寄回'
  await tellOf(db, one, 'buyerId', asked)
  const told = '买家寄回的商品没有物流记录，如已收到，请确认收货并退款'
  await tellOf(db, one, 'supplierId', told)
}

/** The app can't pay what was paid outside it: it says to both what their seller owes. */
async function oweOutside(db: Db, one: Case) {
  await move(db, one, 'owe')
  const [item] = (await itemsOf(db, one.orderId)).filter(({ id }) => id === one.itemId)
  const due = `${sumText(yuan(item!.paid))}`
  await tellOf(db, one, 'supplierId', `售后申请超时未处理，请线下退还买家${due}`)
  await tellOf(db, one, 'buyerId', `商家应线下退还您${due}，收到后请确认`)
}

/**
 * A seller who misses a deadline agrees, unless a wish came too late for that: it is granted, and goods that
 * come back are paid, or those that have nowhere to go. A buyer who never posts the goods ends the case, and
 * can ask again.
 */
async function endForgotten(db: Db, id: string, canPay: boolean) {
  const one = await lockedCase(db, id)
  const homeless = lacksAddress(factsOf(one))
  if (!isOverdue(one) && !homeless) return
  if (one.state === 'approved' && !homeless) {
    await endWish(db, one, 'withdraw')
    return tellOf(db, one, 'buyerId', '超时未寄回商品，售后申请已关闭，可再次申请')
  }
  if (one.state === 'applied' && one.silence === 'refuses') {
    await endWish(db, one, 'reject', { examineRemark: '商家超时未处理', examineTime: now() })
    return tellOf(db, one, 'buyerId', '商家超时未处理，退款申请已关闭，请与商家协商')
  }
  if (one.state === 'posted' && !(await comesBack(db, one))) return askForParcel(db, one)
  const agreed = '售后申请超时未处理，已自动同意'
  if (homeless || (one.state === 'applied' && one.kind === 'return')) {
    const { list } = await listAddresses(db, one.supplierId, '1', { limit: 1 })
    if (!list[0] && !homeless) return askForAddress(db, one)
    if (list[0]) {
      if (!homeless) await tellOf(db, one, 'supplierId', agreed)
      return allowReturn(db, one, list[0])
    }
    if (!isOverdue(one)) return
  }
  if (one.order.offline) return oweOutside(db, one)
  if (!canPay) {
    await move(db, one, 'owe')
    await tellOf(db, one, 'supplierId', `${agreed}，余额不足，充值后将自动退款给买家`)
    return tellOf(db, one, 'buyerId', '商家应退款给您，因其余额不足，到账后将自动退回')
  }
  await tellOf(db, one, 'supplierId', homeless ? '超时未提供退货地址，已直接退款' : agreed)
  await refund(db, id)
}

export async function endForgottenCases(db: Db) {
  const { state, returnAddress, examineTime, supplierId } = afterSale
  const times = {
    createTimestamp: afterSale.createTime,
    examineTimestamp: examineTime,
    deliveryTimestamp: afterSale.postTime,
  }
  const forgotten = keysOf(caseDeadlines).map((value) => {
    const deadline = caseDeadlines[value]
    return deadline && and(eq(state, value), lt(times[deadline.since], ago(deadline.days * day)))
  })
  const homes = db.select({ userId: address.userId }).from(address).where(eq(address.type, '1'))
  const homeless = and(
    eq(state, 'approved'),
    eq(returnAddress, ''),
    or(
      lt(times[addressDeadline.since], ago(addressDeadline.days * day)),
      inArray(supplierId, homes),
    ),
  )
  const due = await db
    .select({ id: afterSale.id })
    .from(afterSale)
    .innerJoin(shopOrder, eq(shopOrder.id, afterSale.orderId))
    // Nobody's silence gives back what was paid outside the app, before the goods are there.
    .where(and(or(...forgotten, homeless), or(ne(state, 'applied'), eq(shopOrder.offline, false))))
    .limit(500)
  await eachAlone(db, 'case', due, async (tx, { id }) => {
    const end = (canPay: boolean) => transaction(tx, (part) => endForgotten(part, id, canPay))
    await end(true).catch((error) => {
      unlessShort(error)
      return end(false)
    })
  })
}

// Nobody knows when a seller can pay, or says that goods are back for which the money comes outside the app:
// what is owed doesn't hold its buyer.
onErase('refunds', {
  async forgo(db, userId) {
    const isOwed = or(
      sql`${afterSale.state} = 'owed'`,
      and(eq(afterSale.state, 'posted'), eq(shopOrder.offline, true)),
    )
    const owed = await db
      .select({ id: afterSale.id, cents: orderItem.paid })
      .from(afterSale)
      .innerJoin(orderItem, eq(orderItem.id, afterSale.itemId))
      .innerJoin(shopOrder, eq(shopOrder.id, afterSale.orderId))
      .where(and(eq(afterSale.buyerId, userId), isOwed))
      .orderBy(afterSale.orderId)
    let forgone = 0
    for (const { id, cents } of owed) {
      const one = await lockedCase(db, id)
      // The money may just have come.
      if (one.state === 'refunded') continue
      await takeStep(db, machine, [one], 'forgo', { endTime: now() })
      await tellOf(db, one, 'supplierId', '买家已注销账号，无需再退款')
      forgone += cents
    }
    return forgone ? `商家还欠您退款${sumText(yuan(forgone))}，注销后将放弃。` : ''
  },
})
