import type { Context } from 'hono'
import { html, raw } from 'hono/html'
import { renderSVG } from 'uqr'
import { yuanFixed } from '@contract/rules/money'
import type { Payment } from '../domain/wallet/payments'
import type { Start } from '../providers/paymentProvider'
import { paymentNames } from '../providers/paymentWays'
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

/**
 * The app asks how the payment went for which it was left. Whoever got no way to pay has nothing to
 * hear of it, unless the next try leads on.
 */
const forget = `const note=sessionStorage.getItem('leftToPay')
sessionStorage.removeItem('leftToPay')
document.querySelector('a.main')?.addEventListener('click',()=>note&&sessionStorage.setItem('leftToPay',note))`

/** What the payer of a payment sees on the way to its provider. */
export function payPage(c: Context, key: string, row?: Payment) {
  const back = ownScreen(c.req.query('to'))
  const query = `to=${encodeURIComponent(back)}`
  const name = row ? paymentNames[row.provider] : '付款'

  const show = (body: Html, script?: string) =>
    answerPage(c, {
      title: name,
      style,
      leadsToPay: true,
      script,
      body: html`<main data-back="${back}">
        ${
          row &&
          html`<p>${name}</p>
            <p class="amount"><small>￥</small>${yuanFixed(row.cents)}</p>`
        }
        ${body}
      </main>`,
    })
  const ways = (first: Html | '' = '') =>
    html`<div class="ways">${first}<a class="way" href="${back}">返回 Velvora</a></div>`
  const say = (words: string, way?: string, script?: string) =>
    show(
      html`<h1>${words}</h1>
        ${ways(way && html`<a class="way main" href="/pay/${key}?${query}">${way}</a>`)}`,
      script,
    )

  return {
    /** The screen of the app that the payer comes back to. */
    back,
    query,
    /** Says how things stand, and may name a way to begin anew. */
    say,
    /** The same, where the provider let nobody pay. */
    fail: (words: string, way?: string) => say(words, way, forget),
    /** The same, until the payment is made elsewhere. */
    wait: (words: string, way?: string) => say(words, way, watch),
    lead(start: Start) {
      if ('go' in start)
        return show(
          html`<p class="quiet">正在前往${name}…</p>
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
      return show(
        ways(html`<button class="main" data-fields="${fields}">立即支付</button>`),
        bridge,
      )
    },
  }
}
