import { and, eq, isNull, lt, or } from 'drizzle-orm'
import { Hono, type Context } from 'hono'
import { ago, now } from '../clock'
import type { Connection, Db } from '../db/connection'
import { payment } from '../db/schema'
import { askForPayment, hearPayment, isPaymentOpen } from '../domain/wallet/hearPayment'
import { openPayment } from '../domain/wallet/openPayment'
import { hasBeenPaid, paymentByKey } from '../domain/wallet/payments'
import { hurryRefund } from '../domain/wallet/refunds'
import { wholeAddressOf } from '../http/address'
import { textOf, type Incoming } from '../http/form'
import { logError } from '../log'
import { paymentProviders, wechatAccount } from '../providers'
import { Declined, type Notice, type Place } from '../providers/paymentProvider'
import { paymentNames, type PaymentWay } from '../providers/paymentWays'
import { settings } from '../settings'
import { ownScreen } from './page'
import { payPage } from './payPage'

/** Where the payer is, as their browser says. */
function placeOf(c: Context): Place {
  const browser = c.req.header('user-agent') ?? ''
  if (/MicroMessenger/i.test(browser)) return 'wechat'
  return /Mobi|Android|iPhone|iPad/i.test(browser) ? 'phone' : 'desktop'
}

/** The payer inside WeChat, as our own account knows them; or the address at which to find out. */
async function payerInWechat(
  c: Context,
  page: string,
): Promise<{ openId: string } | { ask: string }> {
  const account = wechatAccount()!
  const { code, state } = c.req.query()
  const openId = code && (await account.openIdOf(code).catch(() => undefined))
  if (openId) return { openId }
  // A code counts once, and a page that is loaded again brings the old one.
  if (state === 'again') throw new Error('WeChat doesn’t say who pays')
  return { ask: account.quietAddress(page, code ? 'again' : 'pay') }
}

/** The payments of which a page asks are looked up at the provider, every few seconds at most. */
async function lookUp(database: Db, key: string) {
  const free = or(isNull(payment.askedTime), lt(payment.askedTime, ago(4000)))
  const [row] = await database
    .update(payment)
    .set({ askedTime: now() })
    .where(and(eq(payment.key, key), isPaymentOpen, free))
    .returning()
  if (row) await askForPayment(database, row).catch((error) => logError(`payment ${row.id}`, error))
  const asked = await paymentByKey(database, key)
  const paid = !!asked && (await hasBeenPaid(database, asked))
  const over = asked?.state !== 'waiting'
  const isAnswered = +(asked?.answeredTime ?? 0) >= +(asked?.askedTime ?? 0)
  const isKnown = paid || over || isAnswered || !paymentProviders()[asked.provider]
  return { provider: asked?.provider, paid, over, isKnown }
}

/** What a provider says of a payment or a refund by itself. */
async function hearNotice(c: Context<Incoming>, db: Db, name: PaymentWay) {
  const provider = Object.hasOwn(paymentNames, name) && paymentProviders()[name]
  if (!provider) return c.notFound()
  const body = await textOf(c.env.incoming, 64 * 1024)
  let notice: Notice
  try {
    notice = provider.read(c.req.raw.headers, body)
  } catch (error) {
    // Anybody may write here, and WeChat itself signs wrongly to see whether somebody looks.
    logError(`a notice of ${name}`, (error as Error).message)
    return c.text('fail', 400)
  }
  try {
    if (notice && 'refundId' in notice) await hurryRefund(db, notice.refundId)
    else if (notice?.payment.state === 'paid') await hearPayment(db, name, notice.payment)
    return provider.heard()
  } catch (error) {
    // The notice comes again, and the payment is asked for anyway.
    logError(`a notice of ${name}`, error)
    return c.text('fail', 500)
  }
}

/** Leads the payer on to the provider, or tells why there is no way. */
async function leadToPay(c: Context, db: Db, key: string) {
  const row = await paymentByKey(db, key)
  const page = payPage(c, key, row)
  if (!row) return page.say('找不到这笔付款')
  const place = placeOf(c)
  const inWechat = place === 'wechat' && row.state === 'waiting'
  if (c.req.query('left') && row.state === 'waiting')
    return page.wait('付款完成后将自动返回', '继续支付')
  // WeChat lets nobody go to Alipay.
  if (inWechat && row.provider === 'alipay') return page.wait('请点右上角"···"，选择在浏览器中打开')
  try {
    const here = `${settings.publicUrl}/pay/${key}`
    let openId = ''
    if (inWechat) {
      const payer = await payerInWechat(c, `${here}?${page.query}`)
      if ('ask' in payer) return c.redirect(payer.ask)
      openId = payer.openId
    }
    const back = `${here}/back?${page.query}`
    const opened = await openPayment(db, key, { place, from: wholeAddressOf(c), openId, back })
    if (opened === 'paid') return c.redirect(page.back)
    if (opened === 'over') return page.say('该付款已失效，请返回重新支付')
    return page.lead(opened)
  } catch (error) {
    logError(`payment ${row.id}`, error)
    if (error instanceof Declined) return page.fail('暂时无法使用该支付方式，请选择其他方式')
    return page.fail('支付服务暂时无法连接，请稍后重试', '重试')
  }
}

/** Leads payers to Alipay or WeChat Pay and back, and hears what those say of payments. */
export const pay = ({ db }: Connection) =>
  new Hono<Incoming>()
    .post('/notice/:provider', (c) => hearNotice(c, db, c.req.param('provider') as PaymentWay))
    .get('/:key/state', async (c) => {
      c.header('Cache-Control', 'no-store')
      const { paid, over, isKnown } = await lookUp(db, c.req.param('key'))
      return c.json({ paid, over }, isKnown ? 200 : 503)
    })
    // That somebody comes back says nothing about money.
    .get('/:key/back', async (c) => {
      const key = c.req.param('key')
      const to = ownScreen(c.req.query('to'))
      const { provider, paid, over, isKnown } = await lookUp(db, key)
      // WeChat sends a browser back after some seconds, while its payer is still paying.
      const isEarly = !isKnown || (provider === 'wechat' && !paid && !over)
      return c.redirect(isEarly ? `/pay/${key}?${new URLSearchParams({ to, left: '1' })}` : to)
    })
    .get('/:key', (c) => leadToPay(c, db, c.req.param('key')))
