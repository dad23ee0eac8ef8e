/*
 * Measures in Chromium how fast the mall home starts and how smoothly long lists scroll.
 * `measureStart` opens it and the bare page by turns through `visit` and compares medians;
 * `measureScroll` drives `scroll` once at full speed and once throttled. Both take processor time
 * from a trace through `tasksOf`, which needs a mark that the page sets while the trace runs. Both
 * answer `counted` and `timed` rows of a name, a text, whether it passes, and the limit.
 */
import { chromium } from '@playwright/test'
import { signatureAt } from './people.mjs'

/**
 * The DevTools protocol takes throughput in bytes a second, so one kilobit is 125: 1600 of them
 * make 200,000 bytes a second down.
 */
const kilobits = 1000 / 8
/** A slow phone on a slow network. */
export const slow = {
  processor: 4,
  network: {
    offline: false,
    latency: 150,
    downloadThroughput: 1600 * kilobits,
    uploadThroughput: 750 * kilobits,
  },
}

const median = (numbers) => numbers.toSorted((a, b) => a - b)[Math.floor(numbers.length / 2)]
export const launch = () =>
  chromium.launch({
    executablePath: process.env.CHROMIUM,
    args: ['--disable-background-networking'],
  })

/** Runs in the page: notes when the first card and the largest part have been painted. */
function watchPaints() {
  // Asks again at each frame until an article exists. Frame callbacks run before the paint, so the
  // timeout puts the mark behind it.
  const look = () => {
    if (!document.querySelector('article')) return requestAnimationFrame(look)
    // This frame shows it.
    setTimeout(() => performance.mark('first card'))
  }
  requestAnimationFrame(look)
  new PerformanceObserver((list) => {
    window.largestPaint = list.getEntries().at(-1).startTime
  }).observe({ type: 'largest-contentful-paint', buffered: true })
}

/** A signed-in phone on which the app has never been opened. */
export async function phone(browser, user) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
  })
  // Runs before the page's own scripts at every navigation. `??=` keeps what the app has stored
  // itself, so a second visit in the same context goes on from the first.
  await context.addInitScript(
    (kept) => {
      for (const [key, value] of Object.entries(kept)) localStorage[key] ??= value
    },
    {
      state: JSON.stringify({ userInfo: user }),
      signature: JSON.stringify(signatureAt(String(Date.now()))),
      hideGuide: 'true',
    },
  )
  return context
}

/**
 * How long each task of the page's main thread kept the processor, in milliseconds: other programs
 * make it wait, but hardly work more. `mark` is one that the page sets meanwhile.
 */
async function tasksOf(browser, page, mark, work) {
  const categories = ['disabled-by-default-devtools.timeline', 'blink.user_timing']
  await browser.startTracing(page, { categories })
  await work()
  const { traceEvents } = JSON.parse(await browser.stopTracing())
  // The mark tells which process and thread belong to the page; tasks of other threads fall away.
  // Without the mark in the trace this line throws.
  const { tid, pid, ts: marked } = traceEvents.find(({ name }) => name === mark)
  // Trace times are in microseconds. `tdur` is time on the processor, without waiting: 12,500
  // becomes 12.5 ms. A task that began before the mark counts as before it in full.
  return traceEvents
    .filter((event) => event.name === 'RunTask' && event.tid === tid && event.pid === pid)
    .map(({ ts, tdur = 0 }) => ({ time: tdur / 1000, before: ts < marked }))
}

export async function visit(browser, context, address, phoneIs) {
  const page = await context.newPage()
  await page.addInitScript(watchPaints)
  const devtools = await context.newCDPSession(page)
  await devtools.send('Network.enable')
  if (phoneIs) {
    await devtools.send('Network.emulateNetworkConditions', phoneIs.network)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: phoneIs.processor })
  }
  // Kept by request id, for the events of one request arrive apart. One that never finishes keeps
  // zero bytes and an endless `end`, so it can't count as early.
  const requests = new Map()
  devtools.on('Network.requestWillBeSent', ({ requestId, request, type }) =>
    requests.set(requestId, { url: request.url, type, bytes: 0, end: Infinity }),
  )
  // `end` and `shown` are both read from this process's clock, not the page's, and can therefore
  // be compared.
  devtools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const entry = requests.get(requestId)
    if (entry) Object.assign(entry, { bytes: encodedDataLength, end: performance.now() })
  })
  let shown = 0
  const tasks = await tasksOf(browser, page, 'first card', async () => {
    await page.goto(address, { waitUntil: 'commit' })
    await page.waitForFunction(() => performance.getEntriesByName('first card').length, null, {
      timeout: 60_000,
    })
    shown = performance.now()
    await page.waitForLoadState('networkidle')
  })
  await page.waitForTimeout(1000)
  const { card, largest } = await page.evaluate(() => ({
    card: performance.getEntriesByName('first card')[0].startTime,
    largest: window.largestPaint,
  }))
  await page.close()
  const all = [...requests.values()].filter(({ url }) => !url.startsWith('data:'))
  const kilobytes = (list) => list.reduce((total, { bytes }) => total + bytes, 0) / 1000
  const early = all.filter(({ end, type }) => end <= shown && type !== 'Image')
  return {
    card,
    largest,
    work: tasks.reduce((sum, { time, before }) => sum + (before ? time : 0), 0),
    requests: early.length,
    scripts: kilobytes(early.filter(({ type }) => type === 'Script')),
    pictures: kilobytes(all.filter(({ type }) => type === 'Image')),
  }
}

