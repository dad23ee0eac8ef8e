/*
 * Draws small objects, from headphones to a toy bear, by laying outlines with a material onto the
 * relief they are given. The drawing order matters: parts that go behind are mostly laid first,
 * and later ones hide their ends or leave a rim showing, while lift brings a part further forward.
 * Upright things stand with their base near y 0 and reach into negative y. Nothing is kept between
 * calls; the one effect is on the relief.
 */
import { band, both, box, line, oval, shape } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { cream } from './accessories'
import { bloom } from './embroidery'
import { fabrics } from './fabrics'
import { black, hoop } from './jewellery'
import { stuffs } from './stuffs'

/** A body turned on a wheel: round from left to right. */
const round =
  (half: number, y0 = 0, y1 = 0) =>
  (x: number, y: number) =>
    half *
    Math.sqrt(Math.max(0.002, 1 - (x / half) ** 2)) *
    (y0 === y1 ? 1 : Math.sqrt(Math.max(0.01, 1 - ((2 * y - y0 - y1) / (y1 - y0)) ** 2)))

export function headphones(relief: Relief, colour: Colour) {
  const shell = stuffs.plastic(colour)
  relief.lay(
    band(line('-8.4,-7 -8.6,-13 -5,-18.4 0,-19.8 5,-18.4 8.6,-13 8.4,-7'), 1.15),
    { ...stuffs.leather(times(colour, 0.85)) },
    { puff: 0.9, thick: 0.3, edge: 0.6 },
  )
  // side mirrors everything by its sign. The cushion reaches in to 4.4 and the shell, laid later
  // and higher, only to 6.5, so the cushion shows on the inner side.
  for (const side of [1, -1]) {
    relief.lay(band(line(`${8.5 * side},-12.6 ${8.7 * side},-7.4`), 0.42), stuffs.steel, {
      puff: 0.3,
      lift: 0.6,
    })
    relief.lay(oval(7.2 * side, -4.6, 2.8, 4.5), stuffs.leather(mix(colour, black, 0.55)), {
      puff: 2,
      lift: 0.4,
    })
    relief.lay(oval(8.9 * side, -4.6, 2.4, 4.2), shell, { puff: 2.2, lift: 1 })
    relief.lay(hoop(8.9 * side, -4.6, 1.7, 3.4, 0.1), { ...stuffs.steel }, { cling: 0.7 })
  }
}

export function silkFan(relief: Relief, colour: Colour) {
  const wood = stuffs.wood(hex('#5f3a22'))
  relief.lay(box(-0.45, 8, 0.9, 21, 0.4), wood, { puff: 0.5, thick: 0.2, edge: 0.4 })
  // Half a centimetre larger than the silk laid next; what stays uncovered is the wooden rim.
  relief.lay(oval(0, -1.6, 13, 12.6), wood, { thick: 0.6, edge: 0.6 })
  relief.lay(
    oval(0, -1.6, 12.5, 12.1),
    {
      colour: mix(colour, cream, 0.55),
      shine: 0.16,
      rough: 0.5,
      grain: (x, y) => 0.012 * (Math.sin(x * 14) + Math.sin(y * 14)),
      // The middle stays pale and the full colour grows outwards, to a share of 0.57 at 12.5 from
      // the origin.
      dye: (x, y, c) => mix(c, colour, Math.min(0.7, Math.hypot(x, y) / 22)),
    },
    { cling: 0 },
  )
  relief.lay(band(line('0,-1.6 0,10'), 0.14), wood, { cling: 0.4, thick: 0.1, edge: 0.1 })
  relief.lay(band(line('-11,5 -7,0.6 -3,-1 2,-5.4 7,-6'), 0.2), fabrics.satin(hex('#5b4632')), {
    thick: 0.12,
    edge: 0.2,
    cling: 0.8,
  })
  for (const [x, y, size] of [
    [-6, 1.4, 2],
    [-1, -3.6, 2.4],
    [5, -6.6, 1.8],
    [-9.4, 5, 1.3],
    [3, 2.4, 1.2],
  ] as const)
    bloom(relief, x, y, size, hex('#d8505a'))
  relief.lay(oval(0, 29, 0.7), stuffs.glaze(hex('#4f8a6b')), { puff: 0.6 })
  // Fifteen threads leave one point and spread to between -0.39 and 1.99 at the bottom. The
  // remainder by 3 gives neighbours different shades.
  for (let i = 0; i < 15; i++)
    relief.lay(
      band(line(`0,29.6 ${(i - 7) * 0.08 + 0.6},32 ${(i - 7) * 0.17 + 0.8},37`), 0.1),
      fabrics.cotton(times(colour, 0.7 + (i % 3) * 0.16)),
      { thick: 0.1, edge: 0.1 },
    )
}

