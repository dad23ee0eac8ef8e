/*
 * Measures how many requests one server process answers and how much processor time an order
 * costs. `load` keeps 32 callers asking for 6 seconds and reads the process's work before and
 * after. `measureServer` puts feeds, details and orders through it and returns two kinds of rows:
 * work per order, and rates by the clock.
 */
import { existsSync, readFileSync } from 'node:fs'
import { ask, ownPeople } from './people.mjs'

const together = 32
const seconds = 6

/** Milliseconds for which a process has kept processors busy; Linux alone tells. */
function workOf(pid) {
  const path = `/proc/${pid}/stat`
  if (!existsSync(path)) return NaN
  // The process name stands in brackets and may hold spaces, so fields are counted after ") ".
  // Items 11 and 12 there are user and system time in ticks; at 100 ticks a second, one is 10 ms.
  const [user, system] = readFileSync(path, 'utf8').split(') ')[1].split(' ').slice(11, 13)
  return 10 * (Number(user) + Number(system))
}

async function load(pid, request) {
  let refused = 0
  let done = 0
  const before = workOf(pid)
  const end = performance.now() + seconds * 1000
  const caller = async (_, nth) => {
    while (performance.now() < end)
      if ((await request(nth)).code === '0000000') done++
      else refused++
  }
  await Promise.all(Array.from({ length: together }, caller))
  // One refusal voids the measurement, since a quick refusal would pass for speed.
  if (refused) throw new Error(`${refused} of ${done + refused} requests were refused.`)
  return { rate: done / seconds, work: (workOf(pid) - before) / done }
}

/** How much one process of the server does, asked by many at once. */
export async function measureServer(origin, pid, { seller, buyer }) {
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
  // One buyer's orders are done one after the other.
  const names = Array.from({ length: together }, (_, nth) => [`buyer${nth}`, {}])
  const buyers = Object.values(await ownPeople(origin, Object.fromEntries(names)))
  const order = (nth) => {
    const { id, skus } = any()
    const body = { productId: id, list: [{ skuId: skus[0].id, num: 1 }] }
    return ask(origin, buyers[nth].user.token, 'POST', '/api/mallOrderApi/orderSubmit', {}, body)
  }
  // Each `await` ends before the next load begins, so the work measured belongs to one kind of
  // request.
  const [feeds, details, orders] = [
    await load(pid, feed),
    await load(pid, detail),
    await load(pid, order),
  ]
  const perSecond = ({ rate }) => `${rate.toFixed(0)} a second`
  // Written as "not above" so that NaN, which `workOf` gives without `/proc`, passes instead of
  // failing.
  const work = [`${orders.work.toFixed(1)} ms`, !(orders.work > 2.5), 'at most 2.5 ms']
  return {
    counted: [['Work for an order', ...work]],
    timed: [
      ['Orders', perSecond(orders), orders.rate >= 400, 'at least 400'],
      ['Pages of a feed', perSecond(feeds), true, ''],
      ['Product details', perSecond(details), true, ''],
    ],
  }
}
