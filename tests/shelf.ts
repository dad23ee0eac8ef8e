import { eq, inArray, type SQL } from 'drizzle-orm'
import type { Db } from '@server/db/connection'
import { pieces, sku, skuPieces } from '@server/db/schema'

/** Only so many are left of these sizes, whoever had the others. */
export const leaveStock = (db: Db, sizes: SQL | undefined, stock: number) =>
  db
    .update(pieces)
    .set({ stock })
    .where(
      inArray(
        pieces.id,
        db
          .select({ id: skuPieces.piecesId })
          .from(skuPieces)
          .innerJoin(sku, eq(sku.id, skuPieces.skuId))
          .where(sizes),
      ),
    )