export function lipstick(relief: Relief, colour: Colour) {
  relief.lay(
    shape('-0.86,-5.4! -0.84,-7.6 0.3,-8.9 0.86,-8.5! 0.86,-5.4!'),
    { colour, shine: 0.4, rough: 0.22 },
    {
      thick: 0.1,
      edge: 0.2,
      // round gives the height of a cylinder, 0.9 in the middle and close to 0 at the sides. Above
      // -7.4 it is cut to 0.6 of that, and above -7.2 a slope across x is added, which makes the
      // slanted tip.
      relief: (x, y) => round(0.9)(x, y) * (y < -7.4 ? 0.6 : 1) + (y < -7.2 ? x * 0.5 : 0),
    },
  )
  // The radius given to round is a little more than the half width drawn, here 1 against 0.98, so
  // the side still has a height of about 0.2 instead of dropping to nothing. The other turned
  // parts keep the same margin.
  relief.lay(box(-0.98, -5.9, 1.96, 2.2, 0.06), stuffs.gold, {
    thick: 0.05,
    edge: 0.1,
    relief: round(1),
    lift: 0.1,
  })
  relief.lay(
    box(-1.16, -3.9, 2.32, 3.9, 0.08),
    { ...stuffs.smooth(black), shine: 0.9, rough: 0.08 },
    { thick: 0.05, edge: 0.1, relief: round(1.18), lift: 0.1 },
  )
  relief.lay(box(-1.17, -3.9, 2.34, 0.34), stuffs.gold, { relief: round(1.19), lift: 0.12 })
  // The cap stands beside the tube, drawn around its own middle.
  relief.at({ x: 3.6, y: 0 }, () => {
    relief.lay(
      box(-1.2, -4.6, 2.4, 4.6, 0.1),
      { ...stuffs.smooth(black), shine: 0.9, rough: 0.08 },
      { thick: 0.05, edge: 0.12, relief: round(1.22) },
    )
    relief.lay(box(-1.21, -0.5, 2.42, 0.3), stuffs.gold, { relief: round(1.23), lift: 0.03 })
  })
}

export function lotion(relief: Relief, colour: Colour) {
  relief.lay(box(-0.5, -18, 1, 3, 0.2), stuffs.gold, { relief: round(0.52) })
  relief.lay(
    shape('-3.9,-19.4! -3.6,-20.2 0,-20.5 1.6,-20! 1.6,-18! -1.4,-18.2 -3.6,-18.7!'),
    stuffs.gold,
    { thick: 0.3, edge: 0.5 },
  )
  relief.lay(box(-1.6, -16.2, 3.2, 2.4, 0.3), stuffs.gold, {
    relief: round(1.64),
    thick: 0.1,
    edge: 0.2,
  })
  relief.lay(
    both('0,-14.2 2.4,-14 3.5,-12.6 3.6,-1 3,0! 0,0.1'),
    { colour: mix(colour, cream, 0.3), shine: 0.6, rough: 0.1 },
    { relief: round(3.7), thick: 0.2, edge: 0.6 },
  )
  const print: Material = { colour: mix(colour, black, 0.45) }
  relief.lay(box(-2.1, -10.6, 4.2, 7.6, 0.1), { colour: hex('#f7f3ea') }, { cling: 1 })
  bloom(relief, 0, -8.2, 0.85, mix(colour, hex('#d8505a'), 0.4))
  // Each pair is a height and a width; starting at -w / 2 centres the lines of print, and the
  // widest, 2.8, fits the label of 4.2.
  for (const [y, w] of [
    [-5.6, 2.8],
    [-5, 2],
    [-4.1, 2.4],
  ] as const)
    relief.lay(box(-w / 2, y, w, 0.18), print, { cling: 1 })
}

