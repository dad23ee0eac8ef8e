/*
 * Lists a user's entries of one kind, a page at a time, and reads a single one in detail. Both
 * ways end in the same conversion, which turns the sign of some agency fee entries and writes
 * cents as text. Both queries match the owner, so the id of somebody else's entry finds nothing.
 */
import { and, desc, eq, inArray, sql, type SQL } from 'drizzle-orm'
import type { GoodsPaymentDetail, GoodsPaymentRecord } from '@contract/families/shoppingMall/wallet'
import { yuanFixed } from '@contract/rules/money'
import type { AheadKind } from '@contract/rules/wallet'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, type Days, type PageWish } from '../../db/lists'
import { account, entry } from '../../db/schema'
import { found } from '../../refusal'

type Entry = typeof entry.$inferSelect

/** A part of the agency fee that leaves it comes back to the partner. */
const amountOf = ({ kind, category, cents }: Entry) =>
  kind === 'agencyFee' && category === 103 ? -cents : cents

function record(row: Entry): GoodsPaymentRecord {
  const cents = amountOf(row)
  const priceStr = `${cents > 0 ? '+' : ''}${yuanFixed(cents)}`
  return { id: row.id, title: row.title, time: timeText(row.time), priceStr }
}

interface Wish extends PageWish, Days {
  /** Of the agency fee only the parts that came back are listed. */
  kind: AheadKind
}

export async function goodsRecords(
  db: Db,
  userId: string,
  { kind, limit = 10, offset = 1, ...days }: Wish,
) {
  // `offset` counts pages from 1. A page may come from one direction alone, so each is read up to
  // the page's end: for page 2 of 10, up to 20 rows of each are merged, and those at 10 to 19 are
  // kept.
  const upTo = limit * offset
  const latest = (direction: SQL) =>
    db
      .select()
      .from(entry)
      .where(
        and(
          eq(entry.owner, userId),
          eq(entry.kind, kind),
          madeBetween(entry.time, days),
          direction,
        ),
      )
      .orderBy(desc(entry.time), desc(entry.id))
      .limit(upTo)
  // Each direction has its own index.
  const went = await latest(sql`${entry.cents} < 0`)
  const came = kind === 'goodsMoney' ? await latest(sql`${entry.cents} > 0`) : []
  // Entries of one transfer share their time, so the id decides between them, as in the queries.
  // Ids are subtracted as BigInt, for a Number could lose their last digits.
  return [...came, ...went]
    .toSorted((a, b) => +b.time - +a.time || Number(BigInt(b.id) - BigInt(a.id)))
    .slice(upTo - limit, upTo)
    .map(record)
}

export async function goodsRecordOf(
  db: Db,
  userId: string,
  id: string,
): Promise<GoodsPaymentDetail> {
  const [row] = await db
    .select({ entry, shopName: account.name })
    .from(entry)
    .leftJoin(account, eq(account.id, entry.at))
    .where(
      and(
        eq(entry.id, id),
        eq(entry.owner, userId),
        inArray(entry.kind, ['goodsMoney', 'agencyFee']),
      ),
    )
  // An unknown id, another owner and a kind that isn't listed here all end in the same refusal.
  const { entry: movement, shopName } = found(row, '记录不存在')
  const { category, ofId: orderId, remark } = movement
  return { ...record(movement), shopName: shopName ?? '', category, orderId, remark }
}
