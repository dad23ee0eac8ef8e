/** Colours of products as shops name them: lightness, strength and hue (degrees) on the eye's scale. */
export const colours = {
  黑色: [17, 2, 290],
  深灰: [38, 2, 270],
  浅灰: [76, 2, 270],
  白色: [95, 1, 90],
  米白: [91, 7, 88],
  杏色: [82, 17, 76],
  卡其: [67, 24, 80],
  焦糖: [51, 36, 63],
  咖色: [34, 18, 55],
  酒红: [29, 36, 20],
  正红: [44, 58, 30],
  粉色: [82, 20, 8],
  橘色: [66, 56, 58],
  姜黄: [71, 48, 80],
  豆绿: [73, 18, 128],
  墨绿: [31, 18, 162],
  湖蓝: [62, 25, 238],
  雾蓝: [69, 14, 258],
  牛仔蓝: [40, 25, 273],
  藏青: [23, 19, 280],
  香芋紫: [71, 20, 314],
} as const satisfies Record<string, readonly [number, number, number]>

export type Colour = keyof typeof colours
