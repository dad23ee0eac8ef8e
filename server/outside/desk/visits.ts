/*
 * Opens, checks and ends visits to the desk, and keeps the record of deeds done there. enter gives
 * the browser a random token in a signed cookie and stores just its digest; isInside and leave
 * find the visit again by digesting the token from the cookie. A visit is open while its row has
 * no endTime and is less than twelve hours old.
 */
import { randomBytes } from 'node:crypto'
import { and, desc, eq, gt, isNull } from 'drizzle-orm'
import type { Context } from 'hono'
import { deleteCookie, getSignedCookie, setSignedCookie } from 'hono/cookie'
import { ago, now, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { deskRecord, deskSession } from '../../db/schema'
import { clientAddress } from '../../http/address'
import { newId } from '../../ids'
import { CountedRefusal } from '../../refusal'
import { digest } from '../../sessions'
import { settings } from '../../settings'
import { countTry, forgetTries } from '../../domain/accounts/tries'
import { table, type DeskPage } from './parts'
import { deskPassword, isDeskPassword } from './password'

/**
 * In seconds, as maxAge of a cookie wants it; since multiplies by 1000 because ago takes
 * milliseconds.
 */
const halfDay = 12 * 3600
export const cookie = {
  path: '/desk',
  httpOnly: true,
  sameSite: 'Strict',
  secure: settings.publicUrl.startsWith('https:'),
} as const

/**
 * A function and not a constant, since the bound has to move along with the clock.
 */
const since = () => ago(halfDay * 1000)

export const records: DeskPage = {
  path: 'records',
  title: '操作记录',
  async show(db) {
    const rows = await db.select().from(deskRecord).orderBy(desc(deskRecord.time)).limit(200)
    return table(
      ['时间', '操作', '来自', '设备'],
      rows.map(({ time, deed, address, device }) => [timeText(time), deed, address, device]),
      '还没有操作记录',
    )
  },
}

/** Writes down what is done at the desk, and from where; in the transaction that does it. */
export const note = (db: Db, c: Context, deed: string) =>
  db.insert(deskRecord).values({
    id: newId(),
    time: now(),
    deed,
    address: clientAddress(c),
    device: c.req.header('user-agent')?.slice(0, 300) ?? '',
  })

/** Lets whoever knows the password in. A new password ends everybody's visit. */
export async function enter(db: Db, c: Context, password: string) {
  const address = clientAddress(c)
  const aim = `desk ${address}`
  // The try is counted before the password is compared, so after too many guesses even the right
  // password is refused for a while.
  await countTry(db, aim)
  // Strangers at a thousand addresses share their tries; where the desk was used lately it opens.
  const [before] = await db
    .select()
    .from(deskSession)
    .where(eq(deskSession.address, address))
    .limit(1)
  // This count is shared by addresses without an earlier visit, and a successful entry clears just
  // the address's own count, not this one.
  if (!before) await countTry(db, 'desk', { most: 100 })
  if (!isDeskPassword(password)) throw new CountedRefusal('密码不正确')
  await forgetTries(db, aim)
  const token = randomBytes(24).toString('base64url')
  await db.insert(deskSession).values({ tokenHash: digest(token), address, createTime: now() })
  await note(db, c, '进入')
  // The password is also the signing key, so cookies signed under an old password no longer
  // verify.
  await setSignedCookie(c, 'desk', token, deskPassword(), { ...cookie, maxAge: halfDay })
}

const ownVisit = async (c: Context) => {
  const token = await getSignedCookie(c, deskPassword(), 'desk')
  // A missing cookie and one with a bad signature both end up as undefined here.
  return token ? eq(deskSession.tokenHash, digest(token)) : undefined
}

export async function isInside(db: Db, c: Context) {
  const own = await ownVisit(c)
  // The function and() drops an undefined condition, so without the test of own below, any open
  // visit of somebody else would let the caller in.
  const open = and(own, isNull(deskSession.endTime), gt(deskSession.createTime, since()))
  return Boolean(own) && (await db.$count(deskSession, open)) > 0
}

export async function leave(db: Db, c: Context) {
  const own = await ownVisit(c)
  await db.update(deskSession).set({ endTime: now() }).where(own)
  await note(db, c, '退出')
  deleteCookie(c, 'desk', cookie)
}
