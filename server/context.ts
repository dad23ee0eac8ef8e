import type { Db } from './db/connection'

/** Who asks, as the token names them. `userId` is "" when nobody is signed in. */
export interface Caller {
  userId: string
  /** The shop for which they act: the company's for staff, else their own. */
  shopId: string
  /** "0" only buys, "1" sells, "2" sells for others. */
  shopType: string
  sysLevel: string
  companyId: string
  tokenHash: string
}

/** Staff act for their company's shop, everybody else for their own. */
export const shopFor = (person: Record<'id' | 'sysLevel' | 'companyId', string>) =>
  person.sysLevel === '88' && person.companyId ? person.companyId : person.id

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
