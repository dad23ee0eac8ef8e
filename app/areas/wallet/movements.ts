import { changeText, sumText } from '@contract/rules/sumText'
import { movementKinds } from '@contract/rules/wallet'
import { request } from '@/server/request'
import { translated } from '@/server/words'

/** How the time of a movement is called, by its category; one that stands nowhere has its time alone. */
type TimeNames = Record<string, number[]>

const timesOfWallet: TimeNames = {
  提现时间: [1],
  购物时间: [2],
  购买时间: [3, 5, 6, 7],
  股买时间: [4],
  销售时间: [8],
  订单时间: [9, 27, 201],
  分销时间: [10],
  使用时间: [11],
  推荐时间: [12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 31],
  退款时间: [24, 25, 28, 30],
  支付时间: [26, 202],
  充值时间: [29],
  申请时间: [38],
  退回时间: [39],
  返还时间: [40, 203],
  扣减时间: [102],
  返现时间: [103],
}
const timesOfMoneyAhead: TimeNames = {
  推荐时间: [31],
  支付时间: [101, 102, 202],
  返现时间: [103],
  充值时间: [201],
  返还时间: [203],
}

type Fact = [label: string, value: string]
const factsOf = (
  times: TimeNames,
  {
    category,
    time,
    orderId,
    remark,
  }: Record<'time' | 'orderId' | 'remark', string> & {
    category: number
  },
): Fact[] => {
  const named = Object.entries(times).find(([, categories]) => categories.includes(category))
  return [
    [named?.[0] ?? '', time],
    ['订单编号', orderId],
    ['说明', remark],
  ]
}

/** Customers pay in ahead as partners do, under a name of its own. */
const payerOf = (title: string) => (title === '会员储值' ? '会员' : '合伙人')

/** One movement of the wallet, or of the money that a partner has paid ahead, as its owner reads it. */
export const movementReads = {
  wallet: async (id: string) =>
    translated(
      await request.get('/api/moneyApi/doGetBalanceRecordDetail', { id }),
      ({ obj: { title, type, price, createTime: time, ...record }, shopName }) => ({
        title,
        amount: `${type === movementKinds.income ? '+' : '-'}${sumText(price)}`,
        facts: [
          [payerOf(title), shopName] satisfies Fact,
          ...factsOf(timesOfWallet, { ...record, time }),
        ],
      }),
    ),
  ahead: async (id: string) =>
    translated(
      await request.post('/api/shoppingMall/doGetPaymentGoodsRecordDetail', { id }),
      ({ title, priceStr, shopName, ...record }) => ({
        title,
        amount: changeText(priceStr),
        facts: [['店铺名称', shopName] satisfies Fact, ...factsOf(timesOfMoneyAhead, record)],
      }),
    ),
}
