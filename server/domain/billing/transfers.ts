import { randomBytes } from 'node:crypto'
import { and, desc, eq, isNull } from 'drizzle-orm'
import type { TransferDetail, TransferGoods, TransferOrder } from '@contract/families/openOrderApi'
import type { Sheet } from '@contract/operation'
import { may } from '@contract/rules/account'
import { transferStates } from '@contract/rules/bill'
import { toCents, yuan } from '@contract/rules/money'
import { isShown } from '@contract/rules/shelf'
import { sum } from '@contract/rules/sum'
import { now, timeText } from '../../clock'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import { madeBetween, placeOf, whole, wholeList, type Days, type PageWish } from '../../db/lists'
import { billBook, product, sku, transferOrder, type TransferLine } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { settings } from '../../settings'
import { checkHere, readAccount } from '../accounts/accounts'
import { moveStock } from '../products/stock'
import { bookOf, changeBook } from './book'

type Row = typeof transferOrder.$inferSelect

function nameOf(goods: TransferLine[]) {
  const codes = [...new Set(goods.map(({ productCode }) => productCode))]
  return codes.slice(0, 3).join('、') + (codes.length > 3 ? ` 等${codes.length}款` : '')
}
const record = ({ id, goods, createTime, receivedTime }: Row): TransferOrder => ({
  id,
  goods: nameOf(goods),
  createTime: timeText(createTime),
  updateTime: timeText(receivedTime),
  pushNum: sum(goods, ({ num }) => num),
  state: transferStates[receivedTime ? 'received' : 'sent'],
})

const matching = (shopId: string, days: Days) =>
  and(eq(transferOrder.shopId, shopId), madeBetween(transferOrder.createTime, days))

function page(db: Db, shopId: string, wish: PageWish & Days) {
  const { limit, skipped } = placeOf(wish, 50)
  return db
    .select()
    .from(transferOrder)
    .where(matching(shopId, wish))
    .orderBy(desc(transferOrder.createTime), desc(transferOrder.id))
    .limit(limit)
    .offset(skipped)
}

export async function listTransfers(db: Db, shopId: string, wish: PageWish & Days) {
  const all = matching(shopId, wish)
  return {
    list: (await page(db, shopId, wish)).map(record),
    total: await db.$count(transferOrder, all),
    newNum: await db.$count(transferOrder, and(all, isNull(transferOrder.receivedTime))),
  }
}

const isOwn = (shopId: string, id: string) =>
  and(eq(transferOrder.id, id), eq(transferOrder.shopId, shopId))

function byColour(goods: TransferLine[]) {
  const rows = new Map<string, TransferGoods>()
  for (const { productCode, color, size, num, price, tagPrice, skuId } of goods) {
    const key = JSON.stringify([productCode, color])
    const row = rows.get(key) ?? { productCode, color, tagPrice: yuan(tagPrice), sizeList: [] }
    row.sizeList.push({ size, num, price: yuan(price), skuId })
    rows.set(key, row)
  }
  return [...rows.values()]
}

export async function transferDetail(db: Db, shopId: string, id: string): Promise<TransferDetail> {
  const [row] = await db.select().from(transferOrder).where(isOwn(shopId, id))
  const order = found(row, '调拨单不存在')
  const summary = record(order)
  return {
    ...summary,
    num: summary.pushNum,
    goodsList: byColour(order.goods),
    price: yuan(sum(order.goods, ({ num, price }) => num * price)),
  }
}

/** The goods have come. The second of two taps finds it done. */
export async function receiveTransfer(db: Db, shopId: string, id: string) {
  const [row] = await db
    .update(transferOrder)
    .set({ receivedTime: now() })
    .where(and(isOwn(shopId, id), isNull(transferOrder.receivedTime)))
    .returning()
  if (!row) {
    found((await db.select().from(transferOrder).where(isOwn(shopId, id)))[0], '调拨单不存在')
    return
  }
  const changes = row.goods.map(({ skuId, num }) => ({ skuId, delta: num }))
  await moveStock(db, changes, { reason: 'transfer' })
}

export async function deleteTransfer(db: Db, shopId: string, id: string) {
  const [row] = await db.delete(transferOrder).where(isOwn(shopId, id)).returning()
  found(row, '调拨单不存在')
}

