import type { ReceivingAddress } from '@contract/families/userInfoApi'
import { and, count, desc, eq, ilike, isNotNull, or, sql } from 'drizzle-orm'
import { needs } from '@contract/rules/needs'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { containing, partsOf } from '../../db/lists'
import { given, prepared } from '../../db/prepared'
import { address, orderParcel, shopOrder } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { namesOfRegion } from './regions'

type Row = typeof address.$inferSelect
type Values = Pick<Row, 'type' | 'name' | 'phone' | 'province' | 'city' | 'region' | 'address'>

export const addressRecord = (row: Row): ReceivingAddress => ({
  ...row,
  isDefault: row.isDefault ? '1' : '0',
  createTime: timeText(row.createTime),
})

/** An address of this person, as long as it is there. */
export async function findAddress(db: Db, userId: string, id: string) {
  const [row] = await db
    .select()
    .from(address)
    .where(and(eq(address.id, id), eq(address.userId, userId)))
  return row
}

/** The same, or a refusal. */
export const addressOf = async (db: Db, userId: string, id: string) =>
  found(await findAddress(db, userId, id), '地址不存在或已被删除')

const twoOf = prepared((db) =>
  db
    .select()
    .from(address)
    .where(and(eq(address.userId, given('userId')), eq(address.type, '1')))
    .orderBy(desc(address.isDefault))
    .limit(2),
)

/** Where somebody's goods go: to the default address, or to the only one there is. */
export async function usualAddress(db: Db, userId: string) {
  const [first, second] = await twoOf(db, { userId })
  return first?.isDefault || !second ? first : undefined
}

/** To there the shop has sent something: it learns nothing new. */
const sentToBy = (shopId: string) => sql`exists (
  select from ${shopOrder} inner join ${orderParcel} on ${orderParcel.orderId} = ${shopOrder.id}
  where ${and(
    eq(shopOrder.buyerId, address.userId),
    eq(shopOrder.receivingName, address.name),
    eq(shopOrder.receivingPhone, address.phone),
    eq(shopOrder.receivingAddress, address.allAddress),
    eq(orderParcel.supplierId, shopId),
    isNotNull(orderParcel.deliveryTime),
  )})`

/** The default one first, then the newest; to a shop only those to which it has sent something. */
export async function listAddresses(
  db: Db,
  userId: string,
  type: string,
  { queryKey = '', limit = 10, offset = 1 },
  toShop?: string,
) {
  const texts = [address.name, address.phone, address.allAddress]
  const wanted = and(
    eq(address.userId, userId),
    eq(address.type, type),
    ...partsOf(queryKey).map((part) => or(...texts.map((text) => ilike(text, containing(part))))),
    toShop === undefined ? undefined : sentToBy(toShop),
  )
  const rows = await db
    .select()
    .from(address)
    .where(wanted)
    .orderBy(desc(address.isDefault), desc(address.createTime), desc(address.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const [all] = await db.select({ total: count() }).from(address).where(wanted)
  return { list: rows.map(addressRecord), total: all!.total }
}

function composed({ type, name, phone, province, city, region, address: street }: Values) {
  const names = namesOfRegion(province, city, region)
  if (!names.length) refuse(needs.receiver.region)
  return {
    type,
    name: name.trim(),
    phone,
    province,
    city,
    region,
    address: street,
    allAddress: `${names.join('')} ${street.trim()}`,
  }
}

export async function addAddress(db: Db, userId: string, values: Values) {
  const row = composed(values)
  // Saved again, because the answer was lost.
  const [saved] = await db
    .select({ id: address.id })
    .from(address)
    .where(
      and(
        eq(address.userId, userId),
        eq(address.type, row.type),
        eq(address.name, row.name),
        eq(address.phone, row.phone),
        eq(address.allAddress, row.allAddress),
      ),
    )
  if (saved) return saved.id
  const id = newId()
  await db.insert(address).values({ ...row, id, userId, createTime: now() })
  return id
}

export async function changeAddress(db: Db, userId: string, id: string, values: Values) {
  const { type } = await addressOf(db, userId, id)
  await db
    .update(address)
    .set(composed({ ...values, type }))
    .where(eq(address.id, id))
}

export async function deleteAddress(db: Db, userId: string, id: string) {
  await addressOf(db, userId, id)
  await db.delete(address).where(eq(address.id, id))
}

/** Marks one address as the default, or none; one statement, so that there are never two of a kind. */
export async function setDefaultAddress(db: Db, userId: string, id: string, on: boolean) {
  const { type } = await addressOf(db, userId, id)
  await db
    .update(address)
    .set({ isDefault: on ? sql`${address.id} = ${id}` : false })
    .where(and(eq(address.userId, userId), eq(address.type, type)))
}

onErase('addresses', { owns: [address] })

seeds('addresses', ['accounts'], () => import('./demo'))
