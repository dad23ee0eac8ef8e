import { and, eq, inArray, ne, notInArray, sql } from 'drizzle-orm'
import type { CompanyLevel } from '@contract/families/companyApi'
import {
  isFilled,
  levelCodeAt,
  levelsFault,
  numeralOf,
  type LevelRow,
} from '@contract/rules/company'
import { levelSides, type LevelSide } from '@contract/rules/price'
import { brought } from '../../db/columns'
import type { Db } from '../../db/connection'
import { account, companyLevel, priceApplication } from '../../db/schema'
import { refuse, refuseOvertaken } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { endPrices } from './prices'

/** Counts the lower stores of a company at each of its levels. */
async function storesAt(db: Db, companyId: string) {
  const rows = await db
    .select({ level: account.sysLevel, num: sql<number>`count(*)::int` })
    .from(account)
    .where(eq(account.companyId, companyId))
    .groupBy(account.sysLevel)
  const counts = new Map(rows.map(({ level, num }) => [level, num]))
  return (levelCode: string) => counts.get(levelCode) ?? 0
}

/** All places of one side of the ladder, also the empty ones. */
export async function ladderOf(
  db: Db,
  companyId: string,
  side: LevelSide,
): Promise<CompanyLevel[]> {
  const { name, discount, levelCode } = companyLevel
  const stored = await db
    .select({ name, discount, levelCode })
    .from(companyLevel)
    .where(and(eq(companyLevel.companyId, companyId), eq(companyLevel.side, side)))
    .orderBy(levelCode)
  const last = Number(stored.at(-1)?.levelCode.split('.')[1] ?? 0)
  return Array.from({ length: last }, (_, at) => {
    const code = levelCodeAt(side, at + 1)
    const level = stored.find((row) => row.levelCode === code)
    return { ...(level ?? { name: '', discount: '', levelCode: code }), type: levelSides[side] }
  })
}

export async function withStores(db: Db, companyId: string, levels: CompanyLevel[]) {
  const storesOf = await storesAt(db, companyId)
  return levels.map((level) => ({ ...level, num: String(storesOf(level.levelCode)) }))
}

/** The levels in one text, to tell whether somebody has changed them. */
const textOf = (rows: LevelRow[]) =>
  JSON.stringify(
    rows
      .slice(0, rows.findLastIndex(isFilled) + 1)
      .map(({ name, discount }) => [name.trim(), discount.trim()]),
  )

/**
 * Takes the place of all levels of one side; a level's code is its place and never moves. `before` are
 * those that the sender knew.
 */
export async function changeLevels(
  db: Db,
  companyId: string,
  side: LevelSide,
  rows: LevelRow[],
  before?: LevelRow[],
) {
  const fault = levelsFault(rows)
  if (fault) refuse(fault)
  await lockedPerson(db, companyId)
  const version = before && textOf(before)
  const saved = textOf(await ladderOf(db, companyId, side))
  refuseOvertaken(saved, { version, draftId: textOf(rows) })
  const levels = rows.map(({ name, discount }, at) => ({
    companyId,
    side,
    levelCode: levelCodeAt(side, at + 1),
    name: name.trim(),
    discount: discount.trim(),
  }))
  const used = levels.filter(isFilled).map(({ levelCode }) => levelCode)
  if (side === 'stores') {
    // Nobody would find these stores again.
    const storesOf = await storesAt(db, companyId)
    const places = Array.from({ length: 8 }, (_, at) => levelCodeAt(side, at + 1))
    const left = places.find((code) => !used.includes(code) && storesOf(code))
    if (left) refuse(`${numeralOf(left)}级还有下级店铺，请先调级`)
  }
  // Customers whose level is gone pay as passers-by again, and may apply anew.
  if (side === 'customers') {
    const lost = and(
      eq(priceApplication.companyId, companyId),
      eq(priceApplication.state, 'granted'),
      ne(priceApplication.levelCode, ''),
      used.length ? notInArray(priceApplication.levelCode, used) : undefined,
    )
    const why = '已删除您所在的客户等级，商品按游客价格显示，您可以重新申请'
    await endPrices(db, lost, '客户价格已取消', why)
  }
  const codes = levels.map(({ levelCode }) => levelCode)
  await db
    .delete(companyLevel)
    .where(
      and(
        eq(companyLevel.companyId, companyId),
        eq(companyLevel.side, side),
        codes.length ? notInArray(companyLevel.levelCode, codes) : undefined,
      ),
    )
  if (!levels.length) return
  await db
    .insert(companyLevel)
    .values(levels)
    .onConflictDoUpdate({
      target: [companyLevel.companyId, companyLevel.levelCode],
      set: { name: brought(companyLevel.name), discount: brought(companyLevel.discount) },
    })
}

/** A level that is in use, or a refusal. */
export async function levelOf(db: Db, companyId: string, side: LevelSide, levelCode: string) {
  const levels = await ladderOf(db, companyId, side)
  const level = levels.find((one) => one.levelCode === levelCode && isFilled(one))
  return level ?? refuse('该级别已不存在，请重新选择')
}

export async function levelNames(db: Db, companyId: string, codes: string[]) {
  const { levelCode, name } = companyLevel
  const rows = codes.length
    ? await db
        .select({ levelCode, name })
        .from(companyLevel)
        .where(and(eq(companyLevel.companyId, companyId), inArray(levelCode, codes)))
    : []
  return new Map(rows.map((row) => [row.levelCode, row.name]))
}
