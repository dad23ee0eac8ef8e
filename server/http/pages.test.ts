/*
 * Checks that a list cut into pages neither loses nor repeats a row. A shop is grown first, then
 * rows are written straight into the tables and their times made equal, so that a list sorted by
 * time alone has ties it can't settle. After that each reading with limit and offset is asked by
 * one person after another until somebody sees two pages, and these are compared with one page of
 * double size. A list of which nobody saw a second page fails the test too, as nothing was proved
 * for it.
 */
import { join } from 'node:path'
import { and, eq, getTableColumns, is, sql } from 'drizzle-orm'
import { PgTable, PgTimestamp } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import type { ApiResponse } from '@contract/reply'
import { testServer } from '../../tests/server'

const { origin, db } = await testServer()
const schema = await import('../db/schema')
const { transaction } = await import('../db/transaction')
const { countUp, soldBy } = await import('../domain/figures')
const { newId } = await import('../ids')
const { fill } = await import('../testing/multiply')
const { root } = await import('../settings')
const { makeShop } = await import(join(root, 'scripts/bench/grownShop.mjs'))
const { questionsOf } = await import(join(root, 'scripts/bench/readings.mjs'))

interface Question {
  name: string
  path: string
  fields: string[]
  run(who: string, fields: object): Promise<ApiResponse<Record<string, unknown>>>
}

const time = sql`now()`
/**
 * Five rows at a time. The creation time is set only where the table has one, and what is given
 * comes later and overrules it. The n in the expressions below tells these rows apart.
 */
const make = (table: PgTable, given: Record<string, unknown>) =>
  fill(db, table, 5, { ...('createTime' in table && { createTime: time }), ...given })

/** Orders with all that their people earn, and a wish to have the money back for each. */
async function fillOrders(
  buyerId: string,
  sellerId: string,
  by: Record<'supplierId' | 'distributorId', string>,
  state: string,
) {
  // One new id is taken here and the database adds n to it. The same expression therefore gives
  // the same id in each table: the third order, its parcel and its item belong together without
  // being read back.
  const id = sql`(${newId()}::bigint + n)::text`
  const of = { orderId: id, parcelId: id }
  const sold = { buyerId, sellerId, distributed: by.distributorId !== '' }
  await make(schema.shopOrder, { id, ...sold, status: state, goods: 100, total: 100 })
  await make(schema.orderParcel, { id, orderId: id, ...by, state, goods: 100, payTime: time })
  const goods = { productId: '1', sourceProductId: '1', skuId: '1', name: '衬衫', num: 1 }
  const size = { color: '红', size: 'M', regularPrice: 100, price: 100 }
  await make(schema.orderItem, { id, ...of, ...goods, ...size })
  const paid = { payerId: buyerId, state: 'held', source: 'wallet', cents: 100, time }
  const part = { ofId: id, parcelId: id, itemId: id, userId: sellerId }
  // Three shares for each item, one in each role, so one call makes fifteen.
  for (const role of ['partner', 'expert', 'supplier'])
    await make(schema.share, { ...part, ...by, role, ...paid })
  const wish = { buyerId, kind: 'refund', reason: '其他原因' }
  await make(schema.afterSale, { id, ...of, itemId: id, ...by, ...wish })
}

/** Nothing is older than anything else. */
async function levelTimes() {
  // Taken once for all tables. Each table is changed in a transaction of its own, and now() would
  // give each of them another time.
  const moment = new Date().toISOString()
  for (const table of Object.values(schema).filter((one) => is(one, PgTable)) as PgTable[]) {
    // A case without else leaves null where there was null, so a time that was never set doesn't
    // come to look as if it had been.
    const moments = Object.entries(getTableColumns(table)).flatMap(([name, column]) =>
      column instanceof PgTimestamp
        ? [[name, sql`case when ${column} is not null then ${moment}::timestamptz end`]]
        : [],
    )
    // What the server does by itself meanwhile may stand in its way.
    if (moments.length)
      await transaction(db, (inside) => inside.update(table).set(Object.fromEntries(moments)))
  }
}

