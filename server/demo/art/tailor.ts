/*
 * Draws clothes from a table of measures. `sew` turns a `Cut` into an outline and a function for
 * the height of the cloth, then fills the lining, whatever is seen in the neck, the sleeves and
 * the body in that order, since later layers cover earlier ones. It returns outline, measures and
 * sleeves as `Sewn`, and the collars, bands, seams, pockets and belts below read their places from
 * that, so they come after it. The number that a fill returns ties folds to its layer.
 */
import {
  band,
  both,
  box,
  cut as snip,
  line,
  mirrored,
  moved,
  oval,
  shape,
  spans,
  strewn,
  type Curve,
  type Point,
} from './curves'
import { hex, mix, times } from './dyes'
import { dice, noise } from './noise'
import type { Material, Relief } from './relief'

/** Sews clothes by their measures, in centimetres from the middle of the neck; widths are halves. */

export interface Cut {
  length: number
  chest: number
  hem: number
  /**
   * Left out, the waist lies at 0.62 of the length, half way between chest and hem in width: a
   * length of 100 with 45 and 55 gives 62 and 50.
   */
  waist?: readonly [at: number, half: number]
  hip?: readonly [at: number, half: number]
  neck?: 'round' | 'v' | 'square' | 'boat' | 'straps' | 'bare'
  neckDeep?: number
  neckWide?: number
  shoulder?: number
  sleeve?: Sleeve
  /** How many folds go round the skirt, and how deep they are at its hem. */
  folds?: number
  flare?: number
  /** Cut for a woman's bust. */
  bust?: number
}

interface Sleeve {
  length: number
  cuff: number
  /** Wider than the straight way from armhole to cuff. */
  puff?: number
  /** Degrees from hanging straight down. */
  raise?: number
}

export interface Wearing {
  seed?: number
  /** What is seen in the neck: a hanger, a neck. */
  inside?: () => void
  /** Draws the hand that comes out of a sleeve. */
  hand?: (at: Point, side: number) => void
  /** How far sleeves are spread; the cut's own measure if it isn't said. */
  raise?: number
  /** Lies on a table instead of being filled by somebody. */
  flat?: boolean
}

export const seamless = (material: Material): Material => ({
  ...material,
  grain: undefined,
  dye: undefined,
})
export const thread = (colour: Material['colour']): Material => ({ colour, shine: 0.1, rough: 0.8 })
export const gold: Material = { colour: hex('#d9b36a'), shine: 1, rough: 0.18, metal: true }
export const steel: Material = { colour: hex('#c9ccd0'), shine: 1, rough: 0.15, metal: true }

export function stitches(
  relief: Relief,
  path: Curve,
  colour: Material['colour'],
  long = 0.42,
  wide = 0.07,
) {
  for (const { x, y, turn } of strewn(path, long * 1.5))
    relief.at({ x, y, turn }, () =>
      relief.fill(box(-long / 2, -wide, long, wide * 2, wide), thread(colour), {
        thick: 0.06,
        edge: 0.1,
        cling: 1,
      }),
    )
}

