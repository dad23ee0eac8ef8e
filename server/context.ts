import { accountOf, type Account, type AccountCodes } from '@contract/rules/account'
import type { Db } from './db/connection'

/** The account that the token names. `userId` is "" when nobody is signed in. */
export interface Caller extends Account {
  tokenHash: string
}

interface Kept extends AccountCodes {
  id: string
  phone: string
  removalTime: Date | null
}

/** The phone of an account that was erased: its own may sign up anew. */
export const erasedPhone = (id: string) => `erased ${id}`

/** An account's row in words. */
export const personOf = ({ id, phone, removalTime, ...codes }: Kept) =>
  accountOf({ ...codes, userId: id, isGone: !!removalTime || phone === erasedPhone(id) })

export interface Context {
  /** The transaction of this request; the whole database for reads. */
  db: Db
  caller: Caller
  /** For sessions and records of who did it. */
  device: string
  /** The address that asked, for limits on tries. */
  from: string
  /** Runs after the commit; its failure is logged, the reply is already right. */
  later(work: () => unknown): void
  /** Reaches every open app of a person after the commit, whichever process holds the connection. */
  tell(userId: string, frame: object): void
}
