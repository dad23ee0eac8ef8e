/*
 * Turns a table of measures into a garment drawn on a relief. The measures become a half outline
 * as text, which is mirrored and given a wavy hem, and a height function that rounds the cloth
 * over a body or flattens it for a table. Pieces are laid from back to front: lining, rear hem,
 * whatever is worn inside, sleeves, body, and creases last. The result hands the outline, the
 * piece numbers and the settled measures to later steps, so that they can add details in the right
 * place.
 */
import {
  both,
  box,
  line,
  mirrored,
  moved,
  shape,
  spans,
  type Curve,
  type Point,
} from '../camera/curves'
import { hex, times } from '../camera/dyes'
import { dice, noise } from '../camera/noise'
import type { Material, Relief } from '../camera/relief'

/** Sews clothes by their measures, in centimetres from the middle of the neck; widths are halves. */

export interface Cut {
  length: number
  chest: number
  hem: number
  /**
   * Without a waist, it sits at 62% of the length and is as wide as the mean of chest and hem:
   * length 60, chest 26 and hem 24 give 37.2 and 25.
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

/**
 * Drops grain and dye, so that the inside of a cloth shows neither its weave nor its print.
 */
const seamless = (material: Material): Material => ({
  ...material,
  grain: undefined,
  dye: undefined,
})

export function sew(relief: Relief, cut: Cut, cloth: Material, wearing: Wearing = {}) {
  const { seed = 0, flat = false } = wearing
  const roll = dice(seed)
  const { length, chest, hem, folds = 0, flare = 0, bust = 0 } = cut
  const { neckDeep = 8, neckWide = 8.5, shoulder = chest * 0.84 } = cut
  const [waistAt, waist] = cut.waist ?? [length * 0.62, (chest + hem) / 2]
  const hip = cut.hip ? `${cut.hip[1]},${cut.hip[0]}` : ''
  const drop = 4.2
  // The armhole ends at 22, or 19 with straps, but a short cut gets 37% of its length: 50 gives
  // 18.5.
  const under = Math.min(cut.neck === 'straps' ? 19 : 22, length * 0.37)
  const thin = cut.neck === 'straps' || cut.neck === 'bare'

  // The wander is multiplied by t, so folds start evenly at the waist and drift further apart
  // towards the hem. The hem line and the cloth's height both use this phase, which keeps dips and
  // folds together.
  const phase = (a: number, t: number) =>
    a * folds + seed * 1.7 + noise(a * 1.3 + seed * 3, t * 1.8) * 1.3 * t
  const ripple = (a: number, t: number) => 0.5 + 0.5 * Math.cos(phase(a, t) * 2)
  // The hem goes up and down with the folds.
  const bottom = Array.from({ length: 49 }, (_, i): Point => {
    // Goes from the right side to the left, the direction in which the mirrored outline passes the
    // hem.
    const a = Math.PI / 2 - (i / 48) * Math.PI
    const u = Math.sin(a)
    const dip = (1 - u * u) * (flat ? 0.6 : 0.4 + hem * 0.05)
    return [u * hem, length + dip + flare * (ripple(a, 1) - 0.6) * 0.3 * (0.3 + 0.7 * Math.cos(a))]
  })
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
  // Cuts off the straight bottom edge and puts the 49 hem points in place of its middle point.
  // That point has to lie at exactly x 0, or the hem would be lost.
  const body: Curve = upper.flatMap((point) =>
    point[1] < length - 0.01 ? [point] : point[0] === 0 ? bottom : [],
  )
  const across = spans(body)
  const top = thin ? neckDeep - 4 : 0
  const depth = flat ? 1.6 : chest * 0.4
  const relieved = (x: number, y: number) => {
    // Above the armhole the position is measured against the chest, since the outline there is cut
    // away by neck and shoulders and would bend the rounding.
    const u = y < under ? Math.max(-1, Math.min(1, x / chest)) : across(x, y)
    const a = Math.asin(u * 0.995)
    const k = Math.max(0, (y - waistAt) / (length - waistAt))
    const shoulders = Math.min(1, (y - top + 4) / 16)
    // The rounding grows from 0 at 4 above the top to its full depth 12 below it. Math.max keeps
    // the root from a negative number higher up.
    const round = Math.sqrt((1 - u * u * 0.97) * Math.max(0, shoulders * (2 - shoulders))) * depth
    const soft = noise(x / 8 + seed, y / 26) + noise(x / 3.4, y / 17 + seed) * 0.4
    const front = flare * k ** 0.75 * ripple(a, k) * (0.75 + 0.25 * noise(a * 2, y / 20))
    // Two soft mounds centred at 0.42 of the chest to either side, 2.5 below the armhole.
    const breast = bust
      ? bust * Math.exp(-((Math.abs(x) - chest * 0.42) ** 2 / 34 + (y - under - 2.5) ** 2 / 42))
      : 0
    return round + soft * (0.45 + 0.55 * k) + (flare ? front : 0) + breast
  }

  const lining = { ...seamless(cloth), colour: times(cloth.colour, 0.5), shine: 0 }
  if (!thin) {
    relief.lay(
      shape(
        `${-neckWide},0! 0,1.6 ${neckWide},0! ${neckWide * 0.9},${neckDeep + 4}! ${-neckWide * 0.9},${neckDeep + 4}!`,
      ),
      lining,
    )
    if (!wearing.inside)
      relief.lay(
        box(-1.7, 2.4, 3.4, 1.9, 0.1),
        { colour: hex('#f4f1ea') },
        { thick: 0.1, edge: 0.2 },
      )
  }
  // The back of a flared skirt shows as a dark strip under the front hem, so it has to be laid
  // before the body.
  if (flare) {
    const rear = both(
      `0,${length - 8}! ${hem * 0.94},${length - 8}! ${hem * 0.95},${length - 0.6}! 0,${length + hem * 0.02 - flare * 0.06}`,
    )
    relief.lay(rear, lining)
  }
  // Must run after the lining and before sleeves and body, so that it stands between back and
  // front.
  wearing.inside?.()
  const sleeves = cut.sleeve ? [1, -1].map((side) => sleeve(side, cut.sleeve!)) : []

  // Works out the right sleeve in every case; side -1 mirrors the finished curves. It leans on the
  // measures and on roll above, and is called before the body is laid.
  function sleeve(side: number, { length: long, cuff, puff = 0, raise = 24 }: Sleeve) {
    const angle = (((wearing.raise ?? raise) + roll(-2, 2)) * Math.PI) / 180
    // At 0 degrees this points straight down, at 90 straight out to the side.
    const [dx, dy] = [Math.sin(angle), Math.cos(angle)]
    const [sx, sy, ux, uy] = [shoulder - 1, drop, chest - 1.4, under]
    const [mx, my] = [(sx + ux) / 2, (sy + uy) / 2]
    const root = Math.hypot(sx - ux, sy - uy) / 2
    const half = (along: number) => root + (cuff - root) * along
    // Maps sleeve measures to the page: along runs from 0 at the armhole to 1 at the cuff, and
    // aside is in centimetres, positive on the outer side.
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
    // The hand is drawn before the sleeve, so that the cuff covers its wrist.
    wearing.hand?.([end[0] * side, end[1]], side)
    const thickness = flat ? 1.2 : cuff * 0.55 + 1 + puff * 0.7
    const number = relief.lay(side > 0 ? outline : mirrored(outline), cloth, {
      thick: 0.5,
      edge: 1.2,
      relief(x, y) {
        // Multiplying by side turns a point on the left sleeve back into the right one's measures,
        // where the direction was worked out.
        const px = x * side - mx
        const py = y - my
        const along = px * dx + py * dy
        const aside = (px * dy - py * dx) / (half(Math.max(0, along / long)) + 0.6 + puff)
        const gathers = puff ? puff * 0.24 * noise(aside * 5 + seed, along / 9) : 0
        // The floor of 0.03 stops the root from failing where a point lies beyond the tapering
        // width.
        return (
          Math.sqrt(Math.max(0.03, 1 - aside * aside)) * thickness +
          noise(along / 6 + seed, aside * 1.3 + side) * 0.6 +
          noise(aside * 3, along / 13 + seed) * 0.35 +
          gathers
        )
      },
    })
    const crease = (from: Point, to: Point, wide = 3, high = 1.2) => {
      // The middle point lies at 58% of the height instead of half, so the crease sags a little.
      const path: Curve = [from, [(from[0] + to[0]) / 2, from[1] * 0.42 + to[1] * 0.58], to]
      relief.fold(side > 0 ? path : mirrored(path), wide, high, { on: number })
    }
    crease(at(-cuff, 0.12), at(cuff * 0.6, 0.36), 3.4, 1.3)
    // Short sleeves have no room for elbow and cuff creases and keep just the one near the
    // armhole.
    if (long > 30) {
      crease(at(-cuff, 0.44 + roll(-0.03, 0.03)), at(cuff * 0.4, 0.5))
      crease(at(-cuff, 0.5), at(cuff * 0.6, 0.66))
      crease(at(cuff, 0.8), at(-cuff * 0.6, 0.88), 2.4, 0.8)
    }
    return {
      side,
      number,
      // Gives points on the page for either side, so callers need not mirror them.
      at: (aside: number, along: number): Point => {
        const [x, y] = at(aside, along)
        return [x * side, y]
      },
    }
  }

  // Follows the sleeves so that the body covers their inner ends, which reach under it.
  const number = relief.lay(body, cloth, { thick: 0.5, edge: 1.2, relief: relieved, lift: 0.6 })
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

  // Finds the half width at a height by checking where the outline's edges cross it and keeping
  // the largest x. An edge from 20,30 to 24,50 gives 22 at y 40. Level edges are skipped, as they
  // would divide by 0, and a height outside the outline gives 0.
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
