import { and, eq, gte, sql } from 'drizzle-orm'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { insertRows, into } from '../../db/prepared'
import { afterCommit } from '../../db/transaction'
import { brought } from '../../db/columns'
import { balance, entry } from '../../db/schema'
import { newId } from '../../ids'
import { refuse } from '../../refusal'
import { leaveHeld } from './returns'

/**
 * Money is in somebody's wallet, held for a sale, or outside: it comes from a provider and leaves by
 * a payout. A claim is what somebody owes to another, against what was `issued`: a supplier has a
 * partner's goods money as money already, and owes its worth in goods.
 */
const money = ['wallet', 'escrow', 'provider', 'payout'] as const
const claims = ['goodsMoney', 'storedValue', 'bonus', 'agencyFee', 'debt', 'issued'] as const
type Money = (typeof money)[number]
type Claim = (typeof claims)[number]

/** These have no row with a balance: every payment would change it, and wait for the others. */
const uncounted: readonly string[] = ['escrow', 'provider', 'payout', 'issued']

const shortOf: Partial<Record<Money | Claim, string>> = {
  wallet: '余额不足',
  goodsMoney: '货款余额不足',
  storedValue: '储值余额不足',
  bonus: '储值余额不足',
}

export interface Leg {
  kind: Money | Claim
  owner: string
  /** Of a claim: the account on its other side. */
  at?: string
  /** Above 0 comes in, below 0 goes out. */
  cents: number
  /** As its owner reads it. */
  category?: number
  title?: string
  remark?: string
  partnerId?: string
}

type Key = Pick<Leg, 'kind' | 'owner' | 'at'>
const keyOf = ({ kind, owner, at = '' }: Key) => `${kind} ${owner} ${at}`
const isOf = ({ kind, owner, at = '' }: Key) =>
  and(eq(balance.owner, owner), eq(balance.kind, kind), eq(balance.at, at))

/**
 * Hears who got money into the wallet, once that is written: what follows locks orders and other
 * wallets, for which nobody may wait who holds this one.
 */
type Hear = (db: Db, owners: string[]) => Promise<unknown>
const hearers: Hear[] = []
export function onMoney(hear: Hear) {
  hearers.push(hear)
}

/**
 * The one way in which money and claims move: each side with its entry, all or none. Money is never
 * made or lost, so the legs add up to 0, and so do claims. `ofId` is what it is for. Only a refund may
 * take from a wallet what is held there for refunds.
 */
export async function transfer(db: Db, ofId: string, all: Leg[], { isRefund = false } = {}) {
  const legs = all.filter(({ cents }) => cents !== 0)
  if (!legs.length) return
  const off = (kinds: readonly string[]) =>
    sum(legs, ({ kind, cents }) => (kinds.includes(kind) ? cents : 0))
  if (
    off(money) !== 0 ||
    off(claims) !== 0 ||
    !legs.every(({ cents }) => Number.isSafeInteger(cents))
  )
    throw new Error(`a transfer that doesn't add up: ${JSON.stringify(legs)}`)

  const changes = new Map<string, Key & { cents: number }>()
  for (const leg of legs)
    if (!uncounted.includes(leg.kind)) {
      const { kind, owner, at } = leg
      const before = changes.get(keyOf(leg))?.cents ?? 0
      changes.set(keyOf(leg), { kind, owner, at, cents: before + leg.cents })
    }
  const counted = [...changes.values()].filter(({ cents }) => cents !== 0)
  const comesIn = counted.filter(({ cents }) => cents > 0)
  const goesOut = counted.filter(({ cents }) => cents < 0)
  const there = goesOut.length ? await lockBalances(db, counted) : () => 0
  for (const change of goesOut) {
    if (change.kind === 'wallet' && !isRefund)
      await leaveHeld(db, change.owner, -change.cents, there(change))
    const [covered] = await db
      .update(balance)
      .set({ cents: sql`${balance.cents} + ${change.cents}` })
      .where(and(isOf(change), gte(balance.cents, -change.cents)))
      .returning({ owner: balance.owner })
    if (!covered) refuse(shortOf[change.kind] ?? '余额不足')
  }
  if (comesIn.length)
    await db
      .insert(balance)
      .values(comesIn.toSorted(byKey))
      .onConflictDoUpdate({
        target: [balance.owner, balance.kind, balance.at],
        set: { cents: sql`${balance.cents} + ${brought(balance.cents)}` },
      })

  const [transferId, time] = [newId(), now()]
  const entries = legs.map(
    ({ kind, owner, at = '', cents, category = 0, title = '', remark = '', partnerId = '' }) => ({
      id: newId(),
      transferId,
      ofId,
      time,
      kind,
      owner,
      at,
      cents,
      category,
      title,
      remark,
      partnerId,
    }),
  )
  await insertRows(db, into(entry, entries))
  const owners = comesIn.filter(({ kind }) => kind === 'wallet').map(({ owner }) => owner)
  if (owners.length)
    await afterCommit(db, async (database) => {
      for (const hear of hearers) await hear(database, owners)
    })
}

// Locked in one order everywhere, so that no two transfers wait for each other.
const byKey = (a: Key, b: Key) => (keyOf(a) < keyOf(b) ? -1 : 1)

/** Reads balances that stay so until the transaction has ended. */
export async function lockBalances(db: Db, keys: Key[]) {
  const rows = await db
    .select()
    .from(balance)
    .where(
      sql`(${balance.owner}, ${balance.kind}, ${balance.at}) in ${keys.map(
        ({ owner, kind, at = '' }) => sql`(${owner}, ${kind}, ${at})`,
      )}`,
    )
    .orderBy(balance.kind, balance.owner, balance.at)
    .for('update')
  const left = new Map(rows.map(({ cents, ...key }) => [keyOf(key as Key), cents]))
  return (key: Key) => left.get(keyOf(key)) ?? 0
}
