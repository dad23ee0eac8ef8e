/*
 * Draws square profile pictures: a person's head and shoulders, or a single product on a pale
 * disc. Both entries make a fresh Relief, cover it with a wall, draw into it and return what
 * develop makes of it. A head is built strictly from back to front, with back hair, neck, garment,
 * face, front hair and then glasses or hat, and the parts share one set of coordinates in which x
 * = 0 is the middle of the face and y is negative upwards.
 */
import type { Colour as Name } from '../../colours'
import { band, both, line, mirrored, oval, shape, type Curve } from '../camera/curves'
import { hex, mix, named, times } from '../camera/dyes'
import { develop } from '../camera/light'
import { noise } from '../camera/noise'
import { Relief, type Colour, type Material } from '../camera/relief'
import { fabrics } from '../products/fabrics'
import { things, type Design } from '../products/things'
import { trinkets } from '../products/trinkets'
import { skins, strands } from './figures'
import { cover, type Ground } from './grounds'

/** Heads of people, as they would choose them themselves. */

export interface Face {
  /**
   * This also decides the build: short and grey get the broader neck, the squarer jaw and the
   * heavier brows.
   */
  hair: 'long' | 'bob' | 'curls' | 'bun' | 'short' | 'grey' | 'plaits'
  /**
   * Ignored for grey hair, which has its own colour.
   */
  hairColour?: string
  /**
   * An index into skins, 0 when left out; it has to exist there.
   */
  skin?: number
  /**
   * Only designs of the kind clothes are drawn; with another kind the shoulders stay bare.
   */
  wears: Design
  colour: Name
  glasses?: boolean
  /**
   * Wins over glasses when both are set, and leaves the eyes undrawn.
   */
  sunglasses?: boolean
  beard?: boolean
  hat?: 'strawHat' | 'cap'
  wall: string
}

/**
 * Curves are written for the side where x is positive; the other side gets the mirror image, so
 * both halves come from the same points.
 */
const at = (side: number, curve: Curve) => (side > 0 ? curve : mirrored(curve))

export function drawFace(face: Face, width = 640) {
  const relief = new Relief(width, width)
  const ground: Ground = { surface: 'paper', colour: face.wall }
  cover(relief, ground)
  relief.shade(oval(width * 0.3, width * 0.25, width * 0.42), -0.16, width * 0.12)
  // The picture is 49 units wide and the origin sits low, at 82 per cent of the height. At width
  // 640 one unit is about 13 pixels, so the top of short hair, at -38 and moved down by 5, lands
  // near y = 94.
  relief.at({ x: width / 2, y: width * 0.82, scale: width / 49 }, () => head(relief, face))
  return develop(relief, { depth: 0.35 })
}

function head(relief: Relief, face: Face) {
  const { hair, skin = 0, wears, colour } = face
  const male = hair === 'short' || hair === 'grey'
  const locks = strands(hex(hair === 'grey' ? '#b9b5af' : (face.hairColour ?? '#2b1f1a')))
  const flesh: Material = {
    colour: skins[skin]!,
    shine: 0.06,
    rough: 0.5,
    // Reddens the cheeks by taking away green and blue. Math.abs(x) serves both at once: at x = 5
    // or -5 and y = -19.4 green falls to 0.83 and blue to 0.81, and 2.4 units to the side green is
    // already back at 0.94.
    dye(x, y, c) {
      const cheek = Math.exp(-(((Math.abs(x) - 5) / 2.4) ** 2 + ((y + 19.4) / 2) ** 2))
      return [c[0], c[1] * (1 - cheek * 0.17), c[2] * (1 - cheek * 0.19)]
    },
  }
  // The head is drawn as if the neck were longer.
  const above = (draw: () => void) => relief.at({ x: 0, y: 5 }, draw)
  // Must come before the neck, which then covers the middle of it. Short and grey hair have
  // nothing behind, hence the optional call.
  above(() => hairBehind[hair]?.(relief, locks))
  const neck = male ? 5.7 : 4.8
  // A function, because the neck is drawn at once and also handed to the garment as its inside.
  const throat = () => {
    relief.lay(both(`0,-14 ${neck},-14! ${neck},-5 6.6,-1 9.6,2! 10,14! 0,30`), flesh, {
      relief: (x) => Math.sqrt(Math.max(0, 1 - (x / 11) ** 2)) * 5,
    })
    relief.shade(both(`0,-1 ${neck},-2.4 ${neck},-9! 0,-9`), 0.42, 1.5)
  }
  throat()
  const thing = things[wears]
  // Wide garments are narrowed and small ones never widened: a half width of 30 becomes 24 on the
  // broad build, a factor of 0.8, and 21 on the other.
  if (thing.kind === 'clothes')
    relief.at({ x: 0, y: 1, narrow: Math.min(1, (male ? 24 : 21) / thing.piece.half) }, () =>
      thing.piece.draw(relief, named(colour), { seed: 5, raise: 10, inside: throat }),
    )
  // The face goes first, since the front locks have to fall over the forehead and the glasses and
  // hat over the locks.
  above(() => {
    faceOf(relief, face, flesh, locks, male)
    for (const text of hairBefore[hair])
      relief.lay(shape(text), locks, { puff: 1.7, thick: 0.4, edge: 0.8, lift: 3 })
    adorn(relief, face)
  })
}

