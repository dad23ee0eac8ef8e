/*
 * Makes materials out of a colour: fixed values for gloss and fuzz, plus functions that give
 * grain, tone or dye at a point of the surface. Fabrics and stuffs are tables of such makers,
 * except for the metals, which are finished materials. A print takes two colours and returns a
 * colour function, which is laid over a cloth as its dye while the cloth's grain and tone stay.
 * Lace and two of the prints share one flower pattern, whose chance comes from the position alone,
 * so that neighbouring points agree on the same flower.
 */
import { hex, mix, times } from './dyes'
import { clouds, noise } from './noise'
import type { Colour, Material } from './relief'

/** Cloths and other stuffs goods are made of; lengths are centimetres. */

const wave = (x: number) => Math.sin(x * 2 * Math.PI)

/** Yarn that is a little thicker here and there. */
const uneven = (by: number, x: number, y: number) => 1 + by * clouds(x, y)

/** As fine as the picture can show it. */
const twill = (scale: number) => Math.min(2.6, scale / 6.5)

export const fabrics = {
  cotton: (colour: Colour): Material => ({
    colour,
    fuzz: 0.2,
    grain: (x, y) => noise(x * 4, y * 4) * 0.016 + noise(x * 7, y * 7) * 0.012,
    tone: (x, y) => uneven(0.05, x * 3, y * 1.5),
  }),
  linen: (colour: Colour): Material => ({
    colour,
    // Two sets of threads cross at 4.2 a centimetre, and the noise inside each wave bends them so
    // that they don't run ruler-straight.
    grain: (x, y) =>
      (wave(x * 4.2 + noise(x, y * 3) * 0.3) + wave(y * 4.2 + noise(x * 3, y) * 0.3)) * 0.008,
    tone: (x, y) => 1 + 0.1 * noise(x * 5, y * 0.5) + 0.1 * noise(x * 0.5 + 40, y * 5),
  }),
  knit: (colour: Colour): Material => ({
    colour,
    fuzz: 0.6,
    // Every column is a chain of small v.
    grain: (x, y) => {
      const column = x / 0.62
      // Runs from 0 in the middle of a column to 1 at its edges: x = 0.31 gives column 0.5 and off
      // 0.
      const off = Math.abs(column - Math.floor(column) - 0.5) * 2
      // Adding off shifts the stitch further the nearer a point is to the column's edge, which
      // slants both halves into a v.
      const stitch = y / 0.5 + off * 0.8
      // The root peaks at off 0.5, so each column gets two raised strands with a dip between them.
      return (
        0.05 * Math.sqrt(Math.max(0, 1 - (off * 1.7 - 0.85) ** 2)) * (0.75 + 0.25 * wave(stitch)) +
        0.018 * wave(stitch)
      )
    },
    tone: (x, y) => uneven(0.06, x * 2, y * 2),
  }),
  rib: (colour: Colour): Material => ({
    colour,
    fuzz: 0.4,
    // Taking the absolute value folds each wave into two ridges, one every 0.55 cm; the power
    // below 1 broadens them and leaves narrow grooves.
    grain: (x) => 0.05 * Math.abs(wave(x / 1.1)) ** 0.7,
  }),
  denim: (colour: Colour): Material => ({
    colour,
    // The sum x + y makes the lines diagonal. Their number follows the scale, 2 a centimetre at
    // scale 13, and stops at 2.6; tone uses the same wave, so the bright lines lie on the ridges.
    grain: (x, y, scale) => 0.008 * wave((x + y) * twill(scale)),
    tone: (x, y, scale) =>
      1.04 +
      0.16 * noise(x * 7, y * 0.9) +
      0.12 * wave((x + y) * twill(scale)) +
      0.08 * clouds(x / 6, y / 9),
  }),
  satin: (colour: Colour): Material => ({ colour, shine: 0.5, rough: 0.42 }),
  chiffon: (colour: Colour): Material => ({
    colour,
    shine: 0.08,
    rough: 0.7,
    grain: (x, y) => noise(x * 12, y * 12) * 0.004,
  }),
  velvet: (colour: Colour): Material => ({
    colour: times(colour, 0.72),
    fuzz: 3,
    grain: (x, y) => clouds(x * 3, y * 3) * 0.02,
  }),
  wool: (colour: Colour): Material => ({
    colour,
    fuzz: 0.9,
    grain: (x, y) => clouds(x * 3.3, y * 3.3) * 0.035,
    tone: (x, y) => uneven(0.09, x * 4, y * 4),
  }),
  tweed: (colour: Colour): Material => ({
    colour,
    fuzz: 0.4,
    grain: (x, y) =>
      0.035 * (wave(x * 1.7 + noise(x, y)) * wave(y * 1.7 + noise(y, x))) +
      noise(x * 7, y * 7) * 0.02,
    dye: (x, y, c) => {
      // One noise is stretched along y, the other along x, giving flecks in both thread
      // directions. High sums turn pale, low ones dark, and the rest keeps the colour.
      const yarn = noise(x * 6, y * 1.1) + noise(x * 1.1 + 50, y * 6)
      return yarn > 0.55 ? mix(c, [0.9, 0.86, 0.8], 0.6) : yarn < -0.6 ? times(c, 0.45) : c
    },
  }),
}
export type Fabric = keyof typeof fabrics