export function sew(relief: Relief, cut: Cut, cloth: Material, wearing: Wearing = {}) {
  const { seed = 0, flat = false } = wearing
  const roll = dice(seed)
  const { length, chest, hem, folds = 0, flare = 0, bust = 0 } = cut
  const { neckDeep = 8, neckWide = 8.5, shoulder = chest * 0.84 } = cut
  const [waistAt, waist] = cut.waist ?? [length * 0.62, (chest + hem) / 2]
  // The pair has the height first, but a path wants x and then y, so it is turned round. An empty
  // text leaves the point out.
  const hip = cut.hip ? `${cut.hip[1]},${cut.hip[0]}` : ''
  const drop = 4.2
  // The height of the armpit. A short piece can't have the full 22, or 19 with straps: a length of
  // 50 gives 18.5.
  const under = Math.min(cut.neck === 'straps' ? 19 : 22, length * 0.37)
  const thin = cut.neck === 'straps' || cut.neck === 'bare'

  const phase = (a: number, t: number) =>
    a * folds + seed * 1.7 + noise(a * 1.3 + seed * 3, t * 1.8) * 1.3 * t
  // Between 0 and 1 across the folds. The hem and the cloth above it both use this, so where a
  // fold comes forward the hem also hangs lower.
  const ripple = (a: number, t: number) => 0.5 + 0.5 * Math.cos(phase(a, t) * 2)
  // The hem goes up and down with the folds.
  const bottom = Array.from({ length: 49 }, (_, i): Point => {
    // The points go from the right side to the left, the same way as the straight hem they replace
    // in the outline. The dip is zero at the sides and greatest in the middle, where a hem of 40
    // gives 2.4, or 0.6 when the piece lies flat.
    const a = Math.PI / 2 - (i / 48) * Math.PI
    const u = Math.sin(a)
    const dip = (1 - u * u) * (flat ? 0.6 : 0.4 + hem * 0.05)
    return [u * hem, length + dip + flare * (ripple(a, 1) - 0.6) * 0.3 * (0.3 + 0.7 * Math.cos(a))]
  })
  // Right halves, from the lowest point in the middle outwards; `both` and `neckband` add the
  // left. The end of each must lead into its armhole below.
  const necks = {
    round: `0,${neckDeep} ${neckWide * 0.66},${neckDeep * 0.74} ${neckWide},0!`,
    v: `0,${neckDeep}! ${neckWide * 0.55},${neckDeep * 0.42} ${neckWide},0!`,
    square: `0,${neckDeep} ${neckWide * 0.84},${neckDeep - 0.4}! ${neckWide},0!`,
    boat: `0,${neckDeep} ${neckWide * 0.7},${neckDeep * 0.6} ${neckWide},0!`,
    straps: `0,${neckDeep} ${chest * 0.42},${neckDeep - 2.2} ${chest * 0.56},${neckDeep - 3.6}!`,
    bare: `0,${neckDeep} ${chest * 0.5},${neckDeep - 1.4} ${chest * 0.95},${neckDeep - 0.4}!`,
  }
  const armhole =
    cut.neck === 'bare'
      ? `${chest * 0.98},${under + 2}`
      : thin
        ? `${chest * 0.78},${under - 3} ${chest},${under}!`
        : `${shoulder},${drop}! ${shoulder - 1.8},${drop + (under - drop) * 0.55} ${chest},${under}!`
  const upper = both(
    `${necks[cut.neck ?? 'round']} ${armhole} ${waist},${waistAt} ${hip} ${hem},${length}! 0,${length}!`,
  )
  // Swaps the straight hem for the wavy one. Points above the hem stay, the one at exactly x = 0
  // becomes the whole of `bottom`, and the hem's corners drop out, since `bottom` brings its own.
  const body: Curve = upper.flatMap((point) =>
    point[1] < length - 0.01 ? [point] : point[0] === 0 ? bottom : [],
  )
  const across = spans(body)
  const top = thin ? neckDeep - 4 : 0
  const depth = flat ? 1.6 : chest * 0.4
  // The height of the cloth: a rounded body, soft unevenness, folds that start from nothing at the
  // waist, and a bust. `opening` uses it again so that the front panel has the same shape as the
  // body under it.
  const relieved = (x: number, y: number) => {
    const u = y < under ? Math.max(-1, Math.min(1, x / chest)) : across(x, y)
    // The 0.995 stops the angle at about 84 degrees. Closer to 90 asin grows so steeply that the
    // folds would crowd at the edge.
    const a = Math.asin(u * 0.995)
    const k = Math.max(0, (y - waistAt) / (length - waistAt))
    const shoulders = Math.min(1, (y - top + 4) / 16)
    // With 0.97 instead of 1 the edge keeps about 0.17 of the depth and doesn't sink to nothing. A
    // chest of 48 gives a depth of 19.2, unless the piece lies flat.
    const round = Math.sqrt((1 - u * u * 0.97) * Math.max(0, shoulders * (2 - shoulders))) * depth
    const soft = noise(x / 8 + seed, y / 26) + noise(x / 3.4, y / 17 + seed) * 0.4
    const front = flare * k ** 0.75 * ripple(a, k) * (0.75 + 0.25 * noise(a * 2, y / 20))
    const breast = bust
      ? bust * Math.exp(-((Math.abs(x) - chest * 0.42) ** 2 / 34 + (y - under - 2.5) ** 2 / 42))
      : 0
    return round + soft * (0.45 + 0.55 * k) + (flare ? front : 0) + breast
  }

  const lining = { ...seamless(cloth), colour: times(cloth.colour, 0.5), shine: 0 }
  if (!thin) {
    relief.fill(
      shape(
        `${-neckWide},0! 0,1.6 ${neckWide},0! ${neckWide * 0.9},${neckDeep + 4}! ${-neckWide * 0.9},${neckDeep + 4}!`,
      ),
      lining,
    )
    if (!wearing.inside)
      relief.fill(
        box(-1.7, 2.4, 3.4, 1.9, 0.1),
        { colour: hex('#f4f1ea') },
        { thick: 0.1, edge: 0.2 },
      )
  }
  // Under the raised parts of a flared hem one sees the back of the skirt from inside, and this
  // dark strip is what shows there.
  if (flare) {
    const rear = both(
      `0,${length - 8}! ${hem * 0.94},${length - 8}! ${hem * 0.95},${length - 0.6}! 0,${length + hem * 0.02 - flare * 0.06}`,
    )
    relief.fill(rear, lining)
  }
  // After the lining and before the sleeves and the body, so that the front covers whatever
  // reaches below the neck.
  wearing.inside?.()
  const sleeves = cut.sleeve ? [1, -1].map((side) => sleeve(side, cut.sleeve!)) : []

  function sleeve(side: number, { length: long, cuff, puff = 0, raise = 24 }: Sleeve) {
    const angle = (((wearing.raise ?? raise) + roll(-2, 2)) * Math.PI) / 180
    const [dx, dy] = [Math.sin(angle), Math.cos(angle)]
    // The sleeve starts a little inside the shoulder and the armpit, so the body, which is filled
    // later, covers the seam.
    const [sx, sy, ux, uy] = [shoulder - 1, drop, chest - 1.4, under]
    const [mx, my] = [(sx + ux) / 2, (sy + uy) / 2]
    const root = Math.hypot(sx - ux, sy - uy) / 2
    const half = (along: number) => root + (cuff - root) * along
    // A place on the sleeve: `along` goes from 0 at the armhole to 1 at the cuff, `aside` is in
    // centimetres across, positive towards the outer edge. Sleeves are worked out for the right
    // side and mirrored at the end.
    const at = (aside: number, along: number): Point => [
      mx + dx * long * along + dy * aside,
      my + dy * long * along - dx * aside,
    ]
    const text = (point: Point) => point.join(',')
    const wide = at(half(0.3) + 0.4 + puff, 0.34)
    // The sleeve leaves the shoulder in its direction before it falls.
    const cap = `${sx + (wide[0] - sx) * 0.58},${sy + (wide[1] - sy) * (puff > 2 ? 0.12 : 0.3)}`
    const outline = shape(
      `${sx - 7},${sy - 1.4}! ${sx + 0.6},${sy - 0.2} ${cap} ${text(wide)} ${puff ? text(at(half(0.7) + puff, 0.72)) : ''}
       ${text(at(cuff, 1))}! ${text(at(-cuff, 1))}! ${text(at(-half(0.6) - puff * 0.4, 0.6))} ${ux},${uy}! ${ux - 8},${uy - 4}!`,
    )
    const end = at(0, 1)
    // The hand comes before the sleeve, which then covers its wrist.
    wearing.hand?.([end[0] * side, end[1]], side)
    const thickness = flat ? 1.2 : cuff * 0.55 + 1 + puff * 0.7
    const number = relief.fill(side > 0 ? outline : mirrored(outline), cloth, {
      thick: 0.5,
      edge: 1.2,
      relief(x, y) {
        // The way back from `at`: a point of either sleeve is brought to the right side, then
        // split into centimetres along the sleeve and a place across it, roughly -1 to 1 from edge
        // to edge.
        const px = x * side - mx
        const py = y - my
        const along = px * dx + py * dy
        const aside = (px * dy - py * dx) / (half(Math.max(0, along / long)) + 0.6 + puff)
        const gathers = puff ? puff * 0.24 * noise(aside * 5 + seed, along / 9) : 0
        return (
          Math.sqrt(Math.max(0.03, 1 - aside * aside)) * thickness +
          noise(along / 6 + seed, aside * 1.3 + side) * 0.6 +
          noise(aside * 3, along / 13 + seed) * 0.35 +
          gathers
        )
      },
    })
    const crease = (from: Point, to: Point, wide = 3, high = 1.2) => {
      const path: Curve = [from, [(from[0] + to[0]) / 2, from[1] * 0.42 + to[1] * 0.58], to]
      relief.fold(side > 0 ? path : mirrored(path), wide, high, { on: number })
    }
    crease(at(-cuff, 0.12), at(cuff * 0.6, 0.36), 3.4, 1.3)
    if (long > 30) {
      crease(at(-cuff, 0.44 + roll(-0.03, 0.03)), at(cuff * 0.4, 0.5))
      crease(at(-cuff, 0.5), at(cuff * 0.6, 0.66))
      crease(at(cuff, 0.8), at(-cuff * 0.6, 0.88), 2.4, 0.8)
    }
    return {
      side,
      number,
      // The same as the inner `at` but already mirrored, so the trims needn't know the side.
      at: (aside: number, along: number): Point => {
        const [x, y] = at(aside, along)
        return [x * side, y]
      },
    }
  }

  const number = relief.fill(body, cloth, { thick: 0.5, edge: 1.2, relief: relieved, lift: 0.6 })
  for (const side of [1, -1]) {
    const crease = (text: string, wide: number, high: number) =>
      relief.fold(
        moved(line(text), (x, y) => [x * side + roll(-0.8, 0.8), y + roll(-0.5, 0.5)]),
        wide,
        high,
        { on: number },
      )
    if (!thin)
      crease(
        `${chest * 0.95},${under - 3} ${chest * 0.6},${under - 1} ${chest * 0.2},${under + 5}`,
        4,
        1,
      )
    crease(
      `${chest * 0.98},${under} ${chest * 0.6},${under + 7} ${chest * 0.3},${under + Math.min(24, length * 0.3)}`,
      4.5,
      1.3,
    )
    crease(
      `${waist * 0.98},${waistAt} ${waist * 0.6},${waistAt + 6} ${waist * 0.3},${waistAt + 20}`,
      4,
      1.1,
    )
  }

  // Half the width of the body at a height, taken from the edge that crosses it farthest to the
  // right. Level edges are passed over, as they would divide by zero, and a height outside the
  // body gives 0. An edge from 40 at height 60 to 50 at height 100 gives 45 at 80.
  const half = (y: number) => {
    let most = 0
    for (let i = 0; i < body.length; i++) {
      const [x0, y0] = body[i]!
      const [x1, y1] = body[(i + 1) % body.length]!
      if (y0 !== y1 && (y - y0) * (y - y1) <= 0)
        most = Math.max(most, x0 + ((x1 - x0) * (y - y0)) / (y1 - y0))
    }
    return most
  }
  return {
    relief,
    cut,
    cloth,
    filled: Boolean(wearing.inside),
    body,
    sleeves,
    number,
    half,
    under,
    drop,
    neckDeep,
    neckWide,
    shoulder,
    waistAt,
    waist,
    relieved,
    necks: necks[cut.neck ?? 'round'],
  }
}

