/*
 * Answers payment requests over HTTP as Alipay would, while a test plays the payer. The query and
 * body of a request are merged and checked by faultIn; then openPage registers an order, or answer
 * looks one up and may change it. Both work on one map of trades, which the returned methods move
 * on from the payer's side. The signed page address has to be requested first, then come logIn,
 * pay and tell, with reach called before the first tell. Expiry, waiting times and bill dates go
 * by the clock module.
 */
import { createSign, createVerify } from 'node:crypto'
import { toCents, yuanFixed } from '@contract/rules/money'
import { day, dayText, hour, minute, momentOf, now, timeText } from '@server/clock'
import { zip } from '@server/spreadsheet/zip'
import { bring, newKeys, playService, type Lie } from './playedService'

type Fields = Record<string, string>

interface Refund {
  id: string
  cents: number
  at: Date
  /**
   * False while demands.refundsOpen holds the refund back; refundOf turns it true later, and
   * nothing turns it back.
   */
  isThrough: boolean
}
interface Trade {
  order: Fields
  /**
   * Checked by openPage to be https without a query, as tell uses nothing but its path.
   */
  noticeUrl: string
  /** Nothing until the payer has come so far that Alipay knows of it. */
  state: '' | 'WAIT_BUYER_PAY' | 'TRADE_SUCCESS' | 'TRADE_CLOSED'
  tradeNo: string
  /**
   * Stays set when refunds close the trade, which tells a paid and closed trade from one that
   * merely expired.
   */
  paidAt?: Date
  refunds: Refund[]
}

/**
 * The text that gets signed: pairs in order of their names, so { b: '2', a: '1' } gives a=1&b=2.
 * Empty values stay in; faultIn drops them before it calls this, tell doesn't.
 */
const textOf = (fields: Fields) =>
  Object.entries(fields)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map((pair) => pair.join('='))
    .join('&')
const sum = (refunds: Refund[]) => refunds.reduce((all, { cents }) => all + cents, 0)
/**
 * Does two jobs: the product code that an order must carry for its method, and the list of methods
 * that open a page instead of getting a JSON answer.
 */
const products: Fields = {
  'alipay.trade.wap.pay': 'QUICK_WAP_WAY',
  'alipay.trade.page.pay': 'FAST_INSTANT_TRADE_PAY',
}
const success = { code: '10000', msg: 'Success' }
const no = (why: string) => ({ code: '40004', msg: 'Business Failed', sub_code: why, sub_msg: why })

