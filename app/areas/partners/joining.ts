import type { PaymentStart } from '@contract/families/mallOrderApi'
import { toCents, yuan } from '@contract/rules/money'
import { request, succeeded, type Reply } from '@/server/request'
import { readApplication, readExpertSettings, readOwnAccount, readPartnerFee } from './reads'

export interface Application {
  inviteShopUserId: string
  inviteUserId: string
  name: string
  phone: string
  wechat?: string
  address: string
}
export type PayType = '1' | '2' | '4'
interface Payment {
  payType: PayType
  payPassword: string
  /** As it was shown. */
  price: string
}

/** What is paid to join a shop, in whichever role. */
export interface Joining {
  payTypes: readonly PayType[]
  /** Below the sum. */
  note: string
  /** What it costs, in yuan. */
  readPrice(shopId: string): Promise<Reply<{ price: string }>>
  pay(application: Application, payment: Payment): Promise<Reply<PaymentStart>>
  /** The server knows, whatever was lost on the way. */
  isPaid(shopId: string): Promise<boolean>
}

const asPartner: Joining = {
  payTypes: ['2', '1', '4'],
  note: '包含货款+品牌保证金',
  async readPrice(shopId) {
    const reply = await readPartnerFee(shopId)
    if (!succeeded(reply)) return reply
    const { price, agencyFee } = reply.data
    return { ...reply, data: { price: yuan(toCents(price, 0) + toCents(agencyFee, 0)) } }
  },
  pay: ({ inviteShopUserId: shopUserId, ...form }, payment) =>
    request.post('/api/shoppingMall/distributorApplicationByCompany', {
      ...{ ...form, ...payment, shopUserId },
    }),
  async isPaid(shopId) {
    const reply = await readApplication(shopId, { quiet: true })
    return succeeded(reply) && ['1', '2'].includes(reply.data.state)
  },
}

const asExpert: Joining = {
  payTypes: ['2', '4'],
  note: '',
  async readPrice(shopId) {
    const reply = await readExpertSettings(shopId)
    return succeeded(reply) ? { ...reply, data: { price: reply.data.thresholdAmount } } : reply
  },
  pay: ({ inviteShopUserId: shopId, wechat: _, ...form }, { payType, ...payment }) =>
    request.post('/api/expertApi/becomeExpert', {
      ...{ ...form, ...payment, shopId },
      payType: payType === '4' ? payType : '2',
    }),
  async isPaid() {
    const reply = await readOwnAccount({ quiet: true })
    return succeeded(reply) && reply.data.isExpert
  },
}

export const joinings = { partner: asPartner, expert: asExpert }