/** A mesh of holes with flowers worked into it. */
export const lace = (colour: Colour): Material => ({
  colour,
  grain: (x, y) => 0.05 * flower(x / 3.4, y / 3.4) + 0.02 * wave(x * 1.6) * wave(y * 1.6),
  // Petals are evenly bright, while the mesh swings between 0.42 and 0.82 in step with its grain,
  // so that the low spots look like holes.
  tone: (x, y) =>
    flower(x / 3.4, y / 3.4) > 0.1 ? 1.08 : 0.62 + 0.2 * wave(x * 1.6) * wave(y * 1.6),
})

const random = (x: number, y: number) => {
  // The fraction of a hugely enlarged sine looks random but is the same for the same input, and
  // lies from 0 up to but not including 1.
  const value = Math.sin(x * 127.1 + y * 311.7) * 43758.5453
  return value - Math.floor(value)
}

/** How far inside a flower's petals a point lies, one flower a unit at shifting places. */
function flower(x: number, y: number, petals = 5) {
  const cx = Math.floor(x)
  const cy = Math.floor(y)
  // Size and centre depend only on the cell, never on the point within it, or the flower would
  // fall apart. The radius lies between 0.24 and 0.4 of a cell.
  const size = 0.24 + 0.16 * random(cx + 7, cy)
  const dx = x - cx - 0.5 - (random(cx, cy) - 0.5) * 0.3
  const dy = y - cy - 0.5 - (random(cy + 3, cx) - 0.5) * 0.3
  const far = Math.hypot(dx, dy) / size
  if (far > 1) return 0
  // Half the angle times petals gives exactly that many peaks round the circle once the sign is
  // dropped. Petals must be a whole number, or a seam shows where the angle jumps from pi to minus
  // pi.
  const petal = Math.abs(Math.cos((Math.atan2(dy, dx) * petals) / 2 + random(cx, cy + 9) * 6))
  // Along a petal the flower reaches out to far 1, between petals only to 0.45. At far 0.3 that
  // makes 0.7 on a petal's axis and 0.15 in the gap.
  return Math.max(0, 0.45 + 0.55 * petal - far)
}

/**
 * The colours are bound once; the returned function is then asked for each point.
 */
type Print = (colour: Colour, second: Colour) => (x: number, y: number) => Colour

