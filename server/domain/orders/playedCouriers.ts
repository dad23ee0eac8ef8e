/*
 * Lets parcels travel along a fixed list of steps by the clock alone. A trace starts with the
 * steps that are already past, and moveParcels then pushes due rows one step on. The number of
 * entries in a row is also its place in the list, so a step must add exactly one entry.
 */
import { and, eq, lte } from 'drizzle-orm'
import { trackingStates } from '@contract/rules/tracking'
import { now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { isParcel } from './couriers'
import { noteSigned } from './ship'

/** The way of every parcel with the stand-in for the couriers; `after` are minutes since the step before. */
const journey = [
  { after: 0, state: 4, context: '商家已通知快递员上门取件' },
  { after: 5, state: 3, context: '快递员已取件，包裹离开揽收网点' },
  { after: 60, state: 3, context: '包裹已到达分拨中心，正在分拣' },
  { after: 240, state: 3, context: '包裹已到达目的地城市' },
  { after: 60, state: 8, context: '快递员正在派送，请保持电话畅通' },
  { after: 120, state: trackingStates.signedFor, context: '包裹已签收，感谢使用' },
]

const inMinutes = (minutes: number) => new Date(+now() + minutes * 60_000)

/** The trace of a parcel that was sent at some time. */
export function traceSince(sent: Date) {
  // The waits add up from the sending: 0, 5, 65, 305, 365 and 485 minutes. A parcel sent 70
  // minutes ago has three entries and waits for the fourth step.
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

const isPlayed = (parcel: { code: string; number: string }) =>
  and(isParcel(parcel), eq(courierTrace.stage, 'played'))

/** The next thing that happens to a parcel, once its time has come or somebody hurries it. */
export async function moveParcel(db: Db, code: string, number: string, hurried = false) {
  // The lock lasts until the caller's transaction ends, so a second call waits and then reads the
  // moved row instead of taking the same step twice.
  const [row] = await db.select().from(courierTrace).where(isPlayed({ code, number })).for('update')
  // Hurrying skips the wait but not the end: a null nextTime stops a parcel that has made its last
  // step.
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
    .where(isParcel({ code, number }))
  if (step.state === trackingStates.signedFor) await noteSigned(db, { code, number }, now())
}

export async function moveParcels(db: Db) {
  // Null never satisfies the comparison, so finished parcels drop out; what exceeds 200 stays due
  // for a later call.
  const due = await db
    .select({ code: courierTrace.code, number: courierTrace.number })
    .from(courierTrace)
    .where(and(eq(courierTrace.stage, 'played'), lte(courierTrace.nextTime, now())))
    .limit(200)
  for (const { code, number } of due) await transaction(db, (tx) => moveParcel(tx, code, number))
}
