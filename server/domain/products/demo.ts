/*
 * Fills a demo database with shops' products, their variants, size charts, listings by partners
 * and favourites. The steps share one `world`: the first makes the products with their ids and
 * stores them there, and the library and listing steps read them back, so it has to run before
 * those. Stocks, ages and prices come from fixed formulas over a product's position, not from
 * chance.
 */
import { priceTypes } from '@contract/rules/priceTypes'
import { shelfStates } from '@contract/rules/shelf'
import { idsOf } from '../../db/lists'
import { favourite, product, sku, specImage } from '../../db/schema'
import { filmCoverOf, filmOf, pictureCalled, picturesOf, sharedShotsOf } from '../../demo/gallery'
import { demoProductsOf, tagPriceOf } from '../../demo/products'
import { callerFor, type DemoStep, type DemoWorld, type StoredProduct } from '../../demo/world'
import { newId } from '../../ids'
import { learnVariants, startLibrary } from './library'
import { joinPieces } from './pieces'
import { copyToShop } from './shelf'

/**
 * Rounding matters, since 19.99 * 100 is 1998.9999999999998 in floating point and has to become
 * 1999.
 */
const cents = (yuan: number) => Math.round(yuan * 100)

/**
 * `more` is in cents already and is added after the conversion. A product without an offer keeps
 * `price` null, whatever the surcharge.
 */
const pricesOf = ({ price, offer }: StoredProduct, more = 0) => ({
  tagPrice: cents(tagPriceOf(price)) + more,
  marketPrice: cents(price) + more,
  price: offer === undefined ? null : cents(offer) + more,
})

/** Which size chart goes with a category; other goods need none. */
const charts: Record<string, string> = {
  裙装: 'sizes-dresses',
  上衣: 'sizes-tops',
  外套: 'sizes-tops',
  裤装: 'sizes-trousers',
}
const aftersale = pictureCalled('aftersale')

/** What a product's page shows: a film first, then pictures, how it is sent, and its sizes. */
function looksOf(one: StoredProduct) {
  const chart = charts[one.category[0]]
  return {
    images: [...(one.film ? [filmCoverOf(one.film)] : []), ...picturesOf(one)],
    video: one.film ? filmOf(one.film) : '',
    moreImages: sharedShotsOf(one).slice(1),
    specs: chart ? pictureCalled(chart) : '',
    statement: chart ? aftersale : '',
  }
}

/** Plenty of most variants, few of some, none of every ninth. */
function stockOf(soldOut: boolean | undefined, n: number) {
  // `n` 4, 13 and 22 have none. A product that is sold out has none in any variant.
  if (soldOut || n % 9 === 4) return 0
  // Few means 1 to 3, otherwise it is 12 to 191. With `n` 7 the rest by 5 is 2, so 7 % 3 + 1 gives
  // 2; with `n` 3 it is 111 + 12 = 123.
  return n % 5 === 2 ? (n % 3) + 1 : ((n * 37) % 180) + 12
}

/**
 * `off` wins over `pinned`, so a pinned product that was taken down stays down.
 */
function shelfOf({ off, pinned }: StoredProduct) {
  if (off) return shelfStates.off
  return pinned ? shelfStates.pinned : shelfStates.on
}

/**
 * Goods that are sold out still pass; only those off the shelf or hidden are left out.
 */
const visibleTo = (products: StoredProduct[], owner: string) =>
  products.filter((one) => one.owner === owner && !one.off && !one.hidden)

