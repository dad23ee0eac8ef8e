import { and, eq, inArray, or, sql, sum } from 'drizzle-orm'
import { allocate } from '@contract/rules/orderMoney'
import { isStanding, standingShares } from '@contract/rules/payment'
import { yuan } from '@contract/rules/money'
import { replyCodes } from '@contract/reply'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { idsOf } from '../../db/lists'
import { given, insertRows, into, prepared } from '../../db/prepared'
import { share, type ShareSource } from '../../db/schema'
import { newId } from '../../ids'
import { Refusal } from '../../refusal'
import { countUp, soldBy, staffOf, type Change } from '../figures'
import { canReturnTo } from './ahead'
import { owe, type Debt } from './debts'
import { lockBalances, transfer, type Leg } from './ledger'
import { refundPayment } from './payments'

export type Share = typeof share.$inferSelect

/** A way by which a payment comes, and how much of it. */
export interface Source {
  source: ShareSource
  /** The provider's payment, or the shop that was paid ahead. */
  sourceId?: string
  cents: number
}

/**
 * Something that is paid for, and those who share its price. The first ones are served first, out of money
 * that comes in now: the supplier gets what is left, and has had some of it before.
 */
export interface Line
  extends
    Pick<Share, 'supplierId'>,
    Partial<Pick<Share, 'parcelId' | 'itemId' | 'staffId' | 'side' | 'distributorId'>>,
    Partial<Pick<Share, 'pieces' | 'staffEarnings'>> {
  parts: { userId: string; role: Share['role']; cents: number }[]
}

export const totalOf = (parts: { cents: number }[]) =>
  parts.reduce((total, { cents }) => total + cents, 0)

/** The supplier had this before: no money comes in with the sale. */
export const hadBefore = ({ source }: Pick<Share, 'source'>) =>
  source === 'parties' || isAhead(source)

const isAhead = (source: ShareSource) =>
  source === 'goodsMoney' || source === 'storedValue' || source === 'bonus'

/** Divides each line by the ways in which all is paid, so that any line can go back alone. */
function divide(sources: Source[], lines: Line[]) {
  let open = lines.map(({ parts }) => totalOf(parts))
  const rows: (Omit<Line, 'parts'> & Line['parts'][number] & Source)[] = []
  const served = lines.map(({ parts }) => parts.map((part) => ({ ...part })))
  const newFirst = sources.toSorted((a, b) => Number(hadBefore(a)) - Number(hadBefore(b)))
  for (const { cents, ...source } of newFirst) {
    const divided = allocate(cents, open)
    open = open.map((left, n) => left - divided[n]!)
    lines.forEach(({ parts: _, ...line }, n) => {
      let left = divided[n]!
      for (const part of served[n]!) {
        const taken = Math.min(left, part.cents)
        part.cents -= taken
        left -= taken
        if (taken) rows.push({ ...line, ...part, ...source, cents: taken })
      }
    })
  }
  // Goods that a coupon paid for in full were sold all the same.
  const [source] = newFirst
  for (const { parts, ...line } of lines) {
    const part = parts.find(({ role }) => role === 'supplier')
    if (source && part && line.pieces && !totalOf(parts))
      rows.push({ ...line, ...part, ...source, cents: 0 })
  }
  return rows
}

/**
 * Books a payment for something: where the money came from, and who gets how much of it once the
 * buyer has what was paid for. The caller holds the lock on that record.
 */
export async function payIn(
  db: Db,
  { ofId, payerId, title = '购买商品' }: { ofId: string; payerId: string; title?: string },
  sources: Source[],
  lines: Line[],
) {
  const paid = totalOf(sources)
  if (paid !== totalOf(lines.flatMap(({ parts }) => parts)))
    throw new Error(`${ofId}: what is paid isn't what is shared out`)
  const time = now()
  const rows = divide(sources, lines).map((row) => ({
    id: newId(),
    ofId,
    payerId,
    time,
    parcelId: row.parcelId ?? '',
    itemId: row.itemId ?? '',
    staffId: row.staffId ?? '',
    side: row.side ?? 'mall',
    distributorId: row.distributorId ?? '',
    pieces: row.pieces ?? 0,
    staffEarnings: row.staffEarnings ?? 0,
    supplierId: row.supplierId,
    userId: row.userId,
    role: row.role,
    cents: row.cents,
    source: row.source,
    sourceId: row.sourceId ?? '',
    state: hadBefore(row) ? ('had' as const) : ('held' as const),
  }))
  await insertRows(db, into(share, rows))
  const held = totalOf(sources.filter((source) => !hadBefore(source)))
  await transfer(db, ofId, [
    ...sources.flatMap((source) => wayOf({ ...source, payerId }, -source.cents, title)),
    { kind: 'escrow', owner: ofId, cents: held },
  ])
  await count(db, rows, time, 1)
}

