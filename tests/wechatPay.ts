/*
 * Plays WeChat Pay in memory for a server that is being tested. Each request passes `believe`,
 * which checks its signature, and then `answer`, which picks the function for its path; the result
 * or refusal is signed, apart from bill files and the status 401. An order comes from `begin`, is
 * paid by a test's `pay`, and can then be refunded through `giveBack`. Notices go the other way,
 * sealed and signed by `tell`, to the address set with `reach`, which must be called before.
 * Orders run out and refunds move on when they are next asked for, not by a timer.
 */
import { createCipheriv, createHash, createSign, createVerify, randomBytes } from 'node:crypto'
import { day, dayText, minute, momentOf, now } from '@server/clock'
import { bring, newKeys, playService, type Asked, type Lie } from './playedService'

/**
 * Amounts are whole hundredths, which the bill divides by 100. `at` is when the refund was asked
 * for; it sets the wait before the next one and the day of the bill.
 */
interface Refund {
  out_refund_no: string
  out_trade_no: string
  amount: { refund: number; total: number }
  status: string
  at: Date
}
interface Order {
  kind: string
  /**
   * What `begin` was given, kept whole so that a repeated request can be compared with it.
   */
  fields: any
  state: 'NOTPAY' | 'SUCCESS' | 'REFUND' | 'CLOSED'
  /**
   * Empty until `pay` sets it, and kept from then on. Whether an order was ever paid is read from
   * here, because a refund turns `state` from SUCCESS into REFUND.
   */
  transactionId: string
  paidAt?: Date
  refunds: Refund[]
}

/** A no in WeChat's words; what only a wrong question gets is a fault. */
class No extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly isFault = false,
  ) {
    super(message)
  }
}
/**
 * For what a server that asks rightly never sends: a 400 that is noted as a fault.
 */
const must = (right: unknown, what: string) => {
  if (!right) throw new No(400, 'PARAM_ERROR', what, true)
}
/** Of those that WeChat hasn't ended without paying them. */
const sum = (refunds: Refund[]) =>
  refunds.reduce((all, { amount, status }) => all + (status === 'CLOSED' ? 0 : amount.refund), 0)

