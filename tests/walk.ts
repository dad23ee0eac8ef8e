import { expect, type Page } from '@playwright/test'
import axe from 'axe-core'
import { screenAddress } from '@/shell/address'
import type { SavedScreen } from '@/shell/stack'

/** A folder that shall get a picture of each screen. */
const album = process.env.PICTURES

/**
 * Buttons that a finger hardly hits. It needs 44 px upwards, from line to line; beside it a
 * neighbour may have some of them.
 */
function hardToHit() {
  const hits = (part: Element, x: number, y: number) => {
    const there = document.elementFromPoint(x, y)
    return part.contains(there) || there?.closest('label')?.contains(part)
  }
  const kinds = ['button:enabled', 'a', '[role=button]', '[type=radio]']
  const parts = document.querySelectorAll(kinds.map((kind) => `.screen ${kind}`).join())
  return [...parts].flatMap((part) => {
    part.scrollIntoView({ block: 'center', inline: 'center' })
    const { left, top, width, height } = part.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    if (!hits(part, x, y)) return []
    const reach = (across: number, down: number) => {
      let far = 0
      while (far < 22 && hits(part, x + across * far, y + down * far)) far++
      return far
    }
    const size = [reach(-1, 0) + reach(1, 0), reach(0, -1) + reach(0, 1)] as const
    return size[0] < 34 || size[1] < 42
      ? `${size.join(' × ')}: ${part.ariaLabel ?? part.textContent?.trim()}`
      : []
  })
}

/** Texts that can't be read in sunlight, and buttons without a name for those who don't see them. */
async function hardToRead() {
  const tags = ['cat.color', 'cat.name-role-value', 'cat.text-alternatives', 'cat.forms']
  const { violations } = await axe.run(
    // A screen before may have left a word behind that is fading.
    { exclude: ['.toast'] },
    {
      runOnly: tags,
      rules: { 'color-contrast-enhanced': { enabled: false } },
      resultTypes: ['violations'],
      preload: false,
      iframes: false,
    },
  )
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ target, any: [{ data } = {} as axe.CheckResult] }) =>
      data?.fgColor
        ? `${data.fgColor} on ${data.bgColor}, ${data.fontSize}: ${target}`
        : `${id}: ${target}`,
    ),
  )
}

/** Goes back until this is the top screen and stands alone; one with an open sheet closes that first. */
async function backTo(depth: number) {
  const until = Date.now() + 15_000
  const rest = (time: number) => new Promise((done) => setTimeout(done, time))
  while (history.state?.depth !== depth) {
    // It has closed itself, and going forward would only open it to do so again.
    if (Date.now() > until || history.state?.depth < depth) return false
    const gone = new Promise((done) => addEventListener('popstate', done, { once: true }))
    const here = navigation.currentEntry!.index
    const there = navigation.entries()[here + depth - history.state?.depth]
    // Asked for by its name, it is the same one however often a busy machine is asked.
    if (there) navigation.traverseTo(there.key).finished?.catch(() => {})
    await Promise.race([gone, rest(100)])
  }
  while (document.querySelectorAll('.screen').length > 1) await rest(10)
  return true
}

/** By the page's own time: a busy machine may not have come to a screen's questions yet. */
const aMoment = () => new Promise((done) => setTimeout(done, 50))

/** How it can be read and hit. */
async function easyToUse(page: Page) {
  return [
    ...(await page.evaluate(hardToRead)),
    ...(await page.evaluate(hardToHit)),
    ...(await unfinished(page)),
  ]
}

const codeWords = /undefined|null|NaN|\[object|Invalid|\b[a-z]+([A-Z]|_[a-z])\w*/g

/** Texts that no person may read: nothing at all, or words that only the code understands. */
export async function unfinished(page: Page) {
  const screen = page.locator('.screen:not([inert])').first()
  const text = await screen.innerText()
  const odd = text.replace(/https?:\S+/g, '').match(codeWords) ?? []
  const drawn = await screen.locator('img, canvas, svg, input, textarea, iframe').count()
  return text.trim() || drawn ? odd : ['nothing']
}

/**
 * Looks at many screens on one phone. All lie in the stack, as after a reload, and each back shows
 * the next: an address alone couldn't carry the records that some are opened with.
 */
export async function walk(
  page: Page,
  screens: SavedScreen[],
  /** `answered`: all that the screen has asked for is there, or lost. */
  look: (page: Page, answered: () => Promise<void>) => Promise<string[]> = easyToUse,
) {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.addInitScript(axe.source)
  await page.addInitScript((stack) => {
    // A page within the page may not look into the phone's storage.
    if (window.top !== window) return
    const memory = { visit: 'checked', screens: stack.map(({ id }) => id) }
    const each = stack.map((screen) => [`screen.${screen.id}`, screen] as const)
    for (const [key, value] of [...Object.entries(memory), ...each])
      sessionStorage.setItem(key, JSON.stringify(value))
    // Half of the way between two colours is none.
    const still = new CSSStyleSheet()
    still.replaceSync('* { transition: none !important }')
    document.adoptedStyleSheets = [still]
  }, screens)
  let asked = 0
  page.on('request', () => asked++)
  page.on('requestfinished', () => asked--)
  page.on('requestfailed', () => asked--)
  let broken: string[] = []
  page.on('pageerror', ({ message }) => broken.push(message))
  page.on(
    'response',
    (reply) => reply.status() >= 500 && broken.push(`${reply.status()} ${reply.url()}`),
  )

  async function answered() {
    for (let quiet = 0; quiet < 2; quiet = asked ? 0 : quiet + 1) await page.evaluate(aMoment)
  }

  let closed = 0
  await page.goto(screenAddress(screens.at(-1)!))
  for (const { id, path, query } of screens.toReversed()) {
    const shows = await page.evaluate(backTo, id)
    // Some close themselves before whoever may not see them.
    if (!shows && look === unfinished && ++closed < 6) continue
    expect(shows, `${path} shows`).toBe(true)
    await answered()
    if (album) await page.screenshot({ path: `${album}/${path.replaceAll('/', '.')}.png` })
    const faults = await look(page, answered)
    const trouble = await page.locator('.screen .trouble p').allTextContents()
    // Rightly so where it was told nothing.
    if (!Object.keys(query).length && trouble[0] === '没有找到这个页面') trouble.pop()
    expect.soft([...trouble, ...broken, ...faults], path).toEqual([])
    broken = []
  }
}
