import { aliasedTable, and, getTableColumns, sql, type SQL } from 'drizzle-orm'
import type { AnyPgColumn } from 'drizzle-orm/pg-core'
import type { Db } from '../../db/connection'
import { bare, bareList, brought } from '../../db/columns'
import { containing, holds, idsOf, partsOf, wordsIn } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import {
  category,
  listing,
  product,
  productCategory,
  shopSize,
  sku,
  stockMoved,
} from '../../db/schema'
import { wordsOf } from '../../db/schema/words'
import { countUp, type Change } from '../figures'

/** Marked by their shop, since most shops have the same words. */
export const listingWords = (shopId: string, words: string[], size = '') =>
  [...words, ...(size ? [` ${size}`] : [])].map((word) => shopId.slice(-4) + word)

/** Listings of a shop that hold all parts of a search; without one, any. */
export function tells(shopId: string, search = '') {
  const parts = partsOf(search)
  if (!parts.length) return undefined
  const words = listingWords(shopId, parts.flatMap(wordsIn))
  return and(
    sql`${listing.words} @> ${sql.param(words)}::text[]`,
    holds(listing.text, sql.param(parts.map(containing))),
  )
}

const written = given('ids')

// A supplier who changes a product and a partner who begins to list it wait for each other. An "or" in
// place of the union would read all products there are.
const hold = preparedSql(sql`
  select ${product.id} from ${product} where ${product.id} in (
    select unnest(${written}::text[])
    union select ${product.sourceProductId} from ${product}
      where ${product.id} = any(${written}) and ${product.sourceProductId} <> '')
  order by ${product.id} for share`)

/** The written products, and the rows by which partners and spaces show them. */
const touched = sql`
  select ${product.id} from ${product} where ${product.id} = any(${written})
  union select ${product.id} from ${product}
    where ${product.sourceProductId} = any(${written}) and ${product.sourceProductId} <> ''
      and ${product.deletedTime} is null`

type Columns = typeof listing._.columns
const columns: Columns = getTableColumns(listing)
const allColumns = bareList(...Object.values(columns))

/** Listings before the change, and those that take their place. */
const old = aliasedTable(listing, 'old')
const fresh = aliasedTable(listing, 'fresh')

const held = sql`
  select ${listing}.* from ${listing} join touched on touched.id = ${listing.productId}
  order by ${listing.productId} for update of ${listing}`

/** The row of a list, and the product whose texts, prices and stock it shows. */
const row = aliasedTable(product, 'row')
const shown = aliasedTable(product, 'shown')

/** The names under which the shop has filed it, or the supplier. */
const categoryNames = sql`(select string_agg(distinct ${category.name}, ' ')
  from ${productCategory} join ${category} on ${category.id} = ${productCategory.categoryId}
  where ${productCategory.productId} in (${row.id}, ${shown.id}))`

/** Where each column of a listing comes from; its words follow from the others. */
const sources: Record<Exclude<keyof Columns, 'words'>, AnyPgColumn | SQL> = {
  productId: row.id,
  ownerId: sql`coalesce(nullif(${row.spaceId}, ''), ${row.ownerId})`,
  state: sql`case
    when ${shown.deletedTime} is null and (${shown.state} > '0' or ${shown.ownerId} = ${row.ownerId})
    then ${row.state} else '0' end`,
  time: sql`coalesce(case when ${row.state} = '2' then ${row.pinnedTime} end, ${row.createTime})`,
  createTime: row.createTime,
  ranking: row.ranking,
  sold: row.sold,
  shownId: shown.id,
  supplierId: shown.ownerId,
  priceType: shown.priceType,
  jurisdiction: shown.jurisdiction,
  people: shown.people,
  text: sql`concat_ws(' ', ${shown.name}, ${shown.code}, ${shown.content}, ${categoryNames})`,
  sizes: sql`array(select distinct ${sku.size} from ${sku} where ${sku.productId} = ${shown.id})`,
  pictures: sql`jsonb_array_length(${shown.images})`,
  films: sql`(${shown.video} <> '')::int`,
}
const sourceList = sql.join(
  Object.entries(sources).map(
    ([name, source]) => sql`${source} as ${bare(columns[name as keyof Columns])}`,
  ),
  sql`, `,
)
const wordless = sql`
  select ${sourceList} from touched join ${product} ${row} on ${row.id} = touched.id
    join ${product} ${shown} on ${shown.id} = coalesce(nullif(${row.sourceProductId}, ''), ${row.id})
  where ${row.deletedTime} is null and ${row.state} <> ''`

