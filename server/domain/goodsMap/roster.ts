/*
 * Reads and changes the stores and people of one company's map for a viewer, whose rights bound
 * what is found and written. Lookups go through seenBy, so what a viewer may not see is simply not
 * found; rowOf then turns rows into replies, with the company's ranks. Adding and changing share
 * fieldsOf, which checks the whole form and refuses before anything is written. Changes by id
 * first load the entry as the viewer sees it, since the update itself asks for the id alone.
 * maySettle decides who may stop, reopen, delete or freely date an entry.
 */
import { and, desc, eq, getTableColumns, inArray, ne } from 'drizzle-orm'
import type { regionUserApi, RegionRank, RegionUser } from '@contract/families/regionUserApi'
import type { Received } from '@contract/fields'
import {
  entryKinds,
  entryStates,
  mapRights,
  periodFault,
  rankLetters,
  type RankLetter,
} from '@contract/rules/goodsMap'
import { missing } from '@contract/rules/needs'
import { dayText, now } from '../../clock'
import type { Db } from '../../db/connection'
import { holdsAll } from '../../db/lists'
import { regionUser, session } from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { ranksOf } from './companies'
import { provinceAt } from './provinces'
import { seesProvince, type Viewer } from './viewer'

type Wish = Received<(typeof regionUserApi)['doGetUserList']['fields']>
type Form = Received<(typeof regionUserApi)['addRegionUser']['fields']>
type Entry = typeof regionUser.$inferSelect
type Period = Pick<Entry, 'startTime' | 'endTime'>

const kindOf = (type: RegionUser['type']) => (type === entryKinds.store ? 'store' : 'person')

/**
 * The entries that somebody finds: no administrators, only stores of their provinces, and no people
 * where they may change nothing.
 */
const seenBy = ({ companyId, kind, provinces, may }: Viewer) =>
  and(
    eq(regionUser.companyId, companyId),
    inArray(regionUser.kind, may === 'look' ? ['store'] : ['store', 'person']),
    kind === 'administrator' ? undefined : inArray(regionUser.province, ['', ...provinces]),
  )

/** Thousands come at once: what no row tells stays in the database. */
const {
  words,
  passwordHash,
  province: itsProvince,
  companyId,
  createTime,
  ...told
} = getTableColumns(regionUser)

function rowOf(entry: Pick<Entry, keyof typeof told>, ranks: RegionRank[]): RegionUser {
  const isStore = entry.kind === 'store'
  const rank = ranks.find((one) => one.rank === entry.rank)
  return {
    id: entry.id,
    type: isStore ? entryKinds.store : entryKinds.person,
    name: entry.name,
    phone: entry.phone,
    startTime: entry.startTime,
    endTime: entry.endTime,
    state: entry.stopped ? entryStates.stopped : entryStates.open,
    shopName: entry.shopName,
    address: entry.address,
    longitude: entry.longitude,
    latitude: entry.latitude,
    image: entry.image,
    rank: entry.rank as RankLetter | '',
    rankDetail: rank?.detail ?? '',
    rankUnit: rank?.unit ?? '',
    rankDiameter: rank?.diameter ?? '',
    label: entry.label,
    jurisdiction: isStore ? '' : mapRights[entry.may],
    provinces: entry.provinces.join(),
  }
}

/** The map takes all stores at once, the roster pages of them. */
export async function rosterOf(db: Db, viewer: Viewer, wish: Wish): Promise<RegionUser[]> {
  const { type, state, rank, queryKey, limit, offset = 1 } = wish
  const matching = db
    .select(told)
    .from(regionUser)
    .where(
      and(
        seenBy(viewer),
        eq(regionUser.kind, kindOf(type)),
        state && eq(regionUser.stopped, state === entryStates.stopped),
        rank ? eq(regionUser.rank, rank.toUpperCase()) : undefined,
        holdsAll(regionUser.words, queryKey),
      ),
    )
    .orderBy(desc(regionUser.createTime), desc(regionUser.id))
  // offset is the number of a page, counted from 1: limit 2 with offset 2 skips (2 - 1) * 2 = 2
  // rows. Without a limit it has no effect and everything comes.
  const entries = await (limit ? matching.limit(limit).offset((offset - 1) * limit) : matching)
  const ranks = await ranksOf(db, viewer.companyId)
  return entries.map((entry) => rowOf(entry, ranks))
}

