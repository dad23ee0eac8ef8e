/*
 * Renders the demo's pictures as JPEG buffers, mostly out of emoji drawings. A draw function hands
 * a list of things to compose, which has place turn each into SVG markup and then renders the
 * whole scene with sharp. For that, place gathers the bare drawing, a dyed copy and a shadow from
 * memories that share one timer, restarted by compose. The code and the licence are rendered
 * directly and use no memory.
 */
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import sharp from 'sharp'
import { renderSVG } from 'uqr'
import { colours, type Colour } from './colours'
import { objects, stands, type ProductObject } from './objects'

interface Cutout {
  data: Buffer
  width: number
  height: number
}

interface Placed {
  object: string
  colour?: Colour
  x: number
  /** Its middle, or where its foot stands. */
  y: number | { foot: number }
  /** The longer side. */
  size: number
  turn?: number
}

type Ground = readonly [wall: string, floor: string]

const paleGrounds: readonly Ground[] = [
  ['#f6f1eb', '#e3d7c9'],
  ['#eff2f5', '#d5dde6'],
  ['#f7efee', '#e8d2d0'],
  ['#eff4ef', '#d3e0d2'],
  ['#f4f1f7', '#dcd4e7'],
  ['#f8f3e8', '#e8dabd'],
]
const signGrounds: readonly Ground[] = [
  ['#ffe3d3', '#f7bfa4'],
  ['#d8ebf8', '#a8cbe6'],
  ['#dff2e1', '#aed8b4'],
  ['#ffeec2', '#f3cf83'],
  ['#eadffa', '#c6b1e6'],
  ['#fbdde4', '#efaebd'],
]
/** White products need a deeper ground to stand out from. */
const deepGrounds: readonly Ground[] = [
  ['#cfc4b6', '#b5a693'],
  ['#b9c7d3', '#9dadbc'],
  ['#dbbeb7', '#c49e95'],
  ['#b5c6b2', '#98ac95'],
]

/** Drawings take tens of megabytes, so they are forgotten when nobody has asked for a minute. */
const memories: Map<string, unknown>[] = []
let forgetting: NodeJS.Timeout | undefined
/**
 * Clearing only empties the maps, so a picture under way keeps the promises it already holds. The
 * timer is unref'd and does not keep the process running.
 */
function forgetLater() {
  clearTimeout(forgetting)
  forgetting = setTimeout(() => memories.forEach((memory) => memory.clear()), 60_000).unref()
}

/**
 * Stores the promise, not the result, so calls that come together share one piece of work: shade
 * and dyed both need drawn, yet the object is rendered once. The key must hold everything the
 * result depends on.
 */
function remembered<T>(make: (key: string) => Promise<T>) {
  const known = new Map<string, Promise<T>>()
  memories.push(known)
  return (key = '') => {
    const value = known.get(key) ?? make(key)
    known.set(key, value)
    return value
  }
}

/** The set's file is a hundred megabytes: only the few drawings in use stay in memory. */
async function readDrawings() {
  const file = createRequire(import.meta.url).resolve('@iconify-json/fluent-emoji/icons.json')
  const { icons } = JSON.parse(await readFile(file, 'utf8')) as {
    icons: Record<string, { body: string }>
  }
  // Besides the products, this keeps the faces: girl-light passes, while the word boundary stops
  // mans-shoe from passing as a man.
  const wanted = Object.entries(icons).filter(
    ([name]) => name in objects || /^(girl|boy|(old-)?(wo)?man)\b.*-light$/.test(name),
  )
  return new Map(wanted.map(([name, icon]) => [name, icon.body]))
}
/**
 * Not among the memories, so clearing them does not make the big file be read again.
 */
let drawings: ReturnType<typeof readDrawings> | undefined

/**
 * Trimming the empty border makes width and height those of the object itself, on which its size
 * and the place of its foot rely.
 */
