/*
 * Paints the backgrounds that goods are shown against and the small things set beside them. Each
 * surface turns a colour into a `Material` whose functions compute relief and tone from a
 * position. `cover` spreads one such material over the whole picture and then lets light or shadow
 * fall on it; `room` calls `cover` for the wall and lays a flattened second surface before it. The
 * props and the podium draw in a frame of their own, so the caller places and sizes them with
 * `relief.at`. What is filled later lies over what came before, so the order of the calls decides
 * what hides what.
 */
import { band, box, line, oval, shape, type Point } from './curves'
import { hex, mix, times } from './dyes'
import { fabrics, stuffs } from './fabrics'
import { dice, noise } from './noise'
import type { Colour, Material, Relief } from './relief'

/** What goods hang before and lie or stand on. Everything here is measured in points of a picture 1080 wide. */

const whole = ({ width, height }: Relief) => box(-2, -2, width + 4, height + 4)

/**
 * One full swing for each step of 1 in x, so `wave(x / 5)` repeats every 5 points.
 */
const wave = (x: number) => Math.sin(x * 2 * Math.PI)

/**
 * Positions arrive in the frame that is active while filling, so the divisors are lengths in
 * points: noise over `x / 70` changes slowly, over `x / 4` quickly. `satisfies` checks the entries
 * without widening the keys, which keeps `Surface` a union of the exact names.
 */
export const surfaces = {
  plaster: (colour: Colour): Material => ({
    colour,
    swell: (x, y) => 2.2 * noise(x / 70, y / 60) + 0.9 * noise(x / 17, y / 14),
    grain: (x, y) => 0.25 * noise(x / 4, y / 4),
  }),
  paper: (colour: Colour): Material => ({ colour, grain: (x, y) => 0.2 * noise(x / 3, y / 3) }),
  /** A bedsheet that somebody has smoothed by hand. */
  sheet: (colour: Colour): Material => ({
    colour,
    // `u` and `v` are the position on axes turned by about 37 degrees, so that creases run aslant.
    // `1 - |noise|` reaches 1 where the noise crosses zero, and the sixth power narrows that line
    // into a sharp ridge: noise of 0 gives a height of 8, noise of 0.1 already just 8 × 0.9⁶,
    // about 4.3. `bend` shifts both sets of creases so that they don't run straight.
    swell(x, y) {
      const u = x * 0.8 + y * 0.6
      const v = y * 0.8 - x * 0.6
      const bend = noise(x / 330, y / 330) * 1.3
      const fold = 1 - Math.abs(noise(u / 260 + bend, v / 900))
      const other = 1 - Math.abs(noise(v / 340 + 40 - bend, u / 1100))
      return 8 * fold ** 6 + 5 * other ** 6 + 5 * noise(x / 160, y / 130)
    },
    grain: (x, y) => 0.35 * (wave(x / 5) + wave(y / 5)),
  }),
  planks: (colour: Colour): Material => ({
    colour,
    shine: 0.1,
    rough: 0.5,
    // A groove at each multiple of 180. It is 2.6 deep in its middle and has run out 180 / 70,
    // about 2.6 points, to either side; `Math.max` keeps the rest of the board level.
    grain: (x) => -2.6 * Math.max(0, 1 - Math.abs(x / 180 - Math.round(x / 180)) * 70),
    tone(x, y) {
      const plank = Math.round(x / 180)
      const own = noise(plank * 7.7, 3)
      // `x / 9` alone would give straight stripes about 57 points apart. The noise pushes them
      // sideways, and since it changes far more slowly in y than in x, the lines stay drawn out
      // along the board.
      const ring = Math.sin(
        x / 9 + 6 * noise(x / 60 + plank * 9, y / 420 + own * 9) + 2 * noise(x / 30, y / 160),
      )
      return 1 + 0.13 * own + 0.075 * ring + 0.07 * noise(x / 3, y / 70)
    },
  }),
  concrete: (colour: Colour): Material => ({
    colour,
    swell: (x, y) => 1.4 * noise(x / 120, y / 90),
    grain: (x, y) => 0.5 * noise(x / 6, y / 6),
    // Three layers of blotches about a middle of 1, each finer and weaker than the one before.
    tone: (x, y) =>
      1 +
      0.13 * noise(x / 210, y / 170) +
      0.07 * noise(x / 60, y / 50) +
      0.05 * noise(x / 8, y / 8),
  }),
  marble: (colour: Colour): Material => ({
    colour,
    shine: 0.22,
    rough: 0.18,
    // The sine is zero along winding lines, and its absolute value grows to both sides of them. `1
    // - vein * 13` is above zero just where `vein` is below 1/13, so a vein is a thin line that
    // darkens by 0.26 in its middle. The second set is thinner and paler, and runs across the
    // first; both share `bend` and so sway together.
    tone(x, y) {
      const bend = noise(x / 260, y / 230)
      const vein = Math.abs(
        Math.sin((x * 0.7 + y) / 250 + 1.5 * bend + 0.5 * noise(x / 70, y / 60)),
      )
      const fine = Math.abs(
        Math.sin((x - y * 0.5) / 170 + 1.7 * bend + 0.6 * noise(x / 50 + 9, y / 40)),
      )
      return 1 - 0.26 * Math.max(0, 1 - vein * 13) - 0.1 * Math.max(0, 1 - fine * 16) - 0.05 * bend
    },
  }),
  tiles: (colour: Colour): Material => ({
    colour,
    shine: 0.3,
    rough: 0.12,
    swell: (x, y) => 0.5 * noise(x / 40, y / 40),
    // `edge` is the distance to the nearest joint, measured in tiles. The height climbs from 0 in
    // the joint to 3.4 at 1/22 of a tile, about 4 points, and stays there, which gives flat tiles
    // with sloping rims.
    grain(x, y) {
      const edge = Math.min(
        Math.abs(x / 90 - Math.round(x / 90)),
        Math.abs(y / 90 - Math.round(y / 90)),
      )
      return 3.4 * Math.min(1, edge * 22)
    },
    tone: (x, y) =>
      1 + 0.05 * noise(Math.floor(x / 90 + 0.5) * 7.1, Math.floor(y / 90 + 0.5) * 3.3),
  }),
  velvet: (colour: Colour): Material => ({
    colour,
    fuzz: 2,
    // The inner noise displaces the place at which the outer one is read, so the folds wander.
    // They are longer one way than the other because one turned axis is divided by 300 and the
    // other by 800.
    swell: (x, y) =>
      14 * noise((x * 0.8 + y * 0.6) / 300 + noise(x / 330, y / 330), (y * 0.8 - x * 0.6) / 800) +
      4 * noise(x / 130, y / 120),
    grain: (x, y) => 0.45 * noise(x / 3, y / 3),
  }),
} satisfies Record<string, (colour: Colour) => Material>
export type Surface = keyof typeof surfaces

