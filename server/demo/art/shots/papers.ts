/*
 * Draws example documents and cards and lays one of them on a wooden table. Each drawing in papers
 * has its middle at 0,0 and its own fixed units; lay paints the planks, then picks the drawing by
 * key and scales and tilts it to fit the picture. Inside a drawing the sheet comes first, then its
 * print, and the pale example mark last, so that it runs across what is already there.
 */
import { box, oval, type Point } from '../camera/curves'
import { hex, mix } from '../camera/dyes'
import { noise } from '../camera/noise'
import type { Colour, Material, Relief } from '../camera/relief'
import { cover } from './grounds'

/** Papers as shops hand them in. Every one says that it is an example, and nobody's name is on it. */

const sheet = (colour: Colour): Material => ({
  colour,
  grain: (x, y) => 0.3 * noise(x / 40, y / 40) + 0.03 * noise(x, y),
})

const star = (x: number, y: number, size: number): Point[] =>
  Array.from({ length: 10 }, (_, i) => {
    // Points alternate between the full size and 0.42 of it, 36 degrees apart. Subtracting a
    // quarter turn puts the first one straight above the middle, because y grows downwards.
    const turn = (i / 10) * Math.PI * 2 - Math.PI / 2
    const far = i % 2 ? size * 0.42 : size
    return [x + far * Math.cos(turn), y + far * Math.sin(turn)] as const
  })

function frame(relief: Relief, wide: number, high: number, colour: Colour, edge: Colour) {
  relief.lay(box(-wide / 2, -high / 2, wide, high, 2), sheet(colour), {
    thick: 1.4,
    edge: 2,
    lift: 1,
  })
  for (const [inset, thick] of [
    [16, 3],
    [23, 1],
  ] as const) {
    const [w, h] = [wide / 2 - inset, high / 2 - inset]
    // One outline makes a hollow border: it runs round the outside, closes at the upper left
    // corner, steps in by thick and returns the other way round. For a sheet 900 wide the first
    // border lies between 434 and 431 from the middle, the second between 427 and 426.
    relief.lay(
      [
        [-w, -h],
        [w, -h],
        [w, h],
        [-w, h],
        [-w, -h],
        [-w + thick, -h + thick],
        [-w + thick, h - thick],
        [w - thick, h - thick],
        [w - thick, -h + thick],
        [-w + thick, -h + thick],
      ],
      { colour: edge },
      { cling: 1 },
    )
  }
}

/**
 * The two lines sit at -2 and 2.2 times the size, so at size 58 they are at -116 and about 128.
 * Call it after everything else on the paper, or later layers would cover the mark.
 */
function example(relief: Relief, size: number) {
  for (const y of [-2, 2.2])
    relief.at({ x: 0, y: y * size, turn: -18 }, () =>
      relief.write('示例 · 仅供演示', 0, 0, size, { colour: '#c0392b', opacity: 0.3, bold: true }),
    )
}

function seal(relief: Relief, x: number, y: number, text: string) {
  const red = '#c43a2c'
  // The smaller disc leaves a red ring 5 wide. It is opaque and has the colour of the licence's
  // sheet, so print beneath the seal disappears and its place should be kept free.
  for (const [size, colour] of [
    [58, hex(red)],
    [53, hex('#fbf7ec')],
  ] as const)
    relief.lay(oval(x, y, size), { colour }, { cling: 1, opacity: size === 58 ? 0.85 : 1 })
  relief.lay(star(x, y - 6, 17), { colour: hex(red) }, { cling: 1, opacity: 0.85 })
  relief.write(text, x, y + 34, 15, { colour: red, bold: true })
}

const rows = (
  relief: Relief,
  x: number,
  y: number,
  gap: number,
  texts: readonly (readonly [string, string])[],
  size = 21,
) =>
  texts.forEach(([name, value], i) => {
    relief.write(name, x, y + i * gap, size, { align: 'start', colour: '#6d6455' })
    // Values start 6.2 letter sizes after the names, 130 units at size 21. That leaves room for
    // about six full-width characters; a longer name would run into its value.
    relief.write(value, x + size * 6.2, y + i * gap, size, { align: 'start', colour: '#2b2722' })
  })

