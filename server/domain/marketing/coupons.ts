/*
 * Lists, counts and deletes the coupons that people hold, and matches them to the parcels of an
 * order that waits for payment. Ownership, dates and paging are settled in the queries, while what
 * a coupon saves is worked out afterwards by the contract's rules. When the module loads, it also
 * registers endCoupons for shops that close, are erased or lose their own goods, and the demo data
 * for marketing.
 */
import { and, asc, count, desc, eq, gt, isNull, lte, ne, or, sql } from 'drizzle-orm'
import type { OrderCoupon, UserCoupon } from '@contract/families/couponApi'
import { couponEffect, couponState, couponTypes, heldStates } from '@contract/rules/coupon'
import { mallSteps } from '@contract/rules/mallOrder'
import { yuan } from '@contract/rules/money'
import { goodsCharged } from '@contract/rules/orderMoney'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { isOneOf, type PageWish } from '../../db/lists'
import {
  account,
  takenGift,
  couponPush,
  couponTemplate,
  expertTerms,
  orderParcel,
  packetTeam,
  shop,
  shopOrder,
  teamTerms,
  userCoupon,
} from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { sellerOf } from '../products/products'

/**
 * Leaves out the columns that couponRecord doesn't read, so a row without them can be told too.
 */
type Told = Omit<
  typeof userCoupon.$inferSelect,
  'userId' | 'orderId' | 'takenBy' | 'createTime' | 'paid'
>

/**
 * Amounts are kept in cents and told in yuan, 500 as 5. The state is the stored one: a coupon that
 * has run out still tells its old state, and only endTime shows that it is over.
 */
export const couponRecord = (coupon: Told, owner: { name: string; head: string }): UserCoupon => ({
  id: coupon.id,
  couponCode: coupon.code,
  couponType: couponTypes[coupon.type],
  coupAmount: yuan(coupon.amount),
  minCondition: yuan(coupon.minCondition),
  maxAmount: yuan(coupon.maxAmount),
  shopId: coupon.shopId,
  shopName: owner.name,
  shopHead: owner.head,
  startTime: timeText(coupon.startTime),
  endTime: timeText(coupon.endTime),
  state: heldStates[coupon.state],
})

/**
 * A coupon counts from its startTime on, and no longer at the very moment of its endTime;
 * endCoupons relies on that when it sets endTime to now. An empty shopId counts the coupons of all
 * shops.
 */
export async function usableCoupons(db: Db, userId: string, shopId: string) {
  const [row] = await db
    .select({ total: count() })
    .from(userCoupon)
    .where(
      and(
        eq(userCoupon.userId, userId),
        eq(userCoupon.state, 'held'),
        lte(userCoupon.startTime, now()),
        gt(userCoupon.endTime, now()),
        shopId ? eq(userCoupon.shopId, sellerOf(shopId)) : undefined,
      ),
    )
  return row!.total
}

/** Usable coupons come first. Used ones are told by their orders. */
export async function couponsOf(
  db: Db,
  userId: string,
  { shopId, limit = 10, offset = 1 }: PageWish & { shopId?: string },
) {
  const { state, endTime, createTime } = userCoupon
  // The first sort key is a yes or no, and descending order puts yes first: a coupon that still
  // runs comes before a newer one that was given away. The id settles ties, so that pages neither
  // repeat nor skip a row. Offset counts pages from 1: page 3 of 10 skips 20 rows.
  const rows = await db
    .select({ coupon: userCoupon, name: account.name, head: account.head })
    .from(userCoupon)
    .innerJoin(account, eq(account.id, userCoupon.shopId))
    .where(
      and(
        eq(userCoupon.userId, userId),
        ne(state, 'used'),
        shopId ? eq(userCoupon.shopId, sellerOf(shopId)) : undefined,
      ),
    )
    .orderBy(
      desc(and(ne(state, 'given'), gt(endTime, now()))!),
      desc(createTime),
      desc(userCoupon.id),
    )
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ coupon, ...owner }) => couponRecord(coupon, owner))
}

