import { and, eq, inArray, ne, or } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { groupOf } from '../../../tests/chatPhone'
import { becomeExpert, becomePartner, form, openToAll, storeValue } from '../../../tests/joining'
import { parting } from '../../../tests/parting'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billFor,
  billed,
  closeOrder,
  ordered,
  orderFromAlbum,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'
import { findFault } from '../../../tests/trials'

const { db, people } = await testServer()
const { day, moveClock } = await import('../../clock')
const { account, balance, partnership, shopOrder } = await import('../../db/schema')
const { runJobs } = await import('../../jobs')
const { topUpWallet } = await import('../wallet/wallet')
const { empty, leave } = await parting(db)

type Deed = (shop: Person, guest: Person, other: Person) => Promise<unknown>

const goods = { products: 1, posts: 1, stock: 900 }
const buys = { account: { shopType: '0' }, canSpend: 2000, follows: ['company', 'seller'] }

async function openCompany(company: Person) {
  for (const type of ['1', '2'] as const) {
    const lists = [{ name: '一级', discount: '5', type, levelCode: '' }]
    await company.postJson('/api/companyApi/updateCompanyLevelConfig', { type, lists })
  }
}
async function pass(days: number, step = 5) {
  for (let left = days; left > 0; left -= step) {
    moveClock(Math.min(step, left) * day)
    await runJobs(db)
  }
}
async function lastOrder(shop: Person, guest: Person) {
  const between = and(eq(shopOrder.sellerId, shop.id), eq(shopOrder.buyerId, guest.id))
  const orders = await db.select().from(shopOrder).where(between).orderBy(shopOrder.id)
  return orders.at(-1)?.id ?? ''
}

/** What may begin, go on or end between a shop and somebody; what can't be is refused. */
const deeds: Record<string, Deed> = {
  orders: (shop, guest) => ordered(guest, shop),
  async buys(shop, guest) {
    await payFromWallet(guest, await ordered(guest, shop))
  },
  async paysFromGoodsMoney(shop, guest) {
    const orderId = await ordered(guest, shop)
    const wish = { orderId, paymentMethod: '8', payPassword: '123456', remark: '' } as const
    await guest.post('/api/mallOrderApi/orderPayment', wish)
  },
  ships: async (shop, guest) => ship(shop, await lastOrder(shop, guest)),
  receives: async (shop, guest) => receive(guest, await lastOrder(shop, guest)),
  wantsMoney: async (shop, guest) => askForMoney(guest, await lastOrder(shop, guest)),
  sendsBack: async (shop, guest) => askForMoney(guest, await lastOrder(shop, guest), 0, '2'),
  closes: async (shop, guest) => closeOrder(shop, await lastOrder(shop, guest)),
  bills: (shop, guest) => billFor(guest, shop),
  billsWhatWasPaid: (shop, guest) => billed(shop, '', { buyId: guest.id, isPay: 1 }, 1),
  billsWhatWasSent: (shop, guest) => billed(shop, '', { buyId: guest.id, isDeliver: 1 }, 1),
  settlesOutside: (shop, guest) => orderFromAlbum(guest, shop, { num: 1 }),
  async collects(shop, guest) {
    const orderId = await lastOrder(shop, guest)
    await shop.post('/api/orderApi/confirmCollectionOrder', { orderId })
  },
  /** Somebody buys the shop's goods from its partner, and perhaps wants the money back. */
  async sellsForTheShop(shop, guest, other) {
    const { id: shopProId, skus } = shop.products[0]!
    await guest.post('/api/shoppingMall/addAgentProduct', { shopProId })
    const front = { shopUserId: guest.id }
    const { data } = await other.get('/api/shoppingMall/doGetProductList', front)
    const made = await other.postJson('/api/mallOrderApi/orderSubmit', {
      productId: data.list[0]!.shopProductId,
      list: [{ skuId: skus[0]!.id, num: 1 }],
    })
    const { orderId } = made.data
    await payFromWallet(other, orderId)
    await ship(shop, orderId)
    await receive(other, orderId)
    if (Number(orderId) % 3) await askForMoney(other, orderId)
  },
  paysAhead: (shop, guest) => storeValue(guest, shop),
  wantsToSell: (shop, guest) => becomePartner(guest, shop),
  async isAdmitted(shop, guest) {
    const between = and(eq(partnership.supplierId, shop.id), eq(partnership.partnerId, guest.id))
    for (const { id } of await db.select().from(partnership).where(between)) {
      const decision = { applicationId: id, applicationState: '2' } as const
      await shop.post('/api/shoppingMall/examineDistributionApplication', decision)
    }
  },
  becomesExpert: (shop, guest) => becomeExpert(guest, shop),
  asksForPrices: (shop, guest) =>
    guest.post('/api/companyApi/applyToViewThePurchasePrice', {
      ...form,
      companyId: shop.id,
      message: '',
    }),
  async comesBelow(shop, guest) {
    const { data } = await shop.post('/api/companyApi/createInvitation', { sysLevel: '1.1' })
    await guest.post('/api/companyApi/acceptInvitation', { code: data.code })
  },
  isReleased: (shop, guest) => shop.post('/api/companyApi/deleteUserLevel', { userId: guest.id }),
  meets: (shop, guest) => groupOf(shop, guest),
  sellsOwnGoods: (_, guest) =>
    guest.post('/api/shoppingMall/shopTypeSwitch', { shopType: '1', agreed: '' }),
  async sellsForOthers(_, guest) {
    const turn = (agreed: string) =>
      guest.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
    await turn((await turn('')).msg)
  },
  spends: (shop) => empty(shop),
  waits: () => pass(3, 1),
  waitsLong: () => pass(16),
  guestLeaves: (_, guest) => leave(guest),
  shopLeaves: (shop) => leave(shop),
}
const all = Object.entries(deeds)

