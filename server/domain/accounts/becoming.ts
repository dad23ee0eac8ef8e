import { codesOf, may, type AccountKind, type Above } from '@contract/rules/account'
import type { Db } from '../../db/connection'
import { changeAccount, lockedPerson } from './accounts'
import { settleEnd, type End } from './leaving'

const hasOwnGoods = (kind: AccountKind) => may(kind, 'publish') && kind !== 'staff'

/** What is over for somebody who was one thing and becomes another. */
function endsOf(was: AccountKind, is: AccountKind) {
  const ends: Record<End, boolean> = {
    ownGoods: hasOwnGoods(was) && !hasOwnGoods(is),
    othersGoods: may(was, 'resell') && was !== is,
    job: was === 'staff',
  }
  return (Object.keys(ends) as End[]).filter((end) => ends[end])
}

/**
 * The one way to another kind of account. What somebody had begun as what they were ends with it, for
 * them and for those below them.
 */
export async function become(
  db: Db,
  userId: string,
  kind: Exclude<AccountKind, 'gone'>,
  above?: Above,
) {
  const was = await lockedPerson(db, userId)
  await changeAccount(db, userId, codesOf(kind, above))
  for (const end of endsOf(was.kind, kind)) await settleEnd(db, end, userId, was.companyId)
}