/** Plays Alipay's gateway: checks each signature as it does, and signs its answers and notices. */
export async function playAlipay() {
  // The server signs with the merchant's key and checks answers against own. It never gets the
  // stranger's public key, so whatever that pair signs must fail its check.
  const [merchant, own, stranger] = [newKeys(), newKeys(), newKeys()]
  const [appId, sellerId] = ['2021000122671080', '2088102146225135']
  const trades = new Map<string, Trade>()
  /**
   * The faults that a test may ask for: an empty account, answers that somebody else signed,
   * refunds that stay open, bills that are late.
   */
  const demands = { empty: false, forged: false, refundsOpen: false, billLate: false }
  let origin = ''
  // The default is read at each call, so a change of demands.forged counts from the next signature
  // on. An explicit false from tell overrides it, undefined doesn't.
  const sign = (text: string, isForged = demands.forged) =>
    createSign('RSA-SHA256')
      .update(text)
      .sign((isForged ? stranger : own).privateKey, 'base64')

  /** The fault of a request, whatever it asks for. */
  function faultIn({ sign: signature = '', ...all }: Fields) {
    // The signature covers neither itself nor empty values, but in requests it does cover
    // sign_type; notices leave that out.
    const fields = Object.fromEntries(Object.entries(all).filter(([, value]) => value))
    if (fields.app_id !== appId) return 'isv.invalid-app-id'
    if (fields.sign_type !== 'RSA2') return 'isv.invalid-signature-type'
    if (fields.version !== '1.0' || fields.charset !== 'utf-8' || fields.format !== 'JSON')
      return 'isv.invalid-parameter'
    // In China's time, whatever the server's clock shows.
    const { timestamp = '' } = fields
    // Exactly 15 minutes off, early or late, still passes.
    const isNow = Math.abs(+momentOf(timestamp) - +now()) <= 15 * minute
    if (!/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(timestamp) || !isNow)
      return 'isv.invalid-timestamp'
    const text = textOf(fields)
    const isRight = createVerify('RSA-SHA256')
      .update(text)
      .verify(merchant.publicKey, signature, 'base64')
    return isRight ? '' : 'isv.invalid-signature'
  }

  /** The payer's browser comes with the signed address. */
  function openPage(fields: Fields, order: Fields) {
    const { out_trade_no: id = '', total_amount: amount = '', subject = '' } = order
    // Whatever fails here is the server's mistake, not the payer's. The amount needs two decimals,
    // so 119.00 passes and 119 doesn't, and the order must stay open for at least another minute.
    const isRight =
      /^\w{1,64}$/.test(id) &&
      /^\d+\.\d\d$/.test(amount) &&
      /^[^/=&]+$/.test(subject) &&
      order.product_code === products[fields.method!] &&
      /^https:\/\/[^?#]+$/.test(fields.notify_url ?? '') &&
      fields.return_url?.startsWith('https://') &&
      +momentOf(order.time_expire ?? '') >= +now() + minute
    if (!isRight) return 'ILLEGAL_ARGUMENT'
    // Opening the page again for the same amount passes and changes nothing: the first order
    // stays, with its expiry and its state.
    const before = trades.get(id)
    if (before && before.order.total_amount !== amount) return 'TRADE_TOTALFEE_NOT_MATCH'
    if (!before)
      trades.set(id, {
        order,
        noticeUrl: fields.notify_url!,
        state: '',
        tradeNo: '',
        refunds: [],
      })
    return ''
  }

  // No timer closes trades. One that waits for its payer closes when it is next looked up after
  // its expiry, so code that needs the present state has to come through here instead of reading
  // the map.
  function tradeOf(id = '') {
    const trade = trades.get(id)
    if (trade?.state === 'WAIT_BUYER_PAY' && +now() > +momentOf(trade.order.time_expire!))
      trade.state = 'TRADE_CLOSED'
    return trade
  }

  function giveBack(trade: Trade, { out_request_no: id = '', refund_amount: amount = '' }: Fields) {
    const cents = toCents(amount, 0)
    if (!/^\d+(\.\d\d?)?$/.test(amount) || !cents || !id) return no('ACQ.INVALID_PARAMETER')
    const about = { ...success, out_trade_no: trade.order.out_trade_no!, trade_no: trade.tradeNo }
    // A repeated request number pays nothing more, whatever amount it names. This comes before the
    // time limit and the check of the total, so a server may repeat a request at once and even
    // after the last refund.
    const before = trade.refunds.find((one) => one.id === id)
    if (before) return { ...about, fund_change: 'N', refund_fee: yuanFixed(sum(trade.refunds)) }
    const last = trade.refunds.at(-1)
    if (last && +now() - +last.at < 3000) return no('isv.app-call-limited')
    // Asks for paidAt and not for the state: a trade that was refunded in full is closed too, and
    // should fail at the total below instead.
    if (!trade.paidAt) return no('ACQ.TRADE_STATUS_ERROR')
    const total = toCents(trade.order.total_amount, 0)
    // Refunds that are still open count as well. With 100.00 of 119.00 given back, 19.00 passes
    // and 19.01 is refused.
    if (sum(trade.refunds) + cents > total) return no('ACQ.REFUND_AMT_NOT_EQUAL_TOTAL')
    // Nothing has been recorded yet, so the same request number can succeed once the account is
    // filled.
    if (demands.empty) return no('ACQ.SELLER_BALANCE_NOT_ENOUGH')
    const isThrough = !demands.refundsOpen
    trade.refunds.push({ id, cents, at: now(), isThrough })
    if (sum(trade.refunds) === total) trade.state = 'TRADE_CLOSED'
    // N stands for an open refund here and for a repeated one above, so the server has to query to
    // learn more. The fee is the sum of all the trade's refunds, not this one.
    const change = isThrough ? 'Y' : 'N'
    return { ...about, fund_change: change, refund_fee: yuanFixed(sum(trade.refunds)) }
  }

  function refundOf({ refunds }: Trade, { out_request_no: id }: Fields) {
    const refund = refunds.find((one) => one.id === id)
    // Nothing is known in the first ten seconds.
    if (!refund || +now() - +refund.at < 10_000) return success
    // Once the demand is lifted, the next query completes the refund.
    refund.isThrough ||= !demands.refundsOpen
    const amount = yuanFixed(refund.cents)
    return refund.isThrough
      ? { ...success, out_request_no: id!, refund_amount: amount, refund_status: 'REFUND_SUCCESS' }
      : success
  }

  function answer(method: string, wish: Fields): Fields {
    if (method === 'alipay.data.dataservice.bill.downloadurl.query') {
      const { bill_date: date = '', bill_type: type } = wish
      // Ready 34 hours after the start of the date: the bill of 1 January can be had from 10:00 on
      // 2 January.
      const isReady = +now() >= +momentOf(date) + day + 10 * hour
      if (type !== 'trade' || !isReady) return no('isv.invalid-arguments')
      // A late bill and a day without business look alike to the server. Unlike the refusal above,
      // this one isn't noted as a fault.
      if (demands.billLate || !linesOf(date).length) return no('isp.bill_not_exist')
      return { ...success, bill_download_url: `${service.address}/bill?date=${date}` }
    }
    const trade = tradeOf(wish.out_trade_no)
    // A page that was opened without a login counts as unknown, just like an order that never
    // existed.
    if (!trade?.state) return no('ACQ.TRADE_NOT_EXIST')
    const { order, state, tradeNo } = trade
    const about = { ...success, out_trade_no: order.out_trade_no!, trade_no: tradeNo }
    if (method === 'alipay.trade.query')
      return { ...about, trade_status: state, total_amount: order.total_amount! }
    if (method === 'alipay.trade.refund') return giveBack(trade, wish)
    if (method === 'alipay.trade.fastpay.refund.query') return refundOf(trade, wish)
    if (method !== 'alipay.trade.close') return no('isv.invalid-method')
    // Closing a second time is refused too, and so is closing what tradeOf has just found expired.
    if (state !== 'WAIT_BUYER_PAY') return no('ACQ.TRADE_STATUS_ERROR')
    trade.state = 'TRADE_CLOSED'
    return about
  }

  const heads =
    '支付宝交易号,商户订单号,业务类型,商品名称,创建时间,完成时间,对方账户,订单金额（元）,商家实收（元）,退款批次号/请求号,服务费（元）,备注'
  function linesOf(date: string) {
    const isOn = (time?: Date) => Boolean(time) && dayText(time!) === date
    // Fills the columns by their headings and leaves the others blank. The goods' name has a comma
    // in it and each value ends in a tab, so a line must be split at tab and comma together; a
    // comma alone would shift the columns.
    const line = (values: Fields) =>
      heads
        .split(',')
        .map((name) => `${{ 商品名称: '衣服, 红', ...values }[name] ?? ''}\t`)
        .join(',')
    // A payment and its refunds stand under their own days: paid on Monday and refunded on
    // Tuesday, a trade is in both bills, the second time with a negative amount.
    return [...trades].flatMap(([id, { order, paidAt, refunds }]) => [
      ...(isOn(paidAt)
        ? [line({ 商户订单号: id, 业务类型: '交易', '订单金额（元）': order.total_amount! })]
        : []),
      ...refunds
        .filter(({ at }) => isOn(at))
        .map((refund) =>
          line({
            商户订单号: id,
            业务类型: '退款',
            '退款批次号/请求号': refund.id,
            '订单金额（元）': yuanFixed(-refund.cents),
          }),
        ),
    ])
  }
  function billOf(date: string) {
    // The zip holds the summary ahead of this list, so a reader has to choose by file name and not
    // by position.
    const list = ['#支付宝业务明细查询', heads, ...linesOf(date), '#业务明细列表结束', '']
    const sums = ['#支付宝业务汇总查询', '门店编号,交易订单总笔数', '合计,1', '']
    return zip({
      [`${sellerId}_业务明细(汇总).csv`]: inGbk(sums.join('\r\n')),
      [`${sellerId}_业务明细.csv`]: inGbk(list.join('\r\n')),
    })
  }

  const { faults, manner, ...service } = await playService(async ({ path, query, body }) => {
    // A browser looks for the page's icon.
    if (path === '/favicon.ico') return new Response(null, { status: 404 })
    if (path.startsWith('/bill?')) return new Response(await billOf(query.get('date') ?? ''))
    // Where both have a name, the body's value wins over the query's.
    const fields: Fields = Object.fromEntries([...query, ...new URLSearchParams(body)])
    const { method = '' } = fields
    const wish: Fields = JSON.parse(fields.biz_content ?? '{}')
    const fault = faultIn(fields)
    // alipay.trade.query is answered under alipay_trade_query_response.
    const name = `${method.replaceAll('.', '_')}_response`
    if (products[method]) {
      const trouble = fault || openPage(fields, wish)
      if (trouble) faults.push(`${method}: ${trouble}`)
      return new Response(trouble || 'cashier', { status: trouble ? 400 : 200 })
    }
    if (fault) {
      faults.push(`${method}: ${fault}`)
      const refusal = { code: '40002', msg: 'Invalid Arguments', sub_code: fault }
      // Goes out without a signature, unlike the answers below.
      return new Response(JSON.stringify({ [name]: refusal }))
    }
    const said = answer(method, wish)
    // Notes the refusals that a correct server wouldn't run into. An empty account or an unknown
    // trade is ordinary business and stays out of faults.
    const isFault = /^isv\.|INVALID|NOT_EQUAL/.test(said.sub_code ?? '')
    if (isFault) faults.push(`${method}: ${said.sub_code}`)
    const text = JSON.stringify(said)
    // It writes slashes in one form and signs them in the other.
    const signature = sign(text.replaceAll('/', '\\/'))
    // Put together by hand, so that the signed text goes out letter for letter, but for the
    // slashes.
    return new Response(`{"${name}":${text},"sign":"${signature}"}`)
  })

  return {
    ...service,
    faults,
    demands,
    manner,
    trades,
    /** For the server that is to use it; it needs a PUBLIC_URL too. */
    settings: {
      ALIPAY_APP_ID: appId,
      ALIPAY_SELLER_ID: sellerId,
      ALIPAY_PRIVATE_KEY: merchant.privateKey,
      ALIPAY_PUBLIC_KEY: own.publicKey,
      ALIPAY_ADDRESS: `${service.address}/gateway.do`,
    },
    /** Where that server really is, whatever its public address says. */
    reach: (address: string) => (origin = address),
    /** The payer, on the page that was opened, logs in: only now Alipay knows of the payment. */
    logIn(id: string) {
      // A page that was opened but never logged into keeps its empty state, so its expiry is
      // checked here as well.
      const trade = tradeOf(id)
      if (!trade || +now() > +momentOf(trade.order.time_expire!)) throw new Error('no such page')
      if (!trade.state) Object.assign(trade, { state: 'WAIT_BUYER_PAY', tradeNo: `2027${id}` })
    },
    /** The payer confirms; nobody is told yet. */
    pay(id: string) {
      // Logs in by itself, so a test may pay right after opening the page. It needs this: call it
      // on the returned object.
      this.logIn(id)
      const trade = tradeOf(id)!
      if (trade.state !== 'WAIT_BUYER_PAY') throw new Error(`can't be paid: ${trade.state}`)
      Object.assign(trade, { state: 'TRADE_SUCCESS', paidAt: now() })
    },
    /**
     * Sends a notice of how the payment stands, as after paying and after each refund, and says whether
     * it was heard; otherwise Alipay sends it again.
     */
    async tell(id: string, { forged, cents }: Lie = {}) {
      const { order, noticeUrl, state, tradeNo, refunds } = tradeOf(id)!
      // Signed as they stand and encoded for the form afterwards. The percent sign, the ampersand
      // and the plus in body make a server fail that checks the encoded text.
      const fields: Fields = {
        notify_time: timeText(now()),
        notify_type: 'trade_status_sync',
        charset: 'utf-8',
        app_id: appId,
        seller_id: sellerId,
        out_trade_no: id,
        trade_no: tradeNo,
        trade_status: state,
        subject: order.subject!,
        body: '100% 棉 & 麻+',
        memo: '',
        total_amount: cents ? yuanFixed(cents) : order.total_amount!,
        ...(refunds.length && {
          gmt_refund: timeText(now()),
          refund_fee: yuanFixed(sum(refunds)),
        }),
      }
      const signature = sign(textOf(fields), forged)
      const body = new URLSearchParams({ ...fields, sign_type: 'RSA2', sign: signature })
      // The order names the public address; the notice goes to the same path at the address given
      // to reach.
      const reply = await bring(origin + new URL(noticeUrl).pathname, {}, body)
      // Any other text, or no reply, means that it wasn't heard.
      return (await reply?.text()) === 'success'
    },
  }
}

/** The old Chinese encoding of Alipay's files, which can be read everywhere but written nowhere. */
function inGbk(text: string) {
  // Turned round from the decoder: each pair of bytes is decoded and noted under its letter, so 中
  // leads to 0xD6 0xD0. Pairs that mean nothing decode to no single letter of the text.
  const codes = new Map<string, number[]>()
  for (let high = 0x81; high < 0xff; high++)
    for (let low = 0x40; low < 0xff; low++)
      codes.set(new TextDecoder('gbk').decode(Uint8Array.of(high, low)), [high, low])
  // What has no pair keeps its own code in one byte, which is right for ASCII; other letters
  // outside the table can't be written.
  return Uint8Array.from([...text].flatMap((letter) => codes.get(letter) ?? letter.charCodeAt(0)))
}
