import { settings } from '../settings'
import { paymentProviders } from './index'

const ways = ['alipay', 'wechat'] as const
export type PaymentWay = (typeof ways)[number]
export const paymentNames: Record<PaymentWay, string> = { alipay: '支付宝', wechat: '微信支付' }

const connected = () => ways.filter((way) => paymentProviders()[way])

/** Money moves, and a provider takes its time over it. */
export const arePaymentsReal = () => connected().length > 0

/** No money moves: a stand-in plays both providers, until one of them is really there. */
export const arePaymentsPlayed = () => settings.standIns.payment && !arePaymentsReal()

/** The providers by which people can pay here; without any they settle it among themselves. */
export const paymentWays = (): readonly PaymentWay[] => (arePaymentsPlayed() ? ways : connected())
