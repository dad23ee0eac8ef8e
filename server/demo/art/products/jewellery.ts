/*
 * Draws jewellery, glasses and a watch by laying outlines onto a relief. Repeated parts are placed
 * around a circle: turned supplies equal angles and polar changes an angle into a point, which
 * serves stones, beads and the marks of the dial alike. gem is the shared stone, used by ring for
 * the large one and the small ones. Within each piece later parts cover earlier ones, so the order
 * of the calls is part of the drawing.
 */
import { band, box, line, mirrored, oval, shape, type Curve, type Point } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from './fabrics'
import { stuffs } from './stuffs'

/** Jewellery, watches and glasses, in centimetres. */

const turned = (count: number, draw: (turn: number, i: number) => void) => {
  // The angles stop one step short of 360, so the first place is not drawn twice: 8 gives 0, 45
  // and on to 315.
  for (let i = 0; i < count; i++) draw((i / count) * 360, i)
}

/**
 * Takes degrees. As y grows downwards, 90 points down and negative turns point up.
 */
export const polar = (far: number, turn: number): Point => [
  far * Math.cos((turn * Math.PI) / 180),
  far * Math.sin((turn * Math.PI) / 180),
]

export const black = hex('#232326')

/** A cut stone: facets around a table, each leaning its own way. */
export function gem(relief: Relief, x: number, y: number, size: number, colour: Colour) {
  relief.at({ x, y }, () => {
    const glass = (light: number): Material => ({
      colour: mix(times(colour, light), [1, 1, 1], light > 1 ? 0.25 : 0),
      shine: 1,
      rough: 0.03,
    })
    const facet = (points: Curve, turn: number, steep: number, i: number) => {
      // The facet is a tilted plane that falls by steep for each centimetre in the direction of
      // turn. Stepping through the shades by 3 gives four facets in a row four different ones:
      // 0.55, 1.5, 1.15 and 0.65 from i = 0.
      const [dx, dy] = polar(steep, turn)
      relief.lay(points, glass([0.55, 1.15, 0.8, 1.5, 0.65][(i * 3) % 5]!), {
        relief: (u, v) => -(u * dx + v * dy),
        lift: size * 0.5,
      })
    }
    const count = 8
    turned(count, (turn, i) => {
      const half = 180 / count
      const [a, b] = [polar(size, turn - half), polar(size, turn + half)]
      // a and b are the outer corners of one eighth, c and d the corners at the table, and m a
      // point between on its axis. The four triangles around m fill the eighth without gaps, so
      // moving m alone is harmless.
      const [c, d, m] = [
        polar(size * 0.56, turn - half),
        polar(size * 0.56, turn + half),
        polar(size * 0.8, turn),
      ]
      facet([a, m, c], turn - half, 0.9, i)
      facet([a, b, m], turn, 1.3, i + 1)
      facet([b, d, m], turn + half, 0.8, i + 2)
      facet([c, m, d], turn, 0.5, i + 3)
    })
    // The inner edges of the facets come as near as 0.56 * cos(22.5°), about 0.52 of the size, so
    // an oval of 0.55 covers them.
    relief.lay(
      oval(0, 0, size * 0.55),
      { colour: mix(colour, [1, 1, 1], 0.3), shine: 0.8, rough: 0.04 },
      { lift: size * 0.6, relief: (u, v) => (u + v) * 0.12 },
    )
    turned(count, (turn, i) => {
      const half = 180 / count
      relief.lay(
        [[0, 0], polar(size * 0.5, turn - half), polar(size * 0.5, turn + half)],
        glass(i % 2 ? 1.3 : 0.7),
        { opacity: 0.4, cling: 0.5 },
      )
    })
  })
}

/**
 * One outline with a hole: around the outside, across to the inside, and back around it the other
 * way. The crossing is walked twice and has no width. half has to stay below both radii or the
 * inner oval turns over.
 */
export const hoop = (x: number, y: number, rx: number, ry: number, half: number): Curve => [
  ...oval(x, y, rx + half, ry + half),
  oval(x, y, rx + half, ry + half)[0]!,
  oval(x, y, rx - half, ry - half)[0]!,
  ...oval(x, y, rx - half, ry - half).toReversed(),
]

