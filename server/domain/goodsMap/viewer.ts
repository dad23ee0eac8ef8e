import { and, asc, eq, ne } from 'drizzle-orm'
import type { RegionSession } from '@contract/families/regionUserApi'
import { mapRights, mayOnMap, type MapRight } from '@contract/rules/goodsMap'
import { dayText, now } from '../../clock'
import type { Context } from '../../context'
import type { Db } from '../../db/connection'
import { regionCompany, regionUser, session } from '../../db/schema'
import { refuse } from '../../refusal'

type Asking = Pick<Context, 'db' | 'caller'>

const columns = {
  id: regionUser.id,
  companyId: regionUser.companyId,
  kind: regionUser.kind,
  phone: regionUser.phone,
  startTime: regionUser.startTime,
  endTime: regionUser.endTime,
  stopped: regionUser.stopped,
  may: regionUser.may,
  provinces: regionUser.provinces,
  passwordHash: regionUser.passwordHash,
  company: regionCompany.name,
}

/** Everybody who signs in with this phone, one in each company. */
const peopleWith = (db: Db, phone: string) =>
  db
    .select(columns)
    .from(regionUser)
    .innerJoin(regionCompany, eq(regionCompany.id, regionUser.companyId))
    .where(and(eq(regionUser.phone, phone), ne(regionUser.kind, 'store')))
    .orderBy(asc(regionUser.createTime), asc(regionUser.id))
/** Somebody at a company's map, with their rights and their provinces. */
export type Viewer = Awaited<ReturnType<typeof peopleWith>>[number]

/** The reason why somebody may not look today; "" if they may. */
function reasonToStop({ stopped, startTime, endTime }: Viewer) {
  const today = dayText(now())
  if (stopped) return '您的查询权限已停止'
  if (startTime && today < startTime) return `您的查询权限从${startTime}开始`
  return endTime && today > endTime ? '您的查询权限已到期' : ''
}

export const companiesOf = async (db: Db, phone: string) =>
  (await peopleWith(db, phone)).map(({ companyId, company }) => ({ companyId, company }))

/** The person as whom a phone signs in; without a company the first that lets them in. */
export async function personWith(db: Db, phone: string, company = '') {
  const people = await peopleWith(db, phone)
  if (company) return people.find(({ companyId }) => companyId === company)
  return people.find((person) => !reasonToStop(person)) ?? people[0]
}

export const sessionOf = (viewer: Viewer): RegionSession => ({
  regionUserId: viewer.id,
  phone: viewer.phone,
  companyId: viewer.companyId,
  company: viewer.company,
  jurisdiction: mapRights[viewer.may],
  isPwd: viewer.passwordHash !== '',
})

export async function openMap({ db, caller }: Asking, person: Viewer | undefined) {
  if (!person) return refuse('该手机号没有控货系统的权限')
  const reason = reasonToStop(person)
  if (reason) refuse(reason)
  await db
    .update(session)
    .set({ regionUserId: person.id })
    .where(eq(session.tokenHash, caller.tokenHash))
  return sessionOf(person)
}

/** The caller as a viewer of the map at this moment; refuses those who may not look, or not any more. */
export async function viewerOf({ db, caller }: Asking, needed: MapRight = 'look') {
  const [viewer] = await db
    .select(columns)
    .from(session)
    .innerJoin(regionUser, eq(regionUser.id, session.regionUserId))
    .innerJoin(regionCompany, eq(regionCompany.id, regionUser.companyId))
    .where(eq(session.tokenHash, caller.tokenHash))
  if (!viewer) return refuse('请先登录控货系统')
  const reason = reasonToStop(viewer)
  if (reason) refuse(reason)
  if (!mayOnMap(mapRights[viewer.may], needed)) refuse('暂无此权限')
  return viewer
}

export const seesProvince = (viewer: Viewer, province: string) =>
  viewer.kind === 'administrator' || viewer.provinces.includes(province)
