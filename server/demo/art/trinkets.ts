/*
 * Draws rings, beads, eyewear, hats, toys and other small goods by stacking filled outlines on a
 * relief, and lists them by name. Each entry pairs a height and width with a draw function that
 * receives the relief and a colour, and several shift the origin before handing over to a larger
 * drawing. Those drawings mostly work from back to front: roots, stems and ends are filled first
 * and later parts cover them, so the order of fills is part of the result. Height functions and
 * outlines share one set of coordinates, with y growing downwards.
 */
import { band, both, box, line, mirrored, oval, shape, type Curve, type Point } from './curves'
import { brightness, hex, mix, times } from './dyes'
import { fabrics, printed, stuffs } from './fabrics'
import { clouds, noise } from './noise'
import type { Colour, Material, Relief } from './relief'
import { stitches } from './tailor'
import { bloom } from './clothes'

/** Smaller goods, in centimetres: what stands is drawn from its foot up, what lies from its middle. */

const turned = (count: number, draw: (turn: number, i: number) => void) => {
  // Steps are fractions of a full circle, so the last stops one step short of 360 and doesn't land
  // on the first: 8 steps give 0, 45 and on to 315. A count of zero draws nothing.
  for (let i = 0; i < count; i++) draw((i / count) * 360, i)
}
/**
 * Takes degrees. As y grows downwards, 0 points right, 90 down and -90 up.
 */
const polar = (far: number, turn: number): Point => [
  far * Math.cos((turn * Math.PI) / 180),
  far * Math.sin((turn * Math.PI) / 180),
]
const black = hex('#232326')
const cream = hex('#efe8da')

/** A body turned on a wheel: round from left to right. */
const round =
  (half: number, y0 = 0, y1 = 0) =>
  (x: number, y: number) =>
    half *
    Math.sqrt(Math.max(0.002, 1 - (x / half) ** 2)) *
    (y0 === y1 ? 1 : Math.sqrt(Math.max(0.01, 1 - ((2 * y - y0 - y1) / (y1 - y0)) ** 2)))

