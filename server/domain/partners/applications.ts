import { and, desc, eq, getTableColumns, inArray, lt, ne, sql, type SQL } from 'drizzle-orm'
import { isGoneWords, may } from '@contract/rules/account'
import {
  answerTo,
  partnerSteps,
  waitingApplications,
  type ApplicationState,
  type PartnerState,
} from '@contract/rules/application'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { paymentCodes } from '@contract/rules/mallOrder'
import { ago, day, now } from '../../clock'
import { personOf, type Caller } from '../../context'
import type { Db } from '../../db/connection'
import { forgetWishes } from '../../db/once'
import { account, partnership, shop } from '../../db/schema'
import { eachAlone } from '../../db/transaction'
import { seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { checkHere, lockedPerson, readAccount } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { onErase } from '../accounts/leaving'
import { takeStep, type Machine } from '../steps'
import { rewardCategory } from '../wallet/claims'
import { owed } from '../wallet/goodsMoney'
import { returnAdvance, takesMoneyAhead } from '../wallet/ahead'
import { transfer } from '../wallet/ledger'
import { checkPayPassword } from '../wallet/payPassword'
import { comesBack, onPaid, startPayment } from '../wallet/payments'
import { giveBack, payIn, release, totalOf, type Source } from '../wallet/shares'
import { refusalToJoin } from './newcomers'
import { feeOf, partnerTermsOf } from './terms'

type Partnership = typeof partnership.$inferSelect
const providers = ['alipay', 'wechat'] as const

export const machine: Machine<PartnerState> = {
  table: partnership,
  steps: partnerSteps,
  stands: {
    asked: '申请正在审核中',
    granted: '该申请已通过',
    refused: '该申请已拒绝',
    ended: '对方已不再是您的合伙人',
  },
}

/** The shop whose partners those of a shop are: staff have none of their own. */
export async function supplierOf(db: Db, shopId: string) {
  const [row] = await db
    .select({ person: account, open: shop.openDistribution })
    .from(account)
    .innerJoin(shop, eq(shop.userId, account.id))
    .where(eq(account.id, shopId))
  const { person, open } = found(row, '店铺不存在')
  const owner = personOf(person)
  if (owner.shopId !== shopId) return supplierOf(db, owner.shopId)
  return { id: shopId, name: person.name, companyId: person.companyId, kind: owner.kind, open }
}

/** The reason why nobody can become a partner of a shop at present; "" where they can. */
export const closedTo = ({ kind, open }: Awaited<ReturnType<typeof supplierOf>>) =>
  may(kind, 'publish') && open ? '' : '卖家未开通合伙人功能'

/** The latest application to a shop; undefined before the first one, and once a partnership has ended. */
export async function applicationTo(db: Db, partnerId: string, supplierId: string) {
  const [row] = await db
    .select({
      ...getTableColumns(partnership),
      state: sql<ApplicationState>`${partnership.state}`,
    })
    .from(partnership)
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        eq(partnership.supplierId, supplierId),
        ne(partnership.state, 'ended'),
      ),
    )
    .orderBy(desc(partnership.createTime))
    .limit(1)
  return row
}

export interface Wish {
  shopId: string
  payType: Partnership['payType']
  payPassword: string
  /** The price that the applicant was shown, how much of it comes back, and with which part a piece. */
  total?: number
  agencyFee?: number
  single?: number
  /** The partner who brought the applicant. */
  inviterId?: string
  form: Pick<Partnership, 'name' | 'phone' | 'wechat' | 'address'> & { message?: string }
}

const differs = (shown: number | undefined, set: number) => shown !== undefined && shown !== set

/**
 * Somebody wants to sell for a shop and pays what its owner has set. The application reaches the owner
 * once it is paid, or at once where the two settle that themselves. Answers a provider's order string.
 */
export async function apply(db: Db, caller: Caller, wish: Wish) {
  const { payType, form } = wish
  if (payType === paymentCodes.wallet) await checkPayPassword(db, caller, wish.payPassword)
  const supplier = await supplierOf(db, wish.shopId)
  if (supplier.id === caller.userId) refuse('这是您自己的店铺')
  const closed = closedTo(supplier) || (await refusalToJoin(db, caller, 'join'))
  if (closed) refuse(closed)
  await checkFree(db, caller.userId, supplier.id)
  const terms = await partnerTermsOf(db, supplier.id)
  if (terms.price === null) refuse('该店铺还没有设置合伙人门槛金，请联系店家')
  const { price, agencyFee } = feeOf(terms)
  if (
    differs(wish.total, price + agencyFee) ||
    differs(wish.agencyFee, agencyFee) ||
    differs(wish.single, terms.single)
  )
    refuse('合伙人款项已变化，请回到款项说明页重新确认')

  const id = newId()
  const inviterId = await inviterOf(db, caller.userId, supplier.id, wish.inviterId)
  const agreed: Agreed = {
    ...form,
    supplierId: supplier.id,
    payType,
    price,
    agencyFee,
    single: terms.single,
    inviterId,
    reward: inviterId ? terms.invitationReward : 0,
  }
  const asked = { id, partnerId: caller.userId }
  const cents = price + agencyFee
  const provider = providers.find((name) => paymentCodes[name] === payType)
  if (cents && provider)
    return startPayment(db, {
      provider,
      purpose: 'partnerFee',
      refId: id,
      agreed,
      at: supplier.id,
      cents,
      userId: caller.userId,
    })
  await handIn(db, { ...asked, ...agreed }, payType === paymentCodes.wallet && { source: 'wallet' })
  return ''
}

