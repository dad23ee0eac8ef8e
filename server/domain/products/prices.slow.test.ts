import { expect, test } from 'vitest'
import { percentOf, yuan } from '@contract/rules/money'
import { faultsInBooks } from '../../../tests/books'
import { screensAt } from '../../../tests/openForms'
import { testServer } from '../../../tests/server'
import { buyFrom, goodsOf, type Counts } from '../../../tests/sides'
import { findFault, lots, playDeeds } from '../../../tests/trials'
import { space } from '../../db/schema'
import { newId } from '../../ids'

const { people, db, origin } = await testServer()
const { operations } = await import('../../http/api')
const screen = screensAt(origin, operations)

/** Goods where they are sold, in yuan: on the front or in a space. */
interface Place {
  id: string
  name: string
  tag: number
  market: number
  /** Its price in the zone, while it is there. */
  offer?: number
  /** Typed for partners. */
  partner?: number
  /** What it calls the sizes that all places sell. */
  sizes: Record<'S' | 'M', string>
  /** So often it was changed, but for what was sold. */
  changes: number
}

const done = ({ msg }: { msg: string }, wanted = '操作成功') => {
  if (!msg.startsWith(wanted)) throw new Error(`${msg}, not ${wanted}`)
}
const overtaken = '其他人刚刚修改了'
const recount = '盘点期间库存有变化'

