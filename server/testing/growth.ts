import { and, eq, inArray, ne, not, notInArray, sql } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { Db } from '../db/connection'
import {
  account,
  agency,
  allocation,
  allocationComment,
  audience,
  audienceDay,
  billCustomer,
  chat,
  chatMember,
  customer,
  entry,
  favourite,
  follow,
  groupApplication,
  listing,
  lowerStore,
  message,
  notice,
  orderItem,
  orderParcel,
  partnership,
  pieces,
  post,
  postTag,
  priceApplication,
  product,
  productCategory,
  regionUser,
  revenueRecord,
  salesBill,
  salesBillLine,
  share,
  shop,
  shopOrder,
  shopSize,
  sku,
  skuPieces,
  space,
  spaceGuest,
  staffMember,
  stockMove,
  stockSum,
  team,
  teamComment,
  teamLike,
  teamPost,
  userCoupon,
  visit,
} from '../db/schema'
import { transaction } from '../db/transaction'
import { refreshListings } from '../domain/products/listings'
import { countUp } from '../domain/figures'
import { countDays, dayOf, fill, multiply, older, withoutIndexes } from './multiply'

/** The staff, the stores and the customers of a company. */
async function growCompany(db: Db, companyId: string, times: number) {
  // Few have more people than this in the field, and more shops below them.
  const [staff, stores] = [Math.min(200, times), Math.min(1000, times)]
  const below = and(eq(account.companyId, companyId), ne(account.id, companyId))
  const sells = eq(account.sysLevel, '88')
  await multiply(db, account, and(below, sells), ['id', 'phone'], staff)
  await multiply(db, account, and(below, not(sells)), ['id', 'phone'], stores)
  await multiply(db, staffMember, eq(staffMember.companyId, companyId), ['userId'], staff)
  await multiply(db, lowerStore, eq(lowerStore.companyId, companyId), ['userId'], stores)
  const asking = eq(priceApplication.companyId, companyId)
  await multiply(db, priceApplication, asking, ['id', 'userId'], times)
}

/** The members of a seller's teams, what they share there and what they seek or offer. */
async function growTeams(db: Db, ownerId: string, memberId: string, times: number) {
  const people = Math.min(500, times)
  const teams = db.select({ id: team.id }).from(team).where(eq(team.ownerId, ownerId))
  const member = and(inArray(chatMember.chatId, teams), eq(chatMember.userId, memberId))
  await multiply(db, chatMember, member, ['userId'], people)

  const shared = await db.select().from(teamPost).where(inArray(teamPost.teamId, teams))
  const ids = shared.map(({ id }) => id)
  const postIds = shared.map(({ postId }) => postId)
  const anybody = sql`${memberId} || lpad((n % ${people}::int + 1)::text, 6, '0')`
  // Each was taken over by one of the members.
  const taken = {
    id: older(post.id),
    sourceProductId: older(post.sourceProductId),
    received: sql`false`,
    ownerId: anybody,
    draftId: sql`null`,
  }
  await multiply(db, post, inArray(post.sourceProductId, postIds), [], times, taken)
  await multiply(db, post, inArray(post.id, postIds), [], times, {
    id: older(post.id),
    draftId: sql`null`,
  })
  const ofPost = (column: PgColumn) => ({ teamPostId: older(column) })
  const likes = inArray(teamLike.teamPostId, ids)
  await multiply(db, teamLike, likes, [], times, ofPost(teamLike.teamPostId))
  const said = inArray(teamComment.teamPostId, ids)
  await multiply(db, teamComment, said, ['id'], times, ofPost(teamComment.teamPostId))
  await multiply(db, teamPost, inArray(teamPost.id, ids), [], times, {
    id: older(teamPost.id),
    postId: older(teamPost.postId),
    userId: sql`case when n % 20 = 0 then ${teamPost.userId} else ${anybody} end`,
  })

  const wanted = db
    .select({ id: allocation.id })
    .from(allocation)
    .where(inArray(allocation.teamId, teams))
  await multiply(db, allocationComment, inArray(allocationComment.orderId, wanted), [], times, {
    id: older(allocationComment.id),
    orderId: older(allocationComment.orderId),
    threadId: older(allocationComment.threadId),
  })
  const inTeams = inArray(allocation.teamId, teams)
  // All but the latest are over.
  const over = { id: older(allocation.id), state: sql`'done'` }
  await multiply(db, allocation, inTeams, [], times, over)
}

