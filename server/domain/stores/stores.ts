/*
 * Keeps the physical stores that an account shows to its visitors. Writing goes through checked,
 * which wants a known region, and changes go through isTheirs, which ties a store to its owner.
 * Reading turns each row into the record of the API by storeRecord, which adds the written address
 * and a position that isn't stored but derived from the region codes. The last lines register the
 * table for erasing and the demo data for seeding.
 */
import { and, asc, eq } from 'drizzle-orm'
import type { OfflineStore } from '@contract/families/userInfoApi'
import { needs } from '@contract/rules/needs'
import places from '@contract/rules/china/data/places.json'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { physicalStore } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { namesOfRegion } from '../addresses/regions'

type Row = typeof physicalStore.$inferSelect
type Values = Omit<Row, 'id' | 'userId' | 'createTime'>

const centres: Partial<Record<string, number[]>> = places

/** Streets and houses are known to nobody here, so it is the middle of the district, or of the city. */
function positionOf({ city, region }: Pick<Row, 'city' | 'region'>) {
  // The data has longitude first. An unknown district falls back to its city, and if that is
  // unknown too, both values are empty texts.
  const [longitude = '', latitude = ''] = (centres[region] ?? centres[city] ?? []).map(String)
  return { latitude, longitude, lat: latitude, lon: longitude }
}

/**
 * createTime is left out of the record. The names of the region are joined twice, without spaces
 * before the street and with spaces on their own: 浙江省杭州市上城区杭海路31号 and 浙江省 杭州市 上城区.
 */
function storeRecord({ createTime: _, images, ...row }: Row): OfflineStore {
  const names = namesOfRegion(row.province, row.city, row.region)
  const shopAddress = names.join('') + row.address
  return {
    ...row,
    shopAddress,
    shopAddressTwo: names.join(' '),
    images,
    list: images,
    image: images[0] ?? '',
    ...positionOf(row),
    name: `${row.shopName}（${shopAddress}）`,
  }
}

export async function storesOf(db: Db, userId: string) {
  const rows = await db
    .select()
    .from(physicalStore)
    .where(eq(physicalStore.userId, userId))
    .orderBy(asc(physicalStore.createTime), asc(physicalStore.id))
  return rows.map(storeRecord)
}

/**
 * Goes by id alone, with no owner in the condition, unlike the functions that change or delete.
 */
export async function storeOf(db: Db, id: string) {
  const [row] = await db.select().from(physicalStore).where(eq(physicalStore.id, id))
  return storeRecord(found(row, '门店不存在或已被删除'))
}

/**
 * Gives the values back, so that it can stand right inside a write and stop it before anything
 * reaches the database.
 */
function checked(values: Values) {
  const { province, city, region } = values
  if (!namesOfRegion(province, city, region).length) refuse(needs.store.region)
  return values
}

export async function addStore(db: Db, userId: string, values: Values) {
  const made = { id: newId(), userId, createTime: now() }
  // made is spread last, so the id, the owner and the time set here win over fields of the same
  // name in the values.
  await db.insert(physicalStore).values({ ...checked(values), ...made })
}

const isTheirs = (userId: string, id: string) =>
  and(eq(physicalStore.id, id), eq(physicalStore.userId, userId))

export async function changeStore(db: Db, userId: string, id: string, values: Values) {
  const changed = await db
    .update(physicalStore)
    .set(checked(values))
    .where(isTheirs(userId, id))
    .returning({ id: physicalStore.id })
  // No row comes back if the store is gone or belongs to somebody else; both get the same answer.
  found(changed[0], '门店不存在或已被删除')
}

/** A store that is gone already is no fault. */
export async function deleteStore(db: Db, userId: string, id: string) {
  await db.delete(physicalStore).where(isTheirs(userId, id))
}

onErase('stores', { owns: [physicalStore] })
// The demo imports this module in turn, so it is loaded inside a function, when the seeding calls
// for it, and not along with this one.
seeds('stores', ['accounts'], () => import('./demo'))
