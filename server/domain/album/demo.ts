import { eq, sql } from 'drizzle-orm'
import { audiences, shelfStates } from '@contract/rules/shelf'
import { sizeKinds } from '@contract/rules/sizeKinds'
import { watermarkKinds } from '@contract/rules/watermark'
import { idsOf } from '../../db/lists'
import {
  favourite,
  friendGroup,
  libraryWatermark,
  post,
  postComment,
  postLike,
  product,
  productCategory,
  relation,
  shop,
  sku,
} from '../../db/schema'
import { filmOf, postPicturesOf } from '../../demo/gallery'
import { tagPriceOf } from '../../demo/products'
import type { DemoStep, DemoWorld, StoredProduct } from '../../demo/world'
import { newId } from '../../ids'
import { audienceOf, everybody, type Choice } from '../people/audiences'
import { joinPieces } from '../products/pieces'
import { placePosts } from './places'
import { shelvePost } from './publishing'

const texts: ((name: string, praise: string) => string)[] = [
  (name, praise) => `新款到仓🔥 ${name}\n${praise}，现货今天下单今天发`,
  (name, praise) => `${praise}。\n${name}，细节图放后面了，自己翻`,
  (name) => `催了好久的${name}补货啦！这批不多，要的抓紧`,
  (name) => `今天打包到手软，谢谢大家支持🙏\n${name}明天继续发`,
  (name, praise) => `老客返单最多的一款：${name}\n${praise}\n支持拿样，五件起批，可混色混码`,
  (name) => `${name}，实物实拍，光线下就是这个颜色`,
  (name, praise) => `${name}\n${praise}\n代发的亲直接发地址，不放任何价格单`,
]
const pictureCounts = [4, 1, 9, 3, 6, 2, 9, 5]

const comments = [
  '还有现货吗？',
  '颜色和图片一样吗',
  '上次拿的那款卖得很好，这款也来十件',
  '什么时候补M码呀',
  '收到了，质量很好👍',
]
const replies = ['有的，今天能发', '实拍的，放心', '好的，给您留着', '周五到货，到了通知您']

const praiseOf = ({ content }: StoredProduct) => content.split('\n')[0]!.replace(/^【.*】/, '')

/** By the codes of price kinds: tag, wholesale, packing, drop-shipping, agent, own, discounted. */
function pricesOf({ price }: StoredProduct, more = 0) {
  const part = (percent: number) => (Math.round((price * percent) / 100) + more) * 100
  return [
    Math.round((tagPriceOf(price) + more) * 100),
    part(68),
    part(64),
    part(80),
    part(74),
    0,
    part(100),
  ]
}

/** Sellers who took over so many posts of another, and earn so many yuan a piece. */
const resellers: Record<string, { from: string; count: number; more: number }> = {
  小满优选: { from: '林夕女装', count: 8, more: 20 },
  阿May穿搭日记: { from: '林夕女装', count: 5, more: 30 },
  云裳服饰杭州武林店: { from: '云裳服饰总部', count: 6, more: 0 },
}

interface Planned {
  owner: string
  product: StoredProduct
  daysAgo: number
  choice?: Choice
  top?: boolean
  /** Stands on the mall front too, and both sell from one stock. */
  listed?: boolean
  source?: string
  more?: number
}

async function seedGroups(db: Parameters<DemoStep>[0], { idOf }: DemoWorld) {
  const groups: Record<string, [name: string, codes: number[], members: string[]][]> = {
    林夕女装: [
      ['批发客户', [1, 2], ['青禾童装', '云裳服饰杭州武林店', '老周皮具']],
      ['代理', [1, 5], ['小满优选', '阿May穿搭日记']],
    ],
    步步鞋仓: [['档口同行', [1, 2], ['老周皮具', '潮男研究所']]],
  }
  const made: Record<string, string> = {}
  for (const [owner, own] of Object.entries(groups))
    for (const [name, codes, members] of own) {
      const id = newId()
      made[name] = id
      await db.insert(friendGroup).values({ id, ownerId: idOf(owner), kind: '2', name, codes })
      await db
        .insert(relation)
        .values(
          members.map((member) => ({ ownerId: idOf(owner), userId: idOf(member), fanGroupId: id })),
        )
    }
  return made
}

