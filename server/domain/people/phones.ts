import { eq, sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { account, recipient, shop, type shopOrder } from '../../db/schema'

/**
 * The contact phone of the account of the same row. Whoever registers has none: then it is the one on
 * a parcel that the shop has sent there, or "".
 */
export const contactPhone = (shopId: string) => sql<string>`coalesce(
  nullif(${account.telephone}, ''), ${onParcel('phone', shopId)}, '')`

/** What stands on the last parcel that a shop has sent to the account of the same row. */
export const onParcel = (what: 'name' | 'phone', shopId: string) => sql<string>`(
  select nullif(${recipient[what]}, '') from ${recipient}
  where ${recipient.shopId} = ${shopId} and ${recipient.buyerId} = ${account.id})`

/** Notes whom each of the shops has sent a parcel to; what doesn't stand on it stays as it was. */
export async function noteRecipient(
  db: Db,
  shopIds: string[],
  order: Pick<typeof shopOrder.$inferSelect, 'buyerId' | 'receivingName' | 'receivingPhone'>,
) {
  const { buyerId, receivingName: name, receivingPhone: phone } = order
  if (!buyerId) return
  const written = { ...(name && { name }), ...(phone && { phone }) }
  if (!Object.keys(written).length) return
  await db
    .insert(recipient)
    .values(shopIds.map((shopId) => ({ shopId, buyerId, name, phone })))
    .onConflictDoUpdate({ target: [recipient.shopId, recipient.buyerId], set: written })
}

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
