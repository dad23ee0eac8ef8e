import type { PaymentStart } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { rechargeWays } from '@contract/rules/wallet'
import { request, succeeded, type Reply } from '@/server/request'
import { readApplication, readExpertSettings, readOwnAccount, readPartnerFee } from './reads'

export interface Application {
  inviteShopUserId: string
  inviteUserId: string
  name: string
  phone: string
  wechat?: string
  address: string
  agencyFee?: string
  single?: string
}
type Way = keyof typeof rechargeWays
interface Payment {
  way: Way
  payPassword: string
  /** The price that was shown. */
  price: string
}

/** A payment to a shop: to join it, in whichever role, or ahead as its customer. */
export interface Joining {
  shopId: string
  ways: readonly Way[]
  /** Stands below the sum. */
  note: string
  /** The number of screens that lead here from the shop. */
  screens: number
  /** The price in yuan. */
  readPrice(): Promise<Reply<{ price: string }>>
  pay(payment: Payment): Promise<Reply<PaymentStart>>
  /** Tells it where the answer to a payment from the wallet was lost. */
  hasJoined(): Promise<boolean>
}

const asPartner = ({ inviteShopUserId: shopId, ...form }: Application): Joining => ({
  shopId,
  ways: ['wechat', 'alipay', 'wallet'],
  note: '包含货款+品牌保证金',
  screens: 3,
  async readPrice() {
    const reply = await readPartnerFee(shopId)
    if (!succeeded(reply)) return reply
    const { price, agencyFee } = reply.data
    return { ...reply, data: { price: yuan(toCents(price, 0) + toCents(agencyFee, 0)) } }
  },
  pay: ({ way, ...payment }) =>
    request.post('/api/shoppingMall/distributorApplicationByCompany', {
      ...form,
      ...payment,
      payType: rechargeWays[way],
      shopUserId: shopId,
    }),
  async hasJoined() {
    const reply = await readApplication(shopId, { quiet: true })
    return succeeded(reply) && ['asked', 'granted'].includes(reply.data.state)
  },
})

const asExpert = ({ inviteShopUserId: shopId, wechat: _, ...form }: Application): Joining => ({
  shopId,
  ways: ['wechat', 'wallet'],
  note: '',
  screens: 3,
  async readPrice() {
    const reply = await readExpertSettings(shopId)
    return succeeded(reply) ? { ...reply, data: { price: reply.data.thresholdAmount } } : reply
  },
  pay: ({ way, ...payment }) =>
    request.post('/api/expertApi/becomeExpert', {
      ...form,
      ...payment,
      shopId,
      payType: way === 'wallet' ? rechargeWays.wallet : rechargeWays.wechat,
    }),
  async hasJoined() {
    const reply = await readOwnAccount({ quiet: true })
    return succeeded(reply) && reply.data.isExpert
  },
})

interface Recharge {
  shopId: string
  rechargePrice: string
  givePrice: string
}

/** A customer takes the offer that was shown. */
export const asCustomer = ({ shopId, rechargePrice, givePrice }: Recharge): Joining => ({
  shopId,
  ways: ['wechat', 'alipay', 'wallet'],
  note: '',
  screens: 2,
  readPrice: async () => ({ code: '0000000', msg: '', data: { price: rechargePrice } }),
  pay: ({ way, payPassword }) =>
    request.post('/api/storedValueApi/submitOrder', {
      shopId,
      rechargePrice,
      givePrice,
      payType: rechargeWays[way],
      payPassword,
    }),
  // A customer may pay in ahead again and again.
  hasJoined: async () => false,
})

export const joinings = { partner: asPartner, expert: asExpert }
