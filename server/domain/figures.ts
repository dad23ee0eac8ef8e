import { and, between, eq, ne, sql, type SQL, type SQLChunk } from 'drizzle-orm'
import { toSnakeCase } from 'drizzle-orm/casing'
import type { Account } from '@contract/rules/account'
import { ago, day, dayText, now, startOf } from '../clock'
import { bare } from '../db/columns'
import type { Db } from '../db/connection'
import { given, preparedSql } from '../db/prepared'
import { shopDay } from '../db/schema'

/** The columns of `shopDay`, which counts for each shop by day and in all. */
const kinds = [
  'income',
  'albumIncome',
  'distributionIncome',
  'turnover',
  'soldPieces',
  'distributedPieces',
  'staffEarnings',
  'products',
  'pictures',
  'films',
  'offShelf',
  'offers',
  'offersOff',
  'soldProducts',
  'fans',
  'buyingFans',
  'mallVisits',
  'mallVisitors',
  'albumVisits',
  'albumVisitors',
  'endedSales',
  'endedDistributions',
  'endedPurchases',
  'albumOrders',
  'albumPieces',
  'customers',
] as const
export type Figures = Record<(typeof kinds)[number], number>

/** What came to somebody by own sales, and by those for a company, also one that they have left. */
export const incomeOf = ({ income, staffEarnings }: Figures) => income + staffEarnings

const columns = kinds.map((kind) => bare(shopDay[kind]))
const list = (each: (column: (typeof columns)[0]) => SQLChunk) =>
  sql.join(columns.map(each), sql`, `)
const [shopColumn, dayColumn] = [bare(shopDay.shopId), bare(shopDay.day)]

// A row that somebody else is writing to is passed over for the next one, or a new one.
const addUp = preparedSql(sql`
  with change as (
    select * from json_populate_recordset(null::${shopDay}, ${given('changes')}::json)
  ), wanted as (
    select ${shopColumn} as shop, bucket.day,
      ${list((column) => sql`coalesce(sum(${column}), 0)::bigint as ${column}`)}
    from change cross join lateral (values (change.${dayColumn}), ('')) bucket (day)
    group by shop, bucket.day
  ), free as materialized (
    select wanted.*, held.id from wanted left join lateral (
      select ${shopDay.id} as id from ${shopDay}
      where ${shopDay.shopId} = wanted.shop and ${shopDay.day} = wanted.day
      limit 1 for update skip locked
    ) held on true
  ), counted as (
    update ${shopDay} set ${list((column) => sql`${column} = ${shopDay}.${column} + free.${column}`)}
    from free where ${shopDay.id} = free.id
  )
  insert into ${shopDay} (${shopColumn}, ${dayColumn}, ${sql.join(columns, sql`, `)})
  select shop, day, ${sql.join(columns, sql`, `)} from free where id is null`)

/** Under this name stands all that a company's staff have sold, also those who left since. */
export const staffOf = (companyId: string) => `${companyId} staff`

/** What one of them has sold there: who goes to another company begins at nothing. */
export const soldBy = (companyId: string, staffId: string) => `${staffOf(companyId)} ${staffId}`

/** Where customers and visitors of somebody stand: those of staff are the company's, with their name. */
export const bookOf = ({ kind, userId, shopId }: Pick<Account, 'kind' | 'userId' | 'shopId'>) =>
  kind === 'staff' ? soldBy(shopId, userId) : userId

export interface Change extends Partial<Figures> {
  shopId: string
  /** "2027-01-31"; today where it is missing. */
  day?: string
}

/**
 * Adds to the figures of shops and staff, with the event that changes them. Income counts on the day
 * of its payment, and what is given back later is taken off that day. Nobody who counts waits.
 */
export async function countUp(db: Db, changes: Change[]) {
  if (!changes.length) return
  const today = dayText(now())
  const rows = changes.map((change) =>
    Object.entries({ day: today, ...change }).map(([name, value]) => [toSnakeCase(name), value]),
  )
  await addUp(db, { changes: JSON.stringify(rows.map((row) => Object.fromEntries(row))) })
}

const sumsBy = (shop: SQL) =>
  preparedSql<Figures & { shopId: string; since: string }>(sql`
  select ${shop} as "shopId", since,
    ${sql.join(
      kinds.map((kind, at) => sql`sum(${columns[at]})::bigint as ${sql.identifier(kind)}`),
      sql`, `,
    )}
  from ${shopDay} join unnest(${given('days')}::text[]) since
    on case when since = '' then ${shopDay.day} = '' else ${shopDay.day} >= since end
  where ${shopDay.shopId} = any(${given('shopIds')})
    and (${shopDay.day} = '' or ${shopDay.day} >= ${given('first')})
  group by 1, since`)
const sumsOfEach = sumsBy(sql`${shopDay.shopId}`)
const sumsTogether = sumsBy(sql`''::text`)

/** The days of a period on which one of these was counted, the last one first, and their sums. */
export async function figuresByDay<Kind extends keyof Figures>(
  db: Db,
  shopId: string,
  wanted: Kind[],
  { from, to, limit, offset }: { from: string; to: string; limit: number; offset: number },
) {
  const sumOf = (kind: Kind) => sql`coalesce(sum(${shopDay[kind]}), 0)::float8`
  const all = sql.join(
    wanted.map((kind) => sql`${sumOf(kind)} as ${sql.identifier(kind)}`),
    sql`, `,
  )
  const there = and(eq(shopDay.shopId, shopId), ne(shopDay.day, ''), between(shopDay.day, from, to))
  const any = sql.join(
    wanted.map((kind) => sql`${sumOf(kind)} <> 0`),
    sql` or `,
  )
  const days = await db.execute(sql`select ${shopDay.day}, ${all} from ${shopDay} where ${there}
    group by ${shopDay.day} having ${any} order by ${shopDay.day} desc limit ${limit} offset ${(offset - 1) * limit}`)
  const sums = await db.execute(sql`select ${all} from ${shopDay} where ${there}`)
  return {
    days: rowsOf<{ day: string } & Record<Kind, number>>(days),
    all: rowsOf<Record<Kind, number>>(sums)[0]!,
  }
}
const rowsOf = <Row>(reply: unknown) => (reply as { rows: Row[] }).rows

const none = Object.fromEntries(kinds.map((kind) => [kind, 0])) as Figures

/**
 * The figures of shops since some days, each under a name of the asker's own; "" stands for all
 * days there were.
 */
export async function figuresSince<Name extends string>(
  db: Db,
  shopIds: string[],
  days: Record<Name, string>,
  read = sumsOfEach,
) {
  const since = [...new Set(Object.values<string>(days))]
  const earliest = since.filter(Boolean).toSorted()[0] ?? '9'
  const rows = await read(db, { shopIds, days: since, first: earliest })
  const found = new Map(rows.map((row) => [`${row.shopId} ${row.since}`, row as Figures]))
  return (shopId: string) =>
    Object.fromEntries(
      Object.entries<string>(days).map(([name, first]) => [
        name,
        found.get(`${shopId} ${first}`) ?? none,
      ]),
    ) as Record<Name, Figures>
}

export const figuresTogether = async <Name extends string>(
  db: Db,
  shopIds: string[],
  days: Record<Name, string>,
) => (await figuresSince(db, shopIds, days, sumsTogether))('')

/** The days on which the periods began that screens show side by side. */
export const periods = () => ({
  day: dayText(startOf('day')),
  week: dayText(startOf('week')),
  mon: dayText(startOf('month')),
  all: '',
})

/** The day that was some days ago in China. */
export const daysAgo = (days: number) => dayText(ago(days * day))
