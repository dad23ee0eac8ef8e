import { config } from '@/shell/config'
import { device } from './device'

/** The door of WeChat's own browser to what only it can do. */
interface Bridge {
  invoke(name: string, fields: object, answer: (said: Answer) => void): void
}
interface Answer {
  /** "scanQRCode:ok", or what was wrong. */
  err_msg?: string
  errMsg?: string
  resultStr?: string
}
interface Signature {
  appId: string
  timestamp: number
  nonceStr: string
  signature: string
}

const wanted = ['updateAppMessageShareData', 'updateTimelineShareData', 'scanQRCode'] as const
type Wanted = (typeof wanted)[number]

const bridge = new Promise<Bridge>((ready) => {
  const here = () => ready((window as unknown as { WeixinJSBridge: Bridge }).WeixinJSBridge)
  if ('WeixinJSBridge' in window) here()
  else document.addEventListener('WeixinJSBridgeReady', here, { once: true })
})

/** An iPhone knows the address by which the page was loaded, others the present one. */
const address = () => (device.system === 'iOS' ? config.loadedBy : location.href).split('#')[0]!

async function invoke(name: string, fields: object, by: Signature) {
  const proof = {
    appId: by.appId,
    verifyAppId: by.appId,
    verifySignType: 'sha1',
    verifyTimestamp: String(by.timestamp),
    verifyNonceStr: by.nonceStr,
    verifySignature: by.signature,
  }
  const { invoke: ask } = await bridge
  const said = await new Promise<Answer>((answer) => ask(name, { ...fields, ...proof }, answer))
  const outcome = (said.err_msg ?? said.errMsg ?? '').split(':').pop()
  if (/cancel/.test(outcome!)) return undefined
  if (outcome !== 'ok' && outcome !== 'confirm') throw new Error(`${name}: ${outcome}`)
  return said
}

/** WeChat's word that this page may do it, by the address for which it counts. */
let allowed: { url: string; until: number; signature: Promise<Signature> } | undefined

async function allow(url: string) {
  const reply = await fetch(`/outside/wechat/signature?${new URLSearchParams({ url })}`)
  if (!reply.ok) throw new Error(`no signature: ${reply.status}`)
  const signature: Signature = await reply.json()
  await invoke('preVerifyJSAPI', { verifyJsApiList: [...wanted] }, signature)
  return signature
}

async function call(name: Wanted, fields: object) {
  const url = address()
  if (allowed?.url !== url || allowed.until < Date.now())
    allowed = { url, until: Date.now() + 3600_000, signature: allow(url) }
  const mine = allowed
  try {
    return await invoke(name, fields, await mine.signature)
  } catch (error) {
    if (allowed === mine) allowed = undefined
    throw error
  }
}

interface PageCard {
  title: string
  desc: string
  link: string
  imgUrl: string
}

/** What WeChat's menu "···" sends from now on, to a chat and to the Moments, which show one line. */
export async function setPageCard({ title, desc, link, imgUrl }: PageCard) {
  await call('updateAppMessageShareData', { title, desc, link, imgUrl })
  await call('updateTimelineShareData', { title: `${title} ${desc}`, link, imgUrl })
}

/** Nothing: the user left. */
export async function scanByWechat(): Promise<string | undefined> {
  const said = await call('scanQRCode', { needResult: 1, scanType: ['qrCode', 'barCode'] })
  const text = said?.resultStr ?? ''
  // Some systems wrap the text in a record.
  const [, wrapped] = /"scan_result":\s*("(?:[^"\\]|\\.)*")/.exec(text) ?? []
  // The kind of a bar code stands before its number: "CODE_128,12345".
  return (wrapped ? (JSON.parse(wrapped) as string) : text).replace(/^[A-Z]+_\d+,/, '') || undefined
}
