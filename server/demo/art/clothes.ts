/*
 * Builds two tables of garments, upper and lower, where an entry holds the measures of a piece and
 * a draw function that paints it onto a Relief. Most upper pieces come from made, which sews the
 * body from a Cut and then runs a finish callback for collars, belts, seams and prints; the
 * swimsuit paints itself without those steps. Lower pieces come from pair, which fills two legs
 * from a set of Legs and then runs its own finish. The Relief is the shared state: layers go onto
 * it in call order, so backs and linings come first and buttons last. Numbers are centimetres from
 * the middle of the neck or waist, with y growing downwards.
 */
import { band, both, box, line, mirrored, moved, oval, shape, type Curve } from './curves'
import { brightness, hex, mix, times } from './dyes'
import { fabrics, lace, printed, type Fabric } from './fabrics'
import { clouds, dice, noise } from './noise'
import type { Colour, Material, Relief } from './relief'
import {
  belt,
  button,
  cuffs,
  gold,
  hemline,
  lapels,
  neckband,
  opening,
  pocket,
  sew,
  shirtCollar,
  stitches,
  strip,
  type Cut,
  type Sewn,
  type Wearing,
} from './tailor'

/** Draws a piece from the middle of its neck or waist down, in centimetres. */
export type Draw = (relief: Relief, colour: Colour, wearing: Wearing) => void

/**
 * What a caller needs to place and paint a garment. The measures are worked out when the tables
 * are built, while draw runs later, once for a chosen colour and way of wearing.
 */
export interface Piece {
  draw: Draw
  /** From its upper edge to its hem. */
  length: number
  /** Across, with its sleeves. */
  wide: number
  /**
   * Tells where the origin of draw lies: the middle of the neck for shoulders, the middle of the
   * waistband for waist.
   */
  hangs: 'shoulders' | 'waist'
  /** Half its width at the chest or hip, laid flat. */
  half: number
  /**
   * Length of the sleeve, with 0 for a sleeveless top and for trousers.
   */
  sleeve: number
  /** Open so far that something is worn below. */
  open?: boolean
  /** Nothing else is worn with it. */
  whole?: boolean
  fabric: Fabric
}

const ivory = hex('#efe8da')
/**
 * The factor is doubled, so the default 0.5 leaves the brown as it is. A smaller number darkens
 * it: 0.3 gives 60 percent of the colour, 0.4 gives 80 percent.
 */
const wood = (dark = 0.5): Material => ({
  colour: times(hex('#8a5a34'), dark * 2),
  shine: 0.35,
  rough: 0.3,
})
/** What stands out from a colour. */
const against = (colour: Colour) => (brightness(colour) > 0.5 ? hex('#3a2f2b') : ivory)

/**
 * Turns a cut into a Piece that hangs from the shoulders. The optional cloth replaces the plain
 * fabric when drawing, which is how prints and special weaves get in; the fabric field keeps the
 * name given here either way.
 */
function made(
  fabric: Fabric,
  cut: Cut,
  finish: (sewn: Sewn, cloth: Material, colour: Colour) => void,
  cloth?: (colour: Colour) => Material,
): Piece {
  // The width takes the larger of the hem and the chest with its sleeves, doubled because cuts
  // hold half widths. For tee that is 26 + 17 * 0.3 + 9.6 = 40.7, so 81.4 across. Two flags follow
  // from the cut too: a v neck deeper than 21 makes a piece open, and a length above 80 makes it
  // whole, so changing those measures also changes how the piece is classed.
  return {
    fabric,
    length: cut.length,
    wide:
      2 *
      Math.max(cut.hem, cut.chest + (cut.sleeve ? cut.sleeve.length * 0.3 + cut.sleeve.cuff : 0)),
    hangs: 'shoulders',
    half: cut.chest,
    sleeve: cut.sleeve?.length ?? 0,
    open: cut.neck === 'v' && (cut.neckDeep ?? 0) > 21,
    whole: cut.length > 80,
    // The body has to be sewn before finish runs, because finish reads the outline, neck size and
    // fill number from the Sewn that sew returns, and lays its trims over that body.
    draw(relief, colour, wearing) {
      const stuff = cloth ? cloth(colour) : fabrics[fabric](colour)
      finish(sew(relief, cut, stuff, wearing), stuff, colour)
    },
  }
}

/**
 * Shoulder straps running from 3 above the neckline's depth up to the neck point at y 0. They rely
 * on the neckDeep of the sewn piece, so a deeper neckline lengthens them without further change.
 */
const straps = (sewn: Sewn, material: Material, half = 0.35) => {
  const { relief, cut, neckDeep } = sewn
  for (const side of [1, -1]) {
    const up = line(
      `${cut.chest * 0.56 * side},${neckDeep - 3} ${cut.chest * 0.5 * side},6 ${7.6 * side},0`,
    )
    relief.fill(band(up, half), material, { thick: 0.3, edge: 0.4, lift: 2 })
  }
}

/**
 * Marks a waist seam as a shallow curve across the full width at that height, its middle 1.1 lower
 * than its ends. The height is negative, unlike that of the drapery folds, and the fold is tied to
 * the body through its fill number.
 */
function skirtSeam(sewn: Sewn, y: number) {
  const half = sewn.half(y)
  const path = line(`${-half},${y - 0.6} 0,${y + 0.5} ${half},${y - 0.6}`)
  sewn.relief.fold(path, 0.5, -0.35, { on: sewn.number, pulled: false })
}

/**
 * A gathered strip starting at y and hanging about deep below it. The seed shifts the phase of its
 * waves, so two frills on one garment need not ripple alike.
 */
function frill(sewn: Sewn, y: number, deep: number, material: Material, seed = 0) {
  const half = sewn.half(y) + 0.3
  // The lower edge is at least as wide as the upper one and follows the skirt where that is wider.
  // The sample height is held 1 above the hem: the sundress frill at 72 with depth 25 would ask
  // for 97 on a skirt 96 long, and reads 95 instead.
  const below = Math.max(half, sewn.half(Math.min(y + deep, sewn.cut.length - 1))) + 0.6
  // Walks from right to left, u going from 1 to -1 in 41 points, because the upper edge in the
  // fill below runs left to right and the two must join into one closed outline. The middle hangs
  // 1.2 lower than the sides.
  const lower = Array.from({ length: 41 }, (_, i) => {
    const u = 1 - i / 20
    return [u * below, y + deep + 0.9 * Math.cos(u * 17 + seed) + (1 - u * u) * 1.2] as const
  })
  sewn.relief.fill([[-half, y - 0.6], [0, y + 0.6], [half, y - 0.6], ...lower], material, {
    thick: 0.4,
    edge: 0.9,
    cling: 0.5,
    lift: 0.4,
    // Uses the same 17 and seed as the lower edge, so ridges in the cloth roughly meet the waves
    // of the hem, with noise to loosen them. The last factor flattens the ruffle near the seam:
    // for a depth of 25 it is 0.04 at y and reaches 1 after 24.
    relief: (x, v) =>
      0.9 *
      Math.cos((x / below) * 17 + seed + noise(x / 5, v / 6)) *
      Math.min(1, (v - y + 1) / deep),
  })
}

/**
 * Fastenings made of a cord loop to either side and a knot in the middle. Relief.at moves the
 * origin to the given place, which is why the loop and knot are written around 0,0.
 */
function frogs(sewn: Sewn, colour: Colour, places: readonly (readonly [number, number])[]) {
  const cord = { ...fabrics.satin(colour) }
  for (const [x, y] of places)
    for (const side of [1, -1])
      sewn.relief.at({ x, y }, () => {
        const loop = line(`0,0 ${1.6 * side},-0.7 ${3 * side},0 ${1.6 * side},0.7 0,0`)
        sewn.relief.fill(band(loop, 0.28), cord, { thick: 0.4, edge: 0.4, cling: 0.7 })
        sewn.relief.fill(oval(0, 0, 0.62), cord, { thick: 0.5, edge: 0.7, cling: 0.7 })
      })
}

/**
 * A standing collar of two leaves that meet at the front, 0.2 from the middle on either side.
 * Unless the neck is filled, the inside of the back is painted first in a darker shade, so that
 * the leaves lie in front of it.
 */
function mandarinCollar({ relief, neckWide: w, neckDeep: d, filled }: Sewn, material: Material) {
  if (!filled)
    relief.fill(
      shape(`${-w},-1.5! 0,-0.4 ${w},-1.5! ${w * 0.96},2! 0,3 ${-w * 0.96},2!`),
      { ...material, colour: times(material.colour, 0.75) },
      { thick: 0.3, edge: 0.7, cling: 0.5 },
    )
  for (const side of [1, -1]) {
    const leaf = shape(
      `0.2,${d + 0.6}! 0.7,${d - 3} ${w * 0.7},${d - 5.6} ${w},-1.7! ${w * 1.1},1.4 ${w * 0.9},${d - 2}`,
    )
    relief.fill(side > 0 ? leaf : mirrored(leaf), material, { thick: 0.5, edge: 1, cling: 0.6 })
  }
}

