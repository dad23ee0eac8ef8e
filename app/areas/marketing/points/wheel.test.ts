import { expect, test } from 'vitest'
import { cells, onTick, tick } from './wheel'

/** Where the light stops, and when. */
function spun(start: number, target: number) {
  let at = start
  for (let n = 2; ; n++) {
    const what = onTick(n)
    if (what === 'arrive' && at === target) return n * tick
    if (what !== 'rest') at = (at + 1) % cells
  }
}

test('the light runs for five seconds, and then only as far as the prize', () => {
  for (const [start, target, time] of [
    [1, 1, 5040],
    [1, 2, 5220],
    [1, 0, 6300],
    [7, 3, 5760],
  ] as const)
    expect(spun(start, target)).toBe(time)
})