/** What becomes of prices, commissions and pieces, and what everybody may expect; answers the first surprise. */
async function live(numbers: number[]) {
  const { seller, buyer } = await people({ seller: {}, buyer: { canSpend: 900_000 } })
  const goods = goodsOf(seller)
  const drawn = lots()
  const { any, one } = drawn
  const left = { S: 5, M: 5 }
  let price = 200
  const post = await goods.publish({ '红 S': 5, '红 M': 5 }, price)
  let rates = { regular: 0, offer: 0 }
  let words = 0
  const spaces: Place[] = []
  let front: Place | undefined
  const places = () => [...(front ? [front] : []), ...spaces]
  const forms: {
    of: Place
    changes: number
    left: typeof left
    data: any
    at: ReturnType<typeof screen>
  }[] = []

  const copied = (id: string, name: string, market: number): Place => {
    return { id, name, tag: Math.max(price, market), market, sizes: { S: 'S', M: 'M' }, changes: 0 }
  }
  async function newSpace() {
    const id = newId()
    const about = { ownerId: seller.id, jurisdiction: '0', createTime: new Date() }
    await db.insert(space).values({ ...about, id, name: id })
    return id
  }
  async function onlyIn(spaceAlbumId: string) {
    const path = '/api/spaceAlbumApi/doGetSpaceProductList'
    const { data } = await buyer.get(path, { spaceAlbumId })
    return data.list[0]!.id
  }
  const countsOf = ({ sizes }: Place): Counts => ({
    [`红 ${sizes.S}`]: left.S,
    [`红 ${sizes.M}`]: left.M,
  })
  async function save(of: Place, typed: object) {
    const form = { content: `文案${++words}`, images: '/media/a.jpg', mainImage: '', colors: '' }
    const sent = { ...form, sizes: [], id: of.id, ...typed }
    done(await seller.postJson('/api/shoppingMall/editProduct', sent))
    of.changes++
  }

  const deeds: Record<string, () => Promise<string | undefined>> = {
    async setRates() {
      rates = { regular: any(60), offer: any(60) }
      const wish = { commissionRateOne: rates.regular, commissionRateTwo: rates.offer }
      done(await seller.post('/api/shoppingMall/setCommissionProportion', wish))
      return `partners earn ${rates.regular} % and ${rates.offer} % of offers`
    },
    async changePost() {
      price = 150 + any(100)
      await goods.edit('album', post, { '红 S': left.S, '红 M': left.M }, { price })
      return `the post costs ${price}`
    },
    async list() {
      if (front) return undefined
      const market = 100 + any(50)
      front = copied(await goods.list(post, market), 'front', market)
      return `listed at ${market}`
    },
    async copy() {
      const id = await newSpace()
      const wish = { productIds: [post], spaceAlbumId: id }
      done(await seller.postJson('/api/batchProductApi/batchCopy', wish), '')
      const name = `space ${spaces.length + 1}`
      spaces.push(copied(await onlyIn(id), name, front?.market ?? price))
      return `copied into ${name}`
    },
    async leaveFront() {
      if (!front) return undefined
      const id = await newSpace()
      const wish = { productIds: [front.id], spaceAlbumId: id }
      done(await seller.postJson('/api/batchProductApi/batchMove', wish), '')
      const name = `space ${spaces.length + 1}`
      spaces.push(Object.assign(front, { id: await onlyIn(id), name }))
      front = undefined
      return `moved to ${name}`
    },
    async bringToFront() {
      const of = one(spaces)
      if (!of) return undefined
      const wish = { isHide: false, list: [of.id] }
      done(await seller.postJson('/api/spaceAlbumApi/moveSpaceAlbumToShop', wish))
      if (front) return `${of.name} stays beside the front`
      // The space shows the same one from now on.
      spaces.splice(spaces.indexOf(of), 1)
      const { data } = await seller.get('/api/shoppingMall/doGetProductList', {
        shopUserId: seller.id,
      })
      const before = of.name
      front = Object.assign(of, { id: data.list[0]!.shopProductId, name: 'front' })
      return `${before} comes to the front`
    },
    async reprice() {
      const of = one(places())
      if (!of) return undefined
      const least = of.offer ?? 50
      of.market = least + any(of.tag - least + 1)
      await save(of, { marketPrice: of.market })
      return `${of.name} costs ${of.market}`
    },
    async payPartners() {
      const of = one(places())
      if (!of) return undefined
      of.partner = any(2) ? 50 + any(100) : undefined
      await save(of, { partnerPrice: of.partner ?? 0 })
      return `${of.name} costs partners ${of.partner}`
    },
    async raiseTag() {
      const of = front
      if (!of) return undefined
      const marketPrice = 1 + any(50)
      const none = { agentPrice: 0, wholesalePrice: 0, packagePrice: 0, agencyPrice: 0 }
      const wish = { ...none, productIdList: of.id, marketPrice, type: '1' } as const
      done(await seller.post('/api/batchProductApi/batchUpdateProductPrice', wish))
      of.tag += marketPrice
      of.changes++
      return `the tag of ${of.name} says ${of.tag}`
    },
    async offer() {
      if (!front || front.offer) return undefined
      const offer = 30 + any(front.market - 30)
      const list = Object.values(front.sizes).map((size) => ({ size, price: String(offer) }))
      const wish = { shopProId: front.id, list }
      done(await seller.postJson('/api/shoppingMall/addShopDiscountProductA', wish))
      front.offer = offer
      front.changes++
      return `an offer at ${offer}`
    },
    async moveHome() {
      if (!front?.offer) return undefined
      done(await seller.postJson('/api/shoppingMall/batchCheapMoveHome', { list: [front.id] }))
      front.offer = undefined
      front.changes++
      return 'no offer any more'
    },
    async rename() {
      const of = one(places())
      if (!of) return undefined
      const size = one(['S', 'M'] as const)
      const before = of.sizes[size]
      of.sizes[size] = `N${++words}`
      const { data } = await seller.get('/api/shoppingMall/jumpEditProduct', {
        shopProductId: of.id,
      })
      const cells = data.skuStockList2.flatMap(({ list }) => list)
      const skuStockList = cells.map(({ color, skuId, skuStock, size: name }) => ({
        color,
        skuId,
        skuStock,
        loadedStock: skuStock,
        size: name === before ? of.sizes[size] : name,
      }))
      // A size that bears another name is priced by the form, as the app sends it.
      const skuPriceList = cells.map(({ size: _, ...cell }, at) => {
        return { ...cell, size: skuStockList[at]!.size }
      })
      await save(of, { skuStockList, skuPriceList })
      return `${of.name} calls ${before} ${of.sizes[size]}`
    },
    async sell() {
      const of = one(places())
      if (!of) return undefined
      const size = one(['S', 'M'] as const)
      const num = 1 + any(2)
      const { orderId, msg } = await buyFrom(
        buyer,
        seller.id,
        'mall',
        of.id,
        `红 ${of.sizes[size]}`,
        num,
      )
      if (!orderId !== num > left[size]) throw new Error(`${num} of ${left[size]} ${size}: ${msg}`)
      if (orderId) left[size] -= num
      return `${of.name} sells ${num} ${size}`
    },
    async open() {
      const of = one(places())
      if (!of) return undefined
      const at = screen(seller)
      const { data } = await at.ask('shoppingMall/jumpEditProduct', { shopProductId: of.id })
      forms.push({ of, at, data, changes: of.changes, left: { ...left } })
      return `an editor of ${of.name} opens`
    },
    async saveOpen() {
      const [form] = forms.splice(any(forms.length || 1), 1)
      if (!form) return undefined
      const { of, at, data, changes } = form
      const size = one(['S', 'M'] as const)
      const typed = any(2) ? form.left[size] + 1 : form.left[size]
      const cells = data.skuStockList2.flatMap(({ list }: any) => list)
      const skuStockList = cells.map((cell: any) => ({
        ...cell,
        loadedStock: cell.skuStock,
        skuStock: cell.size === of.sizes[size] ? typed : cell.skuStock,
      }))
      const sent = { id: data.id, content: `文案${++words}`, images: '/media/a.jpg', skuStockList }
      const reply = await at.ask('shoppingMall/editProduct', sent, true)
      const isOld = ![form.left[size], typed].includes(left[size]) && typed !== form.left[size]
      if (changes !== of.changes) done(reply, overtaken)
      else if (isOld) done(reply, recount)
      else {
        done(reply)
        of.changes++
        if (typed !== form.left[size]) left[size] = typed
      }
      return `the editor of ${of.name} with ${typed} ${size}: ${reply.msg}`
    },
  }

  async function surprise() {
    for (const of of places()) {
      const paid = of.offer ?? of.market
      const rate = of.offer ? rates.offer : rates.regular
      const leaves = of.partner && of.partner <= paid
      const earned = leaves ? (paid - of.partner!) * 100 : percentOf(paid * 100, rate)
      const { data } = await seller.get('/api/shoppingMall/doGetProductDetail', {
        shopProductId: of.id,
      })
      const [says, is] = [`${data.price}, ${data.commission}`, `${paid}, ${yuan(earned)}`]
      if (says !== is) return `${of.name} says ${says}, not ${is}`
      const [counts, there] = [await goods.counts('mall', of.id), countsOf(of)]
      for (const name of Object.keys(there))
        if (counts[name] !== there[name])
          return `${of.name} has ${counts[name]} ${name}, not ${there[name]}`
    }
    return undefined
  }

  return playDeeds(numbers, drawn, deeds, surprise)
}

test('each place keeps its own price, partners earn the rate of it, and no old form sells a piece twice', async () => {
  const seed = Number(process.env.SEED) || undefined
  expect(await findFault(live, { seed, lives: 60, deeds: 20 })).toBeUndefined()
  expect(await faultsInBooks(db)).toEqual([])
}, 600_000)
