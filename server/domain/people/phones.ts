import { eq } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { shop } from '../../db/schema'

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
