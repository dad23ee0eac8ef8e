import { expect, test, type WebSocketRoute } from '@playwright/test'
import { peopleAt } from './people'
import { userOf } from './phones'

test('a push message becomes a notice, and a tap on it opens its screen', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { page } = await userOf(browser, anna)
  let connection: WebSocketRoute | undefined
  await page.routeWebSocket(/websocket/, (socket) => void (connection = socket))
  await page.goto(baseURL!)
  const push = (payload: object | string) =>
    connection?.send(JSON.stringify({ jsonType: 'push', title: '群聊', payload }))
  const notice = page.getByRole('status').filter({ hasText: '群聊' })

  // The app begins to listen when its first screen has its data.
  await expect(async () => {
    push(JSON.stringify({ jumpType: '3', content: '有人找你' }))
    await expect(notice.first()).toContainText('有人找你', { timeout: 500 })
  }).toPass()
  await notice.first().click()
  await expect(page).toHaveURL(/pages\/chat\/grouplist/)
})
