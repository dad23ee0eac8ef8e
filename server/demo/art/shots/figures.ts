/*
 * Draws what clothes are shown on, from hangers and clips to a tailor's dummy, a person and a
 * window doll. All share one coordinate system in the units of the pieces, so a garment drawn at
 * the same origin fits them. Symmetrical parts are given as their right half for `both`, and
 * paired limbs are mirrored. Figures are built from back to front, with limbs before the torso, so
 * that it covers their joints. Necks, heads and hands are separate functions, so that they can
 * also be drawn alone with a garment.
 */
import {
  band,
  both,
  box,
  line,
  mirrored,
  oval,
  shape,
  type Curve,
  type Point,
} from '../camera/curves'
import { hex, times } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { fabrics } from '../products/fabrics'
import { stuffs } from '../products/stuffs'

/** What wears or carries clothes: a hanger, a tailor's dummy, a person. The middle of the neck is 0,0. */

export function hanger(relief: Relief, wood: Colour = hex('#b98a58')) {
  relief.lay(band(line('0,-2.4 0,-6 2.6,-8.6 1.4,-12.4 -2,-12.2 -2.8,-9.6'), 0.32), stuffs.steel, {
    thick: 0.3,
    edge: 0.3,
    lift: 1,
  })
  relief.lay(both('0,-3.4 6,-1.8 17,4.4 18.4,7 16,7.4 7,2.6 0,1.2'), stuffs.wood(wood), {
    thick: 0.8,
    edge: 1.4,
  })
}

/** Holds trousers by their waist, of the given half width. */
export function clips(relief: Relief, half: number) {
  // The hanger's hook raised by 4 units; shots that leave room for it or place a peg depend on
  // that height.
  relief.lay(band(line('0,-6 0,-10 2.6,-12.6 1.4,-16.4 -2,-16.2 -2.8,-13.6'), 0.32), stuffs.steel, {
    thick: 0.3,
    edge: 0.3,
    lift: 1,
  })
  relief.lay(band(line(`${-half},-5.4 0,-5.8 ${half},-5.4`), 0.7), stuffs.wood(hex('#b98a58')), {
    thick: 0.7,
    edge: 1,
  })
  // At a half width of 17 the clips sit at 13.26 on both sides and reach from above the waist's
  // edge to 2.2 below it.
  for (const x of [-half * 0.78, half * 0.78])
    relief.lay(
      box(x - 1.5, -6.4, 3, 8.6, 0.6),
      { ...stuffs.steel, rough: 0.3 },
      { thick: 0.6, edge: 0.8, lift: 2 },
    )
}

/**
 * A rounded cross-section, 7 high in the middle. The lower bound of 0.02 keeps the root real
 * beyond 21 units and leaves a height of about 1 there.
 */
const fabricBody = (x: number, y: number) =>
  Math.sqrt(Math.max(0.02, 1 - (x / 21) ** 2)) * 7 + noise(x / 9, y / 9) * 0.2

export function dummy(relief: Relief, { legs = true } = {}) {
  const linen = fabrics.linen(hex('#ded2bd'))
  const wood = stuffs.wood(hex('#6d4a2e'))
  if (legs) {
    // The pole starts at 60, above the body's lower end at 71.4, and the body laid later hides the
    // join.
    relief.lay(box(-1.3, 60, 2.6, 92, 0.6), wood, {
      relief: (x) => Math.sqrt(Math.max(0, 1 - (x / 1.35) ** 2)) * 1.3,
    })
    for (const side of [1, -1])
      relief.lay(band(line(`0,146 ${8 * side},148 ${17 * side},155`), 1.2), wood, { puff: 1 })
    relief.lay(oval(0, 74, 2.4, 1.6), wood, { puff: 1 })
  }
  relief.lay(
    both('0,-9 5.2,-9! 5.3,-3 7,1.4 15.6,6.4 16.8,13 17.6,22 14.2,39 18,56 17.2,70! 0,71.4'),
    linen,
    { thick: 0.4, edge: 0.8, relief: fabricBody },
  )
  for (const x of [0, -8.4, 8.4])
    relief.fold(line(`${x * 0.6},${x ? 2 : -8} ${x},24 ${x * 0.7},40 ${x},69`), 0.3, -0.2, {
      pulled: false,
    })
  dummyNeck(relief)
}

