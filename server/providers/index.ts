import { connectAlipay } from './alipay'
import { connectKuaidi100 } from './kuaidi100'
import type { PaymentProvider } from './paymentProvider'
import { connectSms } from './sms'
import { wechatProof } from './wechat'
import { connectWechatAccount, wechatTemplate } from './wechatAccount'
import { connectWechatPay } from './wechatPay'
import { connectWechatSite } from './wechatSignIn'
import { settings } from '../settings'

/** A connection is made by whoever asks first, and stays. */
function once<T>(connect: () => T) {
  let made: { it: T } | undefined
  return () => (made ??= { it: connect() }).it
}

export const paymentProviders = once(
  (): Record<'alipay' | 'wechat', PaymentProvider | undefined> => ({
    alipay: connectAlipay(),
    wechat: connectWechatPay(),
  }),
)
/** Without one, codes wait at the operator desk. */
export const smsProvider = once(connectSms)
export const courierService = once(connectKuaidi100)
/** The operator's own account at WeChat, for all that happens in WeChat's own browser. */
export const wechatAccount = once(connectWechatAccount)
/** The form of its messages about orders. */
export const orderTemplate = once(() => wechatTemplate('WECHAT_ORDER_TEMPLATE'))
/** Signing in on a computer. */
export const wechatSite = once(connectWechatSite)

/** People can prove who they are at WeChat, be it a played one. */
export const isWechatThere = () =>
  settings.standIns.wechat || Boolean(wechatAccount() || wechatSite())

/** Makes all connections whose settings are there, and throws a `WrongSetting` where they don't fit. */
export function connectAll() {
  const others = [
    smsProvider,
    courierService,
    wechatAccount,
    wechatSite,
    wechatProof,
    orderTemplate,
  ]
  for (const connect of [paymentProviders, ...others]) connect()
}
