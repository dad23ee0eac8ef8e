import { and, eq, lte } from 'drizzle-orm'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import type { CourierCompany } from '@contract/families/orderApi'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { settings } from '../../settings'
import { noteSigned } from './ship'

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
].map(([name, logisticsCode]) => ({ name: name!, logisticsCode: logisticsCode! }))

export const courierName = (code: string) =>
  courierCompanies.find(({ logisticsCode }) => logisticsCode === code)?.name ?? code

export async function traceOf(db: Db, code: string, number: string): Promise<TrackingResult> {
  const [row] = await db.select().from(courierTrace).where(parcel(code, number))
  return { state: row?.state ?? 0, list: row?.entries ?? [] }
}

const parcel = (code: string, number: string) =>
  and(eq(courierTrace.code, code), eq(courierTrace.number, number))

const signedFor = 6

/** The way of every parcel with the stand-in for the couriers; `after` are minutes since the step before. */
const journey = [
  { after: 0, state: 4, context: '商家已通知快递员上门取件' },
  { after: 5, state: 3, context: '快递员已取件，包裹离开揽收网点' },
  { after: 60, state: 3, context: '包裹已到达分拨中心，正在分拣' },
  { after: 240, state: 3, context: '包裹已到达目的地城市' },
  { after: 60, state: 8, context: '快递员正在派送，请保持电话畅通' },
  { after: 120, state: signedFor, context: '包裹已签收，感谢使用' },
]

const inMinutes = (minutes: number) => new Date(+now() + minutes * 60_000)

/** The trace of a parcel that was sent at some time. */
export function traceSince(sent: Date) {
  let last = +sent
  const done = journey.flatMap(({ after, state, context }) => {
    last += after * 60_000
    return last <= +now() ? [{ state, time: timeText(new Date(last)), context }] : []
  })
  const next = journey[done.length]
  return {
    state: done.at(-1)?.state ?? 0,
    entries: done.toReversed().map(({ time, context }) => ({ time, context })),
    nextTime: next ? inMinutes(next.after) : null,
  }
}

/** The courier learns of a parcel. */
export async function announceParcel(db: Db, code: string, number: string) {
  if (!settings.standIns.couriers) return
  await db
    .insert(courierTrace)
    .values({ code, number, nextTime: inMinutes(journey[0]!.after) })
    .onConflictDoNothing()
}

/** The next thing that happens to a parcel, once its time has come or somebody hurries it. */
export async function moveParcel(db: Db, code: string, number: string, hurried = false) {
  const [row] = await db.select().from(courierTrace).where(parcel(code, number)).for('update')
  const due = row?.nextTime && (hurried || row.nextTime <= now())
  const step = due && journey[row.entries.length]
  if (!step) return
  const next = journey[row.entries.length + 1]
  await db
    .update(courierTrace)
    .set({
      state: step.state,
      entries: [{ time: timeText(now()), context: step.context }, ...row.entries],
      nextTime: next ? inMinutes(next.after) : null,
    })
    .where(parcel(code, number))
  if (step.state === signedFor) await noteSigned(db, code, number)
}

export async function moveParcels(db: Db) {
  const due = await db
    .select({ code: courierTrace.code, number: courierTrace.number })
    .from(courierTrace)
    .where(lte(courierTrace.nextTime, now()))
    .limit(200)
  for (const { code, number } of due) await transaction(db, (tx) => moveParcel(tx, code, number))
}
