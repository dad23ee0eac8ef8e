import { randomBytes } from 'node:crypto'
import { and, desc, eq, gt, inArray, sql, sum as sumOf } from 'drizzle-orm'
import type {
  AlbumCartGroup,
  AlbumCartItem,
  SharedAlbumCart,
  shopCarApi,
} from '@contract/families/shopCarApi'
import type { Received } from '@contract/fields'
import { toCents, yuan } from '@contract/rules/money'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { account, albumCartLine, post, sku } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { goneSizes, toldAs } from '../products/pieces'
import { markedPosts } from './favourites'
import { coverOf, postsFor, type SeenPost } from './posts'
import { paidOf } from './seen'
import { beyondStock, linesOfSize, sizeNamed, skusOfPosts, type Sku } from './spec'

type Wish = Received<typeof shopCarApi.insertShopCar.fields>['list'][number]

/** Puts sizes of posts into the cart, on top of what lies there, and never beyond their stock. */
export async function addToAlbumCart(db: Db, caller: Caller, wishes: Wish[]) {
  if (!wishes.length) refuse('请添加购买数量')
  const ids = [...new Set(wishes.map(({ productId }) => productId))]
  const posts = await postsFor(db, caller, ids)
  const skus = await skusOfPosts(db, ids)
  for (const { productId, color, size, sizeType, num } of wishes) {
    const seen = found(posts.get(productId), '该动态已下架或不存在')
    if (seen.post.ownerId === caller.userId) refuse('不能购买自己的商品')
    const wanted = sizeNamed(skus, { productId, color, size, sizeType })
    const { id: skuId, stock } = found(wanted, '商品规格已变化，请重新选择')
    if (!linesOfSize(seen, wanted!).length) refuse('该商品价格未对您开放，暂不能购买')
    const [line] = await db
      .insert(albumCartLine)
      .values({ userId: caller.userId, skuId, postId: productId, num, createTime: now() })
      .onConflictDoUpdate({
        target: [albumCartLine.userId, albumCartLine.skuId],
        set: { num: sql`${albumCartLine.num} + excluded.num`, createTime: now() },
      })
      .returning({ num: albumCartLine.num })
    if (line!.num <= stock || (await beyondStock(db, seen.post.ownerId))) continue
    const before = line!.num - num
    refuse(`库存仅剩${Math.max(0, stock)}件${before ? `，购物车中已有${before}件` : ''}`)
  }
}

/** Sizes and packs in the cart, without those that their seller took off the post. */
export async function albumCartCount(db: Db, userId: string) {
  const [row] = await db
    .select({ num: sumOf(albumCartLine.num).mapWith(Number) })
    .from(albumCartLine)
    .innerJoin(sku, eq(sku.id, albumCartLine.skuId))
    .where(eq(albumCartLine.userId, userId))
  return row?.num ?? 0
}

type Told = 'id' | 'ownerId' | 'name' | 'code' | 'content' | 'images' | 'video'

interface InCart extends Pick<SeenPost, 'head' | 'name'> {
  post: Pick<SeenPost['post'], Told>
  /** Missing: it can't be bought any more. */
  offer?: SeenPost
}

/** Posts that lie in a cart. One that is gone is still told, but shown only to who may know it. */
async function postsInCart(db: Db, caller: Caller, ids: string[]) {
  const rows = new Map<string, InCart>()
  for (const [id, offer] of await postsFor(db, caller, ids)) rows.set(id, { ...offer, offer })
  const gone = ids.filter((id) => !rows.has(id))
  const nothing = { name: '', code: '', content: '', images: [], video: '' }
  const kept = gone.length ? await markedPosts(db, { userId: caller.userId, ids: gone }) : []
  for (const { post: known, head, name, seen } of kept)
    rows.set(known.id, { post: seen ? known : { ...known, ...nothing }, head, name })
  return rows
}

/** The cart by seller and colour; what was put in last stands first. */
export async function readAlbumCart(
  db: Db,
  caller: Caller,
  onList?: string,
): Promise<AlbumCartGroup[]> {
  const lines = await db
    .select()
    .from(albumCartLine)
    .where(
      and(
        eq(albumCartLine.userId, caller.userId),
        gt(albumCartLine.num, 0),
        onList === undefined ? undefined : eq(albumCartLine.listKey, onList),
      ),
    )
    .orderBy(desc(albumCartLine.createTime), desc(albumCartLine.skuId))
  const ids = [...new Set(lines.map(({ postId }) => postId))]
  const posts = await postsInCart(db, caller, ids)
  const skus = await skusOfPosts(db, ids)
  const known = new Set(idsOf(skus))
  const lost = lines.map(({ skuId }) => skuId).filter((id) => !known.has(id))
  const former = await goneSizes(db, lost)
  const counts = new Map(lines.map(({ skuId, num }) => [skuId, num]))
  const groups = new Map<string, AlbumCartGroup>()
  const colours = new Set<string>()
  for (const { postId, skuId } of lines) {
    const gone = former.get(skuId)
    const color = gone?.color ?? skus.find(({ id }) => id === skuId)?.color
    const row = posts.get(postId)
    const key = JSON.stringify([postId, color])
    if (color === undefined || !row || colours.has(key)) continue
    colours.add(key)
    const { ownerId } = row.post
    const group = groups.get(ownerId) ?? {
      sellerUserId: ownerId,
      sellerUserName: row.name,
      sellerUserHead: row.head,
      grey: await beyondStock(db, ownerId),
      list: [],
    }
    groups.set(ownerId, group)
    const sizes = skus.filter((size) => size.productId === postId && size.color === color)
    group.list.push(
      gone
        ? itemOf({ ...row, offer: undefined }, [{ ...oneSize, ...gone, id: skuId }], counts)
        : itemOf(row, sizes, counts),
    )
  }
  return [...groups.values()]
}

