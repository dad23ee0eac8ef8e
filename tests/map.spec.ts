/*
 * Tests the map and its place functions by themselves, on a small page that is served once for the
 * whole file and closed at the end. Each test opens that page, waits until the global phone is
 * there, and then sets state or calls functions through it. Real touches go in through the
 * browser's debugging protocol, and the markers they hit are read back from the state.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { servePart } from './part'

let map: Awaited<ReturnType<typeof servePart>>

// Keeps the tests of this file in order in one worker, so that they share the page server started
// in beforeAll.
test.describe.configure({ mode: 'default' })
test.use({
  permissions: ['geolocation'],
  // Guangzhou, as a phone there measures it.
  geolocation: { latitude: 23.1291, longitude: 113.2644 },
})

test.beforeAll(async () => {
  map = await servePart('/tests/map/main.ts', ['leaflet', 'gcoord', '@vant/area-data'])
})
test.afterAll(() => map.close())

/** The map and what belongs to it, inside the page. */
declare const phone: any
const hangzhou = { latitude: 30.2741, longitude: 120.1551 }
type Point = [x: number, y: number]

async function fingers(page: Page) {
  // The debugging protocol exists only in Chromium, and is used because the touchscreen of
  // Playwright can tap but not drag or pinch.
  const tools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', points: Point[]) =>
    tools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: points.map(([x, y], id) => ({ x, y, id })),
    })
  /** Each finger goes from one point to another, and rests there. */
  return async (...ways: [from: Point, to: Point][]) => {
    // All fingers after the given part of their ways: from x 200 to 120, half the way is 160. The
    // index of a way is the finger's id, so the order must stay the same throughout.
    const at = (part: number) =>
      ways.map(([[ax, ay], [bx, by]]): Point => [ax + (bx - ax) * part, ay + (by - ay) * part])
    await touch('touchStart', at(0))
    // Ten moves. The bound lies a little above 1 because repeated adding of 0.1 does not land
    // exactly on it.
    for (let part = 0.1; part < 1.01; part += 0.1) {
      await touch('touchMove', at(part))
      await page.waitForTimeout(16)
    }
    // The fingers rest before they lift, so the map gets no swing that would carry it past the end
    // point.
    await page.waitForTimeout(300)
    await touch('touchEnd', [])
    await page.waitForTimeout(600)
  }
}

test('a finger moves the map, two enlarge it, and a tap finds the marker that is there', async ({
  page,
}) => {
  await page.goto(map.origin)
  await page.waitForFunction(() => typeof phone === 'object')
  await page.evaluate((at) => {
    phone.stores(1, at)
    // 0.05 degrees are 73 pixels at first.
    const [first] = phone.state.markers
    phone.state.markers = [first, { ...first, id: 'east', longitude: first.longitude + 0.05 }]
    phone.state.center = at
  }, hangzhou)
  await page.waitForTimeout(500)
  const tap = async (x: number, y: number) => {
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(400)
    // Returns the hits and empties the list in one go, so each tap is judged by its own markers
    // only.
    return page.evaluate(() => phone.state.tapped.splice(0))
  }
  /** Once the map has come to rest. */
  const finds = (x: number, y: number, marker: unknown) =>
    expect(async () => expect(await tap(x, y)).toEqual([marker])).toPass()
  await finds(195, 410, 1)
  await finds(195 + 73, 410, 'east')
  expect(await tap(195, 600)).toEqual([])

  const move = await fingers(page)
  await move([
    [200, 500],
    [120, 400],
  ])
  // The marker went along with the finger: 80 pixels to the left and 100 up.
  await finds(195 - 80, 410 - 100, 1)
  await page.evaluate((at) => (phone.state.center = { ...at }), hangzhou)
  await page.waitForTimeout(600)
  // The fingers part from 60 to 120 pixels around x 195. That doubles the scale, so the eastern
  // marker moves from 73 to 146 pixels off the centre.
  await move(
    [
      [165, 422],
      [135, 422],
    ],
    [
      [225, 422],
      [255, 422],
    ],
  )
  await finds(195 + 146, 410, 'east')
})

test('places are found by name, and a position has its city', async ({ page }) => {
  await page.goto(map.origin)
  await page.waitForFunction(() => typeof phone === 'object')
  const cities = await page.evaluate(async () => {
    const positions = [
      [30.2741, 120.1551],
      [39.9042, 116.4074],
      [29.563, 106.5516],
      [35.68, 139.69],
    ]
    const at = ([latitude, longitude]: number[]) => phone.cityAt({ latitude, longitude })
    return (await Promise.all(positions.map(at))).map((city) => city?.name)
  })
  expect(cities).toEqual(['杭州市', '北京市', '重庆市', undefined])
  const names = (text: string, city?: string) =>
    page.evaluate(
      async (wanted) => (await phone.findPlaces(...wanted)).map((place: any) => place.address),
      [text, city],
    )
  expect(await names('杭州')).toEqual(['浙江省杭州市'])
  // Hangzhou has a district of this name too; the city code must bring the one in Nanchang to the
  // front.
  expect((await names('西湖区', '360100'))[0]).toBe('江西省南昌市西湖区')
  expect(await names('杭州西湖')).toEqual(['浙江省杭州市西湖区'])
  expect(await names('没有这个地方')).toEqual([])
  expect(await names(' ')).toEqual([])
})

test('a position is told as Chinese maps count it', async ({ page }) => {
  await page.goto(map.origin)
  await page.waitForFunction(() => typeof phone === 'object')
  const measured = { latitude: 23.1291, longitude: 113.2644 }
  const [off, back] = await page.evaluate(async (there) => {
    const told = await phone.currentPosition()
    return [phone.distance(told, there), phone.distance(phone.asMeasured(told), there)]
  }, measured)
  // The told position must be shifted by several hundred, and asMeasured must undo nearly all of
  // it.
  expect(off).toBeGreaterThan(550)
  expect(off).toBeLessThan(700)
  expect(back).toBeLessThan(1)
})
