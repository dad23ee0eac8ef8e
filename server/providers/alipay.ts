/*
 * Connects the shop to Alipay as a PaymentProvider: it leads payers to signed pages, asks about
 * payments and refunds, fetches daily bills and reads notices. gateway signs what goes out and
 * checks what comes back, and the methods of the provider add the content of each call. Refusals
 * pass through decline with a reason, so that a method can let expected ones go with unless; an
 * unclear answer is thrown as a plain error. Queries and notices both end in foundTrade, so a
 * payment is judged alike whichever way the news comes.
 */
import { toCents, yuanFixed } from '@contract/rules/money'
import { now, timeText } from '../clock'
import { readAlipayBill } from './dayBill'
import { isSigned, readKeys, signatureOf, type Keys } from './keys'
import {
  decline,
  refusedRefund,
  unless,
  type Found,
  type PaymentProvider,
  type Reason,
} from './paymentProvider'
import { settings } from '../settings'
import { ask, settingsOf } from './service'

type Fields = Record<string, string>

/** The text that is signed: all fields by name, before they are encoded. */
export const alipayText = (fields: Fields) =>
  Object.keys(fields)
    .sort()
    .map((name) => `${name}=${fields[name]}`)
    .join('&')

/**
 * The first match wins, so a code that begins with "isv." is a matter of settings whatever
 * follows. ACQ.TRADE_NOT_EXIST becomes "unknown" and ACQ.TRADE_HAS_SUCCESS "used", the reasons
 * that find and close let pass.
 */
const reasons: [RegExp, Reason][] = [
  [/^isv\./, 'setting'],
  [/NOT_EXIST/i, 'unknown'],
  [/TRADE_HAS_(SUCCESS|CLOSE)|TRADE_STATUS/, 'used'],
  [/BALANCE_NOT_ENOUGH/, 'empty'],
]
const reasonOf = (code: string) => reasons.find(([pattern]) => pattern.test(code))?.[1] ?? 'other'

/** The signature covers the letters of an answer, but its slashes in either of their two forms. */
function isAnswerSigned(text: string, signature: string, key: Keys['theirs']) {
  const plain = text.replaceAll('\\/', '/')
  const forms = [text, plain, plain.replaceAll('/', '\\/')]
  return forms.some((form) => isSigned(form, signature, key))
}

function gateway(address: string, appId: string, keys: Keys) {
  const form = (method: string, content: object, more: Fields = {}) => {
    const fields: Fields = {
      app_id: appId,
      method,
      format: 'JSON',
      charset: 'utf-8',
      sign_type: 'RSA2',
      timestamp: timeText(now()),
      version: '1.0',
      biz_content: JSON.stringify(content),
      ...more,
    }
    // The signature is made over the raw values, sign_type among them, and before sign itself is
    // added. URLSearchParams encodes everything only afterwards.
    return new URLSearchParams({ ...fields, sign: signatureOf(alipayText(fields), keys.own) })
  }
  return {
    /** The address of a page for the payer. */
    page: (method: string, content: object, more: Fields) =>
      `${address}?${form(method, content, more)}`,

    async call(method: string, content: object): Promise<Fields> {
      const { status, body } = await ask('Alipay', `${address}?charset=utf-8`, {
        method: 'POST',
        body: form(method, content),
      })
      const text = body.toString()
      // The signature covers the very letters of the inner object.
      const name = `${method.replaceAll('.', '_')}_response`
      // For alipay.trade.query the name is alipay_trade_query_response. The object is cut out as
      // text, because parsing it and writing it again could change letters that the signature
      // covers.
      const parts = new RegExp(`"${name}":(\\{.*\\}),"sign":"([^"]+)"`, 's').exec(text)
      if (!parts) {
        // An answer without a signature can still name a code, which is then reported as a matter
        // of settings. Without one it is a plain error with the status.
        const code = /"sub_code":"([\w.-]+)"/.exec(text)?.[1]
        if (code) decline('Alipay', 'setting', `${code} 请求未被接受`)
        throw new Error(`Alipay answered ${status} without a signature`)
      }
      if (!isAnswerSigned(parts[1]!, parts[2]!, keys.theirs))
        decline(
          'Alipay',
          'setting',
          '应答的签名不符，请核对 ALIPAY_PUBLIC_KEY：应为该应用当前的支付宝公钥（不是应用公钥）',
        )
      const answer: Fields = JSON.parse(parts[1]!)
      if (answer.code === '10000') return answer
      // The more exact sub_code and sub_msg are used where they are given, otherwise the general
      // code and msg.
      const { sub_code: code = answer.code!, sub_msg: words = answer.msg } = answer
      // Here it stays open whether the call took effect, so this isn't declined like a definite
      // refusal.
      if (answer.code === '20000' || /SYSTEM_ERROR|unknow/i.test(code))
        throw new Error(`Alipay can't say now: ${code}`)
      return decline('Alipay', reasonOf(code), `${code} ${words}`)
    },
  }
}