export type Sewn = ReturnType<typeof sew>

/** A strip that follows the body's folds. */
export function strip(
  { relief }: Sewn,
  path: Curve,
  half: number | ((t: number) => number),
  material: Material,
  thick = 0.25,
) {
  return relief.fill(band(path, half), material, { thick, edge: thick * 2.4, cling: 0.85 })
}

/** The knitted or bound edge of the neck. */
export function neckband(sewn: Sewn, material: Material, wide = 1.1) {
  // The mirrored half is turned round so that it ends in the middle, where the right half begins,
  // and the band runs from shoulder to shoulder in one go.
  const right = line(sewn.necks)
  const whole: Curve = [...mirrored(right).toReversed(), ...right]
  strip(
    sewn,
    moved(whole, (x, y) => [x * 1.02, y + wide * 0.4]),
    wide,
    material,
    0.3,
  )
  // The back of the neck shows while nothing fills it; necks with straps and bare ones have none.
  if (sewn.cut.neck !== 'straps' && sewn.cut.neck !== 'bare' && !sewn.filled)
    strip(
      sewn,
      line(`${-sewn.neckWide},0 0,1.6 ${sewn.neckWide},0`),
      wide * 0.7,
      { ...material, colour: times(material.colour, 0.8) },
      0.2,
    )
}

