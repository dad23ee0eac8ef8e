/*
 * Works out what delivery to a province costs and keeps the rules by which each shop charges it.
 * Rules are never merged: where several name a province, the newest holds, and every reader
 * applies that order anew. For an order the path runs from freightFromOwner or directly into
 * freightTo, which fetches the rules of all suppliers at once and hands pieces and weight to
 * freightFor. Numbers are stored in hundredths and turned by amountsOf when they are shown.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import type { FreightTemplate, ProvinceGroup } from '@contract/families/freightTemplateApi'
import { accountOf } from '@contract/rules/account'
import type { FreightTerms } from '@contract/rules/billSums'
import { yuan } from '@contract/rules/money'
import { freightFor } from '@contract/rules/orderMoney'
import { needs } from '@contract/rules/needs'
import { sum } from '@contract/rules/sum'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { account, freightTemplate } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { provinceAt, provinceNames } from '../addresses/regions'

type Row = typeof freightTemplate.$inferSelect
type Rule = Pick<Row, 'type' | 'firstNum' | 'firstFreight' | 'continuousNum' | 'continuousFreight'>

/**
 * The counts are stored in hundredths like the money, so that 1.5 kilograms fit as 150; all four
 * need the same conversion.
 */
const amountsOf = ({ firstNum, firstFreight, continuousNum, continuousFreight }: Rule) => ({
  firstNum: yuan(firstNum),
  firstFreight: yuan(firstFreight),
  continuousNum: yuan(continuousNum),
  continuousFreight: yuan(continuousFreight),
})

/**
 * DISTINCT ON keeps the first row of each user, so the sorting must begin with the user and go on
 * with the newest; the id decides between equal times. The cast is needed because Postgres can't
 * tell the type of a bare parameter inside jsonb_build_array.
 */
const newestRules = prepared((db) =>
  db
    .selectDistinctOn([freightTemplate.userId])
    .from(freightTemplate)
    .where(
      and(
        sql`${freightTemplate.userId} = any(${given('sellerIds')})`,
        sql`${freightTemplate.provinceIds} @> jsonb_build_array(${given('provinceId')}::text)`,
      ),
    )
    .orderBy(freightTemplate.userId, desc(freightTemplate.createTime), desc(freightTemplate.id)),
)

/** The province in which a customer is: a company's own region tells none, but the address may. */
const provinceOf = ({ region, address }: { region: string; address: string }) =>
  provinceAt(region) ?? provinceAt(address)

/** A shop's rules: the newest that names a province holds there. */
export async function freightRules(db: Db, userId: string) {
  // Read once, newest first; the function returned then answers for many customers without another
  // query.
  const rows = await db
    .select()
    .from(freightTemplate)
    .where(eq(freightTemplate.userId, userId))
    .orderBy(desc(freightTemplate.createTime), desc(freightTemplate.id))
  return (customer: Parameters<typeof provinceOf>[0]) => {
    const province = provinceOf(customer)
    const rule = rows.find(({ provinceIds }) => province && provinceIds.includes(province))
    const terms: FreightTerms | null = rule ? { type: rule.type, ...amountsOf(rule) } : null
    // A province is asked for only where it would matter: a shop without rules needs none. A known
    // province that no rule names gives a null rule and no such demand.
    return { rule: terms, needsProvince: rows.length > 0 && !province }
  }
}

interface ToSend {
  supplierId: string
  /** A pack counts as its pieces. */
  goods: { num: number; pieces?: number; weight: string }[]
}

/**
 * The freight of each supplier to a province; none before that is known. The newest rule that names the
 * province holds.
 */
export async function freightTo(db: Db, provinceId: string | undefined, parcels: ToSend[]) {
  // An empty map keeps "not known yet" apart from a freight of 0: looking up a supplier gives
  // undefined.
  if (!provinceId) return new Map<string, number>()
  const sellerIds = parcels.map(({ supplierId }) => supplierId)
  const rules = await newestRules(db, { provinceId, sellerIds })
  return new Map(
    parcels.map(({ supplierId, goods }) => {
      const rule = rules.find(({ userId }) => userId === supplierId)
      // Two packs of 5 pieces count as 10, and at a weight of 0.3 each they make 3 kilograms. A
      // weight that is no number counts as 0, as NaN would spoil the whole sum.
      const piecesOf = ({ num, pieces = 1 }: ToSend['goods'][number]) => num * pieces
      const kilograms = sum(goods, (one) => piecesOf(one) * (Number(one.weight) || 0))
      return [supplierId, freightFor(rule, sum(goods, piecesOf), kilograms)]
    }),
  )
}

/**
 * The freight of somebody's goods; undefined before a province is known. Staff send at the rates of their
 * company, which they can't set themselves.
 */
