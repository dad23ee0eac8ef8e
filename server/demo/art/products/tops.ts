/*
 * Describes upper-body garments as pieces, which the catalogue of things then offers by name. An
 * entry usually joins a fabric name and a cut with a finishing function that lays bands, collars,
 * buttons and prints on the sewn body, and a few add a function that makes the cloth from the
 * colour. Cuts spread a shared base and override what differs, so a change to a base reaches each
 * garment built on it. Finishers paint in sequence on one relief, so what must lie on top comes
 * last. The swimsuit has no cut and draws itself directly.
 */
import { band, both, box, line, mirrored, oval, type Curve } from '../camera/curves'
import { brightness, hex, mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material } from '../camera/relief'
import { bloom } from './embroidery'
import { fabrics } from './fabrics'
import { made, type Piece } from './piece'
import { printed } from './prints'
import { stuffs } from './stuffs'
import type { Cut, Sewn } from './tailor'
import {
  against,
  button,
  cuffs,
  hemline,
  ivory,
  knitHem,
  neckband,
  opening,
  pocket,
  shirtCollar,
  skirtSeam,
  stitches,
  strip,
} from './trims'

/**
 * Chest and hem are measured from the centre line at x = 0, so a chest of 26 makes a body 52 wide.
 * Down the body y grows, with the hem near y = length.
 */
const tee: Cut = { length: 67, chest: 26, hem: 25.5, sleeve: { length: 17, cuff: 9.6, raise: 34 } }

const knit: Cut = {
  length: 60,
  chest: 24,
  hem: 22,
  sleeve: { length: 54, cuff: 5.2, raise: 15, puff: 0.6 },
  bust: 1.2,
}

const shirt: Cut = {
  length: 68,
  chest: 25,
  hem: 25,
  neck: 'v',
  neckDeep: 9,
  neckWide: 7.4,
  sleeve: { length: 54, cuff: 6, raise: 13 },
}

/**
 * Shared by the plain tees. Variants call it first and then add their pocket or print over the
 * finished shirt.
 */
const teeFinish = (sewn: Sewn, _cloth: Material, colour: Colour) => {
  neckband(sewn, fabrics.rib(colour))
  hemline(sewn)
}

