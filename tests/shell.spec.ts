/*
 * Puts the app's screen stack through its moves in a real browser: opening, going back, tabs,
 * reloads, popup windows, sign-in across browser tabs and failing requests. The tests run against
 * a small part served once for them, and call its global shell from inside the page instead of
 * tapping through the whole app. Test screens write down what happens to them, and notes() takes
 * those lines out for comparison. After a move, top() waits for the screen and settled() for the
 * browser's history, which follows later; a back sent before that could start from the wrong
 * entry.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { servePart } from './part'

/**
 * Filled before the first test and shared by the tests, which take their origin from it.
 */
let part: Awaited<ReturnType<typeof servePart>>

// Keeps these tests in order in one worker even where the configuration runs tests fully in
// parallel, so that one served part is enough for them. After a failure Playwright starts a new
// worker, which serves the part again.
test.describe.configure({ mode: 'default' })

test.beforeAll(async () => {
  part = await servePart('/tests/shell/main.ts')
})
test.afterAll(() => part.close())

/**
 * The reply code with which a request is expected to bring its data to the caller, unless the
 * account has changed meanwhile.
 */
const code = '0000000'
/** The shell's own calls, inside the page. */
declare const shell: any

/**
 * Covered screens stay in the page but are inert, so this finds the one that can be used.
 */
const shown = (page: Page) => page.locator('.screen:not([inert]) main')
const top = (page: Page, expected: string) =>
  expect(shown(page)).toHaveAttribute('data-name', expected)
/**
 * Whatever stands in more goes into the query beside the name, and steers the test screen: refuses
 * makes it refuse a back or ask about it.
 */
const open = (page: Page, name: string, more = {}) =>
  page.evaluate((query) => shell.openScreen('pages/test', query), { name, ...more })
/**
 * Taking the lines out empties the list, so a call gives just what happened since the call before.
 * Some tests call it for that alone and drop the result.
 */
const notes = (page: Page) => page.evaluate(() => shell.notes.splice(0) as string[])
/** Until the browser's history agrees with the screens. */
const settled = (page: Page) =>
  page.waitForFunction(() => history.state?.depth === shell.screens.value.length)

async function start(page: Page, address = '/') {
  await page.goto(part.origin + address)
  await expect(shown(page)).toBeVisible()
  // The tap that follows must come after the first entries of the history are in place.
  await settled(page)
  // Chrome's back button passes over pages that nobody has touched.
  await page.mouse.click(195, 300)
}

test('screens live on below, and back is one thing', async ({ page }) => {
  await start(page)
  await open(page, 'a')
  await top(page, 'a')
  await page.locator('[data-name=a] input').fill('typed')
  // A tap may come before the page was told of the first scroll.
  await shown(page).evaluate((main) => {
    // Scrolling and opening happen in one run of script, so no scroll event can be handled between
    // them.
    main.parentElement!.scrollTo(0, 500)
    shell.openScreen('pages/test', { name: 'b' })
  })
  await top(page, 'b')
  await settled(page)
  expect(await notes(page)).toEqual(['home shown', 'home hidden', 'a shown', 'a hidden', 'b shown'])

  await page.goBack()
  await top(page, 'a')
  await expect(page.locator('[data-name=a] input')).toHaveValue('typed')
  expect(await shown(page).evaluate((main) => main.parentElement!.scrollTop)).toBe(500)
  // The back has closed b, so going forward builds it again, while a has lived on beneath the
  // whole time.
  await page.goForward()
  await top(page, 'b')
  await settled(page)
  await page.getByLabel('返回').click()
  await top(page, 'a')
  // Three moves since the last look: the back gives three lines, the way forward two and the arrow
  // three again.
  expect(await notes(page)).toEqual([
    'b hidden',
    'b closed',
    'a shown',
    'a hidden',
    'b shown',
    'b hidden',
    'b closed',
    'a shown',
  ])
})