const seedProducts: DemoStep = async (db, world) => {
  // Ids are made before anything is inserted, so that product rows, variant rows and the later
  // steps all refer to the same ones.
  world.products = world.people.flatMap((person) =>
    demoProductsOf(person).map((one, i) => ({
      ...one,
      id: newId(),
      owner: person.name,
      skus: one.colours.flatMap((color, c) =>
        one.sizes.map((size, s) => ({
          id: newId(),
          color,
          size,
          stock: stockOf(one.soldOut, i * 7 + c * 5 + s),
        })),
      ),
    })),
  )
  const { products, idOf, daysAgo } = world
  // Counts products per owner, so that each shop's ages start anew: 0.1 days for its first
  // product, then 1.4, then 2.7. Without it, a later shop would have only old goods.
  const places = new Map<string, number>()
  await db.insert(product).values(
    products.map((one) => {
      const place = places.get(one.owner) ?? 0
      places.set(one.owner, place + 1)
      const days = 0.1 + place * 1.3
      // The cost is 55% of the price, rounded to cents: 199 yuan gives 109.45, stored as 10945. A
      // pinned product was pinned halfway between its creation and now.
      return {
        id: one.id,
        ownerId: idOf(one.owner),
        sourceUserId: idOf(one.owner),
        name: one.name,
        code: one.code,
        unit: '件',
        content: one.content,
        ...looksOf(one),
        priceType: priceTypes[one.offer === undefined ? 'regular' : 'offer'],
        state: shelfOf(one),
        hide: one.hidden ?? false,
        ...pricesOf(one),
        costPrice: cents(Math.round(one.price * 55) / 100),
        createTime: daysAgo(days),
        pinnedTime: one.pinned ? daysAgo(days / 2) : null,
      }
    }),
  )
  // Size XL costs 1000 cents more where the price is above 200 yuan. The places keep the order in
  // which colours and sizes were given, which reading by `colorPlace` and `sizePlace` relies on.
  await db.insert(sku).values(
    products.flatMap((one) =>
      one.skus.map((row) => ({
        ...row,
        productId: one.id,
        colorPlace: one.colours.indexOf(row.color),
        sizePlace: one.sizes.indexOf(row.size),
        ...pricesOf(one, row.size === 'XL' && one.price > 200 ? 1000 : 0),
      })),
    ),
  )
  await joinPieces(db, idsOf(products.flatMap(({ skus }) => skus)))
}

const seedLibraries: DemoStep = async (db, { people, products, idOf }) => {
  for (const { name } of people) {
    // Somebody without variants takes the other branch and gets a library that is started without
    // any.
    const skus = products.filter(({ owner }) => owner === name).flatMap((one) => one.skus)
    if (skus.length) await learnVariants(db, idOf(name), skus)
    else await startLibrary(db, idOf(name))
  }
}

/** Size charts and the after-sale statement, to be chosen for the next product. */
const seedTemplates: DemoStep = async (db, { idOf, daysAgo }) => {
  // Two categories share one chart, so the set turns four entries into three. With the statement
  // that makes four templates for each of the two shops.
  const templates = [
    ...[...new Set(Object.values(charts))].map((chart) => ['1', pictureCalled(chart)] as const),
    ['2', aftersale] as const,
  ]
  await db.insert(specImage).values(
    ['林夕女装', '云裳服饰总部'].flatMap((name) =>
      templates.map(([kind, image]) => ({
        id: newId(),
        userId: idOf(name),
        kind,
        image,
        createTime: daysAgo(90),
      })),
    ),
  )
}

/** Partners list a part of their suppliers' products. */
function listed({ people, products }: DemoWorld) {
  return people.flatMap(({ name, sellsFor = {} }) => {
    const suppliers = Object.keys(sellsFor).filter((supplier) => sellsFor[supplier] === 'approved')
    // `place` counts on across suppliers: after 14 products of the first, the second one's begin
    // at 14, which dates them 0.2 + 14 * 0.9 = 12.8 days back.
    return suppliers
      .flatMap((supplier) => visibleTo(products, supplier).slice(0, 14))
      .map((source, place) => ({ name, source, place }))
  })
}

const seedListings: DemoStep = async (db, world) => {
  const { idOf, daysAgo } = world
  // These rows hold no name, prices or pictures of their own, just the link to the source product.
  await db.insert(product).values(
    listed(world).map(({ name, source, place }) => ({
      id: newId(),
      ownerId: idOf(name),
      sourceUserId: idOf(source.owner),
      sourceProductId: source.id,
      createTime: daysAgo(0.2 + place * 0.9),
    })),
  )
  for (const { name, sysLevel = '', company = '' } of world.people)
    if (sysLevel.startsWith('1.')) {
      const taken = visibleTo(world.products, company).slice(0, 14)
      const ids = taken.map(({ id }) => id)
      await copyToShop(db, await callerFor(db, world, name), ids)
    }
  const kept = { 苏苏爱逛街: '林夕女装', 林夕女装: '老周皮具' }
  // Takes the third to the eighth visible product of each shop, dated one to six days back.
  await db.insert(favourite).values(
    Object.entries(kept).flatMap(([name, shop]) =>
      visibleTo(world.products, shop)
        .slice(2, 8)
        .map((one, i) => ({ userId: idOf(name), targetId: one.id, createTime: daysAgo(i + 1) })),
    ),
  )
}

export const seed: DemoStep = async (db, world) => {
  await seedProducts(db, world)
  await seedLibraries(db, world)
  await seedTemplates(db, world)
  await seedListings(db, world)
}
