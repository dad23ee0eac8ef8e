/*
 * Gathers clothes, shoes, bags and trinkets into one lookup of drawable goods. Clothes keep their
 * piece, while the others carry a size and a draw function. Shoes first pass through a wrapper
 * that draws one twice as a pair.
 */
import { bags } from './bags'
import { lower, upper, type Piece } from './clothes'
import { oval } from './curves'
import type { Colour, Relief } from './relief'
import { shoes } from './shoes'
import { trinkets } from './trinkets'

/** All that can be drawn as goods, by name. */

export type Thing =
  | { kind: 'clothes'; piece: Piece }
  | { kind: 'stands' | 'lies'; high: number; wide: number; draw: (relief: Relief, colour: Colour) => void }

/**
 * The back shoe goes first, smaller and raised 4.2, so the front one overlaps it; hence 4 more
 * height, 26 becoming 30.
 */
const pairOf = (draw: (relief: Relief, colour: Colour) => void, high: number): Thing => ({
  kind: 'stands', high: high + 4, wide: 39,
  draw(relief, colour) {
    relief.at({ x: -4, y: -4.2, scale: 0.94 }, () => { relief.shade(oval(0, 0, 15, 1.4), 0.6, 1.4); draw(relief, colour) })
    relief.at({ x: 3, y: 0 }, () => { relief.shade(oval(0, 0, 16, 1.6), 0.7, 1.2); draw(relief, colour) })
  },
})

/**
 * Shoes without an entry here count as 15 high.
 */
const tall: Partial<Record<keyof typeof shoes, number>> = { ankleBoot: 26, snowBoot: 23, hikingBoot: 20, workBoot: 20, gladiator: 23, chunky: 20, runner: 18, airy: 19 }

export type Design =
  | keyof typeof upper
  | keyof typeof lower
  | keyof typeof shoes
  | keyof typeof bags
  | keyof typeof trinkets

/**
 * Where names repeat, the later spread wins; the cast hides such clashes.
 */
export const things = {
  ...Object.fromEntries([...Object.entries(upper), ...Object.entries(lower)].map(([name, piece]) => [name, { kind: 'clothes', piece }] as const)),
  ...Object.fromEntries(Object.entries(shoes).map(([name, draw]) => [name, pairOf(draw, tall[name as keyof typeof shoes] ?? 15)] as const)),
  ...Object.fromEntries(Object.entries(bags).map(([name, one]) => [name, { kind: 'stands', ...one }] as const)),
  ...Object.fromEntries(Object.entries(trinkets).map(([name, one]) => [name, { kind: 'lies' in one && one.lies ? 'lies' : 'stands', high: one.high, wide: one.wide, draw: one.draw }] as const)),
} as Record<Design, Thing>