const hairBehind: Partial<Record<Face['hair'], (relief: Relief, locks: Material) => void>> = {
  long: (relief, locks) =>
    relief.lay(
      both('0,-37 8,-35 11.6,-27 11.4,-14 13,0 11.6,12! 0,14'),
      { ...locks, colour: times(locks.colour, 0.7) },
      { puff: 3 },
    ),
  bob: (relief, locks) =>
    relief.lay(
      both('0,-37 9,-35 12.4,-26 12.4,-16 10.6,-9! 0,-8'),
      { ...locks, colour: times(locks.colour, 0.7) },
      { puff: 3 },
    ),
  curls(relief, locks) {
    // Thirty overlapping curls, 12 degrees apart, ring the head. Their distance and size come from
    // noise on the index, so the same head comes out each time.
    for (let i = 0; i < 30; i++) {
      const turn = (i / 30) * Math.PI * 2
      const far = 9.4 + 2.2 * noise(i * 3.7, 5)
      const [x, y] = [Math.cos(turn) * far, -24 + Math.sin(turn) * (far + 2)]
      const size = 3.4 + noise(i * 1.9, 8)
      relief.lay(
        oval(x, y, size),
        {
          ...locks,
          // Rings are measured from this curl's own centre, moved by 1, so each curl winds round
          // itself.
          grain: (u, v) => 0.14 * Math.sin(Math.hypot(u - x + 1, v - y) * 4 + noise(u, v)),
        },
        { puff: size * 0.6 },
      )
    }
  },
  bun(relief, locks) {
    relief.lay(oval(0, -39, 5, 4.6), locks, { puff: 4 })
    relief.lay(both('0,-37 8,-35 10,-27 8.6,-18 0,-16'), locks, { puff: 3 })
  },
  plaits(relief, locks) {
    for (const side of [1, -1]) {
      relief.lay(at(side, shape('7,-30 11,-26 10.8,-16 8,-13!')), locks, { puff: 2 })
      // Six links go down in steps of 3 and narrow from 2.3 to 1.5. Every other one is lifted,
      // which makes them seem to cross.
      for (let i = 0; i < 6; i++)
        relief.lay(
          oval((10.6 + Math.sin(i) * 0.4) * side, -14 + i * 3, 2.3 - i * 0.16, 2.1),
          locks,
          { puff: 1.8, lift: i % 2 },
        )
    }
  },
}

/**
 * A full Record, unlike hairBehind, so a new hair style does not compile without front locks. The
 * two halves of a parting overlap a little: for long hair one begins at 0.8 and the other at 0.4.
 */
