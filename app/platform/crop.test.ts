import { expect, test } from 'vitest'
import { covering, cutOut, filling, zoomed } from './crop'

const frame = { width: 350, height: 150 }

test.each([
  [
    'a wide picture pulled far away',
    { width: 4000, height: 1000 },
    { scale: 0.01, x: 9999, y: -9999 },
  ],
  [
    'a tall one zoomed beyond the end',
    { width: 300, height: 2000 },
    { scale: 90, x: -9999, y: 9999 },
  ],
  ['one smaller than the frame', { width: 20, height: 30 }, { scale: 1, x: 3, y: 3 }],
])('%s still covers the frame', (_, picture, lie) => {
  const part = cutOut(covering(lie, picture, frame), picture, frame)
  expect(part.left).toBeGreaterThanOrEqual(-1e-6)
  expect(part.top).toBeGreaterThanOrEqual(-1e-6)
  expect(part.left + part.width).toBeLessThanOrEqual(picture.width + 1e-6)
  expect(part.top + part.height).toBeLessThanOrEqual(picture.height + 1e-6)
  expect(part.width / part.height).toBeCloseTo(350 / 150)
})

test('what lies under the fingers stays there while zooming', () => {
  const picture = { width: 1000, height: 1000 }
  const finger = { x: 40, y: -20 }
  const under = (lie: ReturnType<typeof filling>) => (finger.x - lie.x) / lie.scale
  const before = filling(picture, frame)
  expect(under(zoomed(before, 1.7, finger))).toBeCloseTo(under(before))
})