export const prints = {
  flowers: (colour, second) => (x, y) => {
    // Two fields of flowers, turned against each other, so that no rows are seen.
    const big = flower((x * 0.83 + y * 0.56) / 5, (y * 0.83 - x * 0.56) / 5)
    // The first match wins, so large flowers cover small ones and both cover leaves. Values above
    // 0.6 occur only near the centre and become its heart.
    if (big > 0.6) return [0.72, 0.42, 0.08]
    if (big > 0.02) return mix(second, [1, 1, 1], big * 0.4)
    const small = flower((x * 0.94 - y * 0.34) / 3.3 + 9.5, (y * 0.94 + x * 0.34) / 3.3)
    if (small > 0.04) return mix([1, 1, 1], second, 0.35 * small)
    // Two petals instead of five make a narrow leaf shape.
    const leaf = flower((x * 0.5 + y * 0.87) / 3.1 + 9.5, (y * 0.5 - x * 0.87) / 3.1 + 4.5, 2)
    return leaf > 0.1 ? mix(colour, [0.06, 0.16, 0.06], 0.6) : colour
  },
  dots: (colour, second) => (x, y) => {
    const row = Math.floor(y / 1.9)
    // Odd rows move by half a gap, so dots sit between those of the row above. In negative rows
    // the remainder is -1, which lands on the same places.
    const u = x / 2.2 + (row % 2) / 2
    // Multiplying back to centimetres keeps the dots round although the gaps differ. From 0.42 to
    // 0.5 the edge fades: 0.46 is an even mix.
    const far = Math.hypot((u - Math.floor(u) - 0.5) * 2.2, (y / 1.9 - row - 0.5) * 1.9)
    return far < 0.42 ? second : far < 0.5 ? mix(second, colour, (far - 0.42) / 0.08) : colour
  },
  stripes: (colour, second) => (_x, y) =>
    Math.abs(y / 2.4 - Math.round(y / 2.4)) < 0.2 ? second : colour,
  pinstripes: (colour, second) => (x) =>
    Math.abs(x / 1.5 - Math.round(x / 1.5)) < 0.06 ? second : colour,
  check: (colour, second) => (x, y) => {
    const line = (v: number) => Math.abs(v - Math.round(v))
    // A band in one direction adds 0.28, so crossings reach 0.56 and look darker or lighter than
    // single bands; a thin line across a band makes 0.78.
    const wide = (line(x / 7) < 0.2 ? 0.28 : 0) + (line(y / 7) < 0.2 ? 0.28 : 0)
    const thin = line(x / 7 + 0.5) < 0.025 || line(y / 7 + 0.5) < 0.025 ? 0.5 : 0
    return mix(colour, second, Math.min(0.8, wide + thin))
  },
  gingham: (colour, second) => (x, y) => {
    const on = (v: number) => (v - Math.floor(v) < 0.5 ? 0.5 : 0)
    // The sum is 0, 0.5 or 1, which gives squares of the second colour, the half mix and the first
    // colour, each 0.9 cm wide.
    return mix(second, colour, on(x / 1.8) + on(y / 1.8))
  },
  brocade: (colour, second) => (x, y) =>
    mix(colour, second, flower(x / 5, y / 5, 6) > 0.06 ? 0.34 : 0),
} satisfies Record<string, Print>

/** A cloth with a print; its yarn still shows. */
export const printed = (cloth: Material, print: keyof typeof prints, second: Colour): Material => ({
  ...cloth,
  dye: prints[print](cloth.colour, second),
})

