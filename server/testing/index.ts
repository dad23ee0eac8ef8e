import { join } from 'node:path'
import { desc, eq } from 'drizzle-orm'
import { Hono } from 'hono'
import { productAlbumApi } from '@contract/families/productAlbumApi'
import type { RegionSession } from '@contract/families/regionUserApi'
import { me, mine, type Fields, type Received, type Sent } from '@contract/fields'
import { day, moveClock, now } from '../clock'
import { personOf } from '../context'
import type { Connection, Db } from '../db/connection'
import { account, partnership, product, shop, sku, smsCode, userCoupon } from '../db/schema'
import { idsOf } from '../db/lists'
import { transaction } from '../db/transaction'
import { createAccount, signIn } from '../domain/accounts/accounts'
import { addAddress, setDefaultAddress } from '../domain/addresses/addresses'
import { publishPost } from '../domain/album/publishing'
import { receive } from '../domain/chat/messages'
import { openMapCompany } from '../domain/goodsMap/companies'
import { openMap, personWith } from '../domain/goodsMap/viewer'
import { startFollowing } from '../domain/people/follows'
import { refreshListings } from '../domain/products/listings'
import { joinPieces } from '../domain/products/pieces'
import { creditGoodsMoney } from '../domain/wallet/goodsMoney'
import { setPayPassword } from '../domain/wallet/payPassword'
import { topUpWallet } from '../domain/wallet/wallet'
import { growShop } from './growth'
import { operations } from '../http/api'
import { builtFile } from '../http/app'
import { newId } from '../ids'
import { runJobs } from '../jobs'
import { hashPassword } from '../passwords'
import { callerOf } from '../sessions'
import { root } from '../settings'

export interface PersonWish {
  /** Fields of the account, such as `shopType` or `sysLevel`. */
  account?: Partial<typeof account.$inferInsert>
  shop?: Partial<typeof shop.$inferInsert>
  /** How many products the shop has: 红 and 黑 in S and M, stock 5, 吊牌价 199, 折后价 159. */
  products?: number
  /**
   * How many posts the album has, the newest last: 红 and 黑 in S, M and the pack "S-XL" of 4, stock 5,
   * 吊牌价 199, 批发价 99. Everybody sees them.
   */
  posts?: number
  /** The pictures of both, taken in turn. */
  pictures?: string[]
  stock?: number
  /** Names of other people of the same call. */
  follows?: string[]
  partnerOf?: string[]
  /** Can buy at once: has this in the wallet, in yuan, the pay password 123456 and an address. */
  canSpend?: number
  /** In the wallet, in yuan. */
  balance?: number
  /** Has the pay password 123456. */
  payPassword?: boolean
  /** Has a default receiving address in Hangzhou. */
  address?: boolean
  /** Keeps this with each supplier as goods money, in yuan. */
  goodsMoney?: number
  /** Administers the goods-control map of a company with this name, and is signed in there. */
  mapOf?: string
  /** Holds a coupon of somebody's shop; amounts in yuan. */
  coupon?: { of: string; amount: number; from: number }
}

export interface MadePerson {
  id: string
  phone: string
  password: string
  user: Awaited<ReturnType<typeof signIn>>
  products: { id: string; name: string; skus: { id: string; color: string; size: string }[] }[]
  /** The sign-in to a goods-control map. */
  region?: RegionSession
  /** In the order in which they were published. */
  posts: { id: string; content: string }[]
}

const password = 'velvora1'
let passwordHash: Promise<string> | undefined
let phones = Math.floor(Math.random() * 1e7)

/** What tests need and nobody else may have; reachable in test mode only. */
export const testing = (connection: Connection) =>
  new Hono()
    .post('/people', async (c) => {
      const wishes: Record<string, PersonWish> = await c.req.json()
      passwordHash ??= hashPassword(password)
      const hash = await passwordHash
      const made = await transaction(connection.db, (db) => makePeople(db, wishes, hash))
      // What a database does by itself after a while, and what its speed depends on.
      if (Object.values(made).some(({ products }) => products.length > 500))
        await connection.db.execute('analyze')
      return c.json(made)
    })
    .post('/code', async (c) => {
      const { phone } = await c.req.json()
      const [row] = await connection.db
        .select({ code: smsCode.code, type: smsCode.type })
        .from(smsCode)
        .where(eq(smsCode.phone, phone))
        .orderBy(desc(smsCode.sentTime), desc(smsCode.id))
        .limit(1)
      return c.json(row ?? { code: '', type: '' })
    })
    .post('/grow', async (c) => {
      await growShop(connection.db, await c.req.json())
      return c.json({})
    })
    // A long talk at once: phones send at the pace of people.
    .post('/talk', async (c) => {
      const { token, chatId, texts }: Record<string, string> & { texts: string[] } =
        await c.req.json()
      const caller = await callerOf(connection.db, token!)
      for (const [n, body] of texts.entries())
        await receive(connection.db, caller, { chatId: chatId!, key: `t${n}`, type: 1, body })
      return c.json({})
    })
    // What the app can ask without changing anything, with the names of the fields.
    .get('/readings', (c) =>
      c.json(
        [...operations].flatMap(([path, { operation }]) => {
          const { writes, reads, sheet } = operation.options
          const asks = operation.verb === 'get' ? !writes && !sheet : reads
          const fields = Object.keys(operation.fields).filter(
            (name) => ![me, mine].includes(operation.fields[name]),
          )
          return asks ? [{ path, verb: operation.verb, fields }] : []
        }),
      ),
    )
    // A page that the start of the app is measured against.
    .get('/bare/*', (c) =>
      builtFile(
        c,
        join(root, 'dist/bare'),
        c.req.path.slice('/test/bare'.length) + (c.req.path.endsWith('/') ? 'index.html' : ''),
      ),
    )
    .post('/clock', async (c) => {
      moveClock((await c.req.json()).milliseconds)
      await runJobs(connection.db)
      return c.json({})
    })