test('moves in one tick are one, and a double tap opens one screen', async ({ page }) => {
  await start(page)
  await page.evaluate(() => {
    // Traced: the second a is taken as a double tap, which leaves home, a, b, c. Going back two
    // leaves home and a, replacing makes it home and d, and e comes on top, so three paths remain.
    for (const name of ['a', 'a', 'b', 'c']) shell.openScreen('pages/test', { name })
    shell.goBack(2)
    shell.replaceScreen('pages/test', { name: 'd' })
    shell.openScreen('pages/test', { name: 'e' })
  })
  await top(page, 'e')
  await settled(page)
  expect(await page.evaluate(() => shell.screenPaths().length)).toBe(3)
  await page.goBack()
  await top(page, 'd')
  await page.goBack()
  await top(page, 'home')
})

test('tabs live side by side in one place of the stack, and go together', async ({ page }) => {
  await start(page)
  await open(page, 'a')
  // A function run in the page takes a single argument, so path and query travel together as one
  // tuple.
  const tab = (...to: [path: string, query?: object]) =>
    page.evaluate(([path, query]) => shell.showTab(path, query), to)
  await tab('pages/webview', { name: 'b' })
  await top(page, 'b')
  await page.locator('[data-name=b] input').fill('typed')
  // No name is given: the path alone finds the tab that is already there, and a comes back instead
  // of a new screen.
  await tab('pages/test')
  await top(page, 'a')
  await settled(page)
  // Tab b is out of sight at this moment, and its typed text has to survive the reload all the
  // same.
  await page.reload()
  await top(page, 'a')
  await tab('pages/webview')
  await expect(page.locator('[data-name=b] input')).toHaveValue('typed')
  await tab('pages/test')
  await notes(page)
  await page.goBack()
  await top(page, 'home')
  // One back takes away both tabs, the hidden one included, because they hold one place in the
  // stack.
  expect(await notes(page)).toEqual(['a hidden', 'b closed', 'a closed', 'home shown'])
  expect(await page.evaluate(() => shell.parked.value.length)).toBe(0)
})

test('a back can be refused or asked about, also on the first screen', async ({ page }) => {
  await start(page)
  await open(page, 'a', { refuses: 'yes' })
  await top(page, 'a')
  await settled(page)
  // Twice, because a refused back has already moved the browser. If the history were not put right
  // again, the second one would leave the screen.
  for (let time = 0; time < 2; time++) {
    await page.goBack()
    await settled(page)
    await top(page, 'a')
  }
  await page.getByLabel('返回').click()
  // The last three are enough; the lines before them tell of screens being shown and hidden.
  expect((await notes(page)).slice(-3)).toEqual([
    'a refused phone key',
    'a refused phone key',
    'a refused arrow',
  ])

  // Now the refusing screen is the first one, with no other screen of the app beneath it to fall
  // back on.
  await page.evaluate(() => shell.restartAt('pages/test', { name: 'root', refuses: 'yes' }))
  await top(page, 'root')
  await settled(page)
  await page.goBack()
  await settled(page)
  await top(page, 'root')

  await open(page, 'b', { refuses: 'asks' })
  await settled(page)
  await page.goBack()
  await page.getByRole('button', { name: '取消' }).click()
  await top(page, 'b')
  await page.goBack()
  await page.getByRole('button', { name: '确定' }).click()
  await top(page, 'root')

  await open(page, 'c', { refuses: 'asks' })
  await settled(page)
  // What it would ask about is saved.
  await page.evaluate(() => (window as any).screen_c.closeSaying('保存成功', { after: 60_000 }))
  // A question would keep c on top and fail the next line. The message stays for a minute, so it
  // is this back that closes the screen and not the time running out.
  await page.goBack()
  await top(page, 'root')
})

