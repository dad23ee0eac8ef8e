import { sql } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import { bare, bareList, brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { preparedSql } from '../../db/prepared'
import { listing, sku, stockMoved, stockSum } from '../../db/schema'
import { takeTurns, transaction } from '../../db/transaction'

const atOnce = 5000

const listingsWhere = (column: AnyPgColumn) => sql`
  select ${listing.productId} as product_id, ${listing.ownerId} as owner_id,
    ${listing.shownId} as shown_id
  from ${listing} where ${column} in (select id from moved)`

const sum = preparedSql<{ num: number }>(sql`
  with moved as materialized (
    delete from ${stockMoved}
    where ctid = any(array(select ctid from ${stockMoved} limit ${sql.raw(String(atOnce))}))
    returning ${stockMoved.productId} as id
  ), touched as materialized (
    ${listingsWhere(listing.productId)} union ${listingsWhere(listing.shownId)}
  ), gone as (
    delete from ${stockSum}
    where ${stockSum.productId} in (select id from moved except select product_id from touched)
  ), written as (
    insert into ${stockSum} (${bareList(stockSum.productId, stockSum.ownerId, stockSum.stock)})
    select product_id, owner_id, coalesce((
      select sum(${sku.stock}) from ${sku} where ${sku.productId} = shown_id), 0)
    from touched
    on conflict (${bare(stockSum.productId)}) do update
    set ${bare(stockSum.ownerId)} = ${brought(stockSum.ownerId)},
      ${bare(stockSum.stock)} = ${brought(stockSum.stock)}
  )
  select count(*)::int as num from moved`)

/**
 * Brings the sums in step with the stock. An order only notes what it moved, so that nobody who buys
 * waits for somebody else; whoever asks for a list in this order, or else the next minute, adds it up.
 */
export async function sumStock(database: Db) {
  for (let left = true; left;)
    left = await transaction(database, async (db) => {
      const noted = await db.select().from(stockMoved).limit(1)
      if (!noted.length) return false
      await takeTurns(db, 'stock sums')
      return (await sum(db, {}))[0]!.num === atOnce
    })
}
