import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test as base, type Browser, type Page } from '@playwright/test'
import { OwnServer } from './ownServer'
import { browsers, playProviders } from './payer'
import { peopleAt, type Person } from './people'
import { phoneOf, top } from './phones'
import { ordered } from './trading'

interface Connected {
  origin: string
  played: Awaited<ReturnType<typeof playProviders>>
}

/** A server whose payments go to providers that are played beside it. */
const test = base.extend<{ connected: Connected }>({
  // eslint-disable-next-line no-empty-pattern
  connected: async ({}, use) => {
    const [played, folder] = [await playProviders(), mkdtempSync(join(tmpdir(), 'velvora-pay-'))]
    const server = new OwnServer(folder, played.settings)
    await server.start()
    played.reach(server.origin)
    await use({ origin: server.origin, played })
    expect(played.faults()).toEqual([])
    await server.end()
    await played.stop()
    rmSync(folder, { recursive: true, force: true })
  },
})

async function browserOf(browser: Browser, person: Person, userAgent: string) {
  const page = await phoneOf(browser, person)
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setUserAgentOverride', { userAgent })
  return page
}
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })

test('a payer leaves for Alipay, and comes back to an order that is paid', async ({
  browser,
  connected: { origin, played },
}) => {
  const wishes = { seller: { products: 1 }, buyer: { address: true } }
  const { seller, buyer } = await peopleAt(origin)(wishes)
  const orderId = await ordered(buyer, seller)
  const page = await browserOf(browser, buyer, browsers.phone)
  await page.goto(`${origin}/pages/shopMall/order/index?id=${orderId}`)
  await top(page).getByRole('radio', { name: '支付宝' }).click()
  await button(page, '提交').click()
  await page.waitForURL(/gateway\.do/)

  const asked = new URL(page.url()).searchParams
  const { out_trade_no: id } = JSON.parse(asked.get('biz_content')!)
  played.alipay.pay(id)
  const back = new URL(asked.get('return_url')!)
  await page.goto(origin + back.pathname + back.search)
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(top(page).getByText('待发货').first()).toBeVisible()
  await page.reload()
  await expect(page.getByText('支付成功')).toBeHidden()
})

test('who pays inside WeChat stays in its browser, and comes back to a fuller wallet', async ({
  browser,
  connected: { origin, played },
}) => {
  const { anna } = await peopleAt(origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.wechat)
  await page.exposeFunction('payInWechat', ({ package: order }: { package: string }) =>
    played.wechat.pay(order.replace('prepay_id=wx', '')),
  )
  await page.addInitScript(() => {
    const invoke = (_: string, fields: object, told: (answer: object) => void) =>
      (window as any)
        .payInWechat(fields)
        .then(() => told({ err_msg: 'get_brand_wcpay_request:ok' }))
    Object.assign(window, { WeixinJSBridge: { invoke } })
  })
  await page.goto(`${origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('12.50')
  await top(page).getByRole('radio', { name: '微信' }).click()
  await button(page, '立即支付').click()
  await expect(page.getByText('支付成功')).toBeVisible()
  await expect(top(page).getByPlaceholder('请输入充值金额')).toHaveValue('')
  const { data } = await anna.get('/api/moneyApi/jumpWithdrawal')
  expect(data.walletBalance).toBe('12.5')
})

test('a computer shows a code to scan, and goes on by itself once somebody has paid', async ({
  browser,
  connected: { origin, played },
}) => {
  const { anna } = await peopleAt(origin)({ anna: {} })
  const page = await browserOf(browser, anna, browsers.desktop)
  await page.goto(`${origin}/pages/my/recharge`)
  await top(page).getByPlaceholder('请输入充值金额').fill('8')
  await top(page).getByRole('radio', { name: '微信' }).click()
  await button(page, '立即支付').click()
  await expect(page.getByText('请用微信扫一扫支付')).toBeVisible()
  const [id] = [...played.wechat.orders.keys()]
  played.wechat.pay(id!)
  await expect(page.getByText('支付成功')).toBeVisible()
})