type Way = Pick<Source, 'source' | 'sourceId'> & { payerId: string }

/** The payer's side of a payment, below 0, or of a refund. */
function wayOf({ source, sourceId = '', payerId }: Way, cents: number, title: string): Leg[] {
  const back = cents > 0
  if (source === 'wallet')
    return [{ kind: 'wallet', owner: payerId, cents, category: back ? 24 : 2, title }]
  if (isAhead(source))
    return [
      { kind: source, owner: payerId, at: sourceId, cents, category: back ? 203 : 202, title },
      { kind: 'issued', owner: sourceId, cents: -cents },
    ]
  return source === 'parties' ? [] : [{ kind: 'provider', owner: source, cents }]
}

type Counted = Pick<Share, 'userId' | 'role' | 'staffId' | 'cents' | 'supplierId' | 'source'> &
  Pick<Share, 'side' | 'distributorId' | 'parcelId' | 'itemId' | 'pieces' | 'staffEarnings'>

/** Sales by the one who made them: a partner's sale is its supplier's distribution. */
function salesIn(shares: Counted[], sign: 1 | -1) {
  const seen = new Set<string>()
  return shares.flatMap(({ role, cents, supplierId, distributorId, staffId, ...of }): Change[] => {
    // Each part of an item, and each way in which it was paid, tells these for all of it.
    const item = `${of.parcelId} ${of.itemId}`
    const first = seen.has(item) ? 0 : sign
    seen.add(item)
    const pieces = first * of.pieces
    const sale = { turnover: sign * cents, soldPieces: pieces }
    if (distributorId) {
      const distributionIncome = role === 'supplier' ? sign * cents : 0
      return [
        { shopId: distributorId, ...sale },
        { shopId: supplierId, distributionIncome, distributedPieces: pieces },
      ]
    }
    const own = { shopId: supplierId, ...sale }
    if (!staffId) return [own]
    const byStaff = { ...sale, staffEarnings: first * of.staffEarnings }
    const counted = [staffId, staffOf(supplierId), soldBy(supplierId, staffId)]
    return [own, ...counted.map((shopId) => ({ shopId, ...byStaff }))]
  })
}

/** Adds to the figures of everybody who earned something; what staff earn stands with their sales. */
async function count(db: Db, all: Counted[], time: Date, sign: 1 | -1) {
  // An advance is earned with the goods that are bought for it.
  const shares = all.filter(({ role }) => role !== 'advance')
  const earned = shares.flatMap(({ userId, side, cents, source }): Change[] => {
    // A shop's own gift brings it nothing.
    if (source === 'bonus') return []
    return [{ shopId: userId, [side === 'mall' ? 'income' : 'albumIncome']: sign * cents }]
  })
  const sold = salesIn(
    shares.filter(({ side }) => side === 'mall'),
    sign,
  )
  const ofAlbums = salesIn(
    shares.filter(({ side }) => side === 'album'),
    sign,
  ).map(({ shopId, soldPieces }) => ({ shopId, albumPieces: soldPieces }))
  const day = dayText(time)
  await countUp(
    db,
    [...earned, ...sold, ...ofAlbums].map((change) => ({ ...change, day })),
  )
}

/** The category and the title under which a released share stands in a wallet. */
export const gains = {
  supplier: { category: 8, title: '销售收入' },
  partner: { category: 10, title: '分销佣金' },
  expert: { category: 10, title: '达人佣金' },
  advance: { category: 29, title: '合伙人货款充值' },
}

/** Some of the shares of a payment; without any wish it means all of them. */
export interface Which {
  parcelIds?: string[]
  /** "" is the freight. */
  itemIds?: string[]
}

