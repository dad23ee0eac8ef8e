import type { SentTo } from '@contract/api'
import type { ApiResponse } from '@contract/reply'
import { accountOf } from '@contract/rules/account'
import type { Person } from './people'

/** Buys pieces of one variant of the first product; the checkout follows. */
export async function buy(buyer: Person, from: Person, num = 1, variant = 0) {
  const { id: productId, skus } = from.products[0]!
  const list = [{ skuId: skus[variant]!.id, num }]
  return buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, list })
}

/** The id of an order that was made. */
export async function ordered(...wish: Parameters<typeof buy>) {
  const reply = await buy(...wish)
  if (!reply.data) throw new Error(reply.msg)
  return reply.data.orderId
}

export const payFromWallet = (buyer: Person, orderId: string, orderTotalAmount?: string) =>
  buyer.post('/api/mallOrderApi/orderPayment', {
    orderId,
    paymentMethod: '4',
    payPassword: '123456',
    remark: '请尽快发货',
    orderTotalAmount,
  })

export const ship = (seller: Person, orderId: string) =>
  seller.post('/api/mallOrderApi/deliverGoodsOrder', {
    orderId,
    logisticsCode: 'shunfeng',
    logisticsCompany: '顺丰速运',
    logisticsNumber: `SF${orderId}`,
  })

export const receive = (buyer: Person, orderId: string) =>
  buyer.post('/api/mallOrderApi/confirmReceipt', { orderId })

/** Buys red M of somebody's first post, settled outside the app or paid from the wallet. */
export async function orderFromAlbum(
  buyer: Person,
  seller: Person,
  { num = 2, paymentMethod = '0' as '0' | '2' | '4' } = {},
) {
  const line = { productId: seller.posts[0]!.id, color: '红' }
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list: [{ ...line, size: 'M', num }] })
  const asked = { userId: buyer.id, type: '1' as const }
  const homes = await buyer.get('/api/userInfoApi/doGetReceivingList', asked)
  return buyer.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
    paymentMethod,
    payPassword: '123456',
    remark: '',
    receivingId: homes.data.list[0]!.id,
    list: [
      {
        sellerId: seller.id,
        ...line,
      },
    ],
  })
}

/** Makes a bill of the goods that the seller has chosen, for somebody without an account. */
export const writeBill = (
  seller: Person,
  more: Partial<SentTo<'/api/orderApi/sellerCreateOrder'>> = {},
) =>
  seller.postJson('/api/orderApi/sellerCreateOrder', {
    buyId: '-1',
    deliveryMethod: '1',
    receivingId: '',
    receivingName: '王老板',
    receivingPhone: '13900000000',
    receivingAddress: '沈阳五爱市场3楼',
    remark: '',
    shipperName: '',
    shipperPhone: '',
    isPay: 0,
    isDeliver: 0,
    freight: '',
    logisticsCompany: '',
    logisticsCode: '',
    logisticsNumber: '',
    ...more,
  })

/** A bill of 198, with the key of its link. */
export async function billed(
  seller: Person,
  receivingPhone = '13900000000',
  more: Parameters<typeof writeBill>[1] = {},
  num = 2,
) {
  const productId = seller.posts[0]!.id
  const list = [{ productId, color: '红', size: 'M', num, price: '99' }]
  await seller.postJson('/api/orderApi/addOrderProductSku', { list })
  const { data } = await writeBill(seller, { receivingPhone, ...more })
  return { orderId: data.orderId, key: data.shareKey }
}

/** The same for somebody who has one. */
export const billFor = async (buyer: Person, seller: Person, num?: number) =>
  (await billed(seller, undefined, { buyId: buyer.id }, num)).orderId

/** The buyer wants the money for one item back, the first unless another is meant. */
export async function askForMoney(
  buyer: Person,
  orderId: string,
  place = 0,
  type: '1' | '2' = '1',
) {
  const order = await buyer.get('/api/mallOrderApi/doGetMyPurchaseOrderDetailByBuys', { orderId })
  const { orderDetailId } = order.data.list.flatMap(({ list }) => list)[place]!
  const wish = { orderId, orderDetailId, type, reason: '其他原因' }
  const reply = await buyer.post('/api/afterSaleApi/initiateAfterSalesApplication', wish)
  if (!reply.data) throw new Error(reply.msg)
  return { id: reply.data.afterSaleId, orderDetailId }
}

export const closeOrder = (seller: Person, orderId: string, reason = '库存不足') =>
  seller.post('/api/mallOrderApi/closeOrderBySeller', { orderId, reason })

/** Makes an order for each way, one after another, and goes it; answers where each of them stands. */
export async function ordersIn(
  ways: Record<string, (orderId: string) => unknown>,
  make: () => Promise<string>,
) {
  const made = new Map<string, string>()
  for (const [state, go] of Object.entries(ways)) {
    const orderId = await make()
    await go(orderId)
    made.set(orderId, state)
  }
  return made
}

/** Where the orders stand that a list shows under each of its tabs, the oldest first. */
export async function underTabs(
  made: Map<string, string>,
  { labels, codes }: { labels: readonly string[]; codes: readonly number[] },
  read: (queryStatus: number) => Promise<ApiResponse<{ list: { orderId: string }[] }>>,
) {
  const tabs = labels.map(async (label, tab) => {
    const { data } = await read(codes[tab]!)
    return [label, data.list.map(({ orderId }) => made.get(orderId)).toReversed()]
  })
  return Object.fromEntries(await Promise.all(tabs))
}

/** Somebody as the server's own functions know them. */
export const callerOf = ({ user }: Person) => ({ ...accountOf(user), tokenHash: '' })
