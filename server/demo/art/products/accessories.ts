/*
 * Draws worn accessories by laying outlines of material on a relief in local coordinates where y
 * grows downward, so negative numbers lie higher. The functions share no state beyond the relief
 * they are handed. They build from the back forward, so pieces laid later, often with a larger
 * lift, cover the raw ends of earlier ones. What a lay call returns is passed back to fold as
 * "on", which ties a crease to that piece. Left and right halves come from a side factor of 1 or
 * -1, or from a mirrored curve.
 */
import { band, box, line, mirrored, oval, shape, type Curve, type Point } from '../camera/curves'
import { brightness, hex, mix, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from './fabrics'
import { printed } from './prints'
import { stuffs } from './stuffs'
import { stitches } from './trims'

export const cream = hex('#efe8da')

/**
 * The peak goes down first because the crown's lower edge overlaps its inner end. Seams, eyelets
 * and the top button follow, since they sit on the crown.
 */
export function cap(relief: Relief, colour: Colour) {
  const cloth = fabrics.cotton(colour)
  // The relief term is a parabola with its crest at y = -2.4. It is 0 there and about -1.3 at y =
  // 1.9, so the peak curves away towards its front edge.
  relief.lay(
    shape('0,-3! 8.6,-3.8 13,-3 18.6,-0.4 19.4,1 17,1.9 9,1 0,1.4!'),
    { ...cloth, colour: times(colour, 0.9) },
    { thick: 0.5, edge: 0.8, relief: (x, y) => -0.07 * (y + 2.4) ** 2 },
  )
  // Three stitch rows climb by 0.81 at the left end but just 0.72 at the right, so they draw
  // together towards the tip of the peak.
  for (const k of [0, 0.9, 1.8])
    stitches(
      relief,
      line(`7.6,${0.5 - k * 0.9} 12,${0.6 - k} 17.4,${1.2 - k * 0.8}`),
      times(colour, 0.7),
      0.4,
      0.05,
    )
  relief.lay(
    shape(
      '-9.6,-0.6! -10,-6 -6.6,-11.8 -0.6,-13.6 5.6,-11.8 8.8,-6.4 9.2,-1.6! 6,0.4 0,1.1 -6,0.6',
    ),
    cloth,
    { puff: 6, thick: 0.3, edge: 0.6, lift: 0.6 },
  )
  // The same text feeds the fold and the stitches, so the thread stays in its groove. Edit the
  // string and both move together.
  for (const text of ['-2.4,-13.4 -5,-8 -5,0.4', '1.6,-13.4 4.6,-8 5,0.2']) {
    relief.fold(line(text), 0.4, -0.25, { pulled: false })
    stitches(relief, line(text), times(colour, 0.7), 0.4, 0.05)
  }
  for (const [x, y] of [
    [-0.4, -9.6],
    [6.4, -8.6],
    [-7, -8.6],
  ] as const)
    relief.lay(
      oval(x, y, 0.3),
      { ...cloth, colour: times(colour, 0.6) },
      { thick: 0.15, edge: 0.2, cling: 0.8 },
    )
  stitches(relief, line('-9.4,-1.6 -6,-0.4 0,0.1 6,-0.6 9,-2.6'), times(colour, 0.7), 0.4, 0.05)
  relief.lay(oval(-0.5, -13.7, 0.9, 0.5), cloth, { puff: 0.5 })
}

/**
 * The parameter high is a positive height that gets negated for y, and brim is half the hat's
 * width. The crown is always 8.8 wide on either side, so brim has to exceed that to show beyond
 * it.
 */
export function brimmed(
  relief: Relief,
  crownStuff: Material,
  ribbon: Colour,
  { high, brim, pinch }: { high: number; brim: number; pinch: boolean },
) {
  relief.lay(
    shape(
      `${-brim},-1.6 ${-brim * 0.5},-4 0,-4.6 ${brim * 0.5},-4 ${brim},-1.6 ${brim * 0.6},1.4 0,2.4 ${-brim * 0.6},1.4`,
    ),
    crownStuff,
    {
      thick: 0.4,
      edge: 0.6,
      // The cosine term runs from -0.54 at the centre to about +0.22 at x = ±brim, which turns the
      // sides up. The squared term lowers the front, by about 1.85 at y = 2.4.
      relief: (x, y) => -0.9 * Math.cos((x / brim) * 2) * 0.6 - 0.16 * (y + 1) ** 2,
    },
  )
  // With high = 12, a pinched top dips from -12 at the shoulders to -10.6 in the middle, while a
  // plain one rises from -12.6 to -13.
  const top = pinch
    ? `-5,${-high} 0,${-high + 1.4} 5,${-high}`
    : `-4,${-high - 0.6} 0,${-high - 1} 4,${-high - 0.6}`
  relief.lay(
    shape(`-8.8,-1! -8.2,${-high * 0.6} ${top} 8.2,${-high * 0.6} 8.8,-1! 0,0.9`),
    crownStuff,
    { puff: 5, thick: 0.3, edge: 0.6, lift: 0.5 },
  )
  // The dents start level with the dip in the pinched top and end at -high + 8, so a crown of
  // height 8 would carry them right down to its base at y = 0.
  if (pinch)
    for (const side of [1, -1])
      relief.fold(
        line(`${1.4 * side},${-high + 1.4} ${3.4 * side},${-high + 4} ${4.4 * side},${-high + 8}`),
        2,
        -1.3,
      )
  relief.lay(band(line('-8.75,-3 0,-1.2 8.75,-3'), 1.3), fabrics.satin(ribbon), {
    thick: 0.2,
    edge: 0.4,
    cling: 0.85,
  })
  relief.lay(shape('5,-3.6! 8.6,-4.4! 8.4,-0.6! 5,-0.8!'), fabrics.satin(times(ribbon, 0.85)), {
    thick: 0.3,
    edge: 0.5,
    cling: 0.8,
  })
}

/**
 * The pole spans y = -24 to 28. Its lower end runs 4 into the handle, and its upper end is covered
 * by the canopy laid afterwards.
 */
export function umbrella(relief: Relief, colour: Colour) {
  const cloth: Material = { colour, shine: 0.22, rough: 0.4 }
  relief.lay(box(-0.4, -24, 0.8, 52, 0.3), stuffs.steel, { thick: 0.4, edge: 0.4 })
  relief.lay(
    band(line('0,24 0,34 -2.4,37.4 -5.2,35.6 -5.2,33'), 0.95),
    stuffs.wood(hex('#7d4f2c')),
    { puff: 0.8, thick: 0.3, edge: 0.5 },
  )
  // Six rib positions bound five panels. The loop stops at i = 4, so edge[i + 1] is in range and
  // the non-null assertions hold.
  const edge = [-46, -32, -12, 12, 32, 46]
  const tip: Point = [0, -32]
  for (let i = 0; i < 5; i++) {
    const [a, b] = [edge[i]!, edge[i + 1]!]
    // Height of the rim at a rib, 1.37 at x = 12 and -7.3 at x = 46. It depends on x alone, so
    // neighbouring panels meet at the same corner. The middle of a panel is raised 3.6 more to
    // scallop the rim.
    const low = (x: number) => 2 - 0.0022 * x * x * 2
    const middle = (a + b) / 2
    relief.lay(
      shape(
        `${tip[0]},${tip[1]}! ${b * 0.62},${tip[1] + 8.6 + Math.abs(b) * 0.06} ${b},${low(b)}! ${middle * 0.98},${low(middle) - 3.6} ${a},${low(a)}! ${a * 0.62},${tip[1] + 8.6 + Math.abs(a) * 0.06}`,
      ),
      { ...cloth, colour: times(colour, [0.95, 1.06, 1, 0.9, 0.8][i]!) },
      {
        thick: 0.3,
        edge: 0.5,
        lift: 6,
        relief: (x, y) => {
          // Runs from 0 at the tip to 1 at y = 2.
          const t = (y - tip[1]) / 34
          // Position across the panel, -1 at one rib and 1 at the other. At t = 1 on the 12 to 32
          // panel, x = 32 gives (32 - 22) / 10 = 1. The floor of 0.1 prevents a division by zero
          // at the tip.
          const u = (x - middle * t) / ((b - a) * 0.5 * Math.max(0.1, t))
          // A dome, minus a sag of up to 1.6 midway between ribs, plus height towards the tip. The
          // floor of 0.05 keeps the square root real when x passes 50.
          return (
            14 * Math.sqrt(Math.max(0.05, 1 - (x / 50) ** 2)) - 1.6 * (1 - u * u) * t - y * 0.12
          )
        },
      },
    )
  }
  relief.lay(shape('-0.7,-31.4! 0,-36! 0.7,-31.4!'), stuffs.steel, {
    thick: 0.4,
    edge: 0.4,
    lift: 7,
  })
}

export function bow(relief: Relief, material: Material) {
  for (const side of [1, -1]) {
    const put = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
    const tail = relief.lay(
      put(shape('0.4,0.6! 2.6,4.4 4.6,9.4! 3.2,8.8! 1.9,10.3! 1,5 -0.2,1!')),
      material,
      { thick: 0.3, edge: 0.5, relief: (x, y) => 0.35 * noise(x * 1.2, y / 4) },
    )
    relief.fold(put(line('0.6,1 1.8,4.4 3,8.4')), 0.8, 0.35, { on: tail })
    const loop = relief.lay(
      put(shape('0.4,-0.8! 3,-3.2 7,-3.8 8.2,-1.6 7.8,2 5,3 2.4,1.6 0.4,0.8!')),
      material,
      { puff: 1.5, thick: 0.25, edge: 0.5, lift: 0.3 },
    )
    // Multiplying y by 0.24, 0.7 and 1 fans the creases outward, so the one for -1.8 leaves the
    // knot at about -0.43.
    for (const [y, high] of [
      [-1.8, 0.7],
      [0.2, 0.6],
      [1.6, 0.5],
    ] as const)
      relief.fold(put(line(`0.8,${y * 0.24} 3,${y * 0.7} 6.6,${y}`)), 1.1, high, { on: loop })
  }
  // The knot comes last with the highest lift, because it has to hide the inner ends of both loops
  // and tails.
  relief.lay(box(-1.05, -1.4, 2.1, 2.8, 0.8), material, {
    puff: 0.8,
    thick: 0.3,
    edge: 0.5,
    lift: 1,
  })
  for (const x of [-0.4, 0.3])
    relief.fold(line(`${x},-1.3 ${x + 0.15},0 ${x},1.3`), 0.25, -0.2, { pulled: false })
}

export function scarf(relief: Relief, colour: Colour) {
  // A light wool gets a darker check of its own colour and a dark one gets cream, so the pattern
  // shows either way.
  const cloth = printed(
    { ...fabrics.wool(colour), fuzz: 0.6 },
    'check',
    brightness(colour) > 0.5 ? times(colour, 0.4) : cream,
  )
  const fringe = (x: number, y: number, wide: number, turn: number) =>
    relief.at({ x, y, turn }, () => {
      // Dividing by 23 puts strands 0 and 23 exactly on the two edges. The sideways noise grows
      // from 0 to 0.3 to 0.7 down the strand, and i % 4 darkens strands 0, 4, 8 and so on.
      for (let i = 0; i < 24; i++)
        relief.lay(
          band(
            line(
              `${(i / 23 - 0.5) * wide},0 ${(i / 23 - 0.5) * wide + noise(i, 2) * 0.3},3 ${(i / 23 - 0.5) * wide + noise(i, 7) * 0.7},5.6`,
            ),
            0.2,
          ),
          fabrics.wool(i % 4 ? colour : times(colour, 0.7)),
          { thick: 0.2, edge: 0.2 },
        )
    })
  const tail = (text: string, half: number, lift: number) => {
    const number = relief.lay(band(line(text), half), cloth, {
      thick: 1,
      edge: 1.6,
      lift,
      relief: (x, y) => clouds(x / 7, y / 12) * 1.1,
    })
    relief.fold(
      line(text).map(([x, y]) => [x + half * 0.35, y] as const),
      2,
      1,
      { on: number, pulled: false },
    )
    relief.fold(
      line(text).map(([x, y]) => [x - half * 0.4, y] as const),
      2,
      0.8,
      { on: number, pulled: false },
    )
  }
  // A fringe precedes its tail so that the cloth covers the tops of the strands. Their positions
  // are typed separately, so moving a tail's end means moving its fringe too.
  fringe(-8.6, 31, 12, 4)
  tail('-4,-4 -7,12 -8.4,31', 6.4, 0)
  fringe(8, 24, 12, -6)
  tail('3,-4 6.4,10 7.8,24', 6.4, 1.4)
  // One outline makes a ring: around the outer oval, back to its first point, across to the inner
  // oval and around that in reverse. Without the repeated point the outer edge would not close
  // before the crossing. The hole sits high, leaving 4.6 of wool above it and 10.6 below.
  const loop = relief.lay(
    [
      ...oval(0, -11, 16, 12),
      oval(0, -11, 16, 12)[0]!,
      oval(0, -14, 7, 4.4)[0]!,
      ...oval(0, -14, 7, 4.4).toReversed(),
    ],
    cloth,
    { puff: 4.6, thick: 0.8, edge: 1.4, lift: 3 },
  )
  for (const text of [
    '-14,-14 -8,-5 2,-2',
    '14,-15 9,-6 -1,-4',
    '-11,-8 -3,-2.4 7,-3',
    '-9,-19 0,-21 9,-19',
  ])
    relief.fold(line(text), 2.4, 1.3, { on: loop, pulled: false })
}

export function gloves(relief: Relief, material: Material, mitten: boolean) {
  const one = (x: number, turn: number, flip: boolean, lift: number) =>
    relief.at({ x, y: 0, turn, flip, lift }, () => {
      const { colour } = material
      const put = (text: string, puff = 1.2) =>
        relief.lay(shape(text), material, { puff, thick: 0.3, edge: 0.5 })
      put('3.6,1! 6.4,-1.6 7.6,-4.6 6.2,-5.4 4.4,-2.8 3,-1.4!')
      if (mitten) put('-4.4,9! -4.6,2 -4.8,-6 -2.4,-11 1.4,-11 3.9,-6 4.2,2 4,9!', 2.2)
      else {
        // Fingers are 2.2 wide and nearly touch: the first spans -4.7 to -2.5, where the second
        // begins. They run down to y = 2, under the palm that starts at -1.4.
        for (const [u, top] of [
          [-3.6, -7.6],
          [-1.4, -9.6],
          [0.9, -9.8],
          [3.1, -8],
        ] as const)
          put(
            `${u - 1.1},2! ${u - 1.1},${top + 2} ${u - 0.7},${top} ${u + 0.7},${top} ${u + 1.1},${top + 2} ${u + 1.1},2!`,
            1,
          )
        put('-4.7,9! -4.8,1 -4.6,-1.4! 4.2,-1.4! 4.4,1 4.2,9!', 1.8)
        for (const u of [-2.6, 0, 2.5])
          stitches(relief, line(`${u},0 ${u},5`), times(colour, 0.6), 0.3, 0.05)
      }
      relief.lay(
        band(line('-4.9,10 0,10.6 4.5,10'), 2),
        mitten
          ? fabrics.rib(mix(colour, cream, 0.7))
          : { colour: hex('#d8c9b4'), fuzz: 1, grain: (x, y) => 0.15 * noise(x * 4, y * 4) },
        { thick: 0.6, edge: 0.9, lift: 0.4 },
      )
    })
  one(-5.6, -10, false, 0)
  one(6, 12, true, 1)
}

export function socks(relief: Relief, colour: Colour, { kids }: { kids: boolean }) {
  const cloth = { ...fabrics.rib(colour), grain: (x: number) => 0.03 * Math.abs(Math.sin(x * 5)) }
  const second = brightness(colour) > 0.5 ? hex('#5b6f86') : cream
  const one = (x: number, turn: number, lift: number, tone: Colour) =>
    relief.at({ x, y: 0, turn, lift }, () => {
      relief.lay(
        shape('-4,-13! 4,-13! 3.8,-2 4.6,3 10,6.4 11.6,10 9,12.4 2,12 -3.4,8.4 -4.4,2'),
        { ...cloth, colour: tone },
        { puff: 1.2, thick: 0.4, edge: 0.7 },
      )
      // Toe and heel patches reuse points of the sock's own outline, such as 11.6,10 and -3.4,8.4.
      // Reshape the foot and these must follow.
      relief.lay(
        shape('7.6,5! 10,6.4 11.6,10 9,12.4 5.8,12.3!'),
        { ...cloth, colour: second },
        { cling: 0.9 },
      )
      relief.lay(
        shape('-4.3,1! -0.6,4 -0.4,10.4! -3.4,8.4'),
        { ...cloth, colour: second },
        { cling: 0.9 },
      )
      relief.lay(box(-4.2, -13.4, 8.4, 4, 0.5), fabrics.rib(tone), {
        thick: 0.4,
        edge: 0.6,
        cling: 0.6,
      })
      for (const y of [-8, -6.6])
        relief.lay(band(line(`-4,${y} 4,${y}`), 0.4), { ...cloth, colour: second }, { cling: 1 })
      if (kids)
        for (const [u, v] of [
          [-1.6, -2],
          [1.8, -2],
          [0, 0.6],
        ] as const)
          relief.lay(oval(u, v, 0.8), { ...cloth, colour: hex('#d9622b') }, { cling: 1 })
    })
  one(-5, -8, 0, colour)
  one(3, 4, 1, colour)
}

export function tie(relief: Relief, colour: Colour) {
  const silk = printed(fabrics.satin(colour), 'pinstripes', cream)
  const slanted: Material = {
    ...silk,
    grain: (x, y) => 0.01 * Math.sin((x + y) * 16),
    dye: (x, y, c) => {
      // Counts stripes along a slant. Subtracting the floor keeps the remainder in 0 to 1 for
      // negative y as well, where % would go negative. At x = 0, y = 1.4 the remainder is about
      // 0.25, which picks the thin second stripe.
      const band = (x + y * 0.8) / 4.4
      const at = band - Math.floor(band)
      return at < 0.16 ? cream : at > 0.24 && at < 0.29 ? hex('#c59b4d') : c
    },
  }
  relief.lay(
    shape('-1.4,-26! 3,-26! 3.4,10 4.6,22! 2,25! 0,22.4!'),
    { ...slanted, colour: times(colour, 0.75) },
    { thick: 0.4, edge: 0.8 },
  )
  // Laid over the darker back blade, which sits further right and ends 3 higher, so a sliver of it
  // shows.
  const front = relief.lay(shape('-2.1,-25.6! 2.1,-25.6! 4.4,22! 0,28! -4.4,22!'), slanted, {
    thick: 0.6,
    edge: 1.2,
    lift: 0.5,
    relief: (x, y) => noise(x / 4, y / 12) * 0.3,
  })
  relief.fold(line('-0.6,-25 -0.2,-18 0.4,-9'), 1.2, -0.7, { on: front })
  relief.lay(shape('-3,-32! 3,-32! 2.1,-25.4! -2.1,-25.4!'), slanted, {
    puff: 1,
    thick: 0.5,
    edge: 0.8,
    lift: 1,
  })
  for (const side of [1, -1])
    relief.lay(
      shape(`${2.8 * side},-32! ${6 * side},-35 ${7.4 * side},-34 ${3.2 * side},-29.4!`),
      slanted,
      { thick: 0.4, edge: 0.8 },
    )
}
