/*
 * Merges the separate catalogues of goods into one record keyed by design name, and tells which
 * sizes a design is offered in. Garments keep their whole piece, while shoes, bags and trinkets
 * become entries with a height, a width and a draw function, so a caller has to branch on kind.
 * The keys of that record form the type of name that sizesOf accepts.
 */
import { oval, type Point } from '../camera/curves'
import type { Colour, Relief } from '../camera/relief'
import { bags } from './bags'
import { coats } from './coats'
import { dresses } from './dresses'
import type { Piece } from './piece'
import { shoes } from './shoes'
import { tops } from './tops'
import { trinkets, type Trinket } from './trinkets'
import { trousers } from './trousers'

/** All that can be drawn as products, by name. */

export type Thing =
  | { kind: 'clothes'; piece: Piece }
  | {
      kind: 'stands' | 'lies'
      high: number
      wide: number
      draw: (relief: Relief, colour: Colour) => void
      /** One of a pair. */
      single?: (relief: Relief, colour: Colour) => void
      closer?: Point
    }

/**
 * The back shoe is drawn first, so the front one covers it. The 4 added to the height makes room
 * for it: a shoe 15 high, scaled by 0.94 and moved up 4.2, reaches 18.3, within 19.
 */
const pairOf = (draw: (relief: Relief, colour: Colour) => void, high: number): Thing => ({
  kind: 'stands',
  high: high + 4,
  wide: 39,
  single: draw,
  draw(relief, colour) {
    relief.at({ x: -4, y: -4.2, scale: 0.94 }, () => {
      relief.shade(oval(0, -0.5, 15, 0.9), 0.6, 0.9)
      draw(relief, colour)
    })
    relief.at({ x: 3, y: 0 }, () => {
      relief.shade(oval(0, -0.5, 15.5, 0.9), 0.7, 0.8)
      draw(relief, colour)
    })
  },
})

/**
 * Shoes left out here count as 15 high.
 */
const tall: Partial<Record<keyof typeof shoes, number>> = {
  ankleBoot: 26,
  snowBoot: 23,
  hikingBoot: 20,
  workBoot: 20,
  gladiator: 19,
  chunky: 20,
  runner: 18,
  airy: 19,
}

const clothes = { ...dresses, ...tops, ...coats, ...trousers }

function each<Name extends string, One>(
  list: Record<Name, One>,
  thingOf: (one: One, name: Name) => Thing,
) {
  const entries = Object.entries(list) as [Name, One][]
  return Object.fromEntries(entries.map(([name, one]) => [name, thingOf(one, name)])) as {
    [One in Name]: Thing
  }
}

/**
 * Names must differ between the lists, because a later spread replaces an earlier entry of the
 * same name.
 */
export const things = {
  ...each(clothes, (piece) => ({ kind: 'clothes', piece })),
  ...each(shoes, (draw, name) => pairOf(draw, tall[name] ?? 15)),
  ...each(bags, (bag) => ({ kind: 'stands', ...bag })),
  ...each<keyof typeof trinkets, Trinket>(trinkets, ({ lies, ...trinket }) => ({
    kind: lies ? 'lies' : 'stands',
    ...trinket,
  })),
}
export type Design = keyof typeof things

const sizes = {
  clothes: ['S', 'M', 'L', 'XL'],
  childrensClothes: ['100', '110', '120', '130', '140'],
  womensShoes: ['35', '36', '37', '38', '39'],
  mensShoes: ['39', '40', '41', '42', '43', '44'],
  rings: ['12号', '13号', '14号', '15号'],
  one: ['均码'],
}

const womensShoes: Design[] = [
  'stiletto',
  'satinHeel',
  'sandal',
  'gladiator',
  'ankleBoot',
  'snowBoot',
  'loafer',
  'balletFlat',
]

/**
 * The flag for children matters for clothes only. A shoe missing from womensShoes gets the men's
 * range, so loafer starts at 35 and runner at 39.
 */
export function sizesOf(design: Design, forChildren = false) {
  if (things[design].kind === 'clothes') return sizes[forChildren ? 'childrensClothes' : 'clothes']
  if (design in shoes) return sizes[womensShoes.includes(design) ? 'womensShoes' : 'mensShoes']
  return sizes[design === 'gemRing' || design === 'solitaire' ? 'rings' : 'one']
}
