/*
 * Creates accounts and signs them in. A new account gets its shop and library under the same id,
 * so its own row is stored first; signing in reads the account, opens a session for the device and
 * returns the token with the account's details.
 */
import type { SessionUser } from '@contract/families/loginApi'
import { eq } from 'drizzle-orm'
import { now } from '../clock'
import type { Db } from '../db/connection'
import { account, shop } from '../db/schema'
import { newId } from '../ids'
import { found } from '../refusal'
import { openSession } from '../sessions'
import { startLibrary } from './library'

type NewAccount = Partial<typeof account.$inferInsert> & { phone: string; name: string }

/** Makes an account with its shop. */
export async function createAccount(db: Db, values: NewAccount) {
  const id = values.id ?? newId()
  // Given values override the two defaults before them. The id comes last, so that an undefined
  // one in values can't displace the new id.
  const [row] = await db
    .insert(account)
    .values({ shopType: '1', createTime: now(), ...values, id })
    .returning()
  await db.insert(shop).values({ userId: id })
  await startLibrary(db, id)
  return row!
}

/** Signs an account in on this device and answers the record that the phone keeps. */
export async function signIn(db: Db, userId: string, device: string): Promise<SessionUser> {
  const [row] = await db.select().from(account).where(eq(account.id, userId))
  const user = found(row, '账号不存在')
  const token = await openSession(db, userId, device)
  return {
    userId,
    token,
    isCompany: user.companyId ? '1' : '0',
    sysLevel: user.sysLevel,
    companyId: user.companyId,
    staffName: user.staffName,
    shopType: user.shopType,
    accountType: user.accountType,
    head: user.head,
    name: user.name,
  }
}
