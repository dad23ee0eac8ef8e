/*
 * Holds the shades and the drawing steps that the shoe builders share. Points arrive as numbers or
 * as coordinate text, are turned into curves and are laid on the caller's relief in the order of
 * the calls. Heights are negative, because y grows downwards and the floor is 0.
 */
import { band, line, oval, shape, type Curve } from '../camera/curves'
import { brightness, hex, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { stitches } from './trims'

/** Shoes from the side, toe to the right, in centimetres from the middle of the sole on the floor up. */

export const white = hex('#f1eee7')

export const dark = hex('#2a2625')

export const lining = hex('#d9c7ab')

/**
 * Colours brighter than 0.62 get grey and the others white, so that trim still shows on a pale
 * shoe.
 */
export const contrast = (colour: Colour) => (brightness(colour) > 0.62 ? hex('#8b8d90') : white)

/** Stretched leather: round over the foot, with a few creases where the toes bend. */
export function upper(
  relief: Relief,
  outline: Curve,
  material: Material,
  { puff = 4, bend = 0, thick = 0.3 } = {},
) {
  const number = relief.lay(outline, material, {
    puff,
    thick,
    edge: 0.7,
    relief: (x, y) => noise(x / 4, y / 3) * 0.12,
  })
  // A bend of 0 means no creases. With 6 they start at x 6, 7.4 and 8.7, lean back towards the
  // heel as they rise, and get weaker towards the toe.
  if (bend)
    for (const [dx, high] of [
      [0, 0.32],
      [1.4, 0.26],
      [2.7, 0.18],
    ] as const)
      relief.fold(
        line(`${bend + dx},-4 ${bend + dx - 1.2},-7 ${bend + dx - 2.6},-9.4`),
        0.8,
        high,
        { on: number, pulled: false },
      )
  return number
}

export const part = (relief: Relief, text: string, material: Material, thick = 0.22) =>
  relief.lay(shape(text), material, { thick, edge: 0.5, cling: 0.9 })

export const seam = (relief: Relief, text: string, colour: Colour) =>
  stitches(relief, line(text), colour, 0.3, 0.045)

export function laces(
  relief: Relief,
  from: readonly [number, number],
  to: readonly [number, number],
  count: number,
  colour: Colour,
  wide = 2.7,
) {
  const cord: Material = { colour, grain: (x, y) => 0.04 * Math.sin((x + y) * 12) }
  for (let i = 0; i < count; i++) {
    // Needs a count of at least 2, as 1 would divide 0 by 0. Five rows give 0, 0.25, 0.5, 0.75 and
    // 1.
    const t = i / (count - 1)
    const x = from[0] + (to[0] - from[0]) * t
    const y = from[1] + (to[1] - from[1]) * t
    relief.lay(
      band(
        line(
          `${x - wide * 0.55},${y - wide * 0.62} ${x - 0.2},${y - wide * 0.44} ${x + wide * 0.3},${y + wide * 0.42}`,
        ),
        0.36,
      ),
      cord,
      { thick: 0.35, edge: 0.35, cling: 0.5, lift: 0.1 },
    )
    relief.lay(
      oval(x + wide * 0.34, y + wide * 0.5, 0.26),
      { colour: times(colour, 0.3) },
      { cling: 0.9 },
    )
  }
  // The loose ends hang from the last row, with more lift than the cords they cross.
  const [x, y] = to
  for (const text of [
    `${x - 1},${y - 1.5} ${x + 1.6},${y - 3.6} ${x + 3.4},${y - 1.6} ${x + 0.4},${y - 0.9}`,
    `${x - 1},${y - 1.4} ${x - 2.6},${y - 0.2} ${x - 2},${y + 2.4} ${x - 0.4},${y - 0.6}`,
    `${x - 0.6},${y - 1.2} ${x + 2.4},${y + 0.6} ${x + 3},${y + 3}`,
  ])
    relief.lay(band(line(text), 0.26), cord, { thick: 0.35, edge: 0.3, cling: 0.5, lift: 0.25 })
}