export function hemline(sewn: Sewn, up = 2.4, colour = times(sewn.cloth.colour, 0.7)) {
  const edge = sewn.body
    .filter(([, y]) => y > sewn.cut.length - 4)
    .map(([x, y]): Point => [x * 0.985, y - up])
  // The outline runs round the body, but a seam has to go from side to side. The filter has made a
  // new array, so sorting leaves `sewn.body` as it is.
  edge.sort((a, b) => a[0] - b[0])
  sewn.relief.fold(edge, 0.25, -0.12, { on: sewn.number, pulled: false })
  stitches(sewn.relief, edge, colour)
  for (const { at } of sewn.sleeves) {
    // `up` is in centimetres but `at` wants a share of the sleeve: 2.4 on a length of 60 becomes
    // 0.96.
    const { cuff, length } = sewn.cut.sleeve!
    stitches(
      sewn.relief,
      [at(cuff * 0.96, 1 - up / length), at(-cuff * 0.96, 1 - up / length)],
      colour,
    )
  }
}

export function cuffs(sewn: Sewn, material: Material, wide = 3) {
  for (const { at } of sewn.sleeves) {
    const { cuff, length } = sewn.cut.sleeve!
    const top = 1 - wide / length
    const path: Curve = [
      at(cuff + 0.3, (1 + top) / 2),
      at(0, (1 + top) / 2 + 0.4 / length),
      at(-cuff - 0.3, (1 + top) / 2),
    ]
    sewn.relief.fill(band(path, wide / 2), material, { thick: 0.4, edge: 1, cling: 0.8 })
  }
}

