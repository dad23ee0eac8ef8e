/*
 * Fills a demo database with shops that take partners, with their partnerships and with an expert
 * who has sales and followers. `seed` first writes rows straight into the tables: the terms, a
 * waiting application, the details of partnerships and the expert. Only where payments are played
 * does it go on to orders and new experts, which run through the same functions as real ones, with
 * the clock set back by `at`. Those functions come last because they build on the terms and the
 * expert row written before.
 */
import { eq, inArray, sql } from 'drizzle-orm'
import { commissionRate } from '@contract/rules/price'
import { account, expert, expertTerms, partnership, partnerTerms, shop } from '../../db/schema'
import { at } from '../../clock'
import type { Db } from '../../db/connection'
import { discounts } from '../../demo/products'
import { callerFor, type DemoStep, type DemoWorld } from '../../demo/world'
import { newId } from '../../ids'
import { arePaymentsPlayed } from '../../providers/paymentWays'
import { makeOrder } from '../orders/make'
import { payByProvider } from '../orders/pay'
import { bookPayment } from '../wallet/payments'
import { becomeExpert } from './experts'

/**
 * The rate is worked out from the very texts that are stored beside it, so the three can't
 * disagree when a discount changes.
 */
const typed = ({ paid, partner }: { paid: number; partner: number }) => ({
  paid: String(paid),
  partner: String(partner),
  rate: commissionRate(String(paid), String(partner)),
})
const [regular, offer] = [typed(discounts.regular), typed(discounts.offer)]

/** Shops that take partners, with the fee in yuan. */
const recruiting = {
  林夕女装: 500,
  老周皮具: 800,
  步步鞋仓: 1000,
  拾光饰品: 300,
  云裳服饰总部: 2000,
}

/** Orders of the expert's friends, the first of them some days old. */
async function sellThroughExpert(db: Db, world: DemoWorld, expertId: string) {
  const goods = world.products.filter(
    ({ owner, off, hidden }) => owner === '林夕女装' && !off && !hidden,
  )
  // Takes the fourth and fifth of the shop's visible products, so it needs at least five, each
  // with a variant of more than 20 in stock; otherwise the destructuring throws. The orders are
  // dated 2.5 and 1.5 days back.
  for (const [nth, who] of ['顾先生', '苏苏爱逛街'].entries()) {
    const { id: productId, skus } = goods[nth + 3]!
    const { id: skuId } = skus.find(({ stock }) => stock > 20)!
    const buyer = await callerFor(db, world, who)
    await at(world.daysAgo(2.5 - nth), async () => {
      const orderId = await makeOrder(db, buyer, [{ productId, skuId, num: 1 }], { expertId })
      const wish = { orderId, remark: '', payPassword: '' }
      await bookPayment(db, await payByProvider(db, buyer, wish, 'wechat'))
    })
  }
}

/** Her followers became experts too, and each was worth a reward to her. */
async function joinThroughExpert(db: Db, world: DemoWorld, shopId: string, inviterId: string) {
  const invited = [
    ['豆豆妈妈日常', '窦欣', '苏州市工业园区星湖街328号', 40],
    ['小鹿的衣柜', '陆宁', '南京市鼓楼区中山北路30号', 6],
  ] as const
  for (const [who, name, address, days] of invited) {
    const { phone } = world.people.find((person) => person.name === who)!
    // The total matches the `threshold` that `seed` sets for this shop; change the two together.
    const wish = { shopId, inviterId, total: 20_000, form: { name, phone, address } }
    const caller = await callerFor(db, world, who)
    await at(world.daysAgo(days), async () => bookPayment(db, await becomeExpert(db, caller, wish)))
  }
}

export const seed: DemoStep = async (db, world) => {
  const { people, idOf, daysAgo } = world
  // Yuan become cents here: a fee of 500 is stored as 50,000.
  const shops = Object.entries(recruiting).map(
    ([name, price]) => [idOf(name), price * 100] as const,
  )
  await db.insert(partnerTerms).values(
    shops.map(([shopId, price]) => ({
      shopId,
      price,
      oneDiscountA: regular.paid,
      oneDiscountB: regular.partner,
      commissionRateOne: regular.rate,
      twoDiscountA: offer.paid,
      twoDiscountB: offer.partner,
      commissionRateTwo: offer.rate,
      agencyFee: 20_000,
      single: 1000,
      num: 20,
      invitationReward: 5000,
    })),
  )
  const ids = shops.map(([shopId]) => shopId)
  await db.update(shop).set({ openDistribution: true }).where(inArray(shop.userId, ids))
  // Written directly, not through `apply`, so no payment is held for it. Its amounts come from the
  // update that follows.
  await db.insert(partnership).values({
    id: newId(),
    partnerId: idOf('顾先生'),
    supplierId: idOf('林夕女装'),
    state: 'asked',
    name: '顾明远',
    phone: '12000000014',
    wechat: 'gu_mingyuan',
    address: '苏州市姑苏区平江路',
    message: '太太喜欢您家的衣服，想一起卖',
    createTime: daysAgo(0.2),
  })
  const { price, agencyFee, single } = partnerTerms
  // Copies the terms of each supplier onto its partnerships, earlier ones included, so both
  // inserts must come first. With a fee of 500 yuan, a row gets price 50,000, agency fee 20,000
  // and single 1,000.
  await db
    .update(partnership)
    .set({ price: sql`${price}`, agencyFee: sql`${agencyFee}`, single: sql`${single}` })
    .from(partnerTerms)
    .where(eq(partnerTerms.shopId, partnership.supplierId))
  for (const { name, phone, wechat, sellsFor } of people)
    if (sellsFor) {
      const form = { name, phone, wechat, address: '杭州市西湖区文三路' }
      // Only updates: a person without a partnership row gets none here.
      await db
        .update(partnership)
        .set({ ...form, message: '我有几个宝妈群，想代理您家的产品' })
        .where(eq(partnership.partnerId, idOf(name)))
      // The first approved shop is the one to jump to; whoever has only other states keeps their
      // account as it is.
      const upper = Object.entries(sellsFor).find(([, state]) => state === 'approved')?.[0]
      if (upper)
        await db
          .update(account)
          .set({ jumpShopId: idOf(upper) })
          .where(eq(account.id, idOf(name)))
    }
  const shopId = idOf('林夕女装')
  await db
    .insert(expertTerms)
    .values({ shopId, threshold: 20_000, invitationReward: 5000, coupons: 10 })
  await db.insert(expert).values({
    id: newId(),
    userId: idOf('阿May穿搭日记'),
    shopId,
    name: '梅雪',
    phone: '12000000007',
    address: '上海市静安区',
    price: 20_000,
    createTime: daysAgo(90),
  })
  await db.update(shop).set({ expertPercent: '5' }).where(eq(shop.userId, shopId))
  // Paid through the stand-in for the providers.
  if (!arePaymentsPlayed()) return
  await sellThroughExpert(db, world, idOf('阿May穿搭日记'))
  await joinThroughExpert(db, world, shopId, idOf('阿May穿搭日记'))
}
