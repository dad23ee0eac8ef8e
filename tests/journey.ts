import { test as base } from '@playwright/test'

/** A test whose phones go with it: left open, hundreds of them would slow down all that come after. */
export const test = base.extend<{ phonesLeave: void }>({
  phonesLeave: [
    async ({ browser }, use) => {
      await use()
      await Promise.all(browser.contexts().map((context) => context.close()))
    },
    { auto: true },
  ],
})
