/*
 * Composes the wide pictures of a shop from grounds, goods and dolls. `banner`, `storefront` and
 * `salesroom` each paint a ground first, then the goods from the `Shown` list, then whatever lies
 * in front. How many of the goods are clothes decides between a rail or dolls and shelves or
 * podiums. Sizes derive from the picture's width and height, and `relief.at` turns them into the
 * units in which the single things are drawn.
 */
import { band, box, line, oval, shape } from './curves'
import { brightness, hex, mix, named, times } from './dyes'
import { stuffs } from './fabrics'
import { dollHead, hand, hanger, innerTop, windowDoll } from './figures'
import { cover, podium, props, room, surfaces, type Ground } from './grounds'
import { put } from './business'
import type { Colour, Material, Relief } from './relief'
import { foldedPiece } from './scenes'
import { things, type Design } from './things'
import type { Colour as Name } from '../colours'

/** Wide pictures of a shop: its banners, its front on the street, its room. */

export interface Shown {
  /**
   * A key into `things`, where the kind of the goods and the way to draw them are found.
   */
  design: Design
  colour: Name
}

/**
 * Drops everything but clothes and keeps the order. The callers use its length to choose an
 * arrangement, so goods of other kinds don't count there.
 */
const clothesOf = (shown: Shown[]) =>
  shown.flatMap(({ design, colour }) => {
    const thing = things[design]
    return thing.kind === 'clothes' ? [{ piece: thing.piece, colour: named(colour) }] : []
  })

/** Clothes on a rail, from the left to the right end, each half behind the next. */
export function rail(
  relief: Relief,
  shown: Shown[],
  from: number,
  to: number,
  y: number,
  high: number,
) {
  // Pieces that hang from the waist are left out, and the rest share the whole length. From 0 to
  // 600 five pieces get a gap of 120 and hang at 60, 180 and so on to 540.
  const pieces = clothesOf(shown).filter(({ piece }) => piece.hangs === 'shoulders')
  const gap = (to - from) / pieces.length
  // `high` is the height that 128 units of a garment's own measure take up.
  const scale = high / 128
  relief.fill(box(from - gap, y - 5 * scale, to - from + gap * 2, 3 * scale, scale), stuffs.brass, {
    puff: scale * 1.4,
    lift: 8 * scale,
  })
  // The rail is already there, so hangers and clothes come to lie over it. Each piece is narrowed
  // to 0.62, as if seen half from the side, and lifted a little above its neighbour.
  pieces.forEach(({ piece, colour }, i) =>
    relief.at(
      {
        x: from + (i + 0.5) * gap,
        y: y + 8.4 * scale,
        scale,
        narrow: 0.62,
        lift: i * 1.2,
        depth: 0.6,
      },
      () => piece.draw(relief, colour, { seed: i + 3, raise: 7, inside: () => hanger(relief) }),
    ),
  )
}

/** A doll in a shop window; its feet stand at the place. */
export function dressed(
  relief: Relief,
  { design, colour }: Shown,
  x: number,
  foot: number,
  scale: number,
  seed: number,
) {
  // Goods other than clothes paint nothing, not even the doll.
  const thing = things[design]
  if (thing.kind !== 'clothes') return
  const { piece } = thing
  const tone = hex('#e9e6e1')
  // With sleeves above 35 the doll gets no arms of its own; `wear` hands the garment a function
  // that draws the hands instead.
  const long = piece.sleeve > 35
  const waist = piece.hangs === 'waist'
  // The doll's feet are 147 units below its origin, so the frame starts that far above `foot`. The
  // shadow at 147 therefore falls right beneath them.
  relief.at({ x, y: foot - 147 * scale, scale, depth: 0.5 }, () => {
    relief.shade(oval(0, 147, 20, 2.4), 0.5, 2)
    windowDoll(relief, { tone, arms: !long && !waist })
    // Puts one garment on the doll. Anything wider than 21.5 at the half is narrowed to fit: a
    // half of 25 gives 0.86, one of 20 stays at 1. For pieces from the shoulders the head, and an
    // inner top if the piece is open, are drawn through `inside`, so that the garment can place
    // them behind its front.
    const wear = (design: Design, dye: Colour, y = 0, lift = 0) => {
      const one = things[design]
      if (one.kind !== 'clothes') return
      const below = one.piece.hangs === 'waist'
      relief.at({ x: 0, y, narrow: below ? 0.8 : Math.min(1, 21.5 / one.piece.half), lift }, () =>
        one.piece.draw(relief, dye, {
          seed,
          raise: 7,
          inside: below
            ? undefined
            : () => {
                dollHead(relief, tone)
                if (one.piece.open) innerTop(relief, hex('#f1ede5'))
              },
          hand: one.piece.sleeve > 35 ? (at, side) => hand(relief, at, side, tone) : undefined,
        }),
      )
    }
    // The second garment goes on first, since the shown one must lie over it. Trousers and skirts
    // get a turtleneck, a top gets chinos, and a piece that is `whole` gets nothing. The shown one
    // is also lifted by 5.
    if (waist) wear('turtleneck', hex('#4a4744'))
    else if (!piece.whole) wear('chinos', hex('#5b5954'), 36)
    wear(design, named(colour), waist ? 37 : 0, 5)
  })
}