export interface Ground {
  surface: Surface
  /**
   * A hex colour, turned into a `Colour` by `hex` when the ground is painted.
   */
  colour: string
  /** The light of a window or the shadow of leaves upon it. */
  light?: 'window' | 'leaves'
}

/**
 * The seed slides the pattern sideways in seven steps of 60 points, so pictures on the same ground
 * differ. The frame moves left and the outline moves right by the same amount, hence the filled
 * area stays put. With a width of 540 and seed 3 the scale is 0.5 and the frame starts at -90; the
 * corner at -2 becomes -4 + 180 = 176, and 176 × 0.5 - 90 is -2 again.
 */
export function cover(relief: Relief, { surface, colour, light }: Ground, seed = 0) {
  const scale = relief.width / 1080
  relief.at({ x: -(seed % 7) * 60 * scale, y: 0, scale }, () =>
    relief.fill(
      whole(relief).map(([x, y]): Point => [x / scale + (seed % 7) * 60, y / scale]),
      surfaces[surface](hex(colour)),
    ),
  )
  // Light gets a frame without the shift, so its place doesn't depend on how far the pattern slid.
  relief.at({ x: 0, y: 0, scale }, () => fall(relief, light, seed))
}

/** Things stand on a table before a wall; answers how high its edge lies. */
export function room(
  relief: Relief,
  { surface, colour, light }: Ground,
  floor: Ground,
  at: number,
  seed = 0,
) {
  // The wall comes first, since `cover` fills the whole picture and would bury a table painted
  // before it. `at`, the height of the table's far edge, is in the picture's own measure and not
  // in points of 1080.
  cover(relief, { surface, colour, light }, seed)
  const { width, height } = relief
  const scale = width / 1080
  const top = hex(floor.colour)
  const board = surfaces[floor.surface](top)
  // Reaches from 8 above the edge to 22 below it. The table filled next covers the lower part,
  // which leaves a soft darkness on the wall.
  relief.shade(box(-60, at - 8 * scale, width + 120, 30 * scale), 0.3, 16 * scale)
  // The squeeze makes the table look seen from a low angle. The box must therefore be longer by
  // the same factor to reach the bottom: with 180 points left below `at` it is 180 / 0.45 + 4 =
  // 404 long. The grain is halved, and a surface without one, such as marble, stays without.
  relief.at({ x: 0, y: at, scale, squeeze: 0.45 }, () =>
    relief.fill(box(-2, 0, 1084, (height - at) / scale / 0.45 + 4), {
      ...board,
      grain: board.grain && ((x, y) => board.grain!(x, y, 1) * 0.5),
    }),
  )
  // This one follows the table and so darkens both sides of the edge.
  relief.shade(box(-60, at - 6 * scale, width + 120, 14 * scale), 0.22, 12 * scale)
}