const withWords = sql`
  select *, array(select distinct right(${bare(listing.ownerId)}, 4) || word from (
    select unnest(${wordsOf(sql`${bare(listing.text)}`)}) as word
    union all select ' ' || unnest(${bare(listing.sizes)})
  ) word where word <> '') as ${bare(listing.words)}
  from wordless`

const removed = sql`
  delete from ${listing} using old where ${listing.productId} = ${old.productId}
    and ${old.productId} not in (select ${fresh.productId} from fresh)`

const replaced = sql`
  insert into ${listing} (${allColumns}) select ${allColumns} from fresh
  on conflict (${bare(listing.productId)}) do update set (${allColumns}) = row (${sql.join(
    Object.values(columns).map(brought),
    sql`, `,
  )})`

const placed = sql`
  update ${productCategory} set ${bare(productCategory.state)} = coalesce(${fresh.state}, '0'),
    ${bare(productCategory.time)} = ${fresh.time}
  from touched join ${product} on ${product.id} = touched.id
    left join fresh on ${fresh.productId} = touched.id and ${product.spaceId} = ''
  where ${productCategory.productId} = touched.id`

/** Listings as the counts of their shops need them; with -1 they are taken off. */
const counted = (one: typeof old | typeof fresh, times: '1' | '-1') => sql`
  select ${one.ownerId} as shop_id, ${one.createTime} as time, ${one.sizes} as sizes,
    ${one.state} > '0' as is_on, ${one.priceType} = '2' as is_offer, ${one.sold} as is_sold,
    ${one.pictures} as pictures, ${one.films} as films, ${sql.raw(times)} as times
  from ${one}`

const sized = sql`
  insert into ${shopSize} (${bareList(shopSize.shopId, shopSize.size, shopSize.products)})
  select shop_id, size, sum(times) from moved, unnest(sizes) size where is_on
  group by shop_id, size having sum(times) <> 0 order by shop_id, size
  on conflict (${bareList(shopSize.shopId, shopSize.size)})
  do update set ${bare(shopSize.products)} = ${shopSize.products} + ${brought(shopSize.products)}`

const figures = sql`
  select shop_id as "shopId", to_char(time at time zone 'Asia/Shanghai', 'YYYY-MM-DD') as day,
    sum(is_on::int * times)::int as products,
    sum(is_on::int * pictures * times)::int as pictures,
    sum(is_on::int * films * times)::int as films,
    sum((not is_on)::int * times)::int as "offShelf",
    sum((is_on and is_offer)::int * times)::int as offers,
    sum((not is_on and is_offer)::int * times)::int as "offersOff",
    sum(is_sold::int * times)::int as "soldProducts"
  from moved group by 1, 2`

const rewrite = preparedSql<Change>(sql`
  with touched as materialized (${touched}),
    old as materialized (${held}),
    wordless as materialized (${wordless}),
    fresh as materialized (${withWords}),
    unsummed as (insert into ${stockMoved} (${bare(stockMoved.productId)}) select id from touched),
    removed as (${removed}),
    replaced as (${replaced}),
    placed as (${placed}),
    moved as materialized (${counted(fresh, '1')} union all ${counted(old, '-1')}),
    sized as (${sized}),
    figures as (${figures})
  select * from figures
  where (products, pictures, films, "offShelf", offers, "offersOff", "soldProducts")
    <> (0, 0, 0, 0, 0, 0, 0)`)

/**
 * Brings the lists in step with products that were written: theirs, those of partners who show them,
 * and what is counted of both. Whoever writes a product ends with this, or files it elsewhere.
 */
export async function refreshListings(db: Db, products: { id: string }[]) {
  if (!products.length) return
  const ids = idsOf(products)
  await hold(db, { ids })
  await countUp(db, await rewrite(db, { ids }))
}

/** The same for as many as there are. */
export async function refreshMany(db: Db, ids: string[]) {
  for (let at = 0; at < ids.length; at += 500)
    await refreshListings(
      db,
      ids.slice(at, at + 500).map((id) => ({ id })),
    )
}
