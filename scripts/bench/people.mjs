/*
 * Asks the server on somebody's behalf and sets up people and goods for the benchmarks. `ask`
 * signs and sends an ordinary request; `ownPeople` and `grow` use the server's routes for tests.
 * `makePeople` warms the pictures, then chains the two to get one large shop.
 */
import { request as httpRequest } from 'node:http'
import { createHash } from 'node:crypto'

export const signatureAt = (publicKey) => ({
  publicKey,
  sign: createHash('md5').update(`vlvr${publicKey}`).digest('hex'),
})

const headersOf = (token) => ({
  token,
  payUserSource: '1',
  ...signatureAt(String(Date.now())),
})

/**
 * `fields` go into the query and `body`, if there is one, as JSON. A refusal doesn't throw here:
 * it comes back in the answer for the caller to judge.
 */
export async function ask(origin, token, method, path, fields, body) {
  const query = new URLSearchParams(fields)
  const reply = await fetch(`${origin}${path}?${query}`, {
    method,
    headers: { ...headersOf(token), ...(body ? { 'Content-Type': 'application/json' } : {}) },
    body: body && JSON.stringify(body),
  })
  return reply.json()
}

export async function ownPeople(origin, wishes) {
  const body = JSON.stringify(wishes)
  return (await fetch(`${origin}/test/people`, { method: 'POST', body })).json()
}

/** A seller with 10,000 products and photos of them, and a buyer. */
export async function makePeople(origin, pictures) {
  // Small versions are made at the first request; that isn't measured.
  const headers = { Accept: 'image/avif' }
  for (const picture of pictures)
    for (const size of ['s_360', 's_120'])
      await fetch(`${origin}${picture}?x-oss-process=image/resize,${size}`, { headers })
  // 500 products and 19 copies of each make 10,000.
  const seller = { products: 500, pictures, stock: 100_000 }
  const people = await ownPeople(origin, { seller, buyer: {} })
  await grow(origin, { ...people, times: 19 })
  return people
}

/** Copies what a shop has, in a new category; answers the category. */
export async function grow(origin, { seller, buyer, times }) {
  const sell = (...asked) => ask(origin, seller.user.token, ...asked)
  const label = (more) =>
    sell('POST', '/api/labelApi/addLabel', { labelName: '连衣裙', image: '', ...more })
  const tree = async () =>
    (await sell('GET', '/api/labelApi/doGetLabelList', { userId: seller.id })).data.labelList
  await label({ labelLevel: '1' })
  // The ids come from reading the tree again, so the upper category has to exist before the lower
  // one can name it as its parent.
  await label({ labelLevel: '2', parentId: (await tree())[0].labelId })
  const categoryId = (await tree())[0].labelList[0].labelId
  const body = JSON.stringify({ shopId: seller.id, buyerId: buyer.id, categoryId, times })
  // A hundred thousand goods take longer than `fetch` waits.
  const status = await new Promise((answered, failed) =>
    httpRequest(`${origin}/test/grow`, { method: 'POST' }, (reply) => {
      // An unread reply would keep its connection open; the status is known before the body has
      // arrived.
      reply.resume()
      answered(reply.statusCode)
    })
      .on('error', failed)
      .end(body),
  )
  if (status !== 200) throw new Error(`grow: ${status}`)
  return categoryId
}
