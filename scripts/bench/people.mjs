import { createHash } from 'node:crypto'

export const signatureAt = (publicKey) => ({
  publicKey,
  sign: createHash('md5').update(`vlvr${publicKey}`).digest('hex'),
})

export const headersOf = (token) => ({
  token,
  payUserSource: '1',
  ...signatureAt(String(Date.now())),
})

export async function ask(origin, token, method, path, fields, body) {
  const query = new URLSearchParams(fields)
  const reply = await fetch(`${origin}${path}?${query}`, {
    method,
    headers: { ...headersOf(token), ...(body ? { 'Content-Type': 'application/json' } : {}) },
    body: body && JSON.stringify(body),
  })
  return reply.json()
}

/** A seller with 1,000 products that have the demo's pictures, and a buyer. */
export async function makePeople(origin) {
  const fields = { phone: '12000000001', password: 'velvora1', loginType: '1' }
  const demo = await ask(origin, '', 'POST', '/api/loginApi/appLogin', fields)
  const { userId, token } = demo.data
  const filter = { userId, shopUserId: userId, limit: '30', offset: '1', productType: '1' }
  const products = await ask(origin, token, 'GET', '/api/shoppingMall/doGetProductList', filter)
  const pictures = products.data.list.map((row) => row.mainImage)
  // Pictures are made at the first request; that isn't measured.
  for (const picture of pictures)
    for (const size of ['w_360', 's_360', 's_540'])
      await (await fetch(`${origin}${picture}?x-oss-process=image/resize,${size}`)).arrayBuffer()
  const wishes = { seller: { products: 1000, pictures, stock: 100_000 }, buyer: {} }
  const reply = await fetch(`${origin}/test/people`, {
    method: 'POST',
    body: JSON.stringify(wishes),
  })
  return reply.json()
}
