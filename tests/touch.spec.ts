/*
 * Plays the finger and the keyboard of a phone against the running app: taps, raw touch events and
 * text in composition. The tests make their people with peopleAt, open a page for one of them with
 * phoneOf, and find parts through top(page) or the page itself. Repeated taps go through tapAgain,
 * which keeps to one point of the screen whatever comes to lie there. Where a moment matters, a
 * route holds a request back, so that the deed surely falls before the answer.
 */
import { expect, type Locator, type Page } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'
import { ordered } from './trading'

/**
 * The name has to be exact, as Playwright otherwise takes a part of it too, and a key such as 1
 * would match any button with a 1 in its name.
 */
const button = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true })

/** Taps of a finger on one place, so many milliseconds after the first. */
async function tapAgain(page: Page, part: Locator, ...after: number[]) {
  // Waits until it stands still.
  await part.tap({ trial: true })
  // Measured once, before the first tap. The later taps hit the same point even if the part has
  // gone by then, where part.tap() would look for the part again and wait for it.
  const { x, y, width, height } = (await part.boundingBox())!
  const tap = () => page.touchscreen.tap(x + width / 2, y + height / 2)
  const begin = Date.now()
  await tap()
  for (const time of after) {
    // Each time counts from the first tap, so what a tap takes doesn't add up. With 180 and 300, a
    // first tap that took 30 ms leaves a wait of 150. The times must ascend, since one that has
    // passed is tapped at once.
    await new Promise((done) => setTimeout(done, begin + time - Date.now()))
    await tap()
  }
}

test('a double tap never reaches what slides in under the finger, and quick typing counts', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 1 },
    buyer: { canSpend: 500 },
  })
  const orderId = await ordered(buyer, seller)
  const page = await phoneOf(browser, buyer)
  await page.goto(`/pages/shopMall/order/index?id=${orderId}`)
  const digits = top(page).locator('.boxes .filled')

  await top(page).getByRole('radio', { name: /余额/ }).tap()
  // Taps at 0, 180 and 300 ms. Once the password is asked for, no digit may be filled, or a late
  // tap has hit a key that came up under the finger.
  await tapAgain(page, button(page, '提交'), 180, 300)
  await expect(top(page).getByLabel('支付密码')).toBeAttached()
  await expect(digits).toHaveCount(0)
  // The first tap and three more, 90 ms apart, make four digits. So the guard against double taps
  // must not swallow quick typing.
  await tapAgain(page, button(page, '1'), 90, 180, 270)
  await expect(digits).toHaveCount(4)
  await page.goBack()

  await top(page).getByRole('radio', { name: '支付宝' }).tap()
  // Counted from before the taps, so that a payment set off by one of the five taps on the submit
  // button is seen. It must still be 0 when the cashier shows, before its own button is tapped on
  // purpose.
  let sent = 0
  page.on('request', (request) => {
    if (request.method() === 'POST' && /cashier/.test(request.url())) sent++
  })
  await tapAgain(page, button(page, '提交'), 250, 350, 700, 1200)
  const cashier = page.frameLocator('iframe:not([inert])')
  await expect(cashier.getByText('付款给 Velvora')).toBeVisible()
  await expect(cashier.getByText('模拟支付，不会扣款')).toBeVisible()
  expect(sent).toBe(0)
  await cashier.getByRole('button', { name: '支付', exact: true }).tap()
  await expect(top(page).getByRole('main').getByText('支付完成')).toBeVisible()
})

test('two taps open one window of the phone, also while its code is on its way', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  // Holds the window's code for 900 ms after it is asked for. If the first tap asks for it, those
  // at 450 and 700 ms still come while it is on its way.
  await page.route('**/assets/WechatSignInWindow-*.js', async (route) => {
    await new Promise((done) => setTimeout(done, 900))
    await route.continue()
  })
  await page.goto('/pages/shopMall/person/cash/index')
  await tapAgain(page, button(page, '立即绑定>'), 450, 700)
  const asked = page.getByRole('dialog', { name: '微信授权' })
  await expect(asked.first()).toBeVisible()
  // One step back must leave no window at all. Had the taps opened two, one would still stand
  // here.
  await page.goBack()
  await expect(asked).toHaveCount(0)
})

test('what is pressed says so while the finger is still down, unless it scrolls', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 6 } })
  const page = await phoneOf(browser, seller)
  await page.goto('/')
  const card = top(page).getByRole('article').first()
  await card.tap({ trial: true })
  const { x, y } = (await card.boundingBox())!
  const cdp = await page.context().newCDPSession(page)
  // The finger lies 60 px inside the corner of the card, and `down` is how far it has moved up the
  // screen since: 40 puts it at y + 20. A touchEnd carries no points, as the protocol wants it.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', down = 0) =>
    cdp.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + 60, y: y + 60 - down }],
    })
  await touch('touchStart')
  // No touchEnd was sent yet, so this is the look under a resting finger. The move then has to
  // take it back before the finger lifts.
  await expect(card).toHaveCSS('scale', '0.98')
  await touch('touchMove', 40)
  await expect(card).toHaveCSS('scale', 'none')
  await touch('touchEnd')
  await expect(page).not.toHaveURL(/pro_detail/)
})

