/*
 * Checks what the app's service worker does when the server, the storage or the app itself is
 * away. Each test uses a server of its own, because the first one stops and restarts it, which
 * would disturb others on a shared one. `workerOf` and `kept` look into the worker and its cache,
 * so that a test goes on only when the worker is ready. Pushes are delivered through the browser's
 * debugging protocol, and taps on notifications are made up inside the worker.
 */
import { expect, type BrowserContext, type Page } from '@playwright/test'
import { test } from './ownServer'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'

// The worker has to be let in, and notifications need a permission that no one is there to grant.
test.use({ serviceWorkers: 'allow', permissions: ['notifications'] })

/**
 * The worker may have started before this is called or may still be coming, so both are covered. A
 * cache that exists shows that its setup has got under way.
 */
async function workerOf(context: BrowserContext) {
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))
  await expect
    .poll(() => worker.evaluate(async () => (await caches.keys()).length))
    .toBeGreaterThan(0)
  return worker
}
/**
 * The paths in the cache `files`. Opening a cache that doesn't exist creates it, so early calls
 * get an empty list instead of an error.
 */
const kept = (page: Page) =>
  page.evaluate(async () => {
    const requests = await (await caches.open('files')).keys()
    return requests.map(({ url }) => new URL(url).pathname)
  })

test('after one visit the app opens without its server, and is the newest where there is one', async ({
  browser,
  own,
}) => {
  const { anna } = await peopleAt(own.origin)({ anna: { products: 3 } })
  const page = await phoneOf(browser, anna)
  await page.goto(own.origin)
  await expect(top(page).getByRole('article').first()).toBeVisible()
  await workerOf(page.context())
  await expect.poll(() => kept(page)).toContain('/')
  // The page alone isn't enough to start without a server; its start script has to be kept as well
  // before the server ends.
  await expect.poll(async () => (await kept(page)).join()).toMatch(/start-[\w-]+\.js/)

  await own.end()
  // The app itself now comes from the cache while its data can't, so it shows a button to try
  // again.
  await page.reload()
  const retry = top(page).getByRole('button', { name: '点击重试' }).first()
  await expect(retry).toBeVisible()
  await own.start()
  await retry.click()
  await expect(top(page).getByRole('article').first()).toBeVisible()

  // A page from the server comes before a kept one, and its files come to a full phone too.
  await page.evaluate(async () => {
    // If the kept page came first, the reload would show its bare words and no article. Without
    // the scripts, the files must come from the server again.
    const files = await caches.open('files')
    await files.put('/', new Response('an old page'))
    for (const file of await files.keys()) if (file.url.endsWith('.js')) await files.delete(file)
  })
  const tools = await page.context().newCDPSession(page)
  // A thousand bytes are too few for the files, so keeping them fails; the app has to open all the
  // same.
  await tools.send('Storage.overrideQuotaForOrigin', { origin: own.origin, quotaSize: 1000 })
  await page.reload()
  await expect(top(page).getByRole('article').first()).toBeVisible()
  // Nothing of the person lies there.
  expect((await kept(page)).filter((path) => !/^\/($|assets\/)/.test(path))).toEqual([])

  const worker = await workerOf(page.context())
  for (const answers of [true, false]) {
    // Breaks the storage in two ways: with true, opening a cache is rejected; with false, it never
    // settles, which a mere catch wouldn't help against.
    await worker.evaluate((fails) => {
      const broken = () => Promise.reject(new Error('the storage is broken'))
      caches.open = () => (fails ? broken() : new Promise(() => {}))
    }, answers)
    await page.reload()
    await expect(top(page).getByRole('article').first()).toBeVisible()
  }
})

test('a message shows on the phone while the app is covered, and a tap opens its address', async ({
  browser,
  own,
}) => {
  const { anna } = await peopleAt(own.origin)({ anna: {} })
  const page = await phoneOf(browser, anna)
  await page.goto(own.origin)
  const worker = await workerOf(page.context())
  const tools = await page.context().newCDPSession(page)
  const registrations: { registrationId: string }[] = []
  // Subscribed before the domain is enabled, as enabling it is what brings the registrations.
  tools.on('ServiceWorker.workerRegistrationUpdated', (event) =>
    registrations.push(...event.registrations),
  )
  await tools.send('ServiceWorker.enable')
  await expect.poll(() => registrations.length).toBeGreaterThan(0)
  const deliver = (notice: object) =>
    tools.send('ServiceWorker.deliverPushMessage', {
      origin: own.origin,
      registrationId: registrations[0]!.registrationId,
      data: JSON.stringify(notice),
    })
  const shown = () =>
    worker.evaluate(async () => {
      const { registration } = globalThis as any
      const notices: Notification[] = await registration.getNotifications()
      return notices.map(({ title, body }) => [title, body])
    })
  // An open app shows the message itself; so the app is closed first.
  await page.goto('about:blank')
  await deliver({ title: '王珺', text: '在吗？', open: '/pages/shopMall/person/userList' })
  await expect.poll(shown).toEqual([['王珺', '在吗？']])

  await page.goto(own.origin)
  await expect(top(page).getByRole('heading', { name: 'anna' })).toBeVisible()
  // The app listens when its first screen has its data.
  await expect(async () => {
    await worker.evaluate(async () => {
      const phone = globalThis as any
      // Keeps the notice across retries, since a first tap may already have closed it and the list
      // would then be empty.
      phone.notice ??= (await phone.registration.getNotifications())[0]
      const tap = { notification: phone.notice }
      phone.dispatchEvent(new phone.NotificationEvent('notificationclick', tap))
    })
    // A short limit, so that a tap that came too early is soon repeated by the loop around it.
    await expect(page).toHaveURL(/person\/userList/, { timeout: 1000 })
  }).toPass()
  // The tap also has to take the notice away.
  expect(await shown()).toEqual([])
})
