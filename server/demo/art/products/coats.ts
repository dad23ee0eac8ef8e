/*
 * Defines coats and jackets as a table of pieces, built by handing "made" a fabric name, a cut and
 * a function that sews on the details. That function receives the sewn garment and its cloth, and
 * in some entries the colour too. An optional last argument builds the material from the colour,
 * for prints, fur and the thin sun jacket. Details are placed in centimetre-like units with y
 * growing down from the neck and x = 0 at the middle. Their order matters, because collars, belts
 * and buttons go on top of the opening drawn first.
 */
import { band, line, shape } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material } from '../camera/relief'
import { fabrics } from './fabrics'
import { made, type Piece } from './piece'
import { printed } from './prints'
import { stuffs } from './stuffs'
import type { Cut, Sewn } from './tailor'
import {
  against,
  belt,
  button,
  cuffs,
  hood,
  ivory,
  lapels,
  neckband,
  opening,
  pocket,
  shirtCollar,
  steelButton,
  strip,
  wood,
  zip,
} from './trims'

/**
 * Base for the long coats, spread into their cuts. The spread is shallow, so an entry that
 * overrides sleeve has to restate length, cuff and raise or lose them. Lapel depths in the table
 * are chosen to sit just past neckDeep or lower, so change the two together.
 */
const coat: Cut = {
  length: 110,
  chest: 26,
  waist: [44, 23],
  hem: 31,
  neck: 'v',
  neckDeep: 26,
  sleeve: { length: 57, cuff: 7, raise: 11 },
  folds: 2,
  flare: 3,
}

const jacket: Cut = {
  length: 70,
  chest: 26,
  waist: [44, 23.5],
  hem: 26,
  neck: 'v',
  neckDeep: 32,
  sleeve: { length: 58, cuff: 6.6, raise: 11 },
}

