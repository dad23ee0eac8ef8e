import type { Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import type { Caller } from '../context'
import type { Db } from '../db/connection'
import { settings } from '../settings'
import { callerIn, digest } from '../sessions'

/**
 * A page loads its pictures without the headers by which the app says who asks. This tells that somebody
 * is signed in: it names the session, ends with it, and gives no right to read or do anything.
 */
const name = 'member'

export function rememberMember(c: Context, { tokenHash }: Caller) {
  if (getCookie(c, name) === tokenHash) return
  setCookie(c, name, tokenHash, {
    path: '/api',
    httpOnly: true,
    sameSite: 'Strict',
    secure: settings.publicUrl.startsWith('https:'),
  })
}

/** Whether somebody with an account asks, be it by a request or by a picture's address. */
export async function isMember(db: Db, c: Context) {
  const token = c.req.header('token')
  const session = token ? digest(token) : getCookie(c, name)
  if (!session) return false
  return callerIn(db, session).then(
    () => true,
    () => false,
  )
}
