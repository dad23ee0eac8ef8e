import { and, eq, gt } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { shopSize } from '../../db/schema'
import { sellerOf } from './products'

/** The sizes in which a shop's products come, in the order of size charts. */
export async function sizesOf(db: Db, shopId: string) {
  const rows = await db
    .select({ size: shopSize.size })
    .from(shopSize)
    .where(and(eq(shopSize.shopId, sellerOf(shopId)), gt(shopSize.products, 0)))
  return rows.map((row) => row.size).toSorted(bySize)
}

const letterSizes = ['XXS', 'XS', 'S', 'M', 'L', 'XL', 'XXL', '2XL', '3XL', '4XL', '5XL']

/** S before M before L, 36 before 110, names last. */
export function bySize(a: string, b: string) {
  const place = (size: string) =>
    letterSizes.indexOf(size.toUpperCase()) + 1 || letterSizes.length + 1
  return place(a) - place(b) || a.localeCompare(b, 'zh', { numeric: true })
}
