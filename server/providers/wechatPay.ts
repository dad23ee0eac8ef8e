/*
 * Takes payments, refunds and day bills through WeChat Pay's merchant API. What the shop asks goes
 * through `call`, which has `send` sign it and believes an answer only after checking its
 * signature. Refusals are sorted into reasons, so that a method can take the ones it expects as an
 * ordinary result. Notices come the other way, into `read`: signature first, then the sealed part,
 * then whether it is meant for this app and merchant. The bill's file is fetched by `send` alone
 * and is checked against a hash from a signed answer.
 */
import { createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { WrongSetting } from '../environment'
import { now, timeText } from '../clock'
import { settings } from '../settings'
import { readWechatBill } from './dayBill'
import { isSigned, readKeys, signatureOf, type Keys } from './keys'
import {
  decline,
  refusedRefund,
  unless,
  type Found,
  type PaymentProvider,
  type Reason,
  type Refunded,
} from './paymentProvider'
import { ask, settingsOf } from './service'

/** The text that is signed: each part with an end of line, the last and an empty one too. */
export const wechatText = (...parts: string[]) => parts.map((part) => `${part}\n`).join('')

/**
 * Whole seconds as text, since the same characters must stand in the signed text and beside the
 * signature.
 */
const seconds = () => String(Math.floor(+now() / 1000))
const newNonce = () => randomBytes(16).toString('hex')

/**
 * Tried from the top against "CODE message". `_?` takes a code with or without its underscore, and
 * `\b` keeps a longer code from passing for a shorter one. The Chinese words aren't tied to the
 * start, so they are found in the message behind whatever code: "INVALID_REQUEST 商户订单号重复" is
 * `used`.
 */
const reasons: [RegExp, Reason][] = [
  [/^(SIGN_ERROR|NO_AUTH|APPID_MCHID_NOT_MATCH|MCH_NOT_EXISTS|INVALID_MCHID)\b/, 'setting'],
  [/^(ORDER_?NOT_?EXIST|RESOURCE_NOT_EXISTS|NO_STATEMENT_EXIST)\b/, 'unknown'],
  [/^(ORDER_?PAID|ORDER_?CLOSED|OUT_TRADE_NO_USED)\b|商户订单号重复/, 'used'],
  [/^NOT_?ENOUGH\b/, 'empty'],
]
const reasonOf = (said: string) => reasons.find(([pattern]) => pattern.test(said))?.[1] ?? 'other'

interface Merchant {
  address: string
  mchId: string
  serial: string
  publicKeyId: string
  keys: Keys
}

/**
 * `send` gives the reply as it came, `call` gives its checked content. `doubtAbout` is handed out
 * too, because notices are signed in the same way as answers.
 */
function merchantApi({ address, mchId, serial, publicKeyId, keys }: Merchant) {
  /** What speaks against the signature, and what to check then; nothing where it is WeChat's own. */
  function doubtAbout(headers: Headers, body: string) {
    const said = (name: string) => headers.get(`wechatpay-${name}`) ?? ''
    const time = said('timestamp')
    // Looked at before the signature, which could not fit with another key: this way the log names
    // the wrong setting.
    if (said('serial') !== publicKeyId)
      return `签名所用的公钥是 ${said('serial') || '（无）'}，请核对 WECHATPAY_PUBLIC_KEY_ID`
    // Turned round with `!` so that a time that is no number is refused too: NaN <= 300 is false.
    // A missing header counts as 0 and is far too old.
    if (!(Math.abs(+now() / 1000 - Number(time)) <= 300))
      return '签名时间相差5分钟以上，请校准服务器时间'
    if (!isSigned(wechatText(time, said('nonce'), body), said('signature'), keys.theirs))
      return '签名不符，请核对 WECHATPAY_PUBLIC_KEY：应为商户平台的微信支付公钥（pub_key.pem）'
    return ''
  }

  function send(method: 'GET' | 'POST', path: string, body = '', patience?: number) {
    // Made once for both uses: the header must repeat the time and the nonce that were signed.
    const [time, nonce] = [seconds(), newNonce()]
    // `path` includes the query, and an empty body still adds its empty line. Whatever changes
    // here after signing makes WeChat refuse the request.
    const signature = signatureOf(wechatText(method, path, time, nonce, body), keys.own)
    const proof = { mchid: mchId, nonce_str: nonce, timestamp: time, serial_no: serial, signature }
    const named = Object.entries(proof).map(([name, value]) => `${name}="${value}"`)
    const headers = {
      Authorization: `WECHATPAY2-SHA256-RSA2048 ${named.join(',')}`,
      Accept: 'application/json',
      'Content-Type': 'application/json',
      'User-Agent': 'Velvora',
      'Wechatpay-Serial': publicKeyId,
    }
    return ask('WeChat Pay', address + path, { method, headers, body: body || null }, patience)
  }

  // The order of the checks matters: answers that may lack a signature are sorted out first, and
  // the content is parsed only once the signature fits.
  async function call<T>(method: 'GET' | 'POST', path: string, fields?: object): Promise<T> {
    const reply = await send(method, path, fields && JSON.stringify(fields))
    const { status, headers } = reply
    // WeChat signs no answer to a caller whom it doesn't take for the merchant.
    if (status === 401) decline('WeChat Pay', 'setting', 'SIGN_ERROR 请求的签名未被接受')
    // A plain error and no refusal: after a 500 nobody knows whether the request was carried out,
    // so it must not be taken for a no.
    if (status === 429 || status >= 500) throw new Error(`WeChat Pay can't say now: ${status}`)
    // The signature covers these very characters, so the text is checked as it came and not
    // written anew from parsed JSON.
    const text = reply.body.toString()
    const doubt = doubtAbout(headers, text)
    // WeChat signs wrongly now and then, to see whether anybody looks.
    if (headers.get('wechatpay-signature')?.startsWith('WECHATPAY/SIGNTEST/'))
      throw new Error('WeChat Pay tries whether its signature is looked at')
    if (doubt) decline('WeChat Pay', 'setting', `应答的${doubt}`)
    // Some answers have no content, such as a 204 to `close`; they give undefined.
    const answer = text ? JSON.parse(text) : undefined
    if (status < 300) return answer
    const said = `${answer?.code} ${answer?.message}`
    // The bill is still being made. As a reason it could pass for a day without one, so it is
    // thrown for a later try.
    if (answer?.code === 'STATEMENT_CREATING') throw new Error(`WeChat Pay can't say now: ${said}`)
    return decline('WeChat Pay', reasonOf(said), said)
  }

  return { doubtAbout, send, call }
}

type Sealed = Record<'ciphertext' | 'nonce' | 'associated_data', string>

/** Opens the sealed part of a notice, which nobody on its way can read or change. */
export function unsealed({ ciphertext, nonce, associated_data: about }: Sealed, apiKey: string) {
  // The last 16 bytes are the tag and the rest is the sealed text: of 116 bytes, 100 are opened.
  const bytes = Buffer.from(ciphertext, 'base64')
  const decipher = createDecipheriv('aes-256-gcm', apiKey, nonce, { authTagLength: 16 })
  decipher.setAuthTag(bytes.subarray(-16)).setAAD(Buffer.from(about ?? ''))
  // `final` throws where the tag doesn't fit the key, the nonce, the text or `associated_data`, so
  // nothing changed gets as far as the parser.
  const text = Buffer.concat([decipher.update(bytes.subarray(0, -16)), decipher.final()])
  return JSON.parse(text.toString())
}

interface Transaction {
  appid: string
  mchid: string
  out_trade_no: string
  transaction_id?: string
  trade_state: 'SUCCESS' | 'REFUND' | 'NOTPAY' | 'CLOSED' | 'REVOKED' | 'USERPAYING' | 'PAYERROR'
  amount?: { total: number }
}

/**
 * REVOKED ends an order like CLOSED. The other unpaid states, PAYERROR among them, count as
 * `waiting`.
 */
function foundTransaction(transaction: Transaction): Found {
  const { out_trade_no: id, trade_state: state, transaction_id: transactionId = '' } = transaction
  // Something of it went back, but it was paid.
  if (state === 'SUCCESS' || state === 'REFUND')
    return { id, state: 'paid', cents: transaction.amount?.total ?? 0, transactionId }
  return { id, state: state === 'CLOSED' || state === 'REVOKED' ? 'closed' : 'waiting' }
}

interface RefundAnswer {
  status: 'SUCCESS' | 'CLOSED' | 'PROCESSING' | 'ABNORMAL'
}
/**
 * ABNORMAL stays `sent` and so remains open, while CLOSED is final. The type demands an entry for
 * each status that is listed above.
 */
const refundStates: Record<RefundAnswer['status'], Refunded> = {
  SUCCESS: { state: 'done' },
  PROCESSING: { state: 'sent' },
  // The payer's card is closed. The operator ends it in the merchant's account, so it can still come.
  ABNORMAL: { state: 'sent', trouble: 'ABNORMAL 退款异常，请在微信支付商户平台处理' },
  CLOSED: { state: 'failed', trouble: 'CLOSED 退款关闭' },
}

/** WeChat Pay, where its settings are there. */
export function connectWechatPay(): PaymentProvider | undefined {
  const given = settingsOf(
    '微信支付 (WeChat Pay)',
    [
      'WECHATPAY_MCH_ID',
      'WECHATPAY_CERT_SERIAL',
      'WECHATPAY_PRIVATE_KEY',
      'WECHATPAY_PUBLIC_KEY',
      'WECHATPAY_PUBLIC_KEY_ID',
      'WECHATPAY_API_V3_KEY',
    ],
    ['WECHAT_APP_ID', 'WECHAT_APP_SECRET'],
  )
  if (!given) return undefined
  const { WECHAT_APP_ID: appId, WECHATPAY_MCH_ID: mchId, WECHATPAY_API_V3_KEY: apiKey } = given
  // Counted in bytes, because AES-256 takes a key of exactly 32. Checked on connecting, as
  // otherwise the first notice would be the one to fail.
  if (Buffer.byteLength(apiKey) !== 32)
    throw new WrongSetting(
      'WECHATPAY_API_V3_KEY 应为32位，请在商户平台的 API安全 中设置 APIv3密钥。',
      'WECHATPAY_API_V3_KEY must have 32 letters and digits.',
    )
  const keys = readKeys('WECHATPAY_PRIVATE_KEY', 'WECHATPAY_PUBLIC_KEY')
  const { doubtAbout, send, call } = merchantApi({
    address: process.env.WECHATPAY_ADDRESS || 'https://api.mch.weixin.qq.com',
    mchId,
    serial: given.WECHATPAY_CERT_SERIAL,
    publicKeyId: given.WECHATPAY_PUBLIC_KEY_ID,
    keys,
  })
  // Payments and refunds report to the same address; `read` tells them apart by their event.
  const noticeUrl = `${settings.publicUrl}/pay/notice/wechat`
  const orders = '/v3/pay/transactions'
  const refunds = '/v3/refund/domestic/refunds'

  /** The fields with which WeChat's own browser opens its payment. */
  function bridge(prepayId: string) {
    // The signed text has these parts in this order after the app's id, with "prepay_id=" in
    // front. The page must hand over the same time and nonce, so they are returned along with the
    // signature.
    const [timeStamp, nonceStr, order] = [seconds(), newNonce(), `prepay_id=${prepayId}`]
    const paySign = signatureOf(wechatText(appId, timeStamp, nonceStr, order), keys.own)
    return { appId, timeStamp, nonceStr, package: order, signType: 'RSA', paySign }
  }

  return {
    async start({ id, cents, subject, until, place, from, openId, back }) {
      // Shared by all three ways to pay. `+08:00` is only written behind the time, so `timeText`
      // has to give China's time: 2027-01-02 09:00:00 becomes 2027-01-02T09:00:00+08:00.
      const order = {
        appid: appId,
        mchid: mchId,
        description: subject,
        out_trade_no: id,
        time_expire: `${timeText(until).replace(' ', 'T')}+08:00`,
        notify_url: noticeUrl,
        amount: { total: cents, currency: 'CNY' },
      }
      // The payer's `openId` must come from the app named in `appid`, since it counts for that app
      // alone.
      if (place === 'wechat') {
        const wish = { ...order, payer: { openid: openId } }
        const made = await call<{ prepay_id: string }>('POST', `${orders}/jsapi`, wish)
        return { bridge: bridge(made.prepay_id) }
      }
      if (place === 'desktop') {
        const made = await call<{ code_url: string }>('POST', `${orders}/native`, order)
        return { scan: made.code_url }
      }
      // Any other place is a browser on a phone, for which WeChat wants the payer's own network
      // address.
      const scene = { payer_client_ip: from, h5_info: { type: 'Wap' } }
      const wish = { ...order, scene_info: scene }
      const made = await call<{ h5_url: string }>('POST', `${orders}/h5`, wish)
      // `h5_url` already has a query, hence the "&". `back` is encoded so that its own "?" and "&"
      // stay part of it.
      return { go: `${made.h5_url}&redirect_url=${encodeURIComponent(back)}` }
    },

    async find(id) {
      const path = `${orders}/out-trade-no/${id}?mchid=${mchId}`
      // An order that WeChat doesn't know gives nothing; other refusals and lost answers are still
      // thrown.
      const transaction = await call<Transaction>('GET', path).catch(unless('unknown'))
      return transaction && foundTransaction(transaction)
    },

    async close(id) {
      const path = `${orders}/out-trade-no/${id}/close`
      // An order that is unknown, closed or paid needs no closing, so these refusals pass. A quiet
      // end therefore doesn't mean that nobody has paid: `find` tells that.
      await call('POST', path, { mchid: mchId }).catch(unless('unknown', 'used'))
    },

    async refund({ id, paymentId, cents, total }) {
      // `total` is the whole payment and `refund` the part that goes back, such as 300 of 1000
      // cents. WeChat takes a repeated `out_refund_no` for the same refund, so a new try must keep
      // its id.
      const wish = {
        out_trade_no: paymentId,
        out_refund_no: id,
        notify_url: noticeUrl,
        amount: { refund: cents, total, currency: 'CNY' },
      }
      try {
        return refundStates[(await call<RefundAnswer>('POST', refunds, wish)).status]
      } catch (error) {
        return refusedRefund(error)
      }
    },

    async findRefund({ id }) {
      const refund = await call<RefundAnswer>('GET', `${refunds}/${id}`).catch(unless('unknown'))
      return refund && refundStates[refund.status]
    },

    async bill(day) {
      const path = `/v3/bill/tradebill?bill_date=${day}&bill_type=ALL`
      const file = await call<{ download_url: string; hash_value: string }>('GET', path).catch(
        unless('unknown'),
      )
      // A day without a bill is an empty list and no failure.
      if (!file) return []
      // The host is left out: `send` puts the merchant address in front and signs just the path
      // with its query.
      const { pathname, search } = new URL(file.download_url)
      // `call` would look for a signature and parse JSON, and this file has neither. It may also
      // take longer, hence the 60.
      const { body } = await send('GET', pathname + search, '', 60)
      // The only answer without a signature: its hash was signed.
      if (createHash('sha1').update(body).digest('hex') !== file.hash_value.toLowerCase())
        throw new Error('WeChat Pay sent a broken bill')
      return readWechatBill(body)
    },

    read(headers, body) {
      // `body` must be the text as it arrived, for the signature is checked over it before
      // anything in it is used.
      const doubt = doubtAbout(headers, body)
      if (doubt) throw new Error(`a notice that WeChat Pay never signed: ${doubt}`)
      const { event_type: event, resource } = JSON.parse(body)
      const said = unsealed(resource, apiKey)
      // A notice that names no app counts as ours, but the merchant must always be named.
      const { appid = appId, mchid } = said
      if (appid !== appId || mchid !== mchId)
        throw new Error('a notice of WeChat Pay to somebody else')
      if (event === 'TRANSACTION.SUCCESS') return { payment: foundTransaction(said) }
      // Only the refund's id is passed on, and `findRefund` can tell how it stands. Events of
      // other kinds give undefined.
      return event.startsWith('REFUND.') ? { refundId: said.out_refund_no } : undefined
    },

    // An empty 204 tells WeChat that the notice was taken, so that it stops repeating it.
    heard: () => new Response(null, { status: 204 }),
  }
}
