/*
 * Draws trousers and shorts on a relief from a handful of measures. `pair` joins the measures, a
 * cloth and a finishing function into a piece; its `draw` sews both legs first and then hands them
 * to the finish, which lays waistband, seams, buttons and wear over them. That order matters,
 * because the details are meant to lie on the cloth. Heights count down from the waist at 0 and x
 * counts outwards from the middle, so paired details are drawn once for side 1 and once for -1.
 */
import { band, both, box, line, mirrored, moved, oval, shape } from '../camera/curves'
import { hex, mix, times } from '../camera/dyes'
import { clouds, dice, noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { bloom } from './embroidery'
import { fabrics, type Fabric } from './fabrics'
import type { Piece } from './piece'
import { printed } from './prints'
import type { Wearing } from './tailor'
import { against, button, ivory, steelButton, stitches, wood } from './trims'

interface Legs {
  length: number
  waist: number
  hip: number
  /**
   * Half the width of one leg at the knee, as `hem` is at the bottom: a hem of 9.6 gives an
   * opening of 19.2. `waist` and `hip` are half of the whole garment instead.
   */
  knee: number
  hem: number
  /** How far apart the hems stand. */
  stride?: number
  /**
   * The height at which the legs part, counted down from the waist; 27 when left out.
   */
  rise?: number
}

interface Trousers {
  relief: Relief
  cloth: Material
  legs: Legs
  rise: number
  /** The middle of a leg's hem, and the outer edge at a height. */
  outer: (y: number) => number
}

/** Trousers from the middle of the waist. */
function sewLegs(
  relief: Relief,
  legs: Legs,
  cloth: Material,
  { seed = 0, flat = false }: Wearing,
): Trousers {
  const { length, waist, hip, knee, hem, stride = 4, rise = 27 } = legs
  const hipAt = Math.min(20, length * 0.42)
  // For a length of 100 and a rise of 27 the knee lies at 27 + 73 * 0.46 = 60.58. The first bound
  // keeps it above the hem on very short legs.
  const kneeAt = Math.min(length * 0.9, rise + (length - rise) * 0.46)
  // The inner edge starts 0.3 from the middle at the rise and ends `stride` further out at the
  // hem. `jeansDetails` repeats the 0.3 to put its hem seam on this edge, so both must change
  // together.
  const inner = (y: number) => 0.3 + ((y - rise) / (length - rise)) * stride
  const outer = (y: number) =>
    y < hipAt ? waist + ((hip - waist) * y) / hipAt : inner(Math.max(y, rise)) + knee * 2
  const deep = flat ? 1.4 : 6
  const roll = dice(seed + 11)
  // The inside of the back, seen over the front edge. It goes down before the legs so that they
  // cover its lower part, and it drops the cloth's dye and grain to stay a plain dark tone.
  relief.lay(both(`0,-0.4 ${waist * 0.7},-0.9 ${waist},-1.4! ${waist - 0.5},4! 0,5`), {
    ...cloth,
    colour: times(cloth.colour, 0.4),
    dye: undefined,
    tone: undefined,
    grain: undefined,
  })
  for (const side of [-1, 1]) {
    // Short legs get neither knee points nor knee and hem creases. The cargo shorts, with 52 - 26
    // = 26, just count as long; the other shorts do not.
    const longLeg = length - rise > 25
    const half = shape(
      `0,0.8 ${waist * 0.6},0.2 ${waist},-0.6! ${hip},${hipAt} ${longLeg ? `${inner(kneeAt) + knee * 2},${kneeAt}` : ''}
       ${inner(length) + hem * 2},${length - 0.6}! ${inner(length) + hem},${length + 0.7} ${inner(length)},${length}!
       ${longLeg ? `${inner(kneeAt)},${kneeAt}` : ''} 0.2,${rise}! 0,${rise * 0.5}`,
    )
    // Tells where a point lies across its leg, from -1 at the inner edge to 1 at the outer one.
    // Multiplying x by `side` lets one profile serve both legs. Its borders follow the same hip,
    // knee and hem measures as the outline above, so a change to the outline belongs here too.
    const across = (x: number, y: number) => {
      const from = y < rise ? -1 : inner(y)
      const to =
        y < hipAt
          ? waist + ((hip - waist) * y) / hipAt
          : y < kneeAt
            ? hip + ((inner(kneeAt) + knee * 2 - hip) * (y - hipAt)) / (kneeAt - hipAt)
            : inner(y) + 2 * (knee + ((hem - knee) * (y - kneeAt)) / (length - kneeAt || 1))
      // Without the clamp, a point a little outside the leg would put a negative number under the
      // square root in `relief` and give NaN heights.
      return Math.max(-1, Math.min(1, (2 * (x * side - from)) / (to - from) - 1))
    }
    const number = relief.lay(side > 0 ? half : mirrored(half), cloth, {
      thick: 0.5,
      edge: 1.2,
      relief(x, y) {
        // The leg is rounded like a tube: with a depth of 6 it stands 6 high in the middle and 6 *
        // 0.2 = 1.2 at its edges. The noise is stretched along y, so its unevenness runs down the
        // leg.
        const u = across(x, y)
        return (
          Math.sqrt(1 - u * u * 0.96) * deep +
          noise(x / 5 + seed, y / 17) * 0.7 +
          noise(x / 3 + side, y / 9 + seed) * 0.35
        )
      },
    })
    // Takes its points as for the right leg and mirrors them by `side`. The rolls shift the
    // heights and vary the strength, so the two legs do not crease alike. The leg's own number
    // goes along as `on` to tie the crease to that cloth.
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
 * The band sags in the middle: at the usual width of 3.8 its centre line runs from 0.9 at the
 * sides to 2.7 at the front. It reaches 0.3 past the waist on both sides to cover the legs' upper
 * corners.
 */
const waistband = ({ relief, legs, cloth }: Trousers, material = cloth, wide = 3.8, form = {}) =>
  relief.lay(
    band(
      line(
        `${-legs.waist - 0.3},${wide / 2 - 1} 0,${wide / 2 + 0.8} ${legs.waist + 0.3},${wide / 2 - 1}`,
      ),
      wide / 2,
    ),
    material,
    { thick: 0.45, edge: 0.9, cling: 0.5, lift: 0.3, ...form },
  )

function jeansDetails(made: Trousers, thread = hex('#c98b3c')) {
  // The band comes first, as the seams, loops and button below are placed upon it. The default
  // stride of 4 also stands in `sewLegs`, `pair` and `fringe`; were one changed alone, seams or
  // threads would miss the hems.
  const { relief, cloth, legs, rise, outer } = made
  const { waist, hip, length, hem, stride = 4 } = legs
  waistband(made)
  const copper: Material = { colour: hex('#b9773d'), shine: 1, rough: 0.2, metal: true }
  const sew = (text: string) => stitches(relief, line(text), thread, 0.5, 0.075)
  sew(`${-waist},0 0,1.7 ${waist},0`)
  sew(`${-waist},3 0,4.5 ${waist},3`)
  for (const side of [1, -1]) {
    relief.lay(
      shape(
        `${waist * 0.42 * side},4! ${waist * 0.55 * side},8 ${waist * side},11! ${waist * side},3!`,
      ),
      { ...cloth, colour: times(cloth.colour, 0.85) },
      { cling: 0.9 },
    )
    // The pocket's mouth follows the lower edge of the darker piece just laid, and the seam after
    // it keeps about 0.7 below.
    relief.fold(
      line(`${waist * 0.42 * side},4 ${waist * 0.55 * side},8 ${waist * side},11`),
      0.5,
      0.3,
      { pulled: false },
    )
    sew(`${waist * 0.4 * side},4.4 ${waist * 0.53 * side},8.6 ${waist * side},11.7`)
    for (const x of [0.45, 0.94])
      relief.lay(oval(waist * x * side, x > 0.5 ? 10.6 : 4.6, 0.4), copper, {
        thick: 0.2,
        edge: 0.3,
        cling: 0.7,
      })
    // The outer loops sit 0.6 higher than the inner ones because the waistband curves up towards
    // the sides.
    for (const x of [0.3, 0.86])
      relief.lay(box(waist * x * side - 0.6, -1 + (x > 0.5 ? -0.2 : 0.4), 1.2, 5.4, 0.3), cloth, {
        thick: 0.4,
        edge: 0.5,
        cling: 0.5,
        lift: 0.2,
      })
    const left = stride + 0.3
    sew(
      `${left * side},${length - 1.6} ${(left + hem) * side},${length - 0.9} ${(left + hem * 2) * side},${length - 2.2}`,
    )
    // A negative height presses the side seam in as a groove. It runs slightly inside the outline,
    // from 0.985 of the edge at height 12 to 0.99 of the hip at 20.
    relief.fold(line(`${outer(12) * side * 0.985},12 ${hip * side * 0.99},20`), 0.4, -0.2, {
      pulled: false,
    })
  }
  relief.fold(line(`0.4,4 0.4,${rise * 0.6} 0,${rise}`), 0.5, -0.35, { pulled: false })
  sew(`3.4,5 3.2,${rise * 0.5} 0.6,${rise * 0.74}`)
  button(relief, 0.4, 2.5, 0.95, copper)
}

/**
 * Takes the wear first and the colour later, so `denim(0.8)` fits where `pair` expects a cloth.
 * The pale patch is strongest 11 from the middle at height 38; 5 further sideways, or 22 up or
 * down, it has faded to about 0.37 of that.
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
 * Nothing is drawn until `draw` is called, and the cloth is made anew from the colour each time.
 * The width takes whichever is greater, hips or hems: flared jeans give 2 * (2.4 + 25.2) = 55.2,
 * the straight ones stay at their hips, 47.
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
      finish(sewLegs(relief, legs, cloth(colour), wearing), colour),
  }
}

export const cord = ({ relief }: Trousers, colour: Colour) => {
  const rope = fabrics.cotton(colour)
  for (const side of [1, -1])
    relief.lay(
      band(line(`${0.6 * side},1.6 ${2.4 * side},5 ${1.5 * side},10 ${2.2 * side},13`), 0.32),
      rope,
      { thick: 0.35, edge: 0.3, cling: 0.8 },
    )
}

const gathered = (made: Trousers, colour: Colour) => {
  // The sine puts a gather about every 1.4 units, and the noise keeps them from being regular.
  // This grain replaces the cloth's own, while a dye such as a print stays.
  waistband(
    made,
    { ...made.cloth, colour, grain: (x) => 0.14 * Math.sin(x * 4.4 + noise(x, 0) * 2) },
    4.4,
  )
  cord(made, ivory)
}

const straight: Legs = { length: 100, waist: 18, hip: 23.5, knee: 10, hem: 9.6, stride: 3.4 }

const short: Legs = { length: 42, waist: 18.5, hip: 24, knee: 13, hem: 13.4, stride: 2, rise: 26 }

export const trousers = {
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
  chinos: pair('cotton', { ...straight, knee: 10, hem: 9 }, (made) => {
    waistband(made)
    button(made.relief, 0.4, 2.4, 0.8, wood(0.4))
    for (const side of [1, -1])
      made.relief.fold(line(`${13 * side},4.6 ${17 * side},10 ${20 * side},17`), 0.5, -0.5, {
        pulled: false,
      })
    // The 27 is the default rise written out; giving these legs another rise means moving the end
    // of this fly.
    made.relief.fold(line('0.4,4 0.4,16 0,27'), 0.5, -0.35, { pulled: false })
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
      gathered(made, colour)
      // The stripes are fixed points drawn for a length of 36 and do not follow the measures of
      // the legs.
      for (const side of [1, -1])
        made.relief.lay(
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
    // Pocket, flap and button share a place of their own, so one turn of 3 degrees, mirrored by
    // side, tilts them together. The flap is 0.4 wider than the pocket at either end and lies
    // higher.
    for (const side of [1, -1])
      made.relief.at({ x: 21 * side, y: 29, turn: -3 * side }, () => {
        made.relief.lay(box(-6, 0, 12, 15, 0.8), made.cloth, { thick: 0.5, edge: 0.8, cling: 0.7 })
        made.relief.lay(box(-6.4, -1, 12.8, 4.8, 0.6), made.cloth, {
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

function tears({ relief }: Trousers) {
  for (const [x, y, w] of [
    [13, 55, 9],
    [-12.4, 49, 7],
  ] as const) {
    relief.lay(
      shape(`${x - w / 2},${y} ${x},${y - 2.2} ${x + w / 2},${y + 0.3} ${x},${y + 2.4}`),
      { colour: hex('#20242c') },
      { cling: 0.6 },
    )
    // Nine pale threads cross the dark hole and must follow it to be seen. The sine shifts their
    // middles unevenly, so they do not hang like ruled lines.
    for (let i = -4; i <= 4; i++)
      relief.lay(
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
  bloom(relief, 13, 48, 2.8, hex('#d9622b'))
}

function fringe({ relief, legs }: Trousers) {
  const { length, hem, stride = 4 } = legs
  for (const side of [1, -1])
    for (let i = 0; i < 46; i++) {
      // Dividing by 45 puts the last of the 46 threads exactly at the end: with stride 2 and hem
      // 13.6 they run from 2 to 29.2.
      const x = (stride + (i / 45) * hem * 2) * side
      // A thread hangs at least 0.8 below the hem. It is rooted 0.6 above it, so no gap shows
      // between cloth and fringe.
      const long = 0.8 + Math.abs(noise(i * 3.7, side)) * 2.4
      relief.lay(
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