/**
 * Also drawn inside a garment's collar, over the neck the dummy already has, so linen and wood
 * must match those of `dummy`.
 */
export function dummyNeck(relief: Relief) {
  const linen = fabrics.linen(hex('#ded2bd'))
  relief.lay(both('0,-9 5.2,-9! 5.3,-3 6.6,1! 7.4,8 0,16'), linen, {
    relief: (x) => Math.sqrt(Math.max(0, 1 - (x / 8.6) ** 2)) * 4,
  })
  relief.lay(both('0,-11.4 4.6,-10.8 5.6,-9.4! 0,-8.6'), stuffs.wood(hex('#6d4a2e')), {
    thick: 0.8,
    edge: 1.2,
  })
  relief.lay(oval(0, -12.6, 1.4, 1.8), stuffs.wood(hex('#6d4a2e')), { puff: 1.2 })
}

/**
 * Shots choose from this list and the next with a remainder of 4, so the lengths must not drop
 * below that.
 */
export const skins = ['#f0cdb4', '#e8bc9c', '#d9a684', '#f3d5c0'].map(hex)

export const hairs = ['#2a1d18', '#1d1918', '#4a2f20', '#6b4326'].map(hex)

const skin = (colour: Colour): Material => ({
  colour,
  shine: 0.07,
  rough: 0.55,
  // Keeps the first channel and lowers the other two by up to about 5 and 8 percent in soft
  // patches, which makes the tone warmer without a visible pattern.
  dye: (x, y, c) => {
    const warm = 0.5 + 0.5 * noise(x / 7, y / 7)
    return [c[0], c[1] * (1 - 0.05 * warm), c[2] * (1 - 0.08 * warm)]
  },
})

export const strands = (colour: Colour): Material => ({
  colour,
  shine: 0.3,
  rough: 0.36,
  // The noise changes quickly across and slowly down, which draws it out into strands, and the
  // inner noise makes them wave. `tone` repeats the first term exactly, so light and dark follow
  // the same strands as the grain.
  grain: (x, y) =>
    0.1 * noise(x * 3.4 + noise(x / 3, y / 9) * 3, y * 0.16) +
    0.05 * noise(x * 8 + noise(x / 2, y / 9) * 3, y * 0.3),
  tone: (x, y) => 1.1 + 0.5 * noise(x * 3.4 + noise(x / 3, y / 9) * 3, y * 0.16),
})

export interface Person {
  skin?: Colour
  hair?: Colour
  /** Falls over the shoulders. */
  longHair?: boolean
}

/** What isn't hidden by long sleeves and trousers. */
export interface Bare {
  arms?: boolean
  legs?: boolean
}

/** Both arms, along the line of the right one from the shoulder on. */
function arm(relief: Relief, material: Material, text: string) {
  // The width starts at 1.95, swells to nearly 3.8 within the first twelfth and tapers to 2.4 at
  // the wrist.
  const right = band(line(text), (t) => 3.9 * Math.min(1, 0.5 + t * 6) - 1.5 * t)
  for (const curve of [right, mirrored(right)])
    relief.lay(curve, material, { puff: 3, thick: 0.4, edge: 1 })
}

/**
 * The outline depends on what is bare: with arms the shoulders widen to meet them, and with legs
 * it goes down to 70 to cover their tops, which start near 56. Otherwise it stops at 57.
 */
const torso = (relief: Relief, material: Material, arms: boolean, legs: boolean) =>
  relief.lay(
    both(
      `0,-3 5,-3! 5.9,0 10,3 ${arms ? '14,4.8 16.4,8.4 15.8,15' : '13.4,5.4 14.4,11 14.4,15'} 14.6,24 13.2,39 17,54 ${legs ? '16,66! 0,70' : '16,57! 0,57'}`,
    ),
    material,
    {
      thick: 0.6,
      edge: 1.8,
      // The height fades in from y = -9 and is full at 8, so the shoulders rise gently from the
      // neck; at -3 it is 6 / 17 of the whole.
      relief: (x, y) =>
        Math.sqrt(Math.max(0.02, 1 - (x / 21) ** 2)) * 8 * Math.min(1, (y + 9) / 17),
    },
  )

