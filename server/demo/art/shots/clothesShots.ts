/*
 * Holds the ways to photograph one piece of clothing: hung, laid flat, fanned out, folded, close
 * up, or worn by a dummy, a person or a doll. Each shot covers the ground, asks `frame` for the
 * square to fill and chooses a scale at which the piece's own units fit it. Pieces are drawn from
 * the neck or waist downwards, so most of the arithmetic finds where that point must go. What lies
 * behind is drawn first, and what belongs inside a collar is passed to the piece as `inside`.
 */
import { box, oval } from '../camera/curves'
import { hex, named } from '../camera/dyes'
import { dice } from '../camera/noise'
import type { Piece } from '../products/piece'
import { stuffs } from '../products/stuffs'
import type { Thing } from '../products/things'
import { trinkets } from '../products/trinkets'
import { clips, dummy, dummyNeck, hairs, hanger, skins } from './figures'
import { foldedPiece } from './folded'
import { cover } from './grounds'
import { frame, lay, type Shot } from './shot'
import { dollIn, filled, personIn, wear } from './worn'

/**
 * The cast checks nothing: these shots may only be given things that carry a piece, or the first
 * use of its fields fails.
 */
const clothes = (thing: Thing) => (thing as { piece: Piece }).piece

export const clothesShots = {
  hanger({ relief, thing, colours, ground, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top } = frame(relief)
    const waist = piece.hangs === 'waist'
    // Units needed above the piece for the hook, which reaches 16.4 above a waist and 12.4 above a
    // neck.
    const room = waist ? 17 : 13
    const scale = Math.min(
      (side * 0.88) / (piece.length + room),
      (side * 0.86) / (piece.wide * 0.94),
    )
    // Centres hook and piece together. With a side of 1000, a length of 67 and room of 13, the
    // scale is 880 / 80 = 11, the margin 60, and the neck lies 60 + 143 = 203 below the top.
    const y = top + (side - (piece.length + room) * scale) / 2 + room * scale
    relief.at({ x, y, scale }, () => {
      // The peg sits at the top of the hook and is laid first, so that the hook passes over it.
      relief.lay(oval(0.6, waist ? -16 : -12, 0.9), stuffs.brass, { puff: 0.9, lift: 1 })
      piece.draw(relief, colours[0]!, {
        seed,
        raise: 11,
        inside: waist ? undefined : () => hanger(relief),
      })
      // Clips grip the waistband from outside and so come after the piece, while a hanger has to
      // be drawn inside it.
      if (waist) clips(relief, 17)
    })
  },
  alone({ relief, thing, colours, floor, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, floor, seed)
    const { side, x, y } = frame(relief)
    const scale = Math.min((side * 0.86) / piece.length, (side * 0.88) / piece.wide)
    const turn = seed % 2 ? -4 : 3
    relief.at({ x, y: y - (piece.length * scale) / 2, scale, turn }, () =>
      piece.draw(relief, colours[0]!, { seed, flat: true, raise: 20 }),
    )
  },
  flat({ relief, thing, colours, floor, seed }: Shot) {
    const piece = clothes(thing)
    const roll = dice(seed)
    cover(relief, floor, seed)
    const { side, x, y, left, top } = frame(relief)
    const scale = Math.min((side * 0.8) / piece.length, (side * 0.74) / piece.wide)
    const turn = roll(5, 11) * (seed % 2 ? 1 : -1)
    const unit = side / 88
    // The sprig goes to one side and the small things to the other, both by the seed's parity, and
    // the piece moves a little away from the sprig. The sprig is laid before the piece, which may
    // cover it; the small things come after.
    const far = seed % 2 ? left + side * 0.1 : left + side * 0.9
    lay(relief, 'eucalyptus', far, top + side * 0.4, unit * 1.1, seed % 2 ? -70 : -110)
    relief.at(
      { x: x + (seed % 2 ? 1 : -1) * side * 0.05, y: y - (piece.length * scale) / 2, scale, turn },
      () => piece.draw(relief, colours[0]!, { seed, flat: true, raise: 30 }),
    )
    const near = seed % 2 ? left + side * 0.9 : left + side * 0.1
    // Uses the two lowest bits of the seed, and the trinket below the second and third. Seed 5
    // gives the book and, from 5 >> 1 = 2, the wooden beads.
    const choice = (['coffee', 'book', 'perfume', 'tag'] as const)[seed % 4]!
    lay(relief, choice, near, top + side * 0.84, unit * 1.3, roll(-20, 20))
    relief.at({ x: near, y: top + side * 0.14, scale: unit * 1.15, turn: roll(-30, 30) }, () =>
      trinkets[(['sunglasses', 'hairBow', 'woodBeads', 'glasses'] as const)[(seed >> 1) % 4]!].draw(
        relief,
        hex('#3a2a22'),
      ),
    )
  },
  fan({ relief, thing, colours, floor, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, floor, seed)
    const { side, x, y } = frame(relief)
    const some = colours.slice(0, 3)
    const scale = Math.min((side * 0.78) / piece.length, (side * 0.72) / piece.wide)
    // Drawn in reverse so that the first colour ends on top, with the greatest lift. `place` is
    // the index in the original order: of three colours the first lies straight, and the second
    // goes 0.2 of the side to the left, turned by -12.4.
    some.toReversed().forEach((colour, i) => {
      const place = some.length - 1 - i
      const aside = some.length === 2 ? [0.1, -0.13][place]! : [0, -0.2, 0.2][place]!
      relief.at(
        {
          x: x + aside * side,
          y: y - (piece.length * scale) / 2 + Math.abs(aside) * side * 0.12,
          scale,
          turn: aside * 62,
          lift: i * 2,
        },
        () => piece.draw(relief, colour, { seed: seed + i, flat: true, raise: 16 }),
      )
    })
  },
  folded({ relief, thing, colours, floor, seed }: Shot) {
    cover(relief, floor, seed)
    const { side, x, y, left, top } = frame(relief)
    const scale = side / 52
    lay(
      relief,
      seed % 2 ? 'eucalyptus' : 'driedFlowers',
      left + side * 0.14,
      top + side * 0.9,
      scale * 0.75,
      seed % 2 ? -40 : 60,
    )
    // A single colour is used twice, because one piece alone makes no pile.
    const some = colours.length > 1 ? colours.slice(0, 4) : [colours[0]!, colours[0]!]
    some.toReversed().forEach((colour, i) => {
      const place = some.length - 1 - i
      relief.at(
        {
          x: x + (place * 1.6 - 1) * scale,
          y: y + (place * 3.4 - 20 - some.length) * scale,
          scale,
          lift: i * 2.4,
          turn: dice(seed + i)(-2, 2),
        },
        () => foldedPiece(relief, clothes(thing), colour, seed, place > 0),
      )
    })
    lay(relief, 'tag', x + 9 * scale, y + 9 * scale, scale * 0.8, 14)
  },
  detail({ relief, thing, colours, ground, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top } = frame(relief)
    // The scale ignores the piece's size: 34 or 40 units always fill the side, and a longer piece
    // runs out of the picture.
    const scale = side / (piece.hangs === 'waist' ? 34 : 40)
    relief.at(
      {
        x: x + (seed % 2 ? -5 : 6) * scale,
        y: top + (piece.hangs === 'waist' ? 6 : 9) * scale,
        scale,
        turn: seed % 2 ? -9 : 8,
      },
      () => piece.draw(relief, colours[0]!, { seed, flat: true }),
    )
  },
  dummy({ relief, thing, colours, ground, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top, y } = frame(relief)
    const waist = piece.hangs === 'waist'
    // The piece's length counts only when it exceeds the dummy's share: a length of 80 gives
    // max(84, 100), so a side of 1000 is scaled by 9.
    const scale = (side * 0.9) / Math.max(waist ? 112 : 84, piece.length + 20)
    relief.at({ x, y: waist ? y - 70 * scale : top + 16 * scale, scale }, () => {
      dummy(relief)
      // A waist sits at 37, near the narrowest part of the dummy. The neck is drawn again inside
      // other pieces, since their back would otherwise cover it.
      relief.at({ x: 0, y: waist ? 37 : 0, narrow: filled(piece) }, () =>
        piece.draw(relief, colours[0]!, {
          seed,
          raise: 9,
          inside: waist ? undefined : () => dummyNeck(relief),
        }),
      )
    })
  },
  person({ relief, thing, colours, ground, seed, man }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top } = frame(relief)
    const waist = piece.hangs === 'waist'
    const look = { skin: skins[seed % 4], hair: hairs[(seed >> 1) % 4], longHair: !man }
    const scale = side / (waist ? 88 : piece.length > 80 ? 104 : 74)
    // The view starts 9 units above the neck, which crops the face, or 20 below it for pieces worn
    // at the waist.
    relief.at({ x, y: top + (waist ? -20 : 9) * scale, scale }, () => {
      const jeans = named(seed % 2 ? '牛仔蓝' : '米白')
      wear(relief, personIn(relief, look, jeans), piece, colours[0]!, seed)
    })
  },
  doll({ relief, thing, colours, ground, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top } = frame(relief)
    // Leaves 37 units above the neck for the head, whose top is at -33.4, and room for the whole
    // length below it.
    const high = piece.hangs === 'waist' ? 146 : Math.max(104, piece.length + 38)
    const scale = (side * 0.95) / high
    relief.at({ x, y: top + 37 * scale, scale }, () =>
      wear(relief, dollIn(relief), piece, colours[0]!, seed),
    )
  },
  rail({ relief, thing, colours, ground, seed }: Shot) {
    const piece = clothes(thing)
    cover(relief, ground, seed)
    const { side, x, top } = frame(relief)
    const scale = Math.min((side * 0.82) / (piece.length + 14), side / 110)
    const y = top + side * 0.09
    relief.at({ x, y, scale }, () => {
      relief.lay(box(-200, -1, 400, 2, 0.8), { ...stuffs.brass, rough: 0.3 }, { puff: 1, lift: 6 })
      // Repeating the list fills five places from two colours on: a and b give a, b, a, b, a.
      const some = [...colours, ...colours, ...colours].slice(0, 5)
      some.forEach((colour, i) =>
        relief.at(
          {
            x: (i - 2) * piece.wide * 0.3 - 2,
            y: 12.4,
            narrow: i === 4 ? 0.62 : 0.5,
            lift: i * 1.5,
          },
          () =>
            piece.draw(relief, colour, { seed: seed + i, raise: 8, inside: () => hanger(relief) }),
        ),
      )
    })
  },
} satisfies Record<string, (shot: Shot) => void>