test('a reload brings back screens, queries, typed work and the shop in view', async ({ page }) => {
  await start(page)
  // Signs that have a meaning in an address, and a list far too long for one. Both must come back
  // unchanged, though the address stays below 200 characters.
  const odd = { text: 'a&b=c%#?time=2', many: Array.from({ length: 5000 }, (_, id) => ({ id })) }
  await open(page, 'a', odd)
  await top(page, 'a')
  await page.locator('[data-name=a] input').fill('typed')
  await page.evaluate(() =>
    (window as any).screen_a.shop.openShop('77', 'pages/test', { name: 'b' }),
  )
  await top(page, 'b')
  await settled(page)
  expect(page.url().length).toBeLessThan(200)

  await page.reload()
  await top(page, 'b')
  const here = page.url()
  // The page itself fails to load once, as with a lost connection. That attempt must not use up
  // what was kept for the next reload.
  await page.route(here, (route) => route.abort())
  await expect(page.reload()).rejects.toThrow()
  await page.unroute(here)
  await page.reload()
  await top(page, 'b')
  await expect(shown(page).locator('.shop')).toHaveText('77')
  await page.goBack()
  await top(page, 'a')
  await expect(page.locator('[data-name=a] input')).toHaveValue('typed')
  await expect(shown(page).locator('.shop')).toHaveText('-1')
  // The screen prints its query as JSON, so this compares all 5000 entries and the odd signs, not
  // just the name.
  expect(JSON.parse(await shown(page).locator('pre').innerText())).toEqual({ name: 'a', ...odd })

  await page.goBack()
  // The same screen with the same query, but opened anew: typed text belongs to the screen that
  // was closed, not to its path and query.
  await open(page, 'a', odd)
  await top(page, 'a')
  await expect(page.locator('[data-name=a] input')).toHaveValue('')
})

test('what was done and said so isn’t there to be done again after a reload', async ({ page }) => {
  await start(page)
  for (const name of ['a', 'b']) await open(page, name)
  await top(page, 'b')
  await settled(page)
  await shown(page).locator('input').fill('typed')
  // The message would stand for a minute, so the reload comes while b is still in sight but
  // already counts as done.
  await page.evaluate(() => (window as any).screen_b.closeSaying('发送成功', { after: 60_000 }))
  await page.reload()
  await top(page, 'a')
  await settled(page)
  await open(page, 'b')
  await top(page, 'b')
  await expect(shown(page).locator('input')).toHaveValue('')
  await settled(page)
  // Should the finished b have been left in the stack, it would turn up here instead of a.
  await page.goBack()
  await top(page, 'a')
})

test('a link opened cold has the own mall home beneath', async ({ page }) => {
  await start(page, '/pages/test?name=linked&in=55')
  await top(page, 'linked')
  await expect(shown(page).locator('.shop')).toHaveText('55')
  // There was no earlier screen to return to, so the arrow reaches a home put beneath the link,
  // which shows the shop -1 and not the 55 of the link.
  await page.getByLabel('返回').click()
  await top(page, 'home')
  await expect(shown(page).locator('.shop')).toHaveText('-1')
})

test('a covered screen hears, but moves nobody; an answer reaches who asked', async ({ page }) => {
  await start(page)
  for (const name of ['a', 'b', 'picker']) await open(page, name)
  await top(page, 'picker')
  await notes(page)
  // All in one run, while a lies covered by b and picker. Its openScreen and goBack must do
  // nothing, yet its closeScreen still takes it out of the stack.
  await page.evaluate(() => {
    const { screen_a, screen_picker } = window as any
    screen_a.openScreen('pages/login/login')
    screen_a.goBack()
    shell.emitEvent('told', 'news')
    screen_picker.answer('this')
    // The first answer has closed the picker, so this one must reach nobody.
    screen_picker.answer('too late')
    screen_a.closeScreen()
    shell.emitEvent('told', 'more')
  })
  await top(page, 'b')
  const heard = (await notes(page)).filter((note) => /heard|got/.test(note))
  // The second event is heard by two: picker went with its answer and a was closed. That is also
  // why one back from b reaches home.
  expect(heard).toEqual([
    'home heard news',
    'a heard news',
    'b heard news',
    'picker heard news',
    'b got this from picker',
    'home heard more',
    'b heard more',
  ])
  await settled(page)
  await page.goBack()
  await top(page, 'home')
})

