import { and, eq, isNull } from 'drizzle-orm'
import type { ExpertSettings } from '@contract/families/expertApi'
import { may } from '@contract/rules/account'
import { yuan } from '@contract/rules/money'
import { expertCoupon, expertFault } from '@contract/rules/partner'
import { day, now } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account, expert, expertTerms, shop } from '../../db/schema'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { lockedPerson, readAccount } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { onErase } from '../accounts/leaving'
import { giveCoupon } from '../marketing/gifts'
import { returnAdvance, takesMoneyAhead } from '../wallet/ahead'
import { transfer, type Leg } from '../wallet/ledger'
import { checkPayPassword } from '../wallet/payPassword'
import { onPaid, startPayment } from '../wallet/payments'
import { supplierOf } from './applications'
import { refusalToJoin } from './newcomers'

export const noProgramme = '该店铺尚未开启达人功能'

const year = 365 * day

async function termsOf(db: Db, shopId: string) {
  const [row] = await db.select().from(expertTerms).where(eq(expertTerms.shopId, shopId))
  return row
}

/** The terms on which a shop takes experts; it stays as it is until the transaction has ended. */
async function standingProgramme(db: Db, shopId: string) {
  const [owner] = await db.select().from(account).where(eq(account.id, shopId)).for('share')
  return owner && may(personOf(owner).kind, 'leadExperts') ? termsOf(db, shopId) : undefined
}

export async function expertSettings(db: Db, shopId: string): Promise<ExpertSettings> {
  const terms = await termsOf(db, shopId)
  const [front] = await db.select().from(shop).where(eq(shop.userId, shopId))
  return {
    id: terms?.shopId ?? '',
    thresholdAmount: yuan(terms?.threshold),
    commissionRate: terms ? found(front).expertPercent : '',
    invitationReward: yuan(terms?.invitationReward),
    isPush: !!terms?.coupons,
  }
}

interface Settings {
  threshold: number
  invitationReward: number
  /** In hundredths of a per cent. */
  commission: number
  givesCoupons: boolean
}

/** A shop without goods of its own has nothing that its coupons could buy. */
export async function changeExpertSettings(
  db: Db,
  { userId: shopId, kind }: Caller,
  wish: Settings,
) {
  const { threshold, invitationReward, commission, givesCoupons } = wish
  const fault = expertFault({
    thresholdAmount: yuan(threshold),
    invitationReward: yuan(invitationReward),
    commissionRate: yuan(commission),
  })
  if (fault) refuse(fault)
  const coupons = givesCoupons && may(kind, 'publish') ? threshold / expertCoupon : 0
  const values = { threshold, invitationReward, coupons }
  await db
    .insert(expertTerms)
    .values({ ...values, shopId })
    .onConflictDoUpdate({ target: expertTerms.shopId, set: values })
  await db
    .update(shop)
    .set({ expertPercent: yuan(commission) })
    .where(eq(shop.userId, shopId))
}

export interface Wish {
  shopId: string
  inviterId: string
  /** The price that was shown. */
  total: number
  form: { name: string; phone: string; address: string }
}

/** Answers a provider's order string; from the wallet it is done at once. */
export async function becomeExpert(
  db: Db,
  caller: Caller,
  { form, total, inviterId, ...wish }: Wish,
  payPassword?: string,
) {
  const { userId } = caller
  if (payPassword !== undefined) await checkPayPassword(db, caller, payPassword)
  const { id: shopId } = await supplierOf(db, wish.shopId)
  const terms = (await standingProgramme(db, shopId)) ?? refuse(noProgramme)
  const refusal = await refusalToJoin(db, await lockedPerson(db, userId), 'joinExperts')
  if (refusal) refuse(refusal)
  if (terms.threshold !== total) refuse('达人门槛金已变化，请确认后重新支付')
  const { invitationReward, coupons } = terms
  const agreed: Agreed = { ...form, invitationReward, coupons, shopId, inviterId }
  const id = newId()
  if (payPassword !== undefined || !total) {
    const title = '达人门槛金'
    const paid: Leg = { kind: 'wallet', owner: userId, cents: -total, category: 2, title }
    await admit(db, { id, userId }, agreed, paid)
    return ''
  }
  const order = { provider: 'wechat', purpose: 'expertFee', refId: id, at: shopId } as const
  return startPayment(db, { ...order, agreed, cents: total, userId })
}

