import type { Colour as Name } from '../../colours'
import { box, oval } from '../camera/curves'
import { named } from '../camera/dyes'
import type { Relief } from '../camera/relief'
import { stuffs } from '../products/stuffs'
import { things, type Design } from '../products/things'
import { hanger } from './figures'
import { dollIn, wear } from './worn'

/** What a shop shows in its window and on its rail. */

export interface Shown {
  design: Design
  colour: Name
}

export const clothesOf = (shown: Shown[]) =>
  shown.flatMap(({ design, colour }) => {
    const thing = things[design]
    return thing.kind === 'clothes' ? [{ piece: thing.piece, colour: named(colour) }] : []
  })

/** Who wears what in a window: dresses and coats first, as they need no company. */
export function dressable(shown: Shown[]) {
  const clothes = shown.filter(({ design }) => things[design].kind === 'clothes')
  const last = ({ design }: Shown) => {
    const thing = things[design]
    return thing.kind === 'clothes' && thing.piece.length > 80 ? 0 : 1
  }
  return clothes.sort((one, other) => last(one) - last(other)).slice(0, 3)
}

/** Clothes on a rail, from the left to the right end, each half behind the next. */
export function rail(
  relief: Relief,
  shown: Shown[],
  from: number,
  to: number,
  y: number,
  high: number,
) {
  const pieces = clothesOf(shown)
    .filter(({ piece }) => piece.hangs === 'shoulders')
    .slice(0, 6)
  const gap = (to - from) / pieces.length
  const scale = high / 128
  relief.lay(box(from - gap, y - 5 * scale, to - from + gap * 2, 3 * scale, scale), stuffs.brass, {
    puff: scale * 1.4,
    lift: 8 * scale,
  })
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
  const thing = things[design]
  if (thing.kind !== 'clothes') return
  relief.at({ x, y: foot - 147 * scale, scale, depth: 0.5 }, () => {
    relief.shade(oval(0, 147, 20, 2.4), 0.5, 2)
    wear(relief, dollIn(relief), thing.piece, named(colour), seed)
  })
}
