/** Colours of products as shops name them: lightness, strength and hue (degrees) on the eye's scale. */
export const colours = {
  黑色: [24, 5, 290],
  深灰: [42, 4, 270],
  浅灰: [74, 3, 270],
  白色: [93, 2, 250],
  米白: [90, 9, 85],
  杏色: [82, 22, 75],
  卡其: [68, 30, 78],
  焦糖: [52, 46, 62],
  咖色: [38, 24, 55],
  酒红: [34, 44, 18],
  正红: [48, 62, 28],
  粉色: [78, 30, 5],
  橘色: [66, 66, 55],
  姜黄: [72, 52, 80],
  豆绿: [72, 26, 130],
  墨绿: [36, 22, 160],
  湖蓝: [62, 28, 240],
  雾蓝: [66, 18, 255],
  牛仔蓝: [46, 34, 270],
  藏青: [27, 26, 280],
  香芋紫: [68, 28, 315],
  /** As it is drawn. */
  本色: [60, 0, 0],
} as const satisfies Record<string, readonly [number, number, number]>

export type Colour = keyof typeof colours
