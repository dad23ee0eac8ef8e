/*
 * Draws watermarks and posters with the real code and judges them by their pixels. Most tests put
 * white marks on a plain blue picture and let inkIn measure where blue has given way, in
 * hundredths of each side, so the limits don't depend on the picture's size. The marked picture is
 * also fetched from a running test server, which draws it on request. The font configuration has
 * to be emptied before anything is drawn.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import type { Watermark } from '@contract/rules/watermark'
import { testServer } from '../../tests/server'

// This machine may have Chinese fonts; a fresh server has none.
process.env.FONTCONFIG_FILE = join(mkdtempSync(join(tmpdir(), 'fonts-')), 'fonts.conf')
writeFileSync(process.env.FONTCONFIG_FILE, '<?xml version="1.0"?><fontconfig/>')

const { origin } = await testServer()
/**
 * These modules are loaded here and not above, because static imports would run before the font
 * configuration is set. The marked module also fixes its folder from the settings as it loads.
 */
const { drawWatermarks } = await import('./watermark')
const { markedPicture } = await import('./marked')
const { drawPoster } = await import('./poster')
const { writeWhole } = await import('./store')
const { settings } = await import('../settings')

const photo = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#0000ff' } })
const blue = await photo(750, 1000).png().toBuffer()

/** The box around all that isn't blue any more, in hundredths of the picture. */
async function inkIn(picture: Buffer) {
  // Blue has no green and white has it in full, so this one channel tells ink from ground, with
  // one byte for each pixel.
  const { data, info } = await sharp(picture)
    .extractChannel('green')
    .raw()
    .toBuffer({ resolveWithObject: true })
  // The edges start the wrong way round, so the first inked pixel sets all four. Without ink,
  // right stays 0.
  const box = { left: 100, top: 100, right: 0, bottom: 0 }
  data.forEach((green, i) => {
    if (green < 100) return
    // In a picture 750 wide and 1000 high, pixel 1500 is the first of the third row: x is 0 and y
    // is 0.2.
    const x = ((i % info.width) / info.width) * 100
    const y = (Math.floor(i / info.width) / info.height) * 100
    box.left = Math.min(box.left, x)
    box.right = Math.max(box.right, x)
    box.top = Math.min(box.top, y)
    box.bottom = Math.max(box.bottom, y)
  })
  return box
}
const text = (content: string, more: Partial<Watermark> = {}): Watermark => ({
  type: '1',
  content,
  sorting: 1,
  color: 'FFFFFF',
  size: 50,
  shadow: 0,
  transparency: 100,
  ...more,
})

test('a server without any font draws characters, not boxes', async () => {
  const ink = await inkIn(await drawWatermarks(blue, [text('一', { size: 100 })]))
  // The character is one line across.
  expect(ink.right - ink.left).toBeGreaterThan(10)
  // This character is a flat stroke, while the box for a missing one would be about as high as
  // wide.
  expect(ink.bottom - ink.top).toBeLessThan(3)
})

test.each([
  [1, 'left', 'top'],
  [2, 'right', 'top'],
  [3, 'middle', 'middle'],
  [4, 'left', 'bottom'],
  [5, 'right', 'bottom'],
])('place %i is %s, %s', async (sorting, across, down) => {
  const ink = await inkIn(await drawWatermarks(blue, [text('正品...', { sorting })]))
  const where = (from: number, to: number) => {
    // The near edge is asked first, so ink from 5 to 95 would count as left or top.
    if (from < 10) return 0
    return to > 90 ? 2 : 1
  }
  expect(where(ink.left, ink.right)).toBe(['left', 'middle', 'right'].indexOf(across))
  expect(where(ink.top, ink.bottom)).toBe(['top', 'middle', 'bottom'].indexOf(down))
})

test('a text too long for its place is made smaller, and leaves room for its neighbour', async () => {
  const long = text('永'.repeat(20) + '...', { size: 100 })
  const alone = await inkIn(await drawWatermarks(blue, [long]))
  expect(alone.right).toBeGreaterThan(90)
  expect(alone.right).toBeLessThan(98)
  // Full transparency leaves no ink but still takes the right corner, so the box measured is that
  // of the long text alone.
  const hidden = text('永', { sorting: 2, transparency: 0 })
  expect((await inkIn(await drawWatermarks(blue, [long, hidden]))).right).toBeLessThan(50)
  // Lower than the letters are high.
  const stripe = await photo(750, 60).png().toBuffer()
  expect((await inkIn(await drawWatermarks(stripe, [long]))).bottom).toBeLessThan(70)
})

