import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { testServer } from '../../../tests/server'
import { buyFrom, giveBack, goodsOf, type Counts, type Side } from '../../../tests/sides'
import { findFault, lots, playDeeds } from '../../../tests/trials'
import { space } from '../../db/schema'
import { newId } from '../../ids'

const { people, db } = await testServer()
const { exportedStock, importStock } = await import('./stock')

/** What lies on the seller's shelf: one colour and size, with what each side has called it last. */
interface Thing {
  left: number
  names: Set<string>
}
/** What a side sells by which name. */
type Sizes = Map<string, Thing>

const known = ['红 S', '红 M', '黑 S', '黑 M', '白 S']

/** The life of one thing to sell, and what its seller and buyers may expect; answers the first surprise. */
async function live(numbers: number[]) {
  const rich = { canSpend: 90_000 }
  const { seller, buyer } = await people({ seller: {}, buyer: rich })
  const goods = goodsOf(seller)
  const things: Thing[] = []
  const drawn = lots()
  const { any, one } = drawn

  const thingCalled = (name: string, left = 1 + any(6)) => {
    const found = things.find(({ names }) => names.has(name))
    if (found) return found
    const thing = { left, names: new Set([name]) }
    things.push(thing)
    return thing
  }
  const countsOf = (sizes: Sizes): Counts =>
    Object.fromEntries([...sizes].map(([name, { left }]) => [name, left]))

  const album: Sizes = new Map(known.slice(0, 3).map((name) => [name, thingCalled(name)]))
  const post = await goods.publish(countsOf(album))
  let words = { content: '连衣裙', price: 199 }
  interface Place {
    side: Side
    id: string
    sizes: Sizes
    words: typeof words
  }
  /** The product that the post is on the front, and whether it is shown there. */
  let mall: (Place & { shown: boolean }) | undefined
  /** What spaces have of it. */
  const copies: Place[] = []
  const orders: { side: Side; orderId: string; thing: Thing; num: number }[] = []
  let renamed = 0
  /** Names that two things have borne, or one once. */
  const unclear = new Set<string>()
  /** What each place has called them last. */
  const called = new Map<string, Map<Thing, string>>()
  function noteNames() {
    for (const { id, sizes } of sides()) {
      const names = called.get(id) ?? new Map<Thing, string>()
      for (const [name, thing] of sizes) names.set(thing, name)
      called.set(id, names)
    }
    for (const thing of things) {
      const now = new Set([...called.values()].flatMap((names) => names.get(thing) ?? []))
      for (const name of thing.names) if (!now.has(name)) unclear.add(name)
      thing.names = now
    }
  }

  const sides = (): Place[] => [
    { side: 'album', id: post, sizes: album, words },
    ...(mall ? [mall] : []),
    ...copies,
  ]
  const save = (of: Place, names?: Record<string, string>) =>
    goods.edit(of.side, of.id, countsOf(of.sizes), { ...of.words, renamed: names })

  const deeds: Record<string, () => Promise<string | undefined>> = {
    async takeSizeOff() {
      const of = one(sides())
      const name = one([...of.sizes.keys()])
      if (of.sizes.size < 2 || unclear.has(name)) return undefined
      of.sizes.delete(name)
      await save(of)
      return `${of.side} without ${name}`
    },
    async addSize() {
      const of = one(sides())
      const sold = new Set(of.sizes.values())
      const names = [...known, ...things.flatMap((thing) => [...thing.names])]
      const name = one(names)
      const thing = things.find((it) => it.names.has(name))
      if (of.sizes.has(name) || unclear.has(name) || (thing && sold.has(thing))) return undefined
      of.sizes.set(name, thingCalled(name))
      await save(of)
      return `${of.side} with ${name}`
    },
    async makeGrid() {
      const some = (of: string[]) => {
        const chosen = 1 + any(2 ** of.length - 1)
        return of.filter((_, at) => chosen & (2 ** at))
      }
      const [colours, lengths] = [some(['红', '黑', '白']), some(['S', 'M'])]
      if (!mall?.shown) return undefined
      const had = mall.sizes
      const parts = (at: 0 | 1) => [...had.keys()].map((name) => name.split(' ')[at]!)
      const allLengths = new Set([...parts(1), ...lengths])
      const names = [...new Set([...parts(0), ...colours])].flatMap((colour) =>
        [...allLengths].map((length) => `${colour} ${length}`),
      )
      const named = new Set(
        names.map((name) => had.get(name) ?? things.find((it) => it.names.has(name)) ?? name),
      )
      const isNew = (name: string) => !had.has(name)
      if (named.size < names.length || names.filter(isNew).some((name) => unclear.has(name)))
        return undefined
      mall.sizes = new Map(names.map((name) => [name, had.get(name) ?? thingCalled(name, 0)]))
      await goods.give(mall.id, colours, lengths)
      return `the mall has ${names} now`
    },
    async rename() {
      const of = one(sides())
      const name = one([...of.sizes.keys()])
      const thing = of.sizes.get(name)!
      const next = `${name.split(' ')[0]} N${++renamed}`
      thing.names.add(next)
      of.sizes.delete(name)
      of.sizes.set(next, thing)
      await save(of, { [name]: next })
      return `${of.side} calls ${name} ${next}`
    },
    async swapNames() {
      const of = one(sides())
      const [a, b] = [...of.sizes.keys()]
      if (!a || !b) return undefined
      const [first, second] = [of.sizes.get(a)!, of.sizes.get(b)!]
      of.sizes.set(a, second).set(b, first)
      for (const name of [...first.names, ...second.names]) unclear.add(name)
      await save(of, { [a]: b, [b]: a })
      return `${of.side} swaps ${a} and ${b}`
    },
    async rewrite() {
      words = { content: `连衣裙${any(1000)}`, price: 200 + any(100) }
      await save(sides()[0]!)
      return `the post says ${words.content}, ${words.price}`
    },
    async list() {
      if (mall?.shown) return undefined
      const price = 100 + any(90)
      const id = await goods.list(post, price)
      mall = { side: 'mall', id, sizes: new Map(album), words: { ...words, price }, shown: true }
      return `listed at ${price}`
    },
    async copy() {
      const spaceAlbumId = newId()
      const about = { name: '尾货', ownerId: seller.id, jurisdiction: '0', createTime: new Date() }
      await db.insert(space).values({ ...about, id: spaceAlbumId })
      const wish = { productIds: [post], spaceAlbumId }
      const { msg } = await seller.postJson('/api/batchProductApi/batchCopy', wish)
      const { data } = await buyer.get('/api/spaceAlbumApi/doGetSpaceProductList', { spaceAlbumId })
      const [copy] = data.list
      const price = mall?.shown ? mall.words.price : words.price
      if (copy?.content !== words.content || copy.priceList.at(-1)?.price !== String(price))
        throw new Error(
          `${msg}, and the space has ${copy?.content} at ${copy?.priceList.at(-1)?.price}`,
        )
      copies.push({ side: 'mall', id: copy.id, sizes: new Map(album), words: { ...words, price } })
      return 'copied into a space'
    },
    async takeOff() {
      if (!mall?.shown) return undefined
      await goods.takeOff(mall.id)
      mall.shown = false
      return 'taken off the front'
    },
    async delete() {
      if (!mall?.shown) return undefined
      await goods.delete(mall.id)
      called.delete(mall.id)
      mall = undefined
      return 'deleted from the front'
    },
    async sell() {
      const { side, id, sizes } = one(sides().filter((of) => of.id !== mall?.id || mall.shown))
      const [name, thing] = one([...sizes])
      const num = 1 + any(thing.left + 1)
      const { orderId, msg } = await buyFrom(buyer, seller.id, side, id, name, num)
      if (!orderId !== num > thing.left)
        throw new Error(`${num} of ${thing.left} ${name} are ordered on the ${side}: ${msg}`)
      if (!orderId) return undefined
      thing.left -= num
      orders.push({ side, orderId, thing, num })
      return `the ${side} sells ${num} ${name}`
    },
    async giveBack() {
      const [order] = orders.splice(any(orders.length || 1), 1)
      if (!order) return undefined
      await giveBack(seller, order.side, order.orderId)
      order.thing.left += order.num
      return `${order.num} come back from the ${order.side}`
    },
    async count() {
      const { side, id, sizes } = one(sides())
      const [name, thing] = one([...sizes])
      thing.left = any(8)
      await goods.count(side, id, { [name]: thing.left })
      return `${thing.left} ${name} are counted on the ${side}`
    },
    async import() {
      const [name, thing] = one([...album])
      thing.left = any(8)
      const [heads, ...rows] = (await exportedStock(db, seller.id)).map((row) => row.map(String))
      const row = rows.find(([, , color, size]) => `${color} ${size}` === name)!
      await importStock(db, seller.id, [heads!, row.with(5, String(thing.left))])
      return `${thing.left} ${name} are imported`
    },
  }

  async function surprise() {
    noteNames()
    for (const { side, id, sizes } of sides()) {
      const [shown, there] = [await goods.counts(side, id), countsOf(sizes)]
      const sorted = (counts: Counts) => JSON.stringify(Object.entries(counts).toSorted())
      if (sorted(shown) !== sorted(there))
        return `the ${side} has ${JSON.stringify(shown)} of ${JSON.stringify(there)}`
    }
    if (!mall?.shown) return undefined
    const { data } = await buyer.get('/api/shoppingMall/doGetProductList', {
      shopUserId: seller.id,
    })
    const [front] = data.list
    const { content, price } = mall.words
    return front?.content === content && front.price === String(price)
      ? undefined
      : `the front says ${front?.content} at ${front?.price}, not ${content} at ${price}`
  }

  return playDeeds(numbers, drawn, deeds, surprise)
}

test('whatever its seller does with it, a thing is sold once, and as it was brought there', async () => {
  const seed = Number(process.env.SEED) || undefined
  expect(await findFault(live, { seed, lives: 60, deeds: 20 })).toBeUndefined()
  expect(await faultsInBooks(db)).toEqual([])
}, 600_000)
