/*
 * Computes cloth patterns point by point: x and y go in, and a height, a tone or a colour comes
 * out. One hashed flower field drives the lace, the flower print and the brocade, while the other
 * prints fold x and y into repeating cells. A print takes its two colours first and hands back the
 * function that becomes the material's dye.
 */
import { mix } from '../camera/dyes'
import type { Colour, Material } from '../camera/relief'
import { wave } from './fabrics'

/** A mesh of holes with flowers worked into it. */
export const lace = (colour: Colour): Material => ({
  colour,
  grain: (x, y) => 0.05 * flower(x / 3.4, y / 3.4) + 0.02 * wave(x * 1.6) * wave(y * 1.6),
  tone: (x, y) =>
    flower(x / 3.4, y / 3.4) > 0.1 ? 1.08 : 0.62 + 0.2 * wave(x * 1.6) * wave(y * 1.6),
})

/**
 * The same cell must give the same number on each call, or a flower would change from one point to
 * the next.
 */
const random = (x: number, y: number) => {
  const value = Math.sin(x * 127.1 + y * 311.7) * 43758.5453
  return value - Math.floor(value)
}

/** How far inside a flower's petals a point lies, one flower a unit at shifting places. */
function flower(x: number, y: number, petals = 5) {
  const cx = Math.floor(x)
  const cy = Math.floor(y)
  const size = 0.24 + 0.16 * random(cx + 7, cy)
  const dx = x - cx - 0.5 - (random(cx, cy) - 0.5) * 0.3
  const dy = y - cy - 0.5 - (random(cy + 3, cx) - 0.5) * 0.3
  const far = Math.hypot(dx, dy) / size
  if (far > 1) return 0
  // Taking the cosine of half the angle without its sign gives one lobe per petal, and joins up
  // where the angle jumps from pi to -pi if petals is whole.
  const petal = Math.abs(Math.cos((Math.atan2(dy, dx) * petals) / 2 + random(cx, cy + 9) * 6))
  // The rim lies at 1 along a petal and at 0.45 between two, so halfway out along a petal gives
  // 0.5.
  return Math.max(0, 0.45 + 0.55 * petal - far)
}

type Print = (colour: Colour, second: Colour) => (x: number, y: number) => Colour

export const prints = {
  flowers: (colour, second) => (x, y) => {
    // Two fields of flowers, turned against each other, so that no rows are seen.
    const big = flower((x * 0.83 + y * 0.56) / 5, (y * 0.83 - x * 0.56) / 5)
    // The first match wins, so big flowers hide small ones, and those hide leaves.
    if (big > 0.6) return [0.72, 0.42, 0.08]
    if (big > 0.02) return mix(second, [1, 1, 1], big * 0.4)
    const small = flower((x * 0.94 - y * 0.34) / 3.3 + 9.5, (y * 0.94 + x * 0.34) / 3.3)
    if (small > 0.04) return mix([1, 1, 1], second, 0.35 * small)
    const leaf = flower((x * 0.5 + y * 0.87) / 3.1 + 9.5, (y * 0.5 - x * 0.87) / 3.1 + 4.5, 2)
    return leaf > 0.1 ? mix(colour, [0.06, 0.16, 0.06], 0.6) : colour
  },
  dots: (colour, second) => (x, y) => {
    const row = Math.floor(y / 2.2)
    // Odd rows move by half a cell. Row -1 moves by -0.5, which lands on the same pattern.
    const u = x / 2.5 + (row % 2) / 2
    const far = Math.hypot((u - Math.floor(u) - 0.5) * 2.5, (y / 2.2 - row - 0.5) * 2.2)
    return mix(second, colour, Math.min(1, Math.max(0, (far - 0.34) / 0.2)))
  },
  stripes: (colour, second) => (_x, y) =>
    Math.abs(y / 2.4 - Math.round(y / 2.4)) < 0.2 ? second : colour,
  pinstripes: (colour, second) => (x) =>
    Math.abs(x / 1.5 - Math.round(x / 1.5)) < 0.06 ? second : colour,
  check: (colour, second) => (x, y) => {
    const line = (v: number) => Math.abs(v - Math.round(v))
    const wide = (line(x / 7) < 0.2 ? 0.28 : 0) + (line(y / 7) < 0.2 ? 0.28 : 0)
    // The thin lines run midway between the bands: one band gives 0.28, two crossing 0.56, and a
    // thin line over a band 0.78.
    const thin = line(x / 7 + 0.5) < 0.025 || line(y / 7 + 0.5) < 0.025 ? 0.5 : 0
    return mix(colour, second, Math.min(0.8, wide + thin))
  },
  gingham: (colour, second) => (x, y) => {
    const on = (v: number) => (v - Math.floor(v) < 0.5 ? 0.5 : 0)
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
