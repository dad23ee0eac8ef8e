import { and, asc, eq, isNull, or, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { SellerSetting } from '@contract/families/openOrderApi'
import { pickup } from '@contract/rules/bill'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { allWords, containing, holds, partsOf, wordsIn } from '../../db/lists'
import {
  account,
  billBook,
  billCustomer,
  transferOrder,
  warehouse,
  warehouseStock,
  warehouseTaken,
} from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { onErase } from '../accounts/leaving'
import { provinceGroups } from '../orders/freight'
import { isStaffOf } from '../people/belonging'
import { levelsOf } from '../people/companies'
import { listingWords } from '../products/listings'

type Book = typeof billBook.$inferSelect

/** The book is there from the first question on. */
export async function bookOf(db: Db, shopId: string): Promise<Book | undefined> {
  const [book] = await db.select().from(billBook).where(eq(billBook.shopId, shopId))
  return book
}

/** Changes what stands in the book, which may be its first entry. */
export const changeBook = (
  db: Db,
  shopId: string,
  values: Partial<Omit<typeof billBook.$inferInsert, 'shopId'>>,
) =>
  db
    .insert(billBook)
    .values({ shopId, ...values })
    .onConflictDoUpdate({ target: billBook.shopId, set: values })

/**
 * The next number of a bill or of a payment, "2701310007": two who ask at once wait for each other,
 * so nobody gets the same. One that is never used leaves a gap.
 */
export async function nextNumber(db: Db, shopId: string, kind: 'bills' | 'records') {
  const day = dayText(now())
  const counted = (name: typeof kind) =>
    sql`case when ${billBook.day} = ${day} then ${billBook[name]} else 0 end
      + ${name === kind ? 1 : 0}`
  const [book] = await db
    .insert(billBook)
    .values({ shopId, day, [kind]: 1 })
    .onConflictDoUpdate({
      target: billBook.shopId,
      set: { day, bills: counted('bills'), records: counted('records') },
    })
    .returning()
  const number = day.slice(2).replaceAll('-', '') + String(book![kind]).padStart(4, '0')
  return kind === 'bills' ? number : `S${number}`
}

// Names without blanks: a payment's account begins with one of them.
const payments = ['支付宝', '微信', '刷卡', '现金', '其他']

/** Whoever has named nobody sells by themselves. */
async function sellersOf(db: Db, shopId: string, book?: Book) {
  if (book?.staff.length) return book.staff
  const shop = eq(account.id, shopId)
  return (await db.select({ name: account.name }).from(account).where(shop)).map(({ name }) => name)
}

export async function sellerSetting(db: Db, shopId: string): Promise<SellerSetting> {
  const book = await bookOf(db, shopId)
  return {
    logisticsNameList: book?.couriers ?? [],
    staffList: await sellersOf(db, shopId, book),
    paymentList: payments.map((name) => ({ name })),
    alipayAccount: book?.alipayAccount ?? '',
    wxpayAccount: book?.wxpayAccount ?? '',
  }
}

/** A bank without a number of its own stands under its name. */
export async function companyAccounts(db: Db, shopId: string) {
  const { alipayAccount, wxpayAccount } = await sellerSetting(db, shopId)
  const numbers: Record<string, string> = { 支付宝: alipayAccount, 微信: wxpayAccount }
  return {
    ourAccount: payments.map((bank) => ({ bank, bankAccount: numbers[bank] || bank })),
    paymentMethod: ['支付宝', '微信', '银行转账', '刷卡', '现金'],
    expenseItem: ['货款', '定金', '运费', '其他'],
  }
}

export const freightMethods = ['寄付', '到付', '月结', pickup].map((name) => ({ id: name, name }))

export const customerKinds = ['批发商', '零售商', '代理商', '直营店', '其他'].map(
  (typeName, n) => ({
    typeName,
    type: String(n + 1),
  }),
)

const provinces = provinceGroups.flatMap(({ list }) => list)

/** A company's own names of regions, the latest first, then the provinces. */
export async function regionsOf(db: Db, shopId: string) {
  const added = (await bookOf(db, shopId))?.regions ?? []
  return [...added, ...provinces.map(({ name }) => name)].map((typeName) => ({ typeName }))
}

export async function addRegion(db: Db, shopId: string, region: string) {
  const known = await regionsOf(db, shopId)
  if (known.some(({ typeName }) => typeName === region)) return
  const added = (await bookOf(db, shopId))?.regions ?? []
  await changeBook(db, shopId, { regions: [region, ...added] })
}

/**
 * The prices at which a shop's customers may buy: a company's first three levels, then what everybody
 * pays. The key is the level's place, so nobody gets another one's price when a level goes.
 */
export async function priceLevels(db: Db, shopId: string) {
  const levels = (await levelsOf(db, shopId, 'customers')).map(({ name, discount, levelCode }) => {
    return { name, discount, key: levelCode.split('.')[1]! }
  })
  return [
    ...levels.filter(({ key }) => Number(key) < 4),
    { name: '零售价', discount: '', key: '4' },
  ]
}

/** The head of a company and its staff, who all write in its book. */
export async function writersOf(db: Db, companyId: string) {
  const rows = await db
    .select({ code: account.id, name: account.name, staffName: account.staffName })
    .from(account)
    .where(and(or(eq(account.id, companyId), isStaffOf(companyId)), isNull(account.removalTime)))
    .orderBy(asc(account.id))
  return rows.map(({ code, name, staffName }) => ({ code, name: staffName || name }))
}

/** The texts and words by which a search finds a record; a shop's own records only. */
export const findable = (shopId: string, texts: string[]) => {
  const text = [...new Set(texts.filter(Boolean))].join('\n')
  return { text, words: listingWords(shopId, allWords(text)) }
}

export function foundBy(
  table: { text: AnyPgColumn; words: AnyPgColumn },
  shopId: string,
  search: string,
): SQL | undefined {
  const parts = partsOf(search)
  if (!parts.length) return undefined
  const words = sql.param(listingWords(shopId, parts.flatMap(wordsIn)))
  return and(
    sql`${table.words} @> ${words}::text[]`,
    holds(table.text, sql.param(parts.map(containing))),
  )
}

onErase('billing', {
  /** Bills stay, and what was paid for them: customers read them by the links that they were sent. */
  async erase(db, userId) {
    const places = db
      .select({ id: warehouse.id })
      .from(warehouse)
      .where(eq(warehouse.companyId, userId))
    const kept = db
      .select({ id: warehouseStock.skuId })
      .from(warehouseStock)
      .where(sql`${warehouseStock.warehouseId} in ${places}`)
    await db.delete(warehouseTaken).where(sql`${warehouseTaken.skuId} in ${kept}`)
    await db.delete(warehouseStock).where(sql`${warehouseStock.warehouseId} in ${places}`)
    await db.delete(warehouse).where(eq(warehouse.companyId, userId))
    for (const table of [billCustomer, transferOrder, billBook])
      await db.delete(table).where(eq(table.shopId, userId))
  },
})

seeds('billing', ['albumOrders'], () => import('./demo'))