export const coats = {
  trench: made('cotton', coat, (s, c) => {
    const horn = { colour: hex('#54371f'), shine: 0.4, rough: 0.25 }
    opening(s, { buttons: 0 })
    lapels(s, 27)
    belt(s, 45, c, { wide: 2.1, buckle: horn })
    // Two columns of three. The jump from 39 to 53 leaves room for the belt at 45.
    for (const x of [-7.5, 7.5]) for (const y of [31, 39, 53]) button(s.relief, x, y, 1.1, horn)
    // The turn takes its sign from x, so the left pocket slants by 14.4 and the right one by
    // -14.4.
    for (const x of [-16, 16]) pocket(s, x, 60, 3.4, 0, { flap: 15, turn: -x * 0.9 })
    for (const side of [1, -1])
      s.relief.lay(
        shape(`${side * 21.5},5.6! ${side * 10},2.4! ${side * 10.4},5.2! ${side * 20.6},8.2!`),
        c,
        { thick: 0.4, edge: 0.7, cling: 0.8 },
      )
    cuffs(s, c, 3)
  }),
  woolCoat: made('wool', { ...coat, chest: 27, hem: 30 }, (s, c) => {
    opening(s, { buttons: 0 })
    lapels(s, 30, { wide: 12 })
    belt(s, 46, c, { wide: 2.6, bow: true })
    for (const x of [-15, 15]) pocket(s, x, 60, 15, 16)
  }),
  shortCoat: made('wool', { ...coat, length: 78, hem: 29, neckDeep: 24 }, (s) => {
    opening(s, { buttons: 0 })
    lapels(s, 25, { wide: 10 })
    for (const y of [30, 41, 52]) for (const x of [-6, 6]) button(s.relief, x, y, 1.4, wood(0.3))
    for (const x of [-15, 15]) pocket(s, x, 56, 14, 0, { flap: 5 })
  }),
  furCoat: made(
    'wool',
    {
      ...coat,
      chest: 29,
      hem: 34,
      neckDeep: 16,
      sleeve: { length: 56, cuff: 10, raise: 13, puff: 2 },
    },
    (s, c) => {
      // No buttons, a low unnotched collar and deep cuffs, all taking their look from the fur
      // material passed as the last argument.
      opening(s, { buttons: 0 })
      lapels(s, 26, { wide: 13, notch: false })
      cuffs(s, c, 7)
    },
    fur,
  ),
  tweedJacket: made(
    'tweed',
    {
      ...jacket,
      length: 52,
      neckDeep: 9,
      neckWide: 9,
      neck: 'round',
      hem: 25,
      sleeve: { length: 52, cuff: 6.6, raise: 14 },
    },
    (s, _c, colour) => {
      // A trim that contrasts with the tweed, shared by the neckband, front edge, hem, cuffs and
      // pocket tops.
      const trim: Material = { ...fabrics.knit(mix(colour, against(colour), 0.85)) }
      opening(s, { buttons: 5, button: stuffs.gold, size: 1.05, to: 47 })
      neckband(s, trim, 0.8)
      strip(s, line('1.6,10 1.6,52'), 0.6, trim)
      strip(s, line('-25,51 0,52 25,51'), 0.6, trim)
      cuffs(s, trim, 1.3)
      for (const x of [-12.5, 12.5])
        for (const y of [21, 36]) {
          // The strip is laid along the pocket's top edge, x - 5 to x + 5 for a pocket 10 wide,
          // and the button sits 2.4 below it.
          pocket(s, x, y, 10, 9)
          strip(
            s,
            [
              [x - 5, y],
              [x + 5, y],
            ],
            0.55,
            trim,
          )
          button(s.relief, x, y + 2.4, 0.7, stuffs.gold)
        }
    },
  ),
  blazer: made('cotton', jacket, (s) => {
    opening(s, { buttons: 2, from: 33, to: 46, size: 1.1, at: 0.2 })
    lapels(s, 34, { wide: 8.4 })
    for (const x of [-14.5, 14.5]) pocket(s, x, 48, 13, 0, { flap: 4.6 })
    pocket(s, 13, 24, 9, 0, { flap: 1.7, turn: -5 })
  }),
  checkedBlazer: made(
    'wool',
    jacket,
    (s) => {
      opening(s, { buttons: 0 })
      lapels(s, 33, { wide: 9 })
      for (const x of [-6, 6]) for (const y of [38, 48]) button(s.relief, x, y, 1.1, stuffs.gold)
      for (const x of [-15, 15]) pocket(s, x, 51, 13, 0, { flap: 4.6 })
    },
    (colour) => printed(fabrics.wool(colour), 'check', against(colour)),
  ),
  sunJacket: made(
    'chiffon',
    {
      ...jacket,
      neckDeep: 7,
      neck: 'round',
      length: 64,
      hem: 27,
      sleeve: { length: 58, cuff: 6, raise: 16, puff: 1 },
      folds: 3,
      flare: 1.5,
    },
    (s, c) => {
      hood(s, c)
      zip(s, 7)
      // Creases tied to the garment itself through s.number suggest slanted pocket slits, leaning
      // inward from x = 15 to 13.5.
      for (const x of [-15, 15])
        s.relief.fold(line(`${x},40 ${x * 0.9},52`), 0.5, -0.5, { on: s.number, pulled: false })
      cuffs(s, c, 2)
    },
    (colour) => ({ ...fabrics.chiffon(colour), shine: 0.3, rough: 0.4 }),
  ),
  workJacket: made(
    'cotton',
    { ...jacket, chest: 28, hem: 28, neck: 'v', neckDeep: 8, neckWide: 8 },
    (s, c) => {
      // The zip starts at 8 to meet neckDeep, which is also 8. The sun jacket pairs 7 with 7 in
      // the same way.
      zip(s, 8)
      shirtCollar(s, c, 8)
      for (const x of [-14, 14]) {
        pocket(s, x, 20, 13, 14, { flap: 4.6 })
        pocket(s, x, 46, 15, 17, { flap: 5 })
        // Buttons sit 3 and 3.4 below the pocket tops, which is still on flaps of 4.6 and 5.
        button(s.relief, x, 23, 0.8, steelButton)
        button(s.relief, x, 49.4, 0.8, steelButton)
      }
      cuffs(s, c, 4)
    },
  ),
  manJacket: made(
    'cotton',
    { ...jacket, chest: 27, hem: 25, neck: 'v', neckDeep: 8, neckWide: 8, length: 68 },
    (s, c) => {
      zip(s, 8)
      shirtCollar(s, c, 6.4)
      for (const x of [-15, 15]) pocket(s, x, 42, 2.6, 0, { flap: 15, turn: -x })
      strip(s, line('-25,66 0,67 25,66'), 2, fabrics.rib(c.colour))
      cuffs(s, fabrics.rib(c.colour), 4)
    },
  ),
  labCoat: made('cotton', { ...coat, length: 100, neckDeep: 24, hem: 29, flare: 1.5 }, (s, c) => {
    // The first button is at 27, just under the lapels that end at 25.
    opening(s, {
      buttons: 4,
      from: 27,
      to: 68,
      size: 0.9,
      button: { colour: ivory, shine: 0.3, rough: 0.3 },
    })
    lapels(s, 25, { wide: 7.6 })
    pocket(s, 13, 24, 11, 13)
    for (const x of [-14, 14]) pocket(s, x, 55, 16, 18)
    cuffs(s, c, 2)
  }),
  haori: made(
    'satin',
    {
      length: 82,
      chest: 31,
      hem: 32,
      neck: 'v',
      neckDeep: 46,
      neckWide: 8,
      shoulder: 30,
      sleeve: { length: 32, cuff: 20, raise: 52 },
    },
    (s, c, colour) => {
      robe(s, c, against(colour), 46)
    },
    (colour) => printed(fabrics.linen(colour), 'flowers', mix(ivory, [0.75, 0.3, 0.2], 0.35)),
  ),
  hanfu: made(
    'satin',
    {
      length: 104,
      chest: 24,
      waist: [36, 21],
      hem: 38,
      neck: 'v',
      neckDeep: 24,
      neckWide: 7.4,
      sleeve: { length: 44, cuff: 15, raise: 34 },
      folds: 7,
      flare: 6,
    },
    (s, c, colour) => {
      // One satin serves the belt and cuffs, while robe gets just its colour and makes its own.
      // The belt has to follow robe so that it crosses over the long front bands.
      const edge = fabrics.satin(against(colour))
      robe(s, c, edge.colour, 25)
      belt(s, 33, edge, { wide: 2.6, bow: true })
      cuffs(s, edge, 3)
    },
    (colour) => printed(fabrics.satin(colour), 'brocade', mix(colour, [1, 0.9, 0.7], 0.5)),
  ),
} satisfies Record<string, Piece>

