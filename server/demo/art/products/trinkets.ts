/*
 * Lists the smaller goods, each with its size, its pose and a function that draws it in a chosen
 * colour. The helpers stands and lies fix the pose, which decides where the origin is. Entries
 * mostly prepare materials and options and hand the drawing to the accessory, household and
 * jewellery functions, often inside relief.at to shift the origin so the object fits its height
 * and width. Only the bangles and the bridal bow add shapes of their own here.
 */
import { oval, type Point } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Relief } from '../camera/relief'
import { bow, brimmed, cap, cream, gloves, scarf, socks, tie, umbrella } from './accessories'
import { fabrics } from './fabrics'
import { bear, headphones, lipstick, lotion, silkFan, teapot } from './household'
import { beads, black, gem, hoop, polar, ring, spectacles, watch } from './jewellery'
import { stuffs } from './stuffs'

/** Smaller things: what stands is drawn from its foot up, what lies from its middle. */
export interface Trinket {
  high: number
  wide: number
  /**
   * Absent for what stands. The catalogue of things removes this mark and turns it into the kind.
   */
  lies?: true
  /** Where to look from close by, if its middle is empty. */
  closer?: Point
  draw: (relief: Relief, colour: Colour) => void
}

/**
 * Up is negative y, so a closer point of -2.2 on a ring 3.1 high looks at its upper part.
 */
const stands = (high: number, wide: number, draw: Trinket['draw'], closer?: Point): Trinket => ({
  high,
  wide,
  draw,
  closer,
})

/**
 * Here the origin is the middle, so the drawing extends to both sides of 0 in height as well.
 */
const lies = (high: number, wide: number, draw: Trinket['draw'], closer?: Point): Trinket => ({
  high,
  wide,
  draw,
  closer,
  lies: true,
})

/**
 * The keys become design names. The two rings are also matched by name in sizesOf, so renaming one
 * means changing it there as well.
 */
