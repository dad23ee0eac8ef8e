import type { PostEditRecord, PostPrices } from '@contract/families/productAlbumApi'
import { yuan } from '@contract/rules/money'
import { postMedia } from '@contract/rules/album'
import { codeOf, postPrices } from '@contract/rules/postPrices'
import { audiences } from '@contract/rules/shelf'
import { isPack, sizeKinds } from '@contract/rules/sizeKinds'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { post } from '../../db/schema'
import { learnVariants } from '../products/library'
import { sizeOf } from '../products/variants'
import { categoryTree } from '../products/categories'
import { chosenBy } from '../people/audiences'
import { postFor } from './posts'
import { ownPost } from './publishing'
import { skusOfPosts, type Sku } from './spec'

const pricesTold = (prices: number[]) =>
  Object.fromEntries(
    postPrices.map(({ field }, at) => [field, yuan(prices[at] || null)]),
  ) as unknown as PostPrices

/** One of each size, in their order. */
const sizesOf = (skus: Sku[]) => [
  ...new Map(
    skus.toSorted((a, b) => a.sizePlace - b.sizePlace).map((row) => [sizeOf(row), row]),
  ).values(),
]

const kindOf = (row: Sku) => (isPack(row) ? sizeKinds.pack : sizeKinds.single)

/** An own post as it was typed; somebody else's as the caller's copy of it would begin. */
export async function postEditRecord(
  db: Db,
  caller: Caller,
  id: string,
  addPrice = 0,
): Promise<PostEditRecord> {
  const seen = await postFor(db, caller, id)
  const skus = await skusOfPosts(db, [id])
  // A colour that the editor's library doesn't know would leave the post with the next look at them.
  await learnVariants(db, caller.shopId, skus)
  const own = seen.post.ownerId === caller.userId && (await ownPost(db, caller.userId, id))
  const known = (prices: number[]) =>
    own
      ? prices
      : prices.map((price, at) =>
          price && seen.codes.includes(at + 1) ? price + addPrice * 100 : 0,
        )
  const { post } = seen
  const chosen = (own && (await chosenBy(db, own.audienceId))) || undefined
  const groups = chosen?.groups ?? []
  const labels = own ? seen.categories : await sameNamed(db, caller, seen.categories)
  return {
    imageList: post.images,
    originalList: own ? own.originals : [],
    watermarkList: own ? await marksOf(own) : [],
    albumType: post.isVideo ? postMedia.film : postMedia.pictures,
    content: post.content,
    video: post.video,
    createUserId: post.ownerId,
    jurisdiction: chosen?.kind ?? audiences.everybody,
    groupStr: groups.map(({ groupName }) => groupName).join(),
    groupList: groups.map(({ groupId }) => groupId),
    groups,
    peopleList: chosen?.people ?? [],
    labelNameList: labels.map(({ labelName }) => labelName),
    labelIdList: labels.map((label) => label.id),
    productName: post.name,
    productCode: post.code,
    weight: post.weight,
    remarks: own ? own.remarks : '',
    colorList: [...new Set(skus.map(({ color }) => color))],
    sizeList2: sizesOf(skus).map((row) => ({
      size: row.size,
      totle: row.sizeTotal,
      type: isPack(row) ? 2 : 1,
    })),
    theTakePrice: own ? yuan(own.costPrice || null) : '',
    customName: own || seen.codes.includes(codeOf('customPrice')) ? post.customName : '',
    ...pricesTold(known(own ? own.typedPrices : post.prices)),
    skuPriceList: sizesOf(skus).map((row) => ({
      size: row.size,
      sizeType: kindOf(row),
      sizeTotal: row.sizeTotal,
      ...pricesTold(known(row.prices ?? [])),
    })),
    skuStockList: skus.map((row) => ({
      color: row.color,
      size: row.size,
      skuStock: String(row.stock),
      sizeType: kindOf(row),
      sizeTotal: row.sizeTotal,
      skuId: own ? row.id : '',
    })),
  }
}

/** The watermarks of a post, if all of its pictures bear them. Those of its source aren't its own. */
async function marksOf({
  images,
  originals,
}: Pick<typeof post.$inferSelect, 'images' | 'originals'>) {
  const isMarked = (picture: string, at: number) =>
    picture !== originals[at] && picture.startsWith('/media/marked/')
  if (!images.length || !images.every(isMarked)) return []
  const { marksOn } = await import('../../media/marked')
  return marksOn(images[0]!)
}

/** The caller's own categories that bear the same names. */
async function sameNamed(db: Db, caller: Caller, others: { labelName: string }[]) {
  if (!others.length) return []
  const own = (await categoryTree(db, caller.userId)).flatMap(({ labelList }) => labelList)
  return others
    .map(({ labelName }) => own.find((label) => label.labelName === labelName))
    .filter((label) => label !== undefined)
    .map(({ labelId: id, labelName }) => ({ id, labelName }))
}
