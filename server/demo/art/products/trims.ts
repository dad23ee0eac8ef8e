/*
 * Draws the details that finish a garment, such as collars, cuffs, hems, pockets, closures and
 * belts, onto the relief of a sewn body. Positions are in the garment's own coordinates, with x
 * measured from the centre line and y growing downwards, and are mostly derived from the cut or
 * the sewn measurements, so trims move with them. A trim builds a curve, widens it into a band or
 * closes it into a shape, and lays it with a thickness, an edge and a cling; left halves are
 * usually mirrored from right ones. Larger trims reuse strip, stitches and button. As everything
 * paints on the same relief, the order of calls decides what covers what.
 */
import {
  band,
  both,
  box,
  cut as snip,
  line,
  mirrored,
  moved,
  oval,
  shape,
  strewn,
  type Curve,
  type Point,
} from '../camera/curves'
import { brightness, hex, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from './fabrics'
import type { Sewn } from './tailor'

export const ivory = hex('#efe8da')

/**
 * The default of 0.5 leaves the base colour as it is, since it is doubled to a factor of 1; 0.25
 * halves the colour.
 */
export const wood = (dark = 0.5): Material => ({
  colour: times(hex('#8a5a34'), dark * 2),
  shine: 0.35,
  rough: 0.3,
})

/** What stands out from a colour. */
export const against = (colour: Colour) => (brightness(colour) > 0.5 ? hex('#3a2f2b') : ivory)

/**
 * The lower end follows the chest, 11.2 from the centre for a chest of 20, and starts 3 above the
 * neck's depth. The upper end stays at 7.6 whatever the cut.
 */
export const straps = (sewn: Sewn, material: Material, half = 0.35) => {
  const { relief, cut, neckDeep } = sewn
  for (const side of [1, -1]) {
    const up = line(
      `${cut.chest * 0.56 * side},${neckDeep - 3} ${cut.chest * 0.5 * side},6 ${7.6 * side},0`,
    )
    relief.lay(band(up, half), material, { thick: 0.3, edge: 0.4, lift: 2 })
  }
}

/**
 * Takes the width of the body at this height, so the seam ends at the silhouette. The middle hangs
 * 1.1 lower than the ends, which suggests a round waist.
 */
export function skirtSeam(sewn: Sewn, y: number) {
  const half = sewn.half(y)
  const path = line(`${-half},${y - 0.6} 0,${y + 0.5} ${half},${y - 0.6}`)
  sewn.relief.fold(path, 0.5, -0.35, { on: sewn.number, pulled: false })
}

export function frogs(sewn: Sewn, colour: Colour, places: readonly (readonly [number, number])[]) {
  const cord = { ...fabrics.satin(colour) }
  for (const [x, y] of places)
    for (const side of [1, -1])
      sewn.relief.at({ x, y }, () => {
        // The cord leaves the knot, passes above the centre, turns 3 out and returns below it;
        // side flips the loop to the other half.
        const loop = line(`0,0 ${1.6 * side},-0.7 ${3 * side},0 ${1.6 * side},0.7 0,0`)
        sewn.relief.lay(band(loop, 0.28), cord, { thick: 0.4, edge: 0.4, cling: 0.7 })
        sewn.relief.lay(oval(0, 0, 0.62), cord, { thick: 0.5, edge: 0.7, cling: 0.7 })
      })
}

export function mandarinCollar(
  { relief, neckWide: w, neckDeep: d, filled }: Sewn,
  material: Material,
) {
  // The inside of the back is visible only through an open neck, hence the darker colour and the
  // skip when the neck is filled.
  if (!filled)
    relief.lay(
      shape(`${-w},-1.5! 0,-0.4 ${w},-1.5! ${w * 0.96},2! 0,3 ${-w * 0.96},2!`),
      { ...material, colour: times(material.colour, 0.75) },
      { thick: 0.3, edge: 0.7, cling: 0.5 },
    )
  for (const side of [1, -1]) {
    // Each half starts 0.2 from the centre, which leaves a slit of 0.4 between them at the front.
    const leaf = shape(
      `0.2,${d + 0.6}! 0.7,${d - 3} ${w * 0.7},${d - 5.6} ${w},-1.7! ${w * 1.1},1.4 ${w * 0.9},${d - 2}`,
    )
    relief.lay(side > 0 ? leaf : mirrored(leaf), material, { thick: 0.5, edge: 1, cling: 0.6 })
  }
}

/**
 * Layers go from the outside in: the shell, the darker hollow, a rim that hides the border between
 * the two, and the cords on top.
 */
export function hood({ relief }: Sewn, material: Material) {
  const inner = { ...material, colour: times(material.colour, 0.6) }
  relief.lay(both('0,-13 6,-12 10.4,-6 11,1 8,6.6! 0,9'), material, {
    puff: 2.4,
    thick: 0.5,
    edge: 1,
    relief: (x, y) => clouds(x / 5, y / 7) * 0.5,
  })
  // The height grows with the distance from the centre, so the middle lies deepest and the opening
  // looks hollow.
  relief.lay(both('0,-10.4 4.6,-9.4 7.6,-4 7.4,1.6 3,7.4 0,8.6'), inner, {
    relief: (x) => Math.abs(x) * 0.25,
  })
  // Starts at 0.5 right of the centre and ends 0.5 left of it, so the two ends of the rim cross at
  // the throat.
  relief.lay(
    band(
      line(
        '0.5,8.6 -3,7.4 -7.5,1.6 -7.7,-4 -4.7,-9.5 0,-10.5 4.7,-9.5 7.7,-4 7.5,1.6 3,7.4 -0.5,8.6',
      ),
      0.5,
    ),
    material,
    { thick: 0.4, edge: 0.5, cling: 0.3 },
  )
  for (const side of [1, -1])
    relief.lay(
      band(line(`${3 * side},7.6 ${3.6 * side},13 ${2.8 * side},18`), 0.2),
      fabrics.cotton(ivory),
      { thick: 0.25, edge: 0.2, lift: 1, cling: 0.6 },
    )
}

/**
 * Runs from the given height to just above the hem. Give metal as a whole material, since it
 * replaces the default instead of being merged with it.
 */
export function zip(
  { relief, cut }: Sewn,
  from: number,
  metal: Material = { colour: hex('#c8c9cc'), shine: 0.9, rough: 0.25, metal: true },
) {
  const path = line(`0,${from} 0,${cut.length - 0.6}`)
  // The tape is wider than the teeth, 0.75 against 0.34 to each side, and has to go first so that
  // a dark margin remains visible beside them.
  relief.lay(band(path, 0.75), { colour: hex('#55575c') }, { cling: 0.8, lift: 0.05 })
  relief.lay(
    band(path, 0.34),
    { ...metal, grain: (_x, y) => 0.12 * Math.abs(Math.sin(y * 5)) },
    { cling: 0.7, thick: 0.15, edge: 0.2 },
  )
  relief.lay(box(-0.55, from - 0.2, 1.1, 1.5, 0.3), metal, { cling: 0.6, thick: 0.35, edge: 0.4 })
  // The pull tab overlaps the lower end of the slider, which ends at from + 1.3.
  relief.lay(box(-0.35, from + 1.1, 0.7, 2.6, 0.3), metal, { cling: 0.6, thick: 0.3, edge: 0.3 })
}

/**
 * Being metal, it makes button stop after the disc, without a sunken face or holes.
 */
export const steelButton: Material = {
  colour: hex('#a9abae'),
  shine: 0.9,
  rough: 0.25,
  metal: true,
}

/**
 * The path runs half the width above the hem, so the band ends at the hem on both sides. With
 * length 60 and wide 4.4 it is centred on 57.8 and covers 55.6 to 60; the middle hangs 0.8 lower.
 */
export function knitHem(s: Sewn, colour: Colour, wide = 4.4) {
  const { length, hem } = s.cut
  strip(
    s,
    line(
      `${-hem - 0.2},${length - wide / 2} 0,${length - wide / 2 + 0.8} ${hem + 0.2},${length - wide / 2}`,
    ),
    wide / 2,
    fabrics.rib(colour),
    0.3,
  )
}

export const thread = (colour: Material['colour']): Material => ({ colour, shine: 0.1, rough: 0.8 })

/**
 * Dashes are spaced at one and a half times their length, so 0.42 long ones start every 0.63 and
 * leave gaps of 0.21. Each box is centred on its own origin so that it turns with the path.
 */
export function stitches(
  relief: Relief,
  path: Curve,
  colour: Material['colour'],
  long = 0.42,
  wide = 0.07,
) {
  for (const { x, y, turn } of strewn(path, long * 1.5))
    relief.at({ x, y, turn }, () =>
      relief.lay(box(-long / 2, -wide, long, wide * 2, wide), thread(colour), {
        thick: 0.06,
        edge: 0.1,
        cling: 1,
      }),
    )
}

/** A strip that follows the body's folds. */
export function strip(
  { relief }: Sewn,
  path: Curve,
  half: number | ((t: number) => number),
  material: Material,
  thick = 0.25,
) {
  // The path is the middle line and half counts to each side, so the strip is twice as wide. The
  // edge grows with the thickness, which keeps the same slope on thin and thick strips.
  return relief.lay(band(path, half), material, { thick, edge: thick * 2.4, cling: 0.85 })
}

/** The knitted or bound edge of the neck. */
export function neckband(sewn: Sewn, material: Material, wide = 1.1) {
  // The neck points must run from the centre outwards: the mirrored copy is reversed to go from
  // the left end to the centre, and the right half continues from there. Otherwise the band would
  // jump across the neck.
  const right = line(sewn.necks)
  const whole: Curve = [...mirrored(right).toReversed(), ...right]
  strip(
    sewn,
    moved(whole, (x, y) => [x * 1.02, y + wide * 0.4]),
    wide,
    material,
    0.3,
  )
  // This is the back of the neck, seen through the opening and therefore darker. Strapped, bare
  // and filled necks show none.
  if (sewn.cut.neck !== 'straps' && sewn.cut.neck !== 'bare' && !sewn.filled)
    strip(
      sewn,
      line(`${-sewn.neckWide},0 0,1.6 ${sewn.neckWide},0`),
      wide * 0.7,
      { ...material, colour: times(material.colour, 0.8) },
      0.2,
    )
}

export function hemline(sewn: Sewn, up = 2.4, colour = times(sewn.cloth.colour, 0.7)) {
  // Picks the outline points within 4 of the full length, then moves them up and slightly inwards,
  // so the seam follows the shape of the hem.
  const edge = sewn.body
    .filter(([, y]) => y > sewn.cut.length - 4)
    .map(([x, y]): Point => [x * 0.985, y - up])
  // The outline goes around the body, but a seam needs its points from left to right. The array is
  // a fresh one, so sorting leaves the body untouched.
  edge.sort((a, b) => a[0] - b[0])
  sewn.relief.fold(edge, 0.25, -0.12, { on: sewn.number, pulled: false })
  stitches(sewn.relief, edge, colour)
  for (const { at } of sewn.sleeves) {
    // The loop runs only for sewn sleeves, which is what the assertion relies on. The second
    // argument of at is the share of the sleeve's length: 2.4 up on a sleeve of 17 gives 0.86.
    const { cuff, length } = sewn.cut.sleeve!
    stitches(
      sewn.relief,
      [at(cuff * 0.96, 1 - up / length), at(-cuff * 0.96, 1 - up / length)],
      colour,
    )
  }
}

/**
 * Covers the last part of each sleeve and does nothing on a sleeveless cut. For a length of 54 and
 * wide 5, the cuff begins at 0.907 of the sleeve and its middle line lies at 0.954. Keep wide
 * below the sleeve's length, or the start turns negative.
 */
export function cuffs(sewn: Sewn, material: Material, wide = 3) {
  for (const { at } of sewn.sleeves) {
    const { cuff, length } = sewn.cut.sleeve!
    const top = 1 - wide / length
    const path: Curve = [
      at(cuff + 0.3, (1 + top) / 2),
      at(0, (1 + top) / 2 + 0.4 / length),
      at(-cuff - 0.3, (1 + top) / 2),
    ]
    sewn.relief.lay(band(path, wide / 2), material, { thick: 0.4, edge: 1, cling: 0.8 })
  }
}

export function button(relief: Relief, x: number, y: number, size: number, material: Material) {
  relief.at({ x, y }, () => {
    relief.lay(oval(0, 0, size), material, { thick: size * 0.32, edge: size * 0.5, cling: 0.5 })
    // Metal buttons stay plain discs; others get a sunken face and four holes, all in proportion
    // to size.
    if (material.metal) return
    relief.lay(
      oval(0, 0, size * 0.66),
      { ...material, colour: times(material.colour, 0.86) },
      { cling: 1, lift: -0.02 },
    )
    for (const [dx, dy] of [
      [-1, -1],
      [1, -1],
      [-1, 1],
      [1, 1],
    ] as const)
      relief.lay(
        oval(dx * size * 0.2, dy * size * 0.2, size * 0.1),
        { colour: times(material.colour, 0.2) },
        { cling: 1 },
      )
  })
}

/** Opens the front: the wearer's left side lies over the right one, with buttons along the edge. */
export function opening(
  sewn: Sewn,
  {
    from = sewn.neckDeep,
    buttons = 6,
    at = 0,
    button: stuff = { colour: times(sewn.cloth.colour, 0.5), shine: 0.3, rough: 0.3 } as Material,
    size = 0.6,
    to = sewn.cut.length - 8,
  } = {},
) {
  const { relief, body, cloth, relieved } = sewn
  // Keeps the body from x = -1.6 to the right, so the upper layer passes the centre and the
  // buttons at x = 0 rest on it.
  const panel = snip(body, (x) => x + 1.6)
  relief.lay(panel, cloth, { thick: 0.3, edge: 0.8, relief: relieved })
  stitches(
    relief,
    [
      [1.4, from + 1],
      [1.4, sewn.cut.length - 1],
    ],
    times(cloth.colour, 0.7),
    0.35,
    0.05,
  )
  // The first button sits 2.2 below from and the last exactly at to. From 9 to 66 with seven
  // buttons, that is 11.2 and then steps of about 9.13. The lower bound of 1 avoids dividing by
  // zero for a single button, and zero buttons skip the loop.
  for (let i = 0; i < buttons; i++)
    button(relief, at, from + 2.2 + ((to - from - 2.2) * i) / Math.max(1, buttons - 1), size, stuff)
}

export function shirtCollar(sewn: Sewn, material = sewn.cloth, long = 7) {
  const { relief, neckWide: w, neckDeep: d } = sewn
  if (!sewn.filled)
    relief.lay(
      shape(`${-w},-0.6! 0,0.8 ${w},-0.6! ${w * 0.9},2.6! 0,4 ${-w * 0.9},2.6!`),
      { ...material, colour: times(material.colour, 0.78) },
      { thick: 0.3, edge: 0.8, cling: 0.5 },
    )
  for (const side of [1, -1]) {
    // All points scale with the neck. The tip falls 0.72 of long below its depth, to about 14 for
    // a depth of 9 and the default 7.
    const leaf = shape(
      `0.3,${d + 0.4}! ${w * 0.62},${d * 0.42} ${w * 0.98},-1.4! ${w * 1.22},1.2 ${w * 1.16},${d * 0.72} ${w * 0.86},${d + long * 0.72}!`,
    )
    const curve = side > 0 ? leaf : mirrored(leaf)
    relief.lay(curve, material, {
      thick: 0.55,
      edge: 1.1,
      lift: 0.3,
      cling: 0.6,
      relief: (x, y) => noise(x / 5, y / 6) * 0.2 - Math.abs(x) * 0.12,
    })
    // Repeats the outer edge of the leaf a little further in, so a change to the leaf needs the
    // same change here.
    const edge = line(
      `${w * 1.1},2 ${w * 1.08},${d * 0.7} ${w * 0.82},${d + long * 0.6}! 1.2,${d + 0.9}`,
    )
    stitches(relief, side > 0 ? edge : mirrored(edge), times(material.colour, 0.72), 0.34, 0.045)
  }
}

/** Lapels of a coat, folded open down to the first button. */
export function lapels(
  sewn: Sewn,
  down: number,
  { wide = 9, notch = true, material = sewn.cloth } = {},
) {
  const { relief, neckWide: w } = sewn
  // The right half comes last to lie over the left one, in agreement with opening.
  for (const side of [-1, 1]) {
    const put = (curve: Curve, lift = 0.5) =>
      relief.lay(side > 0 ? curve : mirrored(curve), material, {
        thick: 0.6,
        edge: 1.2,
        lift,
        cling: 0.6,
        relief: (x, y) => noise(x / 7, y / 9) * 0.25 - Math.abs(x) * 0.1,
      })
    // With a notch the lapel's corner drops by 3.
    const high = notch ? 11 : 8
    // On the right the lower tip starts 1 beyond the centre, while the left one stops 0.4 short of
    // it, so the two overlap at the first button.
    put(
      shape(
        `${side > 0 ? -1 : 0.4},${down}! ${w * 0.5},${down * 0.5} ${w * 0.98},1! ${w + wide * 0.66},${high - 1.4}! ${w * 0.5 + wide * 0.95},${high + 1.5}! ${w * 0.55 + wide * 0.42},${down * 0.62}`,
      ),
    )
    // The collar part is lifted higher than the lapel, 0.9 against 0.5, because it rests on it.
    put(
      shape(
        `${w * 0.78},6.4! ${w * 0.98},-1.2! ${w + 3.4},1.2 ${w + wide * 0.52},${high - 2.5}! ${w + wide * 0.1},${high - 0.6}!`,
      ),
      0.9,
    )
  }
  if (!sewn.filled)
    relief.lay(
      shape(`${-w},-1! 0,-0.6 ${w},-1! ${w * 0.96},2.4! 0,4 ${-w * 0.96},2.4!`),
      material,
      { thick: 0.4, edge: 0.9, cling: 0.5 },
    )
}

export function pocket(
  sewn: Sewn,
  x: number,
  y: number,
  wide: number,
  high: number,
  { flap = 0, turn = 0, material = sewn.cloth } = {},
) {
  const { relief } = sewn
  // Makes the middle of the top edge the origin, so turn tilts the pocket around that point.
  relief.at({ x, y, turn }, () => {
    const form = { thick: 0.3, edge: 0.6, cling: 0.85, lift: 0.1 }
    // A height of 0 leaves only the flap, and a flap of 0 only the bag of the pocket.
    if (high) {
      relief.lay(
        shape(
          `${-wide / 2},0! ${wide / 2},0! ${wide / 2},${high - 1}! 0,${high} ${-wide / 2},${high - 1}!`,
        ),
        material,
        form,
      )
      stitches(
        relief,
        line(
          `${-wide / 2 + 0.5},0.3! ${-wide / 2 + 0.5},${high - 1.5}! 0,${high - 0.6} ${wide / 2 - 0.5},${high - 1.5}! ${wide / 2 - 0.5},0.3!`,
        ),
        times(material.colour, 0.7),
        0.36,
        0.05,
      )
    }
    // Goes on after the bag, 0.2 wider on each side and lifted more, to hide its top edge.
    if (flap)
      relief.lay(box(-wide / 2 - 0.2, -0.6, wide + 0.4, flap, 0.5), material, {
        ...form,
        thick: 0.4,
        lift: 0.4,
      })
  })
}

export function belt(
  sewn: Sewn,
  y: number,
  material: Material,
  { wide = 2, buckle, bow }: { wide?: number; buckle?: Material; bow?: boolean } = {},
) {
  const { relief } = sewn
  // The small surplus lets the belt wrap past the silhouette.
  const half = sewn.half(y) + 0.25
  relief.lay(
    band(
      [
        [-half, y - 0.4],
        [-half * 0.5, y + 0.5],
        [0, y + 0.8],
        [half * 0.5, y + 0.5],
        [half, y - 0.4],
      ],
      wide,
    ),
    material,
    {
      thick: 0.5,
      edge: 0.8,
      lift: 0.5,
      cling: 0.35,
      // Domes the belt by 3 in the middle. The factor 0.98 leaves about 0.42 at the ends, so it
      // doesn't sink to nothing there.
      relief: (x) => Math.sqrt(Math.max(0.02, 1 - (x / half) ** 2 * 0.98)) * 3,
    },
  )
  if (bow) {
    for (const [text, lift] of [
      ['-0.5,0! -2.6,11 -1.8,21! 1.6,20.4! 1.2,10 1.4,0!', 0.2],
      ['0.6,0! 4.4,10 5.2,17! 8.2,15.6! 5,7 2.4,0!', 0.3],
    ] as const)
      relief.at({ x: 0, y: y + 0.8 }, () =>
        relief.lay(shape(text), material, {
          thick: 0.5,
          edge: 1,
          lift,
          relief: (x, v) => noise(x / 2, v / 7) * 0.5,
        }),
      )
    // The knot follows the two hanging ends to cover where they begin.
    relief.lay(oval(0.4, y + 0.8, 2, wide * 1.15), material, { thick: 0.9, edge: 1.6, lift: 0.6 })
  }
  if (buckle) {
    relief.lay(box(-2.6, y + 0.8 - wide * 1.25, 5.2, wide * 2.5, 0.7), buckle, {
      thick: 0.5,
      edge: 0.6,
      lift: 0.4,
    })
    // Belt material laid inside the buckle turns the solid plate into a frame, and the prong then
    // crosses it.
    relief.lay(box(-1.7, y + 0.8 - wide * 0.82, 3.4, wide * 1.64, 0.3), material, { cling: 0.2 })
    relief.lay(box(-1.9, y + 0.6, 4, 0.4, 0.2), buckle, { thick: 0.3, edge: 0.3, lift: 0.3 })
  }
}
