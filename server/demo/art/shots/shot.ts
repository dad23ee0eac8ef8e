import type { Colour, Relief } from '../camera/relief'
import type { Thing } from '../products/things'
import type { Ground } from './grounds'
import { props, type Prop } from './props'

/** What every photograph of a product is made from. */

export interface Shot {
  relief: Relief
  thing: Thing
  colours: Colour[]
  ground: Ground
  floor: Ground
  seed: number
  man?: boolean
}

/** The square in the middle that every screen shows. */
export const frame = ({ width, height }: Relief) => {
  const side = Math.min(width, height)
  return { side, left: (width - side) / 2, top: (height - side) / 2, x: width / 2, y: height / 2 }
}

export const lay = (relief: Relief, prop: Prop, x: number, y: number, scale: number, turn = 0) =>
  relief.at({ x, y, scale, turn }, () => props[prop](relief))
