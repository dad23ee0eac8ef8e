import { connectAlipay } from './alipay'
import type { PaymentProvider } from './paymentProvider'
import { connectWechatAccount, type WechatAccount } from './wechatAccount'
import { connectWechatPay } from './wechatPay'

let payments: Record<'alipay' | 'wechat', PaymentProvider | undefined> | undefined

/** The providers that are connected. The first call reads their settings, and throws a `WrongSetting`. */
export const paymentProviders = () =>
  (payments ??= { alipay: connectAlipay(), wechat: connectWechatPay() })

let account: WechatAccount | undefined

/** The operator's own account at WeChat, where it is connected. */
export const wechatAccount = () => (account ??= connectWechatAccount())