/** Hides and other stuffs of bags, shoes and things. */
export const stuffs = {
  leather: (colour: Colour): Material => ({
    colour,
    shine: 0.4,
    rough: 0.34,
    grain: (x, y) => 0.014 * clouds(x * 4.5, y * 4.5) + 0.01 * noise(x * 11, y * 11),
    tone: (x, y) => uneven(0.07, x / 3, y / 3),
  }),
  smooth: (colour: Colour): Material => ({
    colour,
    shine: 0.5,
    rough: 0.22,
    tone: (x, y) => uneven(0.05, x / 4, y / 4),
  }),
  patent: (colour: Colour): Material => ({ colour, shine: 0.9, rough: 0.06 }),
  suede: (colour: Colour): Material => ({
    colour,
    fuzz: 0.9,
    grain: (x, y) => 0.012 * noise(x * 12, y * 12),
    tone: (x, y) => uneven(0.12, x / 2.4, y / 2.4),
  }),
  crocodile: (colour: Colour): Material => ({
    colour,
    shine: 0.7,
    rough: 0.16,
    grain(x, y) {
      const bent = y + noise(x / 3, y / 5) * 0.7 + 0.02 * x * x * 0.3
      const row = Math.floor(bent / 1.5)
      // Width and shift depend on the row alone, so scales within a row fit together while their
      // seams don't line up with the next row; the last noise makes the seams crooked.
      const u =
        x / (1.5 + 0.9 * Math.abs(noise(row * 3.1, 2))) +
        noise(row * 7.3, 1) * 3 +
        noise(x / 2, y / 2) * 0.35
      const v = bent / 1.5 - row
      const edge = Math.hypot(
        Math.min(Math.abs(u - Math.round(u)) * 2, 0.5) - 0.5,
        Math.min(v, 1 - v) - 0.5,
      )
      // A scale is 0.16 high in its middle, 0.04 halfway along a side, where edge is 0.5, and 0 at
      // the corners.
      return 0.16 * Math.max(0, 1 - edge * edge * 3)
    },
  }),
  mesh: (colour: Colour): Material => ({
    colour,
    grain: (x, y) => 0.035 * wave(x * 2.1 + y * 0.4) * wave(y * 2.1),
    tone: (x, y) => 0.86 + 0.2 * wave(x * 2.1 + y * 0.4) * wave(y * 2.1),
  }),
  canvas: (colour: Colour): Material => ({
    colour,
    grain: (x, y) => 0.02 * (wave(x * 3) + wave(y * 3)),
    tone: (x, y) => uneven(0.07, x * 2, y * 2),
  }),
  rubber: (colour: Colour): Material => ({
    colour,
    shine: 0.16,
    rough: 0.55,
    grain: (x, y) => 0.006 * noise(x * 9, y * 9),
  }),
  plastic: (colour: Colour): Material => ({ colour, shine: 0.55, rough: 0.14 }),
  clay: (colour: Colour): Material => ({
    colour,
    shine: 0.14,
    rough: 0.55,
    grain: (x, y) => 0.006 * noise(x * 14, y * 14),
    tone: (x, y) => uneven(0.08, x * 4, y * 4),
  }),
  glaze: (colour: Colour): Material => ({
    colour,
    shine: 0.75,
    rough: 0.08,
    tone: (x, y) => uneven(0.03, x, y),
  }),
  wood: (colour: Colour): Material => ({
    colour,
    shine: 0.22,
    rough: 0.4,
    tone(x, y) {
      // The clouds change far more slowly along y than along x, so the rings stretch into long,
      // gently bent lines.
      const ring = Math.sin(x * 2.2 + clouds(x / 7, y / 26) * 9)
      return 1 + 0.14 * ring + 0.1 * noise(x * 8, y * 0.5)
    },
  }),
  straw: (colour: Colour): Material => ({
    colour,
    // Two diagonal waves at right angles are multiplied, so the surface rises only where both do
    // and sinks to 0 along either set of lines, like plaiting.
    grain: (x, y) => 0.06 * Math.abs(wave(x * 0.9 + y * 0.9)) * Math.abs(wave(x * 0.9 - y * 0.9)),
    tone: (x, y) => 0.82 + 0.3 * Math.abs(wave((x + y) * 0.9)) + 0.12 * noise(x * 4, y * 4),
  }),
  gold: { colour: hex('#dcb568'), shine: 1, rough: 0.14, metal: true } as Material,
  rose: { colour: hex('#e0a58c'), shine: 1, rough: 0.14, metal: true } as Material,
  steel: { colour: hex('#cfd2d6'), shine: 1, rough: 0.12, metal: true } as Material,
  brass: { colour: hex('#b08a4a'), shine: 1, rough: 0.25, metal: true } as Material,
}
