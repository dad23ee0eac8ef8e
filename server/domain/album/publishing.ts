import { and, eq, inArray, isNull } from 'drizzle-orm'
import type { productAlbumApi } from '@contract/families/productAlbumApi'
import type { Received } from '@contract/fields'
import { postPrices, type PostPriceField } from '@contract/rules/postPrices'
import { postMedia } from '@contract/rules/album'
import { audiences, isShown, namesPeople, shelfStates, type ShelfCode } from '@contract/rules/shelf'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { wordOf } from '@contract/rules/steps'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import {
  albumCartLine,
  audience,
  libraryWatermark,
  post,
  postComment,
  postLike,
  sharedList,
  shop,
  sku,
  teamPost,
} from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import {
  countedAgain,
  saveVariants,
  sizeOf,
  skusOf,
  unchanged,
  variantsOf,
  type Variant,
} from '../products/variants'
import { ownCategories } from '../products/categories'
import { audienceOf } from '../people/audiences'
import { placePosts } from './places'
import { postFor } from './posts'

type NewForm = Received<typeof productAlbumApi.addProduct.fields>
type EditForm = Received<typeof productAlbumApi.editProduct.fields>
type Form = Omit<EditForm, 'id'> & Partial<Pick<NewForm, 'sourceProductId'>>
type Post = typeof post.$inferSelect

/** The caller's own post, to be written to. */
export async function ownPost(db: Db, userId: string, id: string): Promise<Post> {
  const [row] = await db
    .select()
    .from(post)
    .where(and(eq(post.id, id), isNull(post.deletedTime)))
    .for('update')
  const own = found(row, '该动态不存在或已被删除')
  if (own.ownerId !== userId) refuse('只能操作自己发布的动态')
  return own
}

/** Answers the id of the new post. A form that arrives again makes no second one. */
export async function publishPost(db: Db, caller: Caller, form: NewForm): Promise<string> {
  const { userId } = caller
  const { sourceProductId } = form
  const copied = sourceProductId && (await postFor(db, caller, sourceProductId)).post
  const source = copied && copied.ownerId !== userId && copied
  const id = newId()
  const variants = shownVariants(form)
  const priced = pricesOf(form, variants)
  const [made] = await db
    .insert(post)
    .values({
      id,
      ownerId: userId,
      sourceUserId: source ? source.ownerId : '',
      sourceProductId: source ? source.id : '',
      ...(await contentOf(db, userId, form)),
      categories: await ownCategories(db, caller.shopId, form.labelList ?? []),
      audienceId: await chooseAudience(db, userId, form),
      ...priced.own,
      createTime: now(),
      draftId: form.draftId ?? null,
    })
    .onConflictDoNothing({ target: [post.ownerId, post.draftId] })
    .returning({ id: post.id })
  if (!made) {
    // The answer to it was lost, and the seller may have changed the form since.
    const isFirst = and(eq(post.ownerId, userId), eq(post.draftId, form.draftId!))
    const first = found((await db.select({ id: post.id }).from(post).where(isFirst))[0])
    const skuStockList = await countedAgain(db, first.id, form)
    await editPost(db, caller, { ...form, ...first, skuStockList })
    return first.id
  }
  await saveVariants(db, id, variants, priced.ofSize)
  await placePosts(db, [id])
  return id
}

/** A field that the form leaves out stays as it was. */
export async function editPost(db: Db, caller: Caller, form: Form & Pick<EditForm, 'id'>) {
  const old = await ownPost(db, caller.userId, form.id)
  const before = await skusOf(db, old.id)
  const variants =
    form.skuStockList || form.colors.length ? shownVariants(form) : before.map(unchanged)
  const priced = pricesOf(form, variants, { post: old, skus: before })
  if (form.jurisdiction === audiences.nobody) await closeToTeams(db, old)
  await db
    .update(post)
    .set({
      ...(await contentOf(db, caller.userId, form, old)),
      ...(form.labelList && {
        categories: await ownCategories(db, caller.shopId, form.labelList),
      }),
      ...(form.jurisdiction && { audienceId: await chooseAudience(db, caller.userId, form) }),
      ...priced.own,
    })
    .where(eq(post.id, old.id))
  await saveVariants(db, old.id, variants, priced.ofSize)
  await placePosts(db, [old.id])
}

/** A post that becomes private leaves its teams. One that is private already was brought there on purpose. */
async function closeToTeams(db: Db, { id, audienceId }: Post) {
  const [before] = await db
    .select({ kind: audience.kind })
    .from(audience)
    .where(eq(audience.id, audienceId))
  if (before?.kind !== audiences.nobody) await db.delete(teamPost).where(eq(teamPost.postId, id))
}

async function chooseAudience(db: Db, userId: string, form: Form) {
  const { jurisdiction: kind = audiences.everybody, groupList = [], peopleList = [] } = form
  const audienceId = await audienceOf(db, userId, {
    kind,
    groups: groupList.map(({ groupId }) => groupId),
    people: peopleList.map((person) => person.userId),
  })
  // To be offered for the next post.
  if (namesPeople[wordOf(audiences, kind)!])
    await db.update(shop).set({ lastAudienceId: audienceId }).where(eq(shop.userId, userId))
  return audienceId
}

