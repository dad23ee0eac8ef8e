import { and, asc, desc, eq, ilike, inArray, isNull, or, sql } from 'drizzle-orm'
import type { PostStock, StockSheet } from '@contract/families/batchProductApi'
import type { ShelvablePost } from '@contract/families/shoppingMall/editor'
import { isShown, shelfStates } from '@contract/rules/shelf'
import { isPack, type SizeKind } from '@contract/rules/sizeKinds'
import { sum } from '@contract/rules/sum'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { containing, idsOf, mostRows, partsOf, whole, type PageWish } from '../../db/lists'
import { post, sku, type StockReason } from '../../db/schema'
import { refuse } from '../../refusal'
import {
  stockByColour,
  countedSku,
  setCounts,
  warningsOf,
  type Count,
} from '../products/stocktaking'
import { postsOnMall } from './onMall'
import { coverOf } from './posts'
import { ownPost } from './publishing'
import { skusOfPosts } from './spec'

const isOwn = (userId: string) => and(eq(post.ownerId, userId), isNull(post.deletedTime))
const shelfState = ({ state }: { state: string }) =>
  state === shelfStates.off ? shelfStates.off : shelfStates.on

interface OwnWish extends PageWish {
  text: string
  categoryId?: string
}

/** The own posts in the order of the album. */
function ownPosts(db: Db, userId: string, { limit = 10, offset = 1, text, categoryId }: OwnWish) {
  const words = partsOf(text).map((part) =>
    or(...[post.name, post.code, post.content].map((column) => ilike(column, containing(part)))),
  )
  return db
    .select()
    .from(post)
    .where(
      and(
        isOwn(userId),
        categoryId ? sql`${categoryId} = any(${post.categories})` : undefined,
        ...words,
      ),
    )
    .orderBy(desc(post.place))
    .limit(limit)
    .offset((offset - 1) * limit)
}

/** Own posts that may go onto the mall front, and where they stand there. */
export async function shelvablePosts(
  db: Db,
  { userId, shopId }: Caller,
  wish: OwnWish,
): Promise<ShelvablePost[]> {
  const posts = await ownPosts(db, userId, wish)
  const listed = await postsOnMall(db, shopId, idsOf(posts))
  const known = new Map(
    listed.filter(isShown).map(({ id, copiedProductId }) => [copiedProductId, id]),
  )
  return posts.map((one) => ({
    productId: one.id,
    productName: one.name || one.content,
    mainImage: coverOf(one),
    list: one.images,
    shopProId: known.get(one.id) ?? '',
  }))
}

export async function stockList(db: Db, userId: string, wish: OwnWish): Promise<PostStock[]> {
  const posts = await ownPosts(db, userId, wish)
  const skus = posts.length
    ? await skusOfPosts(
        db,
        posts.map(({ id }) => id),
      )
    : []
  return posts.map((one) => {
    const own = skus.filter(({ productId }) => productId === one.id)
    return {
      productId: one.id,
      mainImage: coverOf(one),
      productName: one.name || one.content,
      state: shelfState(one),
      list: warningsOf(own),
      total: sum(own, ({ stock }) => stock),
    }
  })
}

export async function stockDetail(db: Db, userId: string, id: string): Promise<StockSheet> {
  const own = await ownPost(db, userId, id)
  return {
    mainImage: coverOf(own),
    productName: own.name,
    productCode: own.code,
    state: shelfState(own),
    list: stockByColour(await skusOfPosts(db, [id])),
  }
}

export const setStock = (db: Db, userId: string, counts: Count[], reason?: StockReason) =>
  setCounts(
    db,
    counts,
    (ids) =>
      db
        .select(countedSku)
        .from(sku)
        .innerJoin(post, eq(post.id, sku.productId))
        .where(and(inArray(sku.id, ids), isOwn(userId)))
        .orderBy(asc(sku.id))
        .for('update', { of: sku }),
    reason,
  )

/** The columns in which stock leaves and comes back. */
export const stockHeads = ['商品货号', '商品名称', '颜色', '尺码', '类型', '库存']
const kindNames: Record<SizeKind, string> = { single: '单码', pack: '整首' }
const kindNameOf = (size: { sizeType: string }) => kindNames[isPack(size) ? 'pack' : 'single']

const sizesOfPosts = (db: Db, userId: string) =>
  db
    .select({ code: post.code, name: post.name, size: sku })
    .from(sku)
    .innerJoin(post, eq(post.id, sku.productId))
    .where(isOwn(userId))
    .orderBy(desc(post.id), asc(sku.colorPlace), asc(sku.sizeType), asc(sku.sizePlace))

export async function exportedStock(db: Db, userId: string) {
  const rows = whole(await sizesOfPosts(db, userId).limit(mostRows + 1), '无法一次导出')
  return [
    stockHeads,
    ...rows.map(({ code, name, size }) => [
      code,
      name,
      size.color,
      size.size,
      kindNameOf(size),
      size.stock,
    ]),
  ]
}

/**
 * Takes the stock of many posts over from a spreadsheet, all of it or none: an article number, or
 * where that is empty the name, names the posts. Where a post and its copy bear the same, one row is
 * for both, and two are for one each, in the order in which they left. The heads may stand in any order.
 */
export async function importStock(db: Db, userId: string, [heads = [], ...rows]: string[][]) {
  const columns = stockHeads.map((head) =>
    heads.findIndex((one) => one.replace(/\s/g, '') === head),
  )
  const lacking = [0, 2, 3, 5].find((column) => columns[column]! < 0)
  if (lacking !== undefined) refuse(`表格缺少"${stockHeads[lacking]}"一列，请使用模板`)
  const key = (...parts: string[]) => JSON.stringify(parts.map((part) => part.trim()))
  const known = new Map<string, string[]>()
  for (const { code, name, size } of await sizesOfPosts(db, userId)) {
    const named = key(code || name, size.color, size.size, kindNameOf(size))
    known.set(named, [...(known.get(named) ?? []), size.id])
  }

  const told = new Map<string, { stocks: number[]; line: string }>()
  for (const [at, row] of rows.entries()) {
    if (!row.some(Boolean)) continue
    const [code, name, color, size, kind, stock] = columns.map((column) => row[column] ?? '')
    const line = `第${at + 2}行：`
    if (!/^-?\d{1,8}$/.test(stock!)) refuse(`${line}库存应为整数`)
    const named = key(code || name!, color!, size!, kind || kindNames.single)
    if (!known.has(named)) refuse(`${line}没有找到"${[code || name, color, size].join(' ')}"`)
    told.set(named, { stocks: [...(told.get(named)?.stocks ?? []), Number(stock)], line })
  }
  if (!told.size) refuse('表格中没有库存数据')
  const counts = [...told].flatMap(([named, { stocks, line }]) => {
    const ids = known.get(named)!
    if (stocks.length > 1 && stocks.length !== ids.length)
      refuse(`${line}与前面的行重复，请合并，或重新导出后再填写`)
    return ids.map((id, at): Count => ({ id, skuStock: stocks[at] ?? stocks[0]! }))
  })
  await setStock(db, userId, counts, 'import')
}