/**
 * An entry of another company or province ends like one that doesn't exist, so the answer doesn't
 * tell that it is there.
 */
async function entryOf(db: Db, viewer: Viewer, id: string) {
  const [entry] = await db
    .select()
    .from(regionUser)
    .where(and(eq(regionUser.id, id), seenBy(viewer)))
  return found(entry)
}

export const entryRow = async (db: Db, viewer: Viewer, id: string) =>
  rowOf(await entryOf(db, viewer, id), await ranksOf(db, viewer.companyId))

async function storeIn(viewer: Viewer, form: Form) {
  const lacking = missing('controlledStore', form)
  if (lacking) return refuse(lacking)
  const { shopName, address, image, longitude, latitude } = form
  const rank = form.rank.toUpperCase()
  if (!rankLetters.includes(rank as RankLetter)) refuse('请选择控货级别')
  if (longitude === undefined || latitude === undefined) return refuse('请选择地址')
  // The province comes from the position and not from the address, so what somebody writes there
  // can't get a store past the check below.
  const province = await provinceAt({ longitude, latitude })
  if (!seesProvince(viewer, province)) refuse(`您没有${province}的权限`)
  return { shopName, address, image, longitude, latitude, rank, province }
}

/** Nobody shows others more than they see, but they may leave what the same phone was granted before. */
async function personIn(db: Db, viewer: Viewer, form: Form, before?: Entry) {
  const lacking = missing('queryPerson', form)
  if (lacking) refuse(lacking)
  const { provinces, phone, label, jurisdiction } = form
  // An editor of 浙江 may save somebody who has 浙江 and 江苏 as long as the phone stays; with another
  // phone nothing counts as granted, and 江苏 is refused.
  const granted = before?.phone === phone ? before.provinces : []
  const beyond = provinces.find((name) => !seesProvince(viewer, name) && !granted.includes(name))
  if (beyond) refuse(`您没有${beyond}的权限`)
  // One phone stands for one person in a company, administrators included; stores may share it. On
  // a change the entry itself is left out, or it would collide with its own phone.
  const samePhone = and(
    eq(regionUser.companyId, viewer.companyId),
    eq(regionUser.phone, phone),
    ne(regionUser.kind, 'store'),
    before && ne(regionUser.id, before.id),
  )
  if (await db.$count(regionUser, samePhone)) refuse('该手机号已有查询权限')
  return {
    provinces,
    label,
    may: jurisdiction === mapRights.edit ? ('edit' as const) : ('look' as const),
  }
}

function soundPeriod({ startTime = '', endTime = '' }: Partial<Period>): Period {
  const fault = periodFault({ startTime, endTime })
  return fault ? refuse(fault) : { startTime, endTime }
}

/**
 * Days are compared as text, and "f" sorts after every digit, so an open end is later than any
 * day.
 */
const endOf = ({ endTime }: Period) => endTime || 'for ever'

/**
 * Whoever may stop nobody neither does it by dates: they let others in for their own time at most, take no day
 * away, and have no say in their own. What somebody was granted before may stay.
 */
function periodFor(
  viewer: Viewer,
  form: Pick<Form, 'type' | 'phone'> & Partial<Period>,
  before?: Entry,
) {
  const period = soundPeriod(form)
  // Stores, and people when the viewer rules, may get any sound period; the limits below are for
  // editors.
  if (maySettle(viewer, { kind: kindOf(form.type) })) return period
  // An end beyond the viewer's own may stay for the same phone: who ends on day 30 may leave
  // another's day 90, but not make it 91.
  const staysTo = before?.phone === form.phone && endOf(period) === endOf(before)
  if (endOf(period) > endOf(viewer) && !staysTo)
    refuse(`授权时间不能超过您自己的期限（${viewer.endTime}）`)
  if (!before) return period
  const changes = period.startTime !== before.startTime || period.endTime !== before.endTime
  if (changes && before.id === viewer.id) refuse('您不能修改自己的授权时间')
  const today = dayText(now())
  // A later start takes days away only if it lies ahead: on the 10th, moving it from the 1st to
  // the 8th costs nothing, to the 12th it does. An entry that has run out has no days left to
  // lose.
  const isLater = period.startTime > today && period.startTime > before.startTime
  if (endOf(before) >= today && (isLater || endOf(period) < endOf(before)))
    refuse('您不能缩短已授权的时间')
  return period
}