/**
 * The limit is held against the unrounded value: 1.204 reads as 1.20 times and still misses 1.2.
 */
const times = (value, most) => [`${value.toFixed(2)} times`, value <= most, `at most ${most}`]

/**
 * The mall home beside a page that shows the same by hand, on a slow phone and on a quick one. What
 * is counted holds on a busy machine too; what takes time wants a machine for itself.
 */
export async function measureStart(origin, user, runs = 7) {
  const browser = await launch()
  const seen = { home: [], again: [], bare: [], quickHome: [], quickBare: [] }
  for (let run = 0; run < runs; run++)
    for (const phoneIs of [slow, undefined]) {
      const [home, bare] = phoneIs ? ['home', 'bare'] : ['quickHome', 'quickBare']
      // A new context has an empty cache and storage. `again` reuses the one just visited, and so
      // measures a start with whatever the first visit left there.
      const context = await phone(browser, user)
      seen[home].push(await visit(browser, context, `${origin}/`, phoneIs))
      if (phoneIs) seen.again.push(await visit(browser, context, `${origin}/`, phoneIs))
      await context.close()
      const other = await phone(browser, user)
      seen[bare].push(await visit(browser, other, `${origin}/test/bare/`, phoneIs))
      await other.close()
    }
  await browser.close()
  // Divides the medians, rather than taking the median of the runs' ratios: 1,800 ms beside 1,500
  // ms gives 1.2.
  const of = (name, what) => median(seen[name].map((one) => one[what]))
  const compared = (what, one, other) => of(one, what) / of(other, what)
  const upTo = (value, most, unit) => [
    `${value.toFixed(0)}${unit}`,
    value <= most,
    `at most ${most}`,
  ]
  return {
    counted: [
      ['Code before the first card', ...upTo(of('home', 'scripts'), 56, ' kB')],
      ['Requests before it', ...upTo(of('home', 'requests'), 6, '')],
      ['Pictures before anybody scrolls', ...upTo(of('home', 'pictures'), 300, ' kB')],
      ['Work before the first card', ...times(compared('work', 'quickHome', 'quickBare'), 2.5)],
    ],
    timed: [
      ['First card, slow phone', ...times(compared('card', 'home', 'bare'), 1.2)],
      ['First card, quick phone', ...times(compared('card', 'quickHome', 'quickBare'), 1.5)],
      ['Largest paint, quick phone', ...times(compared('largest', 'quickHome', 'quickBare'), 1.5)],
      ['Daily start, slow phone', ...times(compared('card', 'again', 'bare'), 0.7)],
    ],
  }
}

/** Scrolls through a long list as a hasty thumb does. */
async function scroll(browser, user, { address, row, box, way }, processor) {
  const context = await phone(browser, user)
  const page = await context.newPage()
  await page.goto(address)
  await page.waitForSelector(row)
  await page.waitForLoadState('networkidle')
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: processor })
  // Keeps the gap between one frame and the next; a gap of 50 ms means that about two frames of a
  // 60 Hz screen were missed.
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
  // A positive distance scrolls up, as in a room, and a negative one down, as at home. Forty
  // gestures of 3,000 px cover at most 120,000 px.
  const gesture = { x: 195, y: 600, yDistance: way, speed: 6000, gestureSourceType: 'mouse' }
  const tasks = await tasksOf(browser, page, 'scrolling', async () => {
    await page.evaluate(() => performance.mark('scrolling'))
    for (let n = 0; n < 40; n++) await devtools.send('Input.synthesizeScrollGesture', gesture)
  })
  const frames = await page.evaluate(() => window.frames_)
  // `scrollTop` is negative in a box that starts at its end, hence the absolute value.
  const deep = await page.evaluate(
    (selector) => Math.abs(document.querySelector(selector).scrollTop),
    `.screen:not([inert]) ${box}`,
  )
  // Nodes that were taken out of the page still count until they are collected.
  await devtools.send('HeapProfiler.collectGarbage')
  const { nodes } = await devtools.send('Memory.getDOMCounters')
  await context.close()
  // Both kinds are a share of the frames: 30 long tasks during 2,000 frames are 1.5 %.
  const over = (durations, most) => {
    const share = (100 * durations.filter((time) => time > most).length) / frames.length
    return [`${share.toFixed(1)} %`, share <= 5, 'at most 5 %']
  }
  return { tasks: tasks.map(({ time }) => time), frames, over, deep, nodes }
}

/** Of the mall home, or of the room that an address opens. */
export async function measureScroll(origin, user, room = '') {
  const browser = await launch()
  const list = room
    ? { address: `${origin}${room}`, row: '.message', box: '[role=log]', way: 3000 }
    : { address: `${origin}/`, row: 'article', box: '.scroller', way: -3000 }
  const quick = await scroll(browser, user, list, 1)
  const late = await scroll(browser, user, list, slow.processor)
  await browser.close()
  const deep = `${Math.round(quick.deep / 1000)} thousand px, ${quick.nodes} nodes at the end`
  // The tasks are those of the unthrottled run: 12.5 ms of work there would be 50 ms at a quarter
  // of the speed.
  return {
    counted: [
      ['Scrolled', deep, true, ''],
      ['Frames with 50 ms of work', ...quick.over(quick.tasks, 50 / slow.processor)],
    ],
    timed: [['Frames over 50 ms', ...late.over(late.frames, 50)]],
  }
}