/** A person from the chin down, hands behind the back. */
export function person(
  relief: Relief,
  {
    skin: tone = skins[0]!,
    hair = hairs[0]!,
    longHair = true,
    arms = true,
    legs = true,
  }: Person & Bare = {},
) {
  const flesh = skin(tone)
  // The hair behind the neck is laid before everything else and darkened, as it lies in shadow.
  if (longHair)
    relief.lay(both('0,-26 8,-24 9.4,-12 8.6,-4 10,6! 0,8'), strands(times(hair, 0.7)), {
      puff: 2,
    })
  if (legs) bareLegs(relief, flesh)
  // The line turns back to x = 10 at the end, and the torso laid next covers it; that is what puts
  // the hands behind the back.
  if (arms) arm(relief, flesh, '14.4,7.6 18.2,12.4 20.8,23 21.4,33 18,41.4 10,47')
  torso(relief, flesh, arms, legs)
  neck(relief, { skin: tone }, '0,2')
  if (!longHair) return
  for (const side of [1, -1]) {
    // The left lock has its own, shorter outline, so the hair doesn't look mirrored.
    const lock =
      side > 0
        ? shape('5.8,-24 9.4,-20 8.6,-9 9.4,0 12.4,9 12.8,18 10.4,25! 10,17 7.6,7 6,-6')
        : mirrored(shape('5.8,-24 9.2,-20 8.4,-9 8.6,-1 10.4,7 10,15 7.8,20! 7.6,12 6.4,4 5.8,-6'))
    relief.lay(lock, strands(hair), { puff: 1.8, thick: 0.3, edge: 0.8, lift: 3 })
  }
}

/** The neck and the collarbones, which are seen in a collar. */
export function neck(
  relief: Relief,
  { skin: tone = skins[0]! }: Person = {},
  chest = '6.8,1! 9,10 7,18 0,26',
) {
  const flesh = skin(tone)
  // The layer's number is kept so that the folds below can be tied to it with `on`.
  const number = relief.lay(both(`0,-20 5.2,-20! 4.9,-8 5,-3 ${chest}`), flesh, {
    // Above y = 0 this is a column of radius 6.4. Below it the radius grows with y and the chest
    // rises by 0.3 per unit, up to 4: at y = 10 the radius is 16.4 and the middle 4 + 3 = 7 high.
    relief: (x, y) =>
      Math.sqrt(Math.max(0, 1 - (x / (y < 0 ? 6.4 : 6.4 + y)) ** 2)) * 4 +
      Math.min(4, Math.max(0, y * 0.3)),
  })
  for (const side of [1, -1]) {
    relief.fold(line(`${1.4 * side},2.8 ${4.6 * side},2.2 ${8.4 * side},0.8`), 1.2, 0.5, {
      on: number,
      pulled: false,
    })
    relief.fold(line(`${4 * side},-9 ${2.6 * side},-3 ${1.2 * side},1.8`), 1.4, 0.4, { on: number })
  }
  // The shadow has to come before the chin, which is laid over its upper part.
  relief.shade(both('0,-7 5,-8 5.4,-14! 0,-14'), 0.5, 1.8)
  relief.lay(both('0,-30! 7,-30! 7.4,-20 5.8,-14 2.6,-11 0,-10.6'), flesh, { puff: 4, lift: 3 })
}

function bareLegs(relief: Relief, flesh: Material) {
  for (const side of [1, -1]) {
    // Both legs use the right one's outline, and the knee's fold goes through the same function so
    // that it stays on its leg.
    const turn = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
    relief.lay(
      turn(
        shape(
          '0.6,58! 16,56 16,66 13.4,84 11.4,96 12,108 10.4,124 8.8,138 8.2,146! 4.6,146! 4.2,134 3,116 3.8,104 2.8,92 1.2,74',
        ),
      ),
      flesh,
      { puff: 6, thick: 0.3, edge: 1 },
    )
    relief.fold(turn(line('4.4,95 7.4,98.4 11,95')), 1.8, 0.4, { pulled: false })
  }
}

