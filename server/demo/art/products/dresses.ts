/*
 * Describes each dress as a cut plus the finishing work that makes it that garment. made keeps
 * both and returns a piece; when the piece is drawn, the cloth is made from the wanted colour, the
 * cut is sewn in it, and the finish callback adds seams, trims, frills and folds to the sewn
 * result. A finish leans on its cut: heights such as 39 repeat the waist and have to move with it.
 * Lengths are centimetres, with x running out from the middle and y down from the neck.
 */
import { line } from '../camera/curves'
import { mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Material } from '../camera/relief'
import { bloom } from './embroidery'
import { fabrics } from './fabrics'
import { made, type Piece } from './piece'
import { lace, printed } from './prints'
import { stuffs } from './stuffs'
import type { Cut, Sewn } from './tailor'
import {
  against,
  belt,
  button,
  cuffs,
  frogs,
  hemline,
  ivory,
  mandarinCollar,
  neckband,
  opening,
  pocket,
  shirtCollar,
  skirtSeam,
  straps,
  strip,
} from './trims'

/**
 * A gathered tier hanging from y. Its lower edge takes its width from the garment further down but
 * never gets narrower than the top. That height is held one short of the length, so a frill may
 * hang past the hem: on the sundress 72 + 25 gives 97, the width is read at 95, and the middle of
 * the edge comes down to 99.1. seed shifts the waves so that tiers differ.
 */
function frill(sewn: Sewn, y: number, deep: number, material: Material, seed = 0) {
  const half = sewn.half(y) + 0.3
  const below = Math.max(half, sewn.half(Math.min(y + deep, sewn.cut.length - 1))) + 0.6
  // u goes from 1 to -1, right to left, because these points carry the outline on from the right
  // end of the top edge. The last term lets the middle hang 1.2 lower than the sides.
  const lower = Array.from({ length: 41 }, (_, i) => {
    const u = 1 - i / 20
    return [u * below, y + deep + 0.9 * Math.cos(u * 17 + seed) + (1 - u * u) * 1.2] as const
  })
  sewn.relief.lay([[-half, y - 0.6], [0, y + 0.6], [half, y - 0.6], ...lower], material, {
    thick: 0.4,
    edge: 0.9,
    cling: 0.5,
    lift: 0.4,
    // The 17 and the seed match the lower edge, so ridges sit where the edge dips, give or take
    // the noise. The last factor flattens them towards the gathering: 1 / deep at y, full height
    // from y + deep - 1.
    relief: (x, v) =>
      0.9 *
      Math.cos((x / below) * 17 + seed + noise(x / 5, v / 6)) *
      Math.min(1, (v - y + 1) / deep),
  })
}

/**
 * Base for the fuller dresses. Entries spread it first and override after; the spread is shallow,
 * so a new waist replaces the whole pair of height and half width.
 */
const dress: Cut = {
  length: 112,
  chest: 21,
  waist: [39, 17],
  hem: 42,
  bust: 1.8,
  folds: 4,
  flare: 9,
}

/**
 * Every cut here is longer than 80, so made marks each piece as whole. The width follows the hem
 * or the sleeves, whichever reach further: the puff dress has 21 + 21 * 0.3 + 7 = 34.3 against a
 * hem of 42, giving 84, while the qipao has 33.1 against 23, giving 66.2.
 */
