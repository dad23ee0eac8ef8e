import { ask } from './people.mjs'

const together = 16
const seconds = 4

async function load(name, request) {
  const times = []
  let failed = 0
  const end = performance.now() + seconds * 1000
  const caller = async () => {
    while (performance.now() < end) {
      const start = performance.now()
      const reply = await request()
      if (reply.code !== '0000000') failed++
      times.push(performance.now() - start)
    }
  }
  await Promise.all(Array.from({ length: together }, caller))
  times.sort((a, b) => a - b)
  const p95 = times[Math.floor(times.length * 0.95)]
  const text = `${(times.length / seconds).toFixed(0)} requests a second, 95 % within ${p95.toFixed(0)} ms`
  return [name, failed ? `${text}; ${failed} refused` : text, '']
}

export async function measureServer(origin, { seller, buyer }) {
  const userId = buyer.id
  const token = buyer.user.token
  const any = () => seller.products[Math.floor(Math.random() * seller.products.length)]
  const feed = () =>
    ask(origin, token, 'GET', '/api/shoppingMall/doGetProductList', {
      userId,
      shopUserId: seller.id,
      limit: '10',
      offset: String(1 + Math.floor(Math.random() * 50)),
      productType: '1',
    })
  const detail = () =>
    ask(origin, token, 'GET', '/api/shoppingMall/doGetProductDetail', {
      userId,
      shopProductId: any().id,
    })
  const order = () => {
    const { id, skus } = any()
    const row = { ...skus[0], num: 1, skuId: skus[0].id, productId: id, sellerId: seller.id }
    const body = { userId, productId: id, sellerUserId: seller.id, list: [row] }
    return ask(origin, token, 'POST', '/api/mallOrderApi/orderSubmit', {}, body)
  }
  return [
    await load('Feed', feed),
    await load('Product detail', detail),
    await load('Making an order', order),
  ]
}