/**
 * What a grown shop still lacks: five records for each list, all of one moment, so that only a full
 * order keeps a row from standing on two pages. Answers the id of what was given away to many.
 */
async function fillLists({ shop, store, buyer, team, staffId }: any): Promise<string> {
  // Makes a different person for each row out of one id: with n = 3 the buyer's id gets 000003 at
  // its end.
  const who = sql`${buyer.id} || lpad(n::text, 6, '0')`
  const from = { userId: shop.id, time }
  const text = { name: '小满', phone: '13800000001', address: '文三路1号' }

  await make(schema.address, { userId: shop.id, type: '2', ...text })
  await make(schema.postComment, { postId: shop.posts[0].id, userId: buyer.id, content: '好看' })
  await make(schema.libraryWatermark, {
    userId: shop.id,
    type: '1',
    content: '永',
    color: '#fff',
    size: '40',
    shadow: '0',
    transparency: '100',
  })
  await make(schema.massMessage, { ...from, message: '上新', images: '{}' })
  await make(schema.message, {
    chatId: team.teamId,
    place: sql`1000 + n`,
    senderId: buyer.id,
    key: sql`n::text`,
    type: 2,
    body: '/static/none.jpg',
    time,
  })
  const money = { cents: 100, charge: 10 }
  await make(schema.withdrawal, { userId: shop.id, ...money, openId: 'a', wechatName: 'a' })
  const paidIn = { price: 100, bonus: 10 }
  await make(schema.recharge, { shopId: shop.id, memberId: who, ...paidIn })
  const expert = { userId: who, shopId: shop.id, inviterId: shop.id }
  await make(schema.expert, { ...expert, price: 100, ...text })
  await make(schema.transferOrder, { shopId: shop.id, goods: '[]' })
  const points = { kind: 'draw', points: 1, name: '签到', day: sql`n::text` }
  await make(schema.pointMove, { ...from, ...points })
  const moved = { transferId: sql`n::text`, kind: 'goodsMoney', cents: 100, time }
  await make(schema.entry, { owner: shop.id, ...moved })
  const between = { partnerId: shop.id, supplierId: who, inviterId: shop.id }
  await make(schema.partnership, { ...between, state: 'granted', credited: true })
  const visit = { visitorId: who, day: '2027-01-01', time }
  // Who comes to the front of staff visits their company.
  for (const shopId of [soldBy(shop.id, staffId), shop.id])
    await make(schema.visit, { shopId, side: 'mall', ...visit })
  const push = { amount: 100, minCondition: 1, startTime: time, endTime: time, num: 1 }
  await make(schema.couponPush, { shopId: shop.id, ...push, target: 'everybody' })
  // Any push will do, so no order is asked for. Its receivers are added next, and its id is
  // returned so that the test can ask for them.
  const [gift] = await db.select().from(schema.couponPush)
  await make(schema.takenGift, { giftId: gift!.id, userId: who, time })

  await fillOrders(buyer.id, store.id, { supplierId: shop.id, distributorId: store.id }, 'shipped')
  for (const state of ['shipped', 'unpaid'])
    await fillOrders(buyer.id, store.id, { supplierId: store.id, distributorId: '' }, state)
  // Has to stand between the insertions and the changes below. Rows added later would keep their
  // own times, and times spread over several days before it would be made equal again.
  await levelTimes()
  await db.update(schema.spaceGuest).set({ black: true })
  await db.update(schema.chatMember).set({ massTime: schema.chatMember.lastTime })
  // Levelling has moved the end of each coupon to the present as well, so it is set to tomorrow
  // here.
  await db.update(schema.userCoupon).set({ endTime: sql`now() + interval '1 day'` })
  await db.update(schema.lowerStore).set({ staffId: shop.id })
  await db.update(schema.listing).set({ priceType: '2' })
  await db.update(schema.groupApplication).set({ state: 'asked' })
  await db.update(schema.teamPost).set({ userId: store.id })
  // Some lists have a row for each day.
  const day = (id: unknown) => sql`${id}::bigint / (240000::bigint << 22) % 5`
  const daysAgo = (id: unknown) => sql`now() - interval '1 day' * (${day(id)})`
  await db.update(schema.teamPost).set({ createTime: daysAgo(schema.teamPost.id) })
  const { id, ownerId } = schema.post
  await db.update(schema.post).set({ createTime: daysAgo(id) })
  // Groups 0, 1 and 2 are taken down and 3 and 4 stay as they are, so both kinds can reach over
  // more than one day.
  const down = and(eq(ownerId, shop.id), sql`${day(id)} < 3`)
  await db.update(schema.post).set({ state: '0' }).where(down)
  for (const past of ['2026-01-01', '2026-01-02', '2026-01-03'])
    await countUp(db, [{ shopId: shop.id, day: past, albumOrders: 1 }])
  return gift!.id
}

