/*
 * Turns a colour into a material for each kind of cloth. grain gives fine height, tone gives
 * brightness around 1, and dye, used by tweed, changes the colour itself. These are functions of
 * position without stored state, so the same place gives the same thread each time.
 */
import { mix, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material } from '../camera/relief'

/** Cloths; lengths are centimetres. */

export const wave = (x: number) => Math.sin(x * 2 * Math.PI)

/** Yarn that is a little thicker here and there. */
export const uneven = (by: number, x: number, y: number) => 1 + by * clouds(x, y)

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
    grain: (x, y) =>
      (wave(x * 4.2 + noise(x, y * 3) * 0.3) + wave(y * 4.2 + noise(x * 3, y) * 0.3)) * 0.008,
    tone: (x, y) => 1 + 0.1 * noise(x * 5, y * 0.5) + 0.1 * noise(x * 0.5 + 40, y * 5),
  }),
  knit: (colour: Colour): Material => ({
    colour,
    fuzz: 0.6,
    // Every column is a chain of small v.
    grain: (x, y) => {
      // off is 0 in the middle of a column and 1 at its edges. Adding it to the row phase makes
      // each stitch line lower in the middle, which gives the v.
      const column = x / 0.62
      const off = Math.abs(column - Math.floor(column) - 0.5) * 2
      const stitch = y / 0.5 + off * 0.8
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
    // The absolute value makes two ribs per 1.1, and it is needed because a negative number to the
    // power 0.7 is NaN.
    grain: (x) => 0.05 * Math.abs(wave(x / 1.1)) ** 0.7,
  }),
  denim: (colour: Colour): Material => ({
    colour,
    // twill stops at 2.6 from a scale of 16.9 upwards. tone uses the same phase, so shade and
    // height stay together.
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
    // Between -0.4 and 0.4 the colour stays as it is. Stronger yarn turns pale, at 0.5 by 0.26 and
    // at most 0.55; weaker yarn darkens, at -0.5 to 0.8 and never below 0.5.
    dye: (x, y, c) => {
      const yarn = noise(x * 4.4, y * 0.9) + noise(x * 0.9 + 50, y * 4.4)
      if (yarn > 0.4) return mix(c, [0.9, 0.86, 0.8], Math.min(0.55, (yarn - 0.4) * 2.6))
      return yarn < -0.4 ? times(c, Math.max(0.5, 1 + (yarn + 0.4) * 2)) : c
    },
  }),
}

export type Fabric = keyof typeof fabrics