export function ring(
  relief: Relief,
  colour: Colour,
  { metal, halo }: { metal: Material; halo: boolean },
) {
  relief.lay(hoop(0, -1.02, 0.9, 0.92, 0.1), metal, { puff: 0.1, thick: 0.06, edge: 0.1 })
  relief.lay(shape('-0.36,-1.86! -0.2,-2.2! 0.2,-2.2! 0.36,-1.86!'), metal, {
    thick: 0.08,
    edge: 0.1,
  })
  // With a halo the stone shrinks to make room: the small ones sit at 0.56 and reach in to 0.455,
  // just clear of 0.42.
  const size = halo ? 0.42 : 0.5
  if (halo)
    turned(14, (turn) =>
      gem(relief, polar(0.56, turn)[0], -2.44 + polar(0.56, turn)[1], 0.105, hex('#e8eef5')),
    )
  gem(relief, 0, -2.44, size, colour)
  for (const turn of [45, 135, 225, 315]) {
    const [x, y] = polar(size, turn)
    relief.lay(oval(x, y - 2.44, 0.07), metal, { puff: 0.08, lift: 0.3 })
  }
  if (halo)
    for (const side of [1, -1])
      for (const i of [0, 1, 2]) {
        // These stones follow the band, so they are placed around its centre at -1.02 and mirrored
        // by side.
        const [x, y] = polar(0.9, -62 + i * 13)
        gem(relief, x * side, y - 1.02, 0.07, hex('#e8eef5'))
      }
}

export function beads(
  relief: Relief,
  bead: Material,
  { size = 0.75, tassel = hex('#8c2f26'), odd = stuffs.gold } = {},
) {
  const count = 17
  // The circle is as long as 17 beads side by side: 2 * π * far equals 17 * 2 * size. For a size
  // of 0.75 far is about 4.06. Beads are drawn 1.01 times as large, so no gap shows.
  const far = (size * count) / Math.PI
  relief.lay(
    band(line(`0,${far + 0.4} 0.5,${far + 1.6} 0,${far + 2.6}`), 0.12),
    fabrics.cotton(tassel),
    { thick: 0.1, edge: 0.1 },
  )
  for (let i = 0; i < 13; i++)
    relief.lay(
      band(
        line(
          `0,${far + 2.9} ${(i - 6) * 0.06},${far + 4} ${(i - 6) * 0.13},${far + 5.6 + Math.abs(noise(i, 3)) * 0.4}`,
        ),
        0.07,
      ),
      fabrics.cotton(times(tassel, 0.8 + (i % 3) * 0.2)),
      { thick: 0.06, edge: 0.08 },
    )
  relief.lay(oval(0, far + 2.8, 0.34, 0.42), odd, { puff: 0.3 })
  turned(count, (turn, i) => {
    // Adding 90 puts bead 0 at the bottom, above the tassel, and that is the one made from odd.
    // The others shift their pattern by i * 7 so that no two show the same piece of it.
    const [x, y] = polar(far, turn + 90)
    relief.at({ x, y, turn: i * 61 }, () =>
      relief.lay(
        oval(0, 0, size * 1.01),
        i === 0
          ? odd
          : {
              ...bead,
              tone: bead.tone && ((u, v, scale) => bead.tone!(u * 3 + i * 7, v * 3, scale)),
              dye: bead.dye && ((u, v, colour) => bead.dye!(u * 3 + i * 7, v * 3, colour)),
            },
        { puff: size * 1.02 },
      ),
    )
  })
}