export const dresses = {
  puffDress: made(
    'linen',
    {
      ...dress,
      neck: 'square',
      neckDeep: 13,
      neckWide: 11,
      sleeve: { length: 21, cuff: 7, puff: 4, raise: 20 },
    },
    (s, c) => {
      skirtSeam(s, 39)
      neckband(s, c, 0.7)
      cuffs(s, c, 2)
      // Buttons at 16, 20 and on to 36 start below the neck, which is 13 deep, and stay clear of
      // the seam at 39.
      for (let y = 16; y < 38; y += 4)
        button(s.relief, 0, y, 0.6, { colour: ivory, shine: 0.4, rough: 0.2 })
    },
  ),
  littleBlackDress: made(
    'cotton',
    {
      length: 102,
      chest: 20.5,
      waist: [39, 16.5],
      hip: [60, 23],
      hem: 22,
      neck: 'boat',
      neckDeep: 5,
      neckWide: 12,
      shoulder: 16,
      bust: 2,
    },
    (s, c) => {
      neckband(s, c, 0.5)
      belt(s, 39, fabrics.satin(s.cloth.colour), { wide: 1.1, bow: false })
    },
  ),
  sundress: made(
    'chiffon',
    { ...dress, length: 96, neck: 'straps', neckDeep: 14, folds: 5, flare: 8 },
    (s, c, colour) => {
      straps(s, fabrics.cotton(colour), 0.5)
      frill(s, 14.5, 5, c, 2)
      skirtSeam(s, 38)
      frill(s, 72, 25, c)
    },
    (colour) =>
      printed(fabrics.chiffon(colour), 'flowers', mix(against(colour), [0.7, 0.2, 0.12], 0.4)),
  ),
  satinSlip: made(
    'satin',
    {
      ...dress,
      neck: 'straps',
      neckDeep: 15,
      chest: 19,
      waist: [38, 16.5],
      hip: [58, 22],
      hem: 29,
      folds: 2.4,
      flare: 6,
      length: 114,
    },
    (s) => {
      straps(s, s.cloth, 0.28)
      // Each drape moves down by 2 at the sides but by 3 in the middle, so the sag grows from 3 to
      // 4 to 5.
      for (const high of [0, 1, 2])
        s.relief.fold(line(`-9,${15 + high * 2} 0,${18 + high * 3} 9,${15 + high * 2}`), 2.4, 1, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  laceGown: made(
    'chiffon',
    { ...dress, length: 128, neck: 'bare', neckDeep: 15, hem: 44, folds: 6, flare: 9 },
    (s, _c, colour) => {
      // Outline points above 38.5 are enough for the bodice; the shape closes straight across
      // below them, and the belt at 39 is laid afterwards along that cut.
      const { relief, body } = s
      relief.lay(
        body.filter(([, y]) => y < 38.5),
        lace(mix(colour, [1, 1, 1], 0.22)),
        { relief: s.relieved, thick: 0.3, edge: 0.8 },
      )
      belt(s, 39, fabrics.satin(times(colour, 0.8)), { wide: 1.6, bow: true })
    },
  ),
  velvetGown: made(
    'velvet',
    {
      length: 130,
      chest: 20,
      waist: [38, 16.5],
      hip: [58, 22],
      hem: 34,
      neck: 'v',
      neckDeep: 17,
      neckWide: 10,
      shoulder: 16.5,
      bust: 2,
      folds: 4,
      flare: 7,
    },
    (s, c) => {
      neckband(s, c, 0.5)
      for (const y of [36, 39, 42])
        s.relief.fold(line(`-15,${y + 3} 0,${y} 14,${y - 4}`), 2.6, 1.1, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  qipao: made(
    'satin',
    {
      length: 112,
      chest: 20.5,
      waist: [40, 17],
      hip: [60, 22.5],
      hem: 23,
      neckDeep: 6,
      neckWide: 6.6,
      shoulder: 18,
      sleeve: { length: 12, cuff: 9, raise: 26 },
      bust: 1.8,
    },
    (s, _c, colour) => {
      const trim = fabrics.satin(mix(colour, against(colour), 0.75))
      mandarinCollar(s, s.cloth)
      strip(s, line('0,7 6,11 13,17 20.5,23'), 0.35, trim)
      strip(s, line(`${-s.cut.hem + 0.5},111 0,112.6 ${s.cut.hem - 0.5},111`), 0.4, trim)
      cuffs(s, trim, 0.8)
      // The fastenings follow the slanting strip above. At x 15 its last leg has come down to 17 +
      // 2 * 6 / 7.5 = 18.6, so changing one means changing the other.
      frogs(s, trim.colour, [
        [0, 6.6],
        [7, 12],
        [15, 18.6],
      ])
    },
    (colour) => printed(fabrics.satin(colour), 'brocade', mix(colour, [1, 0.85, 0.55], 0.5)),
  ),
  teaDress: made(
    'chiffon',
    {
      ...dress,
      neck: 'v',
      neckDeep: 17,
      neckWide: 8,
      sleeve: { length: 20, cuff: 9, puff: 1.5, raise: 20 },
      length: 108,
    },
    (s, c) => {
      neckband(s, c, 0.6)
      strip(s, line('1,17 7,26 14,37'), 0.5, c)
      belt(s, 39, c, { wide: 1.4, bow: true })
      frill(s, 84, 23, c, 1)
    },
    (colour) => printed(fabrics.chiffon(colour), 'dots', ivory),
  ),
  offShoulder: made(
    'cotton',
    { ...dress, neck: 'bare', neckDeep: 12, length: 122, hem: 44, folds: 4.6, flare: 10 },
    (s, c) => {
      frill(s, 12, 13, c, 1)
      skirtSeam(s, 39)
      s.relief.fold(line('-36,88 0,91 36,88'), 0.7, -0.5, { on: s.number, pulled: false })
    },
  ),
  ballGown: made(
    'satin',
    { ...dress, neck: 'bare', neckDeep: 14, length: 126, hem: 60, folds: 6, flare: 15 },
    (s, _c, colour) => {
      belt(s, 38, fabrics.satin(times(colour, 0.75)), { wide: 1.8 })
      // The lines lean in with the waist: the outer pair runs from 11 through 10.45 to 8.8.
      for (const x of [-11, -5.5, 5.5, 11])
        s.relief.fold(line(`${x},15 ${x * 0.95},26 ${x * 0.8},38`), 0.5, -0.4, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  shirtDress: made(
    'cotton',
    {
      ...dress,
      hem: 32,
      folds: 3,
      flare: 5,
      neck: 'v',
      neckDeep: 9,
      neckWide: 7.4,
      sleeve: { length: 40, cuff: 7.5, raise: 15 },
    },
    (s, c) => {
      opening(s, { buttons: 9, to: 100 })
      shirtCollar(s)
      belt(s, 41, c, { wide: 1.5, bow: true })
      cuffs(s, c, 4)
    },
  ),
  embroideredDress: made(
    'linen',
    {
      ...dress,
      neckDeep: 8,
      sleeve: { length: 30, cuff: 10, raise: 18, puff: 1 },
      hem: 36,
      flare: 7,
    },
    (s, c, colour) => {
      neckband(s, c, 0.7)
      skirtSeam(s, 39)
      for (const [x, y, size] of [
        [-9, 20, 3.4],
        [7, 17, 2.4],
        [11, 27, 3.2],
        [-5, 30, 2.4],
        [-18, 74, 4.4],
        [-8, 86, 5.4],
        [6, 94, 4.4],
        [18, 84, 5],
        [-24, 96, 4],
        [26, 100, 4],
      ] as const)
        bloom(s.relief, x, y, size, against(colour))
    },
  ),
  houseDress: made(
    'cotton',
    {
      ...dress,
      waist: [38, 22],
      chest: 23,
      hem: 31,
      neckDeep: 10,
      sleeve: { length: 15, cuff: 10, raise: 24 },
      folds: 3,
      flare: 4,
      length: 100,
    },
    (s, c) => {
      neckband(s, c, 0.8)
      hemline(s)
      pocket(s, 13, 58, 12, 13)
      strip(s, line(`${-21.5},32 0,33.4 21.5,32`), 0.5, fabrics.cotton(ivory))
    },
    (colour) => printed(fabrics.cotton(colour), 'gingham', mix(colour, [1, 1, 1], 0.6)),
  ),
  pinafore: made(
    'wool',
    {
      ...dress,
      neck: 'square',
      neckDeep: 17,
      neckWide: 10.5,
      shoulder: 14.5,
      hem: 33,
      length: 94,
      folds: 4,
      flare: 6,
    },
    (s, c) => {
      neckband(s, c, 0.9)
      belt(s, 39, c, { wide: 1.8 })
      for (const x of [-10, 10]) {
        button(s.relief, x, 15, 1.2, stuffs.gold)
        pocket(s, x * 1.25, 50, 12, 13)
      }
    },
  ),
  tutu: made(
    'chiffon',
    {
      ...dress,
      length: 100,
      neckDeep: 9,
      shoulder: 17,
      hem: 52,
      waist: [42, 20],
      chest: 22,
      folds: 9,
      flare: 9,
    },
    (s, c, colour) => {
      // The lowest tier comes first so that each higher one is laid over the top of the one
      // before: 54 + 27 reaches 81, well past 66. Higher tiers are also paler, with about 0.04,
      // 0.18 and 0.3 of white, and y doubles as the seed to keep their waves apart.
      for (const [y, deep] of [
        [66, 31],
        [54, 27],
        [43, 24],
      ] as const)
        frill(s, y, deep, { ...c, colour: mix(colour, [1, 1, 1], (70 - y) / 90) }, y)
      belt(s, 42, fabrics.satin(mix(colour, [1, 1, 1], 0.2)), { wide: 2.2, bow: true })
      neckband(s, fabrics.satin(colour), 0.7)
    },
  ),
  chiffonDress: made(
    'chiffon',
    {
      ...dress,
      neckDeep: 9,
      sleeve: { length: 26, cuff: 8, puff: 2, raise: 18 },
      hem: 38,
      length: 104,
      folds: 6,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      belt(s, 39, s.cloth, { wide: 1, bow: true })
      for (const x of [-6, -3, 3, 6])
        s.relief.fold(line(`${x},9 ${x},24 ${x * 0.9},37`), 0.7, 0.5, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  suitDress: made(
    'tweed',
    {
      length: 96,
      chest: 21.5,
      waist: [40, 18],
      hip: [60, 23],
      hem: 24,
      neckDeep: 9,
      neckWide: 9,
      sleeve: { length: 34, cuff: 8, raise: 14 },
      bust: 1.6,
    },
    (s, _c, colour) => {
      const trim = fabrics.satin(against(colour))
      opening(s, { buttons: 5, to: 42, button: stuffs.gold, size: 0.9 })
      neckband(s, trim, 0.6)
      cuffs(s, trim, 1)
      for (const x of [-11, 11])
        for (const y of [26, 56]) {
          // The button is set 1.4 below the top of a flap 3 deep, close to its middle.
          pocket(s, x, y, 9, 0, { flap: 3 })
          button(s.relief, x, y + 1.4, 0.7, stuffs.gold)
        }
    },
  ),
  slip: made(
    'rib',
    {
      length: 98,
      chest: 18.5,
      waist: [38, 16],
      hip: [58, 20],
      hem: 21,
      neck: 'straps',
      neckDeep: 14,
      bust: 1.6,
    },
    (s, c) => straps(s, c, 0.5),
  ),
} satisfies Record<string, Piece>
