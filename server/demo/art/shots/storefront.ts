/*
 * Paints a shop twice: its front on the street and the room inside. Both measure in 108ths of the
 * picture's width, so the layout grows with it. Later layers cover earlier ones, which is why the
 * street view goes from the wall through the lit openings and the goods to the glass, the frames,
 * the sign and the awning. The seed picks paint and wall, while the goods decide between dolls and
 * boards in the window and between a rail and wider shelves inside.
 */
import { band, box, line, oval, shape } from '../camera/curves'
import { brightness, hex, mix, named, times } from '../camera/dyes'
import type { Material, Relief } from '../camera/relief'
import { stuffs } from '../products/stuffs'
import { things } from '../products/things'
import { put } from './businessShots'
import { cover, room, surfaces, type Ground } from './grounds'
import { props } from './props'
import { clothesOf, dressable, dressed, rail, type Shown } from './shopWindow'

const paints = ['#2f4a43', '#5b3a2e', '#314156', '#8a3f35', '#c9b89c', '#3a3a3c']

/** A shop on the street by day, with its name over the window. */
export function storefront(relief: Relief, name: string, shown: Shown[], seed: number) {
  const { width, height } = relief
  const unit = width / 108
  const paint: Material = {
    ...stuffs.smooth(hex(paints[seed % paints.length]!)),
    shine: 0.16,
    rough: 0.4,
  }
  const bright = brightness(paint.colour) > 0.6
  cover(
    relief,
    {
      surface: seed % 2 ? 'tiles' : 'plaster',
      colour: ['#cfc5b5', '#b9a48f', '#d8d4cc'][seed % 3]!,
    },
    seed,
  )
  // The shop meets the pavement here, and `low` below is the same height in units. In a square of
  // 1080 the unit is 10, foot is 972 and low is 97.2.
  const foot = height * 0.9
  relief.at({ x: 0, y: 0, scale: unit, depth: 0.4 }, () => {
    const low = foot / unit
    relief.lay(box(4, 9, 100, low - 9), paint, { thick: 1, edge: 1, lift: 1 })
    // Behind the glass it is warm and a little darker.
    const glow: Material = {
      colour: hex('#d9bf98'),
      // The light is strongest at 28, just under the top edge of the openings, where it reaches
      // 1.12 before the sine, and has sunk to about 0.80 by 52.
      tone: (x, y) => 0.62 + 0.5 * Math.exp(-(((y - 28) / 24) ** 2)) + 0.1 * Math.sin(x / 9),
    }
    for (const [x, wide] of [
      [8, 56],
      [70, 30],
    ] as const) {
      relief.lay(box(x, 25, wide, low - (x === 8 ? 33 : 27)), glow)
      relief.shade(box(x, 25, wide, 3), 0.5, 2)
      relief.shade(box(x, 25, 2, low - 30), 0.4, 2)
    }
  })
  const dolls = dressable(shown)
  const sill = foot - 8 * unit
  // With fewer than two dolls, the first six goods go on boards instead. The 184 in the scale is
  // the 147 that `dressed` keeps below the neck plus 37 above it, which puts the top of a figure
  // at 27 units.
  if (dolls.length > 1)
    dolls.forEach((one, i) =>
      dressed(relief, one, (18 + i * 18) * unit, sill, (sill - 27 * unit) / 184, seed + i),
    )
  else
    shown.slice(0, 6).forEach(({ design, colour }, i) => {
      // Goods 0 to 2 go on the upper board, 21 units over the sill, and 3 to 5 on the sill itself.
      // A board is laid with the first thing of its row, so a row without things has no board.
      const row = Math.floor(i / 3)
      const y = sill - (1 - row) * 21 * unit
      if (i % 3 === 0)
        relief.lay(box(9 * unit, y, 54 * unit, unit), stuffs.wood(hex('#a87a4c')), {
          thick: unit * 0.4,
          edge: unit * 0.5,
        })
      put(relief, design, named(colour), (18 + (i % 3) * 18) * unit, y - 7.6 * unit, 14 * unit, {
        depth: 0.2,
      })
    })
  // The glass comes after the goods so that its pale stripes lie over them. The stripes lean to
  // the left on their way down, and Math.max keeps the first one from leaving the pane.
  relief.at({ x: 0, y: 0, scale: unit, depth: 0.4 }, () => {
    const low = foot / unit
    // Panes mirror the sky across the street.
    for (const [x, wide] of [
      [8, 56],
      [70, 30],
    ] as const)
      for (const shift of [0.12, 0.5])
        relief.lay(
          shape(
            `${x + wide * shift},25! ${x + wide * (shift + 0.16)},25! ${x + wide * (shift - 0.06)},${low - 8}! ${x + wide * Math.max(0, shift - 0.22)},${low - 8}!`,
          ),
          { colour: hex('#ffffff') },
          { cling: 1, opacity: 0.09 },
        )
    const frame = { ...paint, colour: times(paint.colour, 0.9) }
    for (const [x, y, w, h] of [
      [7, 24, 58, 1.4],
      [7, low - 8.4, 58, 1.4],
      [7, 24, 1.4, low - 32],
      [63.6, 24, 1.4, low - 32],
      [69, 24, 32, 1.4],
      [69, 24, 1.6, low - 24],
      [99.4, 24, 1.6, low - 24],
      [84.4, 24, 1.4, low - 24],
      [70, low - 6, 30, 5.4],
    ] as const)
      relief.lay(box(x, y, w, h, 0.2), frame, { thick: 0.6, edge: 0.5, lift: 2 })
    for (const x of [82.6, 87.8])
      relief.lay(box(x - 0.4, low * 0.55, 0.8, 12, 0.4), stuffs.brass, { puff: 0.5, lift: 3 })
    relief.lay(
      box(73.4, 40, 8.6, 5, 0.3),
      { colour: hex('#f4efe6') },
      { thick: 0.2, edge: 0.3, lift: 2 },
    )
    relief.write('营业中', 77.7, 43.6, 2.4, { colour: '#b5482c', bold: true })
    // The sign.
    relief.lay(
      box(2, 7, 104, 14, 0.5),
      { ...paint, colour: mix(paint.colour, hex('#ffffff'), bright ? 0.3 : 0.05) },
      { thick: 1.2, edge: 1, lift: 5 },
    )
    relief.lay(band(line('4,9! 104,9! 104,19! 4,19! 4,9!'), 0.16), stuffs.brass, {
      thick: 0.2,
      edge: 0.2,
      cling: 0.8,
    })
    // Ten characters still fit at size 8; from eleven on the size shrinks, down to 6 for fourteen.
    // Spreading the name counts a character made of two code units once.
    const size = Math.min(8, 84 / [...name].length)
    relief.write(name, 54, 14 + size * 0.36, size, {
      colour: bright ? '#4b3325' : '#f6e7c6',
      bold: true,
    })
    // The awning.
    for (let i = 0; i < 13; i++) {
      const stripe = i % 2 ? hex('#f2ece1') : mix(paint.colour, hex('#ffffff'), 0.12)
      relief.lay(
        shape(
          `${2 + i * 8},21! ${10 + i * 8},21! ${10 + i * 8},28.4! ${6 + i * 8},30.6 ${2 + i * 8},28.4!`,
        ),
        { colour: stripe, grain: (x, y) => 0.01 * Math.sin(x * 9) * Math.sin(y * 9) },
        { thick: 0.4, edge: 0.6, lift: 7, relief: (_x, y) => (y - 21) * 0.4 },
      )
    }
  })
  relief.at({ x: 0, y: foot, scale: width / 1080, squeeze: 0.5 }, () =>
    relief.lay(box(-2, 0, 1090, 500), surfaces.tiles(hex('#b3aea5'))),
  )
  relief.shade(box(-40, foot - 8, width + 80, 16), 0.5, 10)
  for (const x of [4, 67])
    relief.at({ x: x * unit, y: foot + 4 * unit, scale: unit * 0.72, depth: 0.3 }, () => {
      relief.shade(oval(0, 0, 6, 1), 0.6, 1.2)
      props.plant(relief)
    })
}