export const slogans = [
  ['本周上新', '实拍现货 · 当天发出'],
  ['人气热卖', '回头客都在买'],
  ['关注有礼', '新款先看 · 老客专享'],
] as const

function slogan(relief: Relief, kind: number, colour: Colour) {
  const { width, height } = relief
  const [big, small] = slogans[kind % slogans.length]!
  // Dark ink on light grounds, light ink on dark ones. `colour` must therefore be that of the
  // ground actually behind the words.
  const ink = brightness(colour) > 0.62 ? '#3c2f28' : '#fdfaf5'
  relief.write(big, width * 0.06, height * 0.47, height * 0.165, {
    align: 'start',
    bold: true,
    colour: ink,
  })
  relief.write(small, width * 0.062, height * 0.64, height * 0.066, {
    align: 'start',
    colour: ink,
    opacity: 0.8,
  })
  // A short bar under the words, starting at almost the same left edge.
  relief.fill(box(width * 0.063, height * 0.72, width * 0.055, height * 0.012), {
    colour: hex('#d9562b'),
  })
}

/**
 * Three or more clothes are shown on a rail, on dolls or folded, depending on `kind`; with fewer
 * the goods stand on podiums whatever the kind. Everything keeps to the right, as the slogan takes
 * the left.
 */
export function banner(relief: Relief, shown: Shown[], wall: Ground, floor: Ground, kind: number) {
  const { width, height } = relief
  const clothes = clothesOf(shown).length > 2
  const tone = hex(wall.colour)
  if (clothes && kind === 0) {
    cover(relief, wall, kind)
    rail(relief, shown, width * 0.42, width * 0.98, height * 0.14, height * 1.08)
  } else if (clothes && kind === 1) {
    room(relief, wall, floor, height * 0.84, kind)
    // At `height / 200` a doll of 147 units takes up 73.5 percent of the height. Every second one
    // stands slightly lower, which breaks the row.
    shown
      .filter(({ design }) => things[design].kind === 'clothes')
      .slice(0, 3)
      .forEach((one, i) =>
        dressed(
          relief,
          one,
          width * (0.52 + i * 0.175),
          height * (0.98 + (i % 2) * 0.03),
          height / 200,
          i,
        ),
      )
  } else if (clothes) {
    cover(relief, floor, kind)
    // Long pieces are passed over unless they hang from the waist. The cut to three also keeps `i`
    // within the list of turns.
    clothesOf(shown)
      .filter(({ piece }) => piece.hangs === 'waist' || piece.length < 80)
      .slice(0, 3)
      .forEach(({ piece, colour }, i) =>
        relief.at(
          {
            x: width * (0.53 + i * 0.185),
            y: height * (0.17 + (i % 2) * 0.05),
            scale: height / 56,
            turn: [-5, 3, -3][i]!,
          },
          () => foldedPiece(relief, piece, colour, i + 2),
        ),
      )
    relief.at({ x: width * 0.4, y: height * 0.9, scale: height / 60, turn: -48 }, () =>
      props.eucalyptus(relief),
    )
    // Here the goods lie on the floor's surface and no wall is seen, so the ink is chosen by the
    // floor's colour and the call at the end must be skipped.
    return slogan(relief, kind, hex(floor.colour))
  } else {
    room(relief, wall, floor, height * 0.7, kind)
    const stands = shown.slice(0, 3)
    stands.forEach(({ design, colour }, i) => {
      const thing = things[design]
      // The places come from the index, so a garment among the first three leaves its place empty
      // and the others don't move up.
      if (thing.kind === 'clothes') return
      const x = width * (0.5 + i * 0.19)
      const foot = height * [0.8, 0.68, 0.84][i]!
      const wide = width * 0.085
      relief.at({ x, y: foot }, () =>
        podium(
          relief,
          wide,
          height * [0.12, 0.22, 0.1][i]!,
          mix(tone, hex(floor.colour), 0.4 + i * 0.2),
        ),
      )
      // The smaller factor wins, so the thing fits both half the picture's height and 90 percent
      // of the podium, whose full width is twice `wide`. With a height of 400, `wide` 85 and a
      // thing 20 wide and 10 high, that is the lesser of 20 and 7.65.
      const scale = Math.min((height * 0.5) / thing.high, (wide * 1.8) / thing.wide)
      // Things that lie are drawn about their middle and go up by half their height; the others
      // have their origin at the foot and stand a little before the podium's centre.
      relief.at(
        {
          x,
          y: thing.kind === 'lies' ? foot - (thing.high * scale) / 2 : foot + wide * 0.05,
          scale,
          depth: 0.25,
        },
        () => {
          relief.shade(oval(0, 0, thing.wide * 0.42, thing.wide * 0.04), 0.6, thing.wide * 0.03)
          thing.draw(relief, named(colour))
        },
      )
    })
  }
  slogan(relief, kind, tone)
}

