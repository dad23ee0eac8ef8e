import { getTableColumns, sql } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { Db } from '../../db/connection'
import { given, preparedSql } from '../../db/prepared'
import { listing, product, productCategory, shopSize, sku, stockMoved } from '../../db/schema'
import { wordsOf } from '../../db/schema/words'
import { countUp, type Change } from '../figures'

/** Marked by their shop, since most shops have the same words. */
export const listingWords = (shopId: string, words: string[], size = '') =>
  [...words, ...(size ? [` ${size}`] : [])].map((word) => shopId.slice(-4) + word)

const ids = given('ids')
const columns = Object.keys(getTableColumns(listing)).map(toSnakeCase)
const list = (prefix = '') => sql.raw(columns.map((name) => prefix + name).join(', '))

// A supplier who changes a product and a partner who begins to list it wait for each other. An "or" in
// place of the union would read all products there are.
const hold = preparedSql(sql`
  select id from ${product} where id in (
    select unnest(${ids}::text[])
    union select source_product_id from ${product} where id = any(${ids}) and source_product_id <> '')
  order by id for share`)

const rewrite = preparedSql<Change>(sql`
  with touched as materialized (
    select id from ${product} where id = any(${ids})
    union select id from ${product}
      where source_product_id = any(${ids}) and source_product_id <> '' and deleted_time is null
  ), old as materialized (
    select ${listing}.* from ${listing} join touched on id = product_id
    order by product_id for update of ${listing}
  ), known as materialized (
    select own.id as product_id, coalesce(nullif(own.space_id, ''), own.owner_id) as owner_id,
      case when shown.deleted_time is null and (shown.state > '0' or shown.owner_id = own.owner_id)
        then own.state else '0' end as state,
      coalesce(own.pinned_time, own.create_time) as time, own.create_time, own.ranking, own.sold,
      shown.id as shown_id, shown.owner_id as supplier_id,
      shown.price_type, shown.jurisdiction, shown.people,
      concat_ws(' ', shown.name, shown.code, shown.content) as text,
      array(select distinct size from ${sku} where ${sku.productId} = shown.id) as sizes,
      jsonb_array_length(shown.images) as pictures, (shown.video <> '')::int as films
    from touched join ${product} own on own.id = touched.id
      join ${product} shown on shown.id = coalesce(nullif(own.source_product_id, ''), own.id)
    where own.deleted_time is null and own.state <> ''
  ), fresh as materialized (
    select *, array(select distinct right(owner_id, 4) || word from (
      select unnest(${wordsOf(sql`text`)}) as word union all select ' ' || unnest(sizes)
    ) word where word <> '') as words
    from known
  ), unsummed as (
    insert into ${stockMoved} (product_id) select id from touched
  ), gone as (
    delete from ${listing} using old
    where ${listing.productId} = old.product_id and old.product_id not in (select product_id from fresh)
  ), written as (
    insert into ${listing} (${list()}) select ${list()} from fresh
    on conflict (product_id) do update set (${list()}) = row (${list('excluded.')})
  ), placed as (
    update ${productCategory} set state = coalesce(fresh.state, '0'), time = fresh.time
    from touched left join fresh on fresh.product_id = touched.id
    where ${productCategory.productId} = touched.id
  ), moved as materialized (
    select owner_id, create_time, sizes, state > '0' as is_on, price_type = '2' as offer, sold,
      pictures, films, 1 as times
    from fresh
    union all select owner_id, create_time, sizes, state > '0', price_type = '2', sold,
      pictures, films, -1
    from old
  ), sized as (
    insert into ${shopSize} (shop_id, size, products)
    select owner_id, size, sum(times) from moved, unnest(sizes) size where is_on
    group by owner_id, size having sum(times) <> 0 order by owner_id, size
    on conflict (shop_id, size) do update set products = ${shopSize.products} + excluded.products
  ), counted as (
    select owner_id as "shopId",
      to_char(create_time at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day,
      sum(is_on::int * times)::int as products,
      sum(is_on::int * pictures * times)::int as pictures,
      sum(is_on::int * films * times)::int as films,
      sum((not is_on)::int * times)::int as "offShelf",
      sum((is_on and offer)::int * times)::int as offers,
      sum((not is_on and offer)::int * times)::int as "offersOff",
      sum(sold::int * times)::int as "soldProducts"
    from moved group by 1, 2
  )
  select * from counted
  where (products, pictures, films, "offShelf", offers, "offersOff", "soldProducts")
    <> (0, 0, 0, 0, 0, 0, 0)`)

/**
 * Brings the lists in step with products that were written: theirs, those of partners who show them,
 * and what is counted of both. Whoever writes a product ends with this.
 */
export async function refreshListings(db: Db, products: { id: string }[]) {
  if (!products.length) return
  const ids = products.map(({ id }) => id)
  await hold(db, { ids })
  await countUp(db, await rewrite(db, { ids }))
}
