/*
 * Paints what lies behind and under the products: it fills a picture with a wall or table
 * material, adds window light or leaf shadow, and builds a round stand. The materials are recipes,
 * functions of position that give height and tone. cover, room and leaves think in a picture 1080
 * wide and bring that to the real width with relief.width / 1080, while the table edge handed to
 * room is already in the picture's own units. Painting goes from back to front, so the wall comes
 * first and the leaf shadow after the things it falls upon.
 */
import { band, box, line, oval, shape, type Point } from '../camera/curves'
import { hex, mix } from '../camera/dyes'
import { dice, noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'

/** Walls and tables, measured in points of a picture 1080 wide. */

const whole = ({ width, height }: Relief) => box(-2, -2, width + 4, height + 4)

export const surfaces = {
  plaster: (colour: Colour): Material => ({
    colour,
    swell: (x, y) => 1.7 * noise(x / 130, y / 110) + 0.3 * noise(x / 23, y / 19),
    grain: (x, y) => 0.25 * noise(x / 4, y / 4),
  }),
  paper: (colour: Colour): Material => ({ colour, grain: (x, y) => 0.2 * noise(x / 3, y / 3) }),
  /** A bedsheet that somebody has smoothed by hand. */
  sheet: (colour: Colour): Material => ({
    colour,
    swell(x, y) {
      // u and v are x and y turned along the unit vector 0.8, 0.6, so the creases lie aslant
      // without being stretched.
      const u = x * 0.8 + y * 0.6
      const v = y * 0.8 - x * 0.6
      const bend = noise(x / 330, y / 330) * 1.3
      const fold = 1 - Math.abs(noise(u / 260 + bend, v / 900))
      const other = 1 - Math.abs(noise(v / 340 + 40 - bend, u / 1100))
      // 1 - |noise| peaks at 1 where the noise crosses zero, and the sixth power keeps only a
      // narrow crest there: 0.9 becomes 0.53, but 0.5 just 0.016.
      return 8 * fold ** 6 + 5 * other ** 6 + 5 * noise(x / 160, y / 130)
    },
    grain: (x, y) => 0.16 * noise(x / 2, y / 9) + 0.16 * noise(x / 9, y / 2),
  }),
  planks: (colour: Colour): Material => ({
    colour,
    shine: 0.1,
    rough: 0.5,
    // The groove is deepest, -2.6, where x is a multiple of 180; the factor 70 closes it 180 / 70,
    // about 2.6 points, to either side.
    grain: (x) => -2.6 * Math.max(0, 1 - Math.abs(x / 180 - Math.round(x / 180)) * 70),
    tone(x, y) {
      const plank = Math.round(x / 180)
      const own = noise(plank * 7.7, 3)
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
    tone(x, y) {
      const bend = noise(x / 260, y / 230)
      const vein = Math.abs(
        Math.sin((x * 0.7 + y) / 250 + 0.45 * bend + 0.09 * noise(x / 70, y / 60)),
      )
      const fine = Math.abs(
        Math.sin((x - y * 0.5) / 170 + 0.3 * bend + 0.07 * noise(x / 50 + 9, y / 40)),
      )
      // A vein shows only where its sine is close to zero: below 1/13 for the broad ones, below
      // 1/16 for the fine ones. In the middle of a broad vein the tone falls by 0.26, to about
      // 0.74.
      return 1 - 0.26 * Math.max(0, 1 - vein * 13) - 0.1 * Math.max(0, 1 - fine * 16) - 0.05 * bend
    },
  }),
  tiles: (colour: Colour): Material => ({
    colour,
    shine: 0.3,
    rough: 0.12,
    swell: (x, y) => 0.5 * noise(x / 40, y / 40),
    grain(x, y) {
      const edge = Math.min(
        Math.abs(x / 90 - Math.round(x / 90)),
        Math.abs(y / 90 - Math.round(y / 90)),
      )
      // edge is the distance to the nearest joint in tile widths. Height rises from 0 on the joint
      // to the full 3.4 at 1/22 of a tile, about 4 points away, and stays flat from there.
      return 3.4 * Math.min(1, edge * 22)
    },
    tone: (x, y) =>
      1 + 0.05 * noise(Math.floor(x / 90 + 0.5) * 7.1, Math.floor(y / 90 + 0.5) * 3.3),
  }),
  velvet: (colour: Colour): Material => ({
    colour,
    fuzz: 2,
    swell: (x, y) =>
      14 * noise((x * 0.8 + y * 0.6) / 300 + noise(x / 330, y / 330), (y * 0.8 - x * 0.6) / 800) +
      4 * noise(x / 130, y / 120),
    grain: (x, y) => 0.45 * noise(x / 3, y / 3),
  }),
} satisfies Record<string, (colour: Colour) => Material>

export type Surface = keyof typeof surfaces

export interface Ground {
  surface: Surface
  colour: string
  /** The light of a window or the shadow of leaves upon it. */
  light?: 'window' | 'leaves'
}

/**
 * The seed moves the pattern, not the covered area: the origin goes left by as much as the outline
 * goes right. Seed 10 gives 10 % 7 = 3, a shift of 180 points, so seeds that differ by 7 look
 * alike here.
 */
export function cover(relief: Relief, { surface, colour, light }: Ground, seed = 0) {
  const scale = relief.width / 1080
  relief.at({ x: -(seed % 7) * 60 * scale, y: 0, scale }, () =>
    relief.lay(
      whole(relief).map(([x, y]): Point => [x / scale + (seed % 7) * 60, y / scale]),
      surfaces[surface](hex(colour)),
    ),
  )
  // Leaf shadow is left out because it must also fall on things laid later; for that, leaves is
  // called once they are in place.
  if (light && light !== 'leaves') relief.at({ x: 0, y: 0, scale }, () => fall(relief, light, seed))
}

/** Things stand on a table before a wall; answers how high its edge lies. */
export function room(
  relief: Relief,
  { surface, colour, light }: Ground,
  floor: Ground,
  at: number,
  seed = 0,
) {
  cover(relief, { surface, colour, light }, seed)
  const { width, height } = relief
  const scale = width / 1080
  const top = hex(floor.colour)
  const board = surfaces[floor.surface](top)
  relief.shade(box(-60, at - 8 * scale, width + 120, 30 * scale), 0.3, 16 * scale)
  // The height is divided by 0.45 to make up for the squeeze. With width 1080, height 1350 and the
  // edge at 900, 450 / 0.45 + 4 = 1004, which squeezes back to 452 and just passes the lower
  // border.
  relief.at({ x: 0, y: at, scale, squeeze: 0.45 }, () =>
    relief.lay(box(-2, 0, 1084, (height - at) / scale / 0.45 + 4), {
      ...board,
      grain: board.grain && ((x, y) => board.grain!(x, y, 1) * 0.5),
    }),
  )
  relief.shade(box(-60, at - 6 * scale, width + 120, 14 * scale), 0.22, 12 * scale)
}

/** The shadow of a branch before the window, upon all that is in the picture. */
export function leaves(relief: Relief, seed: number) {
  relief.at({ x: 0, y: 0, scale: relief.width / 1080 }, () => fall(relief, 'leaves', seed))
}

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
      // Each pane is a slanted parallelogram, and both steps slant as well: the last one, column 1
      // and row 2, starts at 720, 790. The negative strength brightens, where shadows use a
      // positive one.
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
      // The order of the rolls is part of the result, since they draw on one seeded sequence. The
      // three branches start in separate strips: -40 to 260, 340 to 640 and 720 to 1020.
      const [x, y, turn] = [roll(-40, 260) + i * 380, roll(-80, 60), roll(30, 100)]
      relief.at({ x, y, turn }, () => {
        relief.shade(band(line('0,0 180,24 420,0'), 4), 0.2, 9)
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
  // wide is half the stand's width. The side bulges like a cylinder, 0.8 of wide at x = 0.6 *
  // wide, and the floor of 0.004 keeps the root from a negative number at the rim.
  const stone: Material = { colour, shine: 0.06, rough: 0.6 }
  relief.shade(oval(wide * 0.1, high, wide * 1.16, wide * 0.26), 0.42, wide * 0.13)
  relief.lay(
    [
      ...oval(0, 0, wide, wide * 0.2).slice(0, 29),
      ...oval(0, high, wide, wide * 0.2)
        .slice(0, 29)
        .toReversed(),
    ],
    stone,
    { relief: (x) => wide * Math.sqrt(Math.max(0.004, 1 - (x / wide) ** 2)) },
  )
  relief.lay(oval(0, 0, wide, wide * 0.2), { ...stone, colour: mix(colour, [1, 1, 1], 0.3) })
}