const hairBefore: Record<Face['hair'], string[]> = {
  long: [
    '0.8,-36.6! -6,-36 -10.4,-29 -10.4,-18 -9,-13! -8.4,-20 -7.4,-26 -3,-31',
    '0.4,-36.6! 6,-36 10.4,-29 10.6,-18 9.2,-11! 8.4,-20 7.6,-27 4,-31.4',
  ],
  bob: [
    '-8.9,-25! -10.6,-30 -6,-36.6 0,-37.4 6,-36.6 10.6,-30 8.9,-25! 4,-26.6 0,-27 -4,-26.6',
    '8.2,-29 11,-26 11.4,-17 9.6,-10.6! 7.9,-15 8.5,-22',
    '-8.2,-29 -11,-26 -11.4,-17 -9.6,-10.6! -7.9,-15 -8.5,-22',
  ],
  curls: [
    '1,-36.4! -6,-36 -10,-30 -9.4,-23! -7,-27 -3,-30.4',
    '0.6,-36.4! 6,-36 10,-30 9.4,-23! 7.4,-27 4,-31',
  ],
  bun: [
    '0.6,-36.8! -6,-36 -9.4,-30 -8.8,-23! -7,-29 -3,-32.6',
    '0.2,-36.8! 6,-36 9.4,-30 8.8,-23! 7,-29 3,-32.6',
  ],
  short: [
    '-8.8,-22.6! -9.6,-29 -7,-35.6 0,-38 6,-36.6 9.8,-30 8.8,-22.6! 7.9,-27 5,-30.6 0,-30 -4,-31.4 -7.6,-28',
  ],
  grey: [
    '-8.8,-22.6! -9.6,-29 -7,-35 0,-36.6 7,-35 9.6,-29 8.8,-22.6! 7.9,-28 4.6,-32 0,-32.8 -4.6,-32 -7.9,-28',
  ],
  plaits: [
    '0.7,-36.8! -6,-36.2 -9.8,-30 -9,-22! -7.4,-28.6 -2,-33',
    '-0.3,-36.8! 6,-36.2 9.8,-30 9,-22! 7.4,-28.6 2,-33',
  ],
}

function faceOf(
  relief: Relief,
  { beard, sunglasses }: Face,
  flesh: Material,
  locks: Material,
  male: boolean,
) {
  const ink: Material = { colour: hex('#3a2620') }
  // Ears come before the face, whose edge then hides their inner part.
  for (const side of [1, -1]) relief.lay(oval(8.5 * side, -22, 1.5, 2.5), flesh, { puff: 0.9 })
  relief.lay(
    both(
      `0,-34 6,-32.6 8.6,-26 8.3,-19.6 ${male ? '6.8,-14 3.4,-10.8 0,-10.3' : '6.2,-14 2.8,-10.9 0,-10.3'}`,
    ),
    flesh,
    { puff: 5, lift: 3, thick: 0.2, edge: 0.6 },
  )
  for (const side of [1, -1]) {
    if (!sunglasses) {
      relief.lay(
        at(side, shape('2,-22.2! 3.4,-23.3 5.2,-22.9 6,-21.9! 4.2,-21.2 2.8,-21.4')),
        { colour: hex('#f7f3ee') },
        { cling: 0.9 },
      )
      relief.lay(
        oval(3.95 * side, -22.2, 1.12),
        { colour: hex('#3b2417'), shine: 0.5, rough: 0.05 },
        { cling: 0.7 },
      )
      relief.lay(oval(3.95 * side, -22.2, 0.55), { colour: hex('#140d0a') }, { cling: 0.9 })
      // The glint is moved left in both eyes instead of being mirrored, to 3.55 and -4.35, as one
      // light would do it.
      relief.lay(oval(3.95 * side - 0.4, -22.7, 0.28), { colour: hex('#ffffff') }, { cling: 0.9 })
      // The lid line is thin at the nose, 0.12, thickest a little past the middle, 0.28, and 0.2
      // at the outer end.
      relief.lay(
        at(
          side,
          band(
            line('1.8,-22.1 3.4,-23.5 5.2,-23.1 6.3,-21.8'),
            (t) => 0.12 + 0.16 * Math.sin(t * 2.6),
          ),
        ),
        ink,
        { cling: 0.8 },
      )
    }
    // Brows stand outside the test for sunglasses, so they are drawn above them too. They taper to
    // 40 per cent of their width at the outer end.
    relief.lay(
      at(
        side,
        band(line('1.9,-25.1 4,-26 6.5,-25'), (t) => (male ? 0.46 : 0.32) * (1 - t * 0.6)),
      ),
      { colour: mix(locks.colour, ink.colour, 0.5) },
      { cling: 0.9, opacity: 0.85 },
    )
  }
  relief.fold(line('0.2,-22 0.3,-19.4 0,-17.8'), 1.1, 0.5, { pulled: false })
  relief.lay(oval(0, -17.9, 1.25, 0.8), flesh, { puff: 0.6, cling: 0.8, opacity: 0.7 })
  // The beard reaches over the mouth, so it has to be laid before the lips.
  if (beard)
    relief.lay(
      both('0,-16.8 2.8,-16.6 3.4,-14.6 5.6,-17.6 7.9,-20! 7.2,-14 3.6,-9.6 0,-8.8'),
      { ...locks, fuzz: 0.6 },
      { puff: 0.9, cling: 0.6, opacity: 0.93 },
    )
  const lips: Material = {
    colour: mix(flesh.colour, hex(male ? '#a9584a' : '#c23b3f'), male ? 0.4 : 0.7),
    shine: 0.2,
    rough: 0.25,
  }
  relief.lay(shape('-2.5,-15.4! -0.7,-15.5 0,-15.2 0.7,-15.5 2.5,-15.4! 1.2,-14 -1.2,-14'), lips, {
    thick: 0.25,
    edge: 0.5,
    cling: 0.8,
  })
  relief.lay(band(line('-2.7,-15.6 -1.2,-14.9 0,-14.7 1.2,-14.9 2.7,-15.6'), 0.09), ink, {
    cling: 0.9,
    opacity: 0.6,
  })
}

