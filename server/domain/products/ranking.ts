import { and, eq, inArray, sql } from 'drizzle-orm'
import type { Caller } from '../../context'
import { bare } from '../../db/columns'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, preparedSql } from '../../db/prepared'
import { listing, product } from '../../db/schema'
import { takeTurns } from '../../db/transaction'
import { byRanking } from './list'
import { tells } from './listings'
import { isInLists, productRows } from './products'

/** The products on a shop's shelf by popularity, all of them or what a search finds. */
function ranked(db: Db, shopId: string, text = '') {
  return db
    .select({ id: listing.productId, place: listing.ranking })
    .from(listing)
    .where(and(eq(listing.ownerId, shopId), isInLists(listing), tells(shopId, text)))
    .orderBy(...byRanking)
}

/** How many cards a screen shows at first. */
const firstCards = 10

/** The whole order by ids, and the cards of its first ones. */
export async function ownRanking(db: Db, caller: Caller, text: string) {
  const one = ranked(db, caller.shopId, text).as('one')
  // As one text: thousands of rows take longer to arrive than to be found.
  const [found] = await db.select({ ids: sql<string | null>`string_agg(${one.id}, ',')` }).from(one)
  const order = found?.ids?.split(',') ?? []
  return { order, list: await productRows(db, caller, order.slice(0, firstCards)) }
}

/** The cards of own products, in the order of their ids. */
export async function ownCards(db: Db, caller: Caller, ids: string[]) {
  const rows = await db
    .select({ id: listing.productId })
    .from(listing)
    .where(and(eq(listing.ownerId, caller.shopId), inArray(listing.productId, ids)))
  const known = new Set(idsOf(rows))
  return productRows(
    db,
    caller,
    ids.filter((id) => known.has(id)),
  )
}

const write = preparedSql(sql`
  with wanted as (
    select id, (place - 1)::int as place
    from unnest(${given('ids')}::text[]) with ordinality as one (id, place)
  ), placed as (
    update ${product} set ${bare(product.ranking)} = wanted.place from wanted
    where ${product.id} = wanted.id and ${product.ranking} is distinct from wanted.place
  )
  update ${listing} set ${bare(listing.ranking)} = wanted.place from wanted
  where ${listing.productId} = wanted.id and ${listing.ranking} is distinct from wanted.place`)

/**
 * Seats products anew among the places that they hold together; all others stay where they are. Those
 * behind the last of them need no number: they follow in the usual order.
 */
export async function rank(db: Db, shopId: string, ids: string[]) {
  await takeTurns(db, `ranking ${shopId}`)
  const before = await ranked(db, shopId)
  const known = new Set(idsOf(before))
  const sent = [...new Set(ids)].filter((id) => known.has(id))
  const moving = new Set(sent)
  const last = before.findLastIndex(({ id, place }) => moving.has(id) || place !== null)
  const order = before.slice(0, last + 1).map(({ id }) => (moving.has(id) ? sent.shift()! : id))
  await write(db, { ids: order })
}
