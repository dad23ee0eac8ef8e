import { and, eq, isNotNull, lt } from 'drizzle-orm'
import { replyCodes } from '@contract/reply'
import { now } from '../../clock'
import { erasedPhone } from '../../context'
import type { Db } from '../../db/connection'
import { account, session, smsCode } from '../../db/schema'
import { eachAlone, transaction } from '../../db/transaction'
import { forgetUnnamedFiles } from '../../media/unnamed'
import { askFirst, CountedRefusal, Refusal, refuse } from '../../refusal'
import { endSessionsOf } from '../../sessions'
import { changeAccount, lockedPerson, removedAt } from './accounts'
import { leavings } from './leaving'

/** Why an account can't go yet; one line a subject. */
async function tiesOf(db: Db, userId: string) {
  const ties: string[] = []
  for (const { tie } of leavings.values()) ties.push((await tie?.(db, userId)) ?? '')
  return ties.filter(Boolean).join('\n')
}

/**
 * The shop closes at once, since from now on nobody can sign in to serve its buyers. `agreed` is the
 * question to which the owner has said yes; without it nothing is forgone.
 */
export async function askRemoval(db: Db, userId: string, agreed?: string) {
  for (const { settle } of leavings.values()) await settle?.(db, userId)
  const refusal = await transaction(db, async (part) => {
    // Whoever begins something with them meanwhile waits, and hears that they have gone.
    await lockedPerson(part, userId)
    const questions: string[] = []
    for (const { close } of leavings.values()) questions.push((await close?.(part, userId)) || '')
    if (agreed !== undefined)
      for (const { forgo } of leavings.values()) questions.push((await forgo?.(part, userId)) ?? '')
    const ties = await tiesOf(part, userId)
    if (ties) refuse(ties)
    const question = `${questions.join('')}确定注销吗？`
    if (agreed !== undefined && questions.some(Boolean) && question !== agreed) askFirst(question)
    await changeAccount(part, userId, { removalTime: now() })
    await endSessionsOf(part, userId)
  }).catch((error) => (error instanceof Refusal ? error : Promise.reject(error)))
  // Until the owner has said yes nothing has happened.
  if (refusal?.code === replyCodes.asks) throw refusal
  if (refusal) throw new CountedRefusal(refusal.message, refusal.code)
}

/** Erases the accounts whose time has come. */
export async function eraseRemovedAccounts(db: Db) {
  const asked = await db
    .select({ id: account.id })
    .from(account)
    .where(and(isNotNull(account.removalTime), lt(account.removalTime, now())))
  let erased = 0
  await eachAlone(db, 'account', asked, async (tx, { id }) => {
    const [row] = await tx.select().from(account).where(eq(account.id, id)).for('update')
    if (!row?.removalTime || removedAt(row.removalTime) > now()) return
    // What others have begun with them since the owner's yes is settled as that said.
    for (const { forgo } of leavings.values()) await forgo?.(tx, id)
    // An order may have been on its way when the account was given up: it is waited for.
    if (await tiesOf(tx, id)) return
    await eraseAccount(tx, id, row.phone)
    erased++
  })
  // Their pictures go at once; a shop that sells the same goods keeps those it names.
  if (erased) await forgetUnnamedFiles(db)
}

async function eraseAccount(db: Db, id: string, phone: string) {
  const nothing = { passwordHash: '', payPasswordHash: '', head: '', autograph: '', telephone: '' }
  const nobody = { wechat: '', wechatImage: '', wechatName: '', birthday: '', sex: '' }
  const alone = { sysLevel: '99', companyId: '', jumpShopId: '', staffName: '', isExpert: false }
  await changeAccount(db, id, {
    ...nothing,
    ...nobody,
    ...alone,
    phone: erasedPhone(id),
    name: '已注销用户',
    openId: '',
    unionId: '',
    removalTime: null,
  })
  await db.delete(session).where(eq(session.userId, id))
  await db.delete(smsCode).where(eq(smsCode.phone, phone))
  for (const { owns = [], erase } of leavings.values()) {
    for (const own of owns) await db.delete(own).where(eq(own.userId, id))
    await erase?.(db, id)
  }
}
