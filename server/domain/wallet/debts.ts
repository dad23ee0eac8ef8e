import { and, eq, gt, inArray, sql } from 'drizzle-orm'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { sum } from '@contract/rules/sum'
import type { Db } from '../../db/connection'
import { given, prepared } from '../../db/prepared'
import { balance } from '../../db/schema'
import { eachAlone, transaction } from '../../db/transaction'
import { notify } from '../../notices'
import { namesOf, readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { newClaim } from './claims'
import { lockBalances, onMoney, transfer, type Leg } from './ledger'
import { commissionsAskedFrom, heldForReturns } from './returns'

const isDebt = sql`${balance.kind} = 'debt' and ${balance.cents} > 0`

/** What one comes to owe another, and how both read of it when it is paid. */
const dues = {
  commission: {
    name: '已退订单佣金',
    pays: { category: 102, title: '抵扣已退订单佣金' },
    gets: { category: 40, title: '合伙人归还佣金' },
  },
  feeEarnedBack: {
    name: '品牌代理金返还款',
    pays: { category: 102, title: '返还合伙人品牌代理金' },
    gets: { category: 103, title: '品牌代理金返还' },
  },
  feeOfReturn: {
    name: '退货品牌代理金',
    pays: { category: 102, title: '退货收回品牌代理金' },
    gets: { category: 103, title: '退货收回品牌代理金' },
  },
  paidCoupon: {
    name: '优惠券退款',
    pays: { category: 102, title: '退还优惠券款' },
    gets: { category: 24, title: '店铺退还优惠券款' },
  },
}
type Due = (typeof dues)[keyof typeof dues]

/** Two people have one debt, whatever it came from: that is how they read of it later. */
const debtPaid = {
  pays: { category: 102, title: '偿还欠款' },
  gets: { category: 40, title: '收回欠款' },
}

export interface Debt {
  from: string
  to: string
  cents: number
}

const debtOf = (owner: string, at: string) => ({ kind: 'debt', owner, at }) as const
const walletOf = (owner: string) => ({ kind: 'wallet', owner }) as const

const paying = ({ from, to, cents }: Debt, { pays, gets }: Pick<Due, 'pays' | 'gets'>): Leg[] => [
  { ...walletOf(from), cents: -cents, ...pays },
  { ...walletOf(to), cents, ...gets },
]
const ending = ({ from, to, cents }: Debt): Leg[] => [
  { ...debtOf(from, to), cents: -cents },
  { kind: 'issued', owner: to, cents },
]
const payingOff = (debt: Debt) => [...ending(debt), ...paying(debt, debtPaid)]

/** What somebody can pay with; the rest of the wallet is held for refunds. */
const freeOf = async (db: Db, owner: string, there: number) =>
  Math.max(0, there - (await heldForReturns(db, owner)))

/**
 * Somebody has to pay another one for the order `ofId`. What that one owes them is taken off first, and the
 * wallet pays what it can. The rest is a debt, of which both are told: it stands in no list until it is paid.
 */
export async function owe(
  db: Db,
  { from, to, cents }: Debt,
  what: keyof typeof dues,
  ofId: string,
) {
  if (!cents) return
  const due = dues[what]
  const there = await lockBalances(db, [
    debtOf(from, to),
    debtOf(to, from),
    walletOf(from),
    walletOf(to),
  ])
  const takenOff = Math.min(cents, there(debtOf(to, from)))
  const paid = Math.min(cents - takenOff, await freeOf(db, from, there(walletOf(from))))
  const left = cents - takenOff - paid
  const debt = await newClaim(db, { ...debtOf(from, to), cents: left })
  await transfer(db, ofId, [
    ...paying({ from, to, cents: takenOff + paid }, due),
    ...payingOff({ from: to, to: from, cents: takenOff }),
    ...debt,
  ])
  if (debt.length) await tellOfDebt(db, { from, to, cents: left }, due.name)
}

async function tellOfDebt(db: Db, { from, to, cents }: Debt, what: string) {
  const nameOf = await namesOf(db, [from, to])
  const open = `余额不足，还差${sumText(yuan(cents))}`
  await notify(db, from, 'news', `您有待付的${what}`, {
    aboutId: to,
    message: `应付给${nameOf(to)}的${what}，您的${open}，有余额后将自动扣除`,
  })
  await notify(db, to, 'news', `您有待收的${what}`, {
    aboutId: from,
    message: `${nameOf(from)}应付给您的${what}，因对方${open}，对方有余额后将自动到账`,
  })
}

const owedWith = prepared((db) =>
  db
    .select({ to: balance.at, cents: balance.cents })
    .from(balance)
    .where(and(eq(balance.owner, given('owner')), isDebt))
    .orderBy(balance.at),
)

/** The debts by which what somebody pays would come back to them, on the shortest way; none where it wouldn't. */
async function circleOf(db: Db, owner: string) {
  const debtorOf = new Map<string, string>()
  let reached = [owner]
  while (reached.length && !debtorOf.has(owner)) {
    const owed = await db
      .select({ from: balance.owner, to: balance.at })
      .from(balance)
      .where(and(inArray(balance.owner, reached), isDebt))
      .orderBy(balance.owner, balance.at)
    const further = owed.filter(({ to }) => !debtorOf.has(to))
    for (const { from, to } of further) debtorOf.set(to, from)
    reached = [...new Set(further.map(({ to }) => to))]
  }
  const circle: Omit<Debt, 'cents'>[] = []
  if (!debtorOf.has(owner)) return circle
  let to = owner
  do {
    const from = debtorOf.get(to)!
    circle.push({ from, to })
    to = from
  } while (to !== owner)
  return circle
}

/**
 * Takes off what people owe each other in a circle: a cent would go round in it until the smallest debt is
 * paid. Answers whether there was one.
 */
const takeOffCircle = (database: Db, owner: string) =>
  transaction(database, async (db) => {
    const circle = await circleOf(db, owner)
    if (!circle.length) return false
    const there = await lockBalances(
      db,
      circle.map(({ from, to }) => debtOf(from, to)),
    )
    const cents = Math.min(...circle.map(({ from, to }) => there(debtOf(from, to))))
    await transfer(
      db,
      '',
      circle.flatMap((debt) => payingOff({ ...debt, cents })),
    )
    return true
  })

/** Pays what somebody owes, as far as there is money. */
async function settle(database: Db, owner: string) {
  while (await takeOffCircle(database, owner));
  await transaction(database, async (db) => {
    const owed = await owedWith(db, { owner })
    if (!owed.length) return
    const there = await lockBalances(db, [
      walletOf(owner),
      ...owed.flatMap(({ to }) => [debtOf(owner, to), walletOf(to)]),
    ])
    let free = await freeOf(db, owner, there(walletOf(owner)))
    const legs = owed.flatMap(({ to }) => {
      const cents = Math.min(there(debtOf(owner, to)), free)
      free -= cents
      return payingOff({ from: owner, to, cents })
    })
    await transfer(db, '', legs)
  })
}

onMoney(async (db, owners) => {
  for (const owner of owners) if ((await owedWith(db, { owner })).length) await settle(db, owner)
})

/** Money that was held for a refund is free again when that was withdrawn; nothing comes in then. */
export async function settleForgottenDebts(db: Db) {
  const wallets = db
    .select({ owner: balance.owner })
    .from(balance)
    .where(and(eq(balance.kind, 'wallet'), gt(balance.cents, 0)))
  const due = await db
    .selectDistinct({ id: balance.owner })
    .from(balance)
    .where(and(isDebt, inArray(balance.owner, wallets)))
    .limit(500)
  await eachAlone(db, 'debts of', due, (tx, { id }) => settle(tx, id))
}

/** In earlier versions two people could owe each other. */
export async function takeOffMutualDebts(db: Db) {
  const debtors = await db.selectDistinct({ id: balance.owner }).from(balance).where(isDebt)
  for (const { id } of debtors) while (await takeOffCircle(db, id));
}

/** Whoever goes pays what they owe first. */
async function openDebts(db: Db, userId: string) {
  const owed = await owedWith(db, { owner: userId })
  if (!owed.length) return ''
  const nameOf = await namesOf(
    db,
    owed.map(({ to }) => to),
  )
  const said = owed.map(({ to, cents }) => `${nameOf(to)}${sumText(yuan(cents))}`)
  return `您还欠${said.join('、')}，请充值后再注销`
}

/** Whoever goes forgoes what others owe: nobody could take it out of the wallet. */
async function forgetDebtors(db: Db, userId: string) {
  const owed = await db
    .select()
    .from(balance)
    .where(and(eq(balance.at, userId), isDebt))
  const cents = sum(owed, (debt) => debt.cents)
  await transfer(
    db,
    '',
    owed.flatMap((debt) => ending({ from: debt.owner, to: userId, cents: debt.cents })),
  )
  const { name } = await readAccount(db, userId)
  for (const debt of owed) {
    const message = `${name}已注销账号，您应付给对方的${sumText(yuan(debt.cents))}无需再付`
    await notify(db, debt.owner, 'news', '应付款已免除', { aboutId: userId, message })
  }
  return cents ? `他人应付给您的${sumText(yuan(cents))}还未到账，注销后将放弃。` : ''
}

/**
 * A commission is held for buyers who want their money back, for ever where the supplier can't pay: whoever
 * goes leaves it for that.
 */
async function returnCommissions(db: Db, userId: string) {
  const asked = await commissionsAskedFrom(db, userId)
  const own = walletOf(userId)
  const there = await lockBalances(db, [own, ...asked.map(({ at }) => walletOf(at))])
  let left = there(own)
  const legs = asked.flatMap(({ at, cents }) => {
    const paid = Math.min(cents, left)
    left -= paid
    return paying({ from: userId, to: at, cents: paid }, dues.commission)
  })
  await transfer(db, '', legs, { isRefund: true })
  const returned = there(own) - left
  return returned && `您有${sumText(yuan(returned))}佣金的订单正在申请退款，注销后将退还给供货商。`
}

onErase('debts', {
  forgo: async (db, userId) => (await returnCommissions(db, userId)) || '',
  tie: openDebts,
  close: forgetDebtors,
  // For whoever asked before that was so.
  erase: forgetDebtors,
})
