/*
 * Lists, adds, changes and exports the customers that a shop writes its bills for. The list and
 * the sheet go through one page query, which gives the rows today's level names and their freight
 * rule before they become records. Adding and changing go through one step that checks the phone
 * and rebuilds the search text and words. Reads are bound to the shop's id, so another shop's
 * customer counts as not found.
 */
import { and, count, desc, eq } from 'drizzle-orm'
import type { BillCustomer } from '@contract/families/billRecords'
import type { SharedEditing } from '@contract/fields'
import type { Sheet } from '@contract/operation'
import { isMobile } from '@contract/rules/mobile'
import { needs } from '@contract/rules/needs'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { placeOf, whole, wholeList, type PageWish } from '../../db/lists'
import { billCustomer } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse, refuseOvertaken } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { freightRules } from '../orders/freight'
import { findable, foundBy, priceLevels } from './book'

type Row = typeof billCustomer.$inferSelect
export type CustomerForm = Pick<Row, 'region' | 'name' | 'address' | 'contactName' | 'phone'> &
  Partial<Pick<Row, 'accountType' | 'simplify' | 'priceKey' | 'priceType'>>

const record = (row: Row, rule: BillCustomer['rule']): BillCustomer => ({
  id: row.id,
  khId: row.id,
  version: row.version,
  lwdwId: row.id,
  accountType: row.accountType,
  region: row.region,
  name: row.name,
  simplify: row.simplify,
  priceType: row.priceType,
  priceKey: row.priceKey,
  address: row.address,
  contactName: row.contactName,
  phone: row.phone,
  createUserName: row.createUserName,
  createTime: timeText(row.createTime),
  rule,
})

/** Levels get other names, and go: whose level is gone buys as everybody does. */
export async function withLevels(db: Db, shopId: string, rows: Row[]) {
  // Without a price key in the rows there is nothing to rename, and the levels are not read at
  // all.
  if (!rows.some(({ priceKey }) => priceKey)) return rows
  const levels = await priceLevels(db, shopId)
  return rows.map((row) => {
    // The last level is what everybody pays, which priceLevels puts at the end with key "4". A
    // customer with key "2" whose level is gone therefore shows 零售价, while the row keeps its key
    // "2".
    const level = levels.find(({ key }) => key === row.priceKey) ?? levels.at(-1)!
    return row.priceKey ? { ...row, priceType: level.name } : row
  })
}

interface Wish extends PageWish {
  queryKey: string
  id?: string
}

/**
 * The count and the page share this condition, so the total fits the list. A part that is
 * undefined drops out of `and`.
 */
const matching = (shopId: string, { queryKey, id }: Wish) =>
  and(
    eq(billCustomer.shopId, shopId),
    id ? eq(billCustomer.id, id) : undefined,
    foundBy(billCustomer, shopId, queryKey),
  )

async function page(db: Db, shopId: string, wish: Wish) {
  const { limit, skipped } = placeOf(wish, 50)
  // The id decides between customers of the same moment; without it such rows could appear on two
  // pages or on none.
  const rows = await db
    .select()
    .from(billCustomer)
    .where(matching(shopId, wish))
    .orderBy(desc(billCustomer.createTime), desc(billCustomer.id))
    .limit(limit)
    .offset(skipped)
  // The shop's rules are read once for the whole page and then applied to each row.
  const ruleTo = await freightRules(db, shopId)
  return (await withLevels(db, shopId, rows)).map((row) => record(row, ruleTo(row).rule))
}

export async function customersOf(db: Db, shopId: string, wish: Wish) {
  const [total] = await db
    .select({ count: count() })
    .from(billCustomer)
    .where(matching(shopId, wish))
  return { customerList: await page(db, shopId, wish), customerTotal: total!.count }
}

const isOwn = (shopId: string, id: string) =>
  and(eq(billCustomer.id, id), eq(billCustomer.shopId, shopId))

/** A customer of this shop, or nobody's. */
export async function customerOf(db: Db, shopId: string, id: string) {
  const [row] = await db.select().from(billCustomer).where(isOwn(shopId, id))
  return found(row, '客户不存在')
}

const written = (shopId: string, form: CustomerForm) => {
  // An empty phone passes; one that is filled in has to be a mobile number.
  if (form.phone && !isMobile(form.phone)) refuse(needs.ownBillCustomer.phoneIsSound)
  const { name, simplify = '', contactName, phone } = form
  // The search text is derived from these four fields, so it has to be written together with them.
  // Region and address are not part of it.
  return { ...form, ...findable(shopId, [name, simplify, contactName, phone]) }
}

export async function addCustomer(db: Db, { shopId, userId }: Caller, form: CustomerForm) {
  // The name of whoever adds the customer is copied into the row, so a later change of that name
  // does not reach it.
  const { name, staffName } = await readAccount(db, userId)
  await db.insert(billCustomer).values({
    ...written(shopId, form),
    id: newId(),
    shopId,
    createUserName: staffName || name,
    createTime: now(),
  })
}

/** Bills and payments keep the name under which they were written. */
export async function changeCustomer(
  db: Db,
  { shopId }: Caller,
  id: string,
  { version, draftId, ...form }: CustomerForm & Partial<SharedEditing>,
) {
  // The row stays locked until the transaction of `db` ends, so of two who save at once the second
  // compares its version with what the first has written.
  const [before] = await db.select().from(billCustomer).where(isOwn(shopId, id)).for('update')
  const saved = refuseOvertaken(found(before, '客户不存在').version, { version, draftId })
  // The id alone is enough here, because the row locked above was already checked to be this
  // shop's.
  await db
    .update(billCustomer)
    .set({ ...written(shopId, form), version: saved })
    .where(eq(billCustomer.id, id))
}

/**
 * The cells in customerSheet follow this order, so a new column has to be added in both places.
 */
const heads = ['类别', '区域', '客户', '应用价格', '地址', '联系人', '手机', '建立人', '创建时间']

export async function customerSheet(db: Db, shopId: string, wish: Wish): Promise<Sheet> {
  const rows = whole(await page(db, shopId, wholeList(wish)), '请缩小搜索范围后再导出')
  return {
    name: '客户信息',
    rows: [
      heads,
      ...rows.map((row) => [
        row.accountType,
        row.region,
        row.name,
        row.priceType,
        row.address,
        row.contactName,
        row.phone,
        row.createUserName,
        row.createTime,
      ]),
    ],
  }
}
