/*
 * Resolves a shared link into the goods, space or group behind it, cut down to what the reader may
 * see. Except for groups, sharedFor turns the kind into an owner and a list of ids, and its inner
 * function adds the owner's name and head and passes the ids to goodsFor. That looks them up as
 * posts first and then as mall products, so visibility is decided when the link is read and not
 * when it was made. Null means there is nothing for this reader, while a refusal tells that nobody
 * can get the goods.
 */
import { and, eq, isNull, ne } from 'drizzle-orm'
import type { Shared, shareApi, SharedGoods } from '@contract/families/shareApi'
import type { Received } from '@contract/fields'
import { yuan } from '@contract/rules/money'
import { priceTypes } from '@contract/rules/priceTypes'
import { isShown } from '@contract/rules/shelf'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { account, post, product, sharedList, space } from '../../db/schema'
import { refuse } from '../../refusal'
import { categoriesAsked, pageOfPosts } from '../album/lists'
import { coverOf, postsFor, type SeenPost } from '../album/posts'
import { priceLines } from '../album/seen'
import { groupShared } from '../chat/invitations'
import { productsFor } from '../products/detail'
import { listProducts } from '../products/list'
import { pricesSeen } from '../products/products'

/** A link shows no more goods of a shop before one has entered it. */
const mostGoods = 9

/** Posts and mall products alike, in the order of their ids; what the viewer may not see is left out. */
export async function goodsFor(db: Db, viewer: Caller, ids: string[]): Promise<SharedGoods[]> {
  const posts = await postsFor(db, viewer, ids)
  // Only ids that didn't come back as posts are looked up as products; an id found by neither
  // lookup falls out at the end.
  const others = ids.filter((id) => !posts.has(id))
  const products = await productsFor(db, viewer, others)
  const shown = (content: Pick<SeenPost['post'], 'name' | 'content' | 'images' | 'video'>) => {
    const { name, content: text, images, video } = content
    // Goods without images get the single picture that coverOf picks, so the list of pictures
    // isn't empty.
    return { name, text, video, pictures: images.length ? images : [coverOf(content)] }
  }
  // Walking the ids and not the maps keeps the order asked for, and an id given twice comes out
  // twice.
  return ids.flatMap((id): SharedGoods[] => {
    const seen = posts.get(id)
    if (seen) {
      const { ownerId, prices } = seen.post
      // The last of the price lines is the one shown. Without any line the price is an empty
      // string, which differs from a price of zero.
      const price = priceLines(prices, seen).at(-1)?.price ?? ''
      return [{ id, isMall: false, ownerId, price, ...shown(seen.post) }]
    }
    const onMall = products.get(id)
    if (!onMall) return []
    const { listed, content, dealings } = onMall
    const { paid } = pricesSeen(content, onMall, viewer, dealings)
    return [{ id, isMall: true, ownerId: listed.ownerId, price: yuan(paid), ...shown(content) }]
  })
}

/** Somebody may see this post or product; not necessarily who asks. */
async function isOnSale(db: Db, id: string) {
  // Both tables are asked in one query, without the viewer in its conditions. A deleted row isn't
  // returned, and `some` on no rows is false, so deleted and unknown ids both count as gone.
  const standing = await db
    .select({ state: post.state })
    .from(post)
    .where(and(eq(post.id, id), isNull(post.deletedTime)))
    .unionAll(
      db
        .select({ state: product.state })
        .from(product)
        .where(and(eq(product.id, id), isNull(product.deletedTime))),
    )
  return standing.some(isShown)
}

/** The goods or the group behind a shared link, as far as its reader may see them. */
export async function sharedFor(
  db: Db,
  viewer: Caller,
  { kind, id, category, key }: Received<typeof shareApi.doGetShared.fields>,
): Promise<Shared | null> {
  if (kind === 'group' || kind === 'team') return groupShared(db, viewer, id, key)

  // Gives null if the owner has no account row. The three group fields are constants, as no group
  // is involved on this path.
  async function by(ownerId: string, ids: string[]): Promise<Shared | null> {
    const [owner] = await db
      .select({ name: account.name, head: account.head })
      .from(account)
      .where(eq(account.id, ownerId))
    if (!owner) return null
    const goods = await goodsFor(db, viewer, ids)
    return { ownerId, ...owner, goods, members: 0, joined: false, invited: false }
  }
  if (kind === 'space') {
    // Everybody sees cover, name and introduction, but for private spaces.
    const [door] = await db
      .select()
      .from(space)
      .where(and(eq(space.id, id), ne(space.jurisdiction, '1')))
    // The empty list of ids fetches just the owner's details, as the space itself becomes the only
    // entry. An unknown or private space leaves `door` undefined and ends as null.
    const shared = door && (await by(door.ownerId, []))
    if (!shared) return null
    // The row was selected whole, so naming these columns is what keeps its other ones out of the
    // answer.
    const { ownerId, name, introduction: text, cover } = door
    const goods = {
      id,
      isMall: false,
      ownerId,
      name,
      text,
      pictures: [cover],
      video: '',
      price: '',
    }
    return { ...shared, goods: [goods] }
  }
  if (kind === 'goods') {
    // The link carries only the item's id, so a first lookup has to find the owner; `by` then
    // builds the goods again from the same id.
    const [goods] = await goodsFor(db, viewer, [id])
    if (goods) return by(goods.ownerId, [id])
    // Nobody signs in for goods that are gone.
    return (await isOnSale(db, id)) ? null : refuse('该商品已下架或不存在')
  }
  if (kind === 'list') {
    const [list] = await db.select().from(sharedList).where(eq(sharedList.id, id))
    return list ? by(list.userId, list.targets) : null
  }
  if (kind === 'album') {
    // The link names a category, or a group of them.
    const labelIds: string[] = []
    // The category is tried as `twoLabel` first. If that gives undefined or an empty list, the
    // same value is tried as `oneLabel`.
    const named = await categoriesAsked(db, id, { labelIds, twoLabel: category })
    const categories = named?.length
      ? named
      : await categoriesAsked(db, id, { labelIds, oneLabel: category, twoLabel: '' })
    const posts = await pageOfPosts(db, viewer, id, { limit: mostGoods, categories })
    return by(id, idsOf(posts))
  }
  // The kinds left over list mall products: 'offers' by the offer price type, others by the
  // regular one, and 'ranking' in ascending order. The limit applies before goodsFor filters, so a
  // reader may get fewer than nine.
  const { list } = await listProducts(db, viewer, {
    shopUserId: id,
    productType: priceTypes[kind === 'offers' ? 'offer' : 'regular'],
    labelName: category,
    limit: mostGoods,
    sorting: kind === 'ranking' ? 'asc' : undefined,
  })
  return by(
    id,
    list.map(({ shopProductId }) => shopProductId),
  )
}
