import type { Browser } from '@playwright/test'
import type { Person } from './people'

/** A phone on which somebody is signed in and has seen the guide. */
export async function phoneOf(browser: Browser, person: Person) {
  const page = await (await browser.newContext()).newPage()
  await page.addInitScript(
    ([state]) => {
      if (!localStorage.state) Object.assign(localStorage, { state, hideGuide: 'true' })
    },
    [JSON.stringify({ userInfo: person.user })],
  )
  const top = page.locator('.screen:not([inert])')
  return {
    page,
    /** The screen on top; those below it stay in the page. */
    top,
    shopName: top.getByRole('heading', { level: 1 }),
    cards: top.getByRole('article'),
    tap: (name: string) => top.getByRole('button', { name, exact: true }).first().click(),
  }
}
