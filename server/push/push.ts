import { and, eq, inArray, notExists, or, sql } from 'drizzle-orm'
import type { WebPushError } from 'web-push'
import { hour, now } from '../clock'
import type { Db } from '../db/connection'
import { pushKeys, pushNotice, pushSubscription, session } from '../db/schema'
import { onErase } from '../domain/accounts/leaving'
import { newId } from '../ids'
import { logError } from '../log'
import { settings } from '../settings'

export interface Notice {
  title: string
  text: string
  /** The app's address that a tap opens: "/pages/chat/chatList". */
  open: string
}

onErase('push', { owns: [pushSubscription, pushNotice] })

/** The server's own keys, made at the first start, for all processes and for good. */
export async function serverKeys(db: Db) {
  const isServers = eq(pushKeys.id, 'own')
  const [kept] = await db.select().from(pushKeys).where(isServers)
  if (kept) return kept
  const { generateVAPIDKeys } = await import('web-push')
  await db
    .insert(pushKeys)
    .values({ id: 'own', ...generateVAPIDKeys() })
    .onConflictDoNothing()
  return (await db.select().from(pushKeys).where(isServers))[0]!
}

const services =
  /^(fcm\.googleapis\.com|updates\.push\.services\.mozilla\.com|[\w-]+\.push\.apple\.com|[\w-]+\.notify\.windows\.com)$/

/** Phones name the address themselves, and any other could send this server anywhere. */
function isPushService(endpoint: string) {
  const url = URL.canParse(endpoint) ? new URL(endpoint) : undefined
  if (url?.protocol !== 'https:' || url.username) return false
  if (settings.testMode && url.hostname === 'localhost') return true
  return services.test(url.hostname) && !url.port
}

export async function keepSubscription(
  db: Db,
  caller: { userId: string; tokenHash: string },
  subscription: { endpoint: string; p256dh: string; auth: string },
) {
  if (!isPushService(subscription.endpoint)) return false
  const { userId, tokenHash } = caller
  // The one who used this phone before is no longer reached here.
  await db
    .delete(pushSubscription)
    .where(
      or(
        eq(pushSubscription.endpoint, subscription.endpoint),
        eq(pushSubscription.tokenHash, tokenHash),
      ),
    )
  await db
    .insert(pushSubscription)
    .values({ userId, tokenHash, ...subscription })
    .onConflictDoUpdate({ target: pushSubscription.tokenHash, set: subscription })
  return true
}

const cut = (text: string, most: number) => [...text].slice(0, most).join('')
let database: Db | undefined

/** Answers how to stop. */
export async function startPush(db: Db) {
  await serverKeys(db)
  database = db
  return () => (database = undefined)
}

/**
 * Reaches people whose app is closed, where their phones can be reached. The notice leaves when the
 * transaction has ended well; an open app is told by `tell`.
 */
export async function sendPush(db: Db, to: string | string[], { title, text, open }: Notice) {
  const reachable = await db
    .selectDistinct({ userId: pushSubscription.userId })
    .from(pushSubscription)
    .where(inArray(pushSubscription.userId, [to].flat()))
  if (!reachable.length) return
  // A notice shows two lines, and a push service takes no more than 4 kB.
  const notice = { title: cut(title, 60), text: cut(text, 200), open }
  const rows = reachable.map(({ userId }) => ({ id: newId(), userId, notice, time: now() }))
  await db.insert(pushNotice).values(rows)
  // The transaction takes a moment to end; where it takes longer, the minute's job sends the notice.
  for (const wait of [200, 2000])
    setTimeout(() => {
      if (database) sendWaiting(database).catch((error) => logError('push', error))
    }, wait).unref()
}

const activeSession = and(
  eq(session.tokenHash, pushSubscription.tokenHash),
  eq(session.state, 'active'),
)

/** Each waiting notice is taken by one process, and goes to the phones that are signed in now. */
export async function sendWaiting(db: Db) {
  const notices = await db.delete(pushNotice).returning()
  if (!notices.length) return
  const { sendNotification } = await import('web-push')
  const { publicKey, privateKey } = await serverKeys(db)
  const phones = await db
    .select({ phone: pushSubscription })
    .from(pushSubscription)
    .innerJoin(session, activeSession)
    .where(inArray(pushSubscription.userId, [...new Set(notices.map(({ userId }) => userId))]))
  const sends = notices.flatMap((waiting) =>
    phones
      .filter(({ phone }) => phone.userId === waiting.userId)
      .map(({ phone }) => ({ phone, waiting })),
  )
  const subject = settings.publicUrl.startsWith('https:')
    ? settings.publicUrl
    : 'mailto:push@localhost'
  const options = {
    vapidDetails: { subject, publicKey, privateKey },
    TTL: 24 * 3600,
    urgency: 'high',
    timeout: 10_000,
  } as const
  const send = async ({ phone, waiting }: (typeof sends)[number]) => {
    const { endpoint, p256dh, auth } = phone
    const subscription = { endpoint, keys: { p256dh, auth } }
    await sendNotification(subscription, JSON.stringify(waiting.notice), options).catch(
      async (error: Partial<WebPushError>) => {
        const { statusCode = 503 } = error
        if (statusCode === 404 || statusCode === 410)
          return db.delete(pushSubscription).where(eq(pushSubscription.endpoint, endpoint))
        logError(`push to ${new URL(endpoint).host}`, error)
        // The service is busy, or out of reach: the minute's job sends it again. Later it is no news.
        const isNews = +now() - +waiting.time < hour
        if (isNews && (statusCode >= 500 || statusCode === 429))
          await db.insert(pushNotice).values(waiting)
      },
    )
  }
  while (sends.length) await Promise.all(sends.splice(0, 50).map(send))
}

/** A phone that signed out, or whose account went on elsewhere, is forgotten. */
export const forgetSubscriptions = (db: Db) =>
  db.delete(pushSubscription).where(
    notExists(
      db
        .select({ one: sql`1` })
        .from(session)
        .where(activeSession),
    ),
  )
