import { codeOf } from '@contract/rules/postPrices'
import { audiences } from '@contract/rules/shelf'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { post } from '../../db/schema'
import { newId } from '../../ids'
import { audienceOf, everybody, ownerAlone } from '../people/audiences'
import { saveVariants, skusOf, unchanged } from '../products/variants'
import { placePosts } from './places'
import { postsFor } from './posts'

/**
 * Puts somebody else's post into an album by itself, as its owner may see it: the copy has no price that
 * they don't know, and none at all unless it is `priced`. Of what few may see it is theirs alone, until
 * they show it. Once, whatever became of that copy since.
 */
export async function receivePost(db: Db, ownerId: string, sourceId: string, priced = true) {
  const seen = (await postsFor(db, { userId: ownerId }, [sourceId])).get(sourceId)
  if (!seen) return
  const known = (prices: number[]) =>
    prices.map((price, at) => (priced && seen.codes.includes(at + 1) ? price : 0))
  const { ownerId: sourceUserId, name, code, weight, content, isVideo, images, video } = seen.post
  const id = newId()
  const shownTo = seen.kind === audiences.everybody ? everybody : ownerAlone
  const skus = await skusOf(db, sourceId)
  const [made] = await db
    .insert(post)
    .values({
      id,
      ownerId,
      sourceUserId,
      name,
      code,
      weight,
      content,
      isVideo,
      images,
      video,
      sourceProductId: sourceId,
      originals: images,
      categories: [],
      audienceId: await audienceOf(db, ownerId, shownTo),
      prices: known(seen.post.prices),
      typedPrices: known(seen.post.prices),
      customName: seen.codes.includes(codeOf('customPrice')) ? seen.post.customName : '',
      createTime: now(),
      received: true,
      draftId: `received${sourceId}`,
    })
    .onConflictDoNothing({ target: [post.ownerId, post.draftId] })
    .returning({ id: post.id })
  if (!made) return
  await saveVariants(db, id, skus.map(unchanged), ({ skuId }) => {
    const own = skus.find((row) => row.id === skuId)
    return { prices: known(own?.prices ?? seen.post.prices) }
  })
  await placePosts(db, [id])
}