/**
 * A function declaration, because the table above uses fur while the module is still loading. As a
 * const arrow placed here it would throw.
 */
function fur(colour: Colour): Material {
  // Hair-like noise: it varies about six times faster across than down, which stretches it into
  // long strands. The inner noise shifts x so the strands wander and do not hang straight.
  const strand = (x: number, y: number) =>
    noise(x * 2.6 + noise(x / 3, y / 3) * 2.4, y * 0.42 + clouds(x / 4, y / 6))
  return {
    colour,
    fuzz: 1.4,
    // A second layer at half the size adds finer hairs between the main ones.
    grain: (x, y) => strand(x, y) * 0.26 + strand(x * 2, y * 2) * 0.1,
    // Uses the same strand as the grain, so raised hairs are also the lighter ones. A strand of
    // 0.2 adds 0.09 to the base of 0.95.
    tone: (x, y) => 0.95 + 0.45 * strand(x, y) + 0.25 * clouds(x / 5, y / 9),
  }
}

/**
 * Finishes a wrapped front with a contrasting band. Here deep is the depth where the two sides
 * cross, so it should match the cut's neckDeep, as 46 does for the haori.
 */
function robe(s: Sewn, cloth: Material, edge: Colour, deep: number) {
  opening(s, { buttons: 0 })
  const trim = fabrics.satin(edge)
  const w = s.neckWide
  // This side goes under. For w = 8 and deep = 46 it runs from -8,0 through 1.2,46 and stops at
  // 3,55, past the crossing, so its end is covered.
  strip(s, line(`${-w},0 ${-w * 0.5},${deep * 0.44} 1.2,${deep} 3,${deep + 9}`), 1.7, trim, 0.35)
  // The upper side mirrors the first and then carries on to 1 above the hem. It must be laid
  // second to lie over the other.
  strip(
    s,
    line(`${w},0 ${w * 0.5},${deep * 0.44} -1.2,${deep} -3,${deep + 9} -4,${s.cut.length - 1}`),
    1.7,
    trim,
    0.4,
  )
  // A darker band across the back of the neck joins the two fronts at x = -w and w.
  s.relief.lay(
    band(line(`${-w},0 0,1.6 ${w},0`), 1.3),
    { ...trim, colour: times(edge, 0.7) },
    { thick: 0.3, edge: 0.7 },
  )
}
