/*
 * Draws the pictures a shop takes around a sale: packing, stacked parcels, stocked shelves, a
 * delivered parcel, a size label and a tape measure. Each shot covers the background, derives a
 * unit from the picture's width and then works in those units inside `relief.at`, so it scales
 * with the picture. Things are laid from back to front, and that order decides what hides what.
 * `seed` picks tilts, colours and sizes by remainder, so equal input takes the same choices. `put`
 * places a product by its middle for the shots that show one lying down.
 */
import { band, box, line, oval, shape } from '../camera/curves'
import { hex, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from '../products/fabrics'
import { stuffs } from '../products/stuffs'
import { sizesOf, things, type Design } from '../products/things'
import { foldedPiece } from './folded'
import { cover, surfaces, type Ground } from './grounds'
import { bars, card, ink, paper, parcel, tapeRoll, thanks } from './parcels'
import { props } from './props'

export interface Business {
  design: Design
  /**
   * Needs at least one entry: shots read the first without a check, and the shelf takes remainders
   * by the length.
   */
  colours: Colour[]
  shop: string
  ground: Ground
  floor: Ground
  /**
   * A whole number, zero or more, because its remainders serve as list indexes; a negative one
   * would miss the list.
   */
  seed: number
}

/** Lays a product down, so that its longer side has the given length. */
export function put(
  relief: Relief,
  design: Design,
  colour: Colour,
  x: number,
  y: number,
  size: number,
  { turn = 0, seed = 1, folded = false, depth = 1 } = {},
) {
  const thing = things[design]
  if (thing.kind === 'clothes') {
    if (folded)
      relief.at({ x, y: y - size / 2, scale: size / 36, turn }, () =>
        foldedPiece(relief, thing.piece, colour, seed),
      )
    else {
      const scale = size / Math.max(thing.piece.length, thing.piece.wide)
      relief.at({ x, y: y - (thing.piece.length * scale) / 2, scale, turn }, () =>
        thing.piece.draw(relief, colour, { seed, flat: true, raise: 20 }),
      )
    }
    return
  }
  // Lying things are drawn around their middle and the others upwards from their foot, so only the
  // latter are moved down by half their height. A standing thing 20 high and 10 wide at size 100
  // gets scale 5 and its foot at y + 50.
  const scale = size / Math.max(thing.high, thing.wide)
  relief.at(
    { x, y: y + (thing.kind === 'lies' ? 0 : (thing.high * scale) / 2), scale, turn, depth },
    () => thing.draw(relief, colour),
  )
}

export const businessShots = {
  /** Just before the box is closed. */
  packing({ relief, design, colours, shop, floor, seed }: Business & { relief: Relief }) {
    cover(relief, { ...floor, surface: 'planks', colour: '#b58f66' }, seed)
    // The picture is 64 units wide and the box 42, which leaves 11 units on either side before the
    // tilt.
    const unit = relief.width / 64
    relief.at(
      { x: relief.width / 2, y: relief.height / 2, scale: unit, turn: seed % 2 ? -4 : 5 },
      () => {
        const kraft = card()
        relief.lay(box(-21, -25, 42, 50, 0.4), kraft, { thick: 0.6, edge: 0.8, lift: 3 })
        // The darker sheet inside the first leaves a rim 1.4 units wide, which reads as the wall
        // of an open box; the shade below it is the shadow of the upper wall.
        relief.lay(box(-19.6, -23.6, 39.2, 47.2, 0.3), {
          ...kraft,
          colour: times(kraft.colour, 0.55),
        })
        relief.shade(box(-19.6, -23.6, 39.2, 4), 0.5, 2)
        const tissue: Material = {
          colour: hex('#f3ede4'),
          // One minus the size of the noise, to the fourth power, gives thin creases: it is 1
          // where the noise crosses zero and already 0.0625 at 0.5. The inner noise bends them.
          grain: (x, y) =>
            0.5 * (1 - Math.abs(noise(x / 7 + noise(x / 9, y / 9), y / 12))) ** 4 +
            0.12 * noise(x, y),
        }
        relief.lay(
          shape(
            '-19,-23! -6,-22 4,-23.4 19,-22.6! 18.6,-4 19,12 18.4,23! 2,22 -10,23.2 -19,22.4! -18.4,4',
          ),
          tissue,
          { thick: 0.5, edge: 1 },
        )
        // Coordinates and size are in box units here, because the call runs inside the box's own
        // `relief.at`.
        put(relief, design, colours[0]!, 0, -1, things[design].kind === 'clothes' ? 36 : 32, {
          seed,
          folded: true,
          depth: 0.6,
        })
        relief.at({ x: 9, y: 16, turn: -9, lift: 4 }, () => thanks(relief, shop))
      },
    )
    relief.at({ x: relief.width * 0.1, y: relief.height * 0.87, scale: unit }, () =>
      tapeRoll(relief),
    )
    relief.at({ x: relief.width * 0.93, y: relief.height * 0.14, scale: unit, turn: 20 }, () =>
      props.tag(relief),
    )
  },
  /** Ready for the courier. */
  parcels({ relief, ground, seed }: Business & { relief: Relief }) {
    const floor = relief.height * 0.9
    cover(relief, ground, seed)
    const unit = relief.width / 92
    // The slab starts at -2 and is 1090 long on a scale of 1080 to the width, so it passes both
    // edges of the picture.
    relief.at({ x: 0, y: floor, scale: relief.width / 1080, squeeze: 0.5 }, () =>
      relief.lay(box(-2, 0, 1090, 400), surfaces.concrete(hex('#a9a8a4'))),
    )
    relief.shade(box(-40, floor - 14, relief.width + 80, 22), 0.4, 16)
    // Each pile starts with its left edge, in units, and ends with its boxes from the bottom up as
    // width and height.
    const piles = [
      [
        4,
        36,
        [
          [34, 24],
          [31, 20],
          [30, 15],
        ],
      ],
      [
        41,
        27,
        [
          [28, 21],
          [26, 17],
        ],
      ],
      [
        70,
        20,
        [
          [21, 26],
          [20, 16],
          [18, 12],
        ],
      ],
    ] as const
    for (const [x, , boxes] of piles) {
      // Height of the pile so far. In the first pile the bottom box, 24 high, has its top 23 units
      // above the floor line, and the next, 20 high, has its top at 43. The extra unit sets the
      // pile slightly into the floor.
      let y = 0
      boxes.forEach(([wide, high], i) => {
        relief.at(
          {
            x: (x + i * 1.3 * (i % 2 ? 1 : -0.4)) * unit,
            y: floor - (y + high) * unit + unit,
            scale: unit,
            depth: 0.5,
          },
          () => {
            // Only the bottom box touches the floor, so only it gets a contact shadow.
            if (!i) relief.shade(oval(wide / 2, high, wide * 0.56, 1.8), 0.7, 1.4)
            // Index and pile position are added to the seed so that no two boxes in the picture
            // share one.
            parcel(relief, wide, high, seed + i + x)
          },
        )
        y += high
      })
    }
  },
  /** Stock, sorted by colour. */
  shelf({ relief, design, colours, ground, seed }: Business & { relief: Relief }) {
    cover(relief, ground, seed)
    const { width, height } = relief
    const unit = width / 100
    const board = stuffs.wood(hex('#c39a6c'))
    // Rows are about 33 units high, and rounding lets them fill the height exactly: a square
    // picture is 100 units high and gets 3.
    const rows = Math.round(height / unit / 33)
    const thing = things[design]
    for (let row = 0; row < rows; row++) {
      // The board is 3 units thick and hangs from `foot`, so the last one ends at the bottom edge
      // of the picture.
      const foot = ((row + 1) * height) / rows - 3 * unit
      relief.shade(box(0, foot - 30 * unit, width, 6 * unit), 0.28, 4 * unit)
      relief.shade(box(0, foot - 4 * unit, width, 4 * unit), 0.4, 3 * unit)
      for (let column = 0; column < 3; column++) {
        // Adding the row shifts the colours by one place per shelf, so with several colours equal
        // ones don't stand above each other.
        const colour = colours[(column + row) % colours.length]!
        const x = (18 + column * 32) * unit
        if (thing.kind === 'clothes') {
          // Gives stacks of 4 to 6 pieces. Row 1, column 2 and seed 4 make 3 + 10 + 4 = 17,
          // remainder 2, so 6 pieces, about 22 units high and well within a row.
          const many = 4 + ((row * 3 + column * 5 + seed) % 3)
          for (let i = 0; i < many; i++)
            relief.at({ x, y: foot - i * 3.6 * unit, scale: unit, depth: 0.3 }, () => {
              // On every second shelf the top piece takes the next colour, as if it had been put
              // on the wrong stack.
              const tone =
                colours[(column + row + (i > many - 2 && row % 2 ? 1 : 0)) % colours.length]!
              // Noise moves the corners by less than the piece's own thickness, so edges look
              // uneven while the stack still lines up. Pieces are 3.6 units apart but nearly 4
              // thick, which leaves no gaps.
              relief.lay(
                shape(
                  `${-12 + noise(i, x) * 0.7},-3.5 0,-3.9 ${12 + noise(i, column) * 0.8},-3.4 ${12.8 + noise(i * 2, row) * 0.6},-1.7 ${12 + noise(i, row) * 0.6},0 0,0.2 -12,0 -12.9,-1.8`,
                ),
                fabrics[thing.piece.fabric](tone),
                { puff: 1.4, thick: 0.4, edge: 0.6 },
              )
              relief.fold(line('-11.6,-1.6 0,-1.4 11.8,-1.8'), 0.35, -0.4, { pulled: false })
            })
        } else {
          // Columns are 32 units apart, so a limit of 27 keeps neighbours from touching.
          const scale = Math.min(25 / thing.high, 27 / thing.wide) * unit
          relief.at(
            {
              x,
              y: thing.kind === 'lies' ? foot - (thing.high * scale) / 2 : foot,
              scale,
              depth: 0.25,
            },
            () => {
              relief.shade(oval(0, 0, thing.wide * 0.45, thing.wide * 0.04), 0.6, thing.wide * 0.03)
              thing.draw(relief, colour)
            },
          )
        }
      }
      // Laid after the stock so that the front of the board covers its feet. The tone is read with
      // its axes swapped and stretched, which makes the wood's pattern run along the board; this
      // relies on `stuffs.wood` giving a tone.
      relief.at({ x: 0, y: foot, scale: unit }, () =>
        relief.lay(
          box(-2, 0, 104, 3),
          { ...board, tone: (x, y, scale) => board.tone!(y * 2, x / 2, scale) },
          { thick: 0.6, edge: 0.8, lift: 4 },
        ),
      )
    }
  },
  /** Just arrived, on the mat before a door. */
  parcel({ relief, seed }: Business & { relief: Relief }) {
    const { width, height } = relief
    cover(relief, { surface: 'tiles', colour: ['#b9b2a6', '#a7adb0', '#c4b7a2'][seed % 3]! }, seed)
    const unit = width / 60
    relief.at({ x: width / 2, y: height * 0.56, scale: unit, turn: seed % 2 ? -3 : 4 }, () => {
      const coir: Material = {
        colour: hex('#8a6a45'),
        fuzz: 0.6,
        grain: (x, y) => 0.25 * noise(x * 3, y * 3),
        tone: (x, y) => 1 + 0.25 * noise(x * 4, y * 4),
      }
      relief.lay(box(-27, -19, 54, 40, 1), coir, { thick: 0.8, edge: 0.8 })
      // One outline makes the whole border: it goes round the outer edge, steps in by one unit and
      // returns the other way round, which leaves the middle open. Reversing either half could
      // fill the mat.
      relief.lay(
        [
          [-25, -17],
          [25, -17],
          [25, 19],
          [-25, 19],
          [-25, -17],
          [-24, -16],
          [-24, 18],
          [24, 18],
          [24, -16],
          [-24, -16],
        ],
        { colour: hex('#4f3a26') },
        { cling: 1, opacity: 0.7 },
      )
      relief.at({ x: -16, y: -12, turn: 6 }, () =>
        parcel(relief, 32, 23, seed, { soft: seed % 3 === 1 }),
      )
    })
  },
  /** The size in the neck of a piece, or on the box of a thing. */
  label({ relief, design, colours, shop, floor, seed }: Business & { relief: Relief }) {
    const sizes = sizesOf(design)
    // Expects at least one size for the design.
    const size = sizes[seed % sizes.length]!
    const { width, height } = relief
    const thing = things[design]
    if (thing.kind === 'clothes') {
      const cloth = fabrics[thing.piece.fabric](colours[0]!)
      const unit = width / 17
      relief.at({ x: width / 2, y: height / 2, scale: unit, turn: seed % 2 ? -7 : 6 }, () => {
        // This branch lays no ground: the cloth is 40 by 48 units in a view 17 wide, so it fills
        // the picture even when tilted. It is darkened because the inside of the back is seen.
        relief.lay(
          box(-20, -24, 40, 48),
          { ...cloth, colour: times(cloth.colour, 0.8) },
          { relief: (x, y) => noise(x / 4, y / 5) * 0.5 },
        )
        relief.lay(
          band(line('-14,-5.6 -6,-3.4 0,-2.9 6,-3.4 14,-5.6'), 1.1),
          fabrics.rib(cloth.colour),
          { thick: 0.4, edge: 0.5, lift: 0.4 },
        )
        relief.lay(
          box(-3.5, -2, 7, 4.6, 0.1),
          {
            colour: hex('#f5f2eb'),
            shine: 0.16,
            rough: 0.4,
            grain: (x, y) => 0.006 * (Math.sin(x * 30) + Math.sin(y * 30)),
          },
          { thick: 0.1, edge: 0.2, lift: 0.3, relief: (x) => 0.06 * Math.sin(x) },
        )
        // Six letters, each as wide as they are high, take 5.7 of the tag's 7 units; a longer name
        // would run over its edge.
        relief.write(shop.slice(0, 6), 0, 0.4, 0.95, { bold: true })
        relief.write('MADE WITH CARE', 0, 1.7, 0.45, { opacity: 0.7 })
        // Starts 0.3 units above the lower edge of the tag, so the small one looks sewn in beneath
        // it.
        relief.lay(
          box(-1.1, 2.3, 2.2, 2.4, 0.1),
          { colour: hex('#f5f2eb'), shine: 0.16, rough: 0.4 },
          { thick: 0.1, edge: 0.2, lift: 0.3 },
        )
        relief.write(size, 0, 4.1, 1.5, { bold: true })
      })
      return
    }
    cover(relief, floor, seed)
    const unit = width / 30
    relief.at({ x: width / 2, y: height / 2, scale: unit, turn: seed % 2 ? -5 : 4 }, () => {
      relief.lay(box(-13, -8, 26, 16, 0.4), card(hex('#d9cbb6')), {
        thick: 0.5,
        edge: 0.6,
        lift: 4,
      })
      relief.lay(box(-13, -8, 26, 3.4, 0.3), card(hex('#cbb89c')), {
        thick: 0.4,
        edge: 0.4,
        lift: 0.4,
        cling: 0.7,
      })
      relief.lay(box(-8, -3, 16, 9, 0.2), { colour: paper }, { thick: 0.05, edge: 0.1, cling: 0.8 })
      // Ten square letters reach from -7 to 5, and the paper ends at 8.
      relief.write(shop.slice(0, 10), -7, -1.1, 1.2, { align: 'start', bold: true })
      relief.write(`规格 ${sizes[seed % sizes.length]}`, -7, 1.5, 1.9, {
        align: 'start',
        bold: true,
      })
      bars(relief, -7, 2.7, 13, 2.1, seed)
    })
  },
  /** A tape measure across a piece, as buyers ask for it. */
  measured({ relief, design, colours, floor, seed }: Business & { relief: Relief }) {
    const { width, height } = relief
    cover(relief, floor, seed)
    put(relief, design, colours[0]!, width / 2, height / 2, width * 0.86, { seed })
    const unit = width / 70
    // The tape has its own scale, 70 units to the picture's width, whatever the product. It is
    // laid after the piece so that it lies across it.
    relief.at({ x: width / 2, y: height * 0.53, scale: unit, turn: -1.5 }, () => {
      relief.lay(
        box(-31, -1.1, 62, 2.2, 0.2),
        { colour: hex('#f0cf4a'), shine: 0.25, rough: 0.3 },
        { thick: 0.15, edge: 0.2, lift: 1.4, relief: (x) => 0.3 * noise(x / 9, seed) },
      )
      // The 61 marks run from -30 to 30 and include both ends, with each fifth one longer. The
      // numbers below go from 5 to 60, and 5 stands at -25.
      for (let i = 0; i < 61; i++)
        relief.lay(box(-30 + i - 0.05, -1.1, 0.1, i % 5 ? 0.6 : 1), { colour: ink }, { cling: 1 })
      for (let i = 1; i < 13; i++) relief.write(String(i * 5), -30 + i * 5 - 0.1, 0.85, 0.8)
    })
  },
} satisfies Record<string, (business: Business & { relief: Relief }) => void>