function foundTrade(trade: Fields): Found {
  const { out_trade_no: id = '', trade_status: status } = trade
  // Given back in full also counts as closed.
  if (status === 'TRADE_CLOSED') return { id, state: 'closed' }
  // Any status that isn't known to mean paid, a missing one too, counts as waiting, so that
  // nothing is taken for paid by mistake.
  if (status !== 'TRADE_SUCCESS' && status !== 'TRADE_FINISHED') return { id, state: 'waiting' }
  const { total_amount: amount, trade_no: transactionId = '' } = trade
  return { id, state: 'paid', cents: toCents(amount, 0), transactionId }
}

/** Alipay, where its settings are there. */
export function connectAlipay(): PaymentProvider | undefined {
  const given = settingsOf('支付宝 (Alipay)', [
    'ALIPAY_APP_ID',
    'ALIPAY_SELLER_ID',
    'ALIPAY_PRIVATE_KEY',
    'ALIPAY_PUBLIC_KEY',
  ])
  if (!given) return undefined
  const { ALIPAY_APP_ID: appId, ALIPAY_SELLER_ID: sellerId } = given
  const keys = readKeys('ALIPAY_PRIVATE_KEY', 'ALIPAY_PUBLIC_KEY')
  // An empty ALIPAY_ADDRESS also falls back to the usual gateway, as || is used and not ??.
  const address = process.env.ALIPAY_ADDRESS || 'https://openapi.alipay.com/gateway.do'
  const { page, call } = gateway(address, appId, keys)

  return {
    /** Alipay hears of a payment only from the payer, who brings the signed address. */
    async start({ id, cents, subject, until, place, back }) {
      const order = {
        out_trade_no: id,
        total_amount: yuanFixed(cents),
        subject,
        time_expire: timeText(until),
      }
      // These two go beside biz_content as fields of their own and are signed with the rest.
      const ways = { notify_url: `${settings.publicUrl}/pay/notice/alipay`, return_url: back }
      // Every place other than "desktop" gets the page for phones, which also takes an address for
      // payers who give up.
      if (place === 'desktop') {
        const content = { ...order, product_code: 'FAST_INSTANT_TRADE_PAY' }
        return { go: page('alipay.trade.page.pay', content, ways) }
      }
      const content = { ...order, product_code: 'QUICK_WAP_WAY', quit_url: back }
      return { go: page('alipay.trade.wap.pay', content, ways) }
    },

    async find(id) {
      const wish = { out_trade_no: id }
      // A payer who never opened the page leaves no trade at Alipay. That refusal is let pass
      // here, and others are thrown on.
      const trade = await call('alipay.trade.query', wish).catch(unless('unknown'))
      return trade && foundTrade(trade)
    },

    async close(id) {
      // A trade that doesn't exist, or is already paid or closed, needs no closing. The caller
      // isn't told which it was; find tells that.
      await call('alipay.trade.close', { out_trade_no: id }).catch(unless('unknown', 'used'))
    },

    async refund({ id, paymentId, cents }) {
      // The refund's own id goes along as out_request_no, by which Alipay knows a repeated request
      // for the same refund and doesn't pay it twice.
      const wish = { out_trade_no: paymentId, out_request_no: id, refund_amount: yuanFixed(cents) }
      try {
        const { fund_change: moved } = await call('alipay.trade.refund', wish)
        // Only "Y" says that this call moved money. Anything else counts as sent, and findRefund
        // can settle it later.
        return { state: moved === 'Y' ? 'done' : 'sent' }
      } catch (error) {
        return refusedRefund(error)
      }
    },

    async findRefund({ id, paymentId }) {
      const wish = { out_trade_no: paymentId, out_request_no: id }
      const { refund_status: status } = await call('alipay.trade.fastpay.refund.query', wish)
      return status === 'REFUND_SUCCESS' ? { state: 'done' } : undefined
    },

    async bill(day) {
      const wish = { bill_type: 'trade', bill_date: day }
      const method = 'alipay.data.dataservice.bill.downloadurl.query'
      // When Alipay knows no bill for the day, the result is an empty list and not an error.
      const answer = await call(method, wish).catch(unless('unknown'))
      if (!answer) return []
      const { status, body } = await ask('Alipay', answer.bill_download_url!, {}, 60)
      if (status !== 200) throw new Error(`Alipay answered ${status} instead of a bill`)
      return readAlipayBill(body)
    },

    read(_headers, body) {
      const all = Object.fromEntries(new URLSearchParams(body))
      // In notices sign_type is left out of the signed text along with sign, unlike in the
      // requests above.
      const { sign = '', sign_type: _type, ...said } = all
      if (!isSigned(alipayText(said), sign, keys.theirs))
        throw new Error('a notice that Alipay never signed')
      // A true signature isn't enough: the notice must also name this app and this seller.
      if (said.app_id !== appId || said.seller_id !== sellerId)
        throw new Error('a notice of Alipay to somebody else')
      return { payment: foundTrade(said) }
    },

    // Alipay repeats a notice until it is answered with the bare word "success".
    heard: () => new Response('success'),
  }
}