/** The products of a shop, on its front and in its spaces, with all that lists and sorts them. */
async function growProducts(db: Db, shopId: string, categoryId: string, times: number) {
  const rows = await db.select().from(product).where(eq(product.ownerId, shopId))
  const ids = rows.map(({ id }) => id)
  const own = rows.flatMap(({ id, spaceId }) => (spaceId ? [] : id))
  await db.insert(productCategory).values(own.map((productId) => ({ productId, categoryId })))
  await refreshListings(db, rows)

  const of = (column: PgColumn) => inArray(column, own)
  await multiply(db, sku, of(sku.productId), ['id', 'productId'], times)
  await multiply(db, stockMove, of(stockMove.productId), ['id', 'skuId', 'productId'], times)
  await multiply(db, productCategory, of(productCategory.productId), ['productId'], times)
  await multiply(db, product, of(product.id), ['id'], times)
  const placed = and(eq(product.ownerId, shopId), ne(product.spaceId, ''))
  await multiply(db, product, placed, ['id', 'sourceProductId'], times)

  const lists = db
    .select({ id: listing.ownerId })
    .from(listing)
    .where(inArray(listing.productId, ids))
  await db
    .update(shopSize)
    .set({ products: sql`${shopSize.products} * ${times + 1}` })
    .where(inArray(shopSize.shopId, lists))
  await multiply(db, listing, inArray(listing.productId, ids), ['productId', 'shownId'], times)
  await db.execute(sql`insert into ${stockSum} select ${listing.productId}, ${listing.ownerId},
    (select sum(${sku.stock}) from ${sku} where ${sku.productId} = ${rows[0]!.id})
    from ${listing} where ${inArray(listing.ownerId, lists)} on conflict do nothing`)
  const copies = and(inArray(listing.ownerId, lists), notInArray(listing.productId, ids))
  const figures = {
    products: sql`count(*)`,
    pictures: sql`sum(${listing.pictures})`,
    films: sql`sum(${listing.films})`,
    soldProducts: sql`sum(${listing.sold}::int)`,
  }
  await countDays(db, listing, listing.createTime, copies, figures, listing.ownerId)
}

async function growAlbum(db: Db, ownerId: string, times: number) {
  const own = and(eq(post.ownerId, ownerId), eq(post.sourceProductId, ''))
  const rows = await db.select({ id: post.id, audienceId: post.audienceId }).from(post).where(own)
  const of = (column: PgColumn) =>
    inArray(
      column,
      rows.map(({ id }) => id),
    )
  await multiply(db, sku, of(sku.productId), ['id'], times, {
    productId: older(sku.productId),
  })
  await multiply(db, postTag, of(postTag.postId), [], times, {
    place: sql`${postTag.place} - n * (240000::bigint << 22)`,
    postId: older(postTag.postId),
  })
  await multiply(db, post, of(post.id), [], times, { id: older(post.id), draftId: sql`null` })
  for (const { audienceId } of rows)
    await db
      .update(audience)
      .set({ posts: sql`${audience.posts} + ${times}` })
      .where(eq(audience.id, audienceId))
  await db.execute(sql`
    insert into ${audienceDay} (audience_id, day, posts)
    select counted_in, ${dayOf(post.createTime)}, count(*) from ${post} where ${own} group by 1, 2
    on conflict (audience_id, day) do update set posts = excluded.posts`)
}

/** Each size of a copy sells pieces of its own. */
const growPieces = (db: Db) =>
  db.execute(sql`
    with fresh as materialized (
      select ${sku.id} as id, ${sku.productId} as product_id, ${sku.stock} as stock, called(${sku}) as name,
        nextval(pg_get_serial_sequence('pieces', 'id')) as pieces_id
      from ${sku} where not exists (select from ${skuPieces} where ${skuPieces.skuId} = ${sku.id})
    ), made as (
      insert into ${pieces} (id, stock) overriding system value select pieces_id, stock from fresh
    )
    insert into ${skuPieces} (sku_id, product_id, pieces_id, names)
    select id, product_id, pieces_id, array[name] from fresh`)

