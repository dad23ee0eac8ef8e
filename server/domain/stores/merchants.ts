/*
 * Takes the certification of a merchant from handing in to the decision. An account has one row,
 * which a new try after a refusal overwrites, so no earlier attempts are kept. handInMerchant puts
 * the row into the state asked and decideOnMerchant takes it out again; the others read it for the
 * owner or for the operators. Pictures pass through shownPapers before they are handed out.
 */
import { eq, inArray, type SQL } from 'drizzle-orm'
import type { MerchantCertification } from '@contract/families/userInfoApi'
import {
  applicationSteps,
  overApplications,
  paperStates,
  waitingApplications,
  type ApplicationState,
} from '@contract/rules/application'
import { merchantKinds } from '@contract/rules/merchant'
import { missing } from '@contract/rules/needs'
import { wordOf } from '@contract/rules/steps'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import { isOneOf, longestWaiting, type Page } from '../../db/lists'
import { account, merchant } from '../../db/schema'
import { shownPapers } from '../../media/papers'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { useCode } from '../accounts/codes'
import { onErase } from '../accounts/leaving'
import { stepAll } from '../steps'

type Merchant = typeof merchant.$inferSelect

/** Only who gets the code at that phone hands it in; what is being looked at stays as it is. */
export async function handInMerchant(
  db: Db,
  userId: string,
  { code, ...papers }: MerchantCertification & { code: string },
) {
  // What is needed depends on the kind: in the tests a form of type '2' passes without an account
  // name, while the same form as type '3' is refused for lacking it.
  const lacking = missing(wordOf(merchantKinds, papers.type)!, { ...papers, code })
  if (lacking) refuse(lacking)
  const [before] = await db.select().from(merchant).where(eq(merchant.userId, userId))
  if (before && !overApplications.includes(before.state)) refuse(stands[before.state])
  // Comes after both checks, so a form that is turned down for other reasons doesn't use up the
  // code.
  await useCode(db, papers.phone, '4', code, userId)
  // Clears the reason of an earlier refusal and starts the time anew, as these values also
  // overwrite an existing row.
  const values = { ...papers, state: 'asked', refusal: '', time: now() } as const
  // The state may have changed since it was read above. setWhere looks at it again while writing,
  // so of two forms sent at once the second changes nothing, gets no row back and is refused
  // below.
  const [kept] = await db
    .insert(merchant)
    .values({ ...values, userId })
    .onConflictDoUpdate({
      target: merchant.userId,
      set: values,
      setWhere: inArray(merchant.state, overApplications),
    })
    .returning()
  if (!kept) refuse(stands.asked)
}
const stands: Record<ApplicationState, string> = {
  asked: '您的商户认证正在审核中',
  granted: '您已开通在线收款',
  refused: '您的商户认证未通过审核',
}

const papersOf = ({
  businessLicense,
  cardFront,
  cardBack,
  accountOpeningCertificate,
}: Merchant) => ({ businessLicense, cardFront, cardBack, accountOpeningCertificate })

export async function merchantOf(db: Db, userId: string): Promise<MerchantCertification> {
  const [row] = await db.select().from(merchant).where(eq(merchant.userId, userId))
  // The rest takes in whatever columns are not named here, so a new column that isn't part of the
  // form has to be left out by name.
  const {
    userId: _,
    state: _state,
    refusal: _refusal,
    time: _time,
    ...form
  } = found(row, '您还没有提交商户认证')
  // The shown addresses must be spread last, to cover the stored ones in form.
  return { ...form, ...(await shownPapers(db, papersOf(row!))) }
}

/** The form that was refused last, to be mended; nothing where no refusal stands. */
export async function refusedMerchant(db: Db, userId: string) {
  const [row] = await db.select().from(merchant).where(eq(merchant.userId, userId))
  if (row?.state !== 'refused') return { reason: '', form: null }
  return { reason: row.refusal, form: await merchantOf(db, userId) }
}

/** How far the papers of a merchant got. After a refusal one may begin anew, as if there were none. */
export async function collectionState(db: Db, userId: string) {
  const [row] = await db
    .select({ state: merchant.state })
    .from(merchant)
    .where(eq(merchant.userId, userId))
  // No row and a refused one both give 'none'; otherwise the state of the row decides.
  return paperStates[row && !overApplications.includes(row.state) ? row.state : 'none']
}

/** A page of the papers that were handed in, with pictures that open for an hour. */
export async function merchantsHandedIn(db: Db, which: SQL | undefined, { limit, offset }: Page) {
  // offset is a number of rows here, not a page number that starts at 1 as in the lists of agents
  // and visitors.
  const rows = await db
    .select({ merchant, name: account.name })
    .from(merchant)
    .innerJoin(account, eq(account.id, merchant.userId))
    .where(which)
    .orderBy(...longestWaiting(isOneOf(merchant.state, waitingApplications), merchant.time))
    .limit(limit)
    .offset(offset)
  return Promise.all(
    rows.map(async (row) => ({ ...row, pictures: await shownPapers(db, papersOf(row.merchant)) })),
  )
}

export async function decideOnMerchant(
  db: Db,
  userId: string,
  state: 'granted' | 'refused',
  reason = '',
) {
  const answer = state === 'granted' ? 'grant' : 'refuse'
  const papers = { table: merchant, steps: applicationSteps }
  // The step is taken only from a state that allows it, so a second decision moves no row and ends
  // here, before any reason is written or news sent.
  if (!(await stepAll(db, papers, eq(merchant.userId, userId), answer))) refuse('该商户认证已审核')
  if (answer === 'refuse')
    await db.update(merchant).set({ refusal: reason }).where(eq(merchant.userId, userId))
  // Stays empty without a reason, so the message has no empty brackets; with 照片不清晰 it becomes
  // （照片不清晰）.
  const why = reason && `（${reason}）`
  const message =
    answer === 'grant'
      ? '您的商户认证已通过，在线收款已开通'
      : `您的商户认证未通过审核${why}，请核对资料后重新提交`
  await notify(db, userId, 'news', '商户认证', { message })
}

onErase('merchants', { owns: [merchant] })
