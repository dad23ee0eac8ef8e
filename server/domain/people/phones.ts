import { eq, sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { account, orderParcel, shop, shopOrder } from '../../db/schema'

/**
 * The contact phone of the account of the same row. Whoever registers has none: then it is the one on
 * a parcel that the shop has sent there, or "".
 */
export const contactPhone = (shopId: string) => sql<string>`coalesce(
  nullif(${account.telephone}, ''), ${onParcel('receivingPhone', shopId)}, '')`

/** What stands on the last parcel that a shop has sent to the account of the same row. */
export const onParcel = (what: 'receivingName' | 'receivingPhone', shopId: string) => sql<string>`(
  select ${shopOrder[what]} from ${shopOrder}
  join ${orderParcel} on ${orderParcel.orderId} = ${shopOrder.id}
  where ${shopOrder.buyerId} = ${account.id} and ${orderParcel.supplierId} = ${shopId}
    and ${orderParcel.deliveryTime} is not null and ${shopOrder[what]} <> ''
  order by ${shopOrder.createTime} desc limit 1)`

export async function seesPhones(db: Db, shopId: string) {
  const [settings] = await db
    .select({ allowed: shop.showVisitorPhone })
    .from(shop)
    .where(eq(shop.userId, shopId))
  return settings?.allowed ?? false
}

/** Leaves the first three characters and those from the eighth on; masking it twice changes nothing. */
const masked = (phone: string) => phone && `${phone.slice(0, 3)}xxxx${phone.slice(7)}`

/** Answers how a shop may read the phones of its visitors. */
export async function phonesOf(db: Db, shopId: string) {
  const whole = await seesPhones(db, shopId)
  return (phone: string) => (whole ? phone : masked(phone))
}
