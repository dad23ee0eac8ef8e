import { sql, type SQL } from 'drizzle-orm'
import type { Db } from '../../../db/connection'
import { given, preparedSql } from '../../../db/prepared'
import { orderItem, orderParcel, shopOrder } from '../../../db/schema'
import { wordsOf } from '../../../db/schema/words'

/** Each side finds an order by the other's name; by the own one it would find them all. */
const rewrite = (which: SQL) => sql`
  with known as materialized (
    select id, seller_id, seller_name, buyer_id, buyer_name,
      concat_ws(e'\\n', remark, receiving_name, receiving_phone, (
        select string_agg(distinct concat_ws(e'\\n', name, code), e'\\n')
        from ${orderItem} where order_id = ${shopOrder.id})) as text
    from ${shopOrder} where side = 'album' and ${which})
  update ${orderParcel} set text = concat_ws(e'\\n', seller_name, buyer_name, known.text),
    words = array(
      select distinct right(reader, 4) || word
      from (values (seller_id, concat_ws(e'\\n', buyer_name, known.text)),
        (buyer_id, concat_ws(e'\\n', seller_name, known.text))) side (reader, read),
        unnest(${wordsOf(sql`read`)}) word
      where reader <> '' and word <> '')
  from known where order_id = known.id returning order_id`

const rewriteOne = preparedSql(rewrite(sql`id = ${given('orderId')}`))
const rewriteOld = preparedSql(
  rewrite(
    sql`id in (select order_id from ${orderParcel} where side = 'album' and text = '' limit 2000)`,
  ),
)

/** Whoever writes what an order of posts is found by ends with this. */
export const noteWords = (db: Db, orderId: string) => rewriteOne(db, { orderId })

/** Orders of a version that didn't search them. */
export async function noteOldWords(db: Db) {
  while ((await rewriteOld(db, {})).length);
}