export function button(relief: Relief, x: number, y: number, size: number, material: Material) {
  relief.at({ x, y }, () => {
    relief.fill(oval(0, 0, size), material, { thick: size * 0.32, edge: size * 0.5, cling: 0.5 })
    if (material.metal) return
    relief.fill(
      oval(0, 0, size * 0.66),
      { ...material, colour: times(material.colour, 0.86) },
      { cling: 1, lift: -0.02 },
    )
    for (const [dx, dy] of [
      [-1, -1],
      [1, -1],
      [-1, 1],
      [1, 1],
    ] as const)
      relief.fill(
        oval(dx * size * 0.2, dy * size * 0.2, size * 0.1),
        { colour: times(material.colour, 0.2) },
        { cling: 1 },
      )
  })
}

/** Opens the front: the wearer's left side lies over the right one, with buttons along the edge. */
export function opening(
  sewn: Sewn,
  {
    from = sewn.neckDeep,
    buttons = 6,
    at = 0,
    button: stuff = { colour: times(sewn.cloth.colour, 0.5), shine: 0.3, rough: 0.3 } as Material,
    size = 0.6,
    to = sewn.cut.length - 8,
  } = {},
) {
  const { relief, body, cloth, relieved } = sewn
  // The edge lies 1.6 beyond the middle, so buttons at 0 sit on the overlap, and the stitches at
  // 1.4 mark the other side of a strip 3 wide.
  const panel = snip(body, (x) => x + 1.6)
  relief.fill(panel, cloth, { thick: 0.3, edge: 0.8, relief: relieved })
  stitches(
    relief,
    [
      [1.4, from + 1],
      [1.4, sewn.cut.length - 1],
    ],
    times(cloth.colour, 0.7),
    0.35,
    0.05,
  )
  // The first button sits 2.2 under `from` and the last at `to`: six between 8 and 62 are 10.36
  // apart. Math.max spares a single button the division by zero.
  for (let i = 0; i < buttons; i++)
    button(relief, at, from + 2.2 + ((to - from - 2.2) * i) / Math.max(1, buttons - 1), size, stuff)
}