/** The form, and the terms under which it was applied for. */
type Agreed = Wish['form'] &
  Pick<Partnership, 'supplierId' | 'payType' | 'price' | 'agencyFee' | 'single'> &
  Pick<Partnership, 'inviterId' | 'reward'>

const locked = async (db: Db, id: string) => {
  const [row] = await db.select().from(partnership).where(eq(partnership.id, id)).for('update')
  return found(row, '申请不存在')
}

async function checkFree(db: Db, partnerId: string, supplierId: string) {
  const before = await applicationTo(db, partnerId, supplierId)
  if (before?.state === 'asked') refuse('您已提交申请，请等待店家审核')
  if (before?.state === 'granted') refuse('您已经是该店铺的合伙人')
}

/** Only a partner of this shop is rewarded for bringing another one. */
async function inviterOf(db: Db, partnerId: string, supplierId: string, inviterId = '') {
  if (!inviterId || inviterId === partnerId) return ''
  const inviter = await applicationTo(db, inviterId, supplierId)
  return inviter?.state === 'granted' ? inviterId : ''
}

/** The owner hears of the application now. The payment is held until the decision. */
async function handIn(
  db: Db,
  application: Agreed & Pick<Partnership, 'id' | 'partnerId'>,
  paid: false | Omit<Source, 'cents'>,
) {
  const { id, partnerId, supplierId, price, agencyFee, name } = application
  // The new one takes the place of one that was refused.
  await db
    .delete(partnership)
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        eq(partnership.supplierId, supplierId),
        eq(partnership.state, 'refused'),
      ),
    )
  await db.insert(partnership).values({ ...application, state: 'asked', createTime: now() })
  const cents = price + agencyFee
  if (paid && cents)
    await payIn(
      db,
      { ofId: id, payerId: partnerId, title: '合伙人货款及品牌代理金' },
      [{ ...paid, cents }],
      [{ supplierId, parts: [{ userId: supplierId, role: 'advance', cents }] }],
    )
  await notify(db, supplierId, 'partnerApplied', '合伙人申请', {
    aboutId: partnerId,
    message: `${name}申请成为您的合伙人，请及时审核`,
  })
}

onPaid<Agreed>('partnerFee', async (db, payment, agreed) => {
  const { id, refId, userId: partnerId, provider } = payment
  const { supplierId } = agreed
  const title = '合伙人申请'
  const other = await applicationTo(db, partnerId, supplierId)
  // Paid in two ways, or too late: for this applicant, or for the shop.
  if (other && other.state !== 'refused') return returnAdvance(db, payment, title, '您已提交过申请')
  if (!(await takesMoneyAhead(db, supplierId))) return returnAdvance(db, payment, title)
  const refusal = await refusalToJoin(db, await lockedPerson(db, partnerId), 'join')
  if (refusal) return returnAdvance(db, payment, title, refusal)
  const application = { ...agreed, id: refId, partnerId }
  await handIn(db, application, { source: provider, sourceId: id })
})

async function received(db: Db, { userId }: Caller, id: string) {
  const application = await locked(db, id)
  return application.supplierId === userId ? application : refuse('申请不存在')
}

/** All that was paid with an application goes back the way it came; answers that in words. */
async function payBack(db: Db, { id, partnerId }: Partnership) {
  await forgetWishes(db, partnerId, [
    'shoppingMall/distributorApplication',
    'shoppingMall/distributorApplicationByCompany',
  ])
  const { returned } = await giveBack(db, id, {}, '合伙人申请退款')
  return returned[0] ? `，${sumText(yuan(totalOf(returned)))}${comesBack(returned[0].source)}` : ''
}

const isWaiting = inArray(partnership.state, waitingApplications)