/** What some lists need besides, or hold rows for. */
const others = (pushId: string): Record<string, object> => ({
  'couponApi/doGetShopPushCouponReceiveList': { pushId },
  'taskRewardApi/doGetLuckyDrawOrExchangeRecords': { queryType: '2' },
  'shoppingMall/doGetMyProductStockList': { type: '1', priceType: '12' },
  'shoppingMall/doGetCheapGoodsList': { type: '1' },
})
/** The latest messages are the first page, and the last of a page stands below. */
const upwards = ['teamApi/doGetTeamChat']

test('two pages of any list are together one of double size', async () => {
  // Ten of each, so that five days have two.
  const world = await makeShop(origin, 9)
  // Comes after makeShop, whose people and posts the new rows refer to, and before any question is
  // asked.
  const more = others(await fillLists(world))
  const questions: Question[] = await questionsOf(origin, world)
  const [wrong, full] = [new Set<string>(), new Set<string>()]

  /** Whether there was a second page to look at. */
  async function compare({ name, path, run }: Question, who: string) {
    const ask = (limit: number, offset: number) => run(who, { limit, offset, ...more[path] })
    // The offset counts pages from 1 and not rows: two at page 1 are rows 1 and 2, two at page 2
    // are rows 3 and 4, and four at page 1 are rows 1 to 4.
    const replies = await Promise.all([ask(2, 1), ask(2, 2), ask(4, 1)])
    // Each reply names its list differently, so the first array that isn't empty is taken for it.
    // Without one the result is undefined.
    const [first, second, both] = replies.map(({ data }) =>
      Object.values(data ?? {}).find((value) => Array.isArray(value) && value.length),
    ) as [unknown[]?, unknown[]?, unknown[]?]
    // Too few rows for this person prove nothing either way, so the next one is asked.
    if (!first || !second || !both) return false
    const pages = upwards.includes(path) ? [second, first] : [first, second]
    // Compared as text, so the order and each field of a row count. Names are collected instead of
    // failing at once, so one run shows all lists that go wrong.
    if (JSON.stringify(pages.flat()) !== JSON.stringify(both)) wrong.add(`${name}, ${who}`)
    // Also noted when the pages were wrong, so that such a list isn't reported as unseen as well.
    full.add(path)
    return true
  }
  const paged = questions.filter(
    ({ fields }) => fields.includes('limit') && fields.includes('offset'),
  )
  // Stops at the first person who sees a second page; the others are then not asked.
  for (const question of paged)
    for (const who of ['shop', 'buyer', 'store']) if (await compare(question, who)) break

  expect([...wrong]).toEqual([])
  // Whoever adds a list adds rows for it above.
  const unseen = paged.map(({ path }) => path).filter((path) => !full.has(path))
  expect(unseen).toEqual([])
}, 120_000)