test('an answer reaches who asked also after a reload of the picker', async ({ page }) => {
  await start(page)
  for (const name of ['a', 'picker']) await open(page, name)
  await settled(page)
  await page.reload()
  await top(page, 'picker')
  // The reload has thrown away any function waiting in memory, so who asked must be known from
  // what was kept.
  await page.evaluate(() => (window as any).screen_picker.answer('late'))
  await top(page, 'a')
  expect((await notes(page)).filter((note) => /got/.test(note))).toEqual(['a got late from picker'])
  await page.evaluate(() => shell.goBack())
  await top(page, 'home')
  // The answer was handed over once; a later move must not deliver it again.
  expect((await notes(page)).filter((note) => /got/.test(note))).toEqual([])
})

test('an ended sign-in restarts once, one from elsewhere is told once', async ({ page }) => {
  // The route reads this variable when a request comes in, so giving it a new value changes the
  // replies from then on.
  let answer = { code: '0000005', msg: '', data: null }
  await page.route('**/api/**', (route) => route.fulfill({ json: answer }))
  await start(page)
  // Signs in afresh and sends seven requests at once, so seven replies report the same ended
  // sign-in.
  const seven = () =>
    page.evaluate(async () => {
      shell.remember({ userInfo: { userId: '9', token: 't' } })
      const get = () => shell.request.get('/api/loginApi/doGetVersion', { type: '1' })
      const replies = await Promise.all(Array.from({ length: 7 }, get))
      return replies.map((reply: any) => reply.success)
    })
  expect(await seven()).toEqual(Array(7).fill(false))
  await expect(page).toHaveURL(/login/)
  // One line for the first screen and one for the screen restarted at; a second restart would add
  // a third.
  expect((await notes(page)).filter((note) => note.endsWith('shown'))).toHaveLength(2)

  answer = { ...answer, code: '0000021' }
  await page.evaluate(() => shell.restartAt('pages/shopMall/index'))
  await seven()
  await page.getByText('当前账号已在另一台设备登录').waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  // Seven replies had the same to tell, and after one confirmation no further dialog may follow.
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await expect(page).toHaveURL(/login/)
  // Answers that were still under way are heard here.
  await seven()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  // Being told once holds for one time of being signed in. Back in the mall with a new sign-in,
  // the message has to come again.
  await page.evaluate(() => shell.restartAt('pages/shopMall/index'))
  await seven()
  await expect(page.getByText('当前账号已在另一台设备登录')).toBeVisible()
})

test('a late reply to an earlier sign-in ends nothing, and tells another account nothing', async ({
  page,
}) => {
  // The reply waits 300 ms and gives back the requested type as its code, so a request picks its
  // own outcome and the sign-in can change before it arrives.
  await page.route('**/api/**', async (route) => {
    await new Promise((done) => setTimeout(done, 300))
    const { type } = Object.fromEntries(new URL(route.request().url()).searchParams)
    await route.fulfill({ json: { code: type, msg: '', data: null } })
  })
  await start(page)
  await page.evaluate(async () => {
    shell.remember({ userInfo: { userId: '9', token: 'old' } })
    const late = ['0000005', '0000021'].map((type) =>
      shell.request.get('/api/loginApi/doGetVersion', { type }),
    )
    // The same user with another token: the user's id alone would not show that the replies belong
    // to the earlier sign-in.
    shell.remember({ userInfo: { userId: '9', token: 'new' } })
    await Promise.all(late)
  })
  await top(page, 'home')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  expect(await page.evaluate(() => shell.store.userInfo.token)).toBe('new')

  const reply = await page.evaluate(async () => {
    // The code is that of a success, but by the time it arrives another user is signed in, so the
    // caller must get a failure and no data.
    const late = shell.request.get('/api/loginApi/doGetVersion', { type: '0000000' })
    shell.remember({ userInfo: { userId: '10', token: 'other' } })
    return late
  })
  expect(reply.success).toBe(false)
})

