import { html } from 'hono/html'
import { timeText } from '../../clock'
import type { Db } from '../../db/connection'
import {
  courierService,
  paymentProviders,
  smsProvider,
  wechatAccount,
  wechatSite,
} from '../../providers'
import { healthOf, parcelNotices } from '../../providers/health'
import { table, type DeskPage } from './parts'

/** The services that this server can be connected with, by the names that they have in its log. */
const services: { name: string; title: string; isOn: () => boolean }[] = [
  { name: 'Alipay', title: '支付宝', isOn: () => Boolean(paymentProviders().alipay) },
  { name: 'WeChat Pay', title: '微信支付', isOn: () => Boolean(paymentProviders().wechat) },
  {
    name: 'WeChat',
    title: '微信服务号、网站应用',
    isOn: () => Boolean(wechatAccount() || wechatSite()),
  },
  { name: 'SMS', title: '短信', isOn: () => Boolean(smsProvider()) },
  { name: 'Kuaidi100', title: '快递100', isOn: () => Boolean(courierService()) },
  { name: parcelNotices, title: '快递100推送', isOn: () => Boolean(courierService()) },
]

async function healthOfAll(db: Db) {
  const health = await healthOf(
    db,
    services.map(({ name }) => name),
  )
  return services.map(({ title, isOn }, n) => ({ ...health[n]!, title, isOn: isOn() }))
}
type Seen = Awaited<ReturnType<typeof healthOfAll>>[number]

/** Whoever refuses everything answers too. */
const isRefusing = ({ answeredTime, refusedTime }: Seen) =>
  Boolean(answeredTime && refusedTime && refusedTime >= answeredTime)

function stateOf(service: Seen) {
  const { isOn, answeredTime, silentSince } = service
  if (!isOn) return html`<span class="quiet">未接入</span>`
  if (silentSince)
    return html`<span class="warning"
      >自 ${timeText(silentSince)} 起没有应答，请检查服务器的网络</span
    >`
  if (!answeredTime) return '已接入，还没有使用过'
  return isRefusing(service) ? html`<span class="warning">最近一次请求被拒绝</span>` : '正常'
}

/** Of each service outside whether it answers, and what it refused last. */
export const connections: DeskPage = {
  path: 'connections',
  title: '外部服务',
  async waiting(db) {
    const isTroubled = (one: Seen) => one.isOn && (one.silentSince || isRefusing(one))
    return (await healthOfAll(db)).filter(isTroubled).length
  },
  async show(db) {
    return table(
      ['服务', '状态', '最近应答', '最近一次拒绝'],
      (await healthOfAll(db)).map((service) => [
        service.title,
        stateOf(service),
        timeText(service.answeredTime),
        service.refusal && `${timeText(service.refusedTime)} ${service.refusal}`,
      ]),
    )
  },
}