export async function freightFromOwner(
  db: Db,
  ownerId: string,
  provinceId: string | undefined,
  goods: ToSend['goods'],
) {
  const [owner] = await db.select().from(account).where(eq(account.id, ownerId))
  // Without an account row the spread adds nothing, and accountOf has only the id to go by.
  const { shopId: supplierId } = accountOf({ ...owner, userId: ownerId })
  return (await freightTo(db, provinceId, [{ supplierId, goods }])).get(supplierId)
}

/**
 * The names must match those in provinceNames exactly. A different spelling would find no id
 * below, and the compiler wouldn't notice.
 */
const provincesByLetter: Record<string, string[]> = {
  A: ['安徽', '澳门'],
  B: ['北京'],
  C: ['重庆'],
  F: ['福建'],
  G: ['甘肃', '广东', '广西', '贵州'],
  H: ['海南', '河北', '河南', '黑龙江', '湖北', '湖南'],
  J: ['吉林', '江苏', '江西'],
  L: ['辽宁'],
  N: ['内蒙古', '宁夏'],
  Q: ['青海'],
  S: ['山东', '山西', '陕西', '上海', '四川'],
  T: ['台湾', '天津'],
  X: ['西藏', '香港', '新疆'],
  Y: ['云南'],
  Z: ['浙江'],
}

const idsByName = new Map([...provinceNames].map(([id, name]) => [name, id]))

export const provinceGroups: ProvinceGroup[] = Object.entries(provincesByLetter).map(
  ([letter, names]) => ({
    letter,
    list: names.map((name) => ({ id: idsByName.get(name)!, name })),
  }),
)

/** Each rule shows the provinces that no newer one has taken over. */
export async function listFreightRules(db: Db, userId: string): Promise<FreightTemplate[]> {
  // Oldest first, the reverse of the other queries, so that a new rule gets the highest number and
  // the earlier ones keep theirs.
  const rows = await db
    .select()
    .from(freightTemplate)
    .where(eq(freightTemplate.userId, userId))
    .orderBy(freightTemplate.createTime, freightTemplate.id)
  const isHeld = (id: string, index: number) =>
    !rows.slice(index + 1).some(({ provinceIds }) => provinceIds.includes(id))
  // If rule 1 names 北京 and 上海 and rule 2 names 上海, rule 1 shows only 北京. Once a third takes 北京
  // too, nothing is left and the text says that it was replaced.
  const placesOf = ({ provinceIds }: Row, index: number) => {
    const held = provinceIds.filter((id) => isHeld(id, index))
    // Counted as a set, since a stored list may name a province twice.
    if (new Set(held).size === provinceNames.size) return '全国'
    return held.map((id) => provinceNames.get(id) ?? '').join('、') || '已被新规则代替'
  }
  return rows.map((row, index) => ({
    id: row.id,
    no: String(index + 1),
    province: placesOf(row, index),
    type: row.type,
    ...amountsOf(row),
  }))
}

/** A slip of the finger; no order could hold the sum. */
function refuseHuge({ firstNum, firstFreight, continuousNum, continuousFreight }: Rule) {
  // In hundredths, so this is the 100000 of the message; exactly that much still passes.
  if (Math.max(firstNum, firstFreight, continuousNum, continuousFreight) > 10_000_000)
    refuse('数值不能超过100000')
}

export async function addFreightRule(db: Db, userId: string, ids: string[], rule: Rule) {
  // The length is checked on its own because `every` is true for an empty list.
  if (!ids.length || !ids.every((id) => provinceNames.has(id)))
    refuse(needs.freightRule.provinceIds)
  refuseHuge(rule)
  await db
    .insert(freightTemplate)
    .values({ ...rule, id: newId(), userId, provinceIds: ids, createTime: now() })
}

/**
 * Naming the owner too means that somebody else's rule matches no row, and `found` refuses it like
 * one that doesn't exist.
 */
const ownRule = (userId: string, id: string) =>
  and(eq(freightTemplate.id, id), eq(freightTemplate.userId, userId))

/** Its provinces and its kind stay. */
export async function changeFreightRule(db: Db, userId: string, id: string, rule: Rule) {
  refuseHuge(rule)
  const { firstNum, firstFreight, continuousNum, continuousFreight } = rule
  const [row] = await db
    .update(freightTemplate)
    .set({ firstNum, firstFreight, continuousNum, continuousFreight })
    .where(ownRule(userId, id))
    .returning()
  found(row)
}

/**
 * Older rules that name the same provinces hold there again at once, as precedence is worked out
 * at each reading.
 */
export async function deleteFreightRule(db: Db, userId: string, id: string) {
  const [row] = await db.delete(freightTemplate).where(ownRule(userId, id)).returning()
  found(row)
}
