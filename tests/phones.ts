import { expect, type Browser, type Page } from '@playwright/test'
import type { Person } from './people'

/** A phone on which somebody is signed in, past the first tour of the app. */
export async function phoneOf(browser: Browser, person: Person) {
  const page = await (await browser.newContext()).newPage()
  await page.addInitScript(
    (text) => {
      if (window.top !== window) return
      if (!localStorage.getItem('state')) localStorage.setItem('state', text)
      localStorage.setItem('hideGuide', 'true')
    },
    JSON.stringify({ userInfo: person.user, region: person.region }),
  )
  return page
}

/** The screen that is shown; covered ones are inert. */
export const top = (page: Page) => page.locator('.screen:not([inert])')

/** A tap on the first button with these words. */
export const tap = (page: Page, name: string) =>
  top(page).getByRole('button', { name, exact: true }).first().click()

/** The link of the card that a phone has just sent. */
export async function sentBy(page: Page): Promise<string> {
  await expect(page.getByText('分享到微信好友')).toBeVisible()
  return page.evaluate(() => JSON.parse(localStorage.wechatShares)[0].link)
}

/** Somebody at their phone: what they see, and a tap on a button by its words. */
export async function userOf(browser: Browser, person: Person) {
  const page = await phoneOf(browser, person)
  const shown = top(page)
  return {
    page,
    top: shown,
    shopName: shown.getByRole('heading', { level: 1 }),
    cards: shown.getByRole('article'),
    tap: (name: string) => tap(page, name),
  }
}

/**
 * Asked for before a page is opened: it ends once the app hears what it is told. That is when its first
 * screen has its data, and the last thing it does then is to look for an update.
 */
export const listening = (page: Page) => page.waitForRequest('**/api/loginApi/doGetVersion*')
