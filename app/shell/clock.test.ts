/*
 * Checks that the app's time follows the server's replies although the phone's clock is wrong.
 * Fake timers play the phone's clock, and `ask` plays one request whose reply feeds `hearTime`.
 */
import { computed } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const minute = 60_000
const real = Date.parse('2027-01-02T23:50:00+08:00')
let clock: typeof import('./clock')

beforeEach(async () => {
  vi.useFakeTimers({ now: real })
  // The correction lives in the module, so a fresh import starts it at 0. Fake timers must come
  // first, or the module's interval would run on real time.
  vi.resetModules()
  clock = await import('./clock')
})
afterEach(() => void vi.useRealTimers())

/** The server writes its reply after a while, and it takes as long to come. */
function ask(wrong: number, way: number) {
  const asked = Date.now()
  vi.advanceTimersByTime(2 * way)
  const written = new Date(asked + way - wrong)
  clock.hearTime(written.toUTCString(), asked)
}

// For the phone a year ahead, the 4 s each way and the reply's whole second add up to 5000.
test.each([
  ['right, on a quick line', 0, 50, 0],
  ['right, on a slow line', 0, 9000, 0],
  ['ten minutes fast', 10 * minute, 50, 1000],
  ['ten minutes slow', -10 * minute, 50, 1000],
  ['a year ahead', 365 * 1440 * minute, 4000, 5000],
])('a phone whose clock is %s goes by the server', (_, wrong, way, off) => {
  vi.setSystemTime(real + wrong)
  ask(wrong, way)
  expect(Math.abs(clock.now() - (Date.now() - wrong))).toBeLessThanOrEqual(off)
})

test('a phone that is set right goes by its own clock again', () => {
  vi.setSystemTime(real + 10 * minute)
  ask(10 * minute, 50)
  vi.setSystemTime(real)
  ask(0, 50)
  expect(Math.abs(clock.now() - Date.now())).toBeLessThanOrEqual(1000)
})

test('what is computed from the time follows the day', () => {
  const day = computed(() => new Date(clock.now() + 8 * 60 * minute).getUTCDate())
  expect(day.value).toBe(2)
  // Only the module's one-second interval renews the computed day, hence the extra second past
  // midnight.
  vi.advanceTimersByTime(10 * minute + 1000)
  expect(day.value).toBe(3)
})