export function shirtCollar(sewn: Sewn, material = sewn.cloth, long = 7) {
  const { relief, neckWide: w, neckDeep: d } = sewn
  if (!sewn.filled)
    relief.fill(
      shape(`${-w},-0.6! 0,0.8 ${w},-0.6! ${w * 0.9},2.6! 0,4 ${-w * 0.9},2.6!`),
      { ...material, colour: times(material.colour, 0.78) },
      { thick: 0.3, edge: 0.8, cling: 0.5 },
    )
  for (const side of [1, -1]) {
    const leaf = shape(
      `0.3,${d + 0.4}! ${w * 0.62},${d * 0.42} ${w * 0.98},-1.4! ${w * 1.22},1.2 ${w * 1.16},${d * 0.72} ${w * 0.86},${d + long * 0.72}!`,
    )
    const curve = side > 0 ? leaf : mirrored(leaf)
    relief.fill(curve, material, {
      thick: 0.55,
      edge: 1.1,
      lift: 0.3,
      cling: 0.6,
      relief: (x, y) => noise(x / 5, y / 6) * 0.2 - Math.abs(x) * 0.12,
    })
    const edge = line(
      `${w * 1.1},2 ${w * 1.08},${d * 0.7} ${w * 0.82},${d + long * 0.6}! 1.2,${d + 0.9}`,
    )
    stitches(relief, side > 0 ? edge : mirrored(edge), times(material.colour, 0.72), 0.34, 0.045)
  }
}

/** Lapels of a coat, folded open down to the first button. */
export function lapels(
  sewn: Sewn,
  down: number,
  { wide = 9, notch = true, material = sewn.cloth } = {},
) {
  const { relief, neckWide: w } = sewn
  // The left of the picture goes first: the right lapel starts at -1, across the middle, and lies
  // over it, as in `opening`.
  for (const side of [-1, 1]) {
    const put = (curve: Curve, lift = 0.5) =>
      relief.fill(side > 0 ? curve : mirrored(curve), material, {
        thick: 0.6,
        edge: 1.2,
        lift,
        cling: 0.6,
        relief: (x, y) => noise(x / 7, y / 9) * 0.25 - Math.abs(x) * 0.1,
      })
    const high = notch ? 11 : 8
    put(
      shape(
        `${side > 0 ? -1 : 0.4},${down}! ${w * 0.5},${down * 0.5} ${w * 0.98},1! ${w + wide * 0.66},${high - 1.4}! ${w * 0.5 + wide * 0.95},${high + 1.5}! ${w * 0.55 + wide * 0.42},${down * 0.62}`,
      ),
    )
    put(
      shape(
        `${w * 0.78},6.4! ${w * 0.98},-1.2! ${w + 3.4},1.2 ${w + wide * 0.52},${high - 2.5}! ${w + wide * 0.1},${high - 0.6}!`,
      ),
      0.9,
    )
  }
  if (!sewn.filled)
    relief.fill(
      shape(`${-w},-1! 0,-0.6 ${w},-1! ${w * 0.96},2.4! 0,4 ${-w * 0.96},2.4!`),
      material,
      { thick: 0.4, edge: 0.9, cling: 0.5 },
    )
}