onPaid<Agreed>('expertFee', async (db, payment, agreed) => {
  const { refId: id, userId, provider, cents } = payment
  const person = await lockedPerson(db, userId)
  const terms = await standingProgramme(db, agreed.shopId)
  // Paid twice, or they are somebody else meanwhile, or the shop is gone.
  const refusal = terms ? await refusalToJoin(db, person, 'joinExperts') : noProgramme
  if (!terms || refusal) return returnAdvance(db, payment, '达人申请', refusal)
  // It gave up its goods meanwhile, for which the coupons were.
  if (agreed.coupons && !(await takesMoneyAhead(db, agreed.shopId)))
    return returnAdvance(db, payment, '达人申请', '该店铺不再发放达人优惠券')
  await admit(db, { id, userId }, agreed, { kind: 'provider', owner: provider, cents: -cents })
})

/** What the fee brings, whatever the programme is by the time when it is paid. */
interface Agreed extends Pick<typeof expertTerms.$inferSelect, 'invitationReward' | 'coupons'> {
  shopId: string
  inviterId: string
  name: string
  phone: string
  address: string
}

/** The fee is the shop's at once, but for the reward of the one who brought the new expert. */
async function admit(
  db: Db,
  { id, userId }: { id: string; userId: string },
  agreed: Agreed,
  paid: Leg,
) {
  const { shopId, name, phone, address } = agreed
  const price = -paid.cents
  const [inviter] = await db
    .select({ id: expert.userId })
    .from(expert)
    .where(and(isExpert(agreed.inviterId), eq(expert.shopId, shopId)))
  const inviterId = inviter?.id ?? ''
  const reward = inviterId ? Math.min(agreed.invitationReward, price) : 0
  const time = now()
  const record = {
    id,
    userId,
    shopId,
    name,
    phone,
    address,
    createTime: time,
  }
  const { companyId } = await supplierOf(db, shopId)
  await become(db, userId, 'expert', { upperId: shopId, companyId })
  await db.insert(expert).values({ ...record, price, inviterId, reward })
  const gets = { kind: 'wallet' as const, category: 29 }
  await transfer(db, id, [
    paid,
    { ...gets, owner: shopId, cents: price - reward, title: '达人门槛金' },
    { ...gets, owner: inviterId, cents: reward, category: 12, title: '邀请达人奖励' },
  ])
  const coupon = { shopId, amount: expertCoupon, minCondition: 0, paid: expertCoupon }
  const endTime = new Date(+time + year)
  await giveCoupon(db, userId, { ...coupon, startTime: time, endTime }, agreed.coupons)
}

const isExpert = (userId: string) => and(eq(expert.userId, userId), isNull(expert.endTime))

/** Somebody sells for a shop as its expert no more; answers that shop. What they paid stays in its records. */
export async function endExpert(db: Db, userId: string) {
  const [ended] = await db
    .update(expert)
    .set({ endTime: now() })
    .where(isExpert(userId))
    .returning({ shopId: expert.shopId })
  return ended?.shopId
}

/** The same by their own wish, or with their account: the shop hears `why`. */
async function leaveShop(db: Db, userId: string, why: string) {
  const shopId = await endExpert(db, userId)
  if (!shopId) return
  const { name } = await readAccount(db, userId)
  const message = `${name}${why}，不再是您的达人`
  await notify(db, shopId, 'news', '达人已离开', { aboutId: userId, message })
}

onErase('experts', {
  close: (db, userId) => leaveShop(db, userId, '已注销账号'),
  ends: { othersGoods: (db, userId) => leaveShop(db, userId, '已切换为自营店铺') },
  async erase(db, userId) {
    const nobody = { name: '', phone: '', address: '' }
    await db.update(expert).set(nobody).where(eq(expert.userId, userId))
    await db.delete(expertTerms).where(eq(expertTerms.shopId, userId))
  },
})