test('a lost connection is told once, a refusal in a dialog, a mask always ends', async ({
  page,
}) => {
  await page.route('**/api/**', (route) => route.abort())
  await start(page)
  const work = () =>
    page.evaluate(() =>
      shell.whileBusy(() => shell.request.get('/api/loginApi/doGetVersion', { type: '1' })),
    )
  const told = page.locator('.toast').filter({ hasText: '网络连接失败，请稍后重试' })
  expect(await work()).toMatchObject({ success: false, code: '' })
  await expect(told).toBeVisible()
  // The mask has to go after a failed request just as after a good one.
  await expect(page.locator('.busy')).toHaveCount(0)
  await expect(told).toBeHidden()
  // Somebody sets the phone's clock back.
  await page.evaluate(() => {
    // The real clock is kept aside first, otherwise the replacement would call itself without end.
    const { now } = Date
    Date.now = () => now() - 3600_000
  })
  // The clock now reads an hour earlier than at the first message. Telling a thing once must not
  // silence it until that hour has passed again.
  await work()
  await expect(told).toBeVisible()

  // Playwright asks the route added last first, so this one takes over without removing the
  // earlier one.
  await page.route('**/api/**', (route) =>
    route.fulfill({ json: { code: '0000001', msg: '库存不足' } }),
  )
  await work()
  await expect(page.getByRole('alertdialog')).toContainText('库存不足')
  await page.route('**/api/**', (route) => route.fulfill({ json: { code, msg: '', data: 1 } }))
  expect(await work()).toMatchObject({ code, data: 1 })
})

test('a screen whose code does not arrive offers another try', async ({ page }) => {
  await start(page)
  await open(page, 'a')
  await page.route('**/Start.vue', (route) => route.abort())
  await page.evaluate(() => shell.openScreen('pages/home/home'))
  await page.getByText('页面没有加载成功').waitFor()
  // The way must be free before the second try, which asks for the same file again.
  await page.unroute('**/Start.vue')
  await page.getByRole('button', { name: '重新加载' }).click()
  await top(page, 'home')
  // The start screen leads on to the mall home, which ends up alone: neither the start screen nor
  // a is left beneath.
  expect(await page.evaluate(() => shell.screenPaths())).toEqual(['pages/shopMall/index'])
})

test('a popup window answers the screen that asks, and goes with it', async ({ page, context }) => {
  await start(page)
  await open(page, 'a')
  await top(page, 'a')
  const popup = page.getByPlaceholder('输入优惠金额')
  // The promise lasts until the window is answered, so it is not waited for here, or the call
  // would hang. Its answer is written to the notes, where undefined appears as that word.
  const ask = () =>
    page.evaluate(() => {
      const said = (answer: unknown) => shell.notes.push(`answer ${JSON.stringify(answer)}`)
      void (window as any).screen_a
        .askWindow('pages/order/subnvue/popup', { price: '100' })
        .then(said)
    })
  const answers = async () => (await notes(page)).filter((note) => note.startsWith('answer'))

  // Offline before the first request for the window, so its code cannot arrive and the offer to
  // load again appears.
  await context.setOffline(true)
  await ask()
  await page.getByText('页面没有加载成功').waitFor()
  await context.setOffline(false)
  // A browser that never asks twice for a file loads the page anew, and the screen can ask again.
  const isNew = page.waitForEvent('load').then(() => top(page, 'a'))
  await page.getByRole('button', { name: '重新加载' }).click()
  // Either way may win: the window opens after all, or the page has loaded anew, the question is
  // lost and has to be asked again.
  await Promise.race([popup.waitFor(), isNew.then(ask)])
  await popup.fill('10')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(popup).toBeHidden()
  // 10 off a price of 100 leaves 90, and the answer carries both as text.
  expect(await answers()).toEqual(['answer {"off":"10","left":"90"}'])

  // It keeps what is typed while another screen covers it, and a covered screen shows none.
  await ask()
  await popup.fill('20')
  await open(page, 'b')
  await top(page, 'b')
  // Screen a is covered by b now, so it gets undefined at once, while its first window goes on
  // waiting beneath.
  await ask()
  await expect.poll(answers).toEqual(['answer undefined'])
  await expect(popup).toBeHidden()
  await page.goBack()
  await top(page, 'a')
  await expect(popup).toHaveValue('20')
  // The first back uncovered a with its window still open; this one closes the window and leaves a
  // standing.
  await page.goBack()
  await expect(popup).toBeHidden()
  await top(page, 'a')
  expect(await answers()).toEqual(['answer undefined'])

  await ask()
  await popup.waitFor()
  await page.evaluate(() => shell.restartAt('pages/test', { name: 'c' }))
  await top(page, 'c')
  // A restart takes the screen away, and the one who asked still gets an end to the waiting.
  expect(await answers()).toEqual(['answer undefined'])
})