/** The posts of all albums, the oldest first. */
function planned({ people, products }: DemoWorld, groups: Record<string, string>): Planned[] {
  const only = (...names: string[]): Choice => ({
    kind: audiences.some,
    groups: names.map((name) => groups[name]!),
    people: [],
  })
  return people.flatMap(({ name }) => {
    const goods = products.filter((one) => one.owner === name && !one.off && !one.hidden)
    // Films are what was posted lately.
    const own = goods
      .filter(({ film }) => !film)
      .toSpliced(1, 0, ...goods.filter(({ film }) => film))
    const first = name === '林夕女装'
    return own
      .slice(0, first ? 26 : 12)
      .map((one, i): Planned => {
        const choice = first && i % 8 === 3 ? only('批发客户', '代理') : undefined
        return {
          owner: name,
          product: one,
          daysAgo: 0.05 + i * 1.4,
          choice,
          top: i === 5,
          listed: i % 3 > 0,
        }
      })
      .toReversed()
  })
}

/** The goods that came after a product in its shop. */
function besideOf({ id, owner }: StoredProduct, products: StoredProduct[]) {
  const own = products.filter((one) => one.owner === owner && !one.off && !one.hidden)
  const place = own.findIndex((one) => one.id === id)
  return [...own.slice(place + 1), ...own.slice(0, place)]
}

async function store(
  db: Parameters<DemoStep>[0],
  { idOf, daysAgo, products }: DemoWorld,
  plans: Planned[],
) {
  const rows = plans.map((plan, n) => {
    const { product: one, more = 0 } = plan
    const name = one.name
    const write = texts[(n * 3 + (Math.round(one.price) % 4)) % texts.length]!
    return {
      ...plan,
      id: newId(),
      content: write(name, praiseOf(one)),
      prices: pricesOf(one, more),
      n,
    }
  })
  const audienceIds = new Map<string, string>()
  for (const { owner, choice = everybody } of rows) {
    const key = owner + choice.kind
    if (!audienceIds.has(key)) audienceIds.set(key, await audienceOf(db, idOf(owner), choice))
  }
  const filed = await db
    .select({
      id: productCategory.productId,
      categories: sql<string[]>`array_agg(${productCategory.categoryId})`,
    })
    .from(productCategory)
    .groupBy(productCategory.productId)
  const categories = new Map(filed.map((row) => [row.id, row.categories]))
  await db.insert(post).values(
    rows.map(({ id, owner, product: one, content, prices, n, ...plan }) => {
      const count = pictureCounts[n % pictureCounts.length]!
      const images = one.film ? [] : postPicturesOf(one, count, besideOf(one, products))
      const own = one.owner === owner
      return {
        id,
        ownerId: idOf(owner),
        sourceProductId: plan.source ?? '',
        sourceUserId: own ? '' : idOf(one.owner),
        name: one.name,
        code: one.code,
        content,
        isVideo: !!one.film,
        video: one.film ? filmOf(one.film) : '',
        images,
        originals: images,
        categories: own ? (categories.get(one.id) ?? []) : [],
        audienceId: audienceIds.get(owner + (plan.choice ?? everybody).kind)!,
        state: plan.top ? shelfStates.pinned : shelfStates.on,
        prices,
        typedPrices: prices,
        costPrice: own ? Math.round(one.price * 55) : null,
        createTime: daysAgo(plan.daysAgo),
      }
    }),
  )

  // Some of it has been sold already.
  const left = new Map(
    (await db.select({ id: sku.id, stock: sku.stock }).from(sku)).map((row) => [row.id, row.stock]),
  )
  const skus = rows.flatMap(({ id, product: one, prices, n }) => {
    const rowOf = (color: string, size: string) => ({
      id: newId(),
      productId: id,
      color,
      size,
      colorPlace: one.colours.indexOf(color),
      prices,
    })
    const singles = one.skus.map((row) => ({
      ...rowOf(row.color, row.size),
      sizePlace: one.sizes.indexOf(row.size),
      stock: left.get(row.id)!,
    }))
    // Some come by the run of sizes too, a little cheaper.
    if (n % 4 !== 1 || one.sizes.length < 3) return singles
    const run = `${one.sizes[0]}-${one.sizes.at(-1)}`
    const cheaper = prices.map((price) => Math.floor((price * 95) / 10_000) * 100)
    const packs = one.colours.map((color, c) => ({
      ...rowOf(color, run),
      prices: cheaper,
      sizeType: sizeKinds.pack,
      sizeTotal: one.sizes.length,
      sizePlace: one.sizes.length,
      stock: (n + c * 3) % 9,
    }))
    return [...singles, ...packs]
  })
  await db.insert(sku).values(skus)
  for (const { id, product: one, listed } of rows)
    if (listed) await db.update(product).set({ copiedProductId: id }).where(eq(product.id, one.id))
  await joinPieces(db, idsOf(skus))
  await placePosts(
    db,
    rows.map(({ id }) => id),
  )
  return rows
}

