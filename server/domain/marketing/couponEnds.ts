import { and, eq, gt, isNull } from 'drizzle-orm'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import {
  blindBoxDraw,
  collectedCoupon,
  couponPush,
  couponTemplate,
  packetTeam,
  pushReceipt,
  shop,
  teamTerms,
  userCoupon,
} from '../../db/schema'
import { onErase } from '../accounts/leaving'

/** A shop has no goods of its own any more: nothing can be bought with its coupons, and it gives out none. */
export async function endCoupons(db: Db, shopId: string) {
  await db
    .update(userCoupon)
    .set({ endTime: now() })
    .where(and(eq(userCoupon.shopId, shopId), gt(userCoupon.endTime, now())))
  await db
    .update(shop)
    .set({ openCoupon: false, openBlindBox: false })
    .where(eq(shop.userId, shopId))
  await db.delete(couponTemplate).where(eq(couponTemplate.shopId, shopId))
  await db.delete(couponPush).where(eq(couponPush.shopId, shopId))
  await db.delete(teamTerms).where(eq(teamTerms.shopId, shopId))
  await db
    .delete(packetTeam)
    .where(and(eq(packetTeam.shopId, shopId), isNull(packetTeam.completeTime)))
}

onErase('coupons', {
  owns: [userCoupon, collectedCoupon, blindBoxDraw, pushReceipt],
  close: endCoupons,
  // For whoever asked before that was so.
  erase: endCoupons,
})