test('a double tap on the back arrow closes one screen, two taps close two', async ({ page }) => {
  await start(page)
  for (const screen of ['a', 'b', 'c']) await open(page, screen)
  await top(page, 'c')
  const arrow = page.getByRole('button', { name: '返回' }).last()
  // Waits until the screen stands still.
  await arrow.tap({ trial: true })
  // The place is measured once, so the second tap lands on the same spot whatever has come there
  // meanwhile.
  const { x, y } = (await arrow.boundingBox())!
  const tap = () => page.touchscreen.tap(x + 10, y + 10)
  await tap()
  await tap()
  // Long enough for the next tap to count as one of its own and not as part of the double tap.
  await page.waitForTimeout(400)
  await top(page, 'b')
  await tap()
  await top(page, 'a')
})

test('signing out in one tab reaches the others', async ({ page, context }) => {
  await start(page)
  await page.evaluate(() => shell.remember({ userInfo: { userId: '9', token: 't' } }))
  const other = await context.newPage()
  await start(other)
  await open(other, 'a')
  // User -1 with an empty token is how signing out is written; the other tab has to notice it
  // without a tap or request of its own.
  await page.evaluate(() => shell.remember({ userInfo: { userId: '-1', token: '' } }))
  await expect(other).toHaveURL(/login/)
  await settled(other)
  // Neither home nor a remains beneath, so a back in that tab cannot show screens of the account
  // that left.
  expect(await other.evaluate(() => shell.screenPaths())).toEqual(['pages/login/login'])
})

test('a tab keeps nothing of an account that another tab has left, also when it was frozen', async ({
  page,
  context,
}) => {
  await start(page)
  const region = { company: '云裳', token: 'r' }
  const first = { userInfo: { userId: '9', token: 't' }, region, autograph: '5' }
  await page.evaluate((fields) => shell.remember(fields), first)
  const other = await context.newPage()
  await start(other)
  // The way through JSON gives a plain copy and leaves out fields that are undefined, which is why
  // a cleared region counts as not there at all.
  const store = () => other.evaluate(() => JSON.parse(JSON.stringify(shell.store)))
  expect(await store()).toMatchObject({ region })

  // As a sign-in does it.
  const signIn = (userId: string) =>
    page.evaluate((id) => {
      localStorage.clear()
      shell.remember({ userInfo: { userId: id, token: 'u' }, region: undefined, autograph: '' })
    }, userId)
  // The other tab may load anew at once, so waiting for it begins before the sign-in.
  const next = other.waitForEvent('load')
  await signIn('8')
  await next
  expect(await store()).toMatchObject({ userInfo: { userId: '8' }, autograph: '' })
  expect(await store()).not.toHaveProperty('region')

  // Imitates a frozen tab: it is told that it goes away, and from then on a capturing listener
  // stops news of changed storage. The 3 lives in this tab, to tell a refreshed store from a page
  // loaded anew.
  await other.evaluate(() => {
    shell.store.carNum = 3
    dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
    addEventListener('storage', (event) => event.stopImmediatePropagation(), true)
  })
  const thaw = () =>
    other.evaluate(() => {
      const thawed = new PageTransitionEvent('pageshow', { persisted: true })
      // Sent a moment later, so that the call can return before the page perhaps loads anew.
      setTimeout(dispatchEvent, 0, thawed)
    })
  await page.evaluate(() => shell.remember({ autograph: '6' }))
  await thaw()
  // Still the same account: the tab takes up the new field and keeps its 3, so it was not loaded
  // anew.
  await expect.poll(store).toMatchObject({ autograph: '6', carNum: 3 })
  const anew = other.waitForEvent('load')
  await signIn('7')
  // It may have begun to load anew by itself.
  await thaw().catch(() => {})
  await anew
  // With another account the page starts over, and the 3 is back to 0.
  expect(await store()).toMatchObject({ userInfo: { userId: '7' }, autograph: '', carNum: 0 })
})

