/*
 * Draws one embroidered flower as layers of satin-like thread, with two leaves first, then five
 * petals and the centre last, so that each covers the inner ends of those before.
 */
import { oval, shape } from '../camera/curves'
import { hex, times } from '../camera/dyes'
import type { Colour, Material, Relief } from '../camera/relief'

/** A flower in thread. */
export function bloom(relief: Relief, x: number, y: number, size: number, colour: Colour) {
  const silk = (c: Colour): Material => ({
    colour: c,
    shine: 0.25,
    rough: 0.45,
    grain: (u, v) => 0.05 * Math.sin((u + v) * 14),
  })
  // The turn comes from x, so flowers differ in angle yet look the same on every drawing.
  relief.at({ x, y, turn: x * 37 }, () => {
    for (const turn of [200, 320])
      relief.at({ x: 0, y: 0, turn }, () =>
        relief.lay(
          shape(`0,0! ${size * 0.35},${size * 0.9} 0,${size * 1.7}! ${-size * 0.3},${size * 0.8}`),
          silk(hex('#5f7350')),
          { thick: 0.12, edge: 0.4, cling: 0.9 },
        ),
      )
    // Petals 0, 2 and 4 are darker, so the last and the first are dark neighbours.
    for (let i = 0; i < 5; i++)
      relief.at({ x: 0, y: 0, turn: i * 72 }, () =>
        relief.lay(
          oval(0, size * 0.5, size * 0.34, size * 0.5),
          silk(i % 2 ? colour : times(colour, 0.88)),
          { thick: 0.2, edge: 0.5, cling: 0.9 },
        ),
      )
    relief.lay(oval(0, 0, size * 0.2), silk(hex('#c9923a')), {
      thick: 0.25,
      edge: 0.3,
      cling: 0.9,
    })
  })
}