export function teapot(relief: Relief, colour: Colour) {
  const clay = stuffs.clay(colour)
  // Handle and spout come before the pot, whose side at 6.6 then covers the ends where they join.
  relief.lay(band(line('5.6,-8 9.4,-9.4 10.6,-5.6 8,-2.2 5.4,-2.6'), 0.55), clay, {
    puff: 0.55,
    thick: 0.2,
    edge: 0.4,
  })
  // The spout narrows from 1.35 at the pot to 0.6 at its mouth.
  relief.lay(
    band(line('-5,-3.4 -8,-4.6 -9.4,-8.2 -10.8,-9.2'), (t) => 1.35 - 0.75 * t),
    clay,
    { puff: 0.8, thick: 0.2, edge: 0.4 },
  )
  relief.lay(both('0,-9 3,-8.8 6,-6.4 6.6,-3.6 4.4,-0.7 3.6,0! 0,0.2'), clay, {
    // With two heights round curves from top to bottom as well. They lie beyond the outline on
    // purpose: the middle is at -4.4 with the full 7.2, and at the upper edge, -9, about 5.4 is
    // left, so the pot does not flatten out at its rim.
    relief: (x, y) => round(7.2, -11.4, 2.6)(x, y),
    thick: 0.1,
    edge: 0.3,
  })
  relief.lay(both('0,-10.4 2.2,-10 3.7,-8.8! 3.4,-8.3 0,-7.9'), clay, {
    relief: (x, y) => round(4, -11.6, -6.4)(x, y) * 0.9,
    lift: 1.4,
    thick: 0.1,
    edge: 0.2,
  })
  relief.fold(line('-3.6,-8.6 0,-7.9 3.6,-8.6'), 0.2, -0.16, { pulled: false })
  relief.lay(oval(0, -11, 0.85, 0.75), clay, { puff: 0.8, lift: 1.6 })
  const cup = (x: number, y: number) =>
    relief.at({ x, y }, () => {
      relief.lay(both('0,-2.4 2.1,-2.4! 1.7,-0.8 1,0! 0,0.1'), clay, {
        relief: round(2.3),
        thick: 0.1,
        edge: 0.2,
        lift: 1,
      })
      // The opening is 0.3 wider on each side than the tea laid into it, which leaves the lip of
      // the cup.
      relief.lay(oval(0, -2.4, 2.1, 0.5), clay, { lift: 1 })
      relief.lay(
        oval(0, -2.34, 1.8, 0.38),
        { colour: hex('#a4622a'), shine: 0.9, rough: 0.04 },
        { lift: 1 },
      )
    })
  cup(-5.4, 1.5)
  cup(7.2, 1.9)
}

export function bear(relief: Relief, colour: Colour) {
  const plush: Material = {
    colour,
    fuzz: 1.5,
    grain: (x, y) => 0.16 * noise(x * 2.6, y * 2.6) + 0.1 * noise(x * 5, y * 5),
    tone: (x, y) => 0.95 + 0.14 * noise(x * 2, y * 2),
  }
  const pale = { ...plush, colour: mix(colour, cream, 0.6) }
  // Without a given puff a ball bulges by its smaller radius, so it looks as deep as it is narrow.
  // Flat patches such as the soles pass their own.
  const ball = (
    x: number,
    y: number,
    rx: number,
    ry: number,
    stuff = plush,
    lift = 0,
    puff = Math.min(rx, ry),
  ) => relief.lay(oval(x, y, rx, ry), stuff, { puff, lift })
  // Ears go first so that the head covers their lower part. From here lift sets the depth: arms 2,
  // belly 3, head 4, legs 5, snout 9, eyes 11, bow 12. A new part needs a value that fits between
  // its neighbours.
  for (const side of [1, -1]) {
    ball(7 * side, -33.4, 3.4, 3.3)
    ball(7.1 * side, -33, 1.9, 1.8, pale, 1, 0.6)
  }
  ball(0, -10.4, 9, 10.4)
  for (const side of [1, -1]) {
    relief.at({ x: 9.2 * side, y: -13.4, turn: 28 * -side }, () => ball(0, 0, 3.2, 7.2, plush, 2))
    ball(7.6 * side, -3.8, 4.9, 4.6, plush, 5)
    ball(7.8 * side, -3.4, 2.6, 2.5, pale, 7, 0.7)
  }
  ball(0, -9.4, 5.4, 6.4, pale, 3, 1.6)
  ball(0, -26, 10, 8.8, plush, 4, 8)
  ball(0, -23.2, 4.5, 3.5, pale, 9, 2.6)
  const bead = { colour: hex('#1c1614'), shine: 0.9, rough: 0.06 }
  for (const side of [1, -1])
    relief.lay(oval(4.1 * side, -27.4, 0.85), bead, { puff: 0.8, lift: 11 })
  relief.lay(shape('-1.5,-25 0,-25.4 1.5,-25 0,-23.4'), bead, { puff: 0.8, lift: 11 })
  relief.lay(band(line('0,-23.6 0,-22.4'), 0.14), { colour: bead.colour }, { cling: 0.7 })
  relief.lay(band(line('-1.6,-22 0,-22.5 1.6,-22'), 0.14), { colour: bead.colour }, { cling: 0.7 })
  const silk = fabrics.satin(hex('#b23a35'))
  // Both halves of the bow meet at x 0, and the knot at lift 14 hides the join.
  for (const side of [1, -1])
    relief.lay(shape(`0,-17.6! ${4.6 * side},-20 ${5.4 * side},-16.6 ${4.4 * side},-15`), silk, {
      puff: 1.6,
      lift: 12,
    })
  relief.lay(oval(0, -17.4, 1.1, 1.2), silk, { puff: 1, lift: 14 })
}
