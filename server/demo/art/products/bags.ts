/*
 * Draws bags out of a few small helpers and collects them in one table. An entry in that table
 * holds a size and a draw function, which turns the requested colour into a material and hands it
 * to a shared drawing routine. Variants of a shape differ by material, by a flag or by a scale set
 * through relief.at. Routines lay handles and backs first, then the body, then flaps, seams and
 * metal, so a step moved earlier can end up hidden. Outlines given to "both" describe the right
 * half alone, starting and ending on x = 0.
 */
import { band, both, box, line, oval, shape, type Curve } from '../camera/curves'
import { brightness, hex, mix, times } from '../camera/dyes'
import { clouds, noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { stuffs } from './stuffs'
import { stitches } from './trims'

/** Bags and cases from the front, in centimetres from the middle of the floor up. */

const seam = (relief: Relief, text: string, colour: Colour, long = 0.6) =>
  stitches(relief, line(text), colour, long, 0.08)

/**
 * Keeps stitching visible on any hide: above a brightness of 0.55 the thread is a darker shade of
 * the leather, otherwise the leather is mixed with a pale tan.
 */
const thread = (colour: Colour) =>
  brightness(colour) > 0.55 ? times(colour, 0.62) : mix(colour, hex('#e8d3ae'), 0.55)

/** A panel of hide: full in the middle, thick at its edge. */
const panel = (
  relief: Relief,
  outline: Curve,
  material: Material,
  { puff = 2, cling = 0, lift = 0 } = {},
) =>
  relief.lay(outline, material, {
    puff,
    thick: 0.7,
    edge: 1.1,
    cling,
    lift,
    relief: (x, y) => clouds(x / 9, y / 8) * 0.35,
  })

/**
 * For pieces that lie on another surface. The edge follows the thickness, so the default 0.4 gives
 * an edge of 0.68, and a high cling keeps the piece close to what is below.
 */
const flat = (relief: Relief, outline: Curve, material: Material, thick = 0.4, lift = 0.1) =>
  relief.lay(outline, material, { thick, edge: thick * 1.7, cling: 0.8, lift })

/**
 * The thickness, edge and puff scale with half, so one number sets the strap's whole section.
 * Stitches are shifted in y alone: on level stretches they run near the upper edge, while on steep
 * ones they stay close to the middle.
 */
const strap = (relief: Relief, text: string, half: number, material: Material, lift = 0.5) => {
  const path = line(text)
  relief.lay(band(path, half), material, {
    puff: half * 0.35,
    thick: half * 0.5,
    edge: half * 0.9,
    lift,
  })
  stitches(
    relief,
    path.map(([x, y]) => [x, y - half * 0.55] as const),
    thread(material.colour),
    0.5,
    0.06,
  )
}

/**
 * The inner oval is reversed so that the single outline runs back around a hole. A size of 1.5
 * leaves an opening of radius 0.96.
 */
const ring = (relief: Relief, x: number, y: number, size: number, metal: Material) =>
  relief.lay([...oval(x, y, size), ...oval(x, y, size * 0.64).toReversed()], metal, {
    thick: 0.4,
    edge: 0.4,
    lift: 0.5,
  })

const stud = (relief: Relief, x: number, y: number, size: number, metal: Material) =>
  relief.lay(oval(x, y, size), metal, { puff: size * 0.5, cling: 0.4, lift: 0.1 })

/**
 * A wide dark tape goes down first and the narrower metal teeth follow on the same line. The grain
 * uses x + y so that ridges appear on both level and upright zips, about 0.7 apart.
 */
const zip = (relief: Relief, text: string, metal: Material) => {
  relief.lay(band(line(text), 0.55), { colour: hex('#37322f') }, { cling: 0.8 })
  relief.lay(
    band(line(text), 0.2),
    { ...metal, colour: times(metal.colour, 0.6), grain: (x, y) => 0.08 * Math.sin((x + y) * 9) },
    { cling: 0.7 },
  )
}

function satchel(relief: Relief, hide: Material, metal = stuffs.gold) {
  const { colour } = hide
  // The handle ends at y = -22, below the flap's top edge at -25, so the body and flap laid next
  // cover its ends.
  strap(relief, '-9.4,-22 -9,-30 -4,-35.4 4,-35.4 9,-30 9.4,-22', 0.85, {
    ...hide,
    colour: times(colour, 0.85),
  })
  panel(relief, both('0,-24.4 12.4,-24 14.4,-22.4! 17.6,-2 16.4,0! 0,0.3'), hide, { puff: 3.2 })
  // The flap reaches y = -10.6 in the middle. The first seam keeps 0.8 inside that edge, so a
  // change to the flap's curve has to be repeated in the seam's text.
  flat(relief, both('0,-25 12.6,-24.6 14.6,-23! 15.4,-15 11,-11.4 0,-10.6'), hide, 0.7, 0.3)
  seam(relief, '-14.8,-16 -10.8,-12.2 0,-11.4 10.8,-12.2 14.8,-16', thread(colour))
  seam(relief, '-15.4,-11 -16.6,-1.2 0,-0.7 16.6,-1.2 15.4,-11', thread(colour))
  // Tab, ring and stud must go in this order. The ring at y = -23 lands where the handle comes
  // out, which makes the handle look held by it.
  for (const x of [-9.4, 9.4]) {
    flat(relief, box(x - 1.3, -24, 2.6, 7, 0.8), { ...hide, colour: times(colour, 0.85) }, 0.4)
    ring(relief, x, -23, 1.5, metal)
    stud(relief, x, -18.4, 0.45, metal)
  }
  flat(relief, box(-2, -14, 4, 6.6, 1.2), { ...hide, colour: times(colour, 0.85) }, 0.5, 0.3)
  relief.lay(box(-1.7, -10.6, 3.4, 3, 0.6), metal, {
    thick: 0.5,
    edge: 0.6,
    cling: 0.3,
    lift: 0.3,
  })
  stud(relief, 0, -9.1, 0.6, { ...metal, colour: times(metal.colour, 0.8) })
  for (const x of [-14, 14]) stud(relief, x, -0.2, 0.6, metal)
}

function tote(relief: Relief, hide: Material) {
  const { colour } = hide
  // The far handle: darker, with no lift, and laid before the body so that the bag stands in front
  // of it.
  strap(
    relief,
    '-9,-30 -8,-42 -3.4,-47 3.4,-47 8,-42 9,-30',
    0.7,
    { ...hide, colour: times(colour, 0.7) },
    0,
  )
  // A dark strip for the inside of the bag. It shows above the front panel, whose top edge is 1 to
  // 2 lower in most places.
  relief.lay(both('0,-30 20,-31.4! 18,-27! 0,-26'), { colour: times(colour, 0.35) })
  panel(relief, both('0,-29.4 19.6,-30.6! 17.4,-1 16,0! 0,0.4'), hide, { puff: 3 })
  strap(relief, '-9,-27 -8.4,-40 -4,-45 4,-45 8.4,-40 9,-27', 0.8, {
    ...hide,
    colour: times(colour, 0.85),
  })
  seam(relief, '-18.8,-28.6 0,-27.6 18.8,-28.6', thread(colour))
  for (const side of [1, -1]) {
    flat(relief, box(9 * side - 1.3, -28, 2.6, 9, 1), { ...hide, colour: times(colour, 0.85) }, 0.5)
    for (const y of [-26.4, -21]) stud(relief, 9 * side, y, 0.4, stuffs.brass)
    relief.fold(line(`${18.4 * side},-24 ${13 * side},-14 ${15.6 * side},-3`), 2.4, 0.8)
  }
  flat(relief, box(-3, -13, 6, 3.6, 0.4), { ...hide, colour: times(colour, 0.8) }, 0.25)
  relief.lay(box(-2, -11.6, 4, 0.5, 0.1), stuffs.gold, { cling: 0.9, thick: 0.1, edge: 0.1 })
}

function kissLock(relief: Relief, hide: Material, size: number) {
  relief.at({ x: 0, y: 0, scale: size }, () => {
    panel(relief, both('0,-8.6 5.6,-8.4 7.6,-4.6 6.6,-0.8 0,0'), hide, { puff: 2.4 })
    // The nine pleats fan out from the frame. The outermost start at x = ±4.8 and end at ±6.4,
    // while the middle one stays straight.
    for (let i = -4; i <= 4; i++)
      relief.fold(line(`${i * 1.2},-8.2 ${i * 1.5},-6 ${i * 1.6},-3.4`), 0.5, 0.22)
    relief.lay(band(line('-6.6,-6.6 -5.4,-9.4 0,-9.9 5.4,-9.4 6.6,-6.6'), 0.42), stuffs.gold, {
      thick: 0.4,
      edge: 0.5,
      lift: 0.6,
    })
    // The two balls have radius 0.72 and centres 1.2 apart, so they overlap a little, and the x *
    // 0.2 term sets one slightly higher than the other.
    for (const x of [-0.6, 0.6])
      relief.lay(oval(x, -10.9 + x * 0.2, 0.72), stuffs.gold, { puff: 0.7, lift: 0.6 })
  })
}

function clutch(relief: Relief, hide: Material) {
  const { colour } = hide
  panel(relief, box(-14, -16, 28, 16, 1.2), hide, { puff: 1.6 })
  flat(relief, shape('-14,-16! 14,-16! 14,-11! 0,-5 -14,-11!'), hide, 0.7, 0.3)
  seam(relief, '-13.4,-11.4 0,-5.7 13.4,-11.4', thread(colour))
  relief.lay(oval(0, -6.2, 1.4), stuffs.gold, { puff: 0.8, cling: 0.3, lift: 0.3 })
  // Strings 26 beads into a hanging chain. It leaves the bag's top corner at x = 14, swings out to
  // about 19 halfway down and returns to 14.7 near the floor. Dividing by 25 makes t hit both 0
  // and 1.
  for (let i = 0; i < 26; i++) {
    const t = i / 25
    relief.lay(
      oval(14 + Math.sin(t * 3) * 5, -15 + t * 15.4 - Math.sin(t * 6) * 1, 0.42),
      stuffs.gold,
      { puff: 0.3, lift: 0.2 },
    )
  }
}

function pouch(relief: Relief, hide: Material) {
  panel(relief, shape('-12,-12! 12,-12! 13.4,-4 11.6,0 0,0.3 -11.6,0 -13.4,-4'), hide, {
    puff: 3.4,
  })
  zip(relief, '-12,-11.6 0,-12.3 12,-11.6', stuffs.gold)
  relief.lay(band(line('10.6,-11.6 12.8,-9 12.4,-5'), 0.5), hide, { puff: 0.3, lift: 0.4 })
  // Crossing creases quilt the pouch. At x = 0 one runs from -4 to 4 and its partner from 4 to -4.
  // The step gives five centres, from -9 to 9.
  for (let x = -9; x < 10; x += 4.5)
    for (const lean of [1, -1])
      relief.fold(line(`${x - lean * 4},-10 ${x + lean * 4},-1.6`), 0.5, -0.3, { pulled: false })
}

function briefcase(relief: Relief, hide: Material, lock: boolean) {
  const { colour } = hide
  const edge = { ...hide, colour: times(colour, 0.82) }
  strap(relief, '-6,-27 -5.4,-31 0,-32.4 5.4,-31 6,-27', 1, edge)
  panel(relief, box(-20, -28, 40, 28, 1.8), hide, { puff: 2.4 })
  // Slightly wider than the body, 20.2 against 20, so the flap covers the body's top corners.
  flat(
    relief,
    shape('-20.2,-28.2! 20.2,-28.2! 20,-12! 17,-10.4 -17,-10.4 -20,-12!'),
    hide,
    0.7,
    0.3,
  )
  seam(relief, '-19.2,-12.4 -16.8,-11.2 16.8,-11.2 19.2,-12.4', thread(colour))
  seam(relief, '-19,-10 -19,-1! 19,-1! 19,-10', thread(colour))
  for (const x of [-11, 11]) {
    flat(relief, box(x - 1.6, -21, 3.2, 15, 0.7), edge, 0.5, 0.2)
    relief.lay(box(x - 2, -11, 4, 4.4, 0.5), lock ? stuffs.steel : stuffs.brass, {
      thick: 0.5,
      edge: 0.5,
      cling: 0.3,
      lift: 0.3,
    })
    relief.lay(box(x - 1.1, -10, 2.2, 1.3, 0.2), edge, { cling: 0.5 })
  }
  // Three number wheels 1.2 wide and set 1.5 apart, which leaves gaps of 0.3 between them.
  if (lock)
    for (const x of [-1, 0, 1])
      relief.lay(box(x * 1.5 - 0.6, -8.6, 1.2, 1.7, 0.2), stuffs.steel, {
        thick: 0.3,
        edge: 0.3,
        cling: 0.4,
        lift: 0.2,
      })
}

/**
 * The school flag swaps the hide handle, straps and patch for a cloth handle, a shiny strip and a
 * star. The leather colour therefore matters just when school is false.
 */
function rucksack(
  relief: Relief,
  cloth: Material,
  { school = false, leather = hex('#7b5231') } = {},
) {
  const { colour } = cloth
  const hide = stuffs.leather(leather)
  relief.lay(band(line('-2.6,-40 -2.4,-44 2.4,-44 2.6,-40'), 0.7), school ? cloth : hide, {
    thick: 0.5,
    edge: 0.7,
  })
  for (const side of [1, -1]) {
    relief.lay(
      band(line(`${9 * side},-38 ${17 * side},-30 ${17.6 * side},-12 ${14 * side},-4`), 1.9),
      { ...cloth, colour: times(colour, 0.7) },
      { puff: 0.8, thick: 0.5, edge: 0.8 },
    )
    panel(
      relief,
      shape(`${13 * side},-16! ${18 * side},-14 ${18.4 * side},-3 ${13 * side},-1!`),
      { ...cloth, colour: times(colour, 0.85) },
      { puff: 2 },
    )
  }
  panel(relief, both('0,-41 9,-40.4 13.8,-34 15,-18 14.8,-3 12.6,-0.2! 0,0.2'), cloth, { puff: 5 })
  zip(relief, '-13.6,-20 -13,-32 -8.6,-38.4 0,-39 8.6,-38.4 13,-32 13.6,-20', stuffs.steel)
  // The front pocket is lifted by 1 to stand out from the main body, and the zip, strip and star
  // after it depend on its being there already.
  panel(relief, both('0,-20.6 10.6,-20.2 11.8,-17 12,-3 10.4,-1.6! 0,-1.3'), cloth, {
    puff: 2.2,
    cling: 0.2,
    lift: 1,
  })
  zip(relief, '-10.4,-17.6 0,-18.4 10.4,-17.6', stuffs.steel)
  if (school) {
    relief.lay(
      band(line('-11.6,-7.4 0,-6.8 11.6,-7.4'), 0.9),
      { colour: hex('#e6ecef'), shine: 0.6, rough: 0.3 },
      { cling: 0.9, thick: 0.1, edge: 0.2 },
    )
    // Ten points alternate between radius 3.4 and 1.5. Starting a quarter turn back puts the first
    // one straight up, at 0,-16, because y grows downward.
    const star = Array.from({ length: 10 }, (_, i): readonly [number, number] => {
      const turn = (i / 10) * Math.PI * 2 - Math.PI / 2
      const far = i % 2 ? 1.5 : 3.4
      return [far * Math.cos(turn), far * Math.sin(turn) - 12.6]
    })
    relief.lay(
      star,
      { colour: hex('#f3c84b'), shine: 0.3, rough: 0.3 },
      { thick: 0.5, edge: 0.8, cling: 0.7 },
    )
  } else {
    for (const x of [-6, 6]) {
      flat(relief, box(x - 1.1, -34, 2.2, 19, 0.6), hide, 0.4, 0.2)
      relief.lay(box(x - 1.6, -20.4, 3.2, 3.4, 0.4), stuffs.brass, {
        thick: 0.4,
        edge: 0.4,
        cling: 0.4,
        lift: 0.2,
      })
      relief.lay(box(x - 0.9, -19.6, 1.8, 1.8, 0.2), hide, { cling: 0.7 })
    }
    flat(relief, box(-2.6, -11, 5.2, 3.4, 0.4), hide, 0.25)
  }
}

function trolley(relief: Relief, colour: Colour, pocket: boolean) {
  const shell: Material = {
    colour,
    shine: 0.5,
    rough: 0.2,
    grain: (x, y) => 0.008 * noise(x * 7, y * 7),
  }
  const black = stuffs.plastic(hex('#25272a'))
  // The rods run from -68 to -50, so their last 5 disappear behind the shell, whose top is at -55.
  for (const x of [-6.4, 6.4])
    relief.lay(
      box(x - 0.7, -68, 1.4, 18, 0.3),
      { ...stuffs.steel, rough: 0.25 },
      { thick: 0.6, edge: 0.6 },
    )
  relief.lay(box(-7.8, -70, 15.6, 3.2, 1.4), black, { thick: 1, edge: 1.2, lift: 0.2 })
  for (const x of [-14.6, 14.6]) {
    relief.lay(oval(x, -2.2, 2.4, 2.3), stuffs.rubber(hex('#1d1e20')), { puff: 1.6 })
    relief.lay(oval(x, -2.2, 0.8), stuffs.steel, { thick: 0.2, edge: 0.3, cling: 0.5 })
    relief.lay(box(x - 2.2, -5.6, 4.4, 3, 0.8), black, { thick: 0.6, edge: 0.8 })
  }
  // Ridges 4.4 wide. The power of 0.4 flattens their tops and narrows the grooves: x = 0 gives 0
  // and x = 2.2 gives the full 0.55. Beyond 15.4 the side is level at 0.4.
  const ribs = (x: number) =>
    Math.abs(x) < 15.4 ? 0.55 * Math.abs(Math.sin((x * Math.PI) / 4.4)) ** 0.4 : 0.4
  relief.lay(box(-18.6, -55, 37.2, 51, 4.6), shell, {
    thick: 3,
    edge: 5,
    // Ribs fade in over 1.6 at both ends, so at y = -50.6 they have half their height. Behind the
    // pocket the shell is level, or the ribs would press through the clinging canvas. If the
    // pocket's box changes, the limits -28 and 15 need to change with it.
    relief: (x, y) =>
      y > -51.4 && y < -7.6 && !(pocket && y < -28 && Math.abs(x) < 15)
        ? ribs(x) * Math.min(1, (y + 51.4) / 1.6, (-7.6 - y) / 1.6)
        : 0.4,
  })
  zip(relief, '-18.3,-50 -18.3,-9', stuffs.steel)
  relief.lay(box(-5, -56.2, 10, 2.2, 1), black, { thick: 0.8, edge: 1, lift: 0.4 })
  if (pocket) {
    relief.lay(
      box(-14.8, -51, 29.6, 22, 2),
      { ...stuffs.canvas(times(colour, 0.8)) },
      { thick: 0.7, edge: 1, cling: 0.5 },
    )
    zip(relief, '-13.4,-47.4 13.4,-47.4', stuffs.steel)
  }
  relief.lay(box(15.2, -34, 3.2, 5.4, 0.6), black, {
    thick: 0.5,
    edge: 0.6,
    cling: 0.4,
    lift: 0.2,
  })
  relief.lay(
    box(-3.4, -13.4, 6.8, 2, 0.4),
    { ...stuffs.steel, rough: 0.3 },
    { thick: 0.3, edge: 0.3, cling: 0.7 },
  )
}

/**
 * The sizes are typed by hand beside the drawing and not measured from it. The satchel's handle
 * peaks at -35.4 within a height of 36, so a taller drawing needs a larger number.
 */
type Bag = { high: number; wide: number; draw: (relief: Relief, colour: Colour) => void }

const bag = (high: number, wide: number, draw: Bag['draw']): Bag => ({ high, wide, draw })

/**
 * Where a shape is scaled, the stated size has to shrink too: the mini bag is the satchel at 0.75,
 * and 36 * 0.75 is its 27.
 */
export const bags = {
  satchel: bag(36, 36, (r, c) => satchel(r, stuffs.leather(c))),
  tote: bag(48, 40, (r, c) => tote(r, stuffs.leather(c))),
  miniBag: bag(27, 27, (r, c) =>
    r.at({ x: 0, y: 0, scale: 0.75 }, () => satchel(r, stuffs.smooth(c), stuffs.rose)),
  ),
  crocodileBag: bag(36, 36, (r, c) => satchel(r, stuffs.crocodile(c))),
  kissLock: bag(12, 16, (r, c) => kissLock(r, stuffs.leather(c), 1)),
  coinPurse: bag(9, 11, (r, c) =>
    r.at({ x: 0, y: 0, scale: 0.46 }, () => {
      pouch(r, stuffs.smooth(c))
    }),
  ),
  cardCase: bag(9, 12, (relief, colour) => {
    const hide = stuffs.leather(colour)
    // Cards go from the rearmost, highest one to the front, so 0.4 of each earlier card stays
    // visible. The panel then covers their lower parts from y = -7.8 down.
    for (const [y, tone] of [
      [-9.4, '#d8d2c4'],
      [-9, '#7fa3b5'],
      [-8.6, '#c98a63'],
    ] as const)
      relief.lay(box(-4.6, y, 9.2, 6, 0.4), stuffs.plastic(hex(tone)), { thick: 0.1, edge: 0.2 })
    panel(relief, box(-5.4, -7.8, 10.8, 7.8, 0.5), hide, { puff: 0.4 })
    stitches(relief, line('-5,-7 -5,-0.4! 5,-0.4! 5,-7'), thread(colour), 0.26, 0.04)
    relief.fold(oval(0, -3.4, 1), 0.14, -0.09, { pulled: false })
  }),
  clutch: bag(17, 34, (r, c) => clutch(r, stuffs.smooth(c))),
  washBag: bag(13, 27, (r, c) => pouch(r, stuffs.smooth(c))),
  briefcase: bag(33, 41, (r, c) => briefcase(r, stuffs.leather(c), false)),
  lawyerCase: bag(33, 41, (r, c) => briefcase(r, stuffs.smooth(c), true)),
  rucksack: bag(44, 37, (r, c) => rucksack(r, stuffs.canvas(c))),
  cityRucksack: bag(44, 37, (r, c) =>
    rucksack(r, { ...stuffs.canvas(c), shine: 0.12 }, { leather: hex('#2c2a2a') }),
  ),
  schoolbag: bag(44, 37, (r, c) => rucksack(r, stuffs.canvas(c), { school: true })),
  trolley: bag(70, 38, (r, c) => trolley(r, c, false)),
  cabinCase: bag(70, 38, (r, c) => trolley(r, c, true)),
}
