import { and, eq } from 'drizzle-orm'
import { at } from '../../clock'
import { partnership } from '../../db/schema'
import { callerFor, type DemoStep } from '../../demo/world'
import { arePaymentsPlayed, arePaymentsReal } from '../../providers/paymentWays'
import { creditGoodsMoney } from './goodsMoney'
import { bookPayment } from './payments'
import { payInAtShop, setRechargeOffer } from './recharges'
import { topUpWallet } from './wallet'
import { applyForWithdrawal, bindPayee, moveWithdrawal } from './withdrawals'

/** One was paid out some days ago, the other waits on the operator desk. In yuan. */
const withdrawals = [
  { days: 9, yuan: 500, paidOut: true },
  { days: 0.4, yuan: 200, paidOut: false },
]

/** A shop with an offer for who pays in ahead, and a customer who did. */
const seedRecharge: DemoStep = async (db, world) => {
  const shopId = world.idOf('林夕女装')
  const offer = { price: 50_000, bonus: 5000 }
  await setRechargeOffer(db, shopId, { ...offer, open: true })
  const member = await callerFor(db, world, '顾先生')
  const wish = { ...offer, shopId, payBy: 'wechat', payPassword: '' } as const
  await at(world.daysAgo(6), async () => {
    const { wxpay } = await payInAtShop(db, member, wish)
    await bookPayment(db, wxpay!)
  })
}

/** A partner who has settled the fee with its supplier, and buys there from what is left of it. */
const seedGoodsMoney: DemoStep = async (db, { idOf, daysAgo }) => {
  const between = { partnerId: idOf('小满优选'), supplierId: idOf('林夕女装') }
  const { partnerId, supplierId } = partnership
  await db
    .update(partnership)
    .set({ credited: true })
    .where(and(eq(partnerId, between.partnerId), eq(supplierId, between.supplierId)))
  await at(daysAgo(20), () => creditGoodsMoney(db, { ...between, cents: 50_000 }))
}

export const seed: DemoStep = async (db, world) => {
  const { idOf, daysAgo } = world
  // A real provider takes no database that holds money from nowhere.
  if (arePaymentsReal()) return
  await at(daysAgo(8), () => topUpWallet(db, idOf('苏苏爱逛街'), 50_000))
  // Without the stand-in for the providers nobody has paid for the demo's orders.
  if (!arePaymentsPlayed()) return
  await seedRecharge(db, world)
  await seedGoodsMoney(db, world)
  const userId = idOf('林夕女装')
  const payee = { openId: `demo-${userId}`, wechatName: '林夕' }
  await bindPayee(db, userId, payee.openId, payee.wechatName)
  for (const { days, yuan, paidOut } of withdrawals) {
    const asked = { userId, cents: yuan * 100, ...payee }
    const { id } = await at(daysAgo(days), () => applyForWithdrawal(db, asked))
    if (!paidOut) continue
    await moveWithdrawal(db, id, 'begin')
    await at(daysAgo(days - 1), () => moveWithdrawal(db, id, 'payOut'))
  }
}
