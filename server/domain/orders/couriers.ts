import { and, eq, isNull, ne, sql } from 'drizzle-orm'
import type { PgColumn } from 'drizzle-orm/pg-core'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import type { CourierCompany } from '@contract/families/orderApi'
import { byHand, isByHand, trackingStates } from '@contract/rules/tracking'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace } from '../../db/schema'
import { courierService } from '../../providers'
import { refuse } from '../../refusal'
import { settings } from '../../settings'

const couriers = [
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

export const courierCompanies: CourierCompany[] = [byHand, ...couriers]

export const courierName = (code: string) =>
  courierCompanies.find(({ logisticsCode }) => logisticsCode === code)?.name ?? code

export async function traceOf(db: Db, code: string, number: string): Promise<TrackingResult> {
  const [row] = await db.select().from(courierTrace).where(isParcel({ code, number }))
  return { state: row?.state ?? 0, list: row?.entries ?? [] }
}

type Trace = typeof courierTrace.$inferSelect

export interface Label {
  logisticsCode: string
  logisticsNumber: string
}

/**
 * Where a parcel is: on its way to its receiver, as far as anybody knows; going back to its sender; or gone.
 * `awaited`: no courier has told anything yet. `unseen`: none knows its number, though the service has looked for
 * it for days.
 */
export type Fate = 'comes' | 'returns' | 'lost' | 'awaited' | 'unseen' | 'handedOver'

export function fateOf({ state, stage, entries, unseen, nextTime }: Trace): Fate {
  const [latest] = entries
  if (latest) {
    if (state === trackingStates.refused || state === trackingStates.returned) return 'returns'
    // A parcel in trouble is brought later, unless its courier says that it is gone.
    const isLost = state === trackingStates.troubled && /丢失|遗失/.test(latest.context)
    return isLost ? 'lost' : 'comes'
  }
  if (!courierService() || stage === 'played') return 'comes'
  if (unseen) return 'unseen'
  // A service that refuses to look for it knows nothing of it either way.
  return nextTime ? 'awaited' : 'comes'
}

export async function fateOfParcel(db: Db, label: Label): Promise<Fate> {
  if (isByHand(label)) return 'handedOver'
  const { logisticsCode: code, logisticsNumber: number } = label
  const [row] = await db.select().from(courierTrace).where(isParcel({ code, number }))
  return row ? fateOf(row) : 'comes'
}

/** Refuses a number that no courier gives: the service wouldn't look for it, and nobody would learn the truth. */
export function checkNumber({ logisticsNumber }: Pick<Label, 'logisticsNumber'>) {
  const service = courierService()
  if (service && !service.isNumber(logisticsNumber)) refuse('快递单号有误，请核对后重新填写')
}

/** Nobody will receive a parcel with this label, nor anything else that is sent with it. */
export const isBroughtBack = async (db: Db, label: Label) =>
  ['returns', 'lost'].includes(await fateOfParcel(db, label))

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
  if (!stage || isByHand({ logisticsCode })) return
  await db
    .insert(courierTrace)
    .values({ code: logisticsCode, number: logisticsNumber, phone, stage, nextTime: now() })
    // Where nobody knew it, the courier may have fetched it by now.
    .onConflictDoUpdate({
      target: [courierTrace.code, courierTrace.number],
      set: { stage: 'new', tries: 0, nextTime: now() },
      setWhere: and(courierTrace.unseen, isNull(courierTrace.nextTime)),
    })
}