const among = (ofId: string, { parcelIds, itemIds }: Which) =>
  and(
    eq(share.ofId, ofId),
    parcelIds && inArray(share.parcelId, parcelIds),
    itemIds && inArray(share.itemId, itemIds),
  )

/** The buyer has what was paid for: what is held for it goes to its people, once. */
export async function release(db: Db, ofId: string, which: Which = {}) {
  const rows = await db
    .update(share)
    .set({ state: 'released' })
    .where(and(among(ofId, which), eq(share.state, 'held')))
    .returning()
  if (!rows.length) return
  const gained = new Map<string, Leg>()
  for (const row of rows) {
    const { userId: owner, role } = row
    const key = `${owner} ${role}`
    const cents = (gained.get(key)?.cents ?? 0) + row.cents
    const partnerId = otherSideOf(row, rows)
    gained.set(key, { kind: 'wallet', owner, cents, partnerId, ...gains[role] })
  }
  await transfer(db, ofId, [
    { kind: 'escrow', owner: ofId, cents: -totalOf(rows) },
    ...gained.values(),
  ])
}

/** The partner who sold a supplier's goods, or who pays in ahead. */
function otherSideOf({ role, supplierId, payerId }: Share, rows: Share[]) {
  if (role === 'supplier')
    return rows.find((row) => row.role === 'partner' && row.supplierId === supplierId)?.userId
  return role === 'advance' ? payerId : undefined
}

/** A refund that the supplier's wallet doesn't cover; nothing was changed. */
export class ShortWallet extends Refusal {
  constructor(missing: number) {
    super(`余额不足，请先充值${yuan(missing)}元再退款`, replyCodes.refused, {
      toTopUp: yuan(missing),
    })
  }
}

/**
 * Those shares that were paid ahead to a shop which has stopped taking any, so that nobody could spend them
 * there again: they come into the wallet out of the shop's, and a bonus ends. `held`: it stays so.
 */
async function homeless(db: Db, rows: Share[], held = true) {
  const takes = new Map<string, boolean>()
  const ahead = rows.filter(({ source }) => isAhead(source))
  for (const { source, sourceId } of ahead) {
    const key = `${source} ${sourceId}`
    if (!takes.has(key)) takes.set(key, await canReturnTo(db, source, sourceId, held))
  }
  return ahead.filter(({ source, sourceId }) => !takes.get(`${source} ${sourceId}`))
}

/** The shares of some orders that went another way back than they came, or would go it today. */
export async function settledAhead(db: Db, ofIds: string[]) {
  const isSettled = or(eq(share.state, 'settled'), eq(share.state, 'had'))
  const rows = ofIds.length
    ? await db
        .select()
        .from(share)
        .where(and(inArray(share.ofId, ofIds), isSettled))
    : []
  const standing = rows.filter(isStanding)
  return [...rows.filter((row) => !isStanding(row)), ...(await homeless(db, standing, false))]
}

export const bonusIn = (rows: Share[]) => totalOf(rows.filter(({ source }) => source === 'bonus'))

/**
 * The one way back: money returns by the way it came, and is taken from those who have it. A
 * commission that was spent is advanced by the supplier, and owed to it. Nothing goes back twice.
 * Answers how much of what was paid was taken back, the shares as they went, and the bonus that ended.
 */