/** The white figure of a shop window, without a face. */
export function windowDoll(
  relief: Relief,
  { tone = hex('#e9e6e1'), arms = true, legs = true }: Bare & { tone?: Colour } = {},
) {
  const shell: Material = { colour: tone, shine: 0.16, rough: 0.4 }
  if (legs) bareLegs(relief, shell)
  if (arms) {
    // These arms hang down beside the body to 57, and the hands are set at 60 to overlap their
    // ends.
    arm(relief, shell, '14.4,7.6 18,12.4 19.8,24 21,40 20.4,57')
    for (const side of [1, -1]) hand(relief, [20.4 * side, 60], side, tone)
  }
  torso(relief, shell, arms, legs)
  dollHead(relief, tone, '0,1')
}

/** `chest` is what a collar shows below the neck. */
export function dollHead(relief: Relief, tone = hex('#e9e6e1'), chest = '6.8,1.4! 9,10 7,18 0,24') {
  const shell: Material = { colour: tone, shine: 0.16, rough: 0.4 }
  relief.lay(both(`0,-14 4.6,-14! 4.6,-5 5.2,-1 ${chest}`), shell, {
    relief: (x, y) =>
      Math.sqrt(Math.max(0, 1 - (x / (y < 0 ? 6 : 6 + y)) ** 2)) * 4 +
      Math.min(4, Math.max(0, y * 0.3)),
  })
  relief.shade(both('0,-6 5,-7 5,-13! 0,-13'), 0.4, 1.8)
  relief.lay(both('0,-33.4 6.4,-31.4 8.4,-24 7,-16 3.4,-10.6 0,-9.4'), shell, { puff: 8, lift: 2 })
  relief.fold(line('0,-25 0,-21 0,-18.6'), 1.5, 0.6, { pulled: false })
}

/** What is worn under a coat, as far as its collar shows it. */
export function innerTop(relief: Relief, colour: Colour) {
  const cotton = fabrics.cotton(colour)
  relief.lay(both('0,9.4 4,7.4 7.4,1.6! 12,6! 13,40! 0,44'), cotton, {
    relief: (x, y) => Math.sqrt(Math.max(0, 1 - (x / 16) ** 2)) * 5 + noise(x / 5, y / 12) * 0.5,
    cling: 0,
  })
  // The ribbing follows the upper edge of the shape above, so the two lists of points must be
  // changed together.
  relief.lay(
    band(line('-7.4,1.6 -4,7.6 0,9.6 4,7.6 7.4,1.6'), 0.7),
    fabrics.rib(times(colour, 0.96)),
    { thick: 0.3, edge: 0.5, cling: 0.7 },
  )
}

/** A hand at the end of a hanging sleeve, fingers down. */
export function hand(relief: Relief, [x, y]: Point, side: number, tone: Colour = skins[0]!) {
  const flesh = skin(tone)
  // One outline serves both hands: the left is flipped, which keeps the thumb on the side of the
  // body.
  relief.at({ x, y, turn: side * -7, flip: side < 0 }, () => {
    relief.lay(
      shape('-2.6,-5! 2.4,-5! 3.2,2 3,6 2.6,12 1.2,14.6 -0.6,14.2 -1.8,11 -3,6 -3.4,1'),
      flesh,
      { puff: 2, thick: 0.2, edge: 0.6 },
    )
    relief.lay(shape('-2.4,-1! -4.2,3 -4.6,7.4 -3.4,8 -2,4.6 -1,1!'), flesh, {
      puff: 1,
      thick: 0.2,
      edge: 0.4,
      lift: 0.6,
    })
    // Three lines are enough to divide the shape into four fingers.
    for (const dx of [-0.5, 0.9, 2.1])
      relief.fold(line(`${dx},6 ${dx + 0.1},10 ${dx - 0.3},13.6`), 0.4, -0.3, { pulled: false })
  })
}
