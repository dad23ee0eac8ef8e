import { and, desc, eq } from 'drizzle-orm'
import {
  applicationStates,
  applicationSteps,
  type ApplicationState,
} from '@contract/rules/application'
import { needs } from '@contract/rules/needs'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { addressChange, shopOrder } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { namesOfRegion } from '../addresses/regions'
import { stepAll, takeStep, type Machine } from '../steps'
import {
  checkOrder,
  itemsOf,
  lockedOrder,
  notifyOf,
  orderOfBuyer,
  orderOfSupplier,
  parcelsOf,
  type Order,
} from './order'
import { gatheredOrder } from './read'
import { waitLonger } from './timeToSend'

const machine: Machine<ApplicationState> = {
  table: addressChange,
  steps: applicationSteps,
  stands: {
    asked: '该申请等待卖家处理',
    granted: '该申请已处理',
    refused: '该申请已处理',
  },
}

export async function latestAddressChange(db: Db, orderId: string) {
  const [row] = await db
    .select()
    .from(addressChange)
    .where(eq(addressChange.orderId, orderId))
    .orderBy(desc(addressChange.id))
    .limit(1)
  return row
}

/** Refuses to send goods over a wish that the seller wasn't asked about: `seen` names the one that was, if any. */
export async function checkAddressWish(db: Db, orderId: string, seen: string) {
  await lockedOrder(db, orderId)
  const latest = await latestAddressChange(db, orderId)
  if (latest?.state === 'asked' && latest.id !== seen)
    refuse('买家申请修改收货地址，请先确认发往哪里')
}

/** The address of an order whose buyer is about to wish for another one. */
export async function addressToChange(db: Db, caller: Caller, orderId: string) {
  const { order } = await gatheredOrder(db, orderId)
  if (order.buyerId !== caller.userId) refuse('订单不存在')
  checkOrder(order, 'askAddress')
  const isAsked = (await latestAddressChange(db, orderId))?.state === 'asked'
  return { address: order.receivingAddress, state: isAsked ? applicationStates.asked : '' }
}

/** The buyer of a paid order asks its seller for another address. */
export async function askForAddress(
  db: Db,
  caller: Caller,
  orderId: string,
  to: { provinceId: string; cityId: string; regionId: string; address: string },
) {
  const order = await orderOfBuyer(db, caller, orderId)
  if (order.distributed) refuse('分销订单暂不支持修改')
  checkOrder(order, 'askAddress')
  if ((await latestAddressChange(db, orderId))?.state === 'asked')
    refuse('已提交过申请，请等待卖家处理')
  const names = namesOfRegion(to.provinceId, to.cityId, to.regionId)
  if (!names.length) refuse(needs.otherAddress.region)
  await db.insert(addressChange).values({
    id: newId(),
    orderId,
    address: `${names.join('')} ${to.address.trim()}`,
    provinceId: to.provinceId,
    createTime: now(),
  })
  await waitLonger(db, order, await parcelsOf(db, orderId), { content: true })
  await tell(db, order, order.sellerId, '买家申请修改收货地址')
}

export async function answerAddressChange(
  db: Db,
  caller: Caller,
  { orderId, id, answer }: { orderId: string; id: string; answer: keyof typeof applicationSteps },
) {
  const { order, parcels } = await orderOfSupplier(db, caller, orderId)
  checkOrder(order, 'answerAddress')
  await waitLonger(db, order, parcels)
  const [row] = await db
    .select()
    .from(addressChange)
    .where(and(eq(addressChange.id, id), eq(addressChange.orderId, orderId)))
  const asked = found(row, '申请不存在')
  await takeStep(db, machine, [asked], answer)
  const { address: receivingAddress, provinceId } = asked
  // Paid is paid: the freight stays.
  if (answer === 'grant')
    await db
      .update(shopOrder)
      .set({ receivingAddress, provinceId, cityId: '', regionId: '', street: '' })
      .where(eq(shopOrder.id, orderId))
  const said = answer === 'grant' ? '卖家已同意修改收货地址' : '卖家不同意修改收货地址'
  await tell(db, order, order.buyerId, said)
}

/** The screen of the other side may stand open, with the address as it was. */
async function tell(db: Db, order: Order, userId: string, title: string) {
  const items = await itemsOf(db, order.id)
  const [parcel] = await parcelsOf(db, order.id)
  await notifyOf(db, order, items, parcel!, userId, title)
}

/** Once the goods are on their way, or won't be, a wish for another address comes too late. */
export const dropAddressChanges = (db: Db, orderId: string) =>
  stepAll(db, machine, eq(addressChange.orderId, orderId), 'refuse')
