import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics, type Fabric } from './fabrics'
import { sew, type Cut, type Sewn, type Wearing } from './tailor'

/** Draws a piece from the middle of its neck or waist down, in centimetres. */
export type Draw = (relief: Relief, colour: Colour, wearing: Wearing) => void

export interface Piece {
  draw: Draw
  /** From its upper edge to its hem. */
  length: number
  /** Across, with its sleeves. */
  wide: number
  hangs: 'shoulders' | 'waist'
  /** Half its width at the chest or hip, laid flat. */
  half: number
  sleeve: number
  /** Open so far that something is worn below. */
  open?: boolean
  /** Nothing else is worn with it. */
  whole?: boolean
  fabric: Fabric
}

export function made(
  fabric: Fabric,
  cut: Cut,
  finish: (sewn: Sewn, cloth: Material, colour: Colour) => void,
  cloth?: (colour: Colour) => Material,
): Piece {
  return {
    fabric,
    length: cut.length,
    wide:
      2 *
      Math.max(cut.hem, cut.chest + (cut.sleeve ? cut.sleeve.length * 0.3 + cut.sleeve.cuff : 0)),
    hangs: 'shoulders',
    half: cut.chest,
    sleeve: cut.sleeve?.length ?? 0,
    open: cut.neck === 'v' && (cut.neckDeep ?? 0) > 21,
    whole: cut.length > 80,
    draw(relief, colour, wearing) {
      const stuff = cloth ? cloth(colour) : fabrics[fabric](colour)
      finish(sew(relief, cut, stuff, wearing), stuff, colour)
    },
  }
}