/**
 * Painted from back to front: the puffed outer hood, its darker inside, a rim and two cords. The
 * rim's points follow the edge of the inside closely, so reshaping one means reshaping the other.
 */
function hood({ relief }: Sewn, material: Material) {
  const inner = { ...material, colour: times(material.colour, 0.6) }
  relief.fill(both('0,-13 6,-12 10.4,-6 11,1 8,6.6! 0,9'), material, {
    puff: 2.4,
    thick: 0.5,
    edge: 1,
    relief: (x, y) => clouds(x / 5, y / 7) * 0.5,
  })
  relief.fill(both('0,-10.4 4.6,-9.4 7.6,-4 7.4,1.6 3,7.4 0,8.6'), inner, {
    relief: (x) => Math.abs(x) * 0.25,
  })
  relief.fill(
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
    relief.fill(
      band(line(`${3 * side},7.6 ${3.6 * side},13 ${2.8 * side},18`), 0.2),
      fabrics.cotton(ivory),
      { thick: 0.25, edge: 0.2, lift: 1, cling: 0.6 },
    )
}

/**
 * Layers the tape, the teeth, the slider and its pull down the middle, from the given height to
 * just above the hem. Callers pass the depth of the neckline as the start, so the slider sits at
 * the neck.
 */
function zip(
  { relief, cut }: Sewn,
  from: number,
  metal: Material = { colour: hex('#c8c9cc'), shine: 0.9, rough: 0.25, metal: true },
) {
  const path = line(`0,${from} 0,${cut.length - 0.6}`)
  relief.fill(band(path, 0.75), { colour: hex('#55575c') }, { cling: 0.8, lift: 0.05 })
  // The absolute sine gives one tooth for every half wave, about 0.63 apart.
  relief.fill(
    band(path, 0.34),
    { ...metal, grain: (_x, y) => 0.12 * Math.abs(Math.sin(y * 5)) },
    { cling: 0.7, thick: 0.15, edge: 0.2 },
  )
  relief.fill(box(-0.55, from - 0.2, 1.1, 1.5, 0.3), metal, { cling: 0.6, thick: 0.35, edge: 0.4 })
  relief.fill(box(-0.35, from + 1.1, 0.7, 2.6, 0.3), metal, { cling: 0.6, thick: 0.3, edge: 0.3 })
}

/**
 * Base cuts that the tables below spread and then override. Widths such as chest and hem are
 * halves, measured from the middle line.
 */
const tee: Cut = { length: 67, chest: 26, hem: 25.5, sleeve: { length: 17, cuff: 9.6, raise: 34 } }
/**
 * In waist the first number is the height and the second the half width there: 17 wide to a side
 * at 39 down. Seams and belts in the finishes name that height again as a plain number, so moving
 * the waist means moving them too.
 */
const dress: Cut = {
  length: 112,
  chest: 21,
  waist: [39, 17],
  hem: 42,
  bust: 1.8,
  folds: 4,
  flare: 9,
}
const knit: Cut = {
  length: 60,
  chest: 24,
  hem: 22,
  sleeve: { length: 54, cuff: 5.2, raise: 15, puff: 0.6 },
  bust: 1.2,
}
const shirt: Cut = {
  length: 68,
  chest: 25,
  hem: 25,
  neck: 'v',
  neckDeep: 9,
  neckWide: 7.4,
  sleeve: { length: 54, cuff: 6, raise: 13 },
}
/**
 * With a neck 26 deep and a length of 110, made marks this cut both open and whole. The short coat
 * overrides the length to 78, which drops whole but keeps open.
 */
const coat: Cut = {
  length: 110,
  chest: 26,
  waist: [44, 23],
  hem: 31,
  neck: 'v',
  neckDeep: 26,
  sleeve: { length: 57, cuff: 7, raise: 11 },
  folds: 2,
  flare: 3,
}
/**
 * The neck depth of 32 makes the blazers open. Jackets that close to the neck override it: a v
 * only 8 deep or a round neck both fail the test in made.
 */
const jacket: Cut = {
  length: 70,
  chest: 26,
  waist: [44, 23.5],
  hem: 26,
  neck: 'v',
  neckDeep: 32,
  sleeve: { length: 58, cuff: 6.6, raise: 11 },
}

/**
 * Shared by the plain T-shirts. Those with a pocket, print or emblem call it first and then add
 * their own part.
 */
const teeFinish = (sewn: Sewn, _cloth: Material, colour: Colour) => {
  neckband(sewn, fabrics.rib(colour))
  hemline(sewn)
}

/**
 * Finishes place their details by fixed numbers that match the cut beside them, so a new length,
 * neck or waist usually needs new numbers in the finish as well. The satisfies clause checks each
 * entry as a Piece yet keeps the exact keys in the type.
 */
export const upper = {
  puffDress: made(
    'linen',
    {
      ...dress,
      neck: 'square',
      neckDeep: 13,
      neckWide: 11,
      sleeve: { length: 21, cuff: 7, puff: 4, raise: 20 },
    },
    (s, c) => {
      skirtSeam(s, 39)
      neckband(s, c, 0.7)
      cuffs(s, c, 2)
      // Six buttons, at 16, 20 and so on to 36, which fit between the neckline at 13 and the waist
      // seam at 39.
      for (let y = 16; y < 38; y += 4)
        button(s.relief, 0, y, 0.6, { colour: ivory, shine: 0.4, rough: 0.2 })
    },
  ),
  littleBlackDress: made(
    'cotton',
    {
      length: 102,
      chest: 20.5,
      waist: [39, 16.5],
      hip: [60, 23],
      hem: 22,
      neck: 'boat',
      neckDeep: 5,
      neckWide: 12,
      shoulder: 16,
      bust: 2,
    },
    (s, c) => {
      neckband(s, c, 0.5)
      belt(s, 39, fabrics.satin(s.cloth.colour), { wide: 1.1, bow: false })
    },
  ),
  sundress: made(
    'chiffon',
    { ...dress, length: 96, neck: 'straps', neckDeep: 14, folds: 5, flare: 8 },
    (s, c, colour) => {
      // The straps are plain cotton in the chosen colour, while both frills use c, the printed
      // chiffon from the cloth callback, so the flowers carry on across them.
      straps(s, fabrics.cotton(colour), 0.5)
      frill(s, 14.5, 5, c, 2)
      skirtSeam(s, 38)
      frill(s, 72, 25, c)
    },
    (colour) =>
      printed(fabrics.chiffon(colour), 'flowers', mix(against(colour), [0.7, 0.2, 0.12], 0.4)),
  ),
  satinSlip: made(
    'satin',
    {
      ...dress,
      neck: 'straps',
      neckDeep: 15,
      chest: 19,
      waist: [38, 16.5],
      hip: [58, 22],
      hem: 29,
      folds: 2.4,
      flare: 6,
      length: 114,
    },
    (s) => {
      straps(s, s.cloth, 0.28)
      // Three draped folds at the neckline that sag more as they go down: the middle hangs 3 below
      // the ends in the first, then 4, then 5.
      for (const high of [0, 1, 2])
        s.relief.fold(line(`-9,${15 + high * 2} 0,${18 + high * 3} 9,${15 + high * 2}`), 2.4, 1, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  laceGown: made(
    'chiffon',
    { ...dress, length: 128, neck: 'bare', neckDeep: 15, hem: 44, folds: 6, flare: 9 },
    (s, _c, colour) => {
      const { relief, body } = s
      // Keeps the body's outline points above the waist and lays lace over that part. Reusing the
      // body's own relief lets the lace follow the same bust and folds, and the belt drawn next at
      // 39 sits where the lace stops.
      relief.fill(
        body.filter(([, y]) => y < 38.5),
        lace(mix(colour, [1, 1, 1], 0.22)),
        { relief: s.relieved, thick: 0.3, edge: 0.8 },
      )
      belt(s, 39, fabrics.satin(times(colour, 0.8)), { wide: 1.6, bow: true })
    },
  ),
  velvetGown: made(
    'velvet',
    {
      length: 130,
      chest: 20,
      waist: [38, 16.5],
      hip: [58, 22],
      hem: 34,
      neck: 'v',
      neckDeep: 17,
      neckWide: 10,
      shoulder: 16.5,
      bust: 2,
      folds: 4,
      flare: 7,
    },
    (s, c) => {
      neckband(s, c, 0.5)
      // Slanted folds, higher on the right than on the left, that pull across the waist at 38.
      for (const y of [36, 39, 42])
        s.relief.fold(line(`-15,${y + 3} 0,${y} 14,${y - 4}`), 2.6, 1.1, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  qipao: made(
    'satin',
    {
      length: 112,
      chest: 20.5,
      waist: [40, 17],
      hip: [60, 22.5],
      hem: 23,
      neckDeep: 6,
      neckWide: 6.6,
      shoulder: 18,
      sleeve: { length: 12, cuff: 9, raise: 26 },
      bust: 1.8,
    },
    (s, _c, colour) => {
      // Three quarters of the way from the cloth to its contrast, so the trim stands out without
      // being plain ivory or brown.
      const trim = fabrics.satin(mix(colour, against(colour), 0.75))
      mandarinCollar(s, s.cloth)
      // The slanting closure from the neck to the side, ending at 20.5, the chest's half width.
      // The frogs below are placed along this same line, so they have to move with it.
      strip(s, line('0,7 6,11 13,17 20.5,23'), 0.35, trim)
      // The sideways reach follows the cut's hem, but the heights 111 and 112.6 are written for a
      // length of 112.
      strip(s, line(`${-s.cut.hem + 0.5},111 0,112.6 ${s.cut.hem - 0.5},111`), 0.4, trim)
      cuffs(s, trim, 0.8)
      frogs(s, trim.colour, [
        [0, 6.6],
        [7, 12],
        [15, 18.6],
      ])
    },
    (colour) => printed(fabrics.satin(colour), 'brocade', mix(colour, [1, 0.85, 0.55], 0.5)),
  ),
  teaDress: made(
    'chiffon',
    {
      ...dress,
      neck: 'v',
      neckDeep: 17,
      neckWide: 8,
      sleeve: { length: 20, cuff: 9, puff: 1.5, raise: 20 },
      length: 108,
    },
    (s, c) => {
      neckband(s, c, 0.6)
      // The edge of the wrap, running from the point of the neckline at 17 to just above the belt
      // at 39.
      strip(s, line('1,17 7,26 14,37'), 0.5, c)
      belt(s, 39, c, { wide: 1.4, bow: true })
      frill(s, 84, 23, c, 1)
    },
    (colour) => printed(fabrics.chiffon(colour), 'dots', ivory),
  ),
  offShoulder: made(
    'cotton',
    { ...dress, neck: 'bare', neckDeep: 12, length: 122, hem: 44, folds: 4.6, flare: 10 },
    (s, c) => {
      frill(s, 12, 13, c, 1)
      skirtSeam(s, 39)
      s.relief.fold(line('-36,88 0,91 36,88'), 0.7, -0.5, { on: s.number, pulled: false })
    },
  ),
  ballGown: made(
    'satin',
    { ...dress, neck: 'bare', neckDeep: 14, length: 126, hem: 60, folds: 6, flare: 15 },
    (s, _c, colour) => {
      belt(s, 38, fabrics.satin(times(colour, 0.75)), { wide: 1.8 })
      // Bodice seams that draw in towards the waist: one starting at 11 passes 10.45 and ends at
      // 8.8 from the middle.
      for (const x of [-11, -5.5, 5.5, 11])
        s.relief.fold(line(`${x},15 ${x * 0.95},26 ${x * 0.8},38`), 0.5, -0.4, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  shirtDress: made(
    'cotton',
    {
      ...dress,
      hem: 32,
      folds: 3,
      flare: 5,
      neck: 'v',
      neckDeep: 9,
      neckWide: 7.4,
      sleeve: { length: 40, cuff: 7.5, raise: 15 },
    },
    (s, c) => {
      // The opening comes before the belt so that the belt crosses over the button front.
      opening(s, { buttons: 9, to: 100 })
      shirtCollar(s)
      belt(s, 41, c, { wide: 1.5, bow: true })
      cuffs(s, c, 4)
    },
  ),
  embroideredDress: made(
    'linen',
    {
      ...dress,
      neckDeep: 8,
      sleeve: { length: 30, cuff: 10, raise: 18, puff: 1 },
      hem: 36,
      flare: 7,
    },
    (s, c, colour) => {
      neckband(s, c, 0.7)
      skirtSeam(s, 39)
      // Position and size of the flowers. Four sit on the bodice and six, mostly larger, are
      // spread over the skirt below 70.
      for (const [x, y, size] of [
        [-9, 20, 3.4],
        [7, 17, 2.4],
        [11, 27, 3.2],
        [-5, 30, 2.4],
        [-18, 74, 4.4],
        [-8, 86, 5.4],
        [6, 94, 4.4],
        [18, 84, 5],
        [-24, 96, 4],
        [26, 100, 4],
      ] as const)
        bloom(s.relief, x, y, size, against(colour))
    },
  ),
  houseDress: made(
    'cotton',
    {
      ...dress,
      waist: [38, 22],
      chest: 23,
      hem: 31,
      neckDeep: 10,
      sleeve: { length: 15, cuff: 10, raise: 24 },
      folds: 3,
      flare: 4,
      length: 100,
    },
    (s, c) => {
      neckband(s, c, 0.8)
      hemline(s)
      pocket(s, 13, 58, 12, 13)
      strip(s, line(`${-21.5},32 0,33.4 21.5,32`), 0.5, fabrics.cotton(ivory))
    },
    (colour) => printed(fabrics.cotton(colour), 'gingham', mix(colour, [1, 1, 1], 0.6)),
  ),
  pinafore: made(
    'wool',
    {
      ...dress,
      neck: 'square',
      neckDeep: 17,
      neckWide: 10.5,
      shoulder: 14.5,
      hem: 33,
      length: 94,
      folds: 4,
      flare: 6,
    },
    (s, c) => {
      neckband(s, c, 0.9)
      belt(s, 39, c, { wide: 1.8 })
      for (const x of [-10, 10]) {
        button(s.relief, x, 15, 1.2, gold)
        pocket(s, x * 1.25, 50, 12, 13)
      }
    },
  ),
  tutu: made(
    'chiffon',
    {
      ...dress,
      length: 100,
      neckDeep: 9,
      shoulder: 17,
      hem: 52,
      waist: [42, 20],
      chest: 22,
      folds: 9,
      flare: 9,
    },
    (s, c, colour) => {
      // Layers go from the lowest to the highest so that each covers the gathered top of the one
      // before: the second hangs to about 81, over the first one's start at 66. They also grow
      // paler upwards, with about 4, 18 and 30 percent white, and y doubles as the seed to keep
      // their ruffles out of step.
      for (const [y, deep] of [
        [66, 31],
        [54, 27],
        [43, 24],
      ] as const)
        frill(s, y, deep, { ...c, colour: mix(colour, [1, 1, 1], (70 - y) / 90) }, y)
      // Drawn after the frills to cover the seam of the topmost one at 43.
      belt(s, 42, fabrics.satin(mix(colour, [1, 1, 1], 0.2)), { wide: 2.2, bow: true })
      neckband(s, fabrics.satin(colour), 0.7)
    },
  ),
  chiffonDress: made(
    'chiffon',
    {
      ...dress,
      neckDeep: 9,
      sleeve: { length: 26, cuff: 8, puff: 2, raise: 18 },
      hem: 38,
      length: 104,
      folds: 6,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      belt(s, 39, s.cloth, { wide: 1, bow: true })
      for (const x of [-6, -3, 3, 6])
        s.relief.fold(line(`${x},9 ${x},24 ${x * 0.9},37`), 0.7, 0.5, {
          on: s.number,
          pulled: false,
        })
    },
  ),
  suitDress: made(
    'tweed',
    {
      length: 96,
      chest: 21.5,
      waist: [40, 18],
      hip: [60, 23],
      hem: 24,
      neckDeep: 9,
      neckWide: 9,
      sleeve: { length: 34, cuff: 8, raise: 14 },
      bust: 1.6,
    },
    (s, _c, colour) => {
      const trim = fabrics.satin(against(colour))
      opening(s, { buttons: 5, to: 42, button: gold, size: 0.9 })
      neckband(s, trim, 0.6)
      cuffs(s, trim, 1)
      for (const x of [-11, 11])
        for (const y of [26, 56]) {
          pocket(s, x, y, 9, 0, { flap: 3 })
          button(s.relief, x, y + 1.4, 0.7, gold)
        }
    },
  ),
  slip: made(
    'rib',
    {
      length: 98,
      chest: 18.5,
      waist: [38, 16],
      hip: [58, 20],
      hem: 21,
      neck: 'straps',
      neckDeep: 14,
      bust: 1.6,
    },
    (s, c) => straps(s, c, 0.5),
  ),

  tee: made('cotton', tee, teeFinish),
  pocketTee: made(
    'cotton',
    { ...tee, length: 70, chest: 28, hem: 27.5, sleeve: { length: 20, cuff: 11, raise: 32 } },
    (s, c, colour) => {
      teeFinish(s, c, colour)
      pocket(s, 11.5, 19, 10, 11.5)
    },
  ),
  ringer: made('cotton', tee, (s, _c, colour) => {
    const edge = fabrics.rib(against(colour))
    neckband(s, edge, 1.3)
    cuffs(s, edge, 2.4)
  }),
  stripedTee: made('cotton', { ...tee, chest: 25 }, teeFinish, (colour) =>
    printed(fabrics.cotton(colour), 'stripes', mix(colour, against(colour), 0.82)),
  ),
  graphicTee: made('cotton', { ...tee, length: 71, chest: 28, hem: 27 }, (s, c, colour) => {
    teeFinish(s, c, colour)
    poster(s, colour)
  }),
  logoTee: made('cotton', tee, (s, c, colour) => {
    teeFinish(s, c, colour)
    // Has its own limit of 0.6 instead of the 0.5 in against, so cloth of middling brightness gets
    // the ivory flower here.
    bloom(s.relief, 11, 18, 2.6, brightness(colour) > 0.6 ? hex('#d9622b') : ivory)
  }),
  polo: made(
    'rib',
    { ...tee, neck: 'v', neckDeep: 8, neckWide: 7.4 },
    (s, c) => {
      // The placket drops the weave's grain to look smooth beside the body. It goes on before the
      // buttons, which sit on it at 11, 15 and 19, and before the collar, which covers its upper
      // end.
      strip(s, line('0,7.6 0,21'), 1.7, { ...c, grain: undefined }, 0.25)
      for (const y of [11, 15, 19])
        button(s.relief, 0, y, 0.55, { colour: ivory, shine: 0.3, rough: 0.3 })
      shirtCollar(s, fabrics.rib(c.colour), 5)
      cuffs(s, fabrics.rib(c.colour), 2.2)
      hemline(s)
    },
    (colour) => ({
      ...fabrics.cotton(colour),
      // A small check of raised and sunken dots that repeats about every 0.79 both ways.
      grain: (x, y) => 0.03 * Math.sin(x * 8) * Math.sin(y * 8),
    }),
  ),
  vNeckKnit: made(
    'knit',
    { ...knit, neck: 'v', neckDeep: 17, sleeve: { length: 40, cuff: 7, raise: 15 } },
    (s, _c, colour) => {
      neckband(s, fabrics.rib(colour), 1.2)
      cuffs(s, fabrics.rib(colour), 3.4)
      knitHem(s, colour)
    },
  ),
  sweater: made('knit', knit, (s, _c, colour) => {
    neckband(s, fabrics.rib(colour), 1.5)
    cuffs(s, fabrics.rib(colour), 5)
    knitHem(s, colour)
  }),
  turtleneck: made(
    'rib',
    { ...knit, chest: 21.5, hem: 20, neckWide: 6.4, neckDeep: 5 },
    (s, _c, colour) => {
      s.relief.fill(both('0,-5.2 6,-5.6! 6.9,0 6.6,5! 0,6.6'), fabrics.rib(colour), {
        thick: 0.8,
        edge: 1.6,
        // Rounds the collar like a tube, 3 high in the middle and about 1.1 at x 6.9. The maximum
        // with 0 keeps the root real beyond 7.4.
        relief: (x) => Math.sqrt(Math.max(0, 1 - (x / 7.4) ** 2)) * 3,
      })
      cuffs(s, fabrics.rib(colour), 4)
    },
  ),
  cardigan: made('knit', { ...knit, neck: 'v', neckDeep: 22, length: 62 }, (s, _c, colour) => {
    const rib = fabrics.rib(colour)
    // No buttons are asked for here because the ribbed band laid down the front afterwards would
    // cover them. The loop below sets five on top of the band, from 24 to 57.6.
    opening(s, { buttons: 0 })
    neckband(s, rib, 1.6)
    strip(s, line('0,21.6 0,62'), 1.9, rib, 0.3)
    for (let y = 24; y < 60; y += 8.4)
      button(s.relief, 0, y, 0.95, { colour: hex('#e9ddc6'), shine: 0.5, rough: 0.15 })
    cuffs(s, rib, 5)
    knitHem(s, colour)
  }),
  trimmedKnit: made(
    'tweed',
    { ...knit, length: 54, sleeve: { length: 20, cuff: 8.4, raise: 24 } },
    (s, _c, colour) => {
      const trim = fabrics.knit(against(colour))
      opening(s, { buttons: 6, button: gold, size: 0.95, to: 50 })
      neckband(s, trim, 0.9)
      cuffs(s, trim, 1.8)
      strip(s, line('-22,52.8 0,54 22,52.8'), 0.9, trim)
      for (const x of [-11, 11]) {
        pocket(s, x, 32, 9.5, 9)
        strip(
          s,
          [
            [x - 4.8, 32],
            [x + 4.8, 32],
          ],
          0.7,
          trim,
        )
      }
    },
  ),
  batwing: made(
    'chiffon',
    {
      length: 64,
      chest: 30,
      waist: [46, 24],
      hem: 20,
      neck: 'boat',
      neckDeep: 6,
      neckWide: 11,
      shoulder: 26,
      sleeve: { length: 26, cuff: 7, raise: 34, puff: 2 },
      folds: 3,
      flare: 3,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      cuffs(s, c, 2.4)
    },
  ),
  puffTop: made(
    'linen',
    {
      length: 56,
      chest: 22,
      waist: [38, 20],
      hem: 25,
      neck: 'square',
      neckDeep: 11,
      neckWide: 10,
      sleeve: { length: 25, cuff: 6.6, raise: 21, puff: 4.6 },
      folds: 4,
      flare: 3,
      bust: 1.4,
    },
    (s, c) => {
      neckband(s, c, 0.7)
      cuffs(s, c, 2)
      skirtSeam(s, 38)
    },
  ),
  satinShirt: made('satin', { ...shirt, bust: 1.6, folds: 2, flare: 1.6 }, (s, c) => {
    opening(s, { size: 0.5, button: { colour: ivory, shine: 0.6, rough: 0.1 } })
    shirtCollar(s)
    cuffs(s, c, 5.5)
  }),
  shirt: made('cotton', { ...shirt, length: 74 }, (s, c) => {
    opening(s, { buttons: 7, button: { colour: ivory, shine: 0.3, rough: 0.2 }, size: 0.55 })
    shirtCollar(s)
    cuffs(s, c, 6)
    pocket(s, 11, 21, 10.5, 12)
  }),
  silkTop: made(
    'satin',
    {
      ...tee,
      length: 60,
      chest: 23,
      hem: 23,
      folds: 3,
      flare: 2,
      bust: 1.6,
      sleeve: { length: 22, cuff: 9.5, raise: 24 },
    },
    (s, c) => {
      neckband(s, c, 0.6)
      hemline(s)
    },
  ),
  ribTop: made(
    'rib',
    {
      ...tee,
      length: 52,
      chest: 20,
      waist: [38, 18],
      hem: 19,
      neck: 'square',
      neckDeep: 10,
      neckWide: 9.4,
      sleeve: { length: 15, cuff: 7.6, raise: 26 },
      bust: 1.6,
    },
    (s, c) => {
      neckband(s, { ...c, grain: undefined }, 0.7)
      cuffs(s, { ...c, grain: undefined }, 1.4)
    },
  ),
  vest: made(
    'cotton',
    { length: 74, chest: 26, hem: 26.5, neckDeep: 14, neckWide: 9.5, shoulder: 15 },
    (s, _c, colour) => {
      const edge = fabrics.rib(against(colour))
      neckband(s, edge, 1)
      // Armhole edging. Its start at 15 is the shoulder of the cut above, and its end at 25.6 lies
      // just inside the chest of 26.
      for (const side of [1, -1])
        strip(s, line(`${15 * side},4.4 ${13.4 * side},14 ${25.6 * side},22.4`), 0.9, edge)
      digits(s, against(colour))
    },
    (colour) => ({
      ...fabrics.cotton(colour),
      // Lowers the cloth where both sines have the same sign and leaves the rest level, which
      // gives a staggered mesh of small dents.
      grain: (x, y) => -0.05 * Math.max(0, Math.sin(x * 5) * Math.sin(y * 5)),
    }),
  ),

  trench: made('cotton', coat, (s, c) => {
    const horn = { colour: hex('#54371f'), shine: 0.4, rough: 0.25 }
    opening(s, { buttons: 0 })
    lapels(s, 27)
    belt(s, 45, c, { wide: 2.1, buckle: horn })
    // A double row placed by hand, with a gap between 39 and 53 that leaves room for the belt at
    // 45.
    for (const x of [-7.5, 7.5]) for (const y of [31, 39, 53]) button(s.relief, x, y, 1.1, horn)
    // The turn takes its sign from x, so the two pockets lean in mirror image: 14.4 on the left
    // and -14.4 on the right.
    for (const x of [-16, 16]) pocket(s, x, 60, 3.4, 0, { flap: 15, turn: -x * 0.9 })
    for (const side of [1, -1])
      s.relief.fill(
        shape(`${side * 21.5},5.6! ${side * 10},2.4! ${side * 10.4},5.2! ${side * 20.6},8.2!`),
        c,
        { thick: 0.4, edge: 0.7, cling: 0.8 },
      )
    cuffs(s, c, 3)
  }),
  woolCoat: made('wool', { ...coat, chest: 27, hem: 30 }, (s, c) => {
    opening(s, { buttons: 0 })
    lapels(s, 30, { wide: 12 })
    belt(s, 46, c, { wide: 2.6, bow: true })
    for (const x of [-15, 15]) pocket(s, x, 60, 15, 16)
  }),
  shortCoat: made('wool', { ...coat, length: 78, hem: 29, neckDeep: 24 }, (s) => {
    opening(s, { buttons: 0 })
    lapels(s, 25, { wide: 10 })
    for (const y of [30, 41, 52]) for (const x of [-6, 6]) button(s.relief, x, y, 1.4, wood(0.3))
    for (const x of [-15, 15]) pocket(s, x, 56, 14, 0, { flap: 5 })
  }),
  furCoat: made(
    'wool',
    {
      ...coat,
      chest: 29,
      hem: 34,
      neckDeep: 16,
      sleeve: { length: 56, cuff: 10, raise: 13, puff: 2 },
    },
    (s, c) => {
      opening(s, { buttons: 0 })
      lapels(s, 26, { wide: 13, notch: false })
      cuffs(s, c, 7)
    },
    fur,
  ),
  tweedJacket: made(
    'tweed',
    {
      ...jacket,
      length: 52,
      neckDeep: 9,
      neckWide: 9,
      neck: 'round',
      hem: 25,
      sleeve: { length: 52, cuff: 6.6, raise: 14 },
    },
    (s, _c, colour) => {
      const trim: Material = { ...fabrics.knit(mix(colour, against(colour), 0.85)) }
      // The fixed front and hem strips below end at 52, the length of this cut, and the hem strip
      // at 25, its half width.
      opening(s, { buttons: 5, button: gold, size: 1.05, to: 47 })
      neckband(s, trim, 0.8)
      strip(s, line('1.6,10 1.6,52'), 0.6, trim)
      strip(s, line('-25,51 0,52 25,51'), 0.6, trim)
      cuffs(s, trim, 1.3)
      for (const x of [-12.5, 12.5])
        for (const y of [21, 36]) {
          pocket(s, x, y, 10, 9)
          strip(
            s,
            [
              [x - 5, y],
              [x + 5, y],
            ],
            0.55,
            trim,
          )
          button(s.relief, x, y + 2.4, 0.7, gold)
        }
    },
  ),
  blazer: made('cotton', jacket, (s) => {
    opening(s, { buttons: 2, from: 33, to: 46, size: 1.1, at: 0.2 })
    lapels(s, 34, { wide: 8.4 })
    for (const x of [-14.5, 14.5]) pocket(s, x, 48, 13, 0, { flap: 4.6 })
    pocket(s, 13, 24, 9, 0, { flap: 1.7, turn: -5 })
  }),
  checkedBlazer: made(
    'wool',
    jacket,
    (s) => {
      opening(s, { buttons: 0 })
      lapels(s, 33, { wide: 9 })
      for (const x of [-6, 6]) for (const y of [38, 48]) button(s.relief, x, y, 1.1, gold)
      for (const x of [-15, 15]) pocket(s, x, 51, 13, 0, { flap: 4.6 })
    },
    (colour) => printed(fabrics.wool(colour), 'check', against(colour)),
  ),
  sunJacket: made(
    'chiffon',
    {
      ...jacket,
      neckDeep: 7,
      neck: 'round',
      length: 64,
      hem: 27,
      sleeve: { length: 58, cuff: 6, raise: 16, puff: 1 },
      folds: 3,
      flare: 1.5,
    },
    (s, c) => {
      // The hood has to come before the zip: it reaches down to 9 in the middle, and the zip
      // starts at 7 and runs over it.
      hood(s, c)
      zip(s, 7)
      for (const x of [-15, 15])
        s.relief.fold(line(`${x},40 ${x * 0.9},52`), 0.5, -0.5, { on: s.number, pulled: false })
      cuffs(s, c, 2)
    },
    (colour) => ({ ...fabrics.chiffon(colour), shine: 0.3, rough: 0.4 }),
  ),
  workJacket: made(
    'cotton',
    { ...jacket, chest: 28, hem: 28, neck: 'v', neckDeep: 8, neckWide: 8 },
    (s, c) => {
      // The collar follows the zip so that it folds over the zip's upper end.
      zip(s, 8)
      shirtCollar(s, c, 8)
      for (const x of [-14, 14]) {
        pocket(s, x, 20, 13, 14, { flap: 4.6 })
        pocket(s, x, 46, 15, 17, { flap: 5 })
        button(s.relief, x, 23, 0.8, steelButton)
        button(s.relief, x, 49.4, 0.8, steelButton)
      }
      cuffs(s, c, 4)
    },
  ),
  manJacket: made(
    'cotton',
    { ...jacket, chest: 27, hem: 25, neck: 'v', neckDeep: 8, neckWide: 8, length: 68 },
    (s, c) => {
      zip(s, 8)
      shirtCollar(s, c, 6.4)
      for (const x of [-15, 15]) pocket(s, x, 42, 2.6, 0, { flap: 15, turn: -x })
      strip(s, line('-25,66 0,67 25,66'), 2, fabrics.rib(c.colour))
      cuffs(s, fabrics.rib(c.colour), 4)
    },
  ),
  labCoat: made('cotton', { ...coat, length: 100, neckDeep: 24, hem: 29, flare: 1.5 }, (s, c) => {
    opening(s, {
      buttons: 4,
      from: 27,
      to: 68,
      size: 0.9,
      button: { colour: ivory, shine: 0.3, rough: 0.3 },
    })
    lapels(s, 25, { wide: 7.6 })
    pocket(s, 13, 24, 11, 13)
    for (const x of [-14, 14]) pocket(s, x, 55, 16, 18)
    cuffs(s, c, 2)
  }),
  haori: made(
    'satin',
    {
      length: 82,
      chest: 31,
      hem: 32,
      neck: 'v',
      neckDeep: 46,
      neckWide: 8,
      shoulder: 30,
      sleeve: { length: 32, cuff: 20, raise: 52 },
    },
    (s, c, colour) => {
      robe(s, c, against(colour), 46)
    },
    (colour) => printed(fabrics.linen(colour), 'flowers', mix(ivory, [0.75, 0.3, 0.2], 0.35)),
  ),
  hanfu: made(
    'satin',
    {
      length: 104,
      chest: 24,
      waist: [36, 21],
      hem: 38,
      neck: 'v',
      neckDeep: 24,
      neckWide: 7.4,
      sleeve: { length: 44, cuff: 15, raise: 34 },
      folds: 7,
      flare: 6,
    },
    (s, c, colour) => {
      const edge = fabrics.satin(against(colour))
      // The crossed edges run 9 below the given 25, to 34, where the belt drawn next at 33 holds
      // them.
      robe(s, c, edge.colour, 25)
      belt(s, 33, edge, { wide: 2.6, bow: true })
      cuffs(s, edge, 3)
    },
    (colour) => printed(fabrics.satin(colour), 'brocade', mix(colour, [1, 0.9, 0.7], 0.5)),
  ),
  swimsuit: swimsuit(),
} satisfies Record<string, Piece>

/**
 * Stands after upper, yet the jackets there may use it since they read it inside finish, which
 * runs when a piece is drawn. Passing it straight to made while upper is being built would throw,
 * as a const can't be read before its line has run.
 */
const steelButton: Material = { colour: hex('#a9abae'), shine: 0.9, rough: 0.25, metal: true }

/**
 * A function declaration, so upper can pass it to made although it stands further down.
 */
function fur(colour: Colour): Material {
  // Noise bent by more noise. Scaling x by 2.6 and y by 0.42 draws the pattern out to strands
  // about six times as long as they are wide, and the bending makes them wander.
  const strand = (x: number, y: number) =>
    noise(x * 2.6 + noise(x / 3, y / 3) * 2.4, y * 0.42 + clouds(x / 4, y / 6))
  return {
    colour,
    fuzz: 1.4,
    // Grain and tone read the same strands, so the height of the hair and its shade change
    // together.
    grain: (x, y) => strand(x, y) * 0.26 + strand(x * 2, y * 2) * 0.1,
    tone: (x, y) => 0.95 + 0.45 * strand(x, y) + 0.25 * clouds(x / 5, y / 9),
  }
}

/**
 * A ribbed band whose centre line lies half its width above the hem. With a length of 60 and a
 * width of 4.4 it is centred on 57.8 at the sides, so its lower edge meets the hem there and dips
 * 0.8 past it in the middle.
 */
function knitHem(s: Sewn, colour: Colour, wide = 4.4) {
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

/**
 * Crossed front edges for wrapped robes, where deep is the height at which the two pass the
 * middle. Callers give about the neck depth of the cut, such as 46 for the haori.
 */
function robe(s: Sewn, cloth: Material, edge: Colour, deep: number) {
  opening(s, { buttons: 0 })
  const trim = fabrics.satin(edge)
  const w = s.neckWide
  strip(s, line(`${-w},0 ${-w * 0.5},${deep * 0.44} 1.2,${deep} 3,${deep + 9}`), 1.7, trim, 0.35)
  // This edge goes on second, so it lies over the other, and it alone runs on down to the hem.
  strip(
    s,
    line(`${w},0 ${w * 0.5},${deep * 0.44} -1.2,${deep} -3,${deep + 9} -4,${s.cut.length - 1}`),
    1.7,
    trim,
    0.4,
  )
  // The band behind the neck joins the upper ends of both edges. Its darker shade sets it back
  // from them.
  s.relief.fill(
    band(line(`${-w},0 0,1.6 ${w},0`), 1.3),
    { ...trim, colour: times(edge, 0.7) },
    { thick: 0.3, edge: 0.7 },
  )
  void cloth
}

/** A flower in thread. */
export function bloom(relief: Relief, x: number, y: number, size: number, colour: Colour) {
  const silk = (c: Colour): Material => ({
    colour: c,
    shine: 0.25,
    rough: 0.45,
    grain: (u, v) => 0.05 * Math.sin((u + v) * 14),
  })
  // The turn depends on x, so flowers on one garment stand at different angles yet come out the
  // same at each drawing.
  relief.at({ x, y, turn: x * 37 }, () => {
    // Two leaves go under the petals. They reach 1.7 times the size from the centre, while petals
    // reach 1, so their tips show.
    for (const turn of [200, 320])
      relief.at({ x: 0, y: 0, turn }, () =>
        relief.fill(
          shape(`0,0! ${size * 0.35},${size * 0.9} 0,${size * 1.7}! ${-size * 0.3},${size * 0.8}`),
          silk(hex('#5f7350')),
          { thick: 0.12, edge: 0.4, cling: 0.9 },
        ),
      )
    // Five petals 72 degrees apart make the full circle. Petals 0, 2 and 4 are slightly darker,
    // which separates neighbours except 4 and 0, where two darker ones meet.
    for (let i = 0; i < 5; i++)
      relief.at({ x: 0, y: 0, turn: i * 72 }, () =>
        relief.fill(
          oval(0, size * 0.5, size * 0.34, size * 0.5),
          silk(i % 2 ? colour : times(colour, 0.88)),
          { thick: 0.2, edge: 0.5, cling: 0.9 },
        ),
      )
    relief.fill(oval(0, 0, size * 0.2), silk(hex('#c9923a')), {
      thick: 0.25,
      edge: 0.3,
      cling: 0.9,
    })
  })
}

/** A print on the chest: a sun over waves. */
function poster(s: Sewn, colour: Colour) {
  const ink = (c: Colour): Material => ({ colour: c, shine: 0.04, rough: 0.8 })
  const { relief } = s
  // Slightly less than opaque, so a little of the shirt shows through the ink.
  const form = { cling: 1, opacity: 0.94 }
  relief.fill(oval(0, 26, 8.4), ink(hex('#d9622b')), form)
  // The wave lines start at 28 and lie 2.4 apart. The sun reaches down to 34.4, so they cross its
  // lower half and have to be painted after it.
  for (let i = 0; i < 4; i++) {
    const y = 28 + i * 2.4
    relief.fill(
      band(
        line(`-11,${y} -7,${y - 1.5} -3,${y} 1,${y - 1.5} 5,${y} 9,${y - 1.5} 11.4,${y - 0.4}`),
        0.75,
      ),
      ink(i % 2 ? hex('#2f6f7e') : against(colour)),
      form,
    )
  }
  relief.fill(box(-8, 39.4, 16, 0.9), ink(against(colour)), form)
  relief.fill(box(-5, 41.4, 10, 0.6), ink(against(colour)), form)
}

/** The number of a player. */
function digits(s: Sewn, colour: Colour) {
  const ink: Material = { colour, shine: 0.06, rough: 0.7 }
  for (const path of [
    '-9,27! -5.6,23.4! -5.6,42!',
    '2,27! 2.4,23.6 8.6,23.4 9.4,28 2,41.4! 10,41.4!',
  ])
    s.relief.fill(band(line(path), 1.35), ink, { cling: 1 })
  stitches(s.relief, line('-9,46 9,46'), colour)
}

/**
 * Builds its Piece by hand, without a Cut. At 70 long it would miss the limit of 80 in made, so
 * whole is set here directly. Its draw takes no notice of how it is worn.
 */
function swimsuit(): Piece {
  return {
    fabric: 'satin',
    length: 70,
    wide: 40,
    hangs: 'shoulders',
    half: 17,
    sleeve: 0,
    whole: true,
    draw(relief, colour) {
      const cloth: Material = {
        colour,
        shine: 0.16,
        rough: 0.5,
        grain: (x) => 0.02 * Math.sin(x * 9),
      }
      // Shape shared by back and front: a barrel that is deep at the middle line, two bumps of 1.6
      // at 7.5 to either side and 22 down, and a little noise. The maximum with 0 guards the root
      // for x beyond 20.
      const form = (deep: number) => ({
        thick: 0.6,
        edge: 1.6,
        relief: (x: number, y: number) =>
          Math.sqrt(Math.max(0, 1 - (x / 20) ** 2)) * deep +
          1.6 * Math.exp(-((Math.abs(x) - 7.5) ** 2 / 30 + (y - 22) ** 2 / 40)) +
          noise(x / 7, y / 12) * 0.5,
      })
      // The inside of the back, darker and flatter. It rises to 6 in the middle while the front
      // begins at 19, so it shows in the neckline.
      relief.fill(
        both('0,6 5,5 7.6,0! 10.4,0! 12,12 17.5,21! 14,38 18.6,54! 9,63 5,70! 0,70'),
        { ...cloth, colour: times(colour, 0.45) },
        form(3),
      )
      relief.fill(
        both('0,19 4,15 7.4,0! 10.2,0! 11.4,13 17.5,21! 14,38 18.6,52! 8,61 4.4,70! 0,70.4'),
        cloth,
        form(6),
      )
      for (const side of [1, -1]) {
        // Curves below are written for the right side and mirrored for the left.
        const turn = (curve: Curve) => (side > 0 ? curve : mirrored(curve))
        for (const y of [36, 39, 42, 45])
          relief.fold(turn(line(`14.5,${y} 7,${y + 3.4} 0,${y + 3}`)), 1.6, 0.8)
        // Piping along the neckline. Its points repeat the first three of the front's outline and
        // must change with them.
        relief.fill(turn(band(line('0,19 4,15 7.4,0'), 0.4)), cloth, {
          thick: 0.3,
          edge: 0.5,
          cling: 0.7,
        })
      }
      relief.fill(
        band(line('-14.2,38 0,40 14.2,38'), 1.1),
        { ...cloth, colour: times(colour, 0.7) },
        { thick: 0.4, edge: 0.8, cling: 0.8 },
      )
    },
  }
}

void moved

/**
 * Measures of a pair of trousers. Waist and hip are half the width of the whole garment, whereas
 * knee and hem are half the width of a single leg, which is why the code doubles them.
 */
interface Legs {
  length: number
  waist: number
  hip: number
  knee: number
  hem: number
  /** How far apart the hems stand. */
  stride?: number
  /**
   * Depth at which the legs part, 27 when left out.
   */
  rise?: number
}

/**
 * What trousers hands to a finish: the surface, the cloth, the measures and the rise with its
 * default filled in. The legs are passed on as they came, so a missing stride is still missing
 * there.
 */
interface Trousers {
  relief: Relief
  cloth: Material
  legs: Legs
  rise: number
  /** The middle of a leg's hem, and the outer edge at a height. */
  outer: (y: number) => number
}

/** Trousers from the middle of the waist. */
function trousers(
  relief: Relief,
  legs: Legs,
  cloth: Material,
  { seed = 0, flat = false }: Wearing,
): Trousers {
  // The default stride of 4 is repeated in pair, jeansDetails and fringe, which read the same
  // legs. All four have to agree, or stitching and threads would miss the hems.
  const { length, waist, hip, knee, hem, stride = 4, rise = 27 } = legs
  // Short trousers pull the hip and knee up. At a length of 100 and a rise of 27 they lie at 20
  // and about 60.6; at 42 and 26 they lie at about 17.6 and 33.4.
  const hipAt = Math.min(20, length * 0.42)
  const kneeAt = Math.min(length * 0.9, rise + (length - rise) * 0.46)
  // Inner edge of a leg, going from 0.3 off the middle at the rise to stride + 0.3 at the hem.
  // With a stride of 3.4 the hem starts at 3.7.
  const inner = (y: number) => 0.3 + ((y - rise) / (length - rise)) * stride
  const outer = (y: number) =>
    y < hipAt ? waist + ((hip - waist) * y) / hipAt : inner(Math.max(y, rise)) + knee * 2
  const deep = flat ? 1.4 : 6
  const roll = dice(seed + 11)
  // The inside of the back waist, painted first so that the legs cover its lower part. Dye, tone
  // and grain are cleared to leave a plain dark shade, without the fading of denim, for example.
  relief.fill(both(`0,-0.4 ${waist * 0.7},-0.9 ${waist},-1.4! ${waist - 0.5},4! 0,5`), {
    ...cloth,
    colour: times(cloth.colour, 0.4),
    dye: undefined,
    tone: undefined,
    grain: undefined,
  })
  for (const side of [-1, 1]) {
    // Decides whether the leg has a knee, both in its outline and in its creases. The usual shorts
    // have 42 - 26 = 16 and do without; cargo shorts at 52 reach 26 and get one.
    const longLeg = length - rise > 25
    const half = shape(
      `0,0.8 ${waist * 0.6},0.2 ${waist},-0.6! ${hip},${hipAt} ${longLeg ? `${inner(kneeAt) + knee * 2},${kneeAt}` : ''}
       ${inner(length) + hem * 2},${length - 0.6}! ${inner(length) + hem},${length + 0.7} ${inner(length)},${length}!
       ${longLeg ? `${inner(kneeAt)},${kneeAt}` : ''} 0.2,${rise}! 0,${rise * 0.5}`,
    )
    // Tells where a point lies across the leg, from -1 at the inner edge to 1 at the outer one.
    // Multiplying x by side lets both legs share the sums. For straight at y 100 the leg runs from
    // 3.7 to 22.9, so x 13.3 gives 0.
    const across = (x: number, y: number) => {
      const from = y < rise ? -1 : inner(y)
      const to =
        y < hipAt
          ? waist + ((hip - waist) * y) / hipAt
          : y < kneeAt
            ? hip + ((inner(kneeAt) + knee * 2 - hip) * (y - hipAt)) / (kneeAt - hipAt)
            : inner(y) + 2 * (knee + ((hem - knee) * (y - kneeAt)) / (length - kneeAt || 1))
      // Points outside the leg are held at -1 or 1. The root in the relief below needs this, since
      // a larger value would make it negative.
      return Math.max(-1, Math.min(1, (2 * (x * side - from)) / (to - from) - 1))
    }
    const number = relief.fill(side > 0 ? half : mirrored(half), cloth, {
      thick: 0.5,
      edge: 1.2,
      // Rounds the leg like a tube. The 0.96 leaves a fifth of the depth at the edges, 1.2 of 6
      // when worn. The second noise takes side into account, so the legs don't wrinkle alike.
      relief(x, y) {
        const u = across(x, y)
        return (
          Math.sqrt(1 - u * u * 0.96) * deep +
          noise(x / 5 + seed, y / 17) * 0.7 +
          noise(x / 3 + side, y / 9 + seed) * 0.35
        )
      },
    })
    // Lays a crease written for the right leg, mirrored by side, with a random shift up or down
    // and a random strength. It is tied to the fill number of its own leg.
    const crease = (text: string, wide = 3, high = 1.1) =>
      relief.fold(
        moved(line(text), (x, y) => [x * side, y + roll(-1.6, 1.6)]),
        wide,
        high * roll(0.5, 1.1),
        { on: number },
      )
    crease(`0.4,${rise - 2} ${hip * 0.4},${rise - 5} ${hip * 0.9},${rise - 13}`, 3.4, 1.3)
    crease(`0.4,${rise} ${hip * 0.45},${rise + 0.6} ${hip},${rise + 3}`, 3, 1.2)
    if (longLeg) {
      crease(
        `${inner(kneeAt) + 0.4},${kneeAt - 3} ${inner(kneeAt) + knee},${kneeAt - 1} ${inner(kneeAt) + knee * 1.8},${kneeAt - 7}`,
      )
      crease(
        `${inner(kneeAt) + knee * 1.9},${kneeAt} ${inner(kneeAt) + knee},${kneeAt + 3} ${inner(kneeAt) + 0.4},${kneeAt + 3}`,
      )
      crease(
        `${inner(length) + hem * 1.9},${length - 8} ${inner(length) + hem},${length - 5} ${inner(length) + 0.4},${length - 8}`,
        2.4,
        0.9,
      )
    }
  }
  return { relief, cloth, legs, rise, outer }
}

/**
 * The band's upper edge lies at -1 at the sides and 0.8 in the middle for whatever width is given,
 * close to the top of the legs. Options in form are spread last and so win over the defaults.
 */
const waistband = ({ relief, legs, cloth }: Trousers, material = cloth, wide = 3.8, form = {}) =>
  relief.fill(
    band(
      line(
        `${-legs.waist - 0.3},${wide / 2 - 1} 0,${wide / 2 + 0.8} ${legs.waist + 0.3},${wide / 2 - 1}`,
      ),
      wide / 2,
    ),
    material,
    { thick: 0.45, edge: 0.9, cling: 0.5, lift: 0.3, ...form },
  )

/**
 * Adds the band, pockets, rivets, loops, seams and button of a pair of jeans. The waistband goes
 * on first because the stitching, loops and button lie on it.
 */
function jeansDetails(made: Trousers, thread = hex('#c98b3c')) {
  const { relief, cloth, legs, rise, outer } = made
  const { waist, hip, length, hem, stride = 4 } = legs
  waistband(made)
  const copper: Material = { colour: hex('#b9773d'), shine: 1, rough: 0.2, metal: true }
  // Hides the tailor's sew inside this function: here it runs a row of thread along a path.
  const sew = (text: string) => stitches(relief, line(text), thread, 0.5, 0.075)
  sew(`${-waist},0 0,1.7 ${waist},0`)
  sew(`${-waist},3 0,4.5 ${waist},3`)
  for (const side of [1, -1]) {
    relief.fill(
      shape(
        `${waist * 0.42 * side},4! ${waist * 0.55 * side},8 ${waist * side},11! ${waist * side},3!`,
      ),
      { ...cloth, colour: times(cloth.colour, 0.85) },
      { cling: 0.9 },
    )
    relief.fold(
      line(`${waist * 0.42 * side},4 ${waist * 0.55 * side},8 ${waist * side},11`),
      0.5,
      0.3,
      { pulled: false },
    )
    sew(`${waist * 0.4 * side},4.4 ${waist * 0.53 * side},8.6 ${waist * side},11.7`)
    // Rivets near the two ends of the pocket's mouth, the inner one at 4.6 and the outer one at
    // 10.6.
    for (const x of [0.45, 0.94])
      relief.fill(oval(waist * x * side, x > 0.5 ? 10.6 : 4.6, 0.4), copper, {
        thick: 0.2,
        edge: 0.3,
        cling: 0.7,
      })
    // Belt loops at 0.3 and 0.86 of the waist, 5.4 long so that they span the band.
    for (const x of [0.3, 0.86])
      relief.fill(box(waist * x * side - 0.6, -1 + (x > 0.5 ? -0.2 : 0.4), 1.2, 5.4, 0.3), cloth, {
        thick: 0.4,
        edge: 0.5,
        cling: 0.5,
        lift: 0.2,
      })
    // The same value as the inner edge of the leg at its hem, so the row below runs from there
    // across twice the hem.
    const left = stride + 0.3
    sew(
      `${left * side},${length - 1.6} ${(left + hem) * side},${length - 0.9} ${(left + hem * 2) * side},${length - 2.2}`,
    )
    // Side seam, held about one percent inside the edge so that it falls on the cloth.
    relief.fold(line(`${outer(12) * side * 0.985},12 ${hip * side * 0.99},20`), 0.4, -0.2, {
      pulled: false,
    })
  }
  relief.fold(line(`0.4,4 0.4,${rise * 0.6} 0,${rise}`), 0.5, -0.35, { pulled: false })
  sew(`3.4,5 3.2,${rise * 0.5} 0.6,${rise * 0.74}`)
  button(relief, 0.4, 2.5, 0.95, copper)
}

/**
 * Takes the wear first and returns the function that makes the cloth, which is the form pair
 * expects. Fading is strongest at 11 to either side and 38 down, and drops to 37 percent of that 5
 * further out. With a wear of 0.8, and clouds at 0, the centre goes 64 percent of the way to pale.
 */
const denim =
  (worn = 0.4) =>
  (colour: Colour): Material => ({
    ...fabrics.denim(colour),
    // Washed pale on the thighs.
    dye: (x, y, c) =>
      mix(
        c,
        [0.62, 0.67, 0.72],
        worn *
          Math.exp(-(((Math.abs(x) - 11) / 5) ** 2 + ((y - 38) / 22) ** 2)) *
          (0.8 + 0.4 * clouds(x / 3, y / 5)),
      ),
  })

/**
 * The counterpart of made for pieces that hang from the waist. Its width is that of the hips or
 * the hems, whichever reaches further: 47 for straight, from a hip of 23.5, but 55.2 for the
 * flared jeans, from 2.4 + 25.2.
 */
function pair(
  fabric: Fabric,
  legs: Legs,
  finish: (made: Trousers, colour: Colour) => void,
  cloth: (colour: Colour) => Material = fabrics[fabric],
): Piece {
  return {
    fabric,
    length: legs.length,
    wide: 2 * Math.max(legs.hip, (legs.stride ?? 4) + legs.hem * 2),
    hangs: 'waist',
    half: legs.hip,
    sleeve: 0,
    draw: (relief, colour, wearing) =>
      finish(trousers(relief, legs, cloth(colour), wearing), colour),
  }
}

const cord = ({ relief, legs }: Trousers, colour: Colour) => {
  const rope = fabrics.cotton(colour)
  for (const side of [1, -1])
    relief.fill(
      band(line(`${0.6 * side},1.6 ${2.4 * side},5 ${1.5 * side},10 ${2.2 * side},13`), 0.32),
      rope,
      { thick: 0.35, edge: 0.3, cling: 0.8 },
    )
  void legs
}

/**
 * An elastic waist with a drawstring. It takes the same arguments as a finish, so the table can
 * name it directly. The sine makes upright gathers about 1.4 apart, loosened by noise, and the
 * cord goes on after the band.
 */
const gathered = (made: Trousers, colour: Colour) => {
  waistband(
    made,
    { ...made.cloth, colour, grain: (x) => 0.14 * Math.sin(x * 4.4 + noise(x, 0) * 2) },
    4.4,
  )
  cord(made, ivory)
}

const straight: Legs = { length: 100, waist: 18, hip: 23.5, knee: 10, hem: 9.6, stride: 3.4 }
const short: Legs = { length: 42, waist: 18.5, hip: 24, knee: 13, hem: 13.4, stride: 2, rise: 26 }
/**
 * The jeans wrap jeansDetails in a function where other entries pass gathered directly. Pair hands
 * the colour over as the second argument, and jeansDetails would take that for its thread;
 * slimJeans does so on purpose, with a brighter tone of the colour.
 */
export const lower = {
  straightJeans: pair('denim', straight, (made) => jeansDetails(made), denim()),
  flaredJeans: pair(
    'denim',
    { ...straight, length: 104, knee: 8.8, hem: 12.6, stride: 2.4 },
    (made) => jeansDetails(made),
    denim(0.25),
  ),
  wideJeans: pair(
    'denim',
    { ...straight, hip: 25, knee: 13, hem: 14.4, stride: 1.4 },
    (made) => jeansDetails(made),
    denim(0.3),
  ),
  slimJeans: pair(
    'denim',
    { ...straight, knee: 8.6, hem: 7.4, stride: 4.4 },
    (made, colour) => jeansDetails(made, times(colour, 1.7)),
    denim(0.15),
  ),
  washedJeans: pair(
    'denim',
    { ...straight, hip: 25, knee: 11, hem: 10.6 },
    (made) => {
      jeansDetails(made)
      tears(made)
    },
    denim(0.8),
  ),
  kidsJeans: pair(
    'denim',
    { ...straight, length: 78, knee: 9.6, hem: 9.4 },
    (made) => {
      // Passes the cloth's colour for the waistband, which keeps the denim's other qualities apart
      // from its grain.
      gathered(made, made.cloth.colour)
      patch(made)
    },
    denim(0.3),
  ),
  harem: pair(
    'linen',
    { ...straight, length: 94, hip: 28, knee: 12, hem: 6.8, stride: 6 },
    gathered,
  ),
  chinos: pair('cotton', { ...straight, knee: 10, hem: 9 }, (made, colour) => {
    waistband(made)
    button(made.relief, 0.4, 2.4, 0.8, wood(0.4))
    for (const side of [1, -1])
      made.relief.fold(line(`${13 * side},4.6 ${17 * side},10 ${20 * side},17`), 0.5, -0.5, {
        pulled: false,
      })
    made.relief.fold(line('0.4,4 0.4,16 0,27'), 0.5, -0.35, { pulled: false })
    void colour
  }),
  iceTrousers: pair(
    'satin',
    { ...straight, hip: 25, knee: 12.6, hem: 12.6, stride: 1.8 },
    gathered,
    (colour) => ({ ...fabrics.satin(colour), shine: 0.14, grain: (x) => 0.05 * Math.sin(x * 7) }),
  ),
  linenShorts: pair('linen', { ...short, hem: 15.6, knee: 15, hip: 25 }, gathered),
  sportShorts: pair(
    'satin',
    { ...short, length: 36 },
    (made, colour) => {
      // The side stripes come after the waistband and end at 35, just above the hem of this 36
      // long pair.
      gathered(made, colour)
      for (const side of [1, -1])
        made.relief.fill(
          band(line(`${20.4 * side},5 ${25 * side},20 ${27.6 * side},35`), 0.7),
          fabrics.cotton(against(colour)),
          { cling: 0.9 },
        )
    },
    (colour) => ({ ...fabrics.satin(colour), shine: 0.18, rough: 0.5 }),
  ),
  denimShorts: pair(
    'denim',
    { ...short, length: 36, hem: 13.6 },
    (made) => {
      jeansDetails(made)
      fringe(made)
    },
    denim(0.6),
  ),
  cargoShorts: pair('cotton', { ...short, length: 52, hip: 25 }, (made) => {
    waistband(made)
    button(made.relief, 0.4, 2.4, 0.9, steelButton)
    for (const side of [1, -1])
      made.relief.at({ x: 21 * side, y: 29, turn: -3 * side }, () => {
        // Pouch, flap and button are drawn around the pocket's own origin, which tilts them
        // together. The flap is 0.4 wider on either side and lifted, so it lies over the pouch,
        // and the button sits on it.
        made.relief.fill(box(-6, 0, 12, 15, 0.8), made.cloth, { thick: 0.5, edge: 0.8, cling: 0.7 })
        made.relief.fill(box(-6.4, -1, 12.8, 4.8, 0.6), made.cloth, {
          thick: 0.5,
          edge: 0.8,
          cling: 0.7,
          lift: 0.4,
        })
        button(made.relief, 0, 2, 0.7, steelButton)
      })
  }),
  beachShorts: pair('satin', { ...short, length: 44 }, gathered, (colour) => {
    const palm = printed(fabrics.cotton(colour), 'flowers', mix(colour, [1, 1, 1], 0.7))
    return palm
  }),
} satisfies Record<string, Piece>

/**
 * Holes worn into the thighs, given by centre and width. Each is a dark patch with pale threads
 * across it, so the patch has to be filled first.
 */
function tears({ relief }: Trousers) {
  for (const [x, y, w] of [
    [13, 55, 9],
    [-12.4, 49, 7],
  ] as const) {
    relief.fill(
      shape(`${x - w / 2},${y} ${x},${y - 2.2} ${x + w / 2},${y + 0.3} ${x},${y + 2.4}`),
      { colour: hex('#20242c') },
      { cling: 0.6 },
    )
    // Nine threads, spaced 0.42 at their ends and about 0.5 in the middle, where a sine shifts
    // them so that they don't run parallel.
    for (let i = -4; i <= 4; i++)
      relief.fill(
        band(
          line(
            `${x - w / 2 + 0.4},${y + i * 0.42} ${x},${y + i * 0.5 + Math.sin(i * 3) * 0.3} ${x + w / 2 - 0.4},${y + i * 0.42}`,
          ),
          0.1,
        ),
        { colour: hex('#d8dce0') },
        { cling: 0.6, thick: 0.1, edge: 0.1 },
      )
  }
}

function patch({ relief }: Trousers) {
  // The middle of the right leg, slightly above the knee, which lies near 50 for the children's
  // length of 78.
  bloom(relief, 13, 48, 2.8, hex('#d9622b'))
}

/**
 * Loose threads along both cut hems, from the inner edge to the outer one.
 */
function fringe({ relief, legs }: Trousers) {
  const { length, hem, stride = 4 } = legs
  for (const side of [1, -1])
    for (let i = 0; i < 46; i++) {
      // Dividing by 45 makes the 46 threads reach both ends: on the denim shorts they run from 2
      // to 29.2.
      const x = (stride + (i / 45) * hem * 2) * side
      // At least 0.8 long, with the rest from noise. Since side goes into it, the two hems fray
      // differently. The threads start 0.6 above the hem, so no gap shows between them and the
      // cloth.
      const long = 0.8 + Math.abs(noise(i * 3.7, side)) * 2.4
      relief.fill(
        band(
          [
            [x, length - 0.6],
            [x + noise(i, 5) * 0.8, length + long],
          ],
          0.09,
        ),
        { colour: hex('#dfe3e6') },
        { thick: 0.08, edge: 0.1 },
      )
    }
}
