import { Hono, type Context } from 'hono'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import { yuanFixed } from '@contract/rules/money'
import type { Connection } from '../db/connection'
import { transaction } from '../db/transaction'
import { bookPayment, cancelPayment, paymentByKey, type Payment } from '../domain/wallet/payments'
import { fieldsOf, longestOfStranger, textOf, type Incoming } from '../http/form'
import { logError } from '../log'
import { paymentNames } from '../providers/paymentWays'
import { Refusal } from '../refusal'
import { answerPage, type Html } from './page'

const style = `
body{display:grid;min-height:100dvh;padding:32px 24px calc(24px + env(safe-area-inset-bottom));background:#fff;text-align:center;align-content:start;gap:48px}
.brand{display:contents}
main{display:grid;gap:8px;padding-top:24px}
.amount{font-size:44px;line-height:1.3}.amount small{font-size:24px;margin-right:4px}
.mark{display:grid;place-items:center;width:56px;height:56px;margin:0 auto 8px;border-radius:50%;color:#fff;font-size:28px;background:var(--brand)}
form{display:grid;gap:12px}
button.main{background:var(--brand)}
.alipay,.wechat{display:contents}
.alipay{--brand:#1677ff}.wechat{--brand:#07c160}
`

/**
 * Sends the choice and tells the app, which shows this page in a frame, how it went. A form would
 * leave an entry in the app's history, and one back of its user without effect.
 */
const send = `document.querySelector('form')?.addEventListener('submit',async event=>{
event.preventDefault()
const buttons=[...event.target.querySelectorAll('button')]
const body=new URLSearchParams({choice:event.submitter.value})
buttons.forEach(button=>button.disabled=true)
const reply=await fetch(location.href,{method:'POST',body}).then(reply=>reply.ok?reply.text():'').catch(()=>'')
if(!reply){
document.querySelector('.quiet').textContent='网络连接失败，请重试'
return buttons.forEach(button=>button.disabled=false)
}
document.body.replaceWith(new DOMParser().parseFromString(reply.slice(reply.indexOf('<body')),'text/html').body)
const cashier=document.querySelector('[data-outcome]')?.dataset.outcome
if(cashier)parent.postMessage({cashier},location.origin)
})`

function show(c: Context, payment: Payment | undefined, body: Html, script?: string) {
  const provider = payment?.provider ?? 'wechat'
  const framed = html`<div class="brand ${provider}">${body}</div>`
  return answerPage(c, { title: paymentNames[provider], style, body: framed, script, framed: true })
}

const total = (payment: Payment) => html`
  <p class="amount"><small>￥</small>${yuanFixed(payment.cents)}</p>
  <p>模拟支付，不会扣款</p>
`

/** Stands for the payment page of Alipay or WeChat: the server hears of a payment before the phone. */
export const cashier = (connection: Connection) =>
  new Hono<Incoming>()
    .use(csrf())
    .get('/', async (c) => {
      const payment = await paymentByKey(connection.db, c.req.query('order') ?? '')
      if (!payment) return show(c, payment, html`<main><h1>找不到这笔付款</h1></main>`)
      if (payment.state === 'paid')
        return show(
          c,
          payment,
          html`<main>
            <h1>已支付</h1>
            ${total(payment)}
          </main>`,
        )
      return show(
        c,
        payment,
        html`<main>
            <p>付款给 Velvora</p>
            ${total(payment)}
            <p class="quiet">付款方式：${paymentNames[payment.provider]}</p>
          </main>
          <form method="post">
            <button class="main" name="choice" value="pay">支付</button>
            <button name="choice" value="cancel">取消</button>
            <button name="choice" value="untold">支付但不通知App</button>
          </form>`,
        send,
      )
    })
    .post('/', async (c) => {
      const key = c.req.query('order') ?? ''
      const { choice } = fieldsOf(await textOf(c.env.incoming, longestOfStranger))
      const payment = await paymentByKey(connection.db, key)
      try {
        if (choice === 'cancel') {
          await cancelPayment(connection.db, key)
          return show(c, payment, html`<main data-outcome="cancelled"><h1>已取消</h1></main>`)
        }
        await transaction(connection.db, (db) => bookPayment(db, key))
      } catch (error) {
        if (!(error instanceof Refusal)) logError('a payment could not be booked', error)
        const why = error instanceof Refusal ? error.message : '请稍后再试'
        return show(
          c,
          payment,
          html`<main>
            <h1>付款未完成</h1>
            <p>${why}</p>
          </main>`,
        )
      }
      const untold = choice === 'untold'
      const done = html`<main ${untold ? '' : html`data-outcome="done"`}>
        <div class="mark">✓</div>
        <h1>支付成功</h1>
        ${payment && total(payment)}
        ${untold ? html`<p class="quiet">App没有收到通知，请自行关闭此页</p>` : ''}
      </main>`
      return show(c, payment, done)
    })
