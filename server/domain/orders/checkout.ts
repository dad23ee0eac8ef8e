/*
 * Puts together what the payment page shows for one unpaid order: its goods, the amounts, the
 * coupons and the means that could pay it. The order must belong to the caller and still be open
 * to preparation, or it is refused before anything else is read. Amounts are reckoned in cents and
 * become yuan texts in the returned record. Nothing is reserved or changed here.
 */
import { eq } from 'drizzle-orm'
import type { MallCheckout } from '@contract/families/mallOrderApi'
import { may } from '@contract/rules/account'
import { toCents, yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account } from '../../db/schema'
import { refuse } from '../../refusal'
import { couponsForOrder } from '../marketing/coupons'
import { goodsMoneyFor } from '../wallet/goodsMoney'
import { storedValueFor } from '../wallet/storedValue'
import { freeBalanceOf } from '../wallet/wallet'
import { countedParcels, isOpenTo } from './order'
import { gatheredOrder } from './read'

/** An unpaid order as its buyer is about to pay it. */
export async function checkout(db: Db, caller: Caller, orderId: string): Promise<MallCheckout> {
  const { order, parcels, items } = await gatheredOrder(db, orderId)
  if (order.buyerId !== caller.userId) refuse('订单不存在')
  // An order can be closed to preparation for two reasons, and a single parcel with a pay time is
  // enough to call it paid.
  if (!isOpenTo(order, 'prepare'))
    refuse(parcels.some(({ payTime }) => payTime) ? '订单已付款' : '订单已关闭')
  // A parcel that its supplier has closed isn't paid.
  const counted = countedParcels(parcels).map(({ id }) => id)
  const list = items.filter(({ parcelId }) => counted.includes(parcelId))
  const coupons = await couponsForOrder(db, caller.userId, orderId, {})
  // A coupon that saves nothing counts in `total` but not in `usable`: savings of 0 and 2000 cents
  // give a total of 2, one usable and 20 yuan as the best. The 0 in `Math.max` covers a buyer
  // without coupons.
  const savings = coupons.map(({ saves }) => toCents(saves, 0))
  // A partner pays so in its own shop, at the partner's price.
  const isPartnerPrice = order.sellerId === caller.userId || may(caller.kind, 'publish')
  const goodsMoney = isPartnerPrice ? await goodsMoneyFor(db, caller, orderId) : undefined
  const [buyer] = await db.select().from(account).where(eq(account.id, caller.userId))
  // `order.total` has the freight in it and the coupon taken off, so the price of the goods comes
  // from undoing both: 13900 - 0 + 2000 cents are 159 yuan.
  return {
    orderId,
    list: list.map((item) => ({
      mainImage: item.image,
      productName: item.name,
      color: item.color,
      size: item.size,
      num: String(item.num),
      originalGoodsPrice: yuan(item.regularPrice),
      price: yuan(item.price),
    })),
    total: String(sum(list, ({ num }) => num)),
    goodsTotalPrice: yuan(order.total - order.freight + order.coupon),
    freight: yuan(order.freight),
    couponId: order.couponId,
    couponPrice: yuan(order.coupon),
    coupons: {
      total: coupons.length,
      usable: savings.filter(Boolean).length,
      saves: yuan(Math.max(0, ...savings)),
    },
    orderTotalAmount: yuan(order.total),
    phone: buyer!.phone,
    isPayPassword: !!buyer!.payPasswordHash,
    walletBalance: yuan(await freeBalanceOf(db, caller.userId)),
    goodsMoney: yuan(goodsMoney?.left),
    storedValue: yuan((await storedValueFor(db, caller.userId, orderId))?.left),
    isOfflineOrder: order.offline,
    surplusAgencyStr: '',
    sellerUserId: order.sellerId,
    receivingId: order.receivingId,
    receivingName: order.receivingName,
    receivingPhone: order.receivingPhone,
    address: order.receivingAddress,
  }
}