export const trinkets = {
  gemRing: stands(
    3.1,
    2.6,
    (r, c) => ring(r, mix(c, [1, 1, 1], 0.15), { metal: stuffs.gold, halo: true }),
    [0, -2.2],
  ),
  solitaire: stands(
    3.1,
    2.4,
    (r) => ring(r, hex('#eaf1f8'), { metal: stuffs.steel, halo: false }),
    [0, -2.2],
  ),
  bangles: lies(8.4, 8.4, (r, c) => {
    // Two hoops slightly apart; the right one is lifted by 0.3 so that it passes over the other
    // where they cross.
    for (const [x, y, far] of [
      [-0.6, -0.3, 3.1],
      [0.5, 0.4, 3.2],
    ] as const)
      r.lay(hoop(x, y, far, far, 0.2), stuffs.rose, {
        puff: 0.24,
        thick: 0.1,
        edge: 0.2,
        lift: x > 0 ? 0.3 : 0,
      })
    // Seven stones from -130 to -52 degrees, in steps of 13. The first and every second one after
    // it take the chosen colour, the others are pale.
    for (let i = 0; i < 7; i++) {
      const [x, y] = polar(3.2, -130 + i * 13)
      // The radius of 3.2 and the offset of 0.5 and 0.4 are those of the second hoop, which keeps
      // the stones on its rim.
      gem(r, x + 0.5, y + 0.4, 0.26, i % 2 ? hex('#eef3f8') : c)
    }
    // A smaller ring is drawn last, in front of the hoops.
    r.at({ x: 0.3, y: 1.6, scale: 0.8 }, () => ring(r, c, { metal: stuffs.rose, halo: true }))
  }),
  woodBeads: lies(
    16,
    11,
    (r, c) => beads(r, { ...stuffs.wood(c), shine: 0.5, rough: 0.16 }),
    [0, 4],
  ),
  jadeBeads: lies(
    16,
    11,
    (r, c) =>
      beads(
        r,
        {
          colour: mix(c, hex('#9fc0a4'), 0.4),
          shine: 0.6,
          rough: 0.08,
          // Blends the bead's colour towards a pale green in soft patches. A cloud value of 0
          // mixes in 0.3, and from -0.5 down the clamp leaves the colour pure.
          dye: (x, y, k) => mix(k, hex('#eef2ea'), Math.max(0, 0.3 + 0.6 * clouds(x / 3, y / 3))),
        },
        { tassel: hex('#2f5a4a') },
      ),
    [0, 4],
  ),
  seedBeads: lies(
    16,
    11,
    (r, c) =>
      beads(
        r,
        {
          colour: mix(c, cream, 0.5),
          shine: 0.35,
          rough: 0.25,
          // A hard threshold instead of a blend gives distinct dark speckles; multiplying the
          // coordinates by 3 makes them small.
          dye: (x, y, k) => (noise(x * 3, y * 3) > 0.5 ? times(k, 0.45) : k),
        },
        { tassel: hex('#a9783c'), odd: stuffs.glaze(hex('#3f7f86')) },
      ),
    [0, 4],
  ),
  catSunglasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: true, dark: true }), [3.8, 0]),
  sunglasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: false, dark: true }), [3.8, 0]),
  glasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: false, dark: false }), [3.8, 0]),
  watch: lies(18, 6, watch),
  cap: stands(15, 28, (r, c) => r.at({ x: -4.6, y: -1.4 }, () => cap(r, c))),
  fedora: stands(14, 32, (r, c) =>
    r.at({ x: 0, y: -2.2 }, () =>
      brimmed(r, { ...fabrics.wool(c), fuzz: 0.5 }, times(c, 0.35), {
        high: 11.4,
        brim: 15,
        pinch: true,
      }),
    ),
  ),
  strawHat: stands(12, 42, (r, c) =>
    r.at({ x: 0, y: -2.2 }, () =>
      brimmed(r, stuffs.straw(mix(c, hex('#dcc08a'), 0.5)), black, {
        high: 9.4,
        brim: 20,
        pinch: false,
      }),
    ),
  ),
  feltHat: stands(13, 30, (r, c) =>
    r.at({ x: 0, y: -2.2 }, () =>
      brimmed(r, { ...fabrics.wool(c), fuzz: 0.5 }, mix(c, black, 0.6), {
        high: 9.6,
        brim: 13.6,
        pinch: false,
      }),
    ),
  ),
  umbrella: lies(75, 94, umbrella),
  headphones: stands(21, 24, headphones, [-7.4, -7]),
  silkFan: lies(52, 28, (r, c) => r.at({ x: 0, y: -11 }, () => silkFan(r, c))),
  lipstick: stands(9, 7, (r, c) => r.at({ x: -1.4, y: 0 }, () => lipstick(r, c))),
  lotion: stands(21, 9, lotion),
  teapot: stands(14, 23, (r, c) => r.at({ x: 0, y: -1.6 }, () => teapot(r, c))),
  bear: stands(37, 26, bear),
  hairBow: lies(15, 17, (r, c) => r.at({ x: 0, y: -3 }, () => bow(r, fabrics.satin(c)))),
  velvetBow: lies(15, 17, (r, c) => r.at({ x: 0, y: -3 }, () => bow(r, fabrics.velvet(c)))),
  bridalBow: lies(15, 17, (r, c) =>
    r.at({ x: 0, y: -3 }, () => {
      // The higher shine must follow the spread to replace the satin's own. The bow goes first, as
      // the pearls rest on it.
      bow(r, { ...fabrics.satin(c), shine: 0.6 })
      // The pearl at x = 0 marks the knot and is larger, 0.5 against 0.34, so another one placed
      // at x = 0 would be large too.
      for (const [x, y] of [
        [0, 0],
        [-1.8, 0.4],
        [1.9, 0.3],
        [-3.8, -1],
        [4, -1.1],
        [-2.9, 1.7],
        [3, 1.6],
      ] as const)
        r.lay(
          oval(x, y, x ? 0.34 : 0.5),
          { colour: hex('#f6f1ea'), shine: 0.8, rough: 0.08 },
          { puff: 0.4, cling: 0.3, lift: 0.2 },
        )
    }),
  ),
  scarf: lies(62, 34, (r, c) => r.at({ x: 0, y: -4 }, () => scarf(r, c))),
  leatherGloves: lies(26, 24, (r, c) => gloves(r, stuffs.smooth(c), false)),
  mittens: lies(26, 24, (r, c) => gloves(r, fabrics.knit(c), true)),
  socks: lies(27, 26, (r, c) => socks(r, c, { kids: false })),
  kidsSocks: lies(27, 26, (r, c) => socks(r, c, { kids: true })),
  tie: lies(64, 16, (r, c) => r.at({ x: 0, y: 3 }, () => tie(r, c))),
}