const oneSize = { sizeType: sizeKinds.single, sizeTotal: 1, stock: 0, prices: null }
type Size = Pick<Sku, keyof typeof oneSize | 'id' | 'color' | 'size'>

/** One colour of a post with all of its sizes, counted or not. */
function itemOf(inCart: InCart, sizes: Size[], counts: Map<string, number>): AlbumCartItem {
  const { offer } = inCart
  const { id, name, code, content } = inCart.post
  const list = sizes.map((row) => {
    const prices = offer ? linesOfSize(offer, row) : []
    return {
      size: row.size,
      color: row.color,
      sizeType: row.sizeType,
      sizeTotal: row.sizeTotal,
      price: yuan(paidOf(prices)),
      priceName: prices.at(-1)?.name ?? '',
      skuStock: row.stock,
      num: counts.get(row.id) ?? 0,
    }
  })
  const { price } = list.find(({ num }) => num) ?? list[0]!
  return {
    productId: id,
    productName: name || content,
    productCode: code,
    mainImage: coverOf(inCart.post),
    color: sizes[0]!.color,
    price,
    list,
    state: price ? '1' : '0',
    total: sum(list, ({ num }) => num),
  }
}

/** Puts all that somebody wants from one seller on a list; its key opens it, and no earlier one. */
export async function shareAlbumCart(db: Db, { userId }: Caller, sellerId: string) {
  const listKey = randomBytes(18).toString('hex')
  const posts = db.select({ id: post.id }).from(post).where(eq(post.ownerId, sellerId))
  const listed = await db
    .update(albumCartLine)
    .set({ listKey })
    .where(and(eq(albumCartLine.userId, userId), inArray(albumCartLine.postId, posts)))
    .returning({ skuId: albumCartLine.skuId })
  if (!listed.length) refuse('购物车已更新，请刷新后重试')
  return listKey
}

/** Others than the two see only posts that they may see anyway, and no price. */
export async function sharedAlbumCart(
  db: Db,
  caller: Caller,
  key: string,
): Promise<SharedAlbumCart> {
  const [row] = await db
    .select({ buyer: account })
    .from(albumCartLine)
    .innerJoin(account, eq(account.id, albumCartLine.userId))
    .where(eq(albumCartLine.listKey, key))
    .limit(1)
  const gone = '清单里的商品已下单或已移出购物车'
  const { buyer } = found(row, gone)
  // There is one seller on a list.
  const [group] = await readAlbumCart(db, { ...personOf(buyer), tokenHash: '' }, key)
  const shared = found(group, gone)
  const isTheirs = [buyer.id, shared.sellerUserId].includes(caller.userId)
  if (!isTheirs) {
    const ids = [...new Set(shared.list.map(({ productId }) => productId))]
    const seen = await postsFor(db, caller, ids)
    shared.list = shared.list.filter(({ productId }) => seen.has(productId))
    if (!shared.list.length) refuse('只有买家和卖家可以查看该清单')
    for (const priced of shared.list.flatMap((item) => [item, ...item.list])) priced.price = ''
  }
  const sizes = shared.list.flatMap((item) => item.list)
  const cents = sum(sizes, (one) => one.num * one.sizeTotal * toCents(one.price, 0))
  return {
    buyerId: buyer.id,
    buyerName: buyer.name,
    buyerHead: buyer.head,
    allTotal: sum(sizes, ({ num }) => num),
    amount: isTheirs ? yuan(cents) : '',
    list: [shared],
  }
}

/** Sets how many of one size are wanted. Fewer are always welcome. */
export async function setAlbumPieces(db: Db, caller: Caller, { num, ...size }: Wish) {
  const { productId: postId } = size
  const { id: skuId, stock } = found(
    sizeNamed(await skusOfPosts(db, [postId]), size),
    '商品规格已变化，请重新选择',
  )
  const inCart = and(eq(albumCartLine.userId, caller.userId), eq(albumCartLine.postId, postId))
  const lines = await db.select().from(albumCartLine).where(inCart).for('update')
  const line = lines.find((one) => one.skuId === skuId)
  const beside = found(line ?? lines[0], '购物车已更新，请刷新后重试')
  if (num > (line?.num ?? 0) && num > stock) {
    const seen = found((await postsFor(db, caller, [postId])).get(postId), '该动态已下架或不存在')
    if (!(await beyondStock(db, seen.post.ownerId))) refuse('该商品不支持负库存销售')
  }
  if (line)
    await db
      .update(albumCartLine)
      .set({ num })
      .where(and(inCart, eq(albumCartLine.skuId, skuId)))
  else if (num) await db.insert(albumCartLine).values({ ...beside, skuId, num })
}

/** Takes colours out of the cart, with all of their sizes. */
export async function removeFromAlbumCart(
  db: Db,
  { userId }: Caller,
  colours: { productId: string; color: string }[],
) {
  for (const { productId, color } of colours)
    await db
      .delete(albumCartLine)
      .where(
        and(
          eq(albumCartLine.userId, userId),
          eq(albumCartLine.postId, productId),
          eq(toldAs(albumCartLine.skuId), color),
        ),
      )
}
