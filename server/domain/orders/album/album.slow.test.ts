import { eq, inArray } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { sum } from '@contract/rules/sum'
import { faultsInBooks } from '../../../../tests/books'
import type { Person } from '../../../../tests/people'
import { testServer } from '../../../../tests/server'
import { writeBill } from '../../../../tests/trading'

const { db, people, moveClock } = await testServer()
const { address, orderItem, sku } = await import('../../../db/schema')
const { transaction } = await import('../../../db/transaction')
const { bookPayment } = await import('../../wallet/payments')

const rich = { canSpend: 50_000 }
const sizes = ['S', 'M', 'S-XL']
const payPassword = '123456'

test('however orders of an album are changed, paid, sent and given back, its books are right', async () => {
  const { seller, ...others } = await people({
    seller: { posts: 2, stock: 60 },
    one: rich,
    two: rich,
  })
  const buyers = Object.values(others)
  await seller.post('/api/freightTemplateApi/addFreightTemplate', {
    type: '1',
    provinceIds: '330000',
    firstNum: '1',
    firstFreight: '8',
    continuousNum: '1',
    continuousFreight: '1.35',
  })
  let seed = 7
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  const any = <T>(list: readonly T[]) => list[random(list.length)]!
  const orders: { who: Person; orderId: string }[] = []
  const started: string[] = []
  type Order = (typeof orders)[number]
  const begun = (data?: { alipay?: string; wxpay?: string } | null) => {
    const key = data?.alipay ?? data?.wxpay
    if (key) started.push(key)
  }

  async function buy() {
    const who = any(buyers)
    const line = { productId: any(seller.posts).id, color: any(['红', '黑']) }
    const list = [any(sizes), any(sizes)].map((size) => ({ ...line, size, num: 1 + random(3) }))
    await who.postJson('/api/shopCarApi/insertShopCar', { list })
    const [home] = await db.select().from(address).where(eq(address.userId, who.id))
    const { data } = await who.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
      paymentMethod: any(['0', '1', '2', '4'] as const),
      payPassword,
      remark: '',
      receivingId: home!.id,
      list: [
        {
          sellerId: seller.id,
          ...line,
        },
      ],
    })
    if (data) orders.push({ who, orderId: data.orderId })
    begun(data)
  }
  async function bill() {
    const line = { productId: any(seller.posts).id, color: '红', size: any(sizes) }
    const list = [{ ...line, num: 1 + random(3), price: String(random(9999) / 100) }]
    await seller.postJson('/api/orderApi/addOrderProductSku', { list })
    const who = any(buyers)
    const { data } = await writeBill(seller, {
      buyId: any([who.id, '-1']),
      freight: any(['', '3.33']),
      isPay: any([0, 1]),
      isDeliver: any([0, 1]),
      logisticsNumber: 'A1',
    })
    if (data) orders.push({ who, orderId: data.orderId })
  }
  async function payOnline({ who, orderId }: Order) {
    const wish = { orderId, paymentMethod: any(['1', '2'] as const), payPassword: '', remark: '' }
    begun((await who.post('/api/mallOrderApi/orderPayment', wish)).data)
  }
  const payFromWallet = ({ who, orderId }: Order) =>
    who.post('/api/shopCarV2Api/orderPay', { orderId, paymentMethod: '4', payPassword })
  const hearProvider = async () => {
    if (started.length) await transaction(db, (tx) => bookPayment(tx, any(started.slice(-8))))
  }
  const label = { logisticsCode: 'jd', logisticsCompany: '京东物流', logisticsNumber: 'JD1' }
  type Step = 'closeMyOrder' | 'confirmCollectionOrder' | 'orderRefund' | 'pendingOrders'
  const sells =
    (name: Step | 'recoveryOrders') =>
    ({ orderId }: Order) =>
      seller.post(`/api/orderApi/${name}`, { orderId })
  const send = ({ orderId }: Order) =>
    seller.post('/api/orderApi/deliverGoodsOrder', { orderId, ...label })
  const reprice = ({ orderId }: Order) => {
    const amounts = { goodsPrice: any(['0', '33.33', '900']), freight: any(['', '0', '7.77']) }
    return seller.post('/api/orderApi/updateOrderAmountV2', { orderId, ...amounts })
  }
  async function recount({ orderId }: Order) {
    const items = await db.select().from(orderItem).where(eq(orderItem.orderId, orderId))
    const { productId, color, size } = any(items)
    const wish = { orderId, productId, color, size, num: random(4), goodsBack: 1 }
    return seller.post('/api/orderApi/updateOrderDetailSku', wish)
  }
  const receive = ({ who, orderId }: Order) => who.post('/api/orderApi/confirmReceipt', { orderId })
  const drop = ({ who, orderId }: Order) => who.post('/api/orderApi/closeMyOrder', { orderId })

  const acts: ((order: Order) => Promise<unknown>)[] = [
    buy,
    buy,
    buy,
    bill,
    bill,
    payOnline,
    payOnline,
    payFromWallet,
    payFromWallet,
    hearProvider,
    hearProvider,
    hearProvider,
    reprice,
    recount,
    recount,
    drop,
    send,
    send,
    send,
    send,
    receive,
    receive,
    receive,
    sells('closeMyOrder'),
    sells('confirmCollectionOrder'),
    sells('orderRefund'),
    sells('pendingOrders'),
    sells('recoveryOrders'),
  ]
  await buy()
  for (let n = 1; n <= 600; n++) {
    await any(acts)(any(orders.slice(-10)))
    if (n % 50 === 0) expect(await faultsInBooks(db)).toEqual([])
  }
  await moveClock(40 * 24 * 3600_000)
  expect(await faultsInBooks(db)).toEqual([])

  const posts = seller.posts.map(({ id }) => id)
  const left = await db.select().from(sku).where(inArray(sku.productId, posts))
  const items = await db.select().from(orderItem).where(eq(orderItem.restocked, false))
  const [there, sold] = [sum(left.map((row) => row.stock)), sum(items.map((row) => row.num))]
  expect(there + sold).toBe(60 * left.length)
}, 120_000)
