import { expect, test, type Browser, type Page } from '@playwright/test'
import { codeAt } from './people'
import { top } from './phones'
import { publicUrl, publishedServer } from './published'
import { playWechat } from './wechat'

const wechat = await playWechat(publicUrl)
let server: Awaited<ReturnType<typeof publishedServer>>
test.beforeAll(async () => void (server = await publishedServer(wechat.settings)))
test.afterAll(async () => {
  await server.stop()
  await wechat.stop()
})

// Each browser begins with nothing, and all of it comes by way of the test.
test.slow()

const agents = {
  iPhone:
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148 MicroMessenger/8.0.54 NetType/WIFI Language/zh_CN',
  Android:
    'Mozilla/5.0 (Linux; Android 14; V2309A) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/126 Mobile Safari/537.36 XWEB/1 MMWEBSDK/1 MicroMessenger/8.0.54',
  computer: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/130 Safari/537.36',
  phone:
    'Mozilla/5.0 (Linux; Android 14; V2309A) AppleWebKit/537.36 Chrome/130 Mobile Safari/537.36',
}
async function pageIn(browser: Browser, agent: keyof typeof agents) {
  const context = await browser.newContext({ userAgent: agents[agent] })
  await server.publish(context)
  return context.newPage()
}
/** The person who is signed in; nobody while the page is still on its way. */
const nameOn = (page: Page) =>
  page
    .evaluate(() => JSON.parse(localStorage.getItem('state') ?? '{}').userInfo?.name)
    .catch(() => undefined)

test('who signs in inside WeChat is the same person on a computer', async ({ browser }) => {
  const page = await pageIn(browser, 'iPhone')
  await page.goto(`${publicUrl}/pages/login/login`)
  await top(page).getByRole('checkbox').click()
  await top(page).getByRole('button', { name: '微信登录' }).click()
  // WeChat's pages lie between.
  await expect(top(page).getByText('欢迎注册Velvora')).toBeVisible()
  const phone = '13900000009'
  await top(page).getByPlaceholder('请输入手机号码').fill(phone)
  await top(page).getByText('获取验证码').click()
  await expect(top(page).getByText(/^\d+s$/)).toBeVisible()
  await top(page)
    .getByPlaceholder('请输入验证码')
    .fill(await codeAt(server.origin)(phone))
  await top(page).getByRole('button', { name: '登录' }).click()
  await expect.poll(() => nameOn(page)).toBe('安娜')

  const desktop = await pageIn(browser, 'computer')
  await desktop.goto(`${publicUrl}/pages/login/login`)
  await top(desktop).getByRole('checkbox').click()
  await top(desktop).getByRole('button', { name: '微信登录' }).click()
  await expect.poll(() => nameOn(desktop)).toBe('安娜')
  expect(wechat.faults).toEqual([])

  // WeChat lets other browsers of phones down.
  const other = await pageIn(browser, 'phone')
  await other.goto(`${publicUrl}/pages/login/login`)
  await expect(top(other).getByText('登录', { exact: true })).toBeVisible()
  await expect(top(other).getByRole('button', { name: '微信登录' })).toHaveCount(0)
})