export const tops = {
  tee: made('cotton', tee, teeFinish),
  pocketTee: made(
    'cotton',
    { ...tee, length: 70, chest: 28, hem: 27.5, sleeve: { length: 20, cuff: 11, raise: 32 } },
    (s, c, colour) => {
      teeFinish(s, c, colour)
      // Centred on x = 11.5 with its top edge at 19, so it covers x from 6.5 to 16.5 and y down to
      // 30.5.
      pocket(s, 11.5, 19, 10, 11.5)
    },
  ),
  ringer: made('cotton', tee, (s, _c, colour) => {
    const edge = fabrics.rib(against(colour))
    neckband(s, edge, 1.3)
    cuffs(s, edge, 2.4)
  }),
  stripedTee: made('cotton', { ...tee, chest: 25 }, teeFinish, (colour) =>
    printed(fabrics.cotton(colour), 'stripes', mix(colour, against(colour), 0.82)),
  ),
  graphicTee: made('cotton', { ...tee, length: 71, chest: 28, hem: 27 }, (s, c, colour) => {
    teeFinish(s, c, colour)
    poster(s, colour)
  }),
  logoTee: made('cotton', tee, (s, c, colour) => {
    teeFinish(s, c, colour)
    // A pale shirt would swallow an ivory flower, so above a brightness of 0.6 it turns orange.
    bloom(s.relief, 11, 18, 2.6, brightness(colour) > 0.6 ? hex('#d9622b') : ivory)
  }),
  polo: made(
    'rib',
    { ...tee, neck: 'v', neckDeep: 8, neckWide: 7.4 },
    (s, c) => {
      // The strip starts at 7.6, just above the neck's depth of 8, to leave no gap under the V. It
      // drops the cloth's grain to look smooth, and must come before the buttons that sit on it.
      strip(s, line('0,7.6 0,21'), 1.7, { ...c, grain: undefined }, 0.25)
      for (const y of [11, 15, 19])
        button(s.relief, 0, y, 0.55, { colour: ivory, shine: 0.3, rough: 0.3 })
      shirtCollar(s, fabrics.rib(c.colour), 5)
      cuffs(s, fabrics.rib(c.colour), 2.2)
      hemline(s)
    },
    (colour) => ({
      ...fabrics.cotton(colour),
      // The product of two sines gives a checkered pattern of bumps and hollows, at most 0.03
      // either way, repeating about every 0.79 in both directions.
      grain: (x, y) => 0.03 * Math.sin(x * 8) * Math.sin(y * 8),
    }),
  ),
  vNeckKnit: made(
    'knit',
    { ...knit, neck: 'v', neckDeep: 17, sleeve: { length: 40, cuff: 7, raise: 15 } },
    (s, _c, colour) => {
      neckband(s, fabrics.rib(colour), 1.2)
      cuffs(s, fabrics.rib(colour), 3.4)
      knitHem(s, colour)
    },
  ),
  sweater: made('knit', knit, (s, _c, colour) => {
    neckband(s, fabrics.rib(colour), 1.5)
    cuffs(s, fabrics.rib(colour), 5)
    knitHem(s, colour)
  }),
  turtleneck: made(
    'rib',
    { ...knit, chest: 21.5, hem: 20, neckWide: 6.4, neckDeep: 5 },
    (s, _c, colour) => {
      // This collar takes the place of a neckband: it rises to 5.6 above the neck line and hangs
      // to 6.6 below it.
      s.relief.lay(both('0,-5.2 6,-5.6! 6.9,0 6.6,5! 0,6.6'), fabrics.rib(colour), {
        thick: 0.8,
        edge: 1.6,
        // Rounds the collar like a tube: the height is 3 at the centre and still about 1.1 at the
        // outer edge, x = 6.9. The clamp at 0 keeps the root from giving NaN beyond 7.4.
        relief: (x) => Math.sqrt(Math.max(0, 1 - (x / 7.4) ** 2)) * 3,
      })
      cuffs(s, fabrics.rib(colour), 4)
    },
  ),
  cardigan: made('knit', { ...knit, neck: 'v', neckDeep: 22, length: 62 }, (s, _c, colour) => {
    const rib = fabrics.rib(colour)
    // Asks for the overlapping front without buttons, since the rib strip laid afterwards would
    // cover them. They are put on the strip below instead.
    opening(s, { buttons: 0 })
    neckband(s, rib, 1.6)
    strip(s, line('0,21.6 0,62'), 1.9, rib, 0.3)
    // Gives five buttons, at 24, 32.4, 40.8, 49.2 and 57.6.
    for (let y = 24; y < 60; y += 8.4)
      button(s.relief, 0, y, 0.95, { colour: hex('#e9ddc6'), shine: 0.5, rough: 0.15 })
    cuffs(s, rib, 5)
    knitHem(s, colour)
  }),
  trimmedKnit: made(
    'tweed',
    { ...knit, length: 54, sleeve: { length: 20, cuff: 8.4, raise: 24 } },
    (s, _c, colour) => {
      const trim = fabrics.knit(against(colour))
      opening(s, { buttons: 6, button: stuffs.gold, size: 0.95, to: 50 })
      neckband(s, trim, 0.9)
      cuffs(s, trim, 1.8)
      // Follows the hem itself: 22 is the hem of the knit base and 54 the length set above, so
      // these numbers must change along with the cut.
      strip(s, line('-22,52.8 0,54 22,52.8'), 0.9, trim)
      for (const x of [-11, 11]) {
        pocket(s, x, 32, 9.5, 9)
        // Binds the top edge of the pocket. It reaches 4.8 to each side where the pocket ends at
        // 4.75, so no corner shows.
        strip(
          s,
          [
            [x - 4.8, 32],
            [x + 4.8, 32],
          ],
          0.7,
          trim,
        )
      }
    },
  ),
  batwing: made(
    'chiffon',
    {
      length: 64,
      chest: 30,
      waist: [46, 24],
      hem: 20,
      neck: 'boat',
      neckDeep: 6,
      neckWide: 11,
      shoulder: 26,
      sleeve: { length: 26, cuff: 7, raise: 34, puff: 2 },
      folds: 3,
      flare: 3,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      cuffs(s, c, 2.4)
    },
  ),
  puffTop: made(
    'linen',
    {
      length: 56,
      chest: 22,
      waist: [38, 20],
      hem: 25,
      neck: 'square',
      neckDeep: 11,
      neckWide: 10,
      sleeve: { length: 25, cuff: 6.6, raise: 21, puff: 4.6 },
      folds: 4,
      flare: 3,
      bust: 1.4,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      cuffs(s, c, 2)
      // The 38 repeats the first number of waist, which puts the seam at the narrowing; move both
      // together.
      skirtSeam(s, 38)
    },
  ),
  satinShirt: made('satin', { ...shirt, bust: 1.6, folds: 2, flare: 1.6 }, (s, c) => {
    opening(s, { size: 0.5, button: { colour: ivory, shine: 0.6, rough: 0.1 } })
    shirtCollar(s)
    cuffs(s, c, 5.5)
  }),
  shirt: made('cotton', { ...shirt, length: 74 }, (s, c) => {
    opening(s, { buttons: 7, button: { colour: ivory, shine: 0.3, rough: 0.2 }, size: 0.55 })
    shirtCollar(s)
    cuffs(s, c, 6)
    // Positive x is the wearer's left, the same side that opening lays on top.
    pocket(s, 11, 21, 10.5, 12)
  }),
  silkTop: made(
    'satin',
    {
      ...tee,
      length: 60,
      chest: 23,
      hem: 23,
      folds: 3,
      flare: 2,
      bust: 1.6,
      sleeve: { length: 22, cuff: 9.5, raise: 24 },
    },
    (s, c) => {
      neckband(s, c, 0.6)
      hemline(s)
    },
  ),
  ribTop: made(
    'rib',
    {
      ...tee,
      length: 52,
      chest: 20,
      waist: [38, 18],
      hem: 19,
      neck: 'square',
      neckDeep: 10,
      neckWide: 9.4,
      sleeve: { length: 15, cuff: 7.6, raise: 26 },
      bust: 1.6,
    },
    (s, c) => {
      // Clearing the grain keeps the surface pattern of the cloth off these narrow bindings.
      neckband(s, { ...c, grain: undefined }, 0.7)
      cuffs(s, { ...c, grain: undefined }, 1.4)
    },
  ),
  vest: made(
    'cotton',
    { length: 74, chest: 26, hem: 26.5, neckDeep: 14, neckWide: 9.5, shoulder: 15 },
    (s, _c, colour) => {
      const edge = fabrics.rib(against(colour))
      neckband(s, edge, 1)
      // There are no sleeves and so no cuffs to finish the armholes. Each binding runs from the
      // shoulder at x = 15 to just inside the chest of 26.
      for (const side of [1, -1])
        strip(s, line(`${15 * side},4.4 ${13.4 * side},14 ${25.6 * side},22.4`), 0.9, edge)
      digits(s, against(colour))
    },
    (colour) => ({
      ...fabrics.cotton(colour),
      // Only the positive half of the wave is kept and then turned downwards, so the cloth is flat
      // with separate dimples up to 0.05 deep, like a mesh.
      grain: (x, y) => -0.05 * Math.max(0, Math.sin(x * 5) * Math.sin(y * 5)),
    }),
  ),
  swimsuit: swimsuit(),
} satisfies Record<string, Piece>