/** A cut stone: facets around a table, each leaning its own way. */
function gem(relief: Relief, x: number, y: number, size: number, colour: Colour) {
  // Everything below is drawn around 0,0, so the height functions can measure from the stone's own
  // middle.
  relief.at({ x, y }, () => {
    // Bright facets also go a quarter of the way to white, so they read as glints; at 1 or below
    // the colour is only scaled.
    const glass = (light: number): Material => ({
      colour: mix(times(colour, light), [1, 1, 1], light > 1 ? 0.25 : 0),
      shine: 1,
      rough: 0.03,
    })
    // polar turns direction and steepness into a slope: the height falls by steep for each unit
    // moved that way. The light comes from (i * 3) % 5, which scatters neighbours: i of 0, 1, 2, 3
    // gives 0.55, 1.5, 1.15, 0.65.
    const facet = (points: Curve, turn: number, steep: number, i: number) => {
      const [dx, dy] = polar(steep, turn)
      relief.fill(points, glass([0.55, 1.15, 0.8, 1.5, 0.65][(i * 3) % 5]!), {
        relief: (u, v) => -(u * dx + v * dy),
        lift: size * 0.5,
      })
    }
    const count = 8
    // Each eighth spans 22.5 degrees either side of its turn and is cut into four triangles. a and
    // b lie on the outer edge, c and d at 0.56 of the size and m between them at 0.8, so the
    // triangles share corners and leave no gaps.
    turned(count, (turn, i) => {
      const half = 180 / count
      const [a, b] = [polar(size, turn - half), polar(size, turn + half)]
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
    // The table comes after the facets and with more lift, 0.6 against 0.5. Its radius of 0.55
    // ends almost where the inner corners sit, at 0.56.
    relief.fill(
      oval(0, 0, size * 0.55),
      { colour: mix(colour, [1, 1, 1], 0.3), shine: 0.8, rough: 0.04 },
      { lift: size * 0.6, relief: (u, v) => (u + v) * 0.12 },
    )
    // Light and dark wedges, only 0.4 opaque, let the table show through. The even count makes
    // them alternate all the way round.
    turned(count, (turn, i) => {
      const half = 180 / count
      relief.fill(
        [[0, 0], polar(size * 0.5, turn - half), polar(size * 0.5, turn + half)],
        glass(i % 2 ? 1.3 : 0.7),
        { opacity: 0.4, cling: 0.5 },
      )
    })
  })
}

/**
 * One outline with a hole: round the outer oval, back to its start, across to the inner one and
 * round that in reverse. Both crossings run along the same seam, so it encloses nothing. half is
 * added and taken off, so the metal is twice that wide, and it must stay below rx and ry.
 */
const hoop = (x: number, y: number, rx: number, ry: number, half: number): Curve => [
  ...oval(x, y, rx + half, ry + half),
  oval(x, y, rx + half, ry + half)[0]!,
  oval(x, y, rx - half, ry - half)[0]!,
  ...oval(x, y, rx - half, ry - half).toReversed(),
]

/**
 * Stands on y 0: the hoop's centre is 1.02 up, which is its radius of 0.92 plus 0.1. The stone
 * sits at -2.44, and a halo reaches 0.56 + 0.105 above that, which gives the listed height of 3.1.
 */
function ring(relief: Relief, colour: Colour, { metal, halo }: { metal: Material; halo: boolean }) {
  relief.fill(hoop(0, -1.02, 0.9, 0.92, 0.1), metal, { puff: 0.1, thick: 0.06, edge: 0.1 })
  relief.fill(shape('-0.36,-1.86! -0.2,-2.2! 0.2,-2.2! 0.36,-1.86!'), metal, {
    thick: 0.08,
    edge: 0.1,
  })
  const size = halo ? 0.42 : 0.5
  // Fourteen stones of radius 0.105 on a circle of 0.56 lie about 0.25 apart, so they nearly
  // touch. The middle stone shrinks to 0.42 to fit inside their inner edge at 0.455.
  if (halo)
    turned(14, (turn) =>
      gem(relief, polar(0.56, turn)[0], -2.44 + polar(0.56, turn)[1], 0.105, hex('#e8eef5')),
    )
  gem(relief, 0, -2.44, size, colour)
  // The claws come after the stone because they overlap its edge.
  for (const turn of [45, 135, 225, 315]) {
    const [x, y] = polar(size, turn)
    relief.fill(oval(x, y - 2.44, 0.07), metal, { puff: 0.08, lift: 0.3 })
  }
  if (halo)
    for (const side of [1, -1])
      for (const i of [0, 1, 2]) {
        // Angles -62, -49 and -36 run down the right shoulder of the hoop; side mirrors them to
        // the left.
        const [x, y] = polar(0.9, -62 + i * 13)
        gem(relief, x * side, y - 1.02, 0.07, hex('#e8eef5'))
      }
}

function beads(
  relief: Relief,
  bead: Material,
  { size = 0.75, tassel = hex('#8c2f26'), odd = stuffs.gold } = {},
) {
  const count = 17
  // The beads touch when the circle is count diameters long: 2 * pi * far = 2 * size * count. With
  // 17 beads of 0.75, far is about 4.06.
  const far = (size * count) / Math.PI
  // The cord starts inside the place of the lowest bead, which is drawn later and hides its end.
  relief.fill(
    band(line(`0,${far + 0.4} 0.5,${far + 1.6} 0,${far + 2.6}`), 0.12),
    fabrics.cotton(tassel),
    { thick: 0.1, edge: 0.1 },
  )
  // The threads leave one point and fan out to 0.78 either side, with uneven ends. i % 3 steps
  // their shade through 0.8, 1 and 1.2.
  for (let i = 0; i < 13; i++)
    relief.fill(
      band(
        line(
          `0,${far + 2.9} ${(i - 6) * 0.06},${far + 4} ${(i - 6) * 0.13},${far + 5.6 + Math.abs(noise(i, 3)) * 0.4}`,
        ),
        0.07,
      ),
      fabrics.cotton(times(tassel, 0.8 + (i % 3) * 0.2)),
      { thick: 0.06, edge: 0.08 },
    )
  relief.fill(oval(0, far + 2.8, 0.34, 0.42), odd, { puff: 0.3 })
  // Adding 90 puts bead 0 at the bottom, above the tassel, where it takes the odd material.
  turned(count, (turn, i) => {
    const [x, y] = polar(far, turn + 90)
    // Each bead gets its own turn, and its pattern is read 7 units further on than the last one's,
    // so they don't look like copies. The && leaves tone and dye unset when the material has none.
    relief.at({ x, y, turn: i * 61 }, () =>
      relief.fill(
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

function spectacles(
  relief: Relief,
  colour: Colour,
  { cat, dark }: { cat: boolean; dark: boolean },
) {
  const frame = stuffs.plastic(colour)
  for (const side of [1, -1]) {
    // Left parts are the right ones mirrored, so each outline is written once, for positive x.
    const put = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
    // The arms go first, with a negative lift, so the rims lie over their ends.
    relief.fill(put(band(line('6.6,-1.6 7.2,-4.6 5.8,-6.6 3,-7.4'), 0.24)), frame, {
      puff: 0.2,
      lift: -0.3,
    })
    const rim = put(
      cat
        ? shape('0.9,-0.6 3,-2.4 6.9,-3! 6.8,0 4.6,2.4 2,2.1')
        : shape('0.9,-0.6 2.2,-2.3 5.4,-2.2 6.5,-0.2 5.4,2.2 2.4,2.2'),
    )
    // side puts this centre in the matching half, since rim has already been mirrored. The lens is
    // the rim pulled towards it, with the same number and order of points.
    const middle: Point = [3.8 * side, -0.2]
    const glass = rim.map(([x, y]): Point => [
      middle[0] + (x - middle[0]) * 0.84,
      middle[1] + (y - middle[1]) * 0.82,
    ])
    // The same seam as in hoop, here from rim[0] to glass[0], leaves the lens area open in the
    // frame.
    relief.fill([...rim, rim[0]!, glass[0]!, ...glass.toReversed()], frame, {
      thick: 0.3,
      edge: 0.4,
      lift: 0.3,
    })
    const tint = mix(colour, black, 0.7)
    relief.fill(
      glass,
      dark
        ? {
            colour: tint,
            shine: 0.9,
            rough: 0.03,
            // Dark lenses fade downwards to a warmer tint: nothing is mixed in above y -1, and 0.6
            // at y 2.
            dye: (_x, y, c) => mix(c, mix(colour, [0.8, 0.6, 0.45], 0.5), Math.max(0, (y + 1) / 5)),
          }
        : { colour: hex('#f2f6f8'), shine: 0.8, rough: 0.03 },
      {
        opacity: dark ? 0.96 : 0.3,
        // Highest at the lens's own middle and falling with the squared distance, like a shallow
        // dome.
        relief: (x, y) => -0.035 * ((x - middle[0]) ** 2 + y * y),
        cling: 0,
      },
    )
  }
  relief.fill(band(line('-1.2,-1 0,-1.6 1.2,-1'), 0.24), frame, { puff: 0.25, lift: 0.3 })
}

function watch(relief: Relief, colour: Colour) {
  const steel = { ...stuffs.steel, rough: 0.22 }
  for (const side of [1, -1])
    for (let i = 0; i < 8; i++) {
      // Rows are 0.8 tall and start at 2.35, so the first reaches in to 1.95, where the case of
      // radius 2.14 covers it. The 0.86 step leaves 0.06 between rows, and half shrinks from 0.98
      // to 0.735 towards the ends.
      const y = side * (2.35 + i * 0.86)
      const half = 0.98 - i * 0.035
      for (const [x, w] of [
        [-half * 0.68, half * 0.64],
        [0, half * 0.72],
        [half * 0.68, half * 0.64],
      ] as const)
        relief.fill(box(x - w / 2, y - 0.4, w * 0.96, 0.8, 0.12), steel, {
          thick: 0.16,
          edge: 0.2,
          // Rounds each row about its own y, which is why y is subtracted. 0.42 is a little more
          // than half the row, so the edges keep some height; Math.max keeps the root from going
          // negative.
          relief: (_x, v) => 0.2 * Math.sqrt(Math.max(0, 1 - ((v - y) / 0.42) ** 2)),
        })
    }
  // The winder sits partly under the case, so it is filled first. Its sine repeats about every
  // 0.157, which makes roughly four ridges.
  relief.fill(
    box(2.1, -0.3, 0.42, 0.6, 0.1),
    { ...steel, grain: (_x, y) => 0.04 * Math.sin(y * 40) },
    { thick: 0.2, edge: 0.2 },
  )
  // Discs inside one another: the case, a darker one that stays visible only between 1.7 and 1.78,
  // and the dial.
  relief.fill(oval(0, 0, 2.14), steel, { thick: 0.5, edge: 0.5 })
  relief.fill(oval(0, 0, 1.78), { ...steel, colour: times(steel.colour, 0.5) }, { lift: 0.1 })
  relief.fill(
    oval(0, 0, 1.7),
    {
      colour: mix(colour, black, 0.3),
      shine: 0.35,
      rough: 0.3,
      // Brightness falls from 1.25 in the middle to 0.74 at the dial's edge.
      tone: (x, y) => 1.25 - 0.3 * Math.hypot(x, y),
    },
    { lift: 0.1 },
  )
  const mark = { colour: hex('#e9edf0'), shine: 0.6, rough: 0.2 }
  // Every third mark is longer and starts further in: 1.2 to 1.56, against 1.32 to 1.54.
  turned(12, (turn, i) =>
    relief.at({ x: 0, y: 0, turn }, () =>
      relief.fill(box(i % 3 ? 1.32 : 1.2, -0.05, i % 3 ? 0.22 : 0.36, 0.1), mark, {
        thick: 0.05,
        edge: 0.06,
        cling: 0.5,
      }),
    ),
  )
  // Hands are drawn along x and then turned about 0,0. Starting at -0.2 gives each a short tail
  // behind the pivot.
  for (const [turn, long, half] of [
    [-60, 0.85, 0.07],
    [-150, 1.25, 0.055],
  ] as const)
    relief.at({ x: 0, y: 0, turn }, () =>
      relief.fill(box(-0.2, -half, long + 0.2, half * 2, half), mark, {
        thick: 0.06,
        edge: 0.06,
        lift: 0.1,
      }),
    )
  relief.at({ x: 0, y: 0, turn: 100 }, () =>
    relief.fill(box(-0.3, -0.02, 1.6, 0.04), { colour: hex('#d9622b') }, { lift: 0.1 }),
  )
  // Last, to cover the point where the hands cross.
  relief.fill(oval(0, 0, 0.1), steel, { thick: 0.08, edge: 0.1, lift: 0.1 })
}

function cap(relief: Relief, colour: Colour) {
  const cloth = fabrics.cotton(colour)
  // The peak is filled and stitched before the crown, which reaches x 9.2 and so covers its root
  // and the first stitches at x 7.6. The surface falls away on both sides of y -2.4, by about 1.3
  // at the lower edge.
  relief.fill(
    shape('0,-3! 8.6,-3.8 13,-3 18.6,-0.4 19.4,1 17,1.9 9,1 0,1.4!'),
    { ...cloth, colour: times(colour, 0.9) },
    { thick: 0.5, edge: 0.8, relief: (x, y) => -0.07 * (y + 2.4) ** 2 },
  )
  for (const k of [0, 0.9, 1.8])
    stitches(
      relief,
      line(`7.6,${0.5 - k * 0.9} 12,${0.6 - k} 17.4,${1.2 - k * 0.8}`),
      times(colour, 0.7),
      0.4,
      0.05,
    )
  relief.fill(
    shape(
      '-9.6,-0.6! -10,-6 -6.6,-11.8 -0.6,-13.6 5.6,-11.8 8.8,-6.4 9.2,-1.6! 6,0.4 0,1.1 -6,0.6',
    ),
    cloth,
    { puff: 6, thick: 0.3, edge: 0.6, lift: 0.6 },
  )
  // One text serves both the crease and the stitches, so the two stay aligned.
  for (const text of ['-2.4,-13.4 -5,-8 -5,0.4', '1.6,-13.4 4.6,-8 5,0.2']) {
    relief.fold(line(text), 0.4, -0.25, { pulled: false })
    stitches(relief, line(text), times(colour, 0.7), 0.4, 0.05)
  }
  for (const [x, y] of [
    [-0.4, -9.6],
    [6.4, -8.6],
    [-7, -8.6],
  ] as const)
    relief.fill(
      oval(x, y, 0.3),
      { ...cloth, colour: times(colour, 0.6) },
      { thick: 0.15, edge: 0.2, cling: 0.8 },
    )
  stitches(relief, line('-9.4,-1.6 -6,-0.4 0,0.1 6,-0.6 9,-2.6'), times(colour, 0.7), 0.4, 0.05)
  relief.fill(oval(-0.5, -13.7, 0.9, 0.5), cloth, { puff: 0.5 })
}

function brimmed(
  relief: Relief,
  crownStuff: Material,
  ribbon: Colour,
  { high, brim, pinch }: { high: number; brim: number; pinch: boolean },
) {
  // The brim is filled first, because the crown's lower edge has to lie over it.
  relief.fill(
    shape(
      `${-brim},-1.6 ${-brim * 0.5},-4 0,-4.6 ${brim * 0.5},-4 ${brim},-1.6 ${brim * 0.6},1.4 0,2.4 ${-brim * 0.6},1.4`,
    ),
    crownStuff,
    {
      thick: 0.4,
      edge: 0.6,
      // The sides curl up and the front dips: the cosine part gives -0.54 at x 0 and about 0.22 at
      // either end, and the square takes off 1.85 at y 2.4.
      relief: (x, y) => -0.9 * Math.cos((x / brim) * 2) * 0.6 - 0.16 * (y + 1) ** 2,
    },
  )
  // A pinched crown is lowest in the middle of its top, a plain one highest there. With high 11.4
  // and a pinch, the corners reach -11.4 and the middle -10; with 9.4 and none, they reach -10 and
  // -10.4.
  const top = pinch
    ? `-5,${-high} 0,${-high + 1.4} 5,${-high}`
    : `-4,${-high - 0.6} 0,${-high - 1} 4,${-high - 0.6}`
  relief.fill(
    shape(`-8.8,-1! -8.2,${-high * 0.6} ${top} 8.2,${-high * 0.6} 8.8,-1! 0,0.9`),
    crownStuff,
    { puff: 5, thick: 0.3, edge: 0.6, lift: 0.5 },
  )
  // The dents start beside the dip in the top and run outwards on their way down, so only a
  // pinched crown gets them.
  if (pinch)
    for (const side of [1, -1])
      relief.fold(
        line(`${1.4 * side},${-high + 1.4} ${3.4 * side},${-high + 4} ${4.4 * side},${-high + 8}`),
        2,
        -1.3,
      )
  // Comes after the crown it wraps. The middle hangs lower than the ends, as a level ribbon looks
  // on a round hat seen from slightly above.
  relief.fill(band(line('-8.75,-3 0,-1.2 8.75,-3'), 1.3), fabrics.satin(ribbon), {
    thick: 0.2,
    edge: 0.4,
    cling: 0.85,
  })
  relief.fill(shape('5,-3.6! 8.6,-4.4! 8.4,-0.6! 5,-0.8!'), fabrics.satin(times(ribbon, 0.85)), {
    thick: 0.3,
    edge: 0.5,
    cling: 0.8,
  })
}

function umbrella(relief: Relief, colour: Colour) {
  const cloth: Material = { colour, shine: 0.22, rough: 0.4 }
  // Shaft and handle go before the canopy, whose panels hide the shaft above the hem.
  relief.fill(box(-0.4, -24, 0.8, 52, 0.3), stuffs.steel, { thick: 0.4, edge: 0.4 })
  relief.fill(
    band(line('0,24 0,34 -2.4,37.4 -5.2,35.6 -5.2,33'), 0.95),
    stuffs.wood(hex('#7d4f2c')),
    { puff: 0.8, thick: 0.3, edge: 0.5 },
  )
  // Where the ribs meet the hem. Neighbouring panels share an entry, and both work out that rib's
  // bend with the same formula, so their seams meet. Outer panels are narrower, 14 against 24 in
  // the middle, as on a round canopy seen from the side.
  const edge = [-46, -32, -12, 12, 32, 46]
  const tip: Point = [0, -32]
  for (let i = 0; i < 5; i++) {
    const [a, b] = [edge[i]!, edge[i + 1]!]
    // Hem height at x: 2 in the middle and about -7.3 at x 46, so the hem rises towards the sides.
    // Midway between two ribs the outline is pulled up a further 3.6, which scallops it.
    const low = (x: number) => 2 - 0.0022 * x * x * 2
    const middle = (a + b) / 2
    relief.fill(
      shape(
        `${tip[0]},${tip[1]}! ${b * 0.62},${tip[1] + 8.6 + Math.abs(b) * 0.06} ${b},${low(b)}! ${middle * 0.98},${low(middle) - 3.6} ${a},${low(a)}! ${a * 0.62},${tip[1] + 8.6 + Math.abs(a) * 0.06}`,
      ),
      { ...cloth, colour: times(colour, [0.95, 1.06, 1, 0.9, 0.8][i]!) },
      {
        thick: 0.3,
        edge: 0.5,
        lift: 6,
        relief: (x, y) => {
          // t goes from 0 at the tip to 1 at y 2, and u from about -1 to 1 between the two ribs at
          // that height. Math.max keeps u from dividing by zero at the tip. The cloth sags by up
          // to 1.6 * t midway between ribs, within one dome that spans the whole canopy.
          const t = (y - tip[1]) / 34
          const u = (x - middle * t) / ((b - a) * 0.5 * Math.max(0.1, t))
          return (
            14 * Math.sqrt(Math.max(0.05, 1 - (x / 50) ** 2)) - 1.6 * (1 - u * u) * t - y * 0.12
          )
        },
      },
    )
  }
  relief.fill(shape('-0.7,-31.4! 0,-36! 0.7,-31.4!'), stuffs.steel, {
    thick: 0.4,
    edge: 0.4,
    lift: 7,
  })
}

function headphones(relief: Relief, colour: Colour) {
  const shell = stuffs.plastic(colour)
  relief.fill(
    band(line('-8.4,-7 -8.6,-13 -5,-18.4 0,-19.8 5,-18.4 8.6,-13 8.4,-7'), 1.15),
    { ...stuffs.leather(times(colour, 0.85)) },
    { puff: 0.9, thick: 0.3, edge: 0.6 },
  )
  // Each side is built up as arm, cushion, shell and trim. The shell's centre is 1.7 further out
  // than the cushion's, so the cushion still shows on the inner side. The cups end close to y 0,
  // the foot.
  for (const side of [1, -1]) {
    relief.fill(band(line(`${8.5 * side},-12.6 ${8.7 * side},-7.4`), 0.42), stuffs.steel, {
      puff: 0.3,
      lift: 0.6,
    })
    relief.fill(oval(7.2 * side, -4.6, 2.8, 4.5), stuffs.leather(mix(colour, black, 0.55)), {
      puff: 2,
      lift: 0.4,
    })
    relief.fill(oval(8.9 * side, -4.6, 2.4, 4.2), shell, { puff: 2.2, lift: 1 })
    relief.fill(hoop(8.9 * side, -4.6, 1.7, 3.4, 0.1), { ...stuffs.steel }, { cling: 0.7 })
  }
}

function silkFan(relief: Relief, colour: Colour) {
  const wood = stuffs.wood(hex('#5f3a22'))
  // The handle goes before the disc, which hides its top between y 8 and 11.
  relief.fill(box(-0.45, 8, 0.9, 21, 0.4), wood, { puff: 0.5, thick: 0.2, edge: 0.4 })
  relief.fill(oval(0, -1.6, 13, 12.6), wood, { thick: 0.6, edge: 0.6 })
  // The silk is 0.5 smaller than the wood all round, and that leaves the rim.
  relief.fill(
    oval(0, -1.6, 12.5, 12.1),
    {
      colour: mix(colour, cream, 0.55),
      shine: 0.16,
      rough: 0.5,
      grain: (x, y) => 0.012 * (Math.sin(x * 14) + Math.sin(y * 14)),
      // Pale in the middle and nearer the full colour outwards: at 11 from 0,0, half of it is
      // mixed in.
      dye: (x, y, c) => mix(c, colour, Math.min(0.7, Math.hypot(x, y) / 22)),
    },
    { cling: 0 },
  )
  relief.fill(band(line('0,-1.6 0,10'), 0.14), wood, { cling: 0.4, thick: 0.1, edge: 0.1 })
  relief.fill(band(line('-11,5 -7,0.6 -3,-1 2,-5.4 7,-6'), 0.2), fabrics.satin(hex('#5b4632')), {
    thick: 0.12,
    edge: 0.2,
    cling: 0.8,
  })
  // The blossoms sit on and beside the branch, so they have to follow it.
  for (const [x, y, size] of [
    [-6, 1.4, 2],
    [-1, -3.6, 2.4],
    [5, -6.6, 1.8],
    [-9.4, 5, 1.3],
    [3, 2.4, 1.2],
  ] as const)
    bloom(relief, x, y, size, hex('#d8505a'))
  relief.fill(oval(0, 29, 0.7), stuffs.glaze(hex('#4f8a6b')), { puff: 0.6 })
  // i - 7 spreads the threads evenly about the middle one, and the added 0.6 and 0.8 make the
  // whole tassel swing to one side.
  for (let i = 0; i < 15; i++)
    relief.fill(
      band(line(`0,29.6 ${(i - 7) * 0.08 + 0.6},32 ${(i - 7) * 0.17 + 0.8},37`), 0.1),
      fabrics.cotton(times(colour, 0.7 + (i % 3) * 0.16)),
      { thick: 0.1, edge: 0.1 },
    )
}

function lipstick(relief: Relief, colour: Colour) {
  // Filled from the top down, each part covering the lower end of the one before: stick, gold
  // collar, case.
  relief.fill(
    shape('-0.86,-5.4! -0.84,-7.6 0.3,-8.9 0.86,-8.5! 0.86,-5.4!'),
    { colour, shine: 0.4, rough: 0.22 },
    {
      thick: 0.1,
      edge: 0.2,
      // round(0.9) gives half a cylinder, highest at x 0. Above y -7.4 it is flattened to 0.6, and
      // above -7.2 a slope across x is added, which makes the slanted tip.
      relief: (x, y) => round(0.9)(x, y) * (y < -7.4 ? 0.6 : 1) + (y < -7.2 ? x * 0.5 : 0),
    },
  )
  relief.fill(box(-0.98, -5.9, 1.96, 2.2, 0.06), stuffs.gold, {
    thick: 0.05,
    edge: 0.1,
    relief: round(1),
    lift: 0.1,
  })
  relief.fill(
    box(-1.16, -3.9, 2.32, 3.9, 0.08),
    { ...stuffs.smooth(black), shine: 0.9, rough: 0.08 },
    { thick: 0.05, edge: 0.1, relief: round(1.18), lift: 0.1 },
  )
  // round is given a little more than half the width, 1.19 against 1.17, so the sides keep some
  // height instead of dropping to its floor value.
  relief.fill(box(-1.17, -3.9, 2.34, 0.34), stuffs.gold, { relief: round(1.19), lift: 0.12 })
  // The cap stands beside the case on the same foot line, drawn around its own middle so that
  // round still fits.
  relief.at({ x: 3.6, y: 0 }, () => {
    relief.fill(
      box(-1.2, -4.6, 2.4, 4.6, 0.1),
      { ...stuffs.smooth(black), shine: 0.9, rough: 0.08 },
      { thick: 0.05, edge: 0.12, relief: round(1.22) },
    )
    relief.fill(box(-1.21, -0.5, 2.42, 0.3), stuffs.gold, { relief: round(1.23), lift: 0.03 })
  })
}

function lotion(relief: Relief, colour: Colour) {
  // The stem goes first, so the collar covers its lower end.
  relief.fill(box(-0.5, -18, 1, 3, 0.2), stuffs.gold, { relief: round(0.52) })
  relief.fill(
    shape('-3.9,-19.4! -3.6,-20.2 0,-20.5 1.6,-20! 1.6,-18! -1.4,-18.2 -3.6,-18.7!'),
    stuffs.gold,
    { thick: 0.3, edge: 0.5 },
  )
  relief.fill(box(-1.6, -16.2, 3.2, 2.4, 0.3), stuffs.gold, {
    relief: round(1.64),
    thick: 0.1,
    edge: 0.2,
  })
  // both is given one side only, from the top middle down to the bottom middle.
  relief.fill(
    both('0,-14.2 2.4,-14 3.5,-12.6 3.6,-1 3,0! 0,0.1'),
    { colour: mix(colour, cream, 0.3), shine: 0.6, rough: 0.1 },
    { relief: round(3.7), thick: 0.2, edge: 0.6 },
  )
  const print: Material = { colour: mix(colour, black, 0.45) }
  relief.fill(box(-2.1, -10.6, 4.2, 7.6, 0.1), { colour: hex('#f7f3ea') }, { cling: 1 })
  bloom(relief, 0, -8.2, 0.85, mix(colour, hex('#d8505a'), 0.4))
  // Starting at -w / 2 centres each line of print; the widest, 2.8, stays inside the 4.2 wide
  // label.
  for (const [y, w] of [
    [-5.6, 2.8],
    [-5, 2],
    [-4.1, 2.4],
  ] as const)
    relief.fill(box(-w / 2, y, w, 0.18), print, { cling: 1 })
}

function teapot(relief: Relief, colour: Colour) {
  const clay = stuffs.clay(colour)
  // Handle and spout come before the body, which covers the ends where they join it.
  relief.fill(band(line('5.6,-8 9.4,-9.4 10.6,-5.6 8,-2.2 5.4,-2.6'), 0.55), clay, {
    puff: 0.55,
    thick: 0.2,
    edge: 0.4,
  })
  // The spout narrows along its length, from 1.35 at t 0 to 0.6 at t 1.
  relief.fill(
    band(line('-5,-3.4 -8,-4.6 -9.4,-8.2 -10.8,-9.2'), (t) => 1.35 - 0.75 * t),
    clay,
    { puff: 0.8, thick: 0.2, edge: 0.4 },
  )
  relief.fill(both('0,-9 3,-8.8 6,-6.4 6.6,-3.6 4.4,-0.7 3.6,0! 0,0.2'), clay, {
    // Given two different ends, round also curves from top to bottom: the full 7.2 midway at y
    // -4.4, and about 5.6 at y 0. Its floors of 0.002 and 0.01 keep the square roots real for
    // points beyond the ends.
    relief: (x, y) => round(7.2, -11.4, 2.6)(x, y),
    thick: 0.1,
    edge: 0.3,
  })
  relief.fill(both('0,-10.4 2.2,-10 3.7,-8.8! 3.4,-8.3 0,-7.9'), clay, {
    relief: (x, y) => round(4, -11.6, -6.4)(x, y) * 0.9,
    lift: 1.4,
    thick: 0.1,
    edge: 0.2,
  })
  relief.fold(line('-3.6,-8.6 0,-7.9 3.6,-8.6'), 0.2, -0.16, { pulled: false })
  relief.fill(oval(0, -11, 0.85, 0.75), clay, { puff: 0.8, lift: 1.6 })
  // Each cup is drawn on its own foot at 0,0. The tea is 0.3 smaller than the mouth at either
  // side, which leaves a rim.
  const cup = (x: number, y: number) =>
    relief.at({ x, y }, () => {
      relief.fill(both('0,-2.4 2.1,-2.4! 1.7,-0.8 1,0! 0,0.1'), clay, {
        relief: round(2.3),
        thick: 0.1,
        edge: 0.2,
        lift: 1,
      })
      relief.fill(oval(0, -2.4, 2.1, 0.5), clay, { lift: 1 })
      relief.fill(
        oval(0, -2.34, 1.8, 0.38),
        { colour: hex('#a4622a'), shine: 0.9, rough: 0.04 },
        { lift: 1 },
      )
    })
  // The cups stand lower than the pot, so they look nearer. The shift of -1.6 in the teapot entry
  // brings them back up to about the foot line.
  cup(-5.4, 1.5)
  cup(7.2, 1.9)
}

function bear(relief: Relief, colour: Colour) {
  const plush: Material = {
    colour,
    fuzz: 1.5,
    // Two scales of noise make the pile: broad tufts of weight 0.16 and finer ones of 0.1.
    grain: (x, y) => 0.16 * noise(x * 2.6, y * 2.6) + 0.1 * noise(x * 5, y * 5),
    tone: (x, y) => 0.95 + 0.14 * noise(x * 2, y * 2),
  }
  // Keeps the plush's fuzz, grain and tone and changes only the colour.
  const pale = { ...plush, colour: mix(colour, cream, 0.6) }
  // puff falls back to the smaller radius, which makes a full ball. Muzzle, belly and pads pass
  // less, to stay flatter.
  const ball = (
    x: number,
    y: number,
    rx: number,
    ry: number,
    stuff = plush,
    lift = 0,
    puff = Math.min(rx, ry),
  ) => relief.fill(oval(x, y, rx, ry), stuff, { puff, lift })
  // The ears come first so that the head covers their inner parts. On the face, lift rises in the
  // order of drawing: head 4, muzzle 9, eyes 11.
  for (const side of [1, -1]) {
    ball(7 * side, -33.4, 3.4, 3.3)
    ball(7.1 * side, -33, 1.9, 1.8, pale, 1, 0.6)
  }
  ball(0, -10.4, 9, 10.4)
  for (const side of [1, -1]) {
    // turn takes the opposite sign to side, so the two arms lean symmetrically.
    relief.at({ x: 9.2 * side, y: -13.4, turn: 28 * -side }, () => ball(0, 0, 3.2, 7.2, plush, 2))
    ball(7.6 * side, -3.8, 4.9, 4.6, plush, 5)
    ball(7.8 * side, -3.4, 2.6, 2.5, pale, 7, 0.7)
  }
  ball(0, -9.4, 5.4, 6.4, pale, 3, 1.6)
  ball(0, -26, 10, 8.8, plush, 4, 8)
  ball(0, -23.2, 4.5, 3.5, pale, 9, 2.6)
  const bead = { colour: hex('#1c1614'), shine: 0.9, rough: 0.06 }
  for (const side of [1, -1])
    relief.fill(oval(4.1 * side, -27.4, 0.85), bead, { puff: 0.8, lift: 11 })
  relief.fill(shape('-1.5,-25 0,-25.4 1.5,-25 0,-23.4'), bead, { puff: 0.8, lift: 11 })
  relief.fill(band(line('0,-23.6 0,-22.4'), 0.14), { colour: bead.colour }, { cling: 0.7 })
  relief.fill(band(line('-1.6,-22 0,-22.5 1.6,-22'), 0.14), { colour: bead.colour }, { cling: 0.7 })
  const silk = fabrics.satin(hex('#b23a35'))
  for (const side of [1, -1])
    relief.fill(shape(`0,-17.6! ${4.6 * side},-20 ${5.4 * side},-16.6 ${4.4 * side},-15`), silk, {
      puff: 1.6,
      lift: 12,
    })
  // The knot follows the ribbon's halves, to hide where they meet at x 0.
  relief.fill(oval(0, -17.4, 1.1, 1.2), silk, { puff: 1, lift: 14 })
}

function bow(relief: Relief, material: Material) {
  // Tails come first, then loops, and the knot last of all, since it covers the middle where both
  // sides meet.
  for (const side of [1, -1]) {
    const put = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
    // The result of fill is kept so that the crease below can name this tail as the piece it
    // belongs to; the loop does the same.
    const tail = relief.fill(
      put(shape('0.4,0.6! 2.6,4.4 4.6,9.4! 3.2,8.8! 1.9,10.3! 1,5 -0.2,1!')),
      material,
      { thick: 0.3, edge: 0.5, relief: (x, y) => 0.35 * noise(x * 1.2, y / 4) },
    )
    relief.fold(put(line('0.6,1 1.8,4.4 3,8.4')), 0.8, 0.35, { on: tail })
    const loop = relief.fill(
      put(shape('0.4,-0.8! 3,-3.2 7,-3.8 8.2,-1.6 7.8,2 5,3 2.4,1.6 0.4,0.8!')),
      material,
      { puff: 1.5, thick: 0.25, edge: 0.5, lift: 0.3 },
    )
    // Creases fan out from the knot: for y -1.8 the line starts at -0.43, passes -1.26 and ends at
    // -1.8.
    for (const [y, high] of [
      [-1.8, 0.7],
      [0.2, 0.6],
      [1.6, 0.5],
    ] as const)
      relief.fold(put(line(`0.8,${y * 0.24} 3,${y * 0.7} 6.6,${y}`)), 1.1, high, { on: loop })
  }
  relief.fill(box(-1.05, -1.4, 2.1, 2.8, 0.8), material, {
    puff: 0.8,
    thick: 0.3,
    edge: 0.5,
    lift: 1,
  })
  for (const x of [-0.4, 0.3])
    relief.fold(line(`${x},-1.3 ${x + 0.15},0 ${x},1.3`), 0.25, -0.2, { pulled: false })
}

function scarf(relief: Relief, colour: Colour) {
  // The check needs a second colour that stands out: a bright scarf gets its own colour at 0.4, a
  // darker one gets cream.
  const cloth = printed(
    { ...fabrics.wool(colour), fuzz: 0.6 },
    'check',
    brightness(colour) > 0.5 ? times(colour, 0.4) : cream,
  )
  const fringe = (x: number, y: number, wide: number, turn: number) =>
    relief.at({ x, y, turn }, () => {
      // i / 23 runs from 0 to 1 over the 24 threads, so they span the full width, -6 to 6 for 12.
      // Every fourth thread is darker.
      for (let i = 0; i < 24; i++)
        relief.fill(
          band(
            line(
              `${(i / 23 - 0.5) * wide},0 ${(i / 23 - 0.5) * wide + noise(i, 2) * 0.3},3 ${(i / 23 - 0.5) * wide + noise(i, 7) * 0.7},5.6`,
            ),
            0.2,
          ),
          fabrics.wool(i % 4 ? colour : times(colour, 0.7)),
          { thick: 0.2, edge: 0.2 },
        )
    })
  const tail = (text: string, half: number, lift: number) => {
    const number = relief.fill(band(line(text), half), cloth, {
      thick: 1,
      edge: 1.6,
      lift,
      // Stretching y more than x, 12 against 7, draws the ripples out along the scarf.
      relief: (x, y) => clouds(x / 7, y / 12) * 1.1,
    })
    // Both creases reuse the tail's own line, moved 0.35 of half to the right and 0.4 to the left,
    // so they follow its bend.
    relief.fold(
      line(text).map(([x, y]) => [x + half * 0.35, y] as const),
      2,
      1,
      { on: number, pulled: false },
    )
    relief.fold(
      line(text).map(([x, y]) => [x - half * 0.4, y] as const),
      2,
      0.8,
      { on: number, pulled: false },
    )
  }
  // Each fringe goes before its tail, whose end then covers the tops of the threads. The second
  // tail has more lift, so it crosses over the first.
  fringe(-8.6, 31, 12, 4)
  tail('-4,-4 -7,12 -8.4,31', 6.4, 0)
  fringe(8, 24, 12, -6)
  tail('3,-4 6.4,10 7.8,24', 6.4, 1.4)
  // A ring closed as in hoop, but with the hole's centre 3 higher than the outer one. That leaves
  // 4.6 of cloth above the hole and 10.6 below it.
  const loop = relief.fill(
    [
      ...oval(0, -11, 16, 12),
      oval(0, -11, 16, 12)[0]!,
      oval(0, -14, 7, 4.4)[0]!,
      ...oval(0, -14, 7, 4.4).toReversed(),
    ],
    cloth,
    { puff: 4.6, thick: 0.8, edge: 1.4, lift: 3 },
  )
  for (const text of [
    '-14,-14 -8,-5 2,-2',
    '14,-15 9,-6 -1,-4',
    '-11,-8 -3,-2.4 7,-3',
    '-9,-19 0,-21 9,-19',
  ])
    relief.fold(line(text), 2.4, 1.3, { on: loop, pulled: false })
}

function gloves(relief: Relief, material: Material, mitten: boolean) {
  // Draws a single hand around 0,0. The pair comes from two calls, the second flipped and lifted
  // so that it lies over the first.
  const one = (x: number, turn: number, flip: boolean, lift: number) =>
    relief.at({ x, y: 0, turn, flip, lift }, () => {
      const { colour } = material
      const put = (text: string, puff = 1.2) =>
        relief.fill(shape(text), material, { puff, thick: 0.3, edge: 0.5 })
      // The thumb goes first, so the hand covers its root.
      put('3.6,1! 6.4,-1.6 7.6,-4.6 6.2,-5.4 4.4,-2.8 3,-1.4!')
      if (mitten) put('-4.4,9! -4.6,2 -4.8,-6 -2.4,-11 1.4,-11 3.9,-6 4.2,2 4,9!', 2.2)
      else {
        // u is a finger's middle and top its tip. Each finger is 2.2 wide, narrows to 1.4 and runs
        // down to y 2, below the palm's upper edge at -1.4, so the palm drawn next covers the
        // joints.
        for (const [u, top] of [
          [-3.6, -7.6],
          [-1.4, -9.6],
          [0.9, -9.8],
          [3.1, -8],
        ] as const)
          put(
            `${u - 1.1},2! ${u - 1.1},${top + 2} ${u - 0.7},${top} ${u + 0.7},${top} ${u + 1.1},${top + 2} ${u + 1.1},2!`,
            1,
          )
        put('-4.7,9! -4.8,1 -4.6,-1.4! 4.2,-1.4! 4.4,1 4.2,9!', 1.8)
        for (const u of [-2.6, 0, 2.5])
          stitches(relief, line(`${u},0 ${u},5`), times(colour, 0.6), 0.3, 0.05)
      }
      // The cuff is last, to lie over the open hem at y 9.
      relief.fill(
        band(line('-4.9,10 0,10.6 4.5,10'), 2),
        mitten
          ? fabrics.rib(mix(colour, cream, 0.7))
          : { colour: hex('#d8c9b4'), fuzz: 1, grain: (x, y) => 0.15 * noise(x * 4, y * 4) },
        { thick: 0.6, edge: 0.9, lift: 0.4 },
      )
    })
  one(-5.6, -10, false, 0)
  one(6, 12, true, 1)
}

function socks(relief: Relief, colour: Colour, { kids }: { kids: boolean }) {
  // This grain replaces any that rib brings. It depends on x alone, so the ridges run lengthwise,
  // about 0.63 apart.
  const cloth = { ...fabrics.rib(colour), grain: (x: number) => 0.03 * Math.abs(Math.sin(x * 5)) }
  // Chosen to contrast with the sock: blue-grey on light colours, cream on dark ones.
  const second = brightness(colour) > 0.5 ? hex('#5b6f86') : cream
  const one = (x: number, turn: number, lift: number, tone: Colour) =>
    relief.at({ x, y: 0, turn, lift }, () => {
      relief.fill(
        shape('-4,-13! 4,-13! 3.8,-2 4.6,3 10,6.4 11.6,10 9,12.4 2,12 -3.4,8.4 -4.4,2'),
        { ...cloth, colour: tone },
        { puff: 1.2, thick: 0.4, edge: 0.7 },
      )
      // The toe patch, and the heel patch after it, repeat points of the foot's outline, such as
      // 10,6.4 and 11.6,10, so the edges fall together. Change them along with it.
      relief.fill(
        shape('7.6,5! 10,6.4 11.6,10 9,12.4 5.8,12.3!'),
        { ...cloth, colour: second },
        { cling: 0.9 },
      )
      relief.fill(
        shape('-4.3,1! -0.6,4 -0.4,10.4! -3.4,8.4'),
        { ...cloth, colour: second },
        { cling: 0.9 },
      )
      relief.fill(box(-4.2, -13.4, 8.4, 4, 0.5), fabrics.rib(tone), {
        thick: 0.4,
        edge: 0.6,
        cling: 0.6,
      })
      for (const y of [-8, -6.6])
        relief.fill(band(line(`-4,${y} 4,${y}`), 0.4), { ...cloth, colour: second }, { cling: 1 })
      if (kids)
        for (const [u, v] of [
          [-1.6, -2],
          [1.8, -2],
          [0, 0.6],
        ] as const)
          relief.fill(oval(u, v, 0.8), { ...cloth, colour: hex('#d9622b') }, { cling: 1 })
    })
  one(-5, -8, 0, colour)
  one(3, 4, 1, colour)
}

function tie(relief: Relief, colour: Colour) {
  const silk = printed(fabrics.satin(colour), 'pinstripes', cream)
  // silk is spread first, so the grain and dye given here take the place of its own.
  const slanted: Material = {
    ...silk,
    grain: (x, y) => 0.01 * Math.sin((x + y) * 16),
    dye: (x, y, c) => {
      // Slanting stripes that repeat every 4.4 along x. Subtracting the floor keeps at from 0 up
      // to 1 even for negative positions: x 0, y -1 gives -0.18 and then 0.82, plain. x 0, y 0 is
      // cream, and x 1.1, y 0 gives 0.25, the thin gold line.
      const band = (x + y * 0.8) / 4.4
      const at = band - Math.floor(band)
      return at < 0.16 ? cream : at > 0.24 && at < 0.29 ? hex('#c59b4d') : c
    },
  }
  // The narrow end lies behind: first in order, darker, set to the right and 3 shorter than the
  // front.
  relief.fill(
    shape('-1.4,-26! 3,-26! 3.4,10 4.6,22! 2,25! 0,22.4!'),
    { ...slanted, colour: times(colour, 0.75) },
    { thick: 0.4, edge: 0.8 },
  )
  const front = relief.fill(shape('-2.1,-25.6! 2.1,-25.6! 4.4,22! 0,28! -4.4,22!'), slanted, {
    thick: 0.6,
    edge: 1.2,
    lift: 0.5,
    relief: (x, y) => noise(x / 4, y / 12) * 0.3,
  })
  relief.fold(line('-0.6,-25 -0.2,-18 0.4,-9'), 1.2, -0.7, { on: front })
  // The knot overlaps the top of the front by 0.2, so no gap shows between them.
  relief.fill(shape('-3,-32! 3,-32! 2.1,-25.4! -2.1,-25.4!'), slanted, {
    puff: 1,
    thick: 0.5,
    edge: 0.8,
    lift: 1,
  })
  for (const side of [1, -1])
    relief.fill(
      shape(`${2.8 * side},-32! ${6 * side},-35 ${7.4 * side},-34 ${3.2 * side},-29.4!`),
      slanted,
      { thick: 0.4, edge: 0.8 },
    )
}

/**
 * lies is either true or absent, and decides which kind the trinket becomes in things.
 */
type Trinket = {
  high: number
  wide: number
  lies?: true
  draw: (relief: Relief, colour: Colour) => void
}
const stands = (high: number, wide: number, draw: Trinket['draw']): Trinket => ({
  high,
  wide,
  draw,
})
const lies = (high: number, wide: number, draw: Trinket['draw']): Trinket => ({
  high,
  wide,
  draw,
  lies: true,
})

/**
 * No type is written on this object, so its keys stay known by name and can feed Design; the two
 * helpers check each entry instead.
 */
export const trinkets = {
  gemRing: stands(3.1, 2.6, (r, c) =>
    ring(r, mix(c, [1, 1, 1], 0.15), { metal: stuffs.gold, halo: true }),
  ),
  solitaire: stands(3.1, 2.4, (r) => ring(r, hex('#eaf1f8'), { metal: stuffs.steel, halo: false })),
  bangles: lies(8.4, 8.4, (r, c) => {
    // Two hoops slightly off each other, the right one lifted so that it crosses over the left.
    for (const [x, y, far] of [
      [-0.6, -0.3, 3.1],
      [0.5, 0.4, 3.2],
    ] as const)
      r.fill(hoop(x, y, far, far, 0.2), stuffs.rose, {
        puff: 0.24,
        thick: 0.1,
        edge: 0.2,
        lift: x > 0 ? 0.3 : 0,
      })
    for (let i = 0; i < 7; i++) {
      // The radius of 3.2 and the shift of 0.5, 0.4 repeat the second hoop's numbers, which keeps
      // the stones on its metal. They run along its top from -130 to -52 degrees.
      const [x, y] = polar(3.2, -130 + i * 13)
      gem(r, x + 0.5, y + 0.4, 0.26, i % 2 ? hex('#eef3f8') : c)
    }
    r.at({ x: 0.3, y: 1.6, scale: 0.8 }, () => ring(r, c, { metal: stuffs.rose, halo: true }))
  }),
  woodBeads: lies(16, 11, (r, c) => beads(r, { ...stuffs.wood(c), shine: 0.5, rough: 0.16 })),
  jadeBeads: lies(16, 11, (r, c) =>
    beads(
      r,
      {
        colour: mix(c, hex('#9fc0a4'), 0.4),
        shine: 0.6,
        rough: 0.08,
        // Where clouds falls below -0.5 the sum turns negative, and Math.max then leaves the
        // colour unmixed.
        dye: (x, y, k) => mix(k, hex('#eef2ea'), Math.max(0, 0.3 + 0.6 * clouds(x / 3, y / 3))),
      },
      { tassel: hex('#2f5a4a') },
    ),
  ),
  seedBeads: lies(16, 11, (r, c) =>
    beads(
      r,
      {
        colour: mix(c, cream, 0.5),
        shine: 0.35,
        rough: 0.25,
        dye: (x, y, k) => (noise(x * 3, y * 3) > 0.5 ? times(k, 0.45) : k),
      },
      { tassel: hex('#a9783c'), odd: stuffs.glaze(hex('#3f7f86')) },
    ),
  ),
  catSunglasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: true, dark: true })),
  sunglasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: false, dark: true })),
  glasses: lies(8, 16, (r, c) => spectacles(r, c, { cat: false, dark: false })),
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
  headphones: stands(21, 24, headphones),
  silkFan: lies(52, 28, (r, c) => r.at({ x: 0, y: -11 }, () => silkFan(r, c))),
  lipstick: stands(9, 7, (r, c) => r.at({ x: -1.4, y: 0 }, () => lipstick(r, c))),
  lotion: stands(21, 9, lotion),
  teapot: stands(14, 23, (r, c) => r.at({ x: 0, y: -1.6 }, () => teapot(r, c))),
  bear: stands(37, 26, bear),
  hairBow: lies(15, 17, (r, c) => r.at({ x: 0, y: -3 }, () => bow(r, fabrics.satin(c)))),
  velvetBow: lies(15, 17, (r, c) => r.at({ x: 0, y: -3 }, () => bow(r, fabrics.velvet(c)))),
  bridalBow: lies(15, 17, (r, c) =>
    r.at({ x: 0, y: -3 }, () => {
      bow(r, { ...fabrics.satin(c), shine: 0.6 })
      // The pearl at x 0 sits on the knot and gets the larger radius, 0.5 against 0.34, because
      // the test below is on x alone.
      for (const [x, y] of [
        [0, 0],
        [-1.8, 0.4],
        [1.9, 0.3],
        [-3.8, -1],
        [4, -1.1],
        [-2.9, 1.7],
        [3, 1.6],
      ] as const)
        r.fill(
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
