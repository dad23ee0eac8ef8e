import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, type WebSocket } from '@playwright/test'
import { test } from './ownServer'
import { peopleAt } from './people'
import { userOf } from './phones'

test('with the server gone every tap is answered, and all goes on when it is back', async ({
  browser,
  own,
}) => {
  const { seller, buyer } = await peopleAt(own.origin)({ seller: { products: 3 }, buyer: {} })
  const { page, cards, tap, top } = await userOf(browser, seller)
  const offline = page.getByText('网络连接失败，请稍后重试')
  let attempts = 0
  let requests = 0
  /** Lines that are still being opened, or wait for an answer. */
  const waiting = new Set<WebSocket>()
  page.on('websocket', (line) => {
    attempts++
    waiting.add(line)
    const rests = () => waiting.delete(line)
    line.on('framesent', () => waiting.add(line))
    line.on('framereceived', rests)
    line.on('socketerror', rests)
    line.on('close', rests)
  })
  page.on('request', () => requests++)
  /** Time in which nobody touches the phone, with room for what the server answers meanwhile. */
  async function pass(seconds: number) {
    for (let passed = 0; passed < seconds; passed += 5) {
      await page.clock.runFor(5000)
      await new Promise((done) => setTimeout(done, 50))
      await expect.poll(() => waiting.size, { intervals: [20] }).toBe(0)
    }
  }
  await page.clock.install()
  await page.goto(own.origin)
  await expect(cards).toHaveCount(3)
  await expect.poll(() => attempts).toBe(1)
  await page.reload()
  // The line of a page that has gone never says that it closed.
  waiting.clear()
  await expect(cards).toHaveCount(3)
  await page.waitForLoadState('networkidle')

  await own.end()
  await tap('联系方式')
  await expect(offline).toBeVisible()
  // The log has it, though its code can't be fetched any more.
  await expect.poll(() => page.evaluate(() => localStorage.filepaths)).toContain('log.text')
  await page.clock.runFor(5000)
  await tap('特价专区')
  await expect(top.getByText('页面没有加载成功')).toBeVisible()
  await tap('重新加载')
  await expect(offline).toBeVisible()

  attempts = requests = 0
  await pass(120)
  expect(attempts).toBeGreaterThan(1)
  expect(attempts).toBeLessThan(8)
  expect(requests).toBe(0)

  attempts = 0
  await own.start()
  await tap('重新加载')
  await expect(top.getByText('您的商城还未发布和上架商品', { exact: false })).toBeVisible()
  await page.goBack()
  await expect(cards).toHaveCount(3)
  await pass(60)
  await expect.poll(() => attempts).toBe(1)
  const visit = { interviewee: seller.id, type: '2' } as const
  // The connection may still be shaking hands; a visit of the same person counts once.
  await expect(async () => {
    await buyer.post('/api/friendsApi/addPopularity', visit)
    await expect(top.getByRole('button', { name: '访客' })).toHaveText('1', { timeout: 1000 })
  }).toPass({ timeout: 20_000 })
})

test('the page talks to its own server, and to nobody else', async ({ page, own }) => {
  let heard = 0
  const other = createServer((_, reply) => reply.end(String(heard++))).listen(0, '127.0.0.1')
  await page.goto(own.origin)
  const { port } = other.address() as AddressInfo
  const reach = (address: string) =>
    page.evaluate(
      (url) =>
        fetch(url, { mode: 'no-cors' }).then(
          () => 'reached',
          () => 'stopped',
        ),
      address,
    )
  expect(await reach(`${own.origin}/icons/192.png`)).toBe('reached')
  expect(await reach('data:text/plain,a')).toBe('reached')
  expect(await reach(`http://127.0.0.1:${port}`)).toBe('stopped')
  expect(heard).toBe(0)
  other.close()
})