/** The address to which a computer sends transfer orders for this shop. Nobody can guess it. */
export async function uploadAddress(db: Db, shopId: string) {
  const known = (await bookOf(db, shopId))?.uploadKey
  const key = known || randomBytes(12).toString('base64url')
  if (!known) await changeBook(db, shopId, { uploadKey: key })
  return `${settings.publicUrl}/transfer/${key}`
}

export async function shopOfUpload(db: Db, key: string) {
  if (!key) return undefined
  const [book] = await db
    .select({ shopId: billBook.shopId })
    .from(billBook)
    .where(eq(billBook.uploadKey, key))
  return book?.shopId
}

/** Refuses goods for a shop where nobody could receive them. Answers whose it is. */
export async function receiverOf(db: Db, shopId: string) {
  const owner = await readAccount(db, shopId)
  const person = personOf(owner)
  checkHere(person)
  if (may(person.kind, 'companyBusiness')) refuse('该店铺已成为公司账号，不再接收调拨单')
  return owner
}

/** The columns of a list of goods; those of `needed` must be there. */
export const transferHeads = ['货号', '颜色', '尺码', '数量', '单价', '吊牌价']
const needed = 4

/**
 * Makes an order of a spreadsheet, all of it or none. The heads may stand in any order, and a product
 * without an article number goes by its name. Of two with one number that is meant which is on sale.
 */
export async function sendTransfer(db: Db, shopId: string, [heads = [], ...rows]: string[][]) {
  await receiverOf(db, shopId)
  const columns = transferHeads.map((head) =>
    heads.findIndex((one) => one.replace(/\s/g, '') === head),
  )
  const lacking = columns.slice(0, needed).findIndex((column) => column < 0)
  if (lacking >= 0) refuse(`表格缺少"${transferHeads[lacking]}"一列，请使用模板`)
  const sizes = await db
    .select({ sku, goods: product })
    .from(sku)
    .innerJoin(product, eq(product.id, sku.productId))
    .where(and(eq(product.ownerId, shopId), isNull(product.deletedTime)))
  const key = (...parts: string[]) => JSON.stringify(parts.map((part) => part.trim()))
  const known = new Map<string, typeof sizes>()
  for (const row of sizes) {
    const name = key(row.goods.code || row.goods.name, row.sku.color, row.sku.size)
    known.set(name, [...(known.get(name) ?? []), row])
  }

  const goods: TransferLine[] = []
  for (const [at, row] of rows.entries()) {
    if (!row.some(Boolean)) continue
    const [productCode, color, size, num, price, tagPrice] = columns.map(
      (column) => row[column]?.trim() ?? '',
    ) as [string, string, string, string, string, string]
    const line = `第${at + 2}行：`
    if (!/^[1-9]\d{0,4}$/.test(num)) refuse(`${line}数量应为大于0的整数`)
    const cents = toCents(price || 0)
    if (cents === undefined || cents < 0) refuse(`${line}单价有误`)
    const named = `"${[productCode, color, size].join(' ')}"`
    const same = (productCode && known.get(key(productCode, color, size))) || []
    const onSale = same.filter((one) => isShown(one.goods))
    const [goodsSize, other] = onSale.length === 1 ? onSale : same
    if (!goodsSize) refuse(`${line}没有找到${named}`)
    if (other) {
      const names = same.map((one) => one.goods.name || one.goods.content).join('、')
      refuse(`${line}${named}是这些商品共用的货号：${names}。请先为它们填写不同的货号`)
    }
    goods.push({
      skuId: goodsSize!.sku.id,
      productCode,
      color,
      size,
      num: Number(num),
      price: cents!,
      tagPrice: toCents(tagPrice, goodsSize!.sku.tagPrice ?? goodsSize!.goods.tagPrice),
    })
  }
  if (!goods.length) refuse('表格中没有商品')
  await db.insert(transferOrder).values({ id: newId(), shopId, goods, createTime: now() })
  return sum(goods, ({ num }) => num)
}

export async function transferSheet(db: Db, shopId: string, wish: PageWish & Days): Promise<Sheet> {
  const orders = whole(await page(db, shopId, wholeList(wish)))
  return {
    name: '调拨单',
    rows: [
      ['发送日期', '接收日期', ...transferHeads],
      ...orders.flatMap((order) =>
        order.goods.map(({ productCode, color, size, num, price, tagPrice }) => [
          timeText(order.createTime),
          timeText(order.receivedTime),
          productCode,
          color,
          size,
          num,
          price / 100,
          tagPrice === null ? '' : tagPrice / 100,
        ]),
      ),
    ],
  }
}