/** Ends applications that nobody has decided about, and tells both sides why. */
async function endApplications(db: Db, which: SQL, why: string) {
  const waiting = await db
    .select()
    .from(partnership)
    .where(and(which, isWaiting))
    .orderBy(partnership.id)
    .for('update')
  for (const application of waiting) {
    const { name, partnerId, supplierId } = application
    await takeStep(db, machine, [application], 'refuse', { examineTime: now() })
    const supplier = await readAccount(db, supplierId)
    const said = `的合伙人申请已结束：${why}${await payBack(db, application)}`
    for (const [userId, aboutId, whose] of [
      [partnerId, supplierId, `您对${supplier.name}`],
      [supplierId, partnerId, name],
    ] as const)
      await notify(db, userId, 'news', '合伙人申请', { aboutId, message: whose + said })
  }
}

/** So long the money of an applicant is held for an answer. */
const daysToAnswer = 7

export async function endForgottenApplications(db: Db) {
  const isForgotten = and(
    isWaiting,
    ne(partnership.payType, paymentCodes.parties),
    lt(partnership.createTime, ago(daysToAnswer * day)),
  )
  const due = await db
    .select({ id: partnership.id })
    .from(partnership)
    .where(isForgotten)
    .limit(500)
  const why = `店家${daysToAnswer}天内没有处理`
  await eachAlone(db, 'application', due, (tx, { id }) =>
    endApplications(tx, eq(partnership.id, id), why),
  )
}

export async function decideApplication(db: Db, caller: Caller, id: string, code: '2' | '3') {
  const application = await received(db, caller, id)
  const { partnerId, payType } = application
  const supplier = await supplierOf(db, caller.userId)
  const answer = answerTo(code)
  if (answer === 'grant') feeOf(await partnerTermsOf(db, supplier.id))
  await takeStep(db, machine, [application], answer, { examineTime: now() })
  if (answer === 'refuse') {
    const money = await payBack(db, application)
    return tellApplicant(db, supplier, partnerId, 'partnerRefused', `未通过您的合伙人申请${money}`)
  }

  const person = await lockedPerson(db, partnerId)
  // Meanwhile they may have begun to sell products of their own.
  if (await refusalToJoin(db, person, 'join')) refuse('对方已有其他身份，不能成为合伙人')
  await become(db, partnerId, 'partner', { upperId: supplier.id, companyId: supplier.companyId })
  if (payType !== paymentCodes.parties) {
    await release(db, id)
    await credit(db, application)
  }
  await tellApplicant(db, supplier, partnerId, 'partnerAdmitted', '已通过您的合伙人申请')
}

const tellApplicant = (
  db: Db,
  supplier: { id: string; name: string },
  partnerId: string,
  kind: 'partnerAdmitted' | 'partnerRefused',
  said: string,
) =>
  notify(db, partnerId, kind, '合伙人申请', { aboutId: supplier.id, message: supplier.name + said })

/** The supplier has the money and owes its worth, and the reward to whoever brought the partner. */
async function credit(db: Db, application: Partnership) {
  const { id, partnerId, supplierId, price, agencyFee, inviterId, reward } = application
  if (!(await takesMoneyAhead(db, supplierId))) refuse('分销店铺不能收取合伙人的货款')
  await db.update(partnership).set({ credited: true }).where(eq(partnership.id, id))
  const legs = [
    ...(await owed(db, 'goodsMoney', { partnerId, supplierId }, price, '货款')),
    ...(await owed(db, 'agencyFee', { partnerId, supplierId }, agencyFee, '品牌代理金')),
  ]
  if (price + agencyFee && !legs.length) refuse(isGoneWords)
  const inviter = { partnerId: inviterId, supplierId }
  const gift = inviterId
    ? await owed(db, 'goodsMoney', inviter, reward, '推荐合伙人奖励', rewardCategory)
    : []
  await transfer(db, id, [...legs, ...gift])
}

/** The partner has paid outside the app what was agreed; the owner was `shown` the amounts. */
export async function creditByHand(
  db: Db,
  caller: Caller,
  id: string,
  shown: { price: number; agencyFee: number },
) {
  const application = await received(db, caller, id)
  checkHere(await lockedPerson(db, application.partnerId))
  if (application.state === 'ended') refuse(machine.stands.ended)
  if (application.state !== 'granted') refuse('请先通过该合伙人的申请')
  if (application.credited) refuse('已给该合伙人充值，请勿重复操作')
  if (application.price !== shown.price || application.agencyFee !== shown.agencyFee)
    refuse('合伙人门槛金已变化，请刷新后重试')
  await credit(db, application)
}

seeds('partners', ['orders'], () => import('./demo'))

onErase('partner applications', {
  settle: (db, userId) => endApplications(db, eq(partnership.partnerId, userId), '申请人已撤回'),
  close: (db, userId) => endApplications(db, eq(partnership.supplierId, userId), '店家已注销账号'),
  ends: {
    ownGoods: (db, userId) =>
      endApplications(db, eq(partnership.supplierId, userId), '店家已切换为分销店铺'),
  },
})