/** Plays WeChat Pay: believes nobody without a signature, and signs what it says. */
export async function playWechatPay() {
  // Requests are checked with the merchant's key and answers signed with `own`. The stranger's
  // public key isn't among the settings, so what it signs can't be verified with them.
  const [merchant, own, stranger] = [newKeys(), newKeys(), newKeys()]
  const appId = 'wxd678efh567hg6787'
  const mchId = '1900000109'
  const serial = '5157F09EFDC096DE15EBE81A47057A72'
  const publicKeyId = 'PUB_KEY_ID_0119000001092025010100000000000000'
  // Sixteen bytes make 32 hex characters, and the text itself is the key: 32 bytes, as AES-256
  // needs.
  const apiKey = randomBytes(16).toString('hex')
  const orders = new Map<string, Order>()
  const nonces = new Set<string>()
  /**
   * The faults that a test may ask for: an empty account, answers that somebody else signed, and
   * what becomes of refunds when they are next asked for; PROCESSING leaves them open.
   */
  const demands = { empty: false, forged: false, refunds: 'SUCCESS' }
  let origin = ''

  // The default is read at each call, so a test can switch it between two requests. Notices bring
  // their own choice and don't follow `demands.forged`.
  function signed(body: string, isForged = demands.forged) {
    const { privateKey: key } = isForged ? stranger : own
    const [time, nonce] = [String(Math.floor(+now() / 1000)), randomBytes(16).toString('hex')]
    // Each part ends with a line break, the last too. An empty body still adds its own, so such a
    // text ends with two.
    const text = `${time}\n${nonce}\n${body}\n`
    return {
      'Content-Type': 'application/json',
      'Wechatpay-Timestamp': time,
      'Wechatpay-Nonce': nonce,
      'Wechatpay-Signature': createSign('RSA-SHA256').update(text).sign(key, 'base64'),
      'Wechatpay-Serial': publicKeyId,
    }
  }

  function believe({ method, path, headers, body }: Asked) {
    const [scheme, given = ''] = (headers.get('authorization') ?? '').split(' ')
    // Reads the `name="value"` pairs in whatever order they come.
    const said = new Map([...given.matchAll(/(\w+)="([^"]*)"/g)].map((part) => [part[1], part[2]!]))
    const [time, nonce = ''] = [said.get('timestamp'), said.get('nonce_str')]
    // `path` still has its query, which is therefore signed as well.
    const text = `${method}\n${path}\n${time}\n${nonce}\n${body}\n`
    // The time may be off by 300 seconds either way. A missing one becomes NaN, which fails the
    // comparison.
    const isRight =
      scheme === 'WECHATPAY2-SHA256-RSA2048' &&
      said.get('mchid') === mchId &&
      said.get('serial_no') === serial &&
      Math.abs(+now() / 1000 - Number(time)) <= 300 &&
      nonce &&
      !nonces.has(nonce) &&
      createVerify('RSA-SHA256')
        .update(text)
        .verify(merchant.publicKey, said.get('signature') ?? '', 'base64')
    if (!isRight) throw new No(401, 'SIGN_ERROR', '签名错误，请检查后再试', true)
    // Remembered only once the signature holds, so a refused request doesn't use up its nonce;
    // sent a second time, the same request gets a 401.
    nonces.add(nonce)
    must(headers.get('user-agent') && headers.get('accept') === 'application/json', 'HTTP头')
    must(headers.get('wechatpay-serial') === publicKeyId, 'Wechatpay-Serial')
  }

  // Takes https alone, with neither query nor fragment.
  const mustBeNoticeUrl = (url: unknown) =>
    must(/^https:\/\/[^?#]+$/.test(String(url)), 'notify_url')

  function orderOf(id: string) {
    const order = orders.get(id)
    if (!order) throw new No(404, 'ORDER_NOT_EXIST', '订单不存在')
    // Nothing closes an order by the clock; the first look after its time does. Whoever needs the
    // true state of an unpaid order has to come through here.
    if (order.state === 'NOTPAY' && +now() > Date.parse(order.fields.time_expire))
      order.state = 'CLOSED'
    return order
  }

  function begin(kind: string, fields: any) {
    must(fields.appid === appId && fields.mchid === mchId, 'appid')
    must(/^[\w|*-]{6,32}$/.test(fields.out_trade_no), 'out_trade_no')
    must(fields.description && fields.description.length <= 127, 'description')
    must(Number.isInteger(fields.amount?.total) && fields.amount.total > 0, 'amount.total')
    must(fields.amount.currency === 'CNY', 'amount.currency')
    must(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\+08:00$/.test(fields.time_expire), 'time_expire')
    // The order must stay open for at least a minute from now.
    must(Date.parse(fields.time_expire) >= +now() + minute, 'time_expire')
    mustBeNoticeUrl(fields.notify_url)
    // Holds both ways: `jsapi` needs an openid, and the other kinds must not have one.
    must((kind === 'jsapi') === Boolean(fields.payer?.openid), 'payer.openid')
    const scene = fields.scene_info
    must(kind !== 'h5' || (scene?.payer_client_ip && scene.h5_info?.type === 'Wap'), 'scene_info')
    const id: string = fields.out_trade_no
    // Goes through `orderOf` so that an order whose time is up counts as closed; `has` comes first
    // because `orderOf` throws on an unknown id.
    const before = orders.has(id) ? orderOf(id) : undefined
    if (before?.transactionId) throw new No(400, 'ORDERPAID', '订单已支付')
    if (before?.state === 'CLOSED') throw new No(400, 'ORDER_CLOSED', '订单已关闭')
    // The same request may come again, and gets the same prepay id since that is made from the
    // order's. Another price or expiry under the same number is refused. The comparison is by
    // text, so the order of the keys counts too.
    const isSame = before?.kind === kind && JSON.stringify(before.fields) === JSON.stringify(fields)
    if (before && !isSame) throw new No(400, 'INVALID_REQUEST', '201 商户订单号重复', true)
    if (!before) orders.set(id, { kind, fields, state: 'NOTPAY', transactionId: '', refunds: [] })
    const prepay = `wx${id}`
    if (kind === 'jsapi') return { prepay_id: prepay }
    if (kind === 'native') return { code_url: `weixin://wxpay/bizpayurl?pr=${prepay}` }
    return { h5_url: `https://wx.tenpay.com/cgi-bin/mmpayweb-bin/checkmweb?prepay_id=${prepay}` }
  }

  function giveBack(fields: any): Refund {
    const { out_trade_no: id, out_refund_no: refundId, amount } = fields
    const order = orders.get(id)
    // Reads the map directly: only unpaid orders can run out, and those are refused here anyway.
    if (!order?.transactionId) throw new No(404, 'RESOURCE_NOT_EXISTS', '订单不存在', true)
    must(/^[\w|*@-]{1,64}$/.test(refundId), 'out_refund_no')
    must(amount?.total === order.fields.amount.total && amount.currency === 'CNY', 'amount')
    must(Number.isInteger(amount.refund) && amount.refund > 0, 'amount.refund')
    mustBeNoticeUrl(fields.notify_url)
    // Looked for before the limits below, so a repeated request gets its refund back even within
    // the minute or with an empty account. Its amount must be the same.
    const before = order.refunds.find((one) => one.out_refund_no === refundId)
    if (before) {
      must(before.amount.refund === amount.refund, 'amount.refund')
      return before
    }
    const last = order.refunds.at(-1)
    // Counts from the newest refund; after exactly 60 seconds the next one passes.
    if (last && +now() - +last.at < minute)
      throw new No(429, 'FREQUENCY_LIMITED', '同一笔订单多次退款的请求需相隔1分钟', true)
    // Of 1000 paid, with 600 in process and 300 closed, 600 count: another 400 pass, 401 don't.
    if (sum(order.refunds) + amount.refund > amount.total)
      throw new No(400, 'INVALID_REQUEST', '累计退款金额大于支付金额', true)
    // Nothing has been stored yet, so the same refund number can be tried again once the account
    // is filled.
    if (demands.empty) throw new No(403, 'NOT_ENOUGH', '基本账户余额不足，请充值后重新发起')
    const named = { out_refund_no: refundId, out_trade_no: id }
    const refund = { ...named, amount, status: 'PROCESSING', at: now() }
    order.refunds.push(refund)
    order.state = 'REFUND'
    return refund
  }

  function refundOf(id: string) {
    const all = [...orders.values()].flatMap(({ refunds }) => refunds)
    const refund = all.find((one) => one.out_refund_no === id)
    if (!refund) throw new No(404, 'RESOURCE_NOT_EXISTS', '退款单不存在')
    // Asking is what moves a refund on. SUCCESS and CLOSED are final, while an ABNORMAL one can
    // still become something else.
    if (refund.status === 'PROCESSING' || refund.status === 'ABNORMAL')
      refund.status = demands.refunds
    return refund
  }

  function transactionOf({ fields, kind, state, transactionId }: Order, cents?: number) {
    // `cents` lets a notice name another sum than the order's. Before payment the answer has
    // neither sum nor transaction id.
    const total = cents ?? fields.amount.total
    return {
      appid: appId,
      mchid: mchId,
      out_trade_no: fields.out_trade_no,
      trade_state: state,
      trade_type: kind.toUpperCase(),
      ...(transactionId && { transaction_id: transactionId, amount: { total, currency: 'CNY' } }),
    }
  }

  // `line` fills its columns by these names, so a value under a name that isn't listed here would
  // be dropped.
  const heads =
    '交易时间,公众账号ID,商户号,微信订单号,商户订单号,交易类型,交易状态,应结订单金额,微信退款单号,商户退款单号,退款金额,退款状态,商品名称,手续费,订单金额,申请退款金额'
  function billOf(date: string) {
    const isOn = (time?: Date) => Boolean(time) && dayText(time!) === date
    // Every value has a back quote before it. The goods' name contains a comma, so splitting a
    // line at bare commas gives one part too many.
    const line = (values: Record<string, string>) =>
      heads
        .split(',')
        .map((name) => '`' + ({ 商品名称: '衣服, 红', ...values }[name] ?? ''))
        .join(',')
    // Payment and refund each stand in the bill of their own day. An order of 1999 paid on that
    // day gives a line with 19.99; a refund of 500 gives another with 0.00 as the order's sum and
    // 5.00 as the refund's.
    const lines = [...orders].flatMap(([id, { fields, paidAt, refunds }]) => [
      ...(isOn(paidAt)
        ? [
            line({
              商户订单号: id,
              交易状态: 'SUCCESS',
              订单金额: (fields.amount.total / 100).toFixed(2),
            }),
          ]
        : []),
      ...refunds
        .filter(({ at }) => isOn(at))
        .map(({ out_refund_no: refundId, amount }) =>
          line({
            商户订单号: id,
            交易状态: 'REFUND',
            商户退款单号: refundId,
            订单金额: '0.00',
            申请退款金额: (amount.refund / 100).toFixed(2),
          }),
        ),
    ])
    // The empty last entry makes the file end with a line break.
    const end = ['总交易单数,应结订单总金额', `\`${lines.length},\`0.00`, '']
    // Empty when nothing happened on that day, which `billPlace` turns into a refusal.
    return lines.length ? `\uFEFF${[heads, ...lines, ...end].join('\r\n')}` : ''
  }

  function billPlace(date: string) {
    // Dates written like this compare as text in the order of time; today's and later ones are
    // refused.
    must(/^\d{4}-\d\d-\d\d$/.test(date) && date < dayText(now()), 'bill_date')
    // The bill is there 34 hours after `momentOf(date)`: the day itself and ten hours more.
    if (+now() < +momentOf(date) + day + 10 * 60 * minute)
      throw new No(400, 'STATEMENT_CREATING', '账单生成中', true)
    const bill = billOf(date)
    if (!bill) throw new No(400, 'NO_STATEMENT_EXIST', '账单文件不存在')
    // The hash covers the leading byte order mark too. The file is made anew from the date in
    // `token` when it is fetched, and agrees with the hash as long as that day's entries stay the
    // same.
    return {
      hash_type: 'SHA1',
      hash_value: createHash('sha1').update(bill).digest('hex'),
      download_url: `https://api.mch.weixin.qq.com/v3/billdownload/file?token=${date}`,
    }
  }

  function answer({ method, path, query, body }: Asked): object | undefined {
    const [place = ''] = path.split('?')
    const fields = body && JSON.parse(body)
    const [, kind] = /^\/v3\/pay\/transactions\/(jsapi|h5|native)$/.exec(place) ?? []
    if (method === 'POST' && kind) return begin(kind, fields)
    const [, id, close] =
      /^\/v3\/pay\/transactions\/out-trade-no\/(\w+)(\/close)?$/.exec(place) ?? []
    // Closing names the merchant in the body, asking does so in the query.
    if (id) must((close ? fields.mchid : query.get('mchid')) === mchId, 'mchid')
    if (method === 'GET' && id && !close) return transactionOf(orderOf(id))
    if (method === 'POST' && id && close) {
      const order = orderOf(id)
      // A paid order can't be closed; closing one twice does no harm.
      if (order.transactionId) throw new No(400, 'ORDERPAID', '订单已支付')
      order.state = 'CLOSED'
      return undefined
    }
    const [, refunds, refundId] =
      /^(\/v3\/refund\/domestic\/refunds)(?:\/(\w+))?$/.exec(place) ?? []
    if (method === 'POST' && refunds && !refundId) return giveBack(fields)
    if (method === 'GET' && refundId) return refundOf(refundId)
    if (place === '/v3/bill/tradebill') return billPlace(query.get('bill_date') ?? '')
    throw new No(404, 'NOT_FOUND', place, true)
  }

  const { faults, manner, ...service } = await playService((asked) => {
    try {
      // Comes before everything else, so an unsigned request changes no order and learns nothing
      // of one.
      believe(asked)
      if (asked.path.startsWith('/v3/billdownload/file?'))
        return new Response(billOf(asked.query.get('token') ?? ''))
      const said = answer(asked)
      const text = said ? JSON.stringify(said) : ''
      // A 204 must have no body at all, and even an empty string would make `Response` throw,
      // hence the null. The empty text is signed all the same.
      return new Response(text || null, { status: said ? 200 : 204, headers: signed(text) })
    } catch (error) {
      if (!(error instanceof No)) throw error
      const { status, code, message } = error
      if (error.isFault) faults.push(`${asked.method} ${asked.path}: ${code} ${message}`)
      const text = JSON.stringify({ code, message })
      // Who failed the signature check gets an unsigned answer.
      return new Response(text, { status, headers: status === 401 ? {} : signed(text) })
    }
  })

  async function tell(event: string, said: object, url: string, isForged = false) {
    // Six bytes make twelve hex characters, the twelve bytes that GCM takes as its nonce.
    const [nonce, about] = [randomBytes(6).toString('hex'), 'transaction']
    const cipher = createCipheriv('aes-256-gcm', apiKey, nonce).setAAD(Buffer.from(about))
    // The order counts: the tag exists only after `final`, and the receiver looks for it at the
    // end of the ciphertext.
    const sealed = [cipher.update(JSON.stringify(said)), cipher.final(), cipher.getAuthTag()]
    const ciphertext = Buffer.concat(sealed).toString('base64')
    const resource = { algorithm: 'AEAD_AES_256_GCM', ciphertext, associated_data: about, nonce }
    const body = JSON.stringify({ id: nonce, event_type: event, resource })
    const headers = signed(body, isForged)
    // Of the notice address only the path is used; the host is where `reach` said the server is.
    const reply = await bring(origin + new URL(url).pathname, headers, body)
    // Only a 204 counts as heard; another status or no reply gives false.
    return reply?.status === 204
  }

  return {
    ...service,
    faults,
    demands,
    manner,
    orders,
    /** For the server that is to use it; it needs a PUBLIC_URL too. */
    settings: {
      WECHAT_APP_ID: appId,
      WECHAT_APP_SECRET: 'played',
      WECHATPAY_MCH_ID: mchId,
      WECHATPAY_CERT_SERIAL: serial,
      WECHATPAY_PRIVATE_KEY: merchant.privateKey,
      WECHATPAY_PUBLIC_KEY: own.publicKey,
      WECHATPAY_PUBLIC_KEY_ID: publicKeyId,
      WECHATPAY_API_V3_KEY: apiKey,
      WECHATPAY_ADDRESS: service.address,
    },
    /** Where that server really is, whatever its public address says. */
    reach: (address: string) => (origin = address),
    /** The payer confirms; nobody is told yet. */
    pay(id: string) {
      // An order whose time is up has just been closed by this look, and so can't be paid.
      const order = orderOf(id)
      if (order.state !== 'NOTPAY') throw new Error(`can't be paid: ${order.state}`)
      Object.assign(order, { state: 'SUCCESS', transactionId: `42${id}`, paidAt: now() })
    },
    /** Sends a notice, and says whether it was heard; otherwise WeChat sends it again. */
    tellPaid(id: string, { forged, cents }: Lie = {}) {
      // Tells the state as it is: before `pay` the notice says NOTPAY and names no sum.
      const order = orderOf(id)
      const said = transactionOf(order, cents)
      return tell('TRANSACTION.SUCCESS', said, order.fields.notify_url, forged)
    },
    tellRefund(id: string, { forged }: Lie = {}) {
      // The look moves an open refund on first, so the notice and its event carry the new status,
      // such as `REFUND.SUCCESS`.
      const { status, out_trade_no: orderId } = refundOf(id)
      const said = { mchid: mchId, out_trade_no: orderId, out_refund_no: id, refund_status: status }
      return tell(`REFUND.${status}`, said, orderOf(orderId).fields.notify_url, forged)
    },
  }
}