/**
 * Without a light neither branch paints anything. The random numbers serve the leaves alone; the
 * window lies in the same place for every seed.
 */
function fall(relief: Relief, light: Ground['light'], seed: number) {
  const roll = dice(seed + 77)
  if (light === 'window')
    // The sun through the bars of a window.
    for (const [column, row] of [
      [0, 0],
      [1, 0],
      [0, 1],
      [1, 1],
      [0, 2],
      [1, 2],
    ] as const) {
      // Columns step by 270 and 90, rows by 60 and 380, so the slanted grid leans like the panes
      // themselves. A pane's sides are 240, 80 and 55, 340, and the difference of about 30 and 40
      // points is left unlit as the bars. The negative strength given to `shade` lightens instead
      // of darkening.
      const x = 330 + column * 270 + row * 60
      const y = -60 + row * 380 + column * 90
      relief.shade(
        [
          [x, y],
          [x + 240, y + 80],
          [x + 295, y + 420],
          [x + 55, y + 340],
        ],
        -0.26,
        9,
      )
    }
  if (light === 'leaves')
    for (let i = 0; i < 3; i++) {
      // Three twigs, 380 points apart before the random offset, each turned by 30 to 100 degrees.
      const [x, y, turn] = [roll(-40, 260) + i * 380, roll(-80, 60), roll(30, 100)]
      relief.at({ x, y, turn }, () => {
        relief.shade(band(line('0,0 180,24 420,0'), 4), 0.2, 9)
        // Nine pairs of leaves along a stem of 420 points. Towards the tip they get shorter, from
        // 144 to 96, and lie closer to the stem, from 55 to 31 degrees. The blur grows with `i`,
        // so later twigs look farther from the wall.
        for (let n = 1; n < 10; n++)
          for (const side of [1, -1])
            relief.at({ x: n * 42, y: 12, turn: side * (58 - n * 3) }, () =>
              relief.shade(shape(`0,0! 70,-17 ${150 - n * 6},0! 70,17`), 0.2, 6 + i * 3),
            )
      })
    }
}

/** A round stand for one thing; its upper side's middle is 0,0. */
export function podium(relief: Relief, wide: number, high: number, colour: Colour) {
  // `wide` is half the width, as the ovals take it for a radius.
  const stone: Material = { colour, shine: 0.06, rough: 0.6 }
  relief.shade(oval(wide * 0.1, high, wide * 1.16, wide * 0.26), 0.42, wide * 0.13)
  // The side joins the same stretch of the upper and the lower oval; the lower one is reversed so
  // that the outline runs round instead of crossing itself. The relief is that of a cylinder: with
  // `wide` 100 it is 100 in the middle and 80 at x = 60. The 0.004 keeps the root from a negative
  // number just beyond the rim.
  relief.fill(
    [
      ...oval(0, 0, wide, wide * 0.2).slice(0, 29),
      ...oval(0, high, wide, wide * 0.2)
        .slice(0, 29)
        .toReversed(),
    ],
    stone,
    { relief: (x) => wide * Math.sqrt(Math.max(0.004, 1 - (x / wide) ** 2)) },
  )
  // The upper face comes last, over the rim of the side, and is lighter because it faces up.
  relief.fill(oval(0, 0, wide, wide * 0.2), { ...stone, colour: mix(colour, [1, 1, 1], 0.3) })
}

