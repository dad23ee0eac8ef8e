/**
 * The prices that a post may have, in the order of the codes by which a fan group names those that its
 * members see: 1 is the tag price, 7 the discounted one.
 */
export const postPrices = [
  { code: 1, field: 'marketPrice', name: '吊牌价' },
  { code: 2, field: 'wholesalePrice', name: '批发价' },
  { code: 3, field: 'packagePrice', name: '打包价' },
  { code: 4, field: 'agencyPrice', name: '代发价' },
  { code: 5, field: 'agentPrice', name: '代理价' },
  /** On a post it bears the seller's own name. */
  { code: 6, field: 'customPrice', name: '特殊价格' },
  { code: 7, field: 'retailPrice', name: '折后价' },
] as const

export type PostPriceField = (typeof postPrices)[number]['field']

export const codeOf = (field: PostPriceField): number =>
  postPrices.find((price) => price.field === field)!.code

/** The amount of one kind in a list that has one for each code. */
export const priceIn = (prices: number[] | null | undefined, field: PostPriceField) =>
  prices?.[codeOf(field) - 1]

/** No price at all, as `pricePermissions` says it. */
export const noPrices = '""'

/** The codes in `pricePermissions`, in their order. */
export const codesIn = (permissions: string) =>
  postPrices
    .map(({ code }) => code as number)
    .filter((code) => permissions.split(',').some((part) => part.trim() === String(code)))

export const permissionsOf = (codes: number[]) => codes.join(',') || noPrices

export const priceNamesOf = (codes: number[]) =>
  postPrices.filter(({ code }) => codes.includes(code)).map(({ name }) => name as string)