const paints = ['#2f4a43', '#5b3a2e', '#314156', '#8a3f35', '#c9b89c', '#3a3a3c']

/** A shop on the street by day, with its name over the window. */
export function storefront(relief: Relief, name: string, shown: Shown[], seed: number) {
  const { width, height } = relief
  // The whole front is laid out on a width of 108 units, whatever the size of the picture.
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
  const foot = height * 0.9
  relief.at({ x: 0, y: 0, scale: unit, depth: 0.4 }, () => {
    // The street's level in units, so that the front reaches the ground at any proportion of the
    // picture.
    const low = foot / unit
    relief.fill(box(4, 9, 100, low - 9), paint, { thick: 1, edge: 1, lift: 1 })
    // Behind the glass it is warm and a little darker.
    const glow: Material = {
      colour: hex('#d9bf98'),
      // Brightest at y = 28, about 1.12, and fading downwards: 24 units lower the bell has fallen
      // to 0.18 and the tone to about 0.8. The sine adds faint upright bands.
      tone: (x, y) => 0.62 + 0.5 * Math.exp(-(((y - 28) / 24) ** 2)) + 0.1 * Math.sin(x / 9),
    }
    for (const [x, wide] of [
      [8, 56],
      [70, 30],
    ] as const) {
      // The window ends 8 units above the ground and the door 2, hence the different heights.
      relief.fill(box(x, 25, wide, low - (x === 8 ? 33 : 27)), glow)
      relief.shade(box(x, 25, wide, 3), 0.5, 2)
      relief.shade(box(x, 25, 2, low - 30), 0.4, 2)
    }
  })
  const dolls = shown.filter(({ design }) => things[design].kind === 'clothes')
  // The same 8 units as under the window's glass, so dolls and goods stand on its lower edge.
  const sill = foot - 8 * unit
  if (dolls.length > 1)
    dolls
      .slice(0, 3)
      .forEach((one, i) =>
        dressed(relief, one, (18 + i * 18) * unit, sill, (sill - 27 * unit) / 184, seed + i),
      )
  else
    shown.slice(0, 6).forEach(({ design, colour }, i) => {
      // Six goods in two rows of three. The upper row stands 21 units above the sill, and the
      // first thing of each row lays the board before anything is put on it.
      const row = Math.floor(i / 3)
      const y = sill - (1 - row) * 21 * unit
      if (i % 3 === 0)
        relief.fill(box(9 * unit, y, 54 * unit, unit), stuffs.wood(hex('#a87a4c')), {
          thick: unit * 0.4,
          edge: unit * 0.5,
        })
      put(relief, design, named(colour), (18 + (i % 3) * 18) * unit, y - 7.6 * unit, 14 * unit, {
        depth: 0.2,
      })
    })
  // The goods were placed in the picture's measure, so the frame of units is opened anew. Glass,
  // frames, sign and awning follow the goods because they are in front of them. For the first
  // streak `shift - 0.22` is negative, and `Math.max` holds its foot at the left edge of the pane.
  relief.at({ x: 0, y: 0, scale: unit, depth: 0.4 }, () => {
    const low = foot / unit
    // Panes mirror the sky across the street.
    for (const [x, wide] of [
      [8, 56],
      [70, 30],
    ] as const)
      for (const shift of [0.12, 0.5])
        relief.fill(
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
      relief.fill(box(x, y, w, h, 0.2), frame, { thick: 0.6, edge: 0.5, lift: 2 })
    for (const x of [82.6, 87.8])
      relief.fill(box(x - 0.4, low * 0.55, 0.8, 12, 0.4), stuffs.brass, { puff: 0.5, lift: 3 })
    relief.fill(
      box(73.4, 40, 8.6, 5, 0.3),
      { colour: hex('#f4efe6') },
      { thick: 0.2, edge: 0.3, lift: 2 },
    )
    relief.write('营业中', 77.7, 43.6, 2.4, { colour: '#b5482c', bold: true })
    // The sign.
    relief.fill(
      box(2, 7, 104, 14, 0.5),
      { ...paint, colour: mix(paint.colour, hex('#ffffff'), bright ? 0.3 : 0.05) },
      { thick: 1.2, edge: 1, lift: 5 },
    )
    relief.fill(band(line('4,9! 104,9! 104,19! 4,19! 4,9!'), 0.16), stuffs.brass, {
      thick: 0.2,
      edge: 0.2,
      cling: 0.8,
    })
    // Names of up to ten characters get the full 8 units, while 14 characters get 6. Spreading
    // counts a character beyond the basic plane once, where `length` would count two.
    const size = Math.min(8, 84 / [...name].length)
    // The baseline is put 0.36 of the size below 14, the middle of the sign, which centres the
    // characters by height.
    relief.write(name, 54, 14 + size * 0.36, size, {
      colour: bright ? '#4b3325' : '#f6e7c6',
      bold: true,
    })
    // The awning.
    for (let i = 0; i < 13; i++) {
      // Thirteen stripes of 8 units span 2 to 106, just as wide as the sign; the odd number gives
      // both ends the shop's paint.
      const stripe = i % 2 ? hex('#f2ece1') : mix(paint.colour, hex('#ffffff'), 0.12)
      relief.fill(
        shape(
          `${2 + i * 8},21! ${10 + i * 8},21! ${10 + i * 8},28.4! ${6 + i * 8},30.6 ${2 + i * 8},28.4!`,
        ),
        { colour: stripe, grain: (x, y) => 0.01 * Math.sin(x * 9) * Math.sin(y * 9) },
        { thick: 0.4, edge: 0.6, lift: 7, relief: (_x, y) => (y - 21) * 0.4 },
      )
    }
  })
  // The pavement covers whatever of the house wall lies below `foot`.
  relief.at({ x: 0, y: foot, scale: width / 1080, squeeze: 0.5 }, () =>
    relief.fill(box(-2, 0, 1090, 500), surfaces.tiles(hex('#b3aea5'))),
  )
  relief.shade(box(-40, foot - 8, width + 80, 16), 0.5, 10)
  // One plant at the window's left end and one in the narrow space between window and door.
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
  // The rail ends at 66 percent of the width; the shelves then begin at 74 of 108 units, right of
  // it. Without a rail they start at 8 and take the whole width.
  if (clothes.length > 2)
    rail(relief, shown, width * 0.06, width * 0.66, height * 0.2, height * 0.66)
  for (const [row, y] of [0.3, 0.47, 0.64].entries()) {
    const foot = height * y
    const from = clothes.length > 2 ? 74 : 8
    relief.fill(
      box(from * unit, foot, (104 - from) * unit, 1.4 * unit),
      stuffs.wood(hex('#a87a4c')),
      { thick: unit * 0.4, edge: unit * 0.4, lift: unit * 2 },
    )
    const many = clothes.length > 2 ? 2 : 5
    for (let i = 0; i < many; i++) {
      // Walks on from shelf to shelf and starts over when the goods run out. `shown` needs at
      // least one entry, as a remainder by 0 gives no index.
      const one = shown[(row * many + i) % shown.length]!
      const x = (from + 7 + i * ((96 - from) / many)) * unit
      const thing = things[one.design]
      // Clothes lie as piles of four, built up from the board, with colours borrowed from
      // neighbouring goods. Anything else is put there as itself.
      if (thing.kind === 'clothes')
        for (let n = 0; n < 4; n++)
          relief.fill(
            box(x - 5 * unit, foot - (n + 1) * 1.9 * unit, 11 * unit, 1.9 * unit, unit * 0.9),
            { colour: named(shown[(row + i + n) % shown.length]!.colour) },
            { puff: unit * 0.7, thick: unit * 0.2, edge: unit * 0.3 },
          )
      else
        put(relief, one.design, named(one.colour), x, foot - 5.6 * unit, 11 * unit, { depth: 0.2 })
    }
  }
  // The plant comes last, since it stands in front of the shelves.
  relief.at({ x: width * 0.93, y: height * 0.93, scale: unit * 1.2, depth: 0.3 }, () => {
    relief.shade(oval(0, 0, 6, 1), 0.6, 1.2)
    props.plant(relief)
  })
}