const fieldsOf = async (db: Db, viewer: Viewer, form: Form, before?: Entry) => ({
  name: form.name,
  phone: form.phone,
  ...(form.type === entryKinds.store
    ? await storeIn(viewer, form)
    : await personIn(db, viewer, form, before)),
  ...periodFor(viewer, form, before),
})

export async function addEntry(db: Db, viewer: Viewer, form: Form) {
  const fields = await fieldsOf(db, viewer, form)
  const made = { id: newId(), companyId: viewer.companyId, createTime: now() }
  await db.insert(regionUser).values({ ...made, kind: kindOf(form.type), ...fields })
}

export async function changeEntry(db: Db, viewer: Viewer, id: string, form: Form) {
  const before = await entryOf(db, viewer, id)
  // A store can't become a person or the other way round: the update below leaves kind alone.
  if (before.kind !== kindOf(form.type)) refuse('参数有误，请重试')
  const fields = await fieldsOf(db, viewer, form, before)
  // An editor's save keeps a person stopped. Saved by somebody who may settle it, a stopped entry
  // opens again, stores included.
  const stopped = before.stopped && !maySettle(viewer, before)
  await db
    .update(regionUser)
    .set({ ...fields, stopped })
    .where(eq(regionUser.id, id))
  if (before.kind === 'person' && before.phone !== form.phone) await forgetPhone(db, id)
}

/** The phone that somebody had before signs in no more. */
async function forgetPhone(db: Db, id: string) {
  await db.update(regionUser).set({ passwordHash: '' }).where(eq(regionUser.id, id))
  // Sessions that were open for the entry lose it, and viewerOf then finds no row for them.
  await db.update(session).set({ regionUserId: '' }).where(eq(session.regionUserId, id))
}

export async function changeImage(db: Db, viewer: Viewer, id: string, image: string) {
  // Called for its check alone: the update below would change any entry with this id.
  await entryOf(db, viewer, id)
  await db.update(regionUser).set({ image }).where(eq(regionUser.id, id))
}

export async function changePeriod(db: Db, viewer: Viewer, id: string, period: Period) {
  const before = await entryOf(db, viewer, id)
  const type = before.kind === 'store' ? entryKinds.store : entryKinds.person
  const granted = periodFor(viewer, { ...period, type, phone: before.phone }, before)
  await db.update(regionUser).set(granted).where(eq(regionUser.id, id))
}

/** Whoever edits lets people in, but only who rules stops them, lets them go on or deletes them. */
const maySettle = ({ may }: Viewer, { kind }: Pick<Entry, 'kind'>) =>
  kind === 'store' || may === 'rule'

export async function stopEntry(db: Db, viewer: Viewer, id: string, stopped: boolean) {
  // Passes for any store that the viewer finds, but for a person only if the viewer rules.
  if (!maySettle(viewer, await entryOf(db, viewer, id))) refuse('暂无此权限')
  await db.update(regionUser).set({ stopped }).where(eq(regionUser.id, id))
}

/** Whoever asks again, because the answer was lost, is told that it is gone. */
export async function deleteEntry(db: Db, viewer: Viewer, id: string) {
  // The kind is known only from the returned row, so a refusal comes after the delete and needs a
  // transaction around it to undo that. When no row matches, nothing is refused.
  const [entry] = await db
    .delete(regionUser)
    .where(and(eq(regionUser.id, id), seenBy(viewer)))
    .returning({ kind: regionUser.kind })
  if (entry && !maySettle(viewer, entry)) refuse('暂无此权限')
}