export const papers = {
  licence(relief: Relief, name: string) {
    frame(relief, 900, 640, hex('#fbf7ec'), hex('#c6a25c'))
    relief.lay(oval(0, -238, 38), { colour: hex('#c43a2c') }, { cling: 1 })
    relief.lay(star(0, -238, 24), { colour: hex('#f6d477') }, { cling: 1 })
    relief.write('营业执照（示例）', 0, -138, 52, { bold: true })
    relief.write('编号 00000000000000', 0, -100, 17, { colour: '#8a8172' })
    rows(relief, -370, -40, 44, [
      ['名　　称', name],
      ['类　　型', '个体工商户（示例）'],
      ['经营者', '示例'],
      ['经营场所', '示例市示例区示例路 0 号'],
      ['经营范围', '服装、鞋帽、箱包及饰品零售'],
      ['成立日期', '0000年00月00日'],
    ])
    seal(relief, 320, 200, '示例专用')
    example(relief, 58)
  },
  // The second text is set larger and bold by its index, 1, so a line put in before the name would
  // take over its emphasis. The five lines step by 58 from -190 to 42; nothing wraps a long name.
  brand(relief: Relief, name: string) {
    frame(relief, 660, 900, hex('#fdfbf6'), hex('#9fb0c0'))
    relief.write('品牌授权书（示例）', 0, -310, 46, { bold: true })
    relief.lay(box(-60, -284, 120, 3), { colour: hex('#9fb0c0') }, { cling: 1 })
    ;[
      '兹授权',
      name,
      '在其线上店铺销售本品牌产品。',
      '本授权书仅用于演示，',
      '不具有任何效力。',
    ].forEach((text, i) =>
      relief.write(text, 0, -190 + i * 58, i === 1 ? 34 : 27, { bold: i === 1 }),
    )
    rows(
      relief,
      -200,
      160,
      46,
      [
        ['授权编号', 'DEMO-0000'],
        ['授权期限', '0000年至0000年'],
      ],
      22,
    )
    seal(relief, 170, 310, '示例专用')
    example(relief, 52)
  },
  // The cards take no name. lay passes one to whichever drawing it picks, and a function with
  // fewer parameters still satisfies the common type.
  cardFront(relief: Relief) {
    relief.lay(
      box(-430, -270, 860, 540, 34),
      {
        ...sheet(hex('#e6eef1')),
        shine: 0.16,
        rough: 0.3,
        // 0.5 + 0.5 * sin stays between 0 and 1, as a mixing weight has to. The inner sine pushes
        // the bands sideways as y changes, which makes them wavy.
        dye: (x, y, c) => mix(c, hex('#cfe0dc'), 0.5 + 0.5 * Math.sin(x / 60 + Math.sin(y / 50))),
      },
      { thick: 4, edge: 6, lift: 2 },
    )
    rows(
      relief,
      -370,
      -150,
      74,
      [
        ['姓　名', '示例'],
        ['性　别', '示例'],
        ['住　址', '示例市示例区示例路 0 号'],
      ],
      32,
    )
    relief.write('号码　000000 00000000 0000', -370, 196, 32, { align: 'start' })
    relief.lay(box(170, -190, 210, 270, 6), { colour: hex('#f3f6f7') }, { cling: 1 })
    // The clip repeats the box laid just before, so change both together. It is needed for the
    // shoulders: their oval reaches down to y = 180, while the photo ends at 80.
    relief.within(box(170, -190, 210, 270, 6), () => {
      for (const [y, rx, ry] of [
        [-70, 52, 62],
        [90, 96, 90],
      ] as const)
        relief.lay(oval(275, y, rx, ry), { colour: hex('#aeb9c0') }, { cling: 1 })
    })
    example(relief, 62)
  },
  cardBack(relief: Relief) {
    relief.lay(
      box(-430, -270, 860, 540, 34),
      {
        ...sheet(hex('#efe7e2')),
        shine: 0.16,
        rough: 0.3,
        dye: (x, y, c) => mix(c, hex('#e2d3cf'), 0.5 + 0.5 * Math.sin(y / 40 + Math.sin(x / 70))),
      },
      { thick: 4, edge: 6, lift: 2 },
    )
    relief.lay(oval(-310, -150, 62), { colour: hex('#c98f86') }, { cling: 1 })
    relief.write('示例证件', 60, -130, 62, { bold: true })
    rows(
      relief,
      -250,
      120,
      66,
      [
        ['签发机关', '示例'],
        ['有效期限', '0000.00.00 - 0000.00.00'],
      ],
      32,
    )
    example(relief, 62)
  },
  bankCard(relief: Relief) {
    relief.lay(
      box(-430, -270, 860, 540, 34),
      {
        ...sheet(hex('#3f6ea3')),
        shine: 0.2,
        rough: 0.3,
        dye: (x, y, c) => mix(c, hex('#2c4f80'), 0.5 + 0.5 * Math.sin((x + y) / 180)),
      },
      { thick: 4, edge: 6, lift: 2 },
    )
    const white = '#f4f7fb'
    relief.write('示例银行', -370, -170, 48, { align: 'start', colour: white, bold: true })
    relief.lay(box(-370, -90, 116, 88, 14), { colour: hex('#d9bd7a') }, { cling: 1 })
    relief.write('0000 0000 0000 0000', -370, 90, 62, { align: 'start', colour: white })
    relief.write('有效期 00/00　储蓄卡', -370, 190, 30, { align: 'start', colour: white })
    example(relief, 62)
  },
} satisfies Record<string, (relief: Relief, name: string) => void>

export type Paper = keyof typeof papers

export function lay(relief: Relief, paper: Paper, name: string, seed: number) {
  const { width, height } = relief
  cover(relief, { surface: 'planks', colour: ['#a9835c', '#8b6a4c', '#c2a37d'][seed % 3]! }, seed)
  const upright = paper === 'brand'
  // The sizes repeat those given to frame, 660 by 900 for the upright paper and 900 by 640
  // otherwise, and must change with them. In a picture 1080 by 1350 the licence gets min(1.10,
  // 1.94) = 1.10. The cards, 860 by 540, use the same bounds and so come out a little smaller.
  const scale = Math.min(
    (width * 0.92) / (upright ? 660 : 900),
    (height * 0.92) / (upright ? 900 : 640),
  )
  // seed % 3 chooses the tilt just as it chooses the wood, so the two go in pairs: seed 4 gives
  // the second colour and a turn of 1. The seed has to be a whole number from 0 up for both
  // lookups to hit.
  relief.at({ x: width / 2, y: height / 2, scale, turn: [-1.4, 1, 0.4][seed % 3]! }, () =>
    papers[paper](relief, name),
  )
}