/** Small things that are laid beside goods, in centimetres. */
export const props = {
  eucalyptus(relief: Relief) {
    const stem = line('0,0 8,-1.6 17,-1 27,2')
    relief.fill(
      band(stem, (t) => 0.28 - 0.14 * t),
      { colour: hex('#7c6a4d') },
      { thick: 0.3, edge: 0.3, lift: 0.6 },
    )
    for (let i = 1; i < 11; i++)
      for (const side of [1, -1]) {
        // Leaves sit at elevenths of the stem's list of points, so base and tip stay bare.
        const [x, y] = stem[Math.round((i / 11) * (stem.length - 1))]!
        const size = 2.9 - i * 0.14
        // The remainder scatters the shares without random numbers: the first pair gets 0.57 and
        // 0.17.
        const tone = mix(hex('#8aa08a'), hex('#6d8873'), (i * 0.37 + side * 0.2 + 1) % 1)
        relief.at({ x, y, turn: side * (62 - i * 2) }, () => {
          const leaf = relief.fill(
            shape(
              `0,0! ${size * 0.6},${-size * 0.5} ${size * 1.4},${-size * 0.42} ${size * 1.8},0 ${size * 1.4},${size * 0.42} ${size * 0.6},${size * 0.5}`,
            ),
            { colour: tone, shine: 0.08, rough: 0.6 },
            { thick: 0.2, edge: 0.4, lift: 0.8, relief: (u, v) => 0.2 * Math.abs(v) + u * 0.1 },
          )
          // The midrib is creased into the leaf just filled, which is why the result of `fill` is
          // kept.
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
  // The stalks fan out from a common foot at 0,0. Turns near -90 point upwards, because y grows
  // downwards.
  driedFlowers(relief: Relief) {
    for (let i = 0; i < 9; i++)
      relief.at({ x: 0, y: 0, turn: -110 + i * 5 + noise(i * 3.3, 1) * 5 }, () => {
        const long = 22 + noise(i * 2.1, 4) * 5
        relief.fill(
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
        // Blossoms go from the tip back in steps of 0.62, covering the last 9.3 centimetres.
        for (let n = 0; n < 16; n++)
          relief.fill(
            oval(long - n * 0.62, noise(n * 1.9, i) * 1.1, 0.5, 0.42),
            { colour: mix(hex('#e7cdb9'), hex('#c98f7c'), (n * 0.31 + i * 0.2) % 1) },
            { puff: 0.4, lift: 0.5 },
          )
      })
    // The ribbon follows all stalks, so that it wraps over them.
    relief.fill(band(line('-1.8,-3.6 0,-4.4 1.8,-3.6'), 0.5), fabrics.cotton(hex('#d8c7ab')), {
      thick: 0.4,
      edge: 0.4,
      lift: 1,
    })
  },
  // Built from below: saucer, handle, cup, drink. The cup must follow the handle to cover its
  // inner ends.
  coffee(relief: Relief) {
    const china = stuffs.glaze(hex('#f3efe7'))
    relief.fill(oval(0, 0, 7.4), china, {
      thick: 0.7,
      edge: 1.6,
      // A shallow bowl that rises with the square of the distance, to about 0.66 at the rim.
      relief: (x, y) => 0.012 * (x * x + y * y),
    })
    relief.fill(band(line('3.4,-2.4 6.2,-4 6.8,-2 4.2,-0.6'), 0.36), china, { puff: 0.4, lift: 3 })
    relief.fill(oval(0, 0, 4.2), china, { thick: 0.4, edge: 0.4, lift: 4 })
    relief.fill(
      oval(0, 0, 3.8),
      {
        colour: hex('#a8703f'),
        shine: 0.14,
        rough: 0.2,
        // Milk is where the distorted distance lies within 0.42 of 1.4, or near the rim beyond
        // 3.5. Adding `|x|` bends the ring into a heart. At 0,2 the second term is 1.8 - 0.4 =
        // 1.4, which is on the line; at 0,0 it is -0.4 and the dye `c` is kept.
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
    relief.fill(
      box(-8.6, -11.4, 17.6, 23.2, 0.2),
      { colour: hex('#f4efe4'), grain: (x) => 0.04 * Math.sin(x * 30) },
      { thick: 0.4, edge: 0.3, lift: 0.6 },
    )
    // The cover lies 0.4 further left and ends 0.4 higher than the pages, so a strip of paper
    // shows at the right and below.
    relief.fill(
      box(-9, -12, 17.6, 23.4, 0.3),
      { colour, shine: 0.1, rough: 0.5 },
      { thick: 0.4, edge: 0.5, lift: 1 },
    )
    relief.fill(
      box(-6.4, -9, 12.4, 10.4, 0.1),
      { colour: mix(colour, [1, 1, 1], 0.45) },
      { cling: 1 },
    )
    relief.fill(oval(-0.2, -3.8, 3.4), { colour: mix(colour, hex('#b0553a'), 0.6) }, { cling: 1 })
    for (const [y, w] of [
      [4, 9],
      [5.8, 6],
    ] as const)
      relief.fill(box(-w / 2, y, w, 0.5), { colour: times(colour, 0.35) }, { cling: 1 })
  },
  perfume(relief: Relief) {
    relief.fill(
      box(-2.6, -3.2, 5.2, 7, 0.8),
      { colour: hex('#ecd3b8'), shine: 0.9, rough: 0.05 },
      { thick: 1.2, edge: 1, lift: 0.6 },
    )
    relief.fill(
      box(-2, -0.6, 4, 3.8, 0.4),
      { colour: hex('#dcae84'), shine: 0.6, rough: 0.1 },
      { cling: 0.6 },
    )
    // The cap reaches down to -3 and thus overlaps the shoulder of the bottle, which begins at
    // -3.2.
    relief.fill(box(-1.3, -5.6, 2.6, 2.6, 0.3), stuffs.gold, { thick: 0.9, edge: 0.7, lift: 0.4 })
  },
  tag(relief: Relief) {
    relief.fill(
      band(line('0,-3.4 1.4,-6.4 -0.6,-9 0.4,-11'), 0.09),
      { colour: hex('#d9cdb8') },
      { thick: 0.1, edge: 0.1, lift: 0.5 },
    )
    // The card follows the string and hides its lowest piece, from -4.6 to -3.4.
    relief.fill(
      shape('-1.2,-4.6! 1.2,-4.6! 2.4,-3.2! 2.4,4.6! -2.4,4.6! -2.4,-3.2!'),
      { colour: hex('#c7a57a'), grain: (x, y) => 0.02 * noise(x * 9, y * 9) },
      { thick: 0.12, edge: 0.2, lift: 0.3 },
    )
    relief.fill(oval(0, -3.3, 0.4), { colour: hex('#5b4630') }, { cling: 0.8 })
    for (const [y, w] of [
      [-0.6, 3],
      [0.5, 2],
      [2.6, 3.2],
    ] as const)
      relief.fill(box(-w / 2, y, w, 0.34), { colour: hex('#5b4630') }, { cling: 1 })
  },
  vase(relief: Relief, colour = hex('#e6ddd0')) {
    // The frame is moved to the mouth of the vase, 15 above its foot. The stalks start there and
    // spread from -129 to -51 degrees.
    relief.at({ x: 0, y: -15 }, () => {
      for (let i = 0; i < 7; i++)
        relief.at({ x: 0, y: 0, turn: -90 + (i - 3) * 13 }, () => {
          const long = 17 + noise(i * 5.1, 2) * 5
          relief.fill(
            band(line(`0,0 ${long * 0.5},${(i - 3) * 0.4} ${long},${(i - 3) * 0.9}`), 0.14),
            { colour: hex('#b39a6b') },
            { thick: 0.15, edge: 0.2 },
          )
          for (let n = 0; n < 22; n++)
            relief.fill(
              oval(long - n * 0.36, (i - 3) * 0.8 + noise(n * 1.7, i * 3) * 1.5, 0.5, 0.3),
              { colour: mix(hex('#ead9bd'), hex('#cfae7f'), (n * 0.37) % 1) },
              { puff: 0.25, lift: 0.3 },
            )
        })
    })
    const clay = stuffs.clay(colour)
    // The curve is reckoned with 5.3, a little more than the widest half of 5, so the belly still
    // has depth at its outline.
    relief.fill(
      shape('-1.7,-15! 1.7,-15! 1.8,-12 5,-8 4.6,-2 2.8,0! -2.8,0! -4.6,-2 -5,-8 -1.8,-12'),
      clay,
      { relief: (x) => 5.2 * Math.sqrt(Math.max(0.01, 1 - (x / 5.3) ** 2)), thick: 0.2, edge: 0.4 },
    )
  },
  plant(relief: Relief) {
    // Stepping by 47 within 120 scatters the leaves between -150 and -31 degrees: -150, -103, -56,
    // -129 and so on. As 47 and 120 share no divisor, no angle recurs among the 34. The growing
    // lift lays each leaf over the earlier ones, and the pot filled afterwards hides where they
    // start.
    for (let i = 0; i < 34; i++) {
      const leaf = shape(`0,-0.4! 5,-1.5 ${9 + (i % 5)},0! 5,1.5 0,0.4!`)
      const green = mix(hex('#4f7350'), hex('#87a06a'), (i * 0.37) % 1)
      relief.at({ x: 0, y: -9, turn: -150 + ((i * 47) % 120) }, () =>
        relief.fill(
          leaf,
          { colour: green, shine: 0.14, rough: 0.4 },
          { thick: 0.3, edge: 0.5, lift: i * 0.1 },
        ),
      )
    }
    // `half` is slightly more than the half width of the part, so the rounding doesn't drop to
    // nothing at its sides.
    const round = (half: number) => (x: number) =>
      5 * Math.sqrt(Math.max(0.01, 1 - (x / half) ** 2))
    relief.fill(shape('-5,-10! 5,-10! 4,0! -4,0!'), stuffs.clay(hex('#b5704c')), {
      relief: round(5.2),
      thick: 0.3,
      edge: 0.4,
      lift: 2,
    })
    relief.fill(box(-5.6, -11, 11.2, 2.4, 0.4), stuffs.clay(hex('#c07b55')), {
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
      // `y` is the underside of a book and must equal the top of the one below: 0 - 3 = -3, then
      // -3 - 2.4 = -5.4. The pile ends at -7.8, and the cup's bottom at -7.9 depends on it.
      const high = y ? 2.4 : 3
      relief.fill(box(x - wide / 2 + 0.5, y - high + 0.3, wide - 0.5, high - 0.6), {
        colour: hex('#f2ecdf'),
        grain: (_x, v) => 0.05 * Math.sin(v * 24),
      })
      // The cover is a thin bracket, 0.34 thick, closed at the spine on the left and open on the
      // right, where the pages show through.
      relief.fill(
        shape(
          `${x + wide / 2},${y - high}! ${x - wide / 2 + 0.8},${y - high}! ${x - wide / 2},${y - high / 2} ${x - wide / 2 + 0.8},${y}! ${x + wide / 2},${y}! ${x + wide / 2},${y - 0.34}! ${x - wide / 2 + 1.2},${y - 0.34}! ${x - wide / 2 + 0.7},${y - high / 2} ${x - wide / 2 + 1.2},${y - high + 0.34}! ${x + wide / 2},${y - high + 0.34}!`,
        ),
        { colour: hex(tone), shine: 0.1, rough: 0.5 },
        { thick: 0.3, edge: 0.3, lift: 0.4 },
      )
    }
    const china = stuffs.glaze(hex('#efe9df'))
    relief.fill(band(line('2.6,-13 5.4,-12.8 5.2,-10 2.4,-9.6'), 0.42), china, { puff: 0.5 })
    relief.fill(shape('-3.4,-14.4! 3.4,-14.4! 3.1,-9.6 2,-7.9! -2,-7.9! -3.1,-9.6'), china, {
      relief: (x) => 3.4 * Math.sqrt(Math.max(0.01, 1 - (x / 3.5) ** 2)),
      thick: 0.1,
      edge: 0.3,
      lift: 1,
    })
    relief.fill(oval(0, -14.4, 3.4, 0.6), china, { lift: 1 })
    relief.fill(
      oval(0, -14.3, 3, 0.42),
      { colour: hex('#6d4326'), shine: 0.5, rough: 0.1 },
      { lift: 1 },
    )
  },
}
export type Prop = keyof typeof props
