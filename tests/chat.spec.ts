import { expect, test, type Page } from '@playwright/test'
import { WebSocket } from 'ws'
import { peopleAt } from './people'
import { userOf } from './phones'

type User = Awaited<ReturnType<typeof userOf>>

/** The texts of the room, as they stand below each other. */
const said = ({ page }: Pick<User, 'page'>) => page.locator('.screen:not([inert]) .rich-text')

async function write({ page }: { page: Page }, text: string) {
  await page.getByLabel('消息', { exact: true }).fill(text)
  await page.getByRole('button', { name: '发送', exact: true }).click()
}

test('three phones write in a group, one of them loses its connection: all show the same', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, cleo } = await peopleAt(baseURL!)({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
  })
  const [a, b, c] = await Promise.all([anna, ben, cleo].map((one) => userOf(browser, one)))
  if (!a || !b || !c) return
  const shot = (page: Page, name: string) =>
    process.env.SHOTS && page.screenshot({ path: `${process.env.SHOTS}/${name}.png` })

  await a.page.goto('/pages/chat/grouplist')
  await expect(a.top).toContainText('点击右上角【发起群聊】')
  await shot(a.page, 'none')
  await a.tap('发起群聊')
  await a.page.getByRole('button', { name: '添加通讯录粉丝' }).click()
  await a.top.getByRole('checkbox', { name: '全选新粉丝' }).click()
  await a.top.getByRole('button', { name: /新粉丝（2）/, expanded: false }).click()
  await shot(a.page, 'chooser')
  await a.tap('完成')
  await a.top.getByRole('button', { name: /anna的群聊/ }).click()
  await expect(said(a)).toHaveText(['ben、cleo加入了群聊'])
  const address = a.page.url()
  await Promise.all([b, c].map(({ page }) => page.goto(address)))
  await Promise.all([b, c].map((one) => expect(said(one)).toHaveCount(1)))

  await write(a, '[耶]<b>今晚</b>上新')
  await write(b, '好的')
  await expect(said(c)).toHaveCount(3)
  await c.page.context().setOffline(true)
  await write(c, '隧道里写的')
  await expect(c.top.getByRole('status', { name: '发送中' })).toBeVisible()
  for (const text of ['一', '二', '三']) {
    await write(a, `a${text}`)
    await write(b, `b${text}`)
  }
  await expect(said(a)).toHaveCount(9)
  await expect(said(c)).toHaveCount(4)
  await shot(c.page, 'offline')
  await c.page.context().setOffline(false)
  await expect(said(a)).toHaveCount(10)
  const all = await said(a).allTextContents()
  expect(all).toContain('<b>今晚</b>上新')
  await expect(said(b)).toHaveText(all)
  await expect(said(c)).toHaveText(all)
  await expect(c.top.getByRole('status', { name: '发送中' })).toHaveCount(0)
  await shot(a.page, 'room')

  // What was said is read by now.
  await a.page.goto('/pages/chat/grouplist')
  await expect(a.top.getByRole('button', { name: /anna的群聊/ })).toContainText('cleo:隧道里写的')
  await shot(a.page, 'list')
})

test('older messages arrive above what is being read, without a jump', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const talk = await anna.post('/api/chatApi/doGetChatObject', { needContactId: ben.id })
  const { chatObjectId } = talk.data
  const address = `${baseURL!.replace('http', 'ws')}/websocket/sk${anna.id}`
  const socket = new WebSocket(address, ['velvora', anna.user.token])
  await new Promise((greeted) => socket.once('message', greeted))
  for (let n = 1; n <= 100; n++)
    socket.send(
      JSON.stringify({ jsonType: 1, messageType: 1, chatObjectId, key: n, message: `第${n}条` }),
    )
  const { page } = await userOf(browser, ben)
  const asked = async () =>
    (await ben.get('/api/chatApi/doGetChatMessages', { chatObjectId })).data.list.at(-1)?.id
  await expect.poll(asked).toBe('100')
  await page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  await expect(page.getByText('第100条', { exact: true })).toBeInViewport()
  const list = page.getByRole('log')
  const read = page.getByText('第72条', { exact: true })
  await read.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const before = await read.boundingBox()
  await expect(page.getByText('第41条', { exact: true })).toBeAttached()
  expect(Math.abs((await read.boundingBox())!.y - before!.y)).toBeLessThan(2)
  for (let tries = 0; tries < 5; tries++) {
    await list.evaluate((box) => box.scrollTo({ top: -box.scrollHeight }))
    await page.waitForTimeout(200)
  }
  await expect(page.getByText('第1条', { exact: true })).toBeInViewport()
  await expect(page.locator('.rich-text')).toHaveCount(100)
  socket.close()
})
