import { accountOf, type Account, type AccountCodes } from '@contract/rules/account'
import type { Db } from './db/connection'

/** The account that the token names. `userId` is "" when nobody is signed in. */
export interface Caller extends Account {
  tokenHash: string
}

/** An account's codes in words. */
export const personOf = ({ id, ...codes }: { id: string } & AccountCodes) =>
  accountOf({ ...codes, userId: id })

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