/**
 * The clip lets only the front through, 8 units to either side before scaling.
 */
function adorn(relief: Relief, { glasses, sunglasses, hat }: Face) {
  // Their arms lie behind the ears.
  if (glasses || sunglasses)
    relief.at({ x: 0, y: -21.6, scale: 1.17, lift: 6 }, () =>
      relief.within(both('0,-3.6 8,-3.6! 8,4! 0,4'), () =>
        (sunglasses ? trinkets.catSunglasses : trinkets.glasses).draw(relief, hex('#2a211f')),
      ),
    )
  if (hat === 'strawHat')
    relief.at({ x: 0, y: -27.4, scale: 0.94, lift: 8 }, () =>
      trinkets.strawHat.draw(relief, named('杏色')),
    )
  // The crown goes first; the brim is laid over its lower edge and lifted higher, 7 against 4.
  if (hat === 'cap') {
    const cloth = fabrics.cotton(named('藏青'))
    relief.lay(both('0,-40 6,-38.8 10,-33 10.2,-27! 0,-28.6'), cloth, { puff: 4, lift: 4 })
    relief.lay(both('0,-29.6 7,-29 11.4,-26.4 8,-25.2 0,-26.4'), cloth, {
      thick: 0.7,
      edge: 1,
      lift: 7,
    })
  }
}

/** A product in the middle, as shops like to have it. */
export function drawSign(design: Design, colour: Name, wall: string, width = 640) {
  const relief = new Relief(width, width)
  const tone: Colour = hex(wall)
  cover(relief, { surface: 'plaster', colour: wall })
  relief.lay(
    oval(width / 2, width / 2, width * 0.39),
    { colour: mix(tone, [1, 1, 1], 0.55) },
    { thick: 7, edge: 12 },
  )
  const thing = things[design]
  const size = width * 0.56
  if (thing.kind === 'clothes') {
    const { length, wide, draw } = thing.piece
    // The smaller ratio wins, so the piece fits both ways. Clothes are drawn downwards from their
    // top, hence the start half a length above the middle: at width 640 a piece 70 long and 50
    // wide gets scale 5.12 and starts at y = 140.8.
    const scale = Math.min(size / length, (size * 1.1) / wide)
    relief.at({ x: width / 2, y: width / 2 - (length * scale) / 2, scale }, () =>
      draw(relief, named(colour), { seed: 3 }),
    )
  } else {
    // Things that lie are drawn round their middle, while the others stand on their origin and are
    // moved down by half their height. At width 640 one 30 high and 40 wide gets scale 9.5, and
    // its foot is at about 462.
    const scale = Math.min(size / thing.high, (size * 1.06) / thing.wide)
    relief.at(
      {
        x: width / 2,
        y: width / 2 + (thing.kind === 'lies' ? 0 : (thing.high * scale) / 2),
        scale,
        depth: 0.5,
      },
      () => thing.draw(relief, named(colour)),
    )
  }
  return develop(relief)
}
