import { and, eq, inArray, sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { sku } from '../../db/schema'
import { isOnShelf, listed, sellerOf } from './products'

/** The sizes in which a shop's goods come, in the order of size charts. */
export async function sizesOf(db: Db, shopId: string) {
  const shown = db
    .select({ id: sql<string>`coalesce(nullif(${listed.sourceProductId}, ''), ${listed.id})` })
    .from(listed)
    .where(and(eq(listed.ownerId, sellerOf(shopId)), isOnShelf(listed)))
  const rows = await db
    .selectDistinct({ size: sku.size })
    .from(sku)
    .where(inArray(sku.productId, shown))
  return rows.map((row) => row.size).toSorted(bySize)
}

const letterSizes = ['XXS', 'XS', 'S', 'M', 'L', 'XL', 'XXL', '2XL', '3XL', '4XL', '5XL']

/** S before M before L, 36 before 110, names last. */
function bySize(a: string, b: string) {
  const place = (size: string) =>
    letterSizes.indexOf(size.toUpperCase()) + 1 || letterSizes.length + 1
  return place(a) - place(b) || a.localeCompare(b, 'zh', { numeric: true })
}
