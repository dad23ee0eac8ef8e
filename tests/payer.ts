import { toCents } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { playAlipay } from './alipay'
import { playWechat } from './wechat'
import { playWechatPay } from './wechatPay'

export const browsers = {
  phone: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148 Safari/604.1',
  desktop: 'Mozilla/5.0 (X11; Linux x86_64) Chrome/140.0.0.0 Safari/537.36',
  wechat: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Mobile/15E148 MicroMessenger/8.0',
}
type Browser = keyof typeof browsers

const publicUrl = 'https://velvora.example'

/** Plays both providers of payments; the server that starts after this is connected with them. */
export async function playProviders() {
  const [alipay, wechatPay] = [await playAlipay(), await playWechatPay()]
  const wechat = await playWechat(publicUrl)
  const { WECHAT_ADDRESS } = wechat.settings
  const settings = {
    PUBLIC_URL: publicUrl,
    ...alipay.settings,
    ...wechatPay.settings,
    WECHAT_ADDRESS,
  }
  const all = [alipay, wechatPay, wechat]
  const ways = [alipay, wechatPay]
  return {
    alipay,
    wechat: wechatPay,
    settings,
    /** How both behave from now on: silent, or as though our keys were wrong; without a word, well. */
    behave(how?: 'silent' | 'strange') {
      for (const { manner, demands } of ways) {
        manner.lost = how === 'silent'
        demands.forged = how === 'strange'
      }
    },
    /** The cents that payers have paid to both, less what went back. */
    kept: () =>
      sum([
        ...[...alipay.trades.values()].map(({ paidAt, order, refunds }) =>
          paidAt ? toCents(order.total_amount, 0) - sum(refunds, ({ cents }) => cents) : 0,
        ),
        ...[...wechatPay.orders.values()].map(({ transactionId, fields, refunds }) =>
          transactionId ? fields.amount.total - sum(refunds, ({ amount }) => amount.refund) : 0,
        ),
      ]),
    faults: () => all.flatMap(({ faults }) => faults),
    reach: (origin: string) => all.forEach((one) => one.reach(origin)),
    stop: () => Promise.all(all.map((one) => one.stop())),
  }
}

type Played = Awaited<ReturnType<typeof playProviders>>

/** The number by which the provider knows the payment that a page leads to. */
function numberOn(page: string, onward: string | undefined, { wechat }: Played) {
  const alipays = onward && new URL(onward).searchParams.get('biz_content')
  if (alipays) return String(JSON.parse(alipays).out_trade_no)
  const [, prepaid] = /prepay_id=wx(\d+)/.exec(page) ?? []
  // A code to scan says nothing to us.
  return prepaid ?? (page.includes('<svg') ? [...wechat.orders.keys()].at(-1)! : '')
}

/** Somebody with a browser, who opens payments; where they lead is our own server, whatever its name. */
export const payerAt = (origin: string, played: Played) => {
  const visit = (address: string, browser: Browser) =>
    fetch(address.replace(publicUrl, origin), {
      headers: { 'User-Agent': browsers[browser] },
      redirect: 'manual',
    })
  const payer = {
    visit,
    /** The page by which the payer goes on, and the number that the provider knows the payment by. */
    async open(key: string, browser: Browser = 'phone', to = '/pages/my/wallet') {
      let reply = await visit(`${origin}/pay/${key}?to=${encodeURIComponent(to)}`, browser)
      // Through WeChat and back, to learn who pays.
      for (let steps = 0; reply.status === 302 && steps < 3; steps++) {
        const address = new URL(reply.headers.get('location')!, origin).href
        if (!/connect|\/pay\//.test(address)) break
        reply = await visit(address, browser)
      }
      const page = await reply.text()
      const found = /<a class="way main" href="(http[^"]+)"/.exec(page)?.[1]
      const onward = found?.replaceAll('&amp;', '&')
      // Alipay may give no answer, and knows of the payment all the same.
      if (onward?.includes('gateway.do')) await fetch(onward).catch(() => undefined)
      return { reply, page, onward, id: numberOn(page, onward, played) }
    },
    /**
     * Goes on to the provider and pays there, which can be over by now. Answers how the provider tells of
     * it, as often as it is asked to.
     */
    async payAt(key: string, browser?: Browser) {
      const { id, onward } = await payer.open(key, browser)
      if (!id) return undefined
      const isAlipay = onward?.includes('gateway.do')
      try {
        played[isAlipay ? 'alipay' : 'wechat'].pay(id)
      } catch {
        return undefined
      }
      return () => (isAlipay ? played.alipay.tell(id) : played.wechat.tellPaid(id))
    },
  }
  return payer
}
