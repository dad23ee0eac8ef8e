import { and, desc, eq, inArray, lt, ne, not, or, sql, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type { AllocationOrder, demandGoodsOrderApi } from '@contract/families/demandGoodsOrderApi'
import type { Received } from '@contract/fields'
import {
  allocationKinds,
  allocationMoves,
  allocationsIn,
  allocationStates,
  moveFor,
  type AllocationFacts,
  type AllocationKindCode,
  type AllocationMove,
  type AllocationState,
  type AllocationStateCode,
} from '@contract/rules/allocation'
import { statesWith, wordOf } from '@contract/rules/steps'
import { ago, day, now, timeText } from '../../clock'
import type { Caller, Context } from '../../context'
import type { Db } from '../../db/connection'
import { forgetMade } from '../../db/once'
import { holdsAll, isOneOf, madeBetween, placeOf, type Days, type PageWish } from '../../db/lists'
import { account, allocation, allocationComment, chatMember, goodsText } from '../../db/schema'
import { eachAlone } from '../../db/transaction'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { settings } from '../../settings'
import { onErase } from '../accounts/leaving'
import { tellChange } from '../chat/members'
import { identities, memberOf } from '../chat/who'
import { heardSince } from '../orders/couriers'
import { stepAll, takeStep } from '../steps'

type Row = typeof allocation.$inferSelect
type Writing = Pick<Context, 'db' | 'later' | 'caller'>

/** Told to whoever tries a move that isn't open any more. */
const stands: Record<AllocationState, string> = {
  open: '该信息还没有人接单',
  taken: '该信息已被接单',
  shipped: '该订单已发货',
  done: '该订单已完成',
  cancelled: '该订单已取消',
}

const factsIn = ({ kind, state, publisherId, takerId, receivingId }: Row): AllocationFacts => ({
  kind,
  state,
  publisherId,
  takerId,
  addressed: Boolean(receivingId),
})

/** A condition in the query's text, or the small index of what goes on doesn't serve. */
const standsIn = (...stages: Parameters<typeof allocationsIn>) =>
  isOneOf(allocation.state, allocationsIn(...stages))

const publisher = alias(account, 'publisher')
const taker = alias(account, 'taker')

/** A post that one side has deleted is gone for them; when its publisher did so, for all others too. */
const isThere = (ids: string[]) => sql`case when ${allocation.takerId} in ${ids}
  then not ${allocation.hiddenForTaker} else not ${allocation.hiddenForPublisher} end`

const isSeated = (ids: string[]) =>
  sql<boolean>`exists (select from ${chatMember}
    where ${chatMember.chatId} = ${allocation.teamId} and ${chatMember.userId} in ${ids})`

/** Posts and orders as somebody may read them. */
async function read(
  db: Db,
  ids: string[],
  which: SQL | undefined,
  wish: PageWish = {},
): Promise<AllocationOrder[]> {
  const place = sql`${allocation.id}::bigint`
  const last = sql`(select last.id::bigint from ${allocation} last where last.id = ${wish.after})`
  const { limit, skipped } = placeOf(wish)
  const rows = await db
    .select({
      row: allocation,
      publisherName: publisher.name,
      publisherHead: publisher.head,
      takerName: taker.name,
      takerHead: taker.head,
      comments: sql<number>`(select count(*)::int from ${allocationComment}
        where ${allocationComment.orderId} = ${allocation.id}
          and ${allocationComment.threadId} = ${allocationComment.id})`,
      inTeam: isSeated(ids),
    })
    .from(allocation)
    .leftJoin(publisher, eq(publisher.id, allocation.publisherId))
    .leftJoin(taker, eq(taker.id, allocation.takerId))
    .where(and(which, isThere(ids), wish.after ? lt(place, last) : undefined))
    .orderBy(desc(place))
    .limit(limit)
    .offset(skipped)
  return rows.map(({ row, comments, inTeam, ...names }) => {
    const isParty = ids.includes(row.publisherId) || ids.includes(row.takerId)
    // The taker's address and the parcel are told to nobody but the two.
    const told = (text: string, open = false) => (open || isParty ? text : '')
    const isDemand = row.kind === 'demand'
    return {
      id: row.id,
      teamId: row.teamId,
      type: allocationKinds[row.kind],
      state: allocationStates[row.state],
      publisherId: row.publisherId,
      publisherName: names.publisherName ?? '',
      publisherHead: names.publisherHead ?? '',
      receiverId: row.takerId,
      grabOrderName: names.takerName ?? '',
      receiverHead: names.takerHead ?? '',
      images: row.images.join(),
      proCode: row.code,
      color: row.color,
      size: row.size,
      num: row.num,
      skuPrice: row.price,
      freight: row.freight,
      orderPrice: row.total,
      remark: row.remark,
      receivingId: told(row.receivingId, isDemand),
      receivingName: told(row.receivingName, isDemand),
      receivingPhone: told(row.receivingPhone, isDemand),
      receivingAddress: told(row.receivingAddress, isDemand),
      supplierId: row.supplierId,
      supplierName: row.supplierName,
      supplierPhone: row.supplierPhone,
      supplierAddress: row.supplierAddress,
      logisticsCompany: told(row.courierName),
      logisticsCode: told(row.courierCode),
      logisticsNumber: told(row.trackingNumber),
      createTime: timeText(row.createTime),
      updateTime: timeText(row.updateTime),
      receiverTime: timeText(row.takenTime),
      completeTime: timeText(row.doneTime),
      commentNum: comments,
      inTeam,
    }
  })
}

interface Wish extends PageWish, Days {
  type: AllocationKindCode
  queryKey: string
}

const matching = ({ queryKey, ...days }: Omit<Wish, 'type'>) =>
  and(holdsAll(goodsText(allocation), queryKey), madeBetween(allocation.createTime, days))

const kindOf = (type: AllocationKindCode) => wordOf(allocationKinds, type)!

/** The posts on the square of a team; those that were withdrawn only their publisher still finds there. */
export async function squareOf(
  db: Db,
  caller: Caller,
  teamId: string,
  { isMe, type, ...wish }: Wish & { isMe?: '0' | '1' },
) {
  const { userId } = await memberOf(db, caller, teamId)
  const isMine = eq(allocation.publisherId, userId)
  const which = and(
    eq(allocation.teamId, teamId),
    eq(allocation.kind, kindOf(type)),
    isMe === '1' ? isMine : undefined,
    isMe === '0' ? not(isMine) : undefined,
    or(isMine, ne(allocation.state, 'cancelled')),
    sql`not ${allocation.hiddenForPublisher}`,
    matching(wish),
  )
  return read(db, identities(caller), which, wish)
}

/** The posts of a group; without one, the trades that go on where somebody isn't any more. */
const placedIn = (teamId: string, ids: string[]) =>
  teamId ? eq(allocation.teamId, teamId) : and(standsIn('running'), not(isSeated(ids)))

/** The posts that somebody published in a group, or took there; they stay theirs after they have left. */
export async function ownOrders(
  db: Db,
  caller: Caller,
  teamId: string,
  {
    type: side,
    category,
    state,
    ...wish
  }: Wish & { category?: AllocationKindCode; state: '0' | AllocationStateCode },
) {
  const ids = identities(caller)
  const states =
    state === '0' ? undefined : inArray(allocation.state, statesWith(allocationStates, state))
  const which = and(
    placedIn(teamId, ids),
    inArray(side === '1' ? allocation.publisherId : allocation.takerId, ids),
    category && eq(allocation.kind, kindOf(category)),
    states,
    matching(wish),
  )
  return read(db, ids, which, wish)
}

/** A post whose team the caller belongs to; both sides of a trade keep it after they have left. */
export async function orderFor(db: Db, caller: Caller, id: string, forUpdate = false) {
  const query = db
    .select()
    .from(allocation)
    .where(and(eq(allocation.id, id), isThere(identities(caller))))
  const [row] = await (forUpdate ? query.for('update') : query)
  const order = found(row, '该信息已被删除')
  const isParty = identities(caller).some((one) => [order.publisherId, order.takerId].includes(one))
  if (!isParty) await memberOf(db, caller, order.teamId)
  return order
}

export async function orderDetail(db: Db, caller: Caller, id: string) {
  await orderFor(db, caller, id)
  const [order] = await read(db, identities(caller), eq(allocation.id, id))
  return found(order, '该信息已被删除')
}

export async function orderNumbers(db: Db, caller: Caller, teamId: string) {
  const ids = identities(caller)
  const count = (which: SQL | undefined) =>
    db.$count(allocation, and(placedIn(teamId, ids), isThere(ids), which))
  const isMine = inArray(allocation.publisherId, ids)
  return {
    newOrder: await count(and(standsIn('waiting'), not(isMine), isSeated(ids))),
    publishNum: await count(and(standsIn('waiting', 'running'), isMine)),
    grabOrderNum: await count(and(standsIn('running'), inArray(allocation.takerId, ids))),
  }
}

/** The trades that go on in a group, or only those of some members. */
export async function runningIn(db: Db, caller: Caller, teamId: string, userIds?: string[]) {
  await memberOf(db, caller, teamId)
  const isTheirs =
    userIds && or(inArray(allocation.publisherId, userIds), inArray(allocation.takerId, userIds))
  return db.$count(allocation, and(eq(allocation.teamId, teamId), standsIn('running'), isTheirs))
}

/** The latest post of a member that still waits for somebody, or else the latest one, whatever became of it. */
export async function latestOf(db: Db, caller: Caller, teamId: string, userId: string) {
  await memberOf(db, caller, teamId)
  const [row] = await db
    .select({ id: allocation.id, state: allocation.state })
    .from(allocation)
    .where(
      and(
        eq(allocation.teamId, teamId),
        eq(allocation.publisherId, userId),
        eq(allocation.hiddenForPublisher, false),
      ),
    )
    .orderBy(
      desc(isOneOf(allocation.state, allocationsIn('waiting'))),
      desc(sql`${allocation.id}::bigint`),
    )
    .limit(1)
  return row ? { id: row.id, state: allocationStates[row.state] } : null
}

type Form = Omit<Received<typeof demandGoodsOrderApi.addDemandGoodsOrder.fields>, 'userId'>

/** The columns of a form; only the address of its own side counts. */
function contentOf(form: Omit<Form, 'teamId'>) {
  const kind = kindOf(form.type)
  const isDemand = kind === 'demand'
  if (!(isDemand ? form.receivingId : form.supplierId)) refuse('请填写收货地址')
  const textIf = (counts: boolean, text: string) => (counts ? text : '')
  return {
    kind,
    images: form.images,
    code: form.proCode,
    color: form.color,
    size: form.size,
    num: form.num,
    price: form.skuPrice || '0',
    freight: form.freight || '0',
    total: form.orderPrice || '0',
    remark: form.remark,
    receivingId: textIf(isDemand, form.receivingId),
    receivingName: textIf(isDemand, form.receivingName),
    receivingPhone: textIf(isDemand, form.receivingPhone),
    receivingAddress: textIf(isDemand, form.receivingAddress),
    supplierId: textIf(!isDemand, form.supplierId),
    supplierName: textIf(!isDemand, form.supplierName),
    supplierPhone: textIf(!isDemand, form.supplierPhone),
    supplierAddress: textIf(!isDemand, form.supplierAddress),
  } as const
}

/** Answers the id of the new post. Open rooms of the team mark the head of its publisher. */
export async function publishOrder(context: Writing, { teamId, ...form }: Form) {
  const { db, caller } = context
  const { userId: publisherId } = await memberOf(db, caller, teamId)
  const id = newId()
  const times = { createTime: now(), updateTime: now() }
  await db.insert(allocation).values({ id, teamId, publisherId, ...contentOf(form), ...times })
  await tellChange(context, teamId)
  return id
}

/** Takes a post a move on, if that is open to the caller now; the second of two is refused. */
export async function moveOrder(
  { db, caller }: Pick<Context, 'db' | 'caller'>,
  order: Row,
  name: AllocationMove,
  changes: Partial<Row> = {},
) {
  const facts = factsIn(order)
  const ids = identities(caller)
  const step = moveFor(facts, ids, name)
  if (!step) {
    const isParty = ids.some((id) => [facts.publisherId, facts.takerId].includes(id))
    refuse(isParty ? stands[facts.state] : '您没有权限进行此操作')
  }
  const machine = { table: allocation, steps: { [name]: step }, stands }
  await takeStep(db, machine, [{ id: order.id, state: facts.state }], name, {
    updateTime: now(),
    ...changes,
  })
  const withdrawn = name === 'remove' && ids.includes(order.publisherId)
  if (step.to === 'cancelled' || withdrawn)
    await forgetMade(db, [order.publisherId, caller.userId], order.id)
}

/** Moves a post that is named by its id. */
export async function takeMove(
  context: Pick<Context, 'db' | 'caller'>,
  id: string,
  name: AllocationMove,
  changes: Partial<Row> = {},
) {
  await moveOrder(context, await orderFor(context.db, context.caller, id, true), name, changes)
}

/** Saves an open post or publishes a former one again; answers the id under which it stands now. */
export async function publishAgain(context: Writing, { id, ...form }: Form & { id: string }) {
  const order = await orderFor(context.db, context.caller, id, true)
  const { teamId } = order
  await memberOf(context.db, context.caller, teamId)
  if (order.state === 'done') {
    await moveOrder(context, order, 'repeat')
    return publishOrder(context, { ...form, teamId })
  }
  const fresh = {
    takerId: '',
    courierName: '',
    courierCode: '',
    trackingNumber: '',
    takenTime: null,
    doneTime: null,
    hiddenForTaker: false,
  }
  const { kind: _, ...content } = contentOf({ ...form, type: allocationKinds[order.kind] })
  await moveOrder(context, order, 'edit', { ...content, ...fresh })
  await tellChange(context, teamId)
  return id
}

/** Takes a post off the caller's lists; an open one leaves the square. */
export async function removeOrder(context: Pick<Context, 'db' | 'caller'>, id: string) {
  const order = await orderFor(context.db, context.caller, id, true)
  const isPublisher = identities(context.caller).includes(order.publisherId)
  const hidden = isPublisher ? { hiddenForPublisher: true } : { hiddenForTaker: true }
  await moveOrder(context, order, 'remove', hidden)
}

/**
 * Whoever has sent goods isn't tied to a receiver who never says so: the trade ends once the courier has
 * been silent for long, as an order of the mall does.
 */
export async function endForgottenTrades(db: Db) {
  const silent = ago(settings.daysToReceive.afterShipping * day)
  const forgotten = and(
    eq(allocation.state, 'shipped'),
    lt(allocation.updateTime, silent),
    not(heardSince(silent, allocation.courierCode, allocation.trackingNumber)),
  )
  const due = await db.select().from(allocation).where(forgotten).limit(500)
  const machine = { table: allocation, steps: { receive: allocationMoves.receive[0] } }
  await eachAlone(db, 'trade', due, async (tx, { id, publisherId, takerId, code, color, size }) => {
    const times = { doneTime: now(), updateTime: now() }
    if (!(await stepAll(tx, machine, eq(allocation.id, id), 'receive', times))) return
    const about = { message: [code, color, size].filter(Boolean).join(' ') }
    for (const userId of [publisherId, takerId])
      await notify(tx, userId, 'news', '调配订单超时未确认，已自动确认收货', about)
  })
}

const partyOf = (userId: string) =>
  sql`(${allocation.publisherId} = ${userId} or ${allocation.takerId} = ${userId})`

onErase('allocation', {
  owns: [allocationComment],
  async tie(db, userId) {
    const running = and(standsIn('running'), partyOf(userId))
    return (await db.$count(allocation, running)) ? '您还有未完成的调配订单' : ''
  },
  async close(db, userId) {
    const machine = { table: allocation, steps: { close: allocationMoves.close[0] } }
    await stepAll(db, machine, eq(allocation.publisherId, userId), 'close')
  },
  async erase(db, userId) {
    const isReceiver = sql`(${allocation.kind} = 'demand') = (${allocation.publisherId} = ${userId})`
    await db
      .update(allocation)
      .set({ receivingId: '', receivingName: '', receivingPhone: '', receivingAddress: '' })
      .where(and(partyOf(userId), isReceiver))
    await db
      .update(allocation)
      .set({ supplierId: '', supplierName: '', supplierPhone: '', supplierAddress: '' })
      .where(eq(allocation.publisherId, userId))
  },
})