/** A refusal is an answer, and who finds nothing does nothing; a server that fails is a fault. */
const isFault = (said: unknown) =>
  !(said instanceof TypeError) &&
  (/开小差/.test(String(said)) || !/[\u4e00-\u9fff]/.test(String(said)))

async function live(numbers: number[]) {
  const made = await people({
    company: { ...goods, account: { sysLevel: '0' } },
    seller: { ...goods, payPassword: true, address: true },
    anna: buys,
    ben: buys,
  })
  const { company, seller, anna, ben } = made
  await openCompany(company)
  for (const shop of [company, seller]) await openToAll(shop)
  const told: string[] = []
  for (const number of numbers) {
    const [name, deed] = all[number % all.length]!
    const rest = Math.floor(number / all.length)
    const shop = [company, seller][rest % 2]!
    const guest = [anna, ben, anna, ben, seller][(rest >> 1) % 5]!
    if (shop === guest) continue
    const nameOf = (who: Person) => Object.entries(made).find(([, one]) => one === who)![0]
    told.push(`${nameOf(shop)} ${nameOf(guest)} ${name}`)
    const other = guest === anna ? ben : anna
    const fault = await deed(shop, guest, other).then(
      (reply) => (JSON.stringify(reply)?.includes('开小差') ? name : ''),
      (error) => (isFault(error) ? String(error.stack) : ''),
    )
    if (fault) return [...told, fault].join('\n')
  }

  const everybody = [anna, ben, seller, company]
  // Goods that are never sent wait for a wish of their buyer, those on a bill for its seller.
  for (const buyer of everybody)
    for (const { id } of await db.select().from(shopOrder).where(eq(shopOrder.buyerId, buyer.id)))
      await askForMoney(buyer, id).catch(() => {})
  for (const one of everybody)
    for (const { id } of await db.select().from(shopOrder).where(eq(shopOrder.sellerId, one.id)))
      await one.post('/api/orderApi/orderRefund', { orderId: id })
  await pass(125)
  for (const one of everybody) {
    const [row] = await db.select().from(account).where(eq(account.id, one.id))
    if (row!.removalTime || row!.phone.startsWith('erased')) continue
    // Whoever owes something can pay it.
    await topUpWallet(db, one.id, 1_000_000)
    const why = await leave(one)
    if (why) return [...told, `${row!.name} can't leave: ${why}`].join('\n')
  }
  await pass(25)
  const ids = everybody.map(({ id }) => id)
  const here = await db.select().from(account).where(inArray(account.id, ids))
  const held = here.filter(({ phone }) => !phone.startsWith('erased'))
  if (held.length) return [...told, `still here: ${held.map(({ name }) => name)}`].join('\n')
  const left = and(or(inArray(balance.owner, ids), inArray(balance.at, ids)), ne(balance.cents, 0))
  const rows = await db.select().from(balance).where(left)
  const faults = [...rows, ...(await faultsInBooks(db))].map((row) => JSON.stringify(row))
  return faults.length ? [...told, ...faults].join('\n') : undefined
}

test('whatever people have begun, each can leave in the end, and no money stays behind', async () => {
  const seed = Number(process.env.SEED) || undefined
  const lives = Number(process.env.ROUNDS) || 8
  expect(await findFault(live, { seed, lives, deeds: 20 })).toBeUndefined()
}, 600_000)