const drawn = remembered(async (name): Promise<Cutout> => {
  const body = (await (drawings ??= readDrawings())).get(name)
  if (!body) throw new Error(`no drawing of "${name}"`)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="640" viewBox="0 0 32 32">${body}</svg>`
  const { data, info } = await sharp(Buffer.from(svg))
    .trim()
    .png({ compressionLevel: 1 })
    .toBuffer({ resolveWithObject: true })
  return { data, width: info.width, height: info.height }
})

/**
 * Shrinks the drawing to one pixel and reads it in Lab, as three floats of four bytes. With a = 0
 * and b = 20 the strength is 20 and the hue 90 degrees, the same measures as in colours.ts.
 */
const averageColour = remembered(async (name) => {
  const { data } = await drawn(name)
  const pixel = await sharp(data).resize(1, 1, { fit: 'fill' }).removeAlpha().png().toBuffer()
  const lab = await sharp(pixel).toColourspace('lab').raw({ depth: 'float' }).toBuffer()
  const [a, b] = [lab.readFloatLE(4), lab.readFloatLE(8)]
  return {
    lightness: lab.readFloatLE(0),
    strength: Math.hypot(a, b),
    hue: (Math.atan2(b, a) * 180) / Math.PI,
  }
})

/**
 * The key is object and colour with a space between, so neither may contain one. Without a colour,
 * as for faces, the drawing stays as it is.
 */
const dyed = remembered(async (key): Promise<string> => {
  const [name = '', colour = ''] = key.split(' ')
  const { data } = await drawn(name)
  if (!colour || colour === '本色') return data.toString('base64')
  const own = await averageColour(name)
  const [lightness, strength, hue] = colours[colour as Colour]
  // Lightness is added, saturation multiplied and hue turned. From lightness 50 to 黑色 at 17 the
  // step is -33 × 0.8 = -26.4. The cap of 1.7 also catches a grey drawing of strength 0, where the
  // division gives Infinity. Adding 720 keeps the angle positive: from hue -40 to 正红 at 30 it is
  // 790 % 360 = 70.
  const picture = await sharp(data)
    .modulate({
      lightness: (lightness - own.lightness) * 0.8,
      saturation: Math.min(strength / own.strength, 1.7),
      hue: Math.round(hue - own.hue + 720) % 360,
    })
    .png({ compressionLevel: 1 })
    .toBuffer()
  return picture.toString('base64')
})

/** A dark blurred outline, a quarter wider than the object so that the blur has room. */
const shade = remembered(async (name) => {
  const { data, width, height } = await drawn(name)
  const size = { width: Math.ceil(width / 8), height: Math.ceil(height / 8) }
  // Ten pixels of margin at an eighth of the size are eighty at full size, on both sides 160,
  // which place adds to width and height. Change both together, or the shadow no longer fits its
  // object.
  const alpha = await sharp(data)
    .resize({ ...size, fit: 'fill' })
    .extend({ top: 10, bottom: 10, left: 10, right: 10, background: '#0000' })
    .extractChannel('alpha')
    .blur(3)
    .toColourspace('b-w')
    .raw()
    .toBuffer({ resolveWithObject: true })
  const { width: w, height: h } = alpha.info
  const outline = await sharp({
    create: { width: w, height: h, channels: 3, background: '#2a2018' },
  })
    .joinChannel(alpha.data, { raw: { width: w, height: h, channels: 1 } })
    .png()
    .toBuffer()
  return outline.toString('base64')
})

const image = (data: string, x: number, y: number, width: number, height: number, more = '') =>
  `<image href="data:image/png;base64,${data}" x="${x - width / 2}" y="${y - height / 2}" width="${width}" height="${height}" preserveAspectRatio="none" ${more}/>`

async function place({ object, colour, x, size, turn = 0, ...at }: Placed) {
  const [own, outline, picture] = await Promise.all([
    drawn(object),
    shade(object),
    dyed(`${object} ${colour ?? ''}`),
  ])
  // The longer side becomes size: a 600 × 300 drawing at size 310 is 310 × 155, and with its foot
  // at 395 its middle lies at 317.5.
  const scale = size / Math.max(own.width, own.height)
  const [width, height] = [own.width * scale, own.height * scale]
  const y = typeof at.y === 'number' ? at.y : at.y.foot - height / 2
  // Standing things get two flat ellipses under the foot. Hung or turned ones get their own
  // outline, moved right and down as on a wall and rotated about the same point as the object.
  const shadow =
    stands(object) && !turn
      ? `<ellipse cx="${x}" cy="${y + height / 2 - 4}" rx="${width * 0.62}" ry="${width * 0.09}" fill="url(#soft)"/>
         <ellipse cx="${x}" cy="${y + height / 2 - 4}" rx="${width * 0.5}" ry="${width * 0.035}" fill="url(#soft)"/>`
      : image(
          outline,
          x + size * 0.02,
          y + size * 0.045,
          width + 160 * scale,
          height + 160 * scale,
          `opacity=".32" transform="rotate(${turn} ${x} ${y})"`,
        )
  return shadow + image(picture, x, y, width, height, `transform="rotate(${turn} ${x} ${y})"`)
}

async function compose(
  [width, height]: readonly [number, number],
  [wall, floor]: Ground,
  things: Placed[],
) {
  forgetLater()
  const placed = await Promise.all(things.map(place))
  // Things are painted in the order given, later ones over earlier ones. The wall's colour reaches
  // down to 66% and the floor's is full at 73%, which is 528 and 584 in a picture 800 high.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <defs>
      <linearGradient id="room" x2="0" y2="1">
        <stop offset=".66" stop-color="${wall}"/><stop offset=".73" stop-color="${floor}"/>
        <stop offset="1" stop-color="${wall}"/>
      </linearGradient>
      <radialGradient id="light" cx=".3" cy=".2" r=".8">
        <stop stop-color="#fff" stop-opacity=".55"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>
      </radialGradient>
      <radialGradient id="soft">
        <stop stop-color="#2a2018" stop-opacity=".5"/><stop offset=".6" stop-color="#2a2018" stop-opacity=".25"/>
        <stop offset="1" stop-color="#2a2018" stop-opacity="0"/>
      </radialGradient>
    </defs>
    <rect width="100%" height="100%" fill="url(#room)"/>
    <rect width="100%" height="100%" fill="url(#light)"/>
    ${placed.join('')}
  </svg>`
  // The embedded pictures make the SVG text very long, so the parser's size limits are lifted.
  return sharp(Buffer.from(svg), { unlimited: true }).removeAlpha().jpeg({ quality: 84 }).toBuffer()
}

/**
 * Wraps round, so seed 8 of six grounds takes index 2. The seed must be a whole number from 0 up;
 * a negative one can give undefined.
 */
const chosen = <T>(from: readonly T[], seed: number) => from[seed % from.length] as T
/**
 * Above 80 are 白色, 米白, 杏色 and 粉色; 浅灰 at 76 still gets a pale ground.
 */
const groundFor = (colour: Colour, seed: number) =>
  chosen(colours[colour][0] > 80 ? deepGrounds : paleGrounds, seed)

export interface ProductPicture {
  object: ProductObject
  colour: Colour
  /** 1 the whole object, 2 close and turned, 3 together with a second colour. */
  view: 1 | 2 | 3
  second?: Colour
  /** Which of the grounds is taken. */
  seed?: number
}

export function drawProduct({ object, colour, view, second = colour, seed = 0 }: ProductPicture) {
  // The view moves the seed on, so the three views of a product stand on different grounds.
  const ground = groundFor(colour, seed + view - 1)
  const y = stands(object) ? 430 : 395
  // In view 2 the size of 860 exceeds the canvas of 800, which crops the object to a close look.
  // In view 3 the second colour comes first in the list, so the main one is painted in front of
  // it.
  const views: Record<typeof view, Placed[]> = {
    1: [{ object, colour, x: 400, y, size: 560 }],
    2: [{ object, colour, x: 430, y: 430, size: 860, turn: -14 }],
    3: [
      { object, colour: second, x: 545, y: y - 40, size: 400 },
      { object, colour, x: 285, y: y + 40, size: 430 },
    ],
  }
  return compose([800, 800], ground, views[view])
}

/** A face that stays whole when it is cut round. */
export const drawPerson = (face: string, seed = 0) =>
  compose([400, 400], chosen(signGrounds, seed), [{ object: face, x: 200, y: 212, size: 292 }])

/**
 * Also survives a round cut: half the diagonal of a 250 square is about 177, within the radius of
 * 200.
 */
export const drawSign = (object: ProductObject, colour: Colour, seed = 0) =>
  compose([400, 400], chosen(signGrounds, seed), [{ object, colour, x: 200, y: 200, size: 250 }])

/** Products of a shop side by side, the first in the middle and the largest. */
export function drawBanner(products: { object: ProductObject; colour: Colour }[], seed = 0) {
  const places = [
    { x: 525, size: 310, y: { foot: 395 } },
    { x: 275, size: 215, y: { foot: 378 } },
    { x: 775, size: 215, y: { foot: 378 } },
    { x: 100, size: 150, y: { foot: 362 } },
    { x: 950, size: 150, y: { foot: 362 } },
  ]
  // Places without a product stay empty, and products after the fifth are left out. The reversed
  // order paints the first product last, over neighbours it may overlap: the middle reaches from
  // 370 to 680, the left one up to 382.5.
  const things = places.flatMap((at, i) => (products[i] ? [{ ...products[i], ...at }] : []))
  return compose([1050, 450], chosen(paleGrounds, seed), things.toReversed())
}

/**
 * Nearest keeps the edges of the squares hard, where smoother scaling would blur them into grey.
 */
export const drawCode = (text: string) =>
  sharp(Buffer.from(renderSVG(text, { border: 3 })))
    .resize(600, 600, { kernel: 'nearest' })
    .jpeg({ quality: 90 })
    .toBuffer()

/** A business licence as it looks from afar; there is nothing on it to read. */
export function drawLicence() {
  const lines = [330, 390, 450, 510, 570].map(
    (y, n) =>
      `<rect x="150" y="${y}" width="90" height="16" rx="8" fill="#b9b2a2"/>
       <rect x="270" y="${y}" width="${[430, 300, 380, 250, 340][n]}" height="16" rx="8" fill="#d8d2c4"/>`,
  )
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="720">
    <rect width="100%" height="100%" fill="#fbf8ef"/>
    <rect x="28" y="28" width="944" height="664" fill="none" stroke="#c8a45c" stroke-width="10"/>
    <rect x="46" y="46" width="908" height="628" fill="none" stroke="#e0c88f" stroke-width="3"/>
    <circle cx="500" cy="130" r="50" fill="#d6412f"/>
    <path d="m500 92 9 27h29l-23 17 9 28-24-17-24 17 9-28-23-17h29z" fill="#ffd76a"/>
    <rect x="340" y="212" width="320" height="34" rx="17" fill="#4e4a40"/>
    ${lines.join('')}
    <circle cx="780" cy="560" r="74" fill="none" stroke="#d6412f" stroke-width="8" opacity=".75"/>
    <path d="m780 522 9 27h29l-23 17 9 28-24-17-24 17 9-28-23-17h29z" fill="#d6412f" opacity=".75"/>
  </svg>`
  return sharp(Buffer.from(svg)).jpeg({ quality: 90 }).toBuffer()
}