export async function giveBack(db: Db, ofId: string, which: Which = {}, title = '订单退款') {
  const rows = await db
    .select()
    .from(share)
    .where(and(among(ofId, which), inArray(share.state, standingShares)))
    .orderBy(share.id)
    .for('update')
  const settled = await homeless(db, rows)
  const returned = rows.flatMap((row): Share[] => {
    if (!settled.includes(row)) return [row]
    if (row.source === 'bonus') return []
    return [{ ...row, source: 'wallet', sourceId: '', state: 'released' }]
  })
  const outcome = { taken: totalOf(rows), returned, ended: bonusIn(settled) }
  if (!rows.length) return outcome
  const held = returned.filter(({ state }) => state === 'held')
  const released = returned.filter(({ state }) => state === 'released')
  const ways = new Map<string, Share[]>()
  for (const row of returned) {
    const key = `${row.payerId} ${row.source} ${row.sourceId}`
    ways.set(key, [...(ways.get(key) ?? []), row])
  }
  const back = [...ways.values()].flatMap((paid) => wayOf(paid[0]!, totalOf(paid), title))
  const { taken, debts } = await collect(db, released, title, back)
  const legs = [...taken, { kind: 'escrow' as const, owner: ofId, cents: -totalOf(held) }, ...back]
  for (const paid of ways.values()) {
    const { source, sourceId } = paid[0]!
    if (source === 'alipay' || source === 'wechat') await refundPayment(db, sourceId, totalOf(paid))
  }
  for (const [state, some] of [
    ['settled', settled],
    ['takenBack', rows.filter((row) => !settled.includes(row))],
  ] as const)
    if (some.length)
      await db
        .update(share)
        .set({ state })
        .where(inArray(share.id, idsOf(some)))
  await transfer(db, ofId, legs, { isRefund: true })
  for (const debt of debts.values()) await owe(db, debt, 'commission', ofId)
  await count(db, rows, rows[0]!.time, -1)
  return outcome
}

/**
 * Takes released shares out of the wallets that had them. A commission that isn't there any more is advanced
 * by the supplier, to whom it is owed from then on. Where the money goes `back` to is locked with them, at
 * once and in order: two refunds that cross would else wait for each other.
 */
async function collect(db: Db, rows: Share[], title: string, back: Leg[]) {
  const taken: Leg[] = []
  const debts = new Map<string, Debt>()
  if (!rows.length) return { taken, debts }
  const owners = [...new Set(rows.flatMap(({ userId, supplierId }) => [userId, supplierId]))]
  const wallets = owners.map((owner) => ({ kind: 'wallet' as const, owner }))
  const there = await lockBalances(db, [...back, ...wallets])
  const left = new Map(wallets.map((wallet) => [wallet.owner, there(wallet)]))
  const take = (owner: string, cents: number, reason: string) => {
    left.set(owner, left.get(owner)! - cents)
    taken.push({ kind: 'wallet', owner, cents: -cents, category: 24, title: reason })
  }
  for (const { userId: from, supplierId: to, role, cents } of rows) {
    if (role === 'supplier') continue
    const paid = Math.min(cents, Math.max(0, left.get(from)!))
    take(from, paid, '佣金退回')
    take(to, cents - paid, '代垫已退订单佣金')
    const key = `${from} ${to}`
    debts.set(key, { from, to, cents: cents - paid + (debts.get(key)?.cents ?? 0) })
  }
  for (const { userId, role, cents } of rows) if (role === 'supplier') take(userId, cents, title)
  const missing = -Math.min(0, ...left.values())
  if (missing) throw new ShortWallet(missing)
  return { taken, debts }
}

const sharesWith = prepared((db) =>
  db
    .select()
    .from(share)
    .where(eq(share.ofId, given('ofId')))
    .orderBy(share.id),
)

/** What was paid for each of some records and hasn't gone back. */
export async function keptFor(db: Db, ofIds: string[]) {
  const rows = await db
    .select({ ofId: share.ofId, cents: sum(share.cents).mapWith(Number) })
    .from(share)
    .where(and(inArray(share.ofId, ofIds), inArray(share.state, standingShares)))
    .groupBy(share.ofId)
  const kept = new Map(rows.map(({ ofId, cents }) => [ofId, cents]))
  return (id: string) => kept.get(id) ?? 0
}

export const sharesOf = (db: Db, ofId: string) => sharesWith(db, { ofId })

export const expertShares = (db: Db, userId: string, orderIds: string[]) =>
  db
    .select()
    .from(share)
    .where(and(inArray(share.ofId, orderIds), eq(share.userId, userId), eq(share.role, 'expert')))

const heldFor = prepared((db) =>
  db
    .select({ cents: sum(share.cents).mapWith(Number) })
    .from(share)
    .where(and(eq(share.userId, given('userId')), sql`${share.state} = 'held'`)),
)

/** The sum that is held for somebody until the buyers have their goods. */
export async function moneyOnItsWay(db: Db, userId: string) {
  const [row] = await heldFor(db, { userId })
  return row?.cents ?? 0
}
