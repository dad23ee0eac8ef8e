/*
 * Reads and changes the switches that decide which parts a shop's front shows. Both ways go
 * through layoutOf, which refuses when there is no shop row; reading turns the booleans into '1'
 * and '0', and writing takes booleans.
 */
import { eq } from 'drizzle-orm'
import type { ShopLayoutSettings } from '@contract/families/shoppingMall/owner'
import type { Db } from '../../db/connection'
import { shop } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { hasBlindBoxes } from '../marketing/settings'

/**
 * Serves as the list of columns to read and, through Name, as the names that setLayout accepts, so
 * a switch added here reaches both.
 */
const flags = {
  openDiscount: shop.openDiscount,
  openDistributionEntrance: shop.openDistributionEntrance,
  openCoupon: shop.openCoupon,
  openNewPeople: shop.openNewPeople,
  openBlindBox: shop.openBlindBox,
}
type Name = keyof typeof flags

const layoutOf = async (db: Db, userId: string) => {
  const [row] = await db.select(flags).from(shop).where(eq(shop.userId, userId))
  return found(row, '店铺不存在')
}

export async function shopLayout(db: Db, userId: string) {
  const entries = Object.entries(await layoutOf(db, userId)).map(([name, on]) => [
    name,
    on ? '1' : '0',
  ])
  return Object.fromEntries(entries) as ShopLayoutSettings
}

/** The raffle opens only once its boxes are filled. */
export async function setLayout(db: Db, userId: string, wish: Partial<Record<Name, boolean>>) {
  const { openBlindBox } = await layoutOf(db, userId)
  // Only turning the raffle on is checked. Turning it off, or sending true while it is on already,
  // passes without a look at the boxes.
  if (wish.openBlindBox && !openBlindBox && !(await hasBlindBoxes(db, userId)))
    refuse('请先设置首页抽奖的内容')
  await db.update(shop).set(wish).where(eq(shop.userId, userId))
}
