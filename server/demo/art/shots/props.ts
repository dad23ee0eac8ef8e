/*
 * Draws small decorations, each by its own function and round its own origin, so that a caller
 * only has to place and scale them. Vase, plant and books stand on y = 0 and grow towards negative
 * y; the others are spread about or away from 0,0. Parts are laid from back to front, which hides
 * joints and stem ends. Irregularity comes from noise and remainders of the loop index, never from
 * chance, so a prop looks the same each time.
 */
import { band, box, line, oval, shape } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Relief } from '../camera/relief'
import { fabrics } from '../products/fabrics'
import { stuffs } from '../products/stuffs'

/** Small things that are laid beside products, in centimetres. */
export const props = {
  eucalyptus(relief: Relief) {
    const stem = line('0,0 8,-1.6 17,-1 27,2')
    relief.lay(
      band(stem, (t) => 0.28 - 0.14 * t),
      { colour: hex('#7c6a4d') },
      { thick: 0.3, edge: 0.3, lift: 0.6 },
    )
    for (let i = 1; i < 11; i++)
      for (const side of [1, -1]) {
        // The stem serves twice, as an outline and as a list of points to grow from. i / 11 stays
        // between 1/11 and 10/11, so the index cannot leave the list.
        const [x, y] = stem[Math.round((i / 11) * (stem.length - 1))]!
        const size = 2.9 - i * 0.14
        // The remainder of 1 scatters the greens without dice: for i = 5 the two leaves of the
        // pair get weights 0.05 and 0.65.
        const tone = mix(hex('#8aa08a'), hex('#6d8873'), (i * 0.37 + side * 0.2 + 1) % 1)
        // Towards the tip the leaves shrink from 2.76 to 1.5 and close in on the stem, from 60
        // degrees to 42.
        relief.at({ x, y, turn: side * (62 - i * 2) }, () => {
          const leaf = relief.lay(
            shape(
              `0,0! ${size * 0.6},${-size * 0.5} ${size * 1.4},${-size * 0.42} ${size * 1.8},0 ${size * 1.4},${size * 0.42} ${size * 0.6},${size * 0.5}`,
            ),
            { colour: tone, shine: 0.08, rough: 0.6 },
            { thick: 0.2, edge: 0.4, lift: 0.8, relief: (u, v) => 0.2 * Math.abs(v) + u * 0.1 },
          )
          relief.fold(
            [
              [0.2, 0],
              [size * 1.6, 0],
            ],
            0.2,
            -0.12,
            { on: leaf, pulled: false },
          )
        })
      }
  },
  driedFlowers(relief: Relief) {
    // Nine stems fan out from one point, from -110 to -70 degrees, give or take what the noise
    // adds.
    for (let i = 0; i < 9; i++)
      relief.at({ x: 0, y: 0, turn: -110 + i * 5 + noise(i * 3.3, 1) * 5 }, () => {
        const long = 22 + noise(i * 2.1, 4) * 5
        relief.lay(
          band(
            [
              [0, 0],
              [long, noise(i, 9)],
            ],
            0.13,
          ),
          { colour: hex('#a58b5f') },
          { thick: 0.15, edge: 0.2, lift: 0.4 },
        )
        // Blossoms are counted back from the tip and cover the last 9.3 cm of the stem.
        for (let n = 0; n < 16; n++)
          relief.lay(
            oval(long - n * 0.62, noise(n * 1.9, i) * 1.1, 0.5, 0.42),
            { colour: mix(hex('#e7cdb9'), hex('#c98f7c'), (n * 0.31 + i * 0.2) % 1) },
            { puff: 0.4, lift: 0.5 },
          )
      })
    // The band is laid last so that it ties over the stems.
    relief.lay(band(line('-1.8,-3.6 0,-4.4 1.8,-3.6'), 0.5), fabrics.cotton(hex('#d8c7ab')), {
      thick: 0.4,
      edge: 0.4,
      lift: 1,
    })
  },
  coffee(relief: Relief) {
    const china = stuffs.glaze(hex('#f3efe7'))
    relief.lay(oval(0, 0, 7.4), china, {
      thick: 0.7,
      edge: 1.6,
      // The saucer rises with the square of the distance, from 0 in the middle to about 0.66 at
      // its rim.
      relief: (x, y) => 0.012 * (x * x + y * y),
    })
    // The handle's ends lie near radius 4.2, where the cup laid next covers them.
    relief.lay(band(line('3.4,-2.4 6.2,-4 6.8,-2 4.2,-0.6'), 0.36), china, { puff: 0.4, lift: 3 })
    relief.lay(oval(0, 0, 4.2), china, { thick: 0.4, edge: 0.4, lift: 4 })
    relief.lay(
      oval(0, 0, 3.8),
      {
        colour: hex('#a8703f'),
        shine: 0.14,
        rough: 0.2,
        // Milk is drawn as a heart-shaped line and a rim. Adding |x| * 0.7 to y bends a circle of
        // radius 1.4 into a heart pointing down: at 0,2 the distance is exactly 1.4, so milk,
        // while at 0,0 it is 0.4 and the coffee stays.
        dye: (x, y, c) =>
          Math.abs(Math.hypot(x, y * 0.9 + Math.abs(x) * 0.7 - 0.4) - 1.4) < 0.42 ||
          Math.hypot(x, y) > 3.5
            ? hex('#ecd9bb')
            : c,
      },
      { lift: 2 },
    )
  },
  book(relief: Relief, colour = hex('#c7b7a0')) {
    relief.lay(
      box(-8.6, -11.4, 17.6, 23.2, 0.2),
      { colour: hex('#f4efe4'), grain: (x) => 0.04 * Math.sin(x * 30) },
      { thick: 0.4, edge: 0.3, lift: 0.6 },
    )
    // The cover sits 0.4 to the left of the pages, and its lower edge is 0.4 higher, so a strip of
    // paper shows on the right and below.
    relief.lay(
      box(-9, -12, 17.6, 23.4, 0.3),
      { colour, shine: 0.1, rough: 0.5 },
      { thick: 0.4, edge: 0.5, lift: 1 },
    )
    relief.lay(
      box(-6.4, -9, 12.4, 10.4, 0.1),
      { colour: mix(colour, [1, 1, 1], 0.45) },
      { cling: 1 },
    )
    relief.lay(oval(-0.2, -3.8, 3.4), { colour: mix(colour, hex('#b0553a'), 0.6) }, { cling: 1 })
    for (const [y, w] of [
      [4, 9],
      [5.8, 6],
    ] as const)
      relief.lay(box(-w / 2, y, w, 0.5), { colour: times(colour, 0.35) }, { cling: 1 })
  },
  perfume(relief: Relief) {
    relief.lay(
      box(-2.6, -3.2, 5.2, 7, 0.8),
      { colour: hex('#ecd3b8'), shine: 0.9, rough: 0.05 },
      { thick: 1.2, edge: 1, lift: 0.6 },
    )
    relief.lay(
      box(-2, -0.6, 4, 3.8, 0.4),
      { colour: hex('#dcae84'), shine: 0.6, rough: 0.1 },
      { cling: 0.6 },
    )
    // The cap comes last and overlaps the glass by 0.2, so no gap opens between them.
    relief.lay(box(-1.3, -5.6, 2.6, 2.6, 0.3), stuffs.gold, { thick: 0.9, edge: 0.7, lift: 0.4 })
  },
  tag(relief: Relief) {
    relief.lay(
      band(line('0,-3.4 1.4,-6.4 -0.6,-9 0.4,-11'), 0.09),
      { colour: hex('#d9cdb8') },
      { thick: 0.1, edge: 0.1, lift: 0.5 },
    )
    relief.lay(
      shape('-1.2,-4.6! 1.2,-4.6! 2.4,-3.2! 2.4,4.6! -2.4,4.6! -2.4,-3.2!'),
      { colour: hex('#c7a57a'), grain: (x, y) => 0.02 * noise(x * 9, y * 9) },
      { thick: 0.12, edge: 0.2, lift: 0.3 },
    )
    // The string was laid before the card and ends here at the hole, so the card hides the stretch
    // between hole and edge.
    relief.lay(oval(0, -3.3, 0.4), { colour: hex('#5b4630') }, { cling: 0.8 })
    for (const [y, w] of [
      [-0.6, 3],
      [0.5, 2],
      [2.6, 3.2],
    ] as const)
      relief.lay(box(-w / 2, y, w, 0.34), { colour: hex('#5b4630') }, { cling: 1 })
  },
  // The stems start at the mouth, 15 above the foot, and are drawn before the clay. Their seven
  // directions lie 13 degrees apart round the vertical.
  vase(relief: Relief, colour = hex('#e6ddd0')) {
    relief.at({ x: 0, y: -15 }, () => {
      for (let i = 0; i < 7; i++)
        relief.at({ x: 0, y: 0, turn: -90 + (i - 3) * 13 }, () => {
          const long = 17 + noise(i * 5.1, 2) * 5
          relief.lay(
            band(line(`0,0 ${long * 0.5},${(i - 3) * 0.4} ${long},${(i - 3) * 0.9}`), 0.14),
            { colour: hex('#b39a6b') },
            { thick: 0.15, edge: 0.2 },
          )
          for (let n = 0; n < 22; n++)
            relief.lay(
              oval(long - n * 0.36, (i - 3) * 0.8 + noise(n * 1.7, i * 3) * 1.5, 0.5, 0.3),
              { colour: mix(hex('#ead9bd'), hex('#cfae7f'), (n * 0.37) % 1) },
              { puff: 0.25, lift: 0.3 },
            )
        })
    })
    const clay = stuffs.clay(colour)
    // The roundness uses 5.3, a little more than the belly's half width of 5, so the edge keeps
    // some depth, about 1.7; the floor of 0.01 guards the root.
    relief.lay(
      shape('-1.7,-15! 1.7,-15! 1.8,-12 5,-8 4.6,-2 2.8,0! -2.8,0! -4.6,-2 -5,-8 -1.8,-12'),
      clay,
      { relief: (x) => 5.2 * Math.sqrt(Math.max(0.01, 1 - (x / 5.3) ** 2)), thick: 0.2, edge: 0.4 },
    )
  },
  plant(relief: Relief) {
    for (let i = 0; i < 34; i++) {
      const leaf = shape(`0,-0.4! 5,-1.5 ${9 + (i % 5)},0! 5,1.5 0,0.4!`)
      const green = mix(hex('#4f7350'), hex('#87a06a'), (i * 0.37) % 1)
      // Steps of 47 within 120 give 34 different directions, and leaves that follow each other
      // land far apart: i = 3 gives 141 % 120 = 21, so -129. The leaves start at -9, below the
      // pot's upper edge at -10, and the pot laid afterwards hides their ends.
      relief.at({ x: 0, y: -9, turn: -150 + ((i * 47) % 120) }, () =>
        relief.lay(
          leaf,
          { colour: green, shine: 0.14, rough: 0.4 },
          { thick: 0.3, edge: 0.5, lift: i * 0.1 },
        ),
      )
    }
    // half is where the roundness would reach zero. It is chosen slightly larger than the part
    // itself, 5.2 for a pot of 5 and 5.8 for a rim of 5.6.
    const round = (half: number) => (x: number) =>
      5 * Math.sqrt(Math.max(0.01, 1 - (x / half) ** 2))
    relief.lay(shape('-5,-10! 5,-10! 4,0! -4,0!'), stuffs.clay(hex('#b5704c')), {
      relief: round(5.2),
      thick: 0.3,
      edge: 0.4,
      lift: 2,
    })
    relief.lay(box(-5.6, -11, 11.2, 2.4, 0.4), stuffs.clay(hex('#c07b55')), {
      relief: round(5.8),
      thick: 0.3,
      edge: 0.4,
      lift: 2.4,
    })
  },
  books(relief: Relief) {
    for (const [y, x, wide, tone] of [
      [0, 0, 19, '#7d8f8a'],
      [-3, 0.6, 17.4, '#c9a27a'],
      [-5.4, -0.5, 16, '#ded5c5'],
    ] as const) {
      // Only the lowest book has y = 0 and is 3 thick. The others rest on the one below, -3 and
      // then -3 - 2.4 = -5.4, so a new thickness means new values of y. The pile ends at -7.8,
      // where the cup stands.
      const high = y ? 2.4 : 3
      relief.lay(box(x - wide / 2 + 0.5, y - high + 0.3, wide - 0.5, high - 0.6), {
        colour: hex('#f2ecdf'),
        grain: (_x, v) => 0.05 * Math.sin(v * 24),
      })
      // The outline is a cover seen from its end: two boards 0.34 thick joined by a rounded spine
      // on the left and open on the right. The pages keep 0.3 from top and bottom, so the boards
      // overlap them by 0.04 and no gap shows.
      relief.lay(
        shape(
          `${x + wide / 2},${y - high}! ${x - wide / 2 + 0.8},${y - high}! ${x - wide / 2},${y - high / 2} ${x - wide / 2 + 0.8},${y}! ${x + wide / 2},${y}! ${x + wide / 2},${y - 0.34}! ${x - wide / 2 + 1.2},${y - 0.34}! ${x - wide / 2 + 0.7},${y - high / 2} ${x - wide / 2 + 1.2},${y - high + 0.34}! ${x + wide / 2},${y - high + 0.34}!`,
        ),
        { colour: hex(tone), shine: 0.1, rough: 0.5 },
        { thick: 0.3, edge: 0.3, lift: 0.4 },
      )
    }
    const china = stuffs.glaze(hex('#efe9df'))
    relief.lay(band(line('2.6,-13 5.4,-12.8 5.2,-10 2.4,-9.6'), 0.42), china, { puff: 0.5 })
    relief.lay(shape('-3.4,-14.4! 3.4,-14.4! 3.1,-9.6 2,-7.9! -2,-7.9! -3.1,-9.6'), china, {
      relief: (x) => 3.4 * Math.sqrt(Math.max(0.01, 1 - (x / 3.5) ** 2)),
      thick: 0.1,
      edge: 0.3,
      lift: 1,
    })
    // The rim closes the top of the cup, and the smaller oval of coffee laid on it leaves a ring
    // of china.
    relief.lay(oval(0, -14.4, 3.4, 0.6), china, { lift: 1 })
    relief.lay(
      oval(0, -14.3, 3, 0.42),
      { colour: hex('#6d4326'), shine: 0.5, rough: 0.1 },
      { lift: 1 },
    )
  },
}

export type Prop = keyof typeof props
