/*
 * Checks with a wide window and no touch that a mouse can leaf through a listing's pictures,
 * enlarge one and close it. The product's answer is given three pictures on its way to the page;
 * one swipe helper then serves both the page and the enlarged view, whose counters tell how far it
 * went.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

test.use({ viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false })

test('on a computer the mouse swipes through pictures and closes them', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const { page, top, cards } = await userOf(browser, seller)
  const pictures = ['/icons/192.png', '/icons/512.png', '/icons/apple.png']
  // Keeps the server's real answer and replaces imageList in it, so the counters have a fixed 3 to
  // end at. It must be set before the card is clicked.
  await page.route('**/doGetProductDetail?*', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, imageList: pictures } } })
  })
  // More than half of the picture, so that it counts however slowly it goes.
  const swipe = async () => {
    await page.mouse.move(800, 300)
    await page.mouse.down()
    await page.mouse.move(500, 300, { steps: 5 })
    await page.mouse.up()
  }

  await page.goto('/')
  await page.waitForLoadState('networkidle')
  await cards.first().click()
  await expect(top.getByText('1/3')).toBeVisible()
  await swipe()
  await expect(top.getByText('2/3')).toBeVisible()
  await top.getByRole('button', { name: '第2张图片' }).click()
  const preview = page.locator('.van-image-preview')
  await expect(preview).toContainText('2 / 3')
  // While it comes in it doesn't follow a finger yet.
  await expect(preview).not.toHaveClass(/enter-active/)
  await swipe()
  await expect(preview).toContainText('3 / 3')
  await page.mouse.click(640, 300)
  await expect(preview).toBeHidden()
})
