/*
 * Plays a handful of album sales between demo accounts through the ordering, payment and shipping
 * functions, so the resulting rows come from real steps. The table of orders says how far each one
 * goes, and `play` takes it there at moments in the past, with goods that `sizesOf` picks from the
 * seller's album. Afterwards the seller makes out one bill, and one buyer is left with goods in
 * the cart. The steps run strictly one after another, because each order may use up stock that the
 * next pick reads.
 */
import { eq } from 'drizzle-orm'
import { at } from '../../../clock'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { address } from '../../../db/schema'
import { callerFor, type DemoStep } from '../../../demo/world'
import { arePaymentsPlayed } from '../../../providers/paymentWays'
import { usualAddress } from '../../addresses/addresses'
import { addToAlbumCart } from '../../album/cart'
import { pageOfPosts } from '../../album/lists'
import { skusOfPosts } from '../../album/spec'
import { bookPayment } from '../../wallet/payments'
import { confirmReceipt, shipParcels } from '../ship'
import { makeBill, setBillLines } from './bill'
import { submitOrder } from './buy'
import { inOwnAlbum, stepSale } from './change'

interface DemoOrder {
  buyer: string
  /** Days ago. */
  days: number
  /** Which posts of the album, the newest being 0, and how many of each size. */
  posts: number[]
  num: number
  /**
   * 'received' passes through payment and shipping, and 'shipped' through payment. 'suspended' is
   * a side branch: it leaves right after the order is made, unpaid.
   */
  until: 'made' | 'suspended' | 'paid' | 'shipped' | 'received'
  remark?: string
}

/**
 * An order that is to be 'received' has to be more than 80 hours old, about 3.4 days, since `play`
 * confirms its receipt 80 hours after it was made; with fewer `days` that would lie in the future.
 */
const orders: DemoOrder[] = [
  { buyer: '苏苏爱逛街', days: 15, posts: [9, 6], num: 1, until: 'received' },
  { buyer: '小满优选', days: 4, posts: [3], num: 2, until: 'shipped' },
  { buyer: '顾先生', days: 2, posts: [12], num: 1, until: 'suspended' },
  {
    buyer: '小满优选',
    days: 0.4,
    posts: [1, 4],
    num: 2,
    until: 'paid',
    remark: '同款不同色分开包装，谢谢',
  },
  { buyer: '苏苏爱逛街', days: 0.05, posts: [2], num: 1, until: 'made' },
]

/** Two sizes of the first colour of posts, of which there is enough. */
async function sizesOf(db: Db, viewer: Caller, sellerId: string, places: number[], num: number) {
  // Each place is an index into this one page, so a place of 20 or more, or one past the end of a
  // short album, finds nothing and is dropped by the `?? []` below.
  const listed = await pageOfPosts(db, viewer, sellerId, { limit: 20 })
  const ids = places.flatMap((place) => listed[place]?.id ?? [])
  const skus = await skusOfPosts(db, ids)
  return ids.flatMap((productId) => {
    // The stock has to exceed `num`, so at least one is left after the order: with `num` 2 a size
    // needs a stock of 3.
    const own = skus.filter((row) => row.productId === productId && row.stock > num)
    // When no size has enough stock, `own` is empty and the callback never runs, so `own[0]!`
    // isn't read and the post simply adds no lines.
    return own
      .filter(({ color }) => color === own[0]!.color)
      .slice(0, 2)
      .map(({ color, size, sizeType, prices }) => ({
        productId,
        color,
        size,
        sizeType: sizeType as '1' | '2',
        num,
        price: prices?.find((price) => price > 0) ?? 0,
      }))
  })
}

async function play(db: Db, seller: Caller, buyer: Caller, one: DemoOrder, moment: Date) {
  const list = await sizesOf(db, buyer, seller.userId, one.posts, one.num)
  const to = await usualAddress(db, buyer.userId)
  // Without goods or a usual address the order is left out quietly, and the remaining ones are
  // still played.
  if (!list.length || !to) return
  const paid = one.until !== 'made' && one.until !== 'suspended'
  // The same list goes into the cart and then into the order, both under the order's own moment.
  const made = await at(moment, async () => {
    await addToAlbumCart(db, buyer, list)
    return submitOrder(db, buyer, {
      list,
      payPassword: '',
      receivingId: to.id,
      remark: one.remark ?? '',
      payment: paid ? 'wechat' : 'parties',
    })
  })
  const { orderId } = made
  // Has to return before the payment and the parcel, which a suspended order doesn't get.
  if (one.until === 'suspended') return stepSale(db, seller, orderId, 'suspend')
  // Only some results of `submitOrder` carry a payment key; booking it here stands for the money's
  // arrival, at the same moment as the order.
  if ('wxpay' in made) await at(moment, () => bookPayment(db, made.wxpay))
  if (one.until !== 'shipped' && one.until !== 'received') return
  const label = { logisticsCode: 'zhongtong', logisticsCompany: '中通快递' }
  // `+moment` is in milliseconds, so 5 hours add 18,000,000.
  const later = (hours: number) => new Date(+moment + hours * 3600_000)
  await at(later(5), () =>
    shipParcels(db, inOwnAlbum(seller), orderId, undefined, {
      ...label,
      logisticsNumber: `7563${orderId.slice(-9)}`,
    }),
  )
  // 80 hours after the order, which is 75 hours after the parcel left.
  if (one.until === 'received') await at(later(80), () => confirmReceipt(db, buyer, orderId))
}

/** Orders of a wholesaler's album in every state, a bill for a customer, and a full cart. */
export const seed: DemoStep = async (db, world) => {
  // Some are paid through the stand-in for the providers.
  if (!arePaymentsPlayed()) return
  const seller = await callerFor(db, world, '林夕女装')
  for (const one of orders)
    await play(db, seller, await callerFor(db, world, one.buyer), one, world.daysAgo(one.days))

  // One address of type '3' serves as the receiver of the bill; if there is none, `customer` is
  // undefined and no bill is made.
  const [customer] = await db.select().from(address).where(eq(address.type, '3'))
  // The seller looks at their own album here. Six of each size are billed, so only sizes with a
  // stock of 7 or more qualify.
  const billed = await sizesOf(db, seller, seller.userId, [5, 7], 6)
  if (customer && billed.length)
    await at(world.daysAgo(1), async () => {
      // The lines are set first, as `makeBill` is given the receiver and the parcel but no goods.
      await setBillLines(db, seller, billed)
      await makeBill(db, seller, {
        buyId: '-1',
        deliveryMethod: '1',
        receivingId: customer.id,
        freight: 3500,
        receivingName: customer.name,
        receivingPhone: customer.phone,
        receivingAddress: customer.allAddress,
        remark: '',
        shipperName: '',
        shipperPhone: '',
        isPay: true,
        isDeliver: true,
        logisticsNumber: '756312345678',
        logisticsCompany: '中通快递',
        logisticsCode: 'zhongtong',
      })
    })

  // This buyer already has two orders in the table; these goods are never submitted, so they stay
  // in the cart.
  const buyer = await callerFor(db, world, '苏苏爱逛街')
  const wanted = await sizesOf(db, buyer, seller.userId, [0, 8], 1)
  if (wanted.length) await addToAlbumCart(db, buyer, wanted)
}
