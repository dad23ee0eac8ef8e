/*
 * Draws a folded garment as two slabs of cloth, a darker one below and a slightly shifted one on
 * top. The real piece is drawn within the upper outline, so its collar or waistband and its
 * pattern appear without a separate drawing.
 */
import { box, line, shape } from '../camera/curves'
import { times } from '../camera/dyes'
import type { Colour, Relief } from '../camera/relief'
import { fabrics } from '../products/fabrics'
import type { Piece } from '../products/piece'

/** Shoulders and sleeves are folded behind; the neck stays in the middle. */
export function foldedPiece(
  relief: Relief,
  piece: Piece,
  colour: Colour,
  seed: number,
  covered = false,
) {
  const cloth = fabrics[piece.fabric](colour)
  const waist = piece.hangs === 'waist'
  const block = waist ? box(-11, 0.6, 23, 31, 1.6) : box(-14, 2.4, 28.4, 33, 1.8)
  relief.lay(block, { ...cloth, colour: times(colour, 0.82) }, { thick: 1.6, edge: 1.6 })
  const upper = waist
    ? box(-11.6, 0, 23, 30.6, 1.4)
    : shape('-14.4,3.4! -9,-0.6 -6,-4! 6,-4! 9,-0.6 14.4,3.4! 14.2,33 13,34.4! -13,34.4! -14.2,33')
  // Of a piece under another only the edge is seen.
  if (covered) relief.lay(upper, cloth, { thick: 1, edge: 1.4, lift: 1.4 })
  else
    relief.within(upper, () =>
      relief.at({ x: waist ? -10 : 0, y: 0, lift: 1.4 }, () =>
        piece.draw(relief, colour, { seed, flat: true }),
      ),
    )
  // Just inside the lower edge of the upper slab, which ends at 30.6 or 34.4.
  const foot = waist ? 29.8 : 33.8
  relief.fold(line(`-13,${foot} 0,${foot + 0.2} 13,${foot}`), 1.5, -1, { pulled: false })
}
