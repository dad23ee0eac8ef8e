/*
 * Draws cartons, soft mailing bags, courier slips, a roll of tape and a thank-you card. parcel is
 * the main entry: it lays the body first, then its folds or tape, and puts the slip on top.
 * Variation comes from the seed alone, through remainders and seeded dice.
 */
import { box, line, oval, shape } from '../camera/curves'
import { hex } from '../camera/dyes'
import { clouds, dice, noise } from '../camera/noise'
import type { Material, Relief } from '../camera/relief'

/** What else is photographed in a shop: parcels, the packing table, shelves, labels. Lengths are centimetres. */

export const card = (colour = hex('#c19a6b')): Material => ({
  colour,
  grain: (x, y) => 0.012 * noise(x * 5, y * 0.7) + 0.008 * Math.sin(x * 5),
  tone: (x, y) => 1 + 0.05 * noise(x * 4, y * 0.8) + 0.05 * clouds(x / 9, y / 9),
})

export const paper = hex('#f7f5f0')

export const ink = hex('#2b2725')

export const bars = (
  relief: Relief,
  x: number,
  y: number,
  wide: number,
  high: number,
  seed = 1,
) => {
  const roll = dice(seed)
  // Bars and gaps alternate until the next bar would start at or past wide. The last one may
  // therefore stick out by nearly 0.5; on the slip it ends before 14.3 of 15. Each round advances
  // by at least 0.26, so the loop ends.
  for (let at = 0; at < wide;) {
    const bar = roll(0.12, 0.5)
    relief.lay(box(x + at, y, bar, high), { colour: ink }, { cling: 1 })
    at += bar + roll(0.14, 0.45)
  }
}

/** The slip of a courier; all on it is made up. */
function waybill(relief: Relief, seed: number, to = '收件人：陈**') {
  relief.lay(
    box(0, 0, 15, 10.6, 0.2),
    { colour: paper, shine: 0.12, rough: 0.3 },
    { thick: 0.06, edge: 0.2, cling: 0.8 },
  )
  relief.lay(box(0, 0, 15, 1.7), { colour: hex('#3a4a63') }, { cling: 1 })
  relief.write('示例快递', 0.7, 1.2, 1, { colour: '#ffffff', align: 'start', bold: true })
  relief.write(to, 0.7, 3.3, 0.95, { align: 'start' })
  relief.write('电话：120****00' + (seed % 10), 0.7, 4.7, 0.8, { align: 'start' })
  relief.write('寄件：林夕仓库', 0.7, 6, 0.8, { align: 'start' })
  bars(relief, 0.8, 7, 13, 2.2, seed)
  // Both groups keep four digits for seeds from 0 up, because the remainders are added to 2000 and
  // 1000. Seed 3 gives 7563 4751 1993.
  relief.write(
    `7563 ${2000 + ((seed * 917) % 7999)} ${1000 + ((seed * 331) % 8999)}`,
    7.4,
    10.2,
    0.8,
  )
}

export function parcel(
  relief: Relief,
  wide: number,
  high: number,
  seed: number,
  { label = true, soft = false } = {},
) {
  if (soft) {
    const foil: Material = {
      colour: hex(['#e9e8e4', '#3b3d40', '#d8a7a0', '#8fa7b8'][seed % 4]!),
      shine: 0.35,
      rough: 0.28,
    }
    // The laid bag is kept so that the folds can name it as what they belong to.
    const bag = relief.lay(
      shape(
        `0.6,0.6 ${wide / 2},0 ${wide - 0.6},0.6 ${wide},${high / 2} ${wide - 0.5},${high - 0.5} ${wide / 2},${high} 0.5,${high - 0.5} 0,${high / 2}`,
      ),
      foil,
      { puff: 3, thick: 0.3, edge: 0.8, relief: (x, y) => clouds(x / 4 + seed, y / 5) * 0.8 },
    )
    for (let i = 0; i < 4; i++)
      relief.fold(
        line(`${2 + i * 4},1 ${4 + i * 5},${high * 0.3} ${3 + i * 6},${high * 0.55}`),
        1.6,
        0.5,
        { on: bag },
      )
  } else {
    const box0 = card(hex(['#c19a6b', '#b98f5f', '#c9a57a'][seed % 3]!))
    // The order matters: carton, then the seam across its middle, then the tape, which is only
    // 0.55 opaque and lets the seam show through. At a height of 20 the seam is at 10 and the tape
    // runs from 7.6 to 12.4.
    relief.lay(box(0, 0, wide, high, 0.3), box0, { thick: 0.5, edge: 0.6, lift: 5 })
    relief.fold(line(`0,${high / 2} ${wide},${high / 2}`), 0.25, -0.2, { pulled: false })
    relief.lay(
      box(-0.1, high / 2 - 2.4, wide + 0.2, 4.8),
      { colour: hex('#dfc79b'), shine: 0.45, rough: 0.12 },
      { cling: 0.9, opacity: 0.55, relief: (x, y) => noise(x / 3, y) * 0.02 },
    )
  }
  // The slip keeps its full size from a parcel of 20 by 14.4 upwards and shrinks below that. On 30
  // by 20 with seed 0 its corner is at 7.5, 4.7. A width of 4 or a height of 3 would leave no
  // scale at all.
  if (label)
    relief.at(
      {
        x: wide * 0.5 - 7.5 + (seed % 3),
        y: high * 0.5 - 5.3,
        turn: dice(seed)(-3, 3),
        scale: Math.min(1, (wide - 4) / 16, (high - 3) / 11.4),
      },
      () => waybill(relief, seed),
    )
}

export function tapeRoll(relief: Relief) {
  relief.lay(
    [...oval(0, 0, 5), oval(0, 0, 5)[0]!, oval(0, 0, 3.5)[0]!, ...oval(0, 0, 3.5).toReversed()],
    {
      colour: hex('#d9bd86'),
      shine: 0.5,
      rough: 0.15,
      // The sine repeats every 0.21 cm of radius, which makes about seven windings across the 1.5
      // cm of tape.
      grain: (x, y) => 0.02 * Math.sin(Math.hypot(x, y) * 30),
    },
    { thick: 1.6, edge: 0.5, lift: 2 },
  )
}

export function thanks(relief: Relief, shop: string) {
  relief.lay(
    box(-5, -3.4, 10, 6.8, 0.2),
    { colour: hex('#f6efe3') },
    { thick: 0.1, edge: 0.2, lift: 0.2 },
  )
  relief.write('谢谢惠顾', 0, -0.2, 1.5, { colour: '#7d4a33', bold: true })
  // Eight characters at 0.8 take about 6.4 of the card's 10 cm; the rest of a longer name is
  // dropped.
  relief.write(shop.slice(0, 8), 0, 1.9, 0.8, { colour: '#9a7a66' })
}