export function spectacles(
  relief: Relief,
  colour: Colour,
  { cat, dark }: { cat: boolean; dark: boolean },
) {
  const frame = stuffs.plastic(colour)
  for (const side of [1, -1]) {
    const put = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
    relief.lay(put(band(line('6.6,-1.6 7.2,-4.6 5.8,-6.6 3,-7.4'), 0.24)), frame, {
      puff: 0.2,
      lift: -0.3,
    })
    const rim = put(
      cat
        ? shape('0.9,-0.6 3,-2.4 6.9,-3! 6.8,0 4.6,2.4 2,2.1')
        : shape('0.9,-0.6 2.2,-2.3 5.4,-2.2 6.5,-0.2 5.4,2.2 2.4,2.2'),
    )
    const middle: Point = [3.8 * side, -0.2]
    // The glass is the rim drawn in towards the middle of the lens: 6.5 becomes 3.8 + 2.7 * 0.84 =
    // 6.07. The rim is already mirrored here, so middle has to carry the side as well.
    const glass = rim.map(([x, y]): Point => [
      middle[0] + (x - middle[0]) * 0.84,
      middle[1] + (y - middle[1]) * 0.82,
    ])
    relief.lay([...rim, rim[0]!, glass[0]!, ...glass.toReversed()], frame, {
      thick: 0.3,
      edge: 0.4,
      lift: 0.3,
    })
    const tint = mix(colour, black, 0.7)
    relief.lay(
      glass,
      dark
        ? {
            colour: tint,
            shine: 0.9,
            rough: 0.03,
            // Dark lenses keep the full tint down to y -1 and then fade to a warmer tone, half of
            // it at 1.5.
            dye: (_x, y, c) => mix(c, mix(colour, [0.8, 0.6, 0.45], 0.5), Math.max(0, (y + 1) / 5)),
          }
        : { colour: hex('#f2f6f8'), shine: 0.8, rough: 0.03 },
      {
        opacity: dark ? 0.96 : 0.3,
        relief: (x, y) => -0.035 * ((x - middle[0]) ** 2 + y * y),
        cling: 0,
      },
    )
  }
  relief.lay(band(line('-1.2,-1 0,-1.6 1.2,-1'), 0.24), frame, { puff: 0.25, lift: 0.3 })
}

export function watch(relief: Relief, colour: Colour) {
  const steel = { ...stuffs.steel, rough: 0.22 }
  for (const side of [1, -1])
    for (let i = 0; i < 8; i++) {
      // Links are 0.8 high and 0.86 apart, which leaves a gap of 0.06, and each row is a little
      // narrower than the one nearer the case.
      const y = side * (2.35 + i * 0.86)
      const half = 0.98 - i * 0.035
      for (const [x, w] of [
        [-half * 0.68, half * 0.64],
        [0, half * 0.72],
        [half * 0.68, half * 0.64],
      ] as const)
        relief.lay(box(x - w / 2, y - 0.4, w * 0.96, 0.8, 0.12), steel, {
          thick: 0.16,
          edge: 0.2,
          relief: (_x, v) => 0.2 * Math.sqrt(Math.max(0, 1 - ((v - y) / 0.42) ** 2)),
        })
    }
  // The crown starts at 2.1, inside the case of 2.14 laid next, so the two join without a gap.
  relief.lay(
    box(2.1, -0.3, 0.42, 0.6, 0.1),
    { ...steel, grain: (_x, y) => 0.04 * Math.sin(y * 40) },
    { thick: 0.2, edge: 0.2 },
  )
  relief.lay(oval(0, 0, 2.14), steel, { thick: 0.5, edge: 0.5 })
  relief.lay(oval(0, 0, 1.78), { ...steel, colour: times(steel.colour, 0.5) }, { lift: 0.1 })
  relief.lay(
    oval(0, 0, 1.7),
    {
      colour: mix(colour, black, 0.3),
      shine: 0.35,
      rough: 0.3,
      tone: (x, y) => 1.25 - 0.3 * Math.hypot(x, y),
    },
    { lift: 0.1 },
  )
  const mark = { colour: hex('#e9edf0'), shine: 0.6, rough: 0.2 }
  // Each third mark is longer, from 1.2 to 1.56, while the others run from 1.32 to 1.54.
  turned(12, (turn, i) =>
    relief.at({ x: 0, y: 0, turn }, () =>
      relief.lay(box(i % 3 ? 1.32 : 1.2, -0.05, i % 3 ? 0.22 : 0.36, 0.1), mark, {
        thick: 0.05,
        edge: 0.06,
        cling: 0.5,
      }),
    ),
  )
  // Hands are drawn along positive x and then turned, with 0.2 reaching back past the pivot. The
  // pin laid last covers the place where they cross.
  for (const [turn, long, half] of [
    [-60, 0.85, 0.07],
    [-150, 1.25, 0.055],
  ] as const)
    relief.at({ x: 0, y: 0, turn }, () =>
      relief.lay(box(-0.2, -half, long + 0.2, half * 2, half), mark, {
        thick: 0.06,
        edge: 0.06,
        lift: 0.1,
      }),
    )
  relief.at({ x: 0, y: 0, turn: 100 }, () =>
    relief.lay(box(-0.3, -0.02, 1.6, 0.04), { colour: hex('#d9622b') }, { lift: 0.1 }),
  )
  relief.lay(oval(0, 0, 0.1), steel, { thick: 0.08, edge: 0.1, lift: 0.1 })
}
