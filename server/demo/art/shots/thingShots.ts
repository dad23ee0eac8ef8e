/*
 * Composes photographs of things that aren't clothes, in five arrangements that take the same
 * `Shot`. Each works inside the middle square from `frame`, lays the ground first and draws the
 * thing after the props, so that it covers them. A thing that lies has its origin in its middle,
 * while one that stands has it at its foot, so the two kinds take different heights, and the
 * standing ones get their shadow from `stand` except in the close view. The casts mean that
 * clothes mustn't be passed in.
 */
import { oval } from '../camera/curves'
import { hex, mix } from '../camera/dyes'
import type { Colour, Relief } from '../camera/relief'
import type { Thing } from '../products/things'
import { cover, podium, room } from './grounds'
import { props } from './props'
import { frame, lay, type Shot } from './shot'

/** What stands beside a thing. */
const companions = ['vase', 'plant', 'books'] as const

export const thingShots = {
  alone({ relief, thing, colours, ground, floor, seed }: Shot) {
    const one = thing as Exclude<Thing, { kind: 'clothes' }>
    const { side, x, y, top } = frame(relief)
    // The limit that is reached first counts. With a side of 1000, a thing 20 high and 40 wide
    // gets 19.5 from its width, not 35 from its height, and comes out 780 wide.
    const scale = Math.min((side * 0.7) / one.high, (side * 0.78) / one.wide)
    if (one.kind === 'lies') {
      cover(relief, floor, seed)
      relief.at({ x, y, scale, turn: (seed % 2 ? -1 : 1) * 7 }, () => one.draw(relief, colours[0]!))
      return
    }
    room(relief, ground, floor, top + side * 0.68, seed)
    relief.at({ x, y: top + side * 0.86, scale }, () => stand(relief, one, colours[0]!))
  },
  podium({ relief, thing, colours, ground, floor, seed }: Shot) {
    const one = thing as Exclude<Thing, { kind: 'clothes' }>
    const { side, x, top } = frame(relief)
    room(relief, ground, floor, top + side * 0.74, seed)
    const stone = mix(hex(ground.colour), hex(floor.colour), 0.5)
    relief.at({ x, y: top + side * 0.75 }, () => podium(relief, side * 0.36, side * 0.11, stone))
    const scale = Math.min((side * 0.58) / one.high, (side * 0.64) / one.wide)
    if (one.kind === 'lies')
      relief.at({ x, y: top + side * 0.42, scale }, () => one.draw(relief, colours[0]!))
    else relief.at({ x, y: top + side * 0.775, scale }, () => stand(relief, one, colours[0]!))
  },
  colours({ relief, thing, colours, ground, floor, seed }: Shot) {
    const one = thing as Exclude<Thing, { kind: 'clothes' }>
    const { side, x, y, top } = frame(relief)
    const some = colours.slice(0, 3)
    if (one.kind === 'lies') {
      cover(relief, floor, seed)
      const scale = Math.min((side * 0.52) / one.high, (side * 0.5) / one.wide)
      const slim = one.wide < one.high * 0.6
      // Reversed, so that the first colour is drawn last and lies on top. Three colours get a t of
      // -0.5, 0 and 0.5 and turn by -8, 4 and 16 degrees; a single one gets 0, as it would
      // otherwise divide 0 by 0.
      some.toReversed().forEach((colour, i) => {
        const t = some.length === 1 ? 0 : i / (some.length - 1) - 0.5
        relief.at(
          {
            x: x + t * side * (slim ? 0.5 : 0.36),
            y: y + t * side * (slim ? 0.06 : 0.44),
            scale,
            turn: t * 24 + 4,
            lift: i,
          },
          () => one.draw(relief, colour),
        )
      })
      return
    }
    room(relief, ground, floor, top + side * 0.6, seed)
    const alone = one.single ? { ...one, draw: one.single, wide: 32 } : one
    const scale = Math.min((side * 0.5) / one.high, (side * (one.single ? 0.5 : 0.54)) / alone.wide)
    some.toReversed().forEach((colour, i) => {
      // Place 0 is the first colour, in front: drawn last, lowest and largest. Places 1 and 2
      // stand 0.1 and 0.2 of the side higher, at 0.93 and 0.86 of the size.
      const place = some.length - 1 - i
      const aside =
        some.length === 1 ? 0 : some.length === 2 ? [0.14, -0.15][place]! : [0, -0.24, 0.25][place]!
      relief.at(
        {
          x: x + aside * side,
          y: top + side * (0.9 - place * 0.1),
          scale: scale * (1 - place * 0.07),
        },
        () => stand(relief, alone, colour),
      )
    })
  },
  detail({ relief, thing, colours, ground, floor, seed }: Shot) {
    const one = thing as Exclude<Thing, { kind: 'clothes' }>
    const { side, x, y } = frame(relief)
    cover(relief, one.kind === 'lies' ? floor : ground, seed)
    const lies = one.kind === 'lies'
    // The point to look at. Without `closer` it is the middle of a lying thing, or nearly half way
    // up a standing one, where up is negative.
    const [u, v] = one.closer ?? [0, lies ? 0 : one.high * -0.45]
    const aside = one.closer ? 0 : seed % 2 ? 0.12 : -0.14
    const scale = (side * (one.closer ? 2 : 1.75)) / Math.max(one.high, one.wide)
    // The inner shift brings that point to the origin, so the outer one turns the thing about it
    // and the point stays where it was put.
    relief.at({ x: x + aside * side, y, scale, turn: seed % 2 ? -11 : 10 }, () =>
      relief.at({ x: -u, y: -v, depth: lies ? 1 : 0.4 }, () => one.draw(relief, colours[0]!)),
    )
  },
  still({ relief, thing, colours, ground, floor, seed }: Shot) {
    const one = thing as Exclude<Thing, { kind: 'clothes' }>
    const { side, x, top, left, y } = frame(relief)
    const unit = side / 62
    if (one.kind === 'lies') {
      cover(relief, floor, seed)
      const mirrored = seed % 2 ? -1 : 1
      const beside = (aside: number) => x + aside * mirrored * side
      if (seed % 3)
        lay(
          relief,
          'eucalyptus',
          beside(-0.42),
          top + side * 0.2,
          unit * 0.9,
          mirrored > 0 ? 12 : 168,
        )
      else
        lay(
          relief,
          'driedFlowers',
          beside(-0.3),
          top + side * 0.36,
          unit * 0.7,
          mirrored > 0 ? -20 : 20,
        )
      lay(
        relief,
        (['coffee', 'book', 'perfume'] as const)[seed % 3]!,
        beside(0.34),
        top + side * 0.82,
        unit * 0.95,
        12,
      )
      const scale = Math.min((side * 0.62) / one.high, (side * 0.66) / one.wide)
      relief.at({ x: x - side * 0.02, y: y + side * 0.02, scale, turn: -9 }, () =>
        one.draw(relief, colours[0]!),
      )
      return
    }
    room(relief, ground, floor, top + side * 0.62, seed)
    const right = seed % 2 === 0
    relief.at(
      {
        x: left + side * (right ? 0.83 : 0.17),
        y: top + side * 0.75,
        scale: side / 52,
        depth: 0.2,
      },
      () => {
        relief.shade(oval(1, 0, 6, 1), 0.6, 1.4)
        // The lowest bit of the seed has already chosen the side, so the bits above it choose the
        // companion: 0 and 1 both give the vase, once on the right and once on the left.
        props[companions[(seed >> 1) % companions.length]!](relief)
      },
    )
    const scale = Math.min((side * 0.62) / one.high, (side * 0.66) / one.wide)
    relief.at({ x: x + (right ? -0.08 : 0.08) * side, y: top + side * 0.89, scale }, () =>
      stand(relief, one, colours[0]!),
    )
  },
} satisfies Record<string, (shot: Shot) => void>

function stand(relief: Relief, one: Exclude<Thing, { kind: 'clothes' }>, colour: Colour) {
  const { wide } = one
  // First a wide, faint shadow towards the right, then a narrow, darker one where the thing
  // touches the ground. Both grow with its width and must come before it.
  relief.shade(oval(wide * 0.1, -wide * 0.05, wide * 0.56, wide * 0.055), 0.4, wide * 0.06)
  relief.shade(oval(0, -wide * 0.012, wide * 0.45, wide * 0.02), 0.7, wide * 0.02)
  relief.at({ x: 0, y: 0, depth: 0.25 }, () => one.draw(relief, colour))
}