/** Comments and likes; sellers answer some of them. */
const seedTalk = async (
  db: Parameters<DemoStep>[0],
  { people, idOf, daysAgo }: DemoWorld,
  posts: Awaited<ReturnType<typeof store>>,
) => {
  const said: (typeof postComment.$inferInsert)[] = []
  const liked: (typeof postLike.$inferInsert)[] = []
  for (const { id: postId, owner, daysAgo: days, n, choice } of posts) {
    const fans = people.filter(({ follows }) => follows.includes(owner))
    if (choice || !fans.length) continue
    liked.push(
      ...fans
        .filter((_, i) => (i + n) % 3 === 0)
        .map(({ name }) => ({ postId, userId: idOf(name) })),
    )
    for (let i = 0; i < n % 4; i++) {
      const userId = idOf(fans[(n + i * 5) % fans.length]!.name)
      const about = { postId, userId, createTime: daysAgo(days * (0.9 - i * 0.2)) }
      said.push({ ...about, id: newId(), content: comments[(n + i) % comments.length]! })
      if (i === 0)
        said.push({
          postId,
          userId: idOf(owner),
          targetUserId: userId,
          createTime: daysAgo(days * 0.85),
          id: newId(),
          content: replies[n % replies.length]!,
        })
    }
  }
  await db.insert(postComment).values(said)
  await db.insert(postLike).values(liked)
  // Each keeps some of what they saw, with others.
  const keeping = ['苏苏爱逛街', '林夕女装', '小满优选']
  await db.insert(favourite).values(
    keeping.flatMap((name, place) =>
      posts
        .filter(({ owner, choice, n }) => owner !== name && !choice && n % 9 === place + 2)
        .filter(({ owner }) => !(owner in resellers))
        .map(({ id }, i) => ({ userId: idOf(name), targetId: id, createTime: daysAgo(i + 0.5) })),
    ),
  )
}

export const seed: DemoStep = async (db, world) => {
  const groups = await seedGroups(db, world)
  const posts = await store(db, world, planned(world, groups))
  // Resellers have taken over what sells, with a little on top.
  const copies = Object.entries(resellers).flatMap(([owner, { from, count, more }]) =>
    posts
      .filter((one) => one.owner === from && !one.choice && !one.product.film)
      .slice(-count)
      .map((plan) => ({
        owner,
        product: plan.product,
        source: plan.id,
        more,
        daysAgo: plan.daysAgo / 2,
      })),
  )
  await seedTalk(db, world, [...posts, ...(await store(db, world, copies))])

  const userId = world.idOf('林夕女装')
  // The oldest are no longer sold.
  for (const { id } of posts.filter(({ owner }) => owner === '林夕女装').slice(0, 2))
    await shelvePost(db, userId, id, shelfStates.off)
  const last = posts.findLast(({ choice }) => choice)!
  await db
    .update(shop)
    .set({
      lastAudienceId: sql`(select ${post.audienceId} from ${post} where ${post.id} = ${last.id})`,
    })
    .where(eq(shop.userId, userId))
  const mark = {
    userId,
    type: watermarkKinds.text,
    color: 'FFFFFF',
    shadow: '60',
    transparency: '80',
  }
  await db
    .insert(libraryWatermark)
    .values({ ...mark, id: newId(), content: '林夕女装 实拍', size: '36' })
}
