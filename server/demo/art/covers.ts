import type { Colour as Name } from '../colours'
import { brightness, hex, named } from './camera/dyes'
import { lookOf } from './looks'
import { things, type Design } from './products/things'
import { clothesShots } from './shots/clothesShots'
import type { Ground } from './shots/grounds'
import { thingShots } from './shots/thingShots'

/** Decides how each product of a shop is photographed, so that no two neighbours look alike. */

export type Shot = keyof typeof clothesShots | keyof typeof thingShots

export interface ProductPicture {
  design: Design
  shot: Shot
  colours: Name[]
  ground: Ground
  floor: Ground
  seed: number
  /** Higher than wide, as phones take them. */
  tall?: boolean
  /** Worn by a man. */
  man?: boolean
}

interface Photographed {
  design: Design
  colours: Name[]
  category: [string, string]
  pinned?: true
  hidden?: true
  off?: true
}

/** What suits a product as its first picture, the best first. */
function coversOf({ design, colours }: Photographed, forChildren: boolean): Shot[] {
  const thing = things[design]
  const several = colours.length > 1
  if (thing.kind !== 'clothes')
    return [
      ...(thing.kind === 'lies'
        ? (['still', 'alone'] as const)
        : (['alone', 'podium', 'still'] as const)),
      ...(several ? (['colours'] as const) : []),
    ]
  const { length, hangs, sleeve, open } = thing.piece
  const folds = hangs === 'waist' ? length > 60 : length < 80 && sleeve > 0 && !open
  const shots: (Shot | false)[] = [
    'hanger',
    'flat',
    several && 'fan',
    !forChildren && hangs !== 'waist' && 'dummy',
    'alone',
    folds && 'folded',
    colours.length > 2 && 'rail',
    !forChildren && 'doll',
  ]
  return shots.filter((shot) => shot !== false)
}

const onFloor = new Set<Shot>(['flat', 'fan', 'alone', 'folded', 'still', 'colours'])

/** A ground from which the product stands out, another one each time and than beside it. */
function outOf(grounds: Ground[], colour: Name, turn: number, beside: string[]) {
  const own = brightness(named(colour))
  const clear = grounds.filter((one) => Math.abs(brightness(hex(one.colour)) - own) > 0.13)
  const from = clear.length ? clear : grounds
  const fresh = from.filter((one) => !beside.includes(one.colour))
  const least = fresh.length ? fresh : from
  return least[turn % least.length]!
}

/** One more picture of a product; `turn` changes ground and folds. */
export function productPicture(
  shop: string,
  { design, colours, category }: Photographed,
  shot: Shot,
  turn: number,
  beside: string[] = [],
): ProductPicture {
  const { walls, floors, men } = lookOf(shop)
  const man = men || category[0].startsWith('男')
  const tall = shot === 'dummy' || shot === 'hanger' || (shot === 'podium' && turn % 2 === 1)
  return {
    design,
    shot,
    colours,
    ground: outOf(walls, colours[0]!, turn, beside),
    floor: outOf(floors, colours[0]!, turn, beside),
    seed: turn,
    ...(tall && { tall }),
    ...(man && { man }),
  }
}

/** Adds the pictures to products that stand in the order of their shop, the newest first. */
export function photographed<Row extends Photographed>(shop: string, rows: Row[]) {
  const { children = false } = lookOf(shop)
  const pictures = new Map<Row, ProductPicture[]>(rows.map((row) => [row, []]))
  // Pinned products come first in the shop, so their neighbours are others.
  const shown = [...rows.filter(({ pinned }) => pinned), ...rows.filter(({ pinned }) => !pinned)]
  // The second pictures come first in the album.
  for (const round of [0, 1]) {
    const feed: Shot[] = []
    const shelves = new Map<string, Shot[]>()
    const beside: string[] = []
    for (const [turn, row] of shown.entries()) {
      const taken = pictures.get(row)!
      const shelf = shelves.get(row.category.join()) ?? []
      shelves.set(row.category.join(), shelf)
      const near = (list: Shot[], shot: Shot) =>
        list.includes(shot) ? 1 / (list.length - list.lastIndexOf(shot)) ** 2 : 0
      const tired = (shot: Shot) =>
        60 * near(feed, shot) +
        70 * near(shelf, shot) +
        0.4 * feed.filter((one) => one === shot).length
      const shot = coversOf(row, children)
        .filter((one) => one !== taken[0]?.shot)
        .reduce((best, one) => (tired(one) < tired(best) ? one : best))
      const others = taken.map(({ ground, floor }) => [ground.colour, floor.colour]).flat()
      const picture = productPicture(shop, row, shot, turn * 7 + round * 3, [
        ...beside.slice(-2),
        ...others,
      ])
      taken.push(picture)
      if (row.hidden || row.off) continue
      beside.push(onFloor.has(shot) ? picture.floor.colour : picture.ground.colour)
      feed.push(shot)
      shelf.push(shot)
    }
  }
  return rows.map((row) => ({ ...row, pictures: pictures.get(row)! }))
}
