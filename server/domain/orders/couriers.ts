import { and, eq, ne, sql } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import type { CourierCompany } from '@contract/families/orderApi'
import { fateOf } from '@contract/rules/tracking'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace } from '../../db/schema'
import { courierService } from '../../providers'
import { refuse } from '../../refusal'
import { settings } from '../../settings'

export const courierCompanies: CourierCompany[] = [
  ['顺丰速运', 'shunfeng'],
  ['中通快递', 'zhongtong'],
  ['圆通速递', 'yuantong'],
  ['申通快递', 'shentong'],
  ['韵达快递', 'yunda'],
  ['极兔速递', 'jtexpress'],
  ['邮政快递包裹', 'youzhengguonei'],
  ['EMS', 'ems'],
  ['京东物流', 'jd'],
  ['德邦快递', 'debangkuaidi'],
  ['百世快递', 'huitongkuaidi'],
  ['天天快递', 'tiantian'],
  ['宅急送', 'zhaijisong'],
  ['优速快递', 'youshuwuliu'],
  ['安能物流', 'annengwuliu'],
  ['跨越速运', 'kuayue'],
  ['邮政标准快递', 'youzhengbk'],
  ['丹鸟', 'danniao'],
  ['中通快运', 'zhongtongkuaiyun'],
  ['顺丰快运', 'shunfengkuaiyun'],
].map(([name, logisticsCode]) => ({ name: name!, logisticsCode: logisticsCode! }))

export const courierName = (code: string) =>
  courierCompanies.find(({ logisticsCode }) => logisticsCode === code)?.name ?? code

export async function traceOf(db: Db, code: string, number: string): Promise<TrackingResult> {
  const [row] = await db.select().from(courierTrace).where(isParcel({ code, number }))
  return { state: row?.state ?? 0, list: row?.entries ?? [] }
}

export interface Label {
  logisticsCode: string
  logisticsNumber: string
}

export async function fateOfParcel(db: Db, { logisticsCode, logisticsNumber }: Label) {
  const { state, list } = await traceOf(db, logisticsCode, logisticsNumber)
  return fateOf(state, list[0]?.context)
}

/** The label of a parcel that came back, or got lost, sends nothing again. */
export async function checkLabel(db: Db, label: Label) {
  if ((await fateOfParcel(db, label)) !== 'comes')
    refuse('该快递单号的包裹已退回或丢失，请填写新的快递单号')
}

export const isParcel = ({ code, number }: { code: string; number: string }) =>
  and(eq(courierTrace.code, code), eq(courierTrace.number, number))

/** A courier has told something of a parcel since then; the stand-in signs for all of its parcels. */
export const heardSince = (time: Date, code: PgColumn, number: PgColumn) => sql`exists (
  select from ${courierTrace} where ${and(
    eq(courierTrace.code, code),
    eq(courierTrace.number, number),
    ne(courierTrace.stage, 'played'),
  )} and ${courierTrace.entries} -> 0 ->> 'time' > ${timeText(time)})`

/** Whoever tells of parcels learns of another one. `phone` is its receiver's or its sender's. */
export async function announceParcel(
  db: Db,
  { logisticsCode, logisticsNumber }: Label,
  phone: string,
) {
  const stage = courierService() ? 'new' : settings.standIns.couriers && 'played'
  if (!stage) return
  await db
    .insert(courierTrace)
    .values({ code: logisticsCode, number: logisticsNumber, phone, stage, nextTime: now() })
    .onConflictDoNothing()
}
