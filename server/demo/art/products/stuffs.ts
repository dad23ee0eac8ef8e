/*
 * Describes surfaces as plain data with small functions of x and y: grain gives the height of the
 * texture, tone the light and dark of the colour. Most entries take a colour and build a new
 * material at each call, while the metals are single shared objects, so callers should spread them
 * and not change them.
 */
import { hex } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material } from '../camera/relief'
import { uneven, wave } from './fabrics'

/** What bags, shoes and things are made of: hides, metals, wood, glaze. */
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
      // Rows bend with the noise and with the square of x, by 0.6 at x 10, so that the scales do
      // not lie in straight lines.
      const bent = y + noise(x / 3, y / 5) * 0.7 + 0.02 * x * x * 0.3
      const row = Math.floor(bent / 1.5)
      // Width and offset depend on the row number, which keeps the joints of neighbouring rows
      // from lining up.
      const u =
        x / (1.5 + 0.9 * Math.abs(noise(row * 3.1, 2))) +
        noise(row * 7.3, 1) * 3 +
        noise(x / 2, y / 2) * 0.35
      const v = bent / 1.5 - row
      // This is 0 in the middle of a scale and 0.5 at the middle of a side, so the height falls
      // from 0.16 to 0.04 there and to 0 in the corners.
      const edge = Math.hypot(
        Math.min(Math.abs(u - Math.round(u)) * 2, 0.5) - 0.5,
        Math.min(v, 1 - v) - 0.5,
      )
      return 0.16 * Math.max(0, 1 - edge * edge * 3)
    },
  }),
  mesh: (colour: Colour): Material => ({
    colour,
    grain: (x, y) => 0.035 * wave(x * 2.1 + y * 0.4) * wave(y * 2.1),
    // Uses the same waves as the grain, so raised threads are also the lighter ones; change both
    // together.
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
      // The noise is stretched far more along y than along x, so the rings run lengthwise and
      // wander slowly.
      const ring = Math.sin(x * 2.2 + clouds(x / 7, y / 26) * 9)
      return 1 + 0.14 * ring + 0.1 * noise(x * 8, y * 0.5)
    },
  }),
  straw: (colour: Colour): Material => ({
    colour,
    grain: (x, y) => 0.06 * Math.abs(wave(x * 0.9 + y * 0.9)) * Math.abs(wave(x * 0.9 - y * 0.9)),
    tone: (x, y) => 0.82 + 0.3 * Math.abs(wave((x + y) * 0.9)) + 0.12 * noise(x * 4, y * 4),
  }),
  gold: { colour: hex('#dcb568'), shine: 1, rough: 0.14, metal: true } as Material,
  rose: { colour: hex('#e0a58c'), shine: 1, rough: 0.14, metal: true } as Material,
  steel: { colour: hex('#cfd2d6'), shine: 1, rough: 0.12, metal: true } as Material,
  brass: { colour: hex('#b08a4a'), shine: 1, rough: 0.25, metal: true } as Material,
}