/** The orders that were made in a shop and are over, with the money that went round. */
async function growOrders(db: Db, shopId: string, buyerId: string, most: number) {
  const done = and(eq(shopOrder.sellerId, shopId), eq(shopOrder.status, 'done'))
  const made = await db.select({ id: shopOrder.id }).from(shopOrder).where(done)
  const orders = made.map(({ id }) => id)
  if (!orders.length) return
  const times = Math.ceil(most / orders.length)
  const of = (column: PgColumn) => inArray(column, orders)
  await multiply(db, orderItem, of(orderItem.orderId), ['id', 'orderId', 'parcelId'], times)
  await multiply(db, orderParcel, of(orderParcel.orderId), ['id', 'orderId'], times)
  await multiply(db, share, of(share.ofId), ['id', 'ofId', 'parcelId'], times)
  await multiply(db, entry, of(entry.ofId), ['id', 'transferId', 'ofId'], times)
  await multiply(db, shopOrder, of(shopOrder.id), ['id'], times)
  const ended = orders.length * times
  await countUp(db, [
    { shopId, endedSales: ended },
    { shopId: buyerId, endedPurchases: ended },
  ])
}

/** Its bills, the payments for them, and for whom they are. */
async function growBills(db: Db, shopId: string, times: number) {
  // A search finds one of a hundred.
  const seldom = (table: { text: PgColumn; words: PgColumn }) => ({
    text: sql`case when n % 100 = 0 then ${table.text} else '' end`,
    words: sql`case when n % 100 = 0 then ${table.words} else '{}' end`,
  })
  const bills = db.select({ id: salesBill.id }).from(salesBill).where(eq(salesBill.shopId, shopId))
  await multiply(db, salesBillLine, inArray(salesBillLine.billId, bills), ['billId'], times)
  await multiply(
    db,
    salesBill,
    eq(salesBill.shopId, shopId),
    ['id', 'code'],
    times,
    seldom(salesBill),
  )
  const paid = eq(revenueRecord.shopId, shopId)
  const ids = ['id', 'code', 'billCode'] as const
  await multiply(db, revenueRecord, paid, [...ids], times, seldom(revenueRecord))
  const known = eq(billCustomer.shopId, shopId)
  await multiply(db, billCustomer, known, ['id'], times, seldom(billCustomer))
}

/** Those who follow a shop, visit it and buy there, and whom it follows itself. */
async function growPeople(db: Db, shopId: string, buyerId: string, times: number) {
  await multiply(db, shop, eq(shop.userId, buyerId), ['userId'], times)
  await multiply(db, account, eq(account.id, buyerId), ['id', 'phone'], times)
  const day = dayOf(sql`${visit.time} - n * interval '4 minutes'`)
  const came = and(eq(visit.shopId, shopId), eq(visit.visitorId, buyerId))
  await multiply(db, visit, came, ['visitorId'], times, { day })
  const bought = and(eq(customer.shopId, shopId), eq(customer.buyerId, buyerId))
  await multiply(db, customer, bought, ['buyerId'], times)
  const follows = and(eq(follow.followedId, shopId), eq(follow.followerId, buyerId))
  await multiply(db, follow, follows, ['followerId'], times)
  // Nobody follows a hundred thousand.
  await multiply(db, follow, eq(follow.followerId, shopId), ['followedId'], Math.min(2000, times))

  const all = sql`count(*)`
  const sides = {
    mall: { mallVisits: all, mallVisitors: all },
    album: { albumVisits: all, albumVisitors: all },
  }
  for (const [side, visits] of Object.entries(sides)) {
    const there = and(eq(visit.shopId, shopId), sql`${visit.side} = ${side}`)
    await countDays(db, visit, visit.time, there, visits, visit.shopId)
  }
  const fans = { fans: all, buyingFans: all }
  const isFan = eq(follow.followedId, shopId)
  await countDays(db, follow, follow.createTime, isFan, fans, follow.followedId)
  const buys = and(eq(customer.shopId, shopId), eq(customer.side, 'mall'))
  await countDays(db, customer, customer.time, buys, { customers: all }, customer.shopId)
}

