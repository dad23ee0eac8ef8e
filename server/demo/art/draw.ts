/*
 * Turns plain picture data into an image by looking up a drawer under its kind and spreading the
 * remaining tuple members as arguments. Apart from faces and signs, which go straight to their
 * imported drawers, the drawers fill a fresh relief in a callback and then have it developed.
 * Product and business pictures first swap their colour names for the dyes themselves. The union
 * of accepted tuples is derived from the drawer table, so the two cannot drift apart.
 */
import type { Colour as Name } from '../colours'
import { named } from './camera/dyes'
import { develop, type Light } from './camera/light'
import { Relief } from './camera/relief'
import { things, type Design } from './products/things'
import type { ProductPicture } from './covers'
import { banner } from './shots/banner'
import { businessShots } from './shots/businessShots'
import { clothesShots } from './shots/clothesShots'
import { leaves, type Ground } from './shots/grounds'
import { lay, type Paper } from './shots/papers'
import { drawFace, drawSign } from './shots/portraits'
import type { Shown } from './shots/shopWindow'
import { salesroom, storefront } from './shots/storefront'
import { thingShots } from './shots/thingShots'

/** All kinds of pictures, each from plain data, so that another thread can draw it. */

export type BusinessShot = keyof typeof businessShots

export interface BusinessPicture {
  shot: BusinessShot
  design: Design
  colours: Name[]
  shop: string
  ground: Ground
  floor: Ground
  seed: number
  /** Taken in passing with a phone, in lamplight. */
  snapshot?: boolean
}

const side = 1080

const lamplight: Light = { warmth: 0.13, strength: 0.92, from: [0.5, -0.7, 0.9] }

/**
 * The relief must be fully drawn before it is developed, so draw has to finish its work
 * synchronously; a promise it returned would not be awaited.
 */
function photograph(width: number, height: number, draw: (relief: Relief) => void, light?: Light) {
  const relief = new Relief(width, height)
  draw(relief)
  return develop(relief, light)
}

const drawers = {
  product({ design, shot, colours, tall, ...picture }: ProductPicture) {
    const shots = things[design].kind === 'clothes' ? clothesShots : thingShots
    // The design's kind picks the table, so the shot has to be a key of that same table. With a
    // key found only in the other one, take is undefined and the call fails; the cast hides this
    // from the compiler.
    const take = shots[shot as keyof typeof shots] as (typeof clothesShots)['alone']
    return photograph(side, tall ? (side * 4) / 3 : side, (relief) => {
      take({ ...picture, relief, thing: things[design], colours: colours.map(named) })
      // Leaves come after the shot because they work on the relief it has already filled.
      if (picture.ground.light === 'leaves') leaves(relief, picture.seed)
    })
  },
  business({ shot, colours, snapshot, ...business }: BusinessPicture) {
    return photograph(
      side,
      snapshot ? (side * 4) / 3 : side,
      (relief) => businessShots[shot]({ ...business, colours: colours.map(named), relief }),
      snapshot ? lamplight : undefined,
    )
  },
  face: drawFace,
  sign: drawSign,
  banner: (shown: Shown[], wall: Ground, floor: Ground, kind: number) =>
    photograph(1050, 450, (relief) => banner(relief, shown, wall, floor, kind)),
  storefront: (name: string, shown: Shown[], seed: number) =>
    photograph(side, 810, (relief) => storefront(relief, name, shown, seed)),
  salesroom: (shown: Shown[], wall: Ground, floor: Ground, seed: number) =>
    photograph(side, 810, (relief) => salesroom(relief, shown, wall, floor, seed)),
  paper: (paper: Paper, name: string, seed: number) =>
    photograph(side, 810, (relief) => lay(relief, paper, name, seed)),
}

type Drawers = typeof drawers

/**
 * Each drawer becomes a tuple of its key and its parameters, and indexing by the keys makes a
 * union of them. A new drawer is thus accepted by draw without a change here.
 */
export type Picture = {
  [Kind in keyof Drawers]: [kind: Kind, ...of: Parameters<Drawers[Kind]>]
}[keyof Drawers]

/**
 * Once taken apart, kind and arguments are no longer linked for the compiler, hence the cast; the
 * parameter type is what keeps callers to matching pairs.
 */
export const draw = ([kind, ...of]: Picture) =>
  (drawers[kind] as (...of: unknown[]) => Promise<Buffer>)(...of)
