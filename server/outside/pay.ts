import { and, eq, isNull, lt, or } from 'drizzle-orm'
import { Hono, type Context } from 'hono'
import { html, raw } from 'hono/html'
import { renderSVG } from 'uqr'
import { yuanFixed } from '@contract/rules/money'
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
import { Declined, type Notice, type Place, type Start } from '../providers/paymentProvider'
import { paymentNames, type PaymentWay } from '../providers/paymentWays'
import { settings } from '../settings'
import { answerPage, ownScreen, type Html } from './page'

const style = `
body{display:grid;min-height:100dvh;padding:48px 24px calc(24px + env(safe-area-inset-bottom));background:#fff;text-align:center;align-content:start}
h1{font-size:18px;text-wrap:balance}
main{display:grid;gap:12px;justify-items:center;width:min(360px,100%);margin:0 auto}
.amount{font-size:44px;line-height:1.3}.amount small{font-size:24px;margin-right:4px}
svg{width:220px;height:220px}
.way{display:grid;place-items:center;width:100%;min-height:44px;border-radius:22px;background:var(--line)}
.way.main{background:var(--accent);color:#fff;font-weight:600}
.ways{display:grid;gap:12px;width:100%;margin-top:24px}
`

/** Where the payer is, as their browser says. */
function placeOf(c: Context): Place {
  const browser = c.req.header('user-agent') ?? ''
  if (/MicroMessenger/i.test(browser)) return 'wechat'
  return /Mobi|Android|iPhone|iPad/i.test(browser) ? 'phone' : 'desktop'
}

/** Goes back to the app once the payment is made, however the payer made it, or can't be made any more. */
const watch = `const back=document.querySelector('[data-back]').dataset.back
const isOver=()=>fetch(location.pathname+'/state').then(reply=>reply.json()).then(({paid,over})=>paid||over,()=>false)
const look=async()=>{if(await isOver())location.replace(back)}
setInterval(look,2000)`

/** WeChat's own browser pays in a window of its own. What that says is a hint to ask the server. */
const bridge = `${watch}
const fields=JSON.parse(document.querySelector('[data-fields]').dataset.fields)
const pay=()=>WeixinJSBridge.invoke('getBrandWCPayRequest',fields,look)
document.querySelector('button').addEventListener('click',pay)
if(window.WeixinJSBridge)pay()
else document.addEventListener('WeixinJSBridgeReady',pay)`

/** The page takes no place in the browser's history: a back from the provider leads to the app. */
const leave = `location.replace(document.querySelector('a.main').href)`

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

/** Leads payers to Alipay or WeChat Pay and back, and hears what those say of payments. */
export const pay = ({ db }: Connection) =>
  new Hono<Incoming>()
    .post('/notice/:provider', async (c) => {
      const name = c.req.param('provider') as PaymentWay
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
    })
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
    .get('/:key', async (c) => {
      const key = c.req.param('key')
      const row = await paymentByKey(db, key)
      const to = ownScreen(c.req.query('to'))
      const page = `${settings.publicUrl}/pay/${key}`
      const query = `to=${encodeURIComponent(to)}`

      const show = (body: Html, script?: string) =>
        answerPage(c, {
          title: row ? paymentNames[row.provider] : '付款',
          style,
          leadsToPay: true,
          script,
          body: html`<main data-back="${to}">
            ${
              row &&
              html`<p>${paymentNames[row.provider]}</p>
                <p class="amount"><small>￥</small>${yuanFixed(row.cents)}</p>`
            }
            ${body}
          </main>`,
        })
      const ways = (first?: Html) =>
        html`<div class="ways">${first ?? ''}<a class="way" href="${to}">返回 Velvora</a></div>`
      const say = (words: string, again = false) =>
        show(
          html`<h1>${words}</h1>
            ${ways(again ? html`<a class="way main" href="/pay/${key}?${query}">重试</a>` : undefined)}`,
        )

      if (!row) return say('找不到这笔付款')
      const onward = html`<a class="way main" href="/pay/${key}?${query}">继续支付</a>`
      if (c.req.query('left') && row.state === 'waiting')
        return show(
          html`<h1>付款完成后将自动返回</h1>
            ${ways(onward)}`,
          watch,
        )
      const place = placeOf(c)
      // WeChat lets nobody go to Alipay.
      if (row.provider === 'alipay' && place === 'wechat' && row.state === 'waiting')
        return show(
          html`<h1>请点右上角"···"，选择在浏览器中打开</h1>
            ${ways()}`,
          watch,
        )

      const showStart = (start: Start) => {
        if ('go' in start)
          return show(
            html`<p class="quiet">正在前往${paymentNames[row.provider]}…</p>
              ${ways(html`<a class="way main" href="${start.go}">继续支付</a>`)}`,
            leave,
          )
        if ('scan' in start)
          return show(
            html`${raw(renderSVG(start.scan))}
              <p>请用微信扫一扫支付</p>
              ${ways()}`,
            watch,
          )
        const fields = JSON.stringify(start.bridge)
        const again = html`<button class="main" data-fields="${fields}">立即支付</button>`
        return show(ways(again), bridge)
      }
      try {
        let openId = ''
        if (row.provider === 'wechat' && place === 'wechat' && row.state === 'waiting') {
          const payer = await payerInWechat(c, `${page}?${query}`)
          if ('ask' in payer) return c.redirect(payer.ask)
          openId = payer.openId
        }
        const back = `${page}/back?${query}`
        const opened = await openPayment(db, key, { place, from: wholeAddressOf(c), openId, back })
        if (opened === 'paid') return c.redirect(to)
        if (opened === 'over') return say('该付款已失效，请返回重新支付')
        return showStart(opened)
      } catch (error) {
        logError(`payment ${row.id}`, error)
        if (error instanceof Declined) return say('暂时无法使用该支付方式，请选择其他方式')
        return say('支付服务暂时无法连接，请稍后重试', true)
      }
    })
