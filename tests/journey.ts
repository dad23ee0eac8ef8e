import { expect, test as base, type Locator } from '@playwright/test'

/** Pastes a code as messages show it. */
function pasteCode(field: Element, code: string) {
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/plain', `${code.slice(0, 3)} ${code.slice(3)}`)
  const pasted = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  if (field.dispatchEvent(pasted))
    document.execCommand('insertText', false, clipboardData.getData('text'))
}

/**
 * Writes as a thumb does, which `fill` doesn't: the phone's keyboard takes its room, Chinese is composed from
 * letters first, codes are pasted with a blank, an amount's key is a comma, and anything else comes sign by sign.
 */
async function writeByHand(this: Locator, wanted: string) {
  const page = this.page()
  const whole = page.viewportSize()
  await this.click()
  const { isInApp, isAmount, isCode } = await this.evaluate((element) => {
    const field = element as HTMLInputElement
    field.select()
    return {
      isInApp: !!field.closest('.screen'),
      isAmount: field.inputMode === 'decimal',
      isCode: field.autocomplete === 'one-time-code',
    }
  })
  const isPhone = isInApp && whole && whole.width < 500
  if (isPhone) {
    await page.setViewportSize({ ...whole, height: 500 })
    await expect(this).toBeInViewport()
  }
  const text = isAmount ? wanted.replace('.', ',') : wanted
  const keyboard = await page.context().newCDPSession(page)
  if (!text) await page.keyboard.press('Backspace')
  const isChinese = /\p{Script=Han}/u.test(text)
  for (const letters of isChinese ? ['h', 'ho', 'hong'] : [])
    await keyboard.send('Input.imeSetComposition', {
      text: letters,
      selectionStart: letters.length,
      selectionEnd: letters.length,
    })
  if (isCode) await this.evaluate(pasteCode, text)
  else
    for (const part of isChinese || text.length > 20 ? [text] : text)
      await keyboard.send('Input.insertText', { text: part })
  await keyboard.detach()
  if (isPhone) await page.setViewportSize(whole)
}

/** A test whose phones go with it: left open, hundreds of them would slow down all that come after. */
export const test = base.extend<{ phonesLeave: void }, { hands: void }>({
  hands: [
    async ({ browser }, use) => {
      const page = await browser.newPage()
      Object.getPrototypeOf(page.locator('html')).fill = writeByHand
      await page.close()
      await use()
    },
    { auto: true, scope: 'worker' },
  ],
  phonesLeave: [
    async ({ browser }, use) => {
      await use()
      await Promise.all(browser.contexts().map((context) => context.close()))
    },
    { auto: true },
  ],
})
