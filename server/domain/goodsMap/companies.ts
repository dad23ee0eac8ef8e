/*
 * Manages the companies of the goods map: opens them with their ranks and a first administrator,
 * and changes their names, ranks, labels and administrators. The ranks are created once, in
 * `openMapCompany`; `changeRanks` just updates those rows, so the set of letters stays as it was.
 * Some functions write before a later step may refuse, so they need a transaction around them that
 * a refusal rolls back.
 */
import { and, asc, eq } from 'drizzle-orm'
import type { RegionRank } from '@contract/families/regionUserApi'
import { rankLetters, usualLabels, type RankLetter } from '@contract/rules/goodsMap'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { regionCompany, regionLabel, regionRank, regionUser } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'

/** Units in which companies count what a dealer sells. */
export const rankUnits = ['件', '元', '双', '个', '位']
/** The ranks of a new company: sold units that a dealer needs, and the radius in kilometres. */
const firstRanks = [
  [10_000, 10],
  [5000, 8],
  [2000, 5],
  [1000, 3],
  [500, 2],
  [100, 1],
] as const

/** An administrator sees everything and stands in no list, so nobody on the map takes that away. */
export async function addAdministrator(
  db: Db,
  companyId: string,
  { name, phone }: { name: string; phone: string },
) {
  const id = newId()
  const values = { id, companyId, name, phone, createTime: now() }
  // On a conflict nothing is inserted and no row comes back, so the empty reply tells of a phone
  // that is already registered, without a database error.
  const added = await db
    .insert(regionUser)
    .values({ ...values, kind: 'administrator', may: 'rule' })
    .onConflictDoNothing()
    .returning({ id: regionUser.id })
  if (!added.length) refuse('该手机号已有查询权限')
  return id
}

/** Takes effect at once; the last one stays, or nobody could let others in. */
export async function removeAdministrator(db: Db, id: string) {
  const isAdministrator = eq(regionUser.kind, 'administrator')
  // Deletes first and then counts who is left. With two administrators 1 remains and the name is
  // returned; with one the count is 0, and the refusal has to undo the deletion.
  const [removed] = await db
    .delete(regionUser)
    .where(and(eq(regionUser.id, id), isAdministrator))
    .returning()
  const { companyId, name } = found(removed)
  const others = and(eq(regionUser.companyId, companyId), isAdministrator)
  if (!(await db.$count(regionUser, others))) refuse('请先添加另一位管理员')
  return name
}

/** A company with its first administrator, who signs in by a code. */
export async function openMapCompany(
  db: Db,
  {
    company,
    unit = '件',
    ...administrator
  }: Record<'company' | 'name' | 'phone', string> & {
    unit?: string
  },
) {
  const companyId = newId()
  await db.insert(regionCompany).values({ id: companyId, name: company, createTime: now() })
  // Letters go by position: the first gets 10000 units and 10 kilometres, the sixth 100 units and
  // 1. `rankLetters` must therefore hold at least as many letters as `firstRanks` has entries.
  await db.insert(regionRank).values(
    firstRanks.map(([detail, diameter], n) => ({
      companyId,
      unit,
      rank: rankLetters[n]!,
      detail: String(detail),
      diameter: String(diameter),
    })),
  )
  return { companyId, administratorId: await addAdministrator(db, companyId, administrator) }
}

export async function renameCompany(db: Db, companyId: string, typed: string) {
  // `refuse` throws, so a name of blanks never reaches the update.
  const name = typed.trim() || refuse('请输入公司名称')
  await db.update(regionCompany).set({ name }).where(eq(regionCompany.id, companyId))
}

export const ranksOf = async (db: Db, companyId: string): Promise<RegionRank[]> =>
  (
    await db
      .select()
      .from(regionRank)
      .where(eq(regionRank.companyId, companyId))
      .orderBy(asc(regionRank.rank))
  ).map(({ rank, detail, unit, diameter }) => ({
    rank: rank as RankLetter,
    detail,
    unit,
    diameter,
  }))

/**
 * One to nine digits with at most two decimals: 100 and 2.5 pass, while .5, -1 and 1.234 don't.
 */
const isNumber = (text: string) => /^\d{1,9}(\.\d{1,2})?$/.test(text)

export async function changeRanks(
  db: Db,
  companyId: string,
  ranks: Record<'rank' | 'detail' | 'diameter', string>[],
) {
  // All ranks are checked before the first is written, so one wrong number changes nothing. Empty
  // fields come first because they have their own message.
  if (ranks.some(({ detail, diameter }) => !detail || !diameter)) refuse('请填写完整的数据')
  if (!ranks.every(({ detail, diameter }) => isNumber(detail) && isNumber(diameter)))
    refuse('请输入正确的数字')
  // A letter that the company doesn't have matches no row and is passed over.
  for (const { rank, detail, diameter } of ranks)
    await db
      .update(regionRank)
      .set({ detail, diameter })
      .where(and(eq(regionRank.companyId, companyId), eq(regionRank.rank, rank)))
}

export const mapLabels = (db: Db, companyId: string) =>
  db
    .select({ label: regionLabel.label })
    .from(regionLabel)
    .where(eq(regionLabel.companyId, companyId))
    .orderBy(asc(regionLabel.createTime), asc(regionLabel.label))

export async function addLabel(db: Db, companyId: string, text: string) {
  const label = text.trim()
  // Usual labels aren't stored for a company; like a label that it already has, they end without
  // an error.
  if (usualLabels.includes(label)) return
  await db.insert(regionLabel).values({ companyId, label, createTime: now() }).onConflictDoNothing()
}

// The demo module is imported when this function is called, not when the server loads this one.
seeds('goodsMap', ['accounts'], () => import('./demo'))
