import { and, eq, lte, ne } from 'drizzle-orm'
import { trackingStates } from '@contract/rules/tracking'
import { day, hour, minute, momentOf, now } from '../../clock'
import type { Db } from '../../db/connection'
import { courierTrace } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { logError } from '../../log'
import { courierService } from '../../providers'
import { noteNoNotices } from '../../providers/health'
import type { CourierService, Trace, TraceNotice } from '../../providers/kuaidi100'
import { fateOf, isParcel } from './couriers'
import { followFate } from './failedParcels'
import { noteSigned } from './ship'

type Row = typeof courierTrace.$inferSelect

const after = (time: number) => new Date(+now() + time)
/** The service answers for a number once in half an hour, and follows it four times a month. */
const pauses = [31 * minute, 3 * hour, day]
/** Its notices may have been lost after such a silence. */
const patience = { first: day, next: 3 * day }
/** Nobody asks any more, so nobody's phone is needed. */
const over = { nextTime: null, phone: '' }

/**
 * A parcel that its courier fetches late is followed anew: the service gives it up after three days, and
 * takes its number again half an hour later, four times a month.
 */
const followAnew = ({ rounds }: Row, time: number) =>
  rounds < 4
    ? ({ stage: 'new', tries: 0, nextTime: after(time) } as const)
    : ({ stage: 'asked', ...over } as const)

/** Each question costs money, so none is asked by a user's tap, and few without need. */
export async function askCouriers(database: Db) {
  const service = courierService()
  if (!service) return
  const due = await database
    .select()
    .from(courierTrace)
    .where(and(ne(courierTrace.stage, 'played'), lte(courierTrace.nextTime, now())))
    .orderBy(courierTrace.nextTime)
    .limit(100)
  for (const row of due) {
    const pause = pauses[row.tries]
    // Other processes find the same row: the first one asks.
    const [taken] = await database
      .update(courierTrace)
      .set({ tries: row.tries + 1, nextTime: pause ? after(pause) : null })
      .where(and(isParcel(row), eq(courierTrace.nextTime, row.nextTime!)))
      .returning({ number: courierTrace.number })
    if (!taken) continue
    try {
      await (row.stage === 'new' ? follow : find)(database, service, row)
    } catch (error) {
      // The others wait for the next minute, rather than each for an answer that doesn't come.
      return logError('a parcel', error)
    }
  }
}

async function follow(database: Db, service: CourierService, row: Row) {
  const { state, trouble } = await service.follow(row)
  if (trouble) logError(`the parcel ${row.number}`, trouble)
  if (state === 'later') return
  const followed = {
    stage: 'followed',
    tries: 0,
    rounds: row.rounds + 1,
    nextTime: after(patience.first),
  } as const
  await database
    .update(courierTrace)
    .set(state === 'followed' ? followed : over)
    // Its first notice can be quicker than the answer.
    .where(and(isParcel(row), eq(courierTrace.stage, 'new')))
}

const nothing: Trace = { state: trackingStates.unknown, entries: [] }

async function find(database: Db, service: CourierService, row: Row) {
  const trace = await service.find(row)
  if (trace?.entries.length && row.stage === 'followed') noteNoNotices()
  const isUnfetched = !trace && !row.entries.length
  await transaction(database, async (db) => {
    await db
      .update(courierTrace)
      .set(isUnfetched ? followAnew(row, 2.5 * day) : { stage: 'asked', ...over })
      .where(isParcel(row))
    // At the first time nobody may have fetched it yet.
    await noteTrace(db, row, trace ?? { ...nothing, isGivenUp: row.rounds > 1 })
  })
}

/** The service tells of a parcel: everything until now, maybe twice or after what came later. */
export async function hearOfParcel(db: Db, notice: TraceNotice) {
  const row = await noteTrace(db, notice, notice)
  if (!row || row.stage === 'asked') return
  const isSigned = notice.state === trackingStates.signedFor
  const next = { nextTime: after(notice.isGivenUp ? 0 : patience.next) }
  const isUnfetched = notice.isGivenUp && !notice.entries.length
  await db
    .update(courierTrace)
    .set(
      isUnfetched
        ? followAnew(row, 31 * minute)
        : { stage: 'told', tries: 0, ...(isSigned ? over : next) },
    )
    .where(isParcel(row))
}

/** Answers the parcel where that was news. */
async function noteTrace(
  db: Db,
  parcel: { code: string; number: string },
  { state, entries, isGivenUp = false }: Trace & Partial<TraceNotice>,
) {
  const [row] = await db
    .select()
    .from(courierTrace)
    .where(and(isParcel(parcel), ne(courierTrace.stage, 'played')))
    .for('update')
  if (!row || entries.length < row.entries.length) return undefined
  const told = { state, entries, unseen: row.unseen || (isGivenUp && !entries.length) }
  await db.update(courierTrace).set(told).where(isParcel(row))
  const fate = fateOf({ ...row, ...told })
  if (fate !== fateOf(row))
    await followFate(db, { logisticsCode: row.code, logisticsNumber: row.number }, fate)
  if (state === trackingStates.signedFor) {
    const time = momentOf(entries[0]?.time ?? '')
    await noteSigned(db, row, time < now() ? time : now())
  }
  return row
}