export function pocket(
  sewn: Sewn,
  x: number,
  y: number,
  wide: number,
  high: number,
  { flap = 0, turn = 0, material = sewn.cloth } = {},
) {
  const { relief } = sewn
  // The origin is the middle of the pocket's upper edge. A height of 0 draws the flap alone, a
  // flap of 0 the bag alone.
  relief.at({ x, y, turn }, () => {
    const form = { thick: 0.3, edge: 0.6, cling: 0.85, lift: 0.1 }
    if (high) {
      relief.fill(
        shape(
          `${-wide / 2},0! ${wide / 2},0! ${wide / 2},${high - 1}! 0,${high} ${-wide / 2},${high - 1}!`,
        ),
        material,
        form,
      )
      stitches(
        relief,
        line(
          `${-wide / 2 + 0.5},0.3! ${-wide / 2 + 0.5},${high - 1.5}! 0,${high - 0.6} ${wide / 2 - 0.5},${high - 1.5}! ${wide / 2 - 0.5},0.3!`,
        ),
        times(material.colour, 0.7),
        0.36,
        0.05,
      )
    }
    if (flap)
      relief.fill(box(-wide / 2 - 0.2, -0.6, wide + 0.4, flap, 0.5), material, {
        ...form,
        thick: 0.4,
        lift: 0.4,
      })
  })
}

export function belt(
  sewn: Sewn,
  y: number,
  material: Material,
  { wide = 2, buckle, bow }: { wide?: number; buckle?: Material; bow?: boolean } = {},
) {
  const { relief } = sewn
  // The extra quarter makes the belt reach just past the cloth on both sides.
  const half = sewn.half(y) + 0.25
  relief.fill(
    band(
      [
        [-half, y - 0.4],
        [-half * 0.5, y + 0.5],
        [0, y + 0.8],
        [half * 0.5, y + 0.5],
        [half, y - 0.4],
      ],
      wide,
    ),
    material,
    {
      thick: 0.5,
      edge: 0.8,
      lift: 0.5,
      cling: 0.35,
      // An arch, 3 high in the middle. At the ends about 0.42 is left, and past them the floor of
      // 0.02 keeps the root from a negative number.
      relief: (x) => Math.sqrt(Math.max(0.02, 1 - (x / half) ** 2 * 0.98)) * 3,
    },
  )
  if (bow) {
    for (const [text, lift] of [
      ['-0.5,0! -2.6,11 -1.8,21! 1.6,20.4! 1.2,10 1.4,0!', 0.2],
      ['0.6,0! 4.4,10 5.2,17! 8.2,15.6! 5,7 2.4,0!', 0.3],
    ] as const)
      relief.at({ x: 0, y: y + 0.8 }, () =>
        relief.fill(shape(text), material, {
          thick: 0.5,
          edge: 1,
          lift,
          relief: (x, v) => noise(x / 2, v / 7) * 0.5,
        }),
      )
    relief.fill(oval(0.4, y + 0.8, 2, wide * 1.15), material, { thick: 0.9, edge: 1.6, lift: 0.6 })
  }
  if (buckle) {
    relief.fill(box(-2.6, y + 0.8 - wide * 1.25, 5.2, wide * 2.5, 0.7), buckle, {
      thick: 0.5,
      edge: 0.6,
      lift: 0.4,
    })
    // The belt's own material fills the frame again before the prong goes over it.
    relief.fill(box(-1.7, y + 0.8 - wide * 0.82, 3.4, wide * 1.64, 0.3), material, { cling: 0.2 })
    relief.fill(box(-1.9, y + 0.6, 4, 0.4, 0.2), buckle, { thick: 0.3, edge: 0.3, lift: 0.3 })
  }
}

export { mix }
