/*
 * Writes onto the parcels of album orders the text and the words by which they are searched. One
 * statement gathers the names, remark, receiver and goods of an order and updates its parcel;
 * `noteWords` runs it for a single order. It reads what is stored, so it has to run after the
 * change it follows.
 */
import { sql, type SQL } from 'drizzle-orm'
import { bare } from '../../../db/columns'
import type { Db } from '../../../db/connection'
import { given, preparedSql } from '../../../db/prepared'
import { orderItem, orderParcel, shopOrder } from '../../../db/schema'
import { wordsOf } from '../../../db/schema/words'

/**
 * `distinct` adds a product's name and code once, however many of its sizes were ordered. The
 * doubled backslash leaves `\n` for Postgres to read as a line break.
 */
const goods = sql`(
  select string_agg(distinct concat_ws(e'\\n', ${orderItem.name}, ${orderItem.code}), e'\\n')
  from ${orderItem} where ${orderItem.orderId} = ${shopOrder.id})`

/** Each side finds an order by the other's name: by their own they would find them all. */
const rewrite = (which: SQL) => sql`
  with known as materialized (
    select ${shopOrder.id} as id, ${shopOrder.sellerId} as seller, ${shopOrder.sellerName} as seller_name,
      ${shopOrder.buyerId} as buyer, ${shopOrder.buyerName} as buyer_name, concat_ws(e'\\n',
        ${shopOrder.remark}, ${shopOrder.receivingName}, ${shopOrder.receivingPhone}, ${goods}) as text
    from ${shopOrder} where ${shopOrder.side} = 'album' and ${which})
  update ${orderParcel}
  set ${bare(orderParcel.text)} = concat_ws(e'\\n', seller_name, buyer_name, known.text),
    ${bare(orderParcel.words)} = array(
      select distinct right(reader, 4) || word
      from (values (seller, concat_ws(e'\\n', buyer_name, known.text)),
        (buyer, concat_ws(e'\\n', seller_name, known.text))) side (reader, read),
        unnest(${wordsOf(sql`read`)}) word
      where reader <> '' and word <> '')
  from known where ${orderParcel.orderId} = known.id returning ${orderParcel.orderId}`

/**
 * Both sides share one array of words, each word preceded by the last four characters of its
 * reader's id: for an id ending in 7f3a, the word 'red' is kept as '7f3ared'. A customer without
 * an account has an empty id and gets no words.
 */
const rewriteOne = preparedSql(rewrite(sql`${shopOrder.id} = ${given('orderId')}`))

/** A change of names, goods or the receiver of an order ends with this. */
export const noteWords = (db: Db, orderId: string) => rewriteOne(db, { orderId })
