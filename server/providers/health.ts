import { sql } from 'drizzle-orm'
import { now } from '../clock'
import type { Db } from '../db/connection'
import { serviceHealth } from '../db/schema'
import { withAdvice } from './advice'

type Health = typeof serviceHealth.$inferSelect

/** The news of each service since it was last written down. */
const seen = new Map<string, Partial<Health>>()
const note = (name: string, news: Partial<Health>) => seen.set(name, { ...seen.get(name), ...news })

export const noteAnswer = (name: string) => note(name, { answeredTime: now(), silentSince: null })

export const noteSilence = (name: string) =>
  note(name, { silentSince: seen.get(name)?.silentSince ?? now() })

/**
 * The operator reads these words, so they hold no secret and nobody's phone. Answers them with what to do
 * about it.
 */
export function noteRefusal(name: string, refusal: string) {
  const said = withAdvice(name, refusal.slice(0, 300))
  note(name, { refusal: said, refusedTime: now() })
  return said
}

/** What 快递100 tells of parcels by itself: it stands on the desk like a service of its own. */
export const parcelNotices = 'Kuaidi100 notices'

/** A parcel has long been on its way, and no notice has told of it. */
export function noteNoNotices() {
  noteSilence(parcelNotices)
  noteRefusal(
    parcelNotices,
    '包裹已有物流信息，却没有收到快递100的推送：请让外网能以 http（80端口）访问 /outside/couriers/notice',
  )
}

/** Writes down how the services answered, for the desk. */
export async function keepHealth(db: Db) {
  const news = [...seen]
  seen.clear()
  for (const [name, health] of news) {
    // It may have been silent before this process noticed, but not since an answer that came later.
    const isLonger = health.silentSince && !health.answeredTime
    const silentSince = isLonger
      ? sql`coalesce(${serviceHealth.silentSince}, ${health.silentSince!.toISOString()}::timestamptz)`
      : health.silentSince
    await db
      .insert(serviceHealth)
      .values({ name, ...health })
      .onConflictDoUpdate({ target: serviceHealth.name, set: { ...health, silentSince } })
  }
}

export async function healthOf(db: Db, names: string[]): Promise<Health[]> {
  await keepHealth(db)
  const kept = await db.select().from(serviceHealth)
  const never = { answeredTime: null, silentSince: null, refusal: '', refusedTime: null }
  return names.map((name) => kept.find((one) => one.name === name) ?? { name, ...never })
}
