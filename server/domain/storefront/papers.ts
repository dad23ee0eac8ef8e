/*
 * Keeps the certificates of a shop: handing them in, showing them and deciding on them. The papers
 * are in one table and their state is on the shop, where it moves to 'asked' when they are handed
 * in and from there to 'granted' or 'refused'. Both moves are conditional updates that check the
 * old state as they write the new one, so of two requests at once the second is refused.
 */
import { and, eq, ne, type SQL } from 'drizzle-orm'
import type { ShopCertificate } from '@contract/families/userInfoApi'
import { paperStates, waitingApplications } from '@contract/rules/application'
import { now } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf, longestWaiting, type Page } from '../../db/lists'
import { account, certificate, shop } from '../../db/schema'
import { shownPapers } from '../../media/papers'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { shopOf } from './shops'

type Papers = Omit<typeof certificate.$inferInsert, 'userId' | 'time'>

/** Shown to the owner and to the operator who looks at them, to nobody else. */
const secret = { cardFront: '', cardBack: '', bankCar: '', bankPhone: '', userPhone: '' }
const nothing = { realName: '', businessLicense: '', ...secret }

/** Others see approved papers only, and of these the name and the licence. */
export async function certificateOf(db: Db, caller: Caller, id: string): Promise<ShopCertificate> {
  const { seller, settings } = await shopOf(db, id)
  // The state is told to everybody, translated to the code of the contract, even where the papers
  // stay hidden.
  const certificatesState = paperStates[settings.certificatesState]
  const isOwner = seller.id === caller.userId
  const [papers] = await db.select().from(certificate).where(eq(certificate.userId, seller.id))
  // The answer keeps its shape with empty texts, both when there are no papers and when a stranger
  // asks before approval.
  if (!papers || !(isOwner || settings.certificatesState === 'granted'))
    return { ...nothing, certificatesState }
  const { realName, businessLicense, bankPhone, usualPhone: userPhone } = papers
  const open = { realName, businessLicense, certificatesState }
  if (!isOwner) return { ...secret, ...open }
  const { cardFront, cardBack, bankCard: bankCar } = papers
  // Only the owner gets this far, so the card pictures are prepared for nobody else.
  const cards = await shownPapers(db, { cardFront, cardBack, bankCar })
  return { ...open, ...cards, bankPhone, userPhone }
}

/** Papers that the operator is looking at can't be changed. */
export async function handInPapers(db: Db, userId: string, papers: Papers) {
  // The state is claimed before the papers are written, so they can't change under review.
  // Approved papers may be handed in again, but are then hidden from others until the next
  // approval. A user without a shop row gets the same refusal.
  const [open] = await db
    .update(shop)
    .set({ certificatesState: 'asked' })
    .where(and(eq(shop.userId, userId), ne(shop.certificatesState, 'asked')))
    .returning({ userId: shop.userId })
  if (!open) refuse('资料正在审核中，请耐心等待')
  // The time is set anew on each handing in, and a second one replaces the user's row instead of
  // adding another.
  const values = { ...papers, time: now() }
  await db
    .insert(certificate)
    .values({ ...values, userId })
    .onConflictDoUpdate({ target: certificate.userId, set: values })
}

/** A page of the papers that were handed in. */
export const handedIn = (db: Db, which: SQL | undefined, { limit, offset }: Page) =>
  db
    .select({ papers: certificate, name: account.name, state: shop.certificatesState })
    .from(certificate)
    .innerJoin(shop, eq(shop.userId, certificate.userId))
    .innerJoin(account, eq(account.id, certificate.userId))
    .where(which)
    .orderBy(
      ...longestWaiting(isOneOf(shop.certificatesState, waitingApplications), certificate.time),
    )
    .limit(limit)
    .offset(offset)

export async function decideOnPapers(db: Db, userId: string, state: 'granted' | 'refused') {
  // Only papers in the state 'asked' can be decided on, so the notice below goes out once for each
  // handing in.
  const [decided] = await db
    .update(shop)
    .set({ certificatesState: state })
    .where(and(eq(shop.userId, userId), eq(shop.certificatesState, 'asked')))
    .returning({ userId: shop.userId })
  if (!decided) refuse('该资料已审核')
  const message =
    state === 'granted'
      ? '您提交的资质证照已审核通过'
      : '您提交的资质证照未通过审核，请修改后重新提交'
  await notify(db, userId, 'news', '资质证照', { message })
}