async function makePeople(db: Db, wishes: Record<string, PersonWish>, hash: string) {
  const made: Record<string, MadePerson> = {}
  for (const [name, wish] of Object.entries(wishes)) {
    const phone = `139${String(++phones % 1e8).padStart(8, '0')}`
    const kind = wish.partnerOf && { shopType: '2' }
    const codes = { ...kind, ...wish.account }
    const row = await createAccount(db, { phone, name, passwordHash: hash, ...codes })
    made[name] = {
      id: row.id,
      phone,
      password,
      user: await signIn(db, row.id, { device: 'test', from: '' }),
      products: await makeProducts(db, row.id, name, wish),
      posts: await makePosts(db, row, wish),
    }
    await provide(db, row.id, wish)
    if (wish.mapOf) {
      await openMapCompany(db, { company: wish.mapOf, name, phone })
      const caller = await callerOf(db, made[name].user.token)
      made[name].region = await openMap({ db, caller }, await personWith(db, phone))
    }
    if (wish.shop) await db.update(shop).set(wish.shop).where(eq(shop.userId, row.id))
  }
  for (const [name, wish] of Object.entries(wishes)) {
    const id = made[name]!.id
    for (const other of wish.follows ?? []) await startFollowing(db, id, made[other]!.id)
    for (const other of wish.partnerOf ?? []) {
      const between = { partnerId: id, supplierId: made[other]!.id }
      await db
        .insert(partnership)
        .values({ ...between, id: newId(), credited: true, state: 'granted', createTime: now() })
      await creditGoodsMoney(db, { ...between, cents: (wish.goodsMoney ?? 0) * 100 })
    }
    if (wish.coupon)
      await db.insert(userCoupon).values({
        id: newId(),
        code: newId(),
        userId: id,
        shopId: made[wish.coupon.of]!.id,
        type: 'amount',
        amount: wish.coupon.amount * 100,
        minCondition: wish.coupon.from * 100,
        startTime: now(),
        endTime: new Date(+now() + 7 * day),
        createTime: now(),
      })
  }
  return made
}

async function provide(db: Db, userId: string, wish: PersonWish) {
  const { canSpend, balance = canSpend, payPassword = !!canSpend, address = !!canSpend } = wish
  if (balance) await topUpWallet(db, userId, balance * 100)
  if (payPassword) await setPayPassword(db, userId, '123456')
  if (!address) return
  const region = { province: '330000', city: '330100', region: '330106' }
  const whom = { type: '1', name: '林小满', phone: '13800000001', address: '文三路1号' }
  const id = await addAddress(db, userId, { ...whom, ...region })
  await setDefaultAddress(db, userId, id, true)
}

/** Fields as a handler gets them, of what the app would send. */
const received = <F extends Fields>(fields: F, sent: Sent<F>) =>
  Object.fromEntries(
    Object.entries(fields).map(([name, field]) => [name, field.parse(sent[name as keyof Sent<F>])]),
  ) as Received<F>

async function makePosts(db: Db, owner: typeof account.$inferSelect, wish: PersonWish) {
  const { posts: count = 0, pictures = ['/icons/512.png'], stock = 5 } = wish
  const posts: MadePerson['posts'] = []
  const sizes = [
    ['S', '1', 1],
    ['M', '1', 1],
    ['S-XL', '2', 4],
  ] as const
  for (let n = 1; n <= count; n++) {
    const content = `${owner.name}的动态${n}`
    const form = received(productAlbumApi.addProduct.fields, {
      content,
      type: 0,
      productName: content,
      productCode: `P-${n}`,
      marketPrice: 199,
      wholesalePrice: 99,
      skuStockList: ['红', '黑'].flatMap((color) =>
        sizes.map(([size, sizeType, sizeTotal]) => {
          return { color, size, sizeType, sizeTotal, skuStock: stock }
        }),
      ),
    })
    // Not uploaded: a test may show any picture of the app's.
    const images = [pictures[n % pictures.length]!]
    const id = await publishPost(db, { ...personOf(owner), tokenHash: '' }, { ...form, images })
    posts.push({ id, content })
  }
  return posts
}

async function makeProducts(db: Db, ownerId: string, owner: string, wish: PersonWish) {
  const { products: count = 0, pictures = [], stock = 5 } = wish
  const products: MadePerson['products'] = []
  for (let n = 1; n <= count; n++) {
    const id = newId()
    const name = `${owner}的商品${n}`
    const prices = { tagPrice: 19900, marketPrice: 15900 }
    await db.insert(product).values({
      id,
      ownerId,
      sourceUserId: ownerId,
      name,
      content: name,
      images: pictures.length ? [pictures[n % pictures.length]!] : [],
      createTime: new Date(+now() + n),
      ...prices,
    })
    const rows = ['红', '黑'].flatMap((color, colorPlace) =>
      ['S', 'M'].map((size, sizePlace) => ({
        id: newId(),
        productId: id,
        color,
        size,
        colorPlace,
        sizePlace,
        stock,
        ...prices,
      })),
    )
    await db.insert(sku).values(rows)
    await joinPieces(db, idsOf(rows))
    products.push({
      id,
      name,
      skus: rows.map((row) => ({ id: row.id, color: row.color, size: row.size })),
    })
  }
  await refreshListings(db, products)
  return products
}