test('the keyboard covers neither the field nor the button below it', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  // As on an iPhone: the page keeps its size, and only this says how much of it is seen.
  await page.addInitScript(() => {
    // Runs anew before the scripts of every page that is loaded, so the second path starts again
    // from the full height of 844.
    const view = Object.assign(new EventTarget(), { height: 844, offsetTop: 0, scale: 1 })
    Object.defineProperty(window, 'visualViewport', { value: view })
  })
  for (const [path, name] of [
    ['pages/login/register', '确认并登录'],
    ['pages/order/orderAdminPostage', '确定'],
  ] as const) {
    await page.goto(`/${path}`)
    const field = top(page).locator('input:not([type=radio], [type=checkbox])').last()
    await field.focus()
    await page.evaluate(() => {
      // The keyboard comes up: 364 of the 844 px are covered, and the app hears of it only by the
      // resize event.
      Object.assign(visualViewport!, { height: 480 }).dispatchEvent(new Event('resize'))
    })
    for (const part of [field, button(page, name)])
      await expect
        .poll(async () => {
          // Polled, as the page may still be scrolling. A part has to lie between 44 and 480: at y
          // 430 with a height of 44 it ends at 474 and passes, at y 440 it ends at 484 and
          // doesn't.
          const { y, height } = (await part.boundingBox())!
          return y > 44 && y + height <= 480
        })
        .toBe(true)
  }
})

test('a button of the bar that is tapped before its screen has come does its work then', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  let arrive = () => {}
  // The promise hands out its resolver at once, so `arrive` is the real one before the route can
  // wait for it. The code of the screen is let through only after the click.
  const code = new Promise<void>((done) => (arrive = done))
  await page.route('**/ReceivingAddresses*.js', async (route) => {
    await code
    await route.continue()
  })
  await page.goto('/pages/my/address/address')
  await page.getByRole('button', { name: '新增地址' }).click()
  arrive()
  await expect(top(page).getByPlaceholder('请填写收货人姓名')).toBeVisible()
})

test('a sum that is spoken is the one that was said', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { balance: 2867 } })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/shopMall/person/cash/index')
  await expect(top(page).getByText('可提现金额￥2,867.00')).toBeVisible()
  const amount = top(page).getByLabel('提现金额')
  await amount.click()
  const keyboard = await page.context().newCDPSession(page)
  // Each composition replaces the one before, as dictation does while it listens. The insert then
  // commits the last text, and the field must hold 8.5 once, without the unit and without
  // leftovers of the earlier steps.
  for (const text of ['8', '8.5', '8.5元'])
    await keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    })
  await keyboard.send('Input.insertText', { text: '8.5元' })
  await expect(amount).toHaveValue('8.5')
})

test('a pull at a bar or a short form never loads the page anew', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/shopMall/person/changepay')
  // Whether the app cancels a pull of 60 px downwards. dispatchEvent answers false once a listener
  // has called preventDefault, hence the negation, and that works only on a cancelable event. The
  // touchstart goes first to give the move a place to start from.
  const prevented = (selector: string) =>
    top(page)
      .locator(selector)
      .first()
      .evaluate((part) => {
        const at = (clientY: number) => [
          new Touch({ identifier: 1, target: part, clientX: 90, clientY }),
        ]
        const send = (type: string, touches: Touch[]) =>
          part.dispatchEvent(new TouchEvent(type, { touches, bubbles: true, cancelable: true }))
        send('touchstart', at(100))
        return !send('touchmove', at(160))
      })
  await expect(top(page).locator('input').first()).toBeVisible()
  expect(await prevented('header')).toBe(true)
  expect(await prevented('input')).toBe(true)
})

test('a product slides in with the picture that its card showed', async ({ browser, baseURL }) => {
  const wish = { products: 1, pictures: ['/icons/512.png'] }
  const { seller } = await peopleAt(baseURL!)({ seller: wish })
  const page = await phoneOf(browser, seller)
  await page.goto('/')
  const card = top(page).getByRole('article')
  await expect(card.locator('img')).toHaveJSProperty('naturalWidth', 512)
  // Never answers the request for the details, so a picture on the product's screen can only come
  // from what the card already had. Its natural width of 512 tells that it is the same one.
  await page.route('**/doGetProductDetail*', () => {})
  await card.click()
  await expect(top(page).getByText('商品详情')).toBeVisible()
  await expect(top(page).locator('img')).toHaveJSProperty('naturalWidth', 512)
})