/** Opens b over a, with a window: a back closes only that, and sends the browser forward again. */
async function openWindow(page: Page) {
  await start(page)
  for (const name of ['a', 'b']) await open(page, name)
  await top(page, 'b')
  await page.evaluate(() => {
    void (window as any).screen_b.askWindow('pages/order/subnvue/popup', { price: '1' })
  })
  await page.getByPlaceholder('输入优惠金额').waitFor()
  await settled(page)
}

test('a quick second back closes one screen, whenever it crosses the way forward', async ({
  page,
}) => {
  await openWindow(page)
  await page.evaluate(() => {
    const { go } = history
    // Replaced for one call. With home at 1, a at 2 and b at 3, the first back goes to 2; before
    // the way forward runs, a second back goes to 1, and the forward follows 30 ms later.
    history.go = (by) => {
      history.go = go
      history.back()
      setTimeout(() => history.go(by), 30)
    }
    history.back()
  })
  await top(page, 'a')
  await settled(page)
  // Asked again after the history has come to rest, as a late event could still have moved the
  // screens.
  await top(page, 'a')

  await openWindow(page)
  await page.evaluate(() => {
    // The first popstate is the back and the second the way forward. Two entries are then jumped
    // at once, yet b alone may close.
    let heard = 0
    // The browser reckons it from where it was before.
    addEventListener('popstate', () => ++heard === 2 && history.go(-2))
    history.back()
  })
  await top(page, 'a')
  await settled(page)
  await top(page, 'a')
})

test('a reload before the browser is forward again loses no screen', async ({ page }) => {
  await openWindow(page)
  await page.evaluate(() => {
    // The way forward never happens, which holds the browser in the short moment between: depth 2
    // while three screens are open.
    history.go = () => {}
    history.back()
  })
  await page.waitForFunction(() => history.state.depth === 2)
  await page.reload()
  await top(page, 'b')
  await settled(page)
  await page.goBack()
  await top(page, 'a')
})

test('Safari is given entries that a tap has made, so that its back stays in the app', async ({
  page,
}) => {
  // Runs before the scripts of the page, so that the shell already sees the other vendor and its
  // first entries are recorded too.
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' })
    const { pushState } = history
    const tapped: Record<number, boolean> = {}
    history.pushState = (state, ...rest) => {
      // Noted by depth, and a later push for the same depth writes over the earlier one, so what
      // counts is whether the last entry made there came after the tap in start().
      tapped[state.depth] = navigator.userActivation.hasBeenActive
      pushState.call(history, state, ...rest)
    }
    Object.assign(window, { tapped })
  })
  await start(page, '/pages/test?name=a')
  await expect.poll(() => page.evaluate('tapped')).toEqual({ 1: true, 2: true })
  await settled(page)
  await top(page, 'a')
  await page.goBack()
  await expect(page).toHaveURL(`${part.origin}/`)
  await settled(page)
})

test('a back closes the newest thing alone, and the screen asks last', async ({ page }) => {
  await start(page)
  await open(page, 'a', { refuses: 'asks' })
  await top(page, 'a')
  await settled(page)
  const sheets = () =>
    page.evaluate(() => (window as any).screen_a.sheets.map(({ value }: any) => value))
  await page.evaluate(() => {
    // Opened from the last to the first, so the first in the list is the newest. The backs must
    // therefore close them from the front: first false and true, then both false.
    for (const sheet of (window as any).screen_a.sheets.toReversed()) sheet.value = true
  })
  const question = page.getByText('放弃修改吗？')
  for (const left of [
    [false, true],
    [false, false],
  ]) {
    await page.goBack()
    await expect.poll(sheets).toEqual(left)
    await settled(page)
    // As long as a sheet was there to close, the screen itself must not ask; the third back finds
    // none left and brings the question.
    await expect(question).toHaveCount(0)
  }
  await page.goBack()
  await expect(question).toBeVisible()
})