/** A print on the chest: a sun over waves. */
function poster(s: Sewn, colour: Colour) {
  const ink = (c: Colour): Material => ({ colour: c, shine: 0.04, rough: 0.8 })
  const { relief } = s
  // Full cling lets the print follow the folds beneath it, and the opacity lets a little of the
  // cloth through.
  const form = { cling: 1, opacity: 0.94 }
  relief.lay(oval(0, 26, 8.4), ink(hex('#d9622b')), form)
  // The waves start at 28, 30.4, 32.8 and 35.2. The sun reaches down to 34.4, so they must be laid
  // after it to cross its lower part.
  for (let i = 0; i < 4; i++) {
    const y = 28 + i * 2.4
    relief.lay(
      band(
        line(`-11,${y} -7,${y - 1.5} -3,${y} 1,${y - 1.5} 5,${y} 9,${y - 1.5} 11.4,${y - 0.4}`),
        0.75,
      ),
      ink(i % 2 ? hex('#2f6f7e') : against(colour)),
      form,
    )
  }
  relief.lay(box(-8, 39.4, 16, 0.9), ink(against(colour)), form)
  relief.lay(box(-5, 41.4, 10, 0.6), ink(against(colour)), form)
}

/** The number of a player. */
function digits(s: Sewn, colour: Colour) {
  const ink: Material = { colour, shine: 0.06, rough: 0.7 }
  // The first path is a 1 left of the centre and the second a 2 right of it.
  for (const path of [
    '-9,27! -5.6,23.4! -5.6,42!',
    '2,27! 2.4,23.6 8.6,23.4 9.4,28 2,41.4! 10,41.4!',
  ])
    s.relief.lay(band(line(path), 1.35), ink, { cling: 1 })
  stitches(s.relief, line('-9,46 9,46'), colour)
}

