import { eq } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { shop } from '../../db/schema'

export async function seesPhones(db: Db, shopId: string) {
  const [own] = await db
    .select({ allowed: shop.showVisitorPhone })
    .from(shop)
    .where(eq(shop.userId, shopId))
  return own?.allowed ?? false
}

/** The first three and from the eighth character on. Whoever masks it again changes nothing. */
const masked = (phone: string) => phone && `${phone.slice(0, 3)}xxxx${phone.slice(7)}`

/** How a shop may read the phones of those who come to it. */
export async function phonesOf(db: Db, shopId: string) {
  const whole = await seesPhones(db, shopId)
  return (phone: string) => (whole ? phone : masked(phone))
}
