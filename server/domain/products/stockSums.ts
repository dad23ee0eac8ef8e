import { sql } from 'drizzle-orm'
import type { Db } from '../../db/connection'
import { preparedSql } from '../../db/prepared'
import { listing, sku, stockMoved, stockSum } from '../../db/schema'
import { takeTurns, transaction } from '../../db/transaction'

const atOnce = 5000

const sum = preparedSql<{ num: number }>(sql`
  with moved as materialized (
    delete from ${stockMoved}
    where ctid = any(array(select ctid from ${stockMoved} limit ${sql.raw(String(atOnce))}))
    returning product_id as id
  ), touched as materialized (
    select product_id, owner_id, shown_id from ${listing} where product_id in (select id from moved)
    union select product_id, owner_id, shown_id from ${listing} where shown_id in (select id from moved)
  ), gone as (
    delete from ${stockSum}
    where product_id in (select id from moved except select product_id from touched)
  ), written as (
    insert into ${stockSum} (product_id, owner_id, stock)
    select product_id, owner_id, coalesce((
      select sum(${sku.stock}) from ${sku} where ${sku.productId} = shown_id), 0)
    from touched
    on conflict (product_id) do update set owner_id = excluded.owner_id, stock = excluded.stock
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

/** What was listed before there were sums. */
export const noteOldStock = (db: Db) =>
  db.execute(sql`insert into ${stockMoved} (product_id) select product_id from ${listing}
    where not exists (select from ${stockSum}) and not exists (select from ${stockMoved})`)
