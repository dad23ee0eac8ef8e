import { chromium } from '@playwright/test'
import { signatureAt } from './people.mjs'

const kilobits = 1000 / 8
/** A slow phone on a slow network. */
const slowNetwork = {
  offline: false,
  latency: 150,
  downloadThroughput: 1600 * kilobits,
  uploadThroughput: 750 * kilobits,
}

const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]

/** Runs in the page: notes when the first card has been painted. */
function watchFirstCard() {
  const look = () => {
    if (!document.querySelector('article')) return requestAnimationFrame(look)
    requestAnimationFrame(() => setTimeout(() => (window.firstCard = performance.now())))
  }
  requestAnimationFrame(look)
}

/** A signed-in phone with an empty cache. */
async function phone(browser, user) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
  })
  const state = JSON.stringify({ userInfo: user })
  const signature = JSON.stringify(signatureAt(String(Date.now())))
  await context.addInitScript(
    ([name, value]) => {
      localStorage.state ??= name
      localStorage.signature ??= value
      localStorage.hideGuide ??= 'true'
    },
    [state, signature],
  )
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Network.enable')
  return { context, page, devtools }
}

async function open(browser, user, address) {
  const { context, page, devtools } = await phone(browser, user)
  await page.addInitScript(watchFirstCard)
  await devtools.send('Network.emulateNetworkConditions', slowNetwork)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const requests = new Map()
  devtools.on('Network.requestWillBeSent', ({ requestId, request, type }) =>
    requests.set(requestId, { url: request.url, type, bytes: 0, end: Infinity }),
  )
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const entry = requests.get(requestId)
    if (entry) Object.assign(entry, { bytes: encodedDataLength, end: performance.now() })
  })
  await page.goto(address, { waitUntil: 'commit' })
  await page.waitForFunction(() => window.firstCard, null, { timeout: 60_000 })
  const shown = performance.now()
  const time = await page.evaluate(() => window.firstCard)
  const before = [...requests.values()].filter(
    ({ end, url, type }) => end <= shown && !url.startsWith('data:') && type !== 'Image',
  )
  const scripts = before.filter(({ type }) => type === 'Script')
  const sum = (list) => list.reduce((total, { bytes }) => total + bytes, 0) / 1000
  await context.close()
  return { time, requests: before.length, scripts: sum(scripts), all: sum(before) }
}

/** The mall home on a slow phone, side by side with the bare page. */
export async function measureStart(origin, user) {
  const browser = await launch()
  const home = []
  const bare = []
  for (let run = 0; run < 5; run++) {
    home.push(await open(browser, user, `${origin}/`))
    bare.push(await open(browser, user, `${origin}/test/bare/`))
  }
  await browser.close()
  const of = (runs, name) => median(runs.map((run) => run[name]))
  const homeTime = of(home, 'time')
  const bareTime = of(bare, 'time')
  return [
    ['JS before the first card', `${of(home, 'scripts').toFixed(1)} kB`, '≤ 60 kB'],
    ['Everything before it, without pictures', `${of(home, 'all').toFixed(1)} kB`, ''],
    ['Requests before it', of(home, 'requests'), '≤ 6'],
    ['First product card', `${homeTime.toFixed(0)} ms`, ''],
    ['… on the bare page', `${bareTime.toFixed(0)} ms`, ''],
    ['… compared', `${(homeTime / bareTime).toFixed(2)} times`, '≤ 1.1 times'],
  ]
}

/** Scrolls through a feed of 1,000 products, or another long list, as a thumb does. */
export async function measureScroll(
  origin,
  user,
  { path = '/', row = 'article', yDistance = -3000, speed = 6000 } = {},
) {
  const browser = await launch()
  const { page, devtools } = await phone(browser, user)
  await page.goto(`${origin}${path}`)
  await page.waitForSelector(row)
  await page.evaluate(() => {
    window.frames_ = []
    let last = performance.now()
    const note = (time) => {
      window.frames_.push(time - last)
      last = time
      requestAnimationFrame(note)
    }
    requestAnimationFrame(note)
  })
  const gesture = { x: 195, y: 600, yDistance, speed, gestureSourceType: 'mouse' }
  let deepest = 0
  for (let idle = 0; idle < 8;) {
    await devtools.send('Input.synthesizeScrollGesture', gesture)
    const depth = await page.evaluate(() =>
      [...document.querySelectorAll('*')].reduce(
        (top, e) => Math.max(top, Math.abs(e.scrollTop)),
        0,
      ),
    )
    idle = depth > deepest ? 0 : idle + 1
    deepest = Math.max(deepest, depth)
  }
  const frames = (await page.evaluate(() => window.frames_)).toSorted((a, b) => a - b)
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  const { nodes } = await devtools.send('Memory.getDOMCounters')
  await browser.close()
  const at = (share) => frames[Math.floor((frames.length - 1) * share)]
  return [
    ['Scrolled', `${(deepest / 1000).toFixed(0)} thousand px, ${frames.length} frames`, ''],
    ['Frames over 50 ms', frames.filter((time) => time > 50).length, '0'],
    [
      'Frame time, median / 99 % / longest',
      `${[0.5, 0.99, 1].map((share) => at(share).toFixed(0)).join(' / ')} ms`,
      '',
    ],
    ['Memory after it', `${(usedSize / 1e6).toFixed(1)} MB, ${nodes} nodes`, ''],
  ]
}

const launch = () =>
  chromium.launch({
    executablePath: process.env.CHROMIUM,
    args: ['--disable-background-networking'],
  })