/** What people asked of a shop, had from it and said to it. */
async function growDealings(db: Db, shopId: string, buyerId: string, times: number) {
  const who = sql`${buyerId} || lpad(n::text, 6, '0')`
  const time = sql`now() - n * interval '4 minutes'`
  const state = sql`case when n % 20 = 0 then 'asked' when n % 20 = 1 then 'refused' else 'granted' end`
  const known = { name: '林小满', phone: '13800000001', wechat: '', address: '', message: '' }
  const place = { province: '浙江', city: '杭州', region: '西湖' }
  await fill(db, partnership, times, { partnerId: who, supplierId: shopId, state, credited: true })
  const agent = { agentId: who, sellerId: shopId, state, ...known, ...place }
  await fill(db, agency, times, agent)
  await fill(db, groupApplication, times, { sellerId: shopId, userId: who, remark: '', state })
  const [own] = await db.select().from(space).where(eq(space.ownerId, shopId))
  const front = and(eq(product.ownerId, shopId), eq(product.spaceId, ''))
  const [goods] = await db.select().from(product).where(front).orderBy(product.id).limit(1)
  if (own) await fill(db, spaceGuest, times, { spaceId: own.id, userId: who, time })

  const coupon = { shopId, code: sql`n::text`, type: 'amount', startTime: time, endTime: time }
  await fill(db, userCoupon, times, { ...coupon, userId: who })
  for (const userId of [shopId, buyerId]) {
    await fill(db, userCoupon, Math.min(200, times), { ...coupon, userId })
    const kind = sql`case when n % 2 = 0 then 'order' else 'news' end`
    await fill(db, notice, times, { userId, kind, title: '新消息', read: sql`n > 50` })
    const targetId = sql`${goods!.id} || lpad(n::text, 6, '0')`
    await fill(db, favourite, Math.min(500, times), { userId, targetId })
  }

  const chatId = sql`${who} || 't'`
  const talks = Math.min(5000, times)
  const last = { lastPlace: 1 }
  const pair = sql`${shopId} || ':' || ${who}`
  await fill(db, chat, talks, { id: chatId, kind: 'private', pair, ...last })
  for (const userId of [sql`${shopId}`, who])
    await fill(db, chatMember, talks, { chatId, userId, lastTime: time, joinTime: time, ...last })
  const said = { chatId, place: 1, senderId: who, key: 'a', type: 1, body: '在吗？', time }
  await fill(db, message, talks, said)
}

/** The dealers on the map of a company that somebody administers. */
async function growMap(db: Db, userId: string, times: number) {
  const companies = db
    .select({ id: regionUser.companyId })
    .from(regionUser)
    .innerJoin(account, eq(account.phone, regionUser.phone))
    .where(and(eq(account.id, userId), eq(regionUser.kind, 'administrator')))
  const dealers = and(inArray(regionUser.companyId, companies), eq(regionUser.kind, 'store'))
  await multiply(db, regionUser, dealers, ['id'], times)
}

interface Wish extends Record<'shopId' | 'buyerId' | 'categoryId', string> {
  times: number
}

/**
 * Makes a shop as big as after years: its products and posts, the orders that somebody made there,
 * and the people who follow and visit it are there many times over.
 */
export async function growShop(database: Db, { shopId, buyerId, categoryId, times }: Wish) {
  await transaction(database, async (db) => {
    await db.execute(sql`set local statement_timeout = 0`)
    await db.execute(sql`set local maintenance_work_mem = '512MB'`)
    const grow = async () => {
      await growProducts(db, shopId, categoryId, times)
      await growAlbum(db, shopId, times)
      await growPieces(db)
      await growOrders(db, shopId, buyerId, times * 5)
      await growBills(db, shopId, times)
      await growPeople(db, shopId, buyerId, times * 5)
      await growDealings(db, shopId, buyerId, times)
      await growMap(db, shopId, times)
      await growCompany(db, shopId, times)
      await growTeams(db, shopId, buyerId, Math.ceil(times / 4))
    }
    await (times > 1000 ? withoutIndexes(db, grow) : grow())
  })
  // Without it the next questions are planned for the small shop.
  if (times > 10) await database.execute(sql`vacuum analyze`)
}
