/*
 * Fills the demo world with what a storefront shows: categories, visits, approved papers, raffle
 * boxes and price levels. The steps run one after another on the same world, whose people and
 * products exist already, and idOf turns a name into the id of its account. Older visits are
 * written in bulk with their figures added by countUp, while the recent ones go through countVisit
 * one at a time. Times are given in days before now, fractions included, which spreads them out.
 */
import { eq } from 'drizzle-orm'
import { dayText } from '../../clock'
import {
  blindBox,
  category,
  certificate,
  companyLevel,
  productCategory,
  shop,
  visit,
} from '../../db/schema'
import { paperOf, picturesOf } from '../../demo/gallery'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { refreshListings } from '../products/listings'
import { countUp, soldBy } from '../figures'
import { countVisit } from './visits'

const seedCategories: DemoStep = async (db, { products, idOf }) => {
  const rows = new Map<string, typeof category.$inferInsert>()
  const places = new Map<string, number>()
  // Answers the id of a category and makes it on first use, so products with the same category
  // share one row. Numbering starts at 1 under each parent: for the products A/B and A/C of one
  // owner, A gets 1, B gets 1 and C gets 2.
  const add = (userId: string, parentId: string, name: string, image = '') => {
    const key = `${userId} ${parentId} ${name}`
    const known = rows.get(key)
    if (known) return known.id
    const sorting = (places.get(userId + parentId) ?? 0) + 1
    places.set(userId + parentId, sorting)
    const id = newId()
    rows.set(key, { id, userId, parentId, name, image, sorting })
    return id
  }
  const links = products.map((one) => {
    const [first, second] = one.category
    const userId = idOf(one.owner)
    // The inner call runs first and gives the parent's id. Only the second level gets an image,
    // that of the first product which names it, since later calls return the known row's id.
    const categoryId = add(userId, add(userId, '', first), second, picturesOf(one)[0])
    return { productId: one.id, categoryId }
  })
  // Categories are written before the links that carry their ids, and the listings are refreshed
  // once both are there.
  await db.insert(category).values([...rows.values()])
  await db.insert(productCategory).values(links)
  await refreshListings(db, products)
}

/** Followers come by now and then, once to the album. */
const seedVisits: DemoStep = async (db, { people, idOf, daysAgo }) => {
  const visits = people
    .flatMap(({ name, follows }) => follows.map((other) => [idOf(name), idOf(other)] as const))
    .flatMap(([visitorId, shopId], i) =>
      [18, 5, 1, 0.002].map((days) => {
        // The index moves each follower a little further back, so that visits don't share one
        // moment. For i = 10 the visits lie 18.2, 5.2, 1.2 and 0.004 days back; the smaller step
        // keeps the last one within minutes of now.
        const time = daysAgo(days + i / (days < 1 ? 5000 : 50))
        const who = { visitorId, shopId, day: dayText(time), time }
        return { ...who, side: days === 5 ? ('album' as const) : ('mall' as const), last: days < 1 }
      }),
    )
  await db.insert(visit).values(visits).onConflictDoNothing()
  // Each follower adds three visits to the mall but one visitor, counted with the latest, and one
  // visit and one visitor to the album.
  await countUp(
    db,
    visits.map(({ shopId, day, side, last }) =>
      side === 'album'
        ? { shopId, day, albumVisits: 1, albumVisitors: 1 }
        : { shopId, day, mallVisits: 1, mallVisitors: Number(last) },
    ),
  )
}

/** A few have looked into the album again today. */
const seedAlbumVisits: DemoStep = async (db, { idOf, daysAgo }) => {
  // The three fans came 0.001, 0.0015 and 0.002 days ago, which is roughly 86, 130 and 173
  // seconds.
  for (const shopId of ['林夕女装', '云裳服饰总部'].map(idOf))
    for (const [i, fan] of ['苏苏爱逛街', '顾先生', '小满优选'].entries())
      await countVisit(
        db,
        { shopId, side: 'album', visitorId: idOf(fan) },
        daysAgo(0.001 + i / 2000),
      )
}

/** Some come to a company through the shop of one of its staff. */
const seedStaffVisits: DemoStep = async (db, { people, idOf, daysAgo }) => {
  // The world must hold a person of this level who has a company; the assertions below rely on it.
  const { name, company } = people.find(({ sysLevel }) => sysLevel === '88')!
  // Each guest visits the staff member's shop within the company and then the company itself at
  // the same time, the first guest 2.4 hours ago and the second two days earlier.
  for (const [i, guest] of ['顾先生', '苏苏爱逛街'].entries())
    for (const shopId of [soldBy(idOf(company!), idOf(name)), idOf(company!)])
      await countVisit(db, { shopId, side: 'mall', visitorId: idOf(guest) }, daysAgo(0.1 + i * 2))
}

/** Two shops have shown their papers, one has boxes for newcomers, and a company has price levels. */
const seedFronts: DemoStep = async (db, { people, idOf }) => {
  for (const [name, realName] of [
    ['林夕女装', '林夕'],
    ['云裳服饰总部', '沈云'],
  ] as const) {
    const userId = idOf(name)
    const { phone } = people.find((one) => one.name === name)!
    await db.insert(certificate).values({
      userId,
      realName,
      bankPhone: phone,
      usualPhone: phone,
      businessLicense: paperOf('licence'),
      cardFront: paperOf('cardFront'),
      cardBack: paperOf('cardBack'),
      bankCard: paperOf('bankCard'),
    })
    // The state is set directly, without decideOnPapers, so no notice goes out.
    await db.update(shop).set({ certificatesState: 'granted' }).where(eq(shop.userId, userId))
  }

  // One sees the phone numbers of its visitors.
  await db
    .update(shop)
    .set({ showVisitorPhone: true })
    .where(eq(shop.userId, idOf('林夕女装')))

  const shopId = idOf('拾光饰品')
  // This bypasses the check in setLayout, so the boxes below have to go with it.
  await db.update(shop).set({ openBlindBox: true }).where(eq(shop.userId, shopId))
  await db.insert(blindBox).values([
    { id: newId(), shopId, type: '1', num: 2, amount: 500 },
    { id: newId(), shopId, type: '2', num: 3, amount: 1500, minCondition: 9900 },
    { id: newId(), shopId, type: '3', num: 1 },
  ])

  const companyId = idOf('云裳服饰总部')
  await db.insert(companyLevel).values([
    { companyId, side: 'stores', levelCode: '1.1', name: '一级门店', discount: '5' },
    { companyId, side: 'stores', levelCode: '1.2', name: '二级门店', discount: '5.5' },
    { companyId, side: 'customers', levelCode: '2.1', name: '老客户', discount: '6' },
  ])
}

export const seed: DemoStep = async (db, world) => {
  // The bulk visits go in before those of countVisit, because seedVisits skips a row that
  // conflicts with one already there.
  await seedCategories(db, world)
  await seedVisits(db, world)
  await seedAlbumVisits(db, world)
  await seedStaffVisits(db, world)
  await seedFronts(db, world)
}
