/*
 * Gives some demo shops a history of money: each movement becomes a balance record, their sum the
 * wallet's balance, and each negative one a withdrawal as well. Records, balance and withdrawals
 * come from the same rows, so they agree.
 */
import { balanceRecord, wallet, withdrawal } from '../db/schema'
import { withdrawalFee } from '@contract/rules/withdrawal'
import { newId } from '../ids'
import type { DemoStep } from './world'

const sale = { category: 8, title: '销售收入' }
const rebate = { category: 10, title: '分销佣金' }
const topUp = { category: 29, title: '余额充值' }
const out = { category: 1, title: '提现到微信', remark: '提现申请' }

type Movement = [daysAgo: number, yuan: number, about: { category: number; title: string }]

const movements: Record<string, Movement[]> = {
  林夕女装: [
    [26, 1268, sale],
    [21, 359.8, sale],
    [17, 896.5, sale],
    [12, -1500, out],
    [9, 428, sale],
    [5, 1179.6, sale],
    [2, 239, sale],
    [0.4, -800, out],
  ],
  苏苏爱逛街: [[8, 500, topUp]],
  小满优选: [
    [14, 86.4, rebate],
    [6, 132, rebate],
    [1, 57.5, rebate],
  ],
  云裳服饰总部: [
    [15, 12680, sale],
    [4, 8345.6, sale],
  ],
  老周皮具: [
    [11, 768, sale],
    [3, 1299, sale],
  ],
}

export const seedWallets: DemoStep = async (db, { idOf, daysAgo }) => {
  for (const [name, rows] of Object.entries(movements)) {
    const userId = idOf(name)
    // Yuan become whole cents; rounding removes what the multiplication of fractions like 359.8
    // may leave behind the point.
    const records = rows.map(([days, yuan, about]) => ({
      ...about,
      id: newId(),
      userId,
      cents: Math.round(yuan * 100),
      createTime: daysAgo(days),
    }))
    // For 林夕女装 the eight movements add up to 2070.9 yuan, stored as 207090.
    const balance = records.reduce((total, { cents }) => total + cents, 0)
    await db.insert(balanceRecord).values(records)
    const taken = records.filter(({ cents }) => cents < 0)
    // Without a withdrawal both stay undefined, the wallet names no payee, and the loop goes on to
    // the next person.
    const [payeeOpenId, payeeName] = taken.length ? [`demo-${userId}`, name.slice(0, 2)] : []
    await db.insert(wallet).values({ userId, balance, payeeOpenId, payeeName })
    if (!payeeOpenId || !payeeName) continue
    // A withdrawal shares its id with its balance record and turns the negative cents positive.
    // Movements are listed from old to new, so the last one taken gets state 1 and the earlier
    // ones 4.
    await db.insert(withdrawal).values(
      taken.map(({ id, cents, createTime }, n) => ({
        id,
        userId,
        requestId: id,
        cents: -cents,
        charge: withdrawalFee(-cents),
        openId: payeeOpenId,
        wechatName: payeeName,
        state: n === taken.length - 1 ? '1' : '4',
        createTime,
      })),
    )
  }
}