/** Only what is of no more use: over, or with a friend. */
export async function deleteCoupon(db: Db, userId: string, id: string) {
  // All conditions stand in the delete, so nothing can change between check and removal. A coupon
  // laid on an order stays, even when its time is over.
  const gone = await db
    .delete(userCoupon)
    .where(
      and(
        eq(userCoupon.id, id),
        eq(userCoupon.userId, userId),
        eq(userCoupon.orderId, ''),
        or(eq(userCoupon.state, 'given'), lte(userCoupon.endTime, now())),
      ),
    )
    .returning({ id: userCoupon.id })
  if (!gone.length) refuse('只能删除已过期或已赠送的优惠券')
}

/** One that another unpaid order has taken isn't offered; with `fitting`, none that can't be used now. */
export async function couponsForOrder(
  db: Db,
  userId: string,
  orderId: string,
  { limit = 1000, offset = 1, fitting = false }: PageWish & { fitting?: boolean },
) {
  // A newPrice, where there is one, replaces the goods price, so the minimum is held against what
  // the buyer now owes.
  const goods = sql`coalesce(${orderParcel.newPrice}, ${orderParcel.goods})`
  // A coupon meets the order through the parcel of its own shop, and only while that parcel can
  // still be paid. The coupon already laid on this very order stays in the list. Those that end
  // soonest come first.
  const rows = await db
    .select({ coupon: userCoupon, name: account.name, head: account.head, parcel: orderParcel })
    .from(userCoupon)
    .innerJoin(account, eq(account.id, userCoupon.shopId))
    .innerJoin(
      orderParcel,
      and(
        eq(orderParcel.supplierId, userCoupon.shopId),
        eq(orderParcel.side, 'mall'),
        isOneOf(orderParcel.state, mallSteps.pay.from),
      ),
    )
    .innerJoin(shopOrder, eq(shopOrder.id, orderParcel.orderId))
    .where(
      and(
        eq(userCoupon.userId, userId),
        eq(userCoupon.state, 'held'),
        eq(shopOrder.id, orderId),
        eq(shopOrder.buyerId, userId),
        or(eq(userCoupon.orderId, ''), eq(userCoupon.orderId, orderId)),
        fitting
          ? and(
              lte(userCoupon.startTime, now()),
              gt(userCoupon.endTime, now()),
              lte(userCoupon.minCondition, goods),
            )
          : undefined,
      ),
    )
    .orderBy(asc(userCoupon.endTime), asc(userCoupon.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  return rows.map(({ coupon, parcel, ...owner }): OrderCoupon => {
    const charged = goodsCharged(parcel)
    // Without `fitting`, coupons that can't be used now are listed too, as saving 0.
    const isUsable = couponState(coupon, charged, now()) === 'usable'
    return {
      ...couponRecord(coupon, owner),
      saves: yuan(isUsable ? couponEffect(coupon, charged) : 0),
    }
  })
}

/**
 * A shop has no goods of its own any more: nothing can be bought with its coupons, and it gives out none. Those
 * that were paid for end once they are paid back.
 */
async function endCoupons(db: Db, shopId: string) {
  // Narrows only the coupons in people's hands; the steps after the first update concern what the
  // shop itself offers.
  const isGift = and(eq(userCoupon.shopId, shopId), eq(userCoupon.paid, 0))
  // Coupons that are already over keep their real endTime, so running this again changes none of
  // them.
  await db
    .update(userCoupon)
    .set({ endTime: now() })
    .where(and(isGift, gt(userCoupon.endTime, now())))
  await db.update(expertTerms).set({ coupons: 0 }).where(eq(expertTerms.shopId, shopId))
  await db
    .update(shop)
    .set({ openCoupon: false, openBlindBox: false })
    .where(eq(shop.userId, shopId))
  await db.delete(couponTemplate).where(eq(couponTemplate.shopId, shopId))
  await db.delete(couponPush).where(eq(couponPush.shopId, shopId))
  await db.delete(teamTerms).where(eq(teamTerms.shopId, shopId))
  // Teams that are complete stay.
  await db
    .delete(packetTeam)
    .where(and(eq(packetTeam.shopId, shopId), isNull(packetTeam.completeTime)))
}

// One shop can pass through several of these events, so endCoupons has to bear being run
// repeatedly: it sets fixed values and deletes.
onErase('coupons', {
  owns: [userCoupon, takenGift],
  close: endCoupons,
  // For whoever asked before that was so.
  erase: endCoupons,
  ends: { ownGoods: endCoupons },
})

// Imported on demand, so that the demo and what it pulls in aren't loaded along with this module.
seeds('marketing', ['accounts'], () => import('./demo'))