test('a turned text stands in its place as a whole', async () => {
  const lying = await inkIn(await drawWatermarks(blue, [text('永远正品', { sorting: 5 })]))
  const upright = { sorting: 5, rotate: 90 }
  const ink = await inkIn(await drawWatermarks(blue, [text('永远正品', upright)]))
  // Hundredths of the width become hundredths of the height: 20 across is 150 pixels, or 15 down.
  // The precision of -1 allows a difference below 5.
  expect(ink.bottom - ink.top).toBeCloseTo(((lying.right - lying.left) * 750) / 1000, -1)
  expect(ink.right - ink.left).toBeLessThan(8)
  expect([ink.right, ink.bottom].every((edge) => edge > 90 && edge < 98)).toBe(true)
})

test('what people write is drawn as text, without the emoji', async () => {
  const plain = await drawWatermarks(blue, [text('A&B <b>店</b>')])
  const happy = await drawWatermarks(blue, [text('A&B 💕<b>店</b>👨‍👩‍👧')])
  // Equal bytes prove that the emoji leave no gap, nor do the invisible joiners inside the family.
  expect(happy.equals(plain)).toBe(true)
  expect((await inkIn(plain)).right).toBeGreaterThan(30)
  // An emoji alone, a blank and an unknown place must each draw nothing, and not fail.
  const nothing = await drawWatermarks(blue, [text('💕'), text(' '), text('永', { sorting: 9 })])
  expect((await inkIn(nothing)).right).toBe(0)
})

test('a marked picture is drawn when it is looked at, upright, and the original stays', async () => {
  // A phone held upright keeps the picture lying, with a note how to turn it.
  const lying = await photo(400, 300).jpeg().withMetadata({ orientation: 6 }).toBuffer()
  const original = '/media/2027-01/lying.jpg'
  await writeWhole(join(settings.mediaFolder, '2027-01/lying.jpg'), lying)

  const marks = [text('永'), { type: 3, content: 'qrcode/wx/1.png', sorting: 5 }]
  const marked = await markedPicture(original, marks, 'https://shop.example/')
  // The name is a hash of the recipe, so the same picture and marks give the same address again.
  expect(await markedPicture(original, marks, 'https://shop.example/')).toBe(marked)
  const get = async (address: string) =>
    Buffer.from(await (await fetch(origin + address)).arrayBuffer())
  const small = await get(`${marked}?x-oss-process=image/resize,p_50`)
  const { width, height } = await sharp(small).metadata()
  // Orientation 6 turns 400 by 300 into 300 by 400, of which half is 150 by 200.
  expect([width, height]).toEqual([150, 200])
  const ink = await inkIn(await get(marked))
  // The text takes the default place at the top left and the code the bottom right, so together
  // they reach near all four edges.
  expect([ink.left < 10, ink.right > 90, ink.top < 10, ink.bottom > 90]).not.toContain(false)
  expect((await get(original)).equals(lying)).toBe(true)
})

test('a poster shows pictures of this server only, and any text as it was typed', async () => {
  await writeWhole(
    join(settings.mediaFolder, '2027-01/blue.png'),
    await photo(9, 9).png().toBuffer(),
  )
  const at = { x: 0, width: 100, height: 100 }
  const poster = await drawPoster({
    width: 100,
    height: 300,
    pieces: [
      { picture: '/media/2027-01/blue.png', y: 0, ...at },
      { picture: `${origin}/media/2027-01/blue.png`, y: 100, ...at },
      { text: '</text><svg>&"', x: 0, y: 200, size: 20, color: '#0000ff' },
    ],
  })
  const colour = async (top: number) => {
    const spot = sharp(poster).extract({ left: 0, top, width: 60, height: 20 }).resize(1, 1)
    // Each channel falls into steps from 0 to 5, which hides the small errors of JPEG.
    return [...(await spot.raw().toBuffer())].map((value) => Math.round(value / 51))
  }
  expect(await colour(40)).toEqual([0, 0, 5])
  // An address with an origin isn't looked up, so its box stays grey: 245 / 51 is 4.8, rounded to
  // 5.
  expect(await colour(140)).toEqual([5, 5, 5])
  // Blue letters darken the average of this patch; white alone would mean that the markup had
  // swallowed the text.
  expect(await colour(210)).not.toEqual([5, 5, 5])
})