async function contentOf(db: Db, userId: string, form: Form, old?: Post) {
  const isVideo = form.type === String(postMedia.film)
  if (isVideo && !form.video) refuse('请上传视频')
  if (!isVideo && !form.images.length) refuse('请上传图片')
  return {
    name: (form.productName ?? old?.name ?? '').trim(),
    code: (form.productCode ?? old?.code ?? '').trim(),
    weight: form.weight ?? old?.weight ?? '',
    remarks: form.remarks ?? old?.remarks ?? '',
    brand: form.productBrand ?? old?.brand ?? '',
    unit: form.productUnit ?? old?.unit ?? '',
    years: form.years ?? old?.years ?? '',
    season: form.season ?? old?.season ?? '',
    content: form.content,
    isVideo,
    ...(await picturesOf(db, userId, isVideo ? { ...form, images: [] } : form, old)),
    video: isVideo ? form.video : '',
    taskId: form.taskId,
  }
}

/**
 * New watermarks take the place of those in this post, or in the own one that it was copied from. The marks
 * of somebody else's post stay on its pictures.
 */
async function picturesOf(db: Db, userId: string, form: Form, old?: Post) {
  const { images, watermarkList: marks = [], sourceProductId = '' } = form
  const known = await db
    .select({ images: post.images, originals: post.originals })
    .from(post)
    .where(and(eq(post.ownerId, userId), inArray(post.id, [old?.id ?? '', sourceProductId])))
  const originals = images.map((shown) => {
    const row = known.find((one) => one.images.includes(shown))
    return row?.originals[row.images.indexOf(shown)] ?? shown
  })
  if (!marks.length) return { images, originals }
  const { markedPicture } = await import('../../media/marked')
  const code = marks.find(({ type }) => type === '3')?.content
  const marked = originals.map((picture) => markedPicture(picture, marks, code))
  return { images: await Promise.all(marked), originals }
}

/** A post of packs alone brings a row without a size along, which stands for nothing. */
function shownVariants(form: Form) {
  const variants = variantsOf(form)
  const sized = variants.filter(({ size }) => size)
  return sized.length ? sized : variants.filter(({ color }) => color)
}

type Prices = Partial<Record<PostPriceField, number>>

function pricesIn(form: Prices, otherwise: number[] = []) {
  const prices = postPrices.map(({ field }, at) => form[field] ?? otherwise[at] ?? 0)
  if (prices.some((price) => price > 2_000_000_000)) refuse('价格过高，请重新填写')
  return prices
}

/** The prices of each size, and those on the card. */
function pricesOf(
  form: Form,
  variants: Variant[],
  old?: { post: Post; skus: (typeof sku.$inferSelect)[] },
) {
  const typed = pricesIn(form, old?.post.typedPrices)
  const rows = form.skuPriceList?.map(
    (row) =>
      [
        sizeOf({ ...row, sizeType: row.sizeType ?? sizeKinds.single }),
        pricesIn(row, typed),
      ] as const,
  )
  // A price typed for all is that of every size until the size gets its own.
  const kept = old?.skus.map((row) => {
    const own = row.prices ?? typed
    const was = old.post.typedPrices
    return [sizeOf(row), own.map((price, at) => (price === was[at] ? typed[at]! : price))] as const
  })
  const bySize = new Map(rows ?? kept)
  const ofSize = (variant: Variant) => ({ prices: bySize.get(sizeOf(variant)) ?? typed })
  const sold = variants.map((variant) => ofSize(variant).prices)
  return {
    own: {
      prices: typed.map((price, kind) =>
        priceOnCard(
          price,
          sold.map((prices) => prices[kind]!),
        ),
      ),
      typedPrices: typed,
      customName: (form.customName ?? old?.post.customName ?? '').trim(),
      costPrice: form.theTakePrice ?? old?.post.costPrice ?? null,
    },
    ofSize,
  }
}

/** The price that was typed for all sizes, unless none is sold at it: then the lowest there is. */
function priceOnCard(typed: number, sizes: number[]) {
  const set = sizes.filter((price) => price > 0)
  if (!sizes.length || set.includes(typed)) return typed
  return set.length ? Math.min(...set) : 0
}

/** Puts an own post on the shelf, on top of it, or takes it off. */
export async function shelvePost(db: Db, userId: string, id: string, state: ShelfCode) {
  const own = await ownPost(db, userId, id)
  if (state === shelfStates.pinned && !isShown(own)) refuse('请先重新上架')
  const moved = (state === shelfStates.off) !== (own.state === shelfStates.off)
  await db
    .update(post)
    .set({ state, ...(moved && { shelfTime: now() }) })
    .where(eq(post.id, id))
  await placePosts(db, [id])
}

export async function deletePost(db: Db, userId: string, id: string) {
  await ownPost(db, userId, id)
  await db.update(post).set({ deletedTime: now() }).where(eq(post.id, id))
  await placePosts(db, [id])
}

onErase('album', {
  owns: [postLike, postComment, albumCartLine, sharedList, libraryWatermark],
  async close(db, userId) {
    const gone = await db
      .update(post)
      .set({ deletedTime: now() })
      .where(and(eq(post.ownerId, userId), isNull(post.deletedTime)))
      .returning({ id: post.id })
    await placePosts(db, idsOf(gone))
  },
})

seeds('album', ['products', 'people', 'storefront'], () => import('./demo'))
