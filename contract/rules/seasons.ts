/** For which a product is made. */
export const seasons = ['春季', '夏季', '秋季', '冬季'] as const
export type Season = (typeof seasons)[number]

export const isSeason = (name: string): name is Season => seasons.some((one) => one === name)