/** Inside: a rail, shelves, a mirror. */
export function salesroom(
  relief: Relief,
  shown: Shown[],
  wall: Ground,
  floor: Ground,
  seed: number,
) {
  const { width, height } = relief
  room(relief, wall, floor, height * 0.82, seed)
  const unit = width / 108
  const clothes = clothesOf(shown)
  if (clothes.length > 2)
    rail(relief, shown, width * 0.06, width * 0.66, height * 0.2, height * 0.66)
  for (const [row, y] of [0.3, 0.47, 0.64].entries()) {
    const foot = height * y
    // More than two pieces of clothing bring a rail that ends at about 71 units, so the shelves
    // begin at 74 instead of 8 and have two places instead of five.
    const from = clothes.length > 2 ? 74 : 8
    relief.lay(
      box(from * unit, foot, (104 - from) * unit, 1.4 * unit),
      stuffs.wood(hex('#a87a4c')),
      { thick: unit * 0.4, edge: unit * 0.4, lift: unit * 2 },
    )
    const many = clothes.length > 2 ? 2 : 5
    for (let i = 0; i < many; i++) {
      // The count runs on from board to board and starts over when the goods run out, so `shown`
      // must hold at least one thing. With two places a board and five goods, the last place shows
      // the first one again.
      const one = shown[(row * many + i) % shown.length]!
      const x = (from + 7 + i * ((96 - from) / many)) * unit
      const thing = things[one.design]
      if (thing.kind === 'clothes')
        for (let n = 0; n < 4; n++)
          relief.lay(
            box(x - 5 * unit, foot - (n + 1) * 1.9 * unit, 11 * unit, 1.9 * unit, unit * 0.9),
            { colour: named(shown[(row + i + n) % shown.length]!.colour) },
            { puff: unit * 0.7, thick: unit * 0.2, edge: unit * 0.3 },
          )
      else
        put(relief, one.design, named(one.colour), x, foot - 5.6 * unit, 11 * unit, { depth: 0.2 })
    }
  }
  relief.at({ x: width * 0.93, y: height * 0.93, scale: unit * 1.2, depth: 0.3 }, () => {
    relief.shade(oval(0, 0, 6, 1), 0.6, 1.2)
    props.plant(relief)
  })
}
