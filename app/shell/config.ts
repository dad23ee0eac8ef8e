import { version } from '../../package.json'

interface ServerSettings {
  signPrefix?: string
  publicUrl?: string
  standIns?: Record<string, boolean>
  paymentWays?: ('alipay' | 'wechat')[]
  wechat?: { account: boolean; site: boolean }
  supportPhone?: string
  codesFrom?: string
  mapTiles?: string
}

/** The server writes its settings into the page. */
const given: ServerSettings = (globalThis as { velvora?: ServerSettings }).velvora ?? {}
const env = import.meta.env
const origin = globalThis.location?.origin ?? ''

export const config = {
  /** Requests go to the server that the app came from. */
  baseUrl: origin,
  /** The address by which the page was loaded; the app changes the line soon after. */
  loadedBy: globalThis.location?.href ?? '',
  ossUrl: origin,
  /** The address under which other people reach this server, for links and QR codes. */
  publicUrl: given.publicUrl || origin,
  siteUrl: (env.VITE_SITE_URL as string | undefined) ?? `${given.publicUrl || origin}/static/site`,
  taskUrl: (env.VITE_TASK_URL as string | undefined) ?? '',
  testUrl: (env.VITE_TEST_URL as string | undefined) ?? '',
  isProduction: env.PROD,
  signPrefix: given.signPrefix ?? 'vlvr',
  standIns: given.standIns ?? {},
  /** The providers by which people can pay; none where they settle it among themselves. */
  paymentWays: given.paymentWays ?? ['alipay', 'wechat'],
  /** Connected: `account` counts in WeChat's own browser, `site` on a computer. */
  wechat: given.wechat ?? { account: false, site: false },
  /** Of who runs the server. */
  supportPhone: given.supportPhone ?? '',
  /** Who gives out codes, in words for people; nothing where they come by SMS. */
  codesFrom: given.codesFrom ?? '',
  /** The address of map tiles, where the server has one. */
  mapTiles: given.mapTiles,
  version,
}