/**
 * Fills in the piece by hand. The drawing goes from back to front: darkened back, front, folds and
 * neck binding for each side, then the waistband.
 */
function swimsuit(): Piece {
  return {
    fabric: 'satin',
    length: 70,
    wide: 40,
    hangs: 'shoulders',
    half: 17,
    sleeve: 0,
    whole: true,
    draw(relief, colour) {
      const cloth: Material = {
        colour,
        shine: 0.16,
        rough: 0.5,
        grain: (x) => 0.02 * Math.sin(x * 9),
      }
      const form = (deep: number) => ({
        thick: 0.6,
        edge: 1.6,
        // Adds three heights: a round body that falls to 0 at x = 20 on either side, two soft
        // bumps of 1.6 around x = 7.5 and -7.5 at y = 22, and slight unevenness from noise.
        relief: (x: number, y: number) =>
          Math.sqrt(Math.max(0, 1 - (x / 20) ** 2)) * deep +
          1.6 * Math.exp(-((Math.abs(x) - 7.5) ** 2 / 30 + (y - 22) ** 2 / 40)) +
          noise(x / 7, y / 12) * 0.5,
      })
      // The back of the suit. Its neckline is at 6 and the front's at 19, so the part between
      // stays visible, and the darker colour makes it read as the inside.
      relief.lay(
        both('0,6 5,5 7.6,0! 10.4,0! 12,12 17.5,21! 14,38 18.6,54! 9,63 5,70! 0,70'),
        { ...cloth, colour: times(colour, 0.45) },
        form(3),
      )
      relief.lay(
        both('0,19 4,15 7.4,0! 10.2,0! 11.4,13 17.5,21! 14,38 18.6,52! 8,61 4.4,70! 0,70.4'),
        cloth,
        form(6),
      )
      for (const side of [1, -1]) {
        const turn = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
        for (const y of [36, 39, 42, 45])
          relief.fold(turn(line(`14.5,${y} 7,${y + 3.4} 0,${y + 3}`)), 1.6, 0.8)
        // Traces the first three points of the front's outline, so a new neckline has to be
        // entered in both places.
        relief.lay(turn(band(line('0,19 4,15 7.4,0'), 0.4)), cloth, {
          thick: 0.3,
          edge: 0.5,
          cling: 0.7,
        })
      }
      // Sits at y = 38, where the outline is narrowest at 14, and reaches slightly past it on both
      // sides.
      relief.lay(
        band(line('-14.2,38 0,40 14.2,38'), 1.1),
        { ...cloth, colour: times(colour, 0.7) },
        { thick: 0.4, edge: 0.8, cling: 0.8 },
      )
    },
  }
}
