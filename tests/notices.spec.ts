/*
 * Checks that a push message arriving over the WebSocket shows up as a notice, and that tapping it
 * opens the group list. The test holds the server's end of the socket itself, so the message needs
 * no second person.
 */
import { expect, type WebSocketRoute } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { listening, userOf } from './phones'

test('a push message becomes a notice, and a tap on it opens its screen', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { page } = await userOf(browser, anna)
  let connection: WebSocketRoute | undefined
  // The route has to stand before the page loads, because a socket opened earlier would not be
  // caught.
  await page.routeWebSocket(/websocket/, (socket) => void (connection = socket))
  const heard = listening(page)
  await page.goto(baseURL!)
  await heard
  await expect.poll(() => connection).toBeDefined()
  // The payload is a JSON string inside the JSON message, so it is encoded twice.
  const payload = JSON.stringify({ jumpType: '3', content: '有人找你' })
  connection!.send(JSON.stringify({ jsonType: 'push', title: '群聊', payload }))
  await page.getByRole('status').filter({ hasText: '有人找你' }).click()
  await expect(page).toHaveURL(/pages\/chat\/grouplist/)
})
