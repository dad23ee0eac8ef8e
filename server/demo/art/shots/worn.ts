/*
 * Dresses a figure in one piece of clothing. A `Figure` hides whether a person or a doll is
 * underneath: `wear` has it draw its body, covers the other half with something plain unless the
 * piece is whole, and lays the piece over both.
 */
import type { Point } from '../camera/curves'
import { hex } from '../camera/dyes'
import type { Colour, Relief } from '../camera/relief'
import type { Piece } from '../products/piece'
import { tops } from '../products/tops'
import { trousers } from '../products/trousers'
import {
  dollHead,
  hand,
  innerTop,
  neck,
  person,
  windowDoll,
  type Bare,
  type Person,
} from './figures'

/** Clothes on a person or a doll, with something plain where they leave it bare. */

interface Figure {
  body: (bare: Bare) => void
  neck: () => void
  hand: (at: Point, side: number) => void
  top: Colour
  trousers: Colour
}

export const personIn = (relief: Relief, look: Person, jeans: Colour): Figure => ({
  body: (bare) => person(relief, { ...look, ...bare }),
  neck: () => neck(relief, look),
  hand: (at, side) => hand(relief, at, side, look.skin),
  top: hex('#f1ede5'),
  trousers: jeans,
})

export function dollIn(relief: Relief, tone = hex('#e9e6e1')): Figure {
  return {
    body: (bare) => windowDoll(relief, { tone, ...bare }),
    neck: () => dollHead(relief, tone),
    hand: (at, side) => hand(relief, at, side, tone),
    top: hex('#4a4744'),
    trousers: hex('#5b5954'),
  }
}

/** Filled by a body, cloth reaches less far than laid flat. */
export const filled = ({ hangs, half }: Piece) =>
  hangs === 'waist' ? 0.8 : Math.min(1, 21.5 / half)

export function wear(relief: Relief, figure: Figure, piece: Piece, colour: Colour, seed: number) {
  const waist = piece.hangs === 'waist'
  const put = (one: Piece, dye: Colour, lift = 0) => {
    const below = one.hangs === 'waist'
    const long = one.sleeve > 35
    // Not drawn here but handed to the piece, so that the neck can come between its back and its
    // front.
    const inside = () => {
      figure.neck()
      if (one.open) innerTop(relief, figure.top)
    }
    // What hangs from the waist starts 37 below the neck. A half of 25 at the shoulders is
    // narrowed to 21.5, that is by 0.86.
    relief.at({ x: 0, y: below ? 37 : 0, narrow: filled(one), lift }, () =>
      one.draw(relief, dye, {
        seed,
        raise: long ? 7 : 12,
        inside: below ? undefined : inside,
        hand: long ? figure.hand : undefined,
      }),
    )
  }
  // The 35 must match `long` above: past it the piece gets the hand, and the body isn't asked for
  // bare arms.
  figure.body({
    arms: !waist && piece.sleeve <= 35,
    legs: waist ? piece.length < 60 : Boolean(piece.whole),
  })
  if (waist) put(tops.turtleneck, figure.top)
  else if (!piece.whole) put(trousers.straightJeans, figure.trousers)
  put(piece, colour, 9)
}
