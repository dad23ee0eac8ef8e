import type { PostPrices } from '@contract/families/productAlbumApi'
import { toCents, yuan } from '@contract/rules/money'
import type { PriceColumn, PriceKind, Prices } from '@/areas/products/draft'

/** The prices that a post may have, in the order of its price table, with their names in records. */
const kinds = [
  ['tag', '吊牌价', 'marketPrice'],
  ['discounted', '折后价', 'retailPrice'],
  ['agent', '代理价', 'agentPrice'],
  ['wholesale', '批发价', 'wholesalePrice'],
  ['packing', '打包价', 'packagePrice'],
  ['dropShipping', '代发价', 'agencyPrice'],
  ['custom', '自定义价格', 'customPrice'],
] as const satisfies [PriceKind, string, keyof PostPrices][]

export const postColumns: PriceColumn[] = kinds.map(([kind, label]) => ({ kind, label }))

/** 0 is no price. */
export const sentAmount = (typed: string | undefined) => yuan(toCents(typed) || undefined)
export const sentPostPrices = (typed: Prices) =>
  Object.fromEntries(kinds.map(([kind, , field]) => [field, sentAmount(typed[kind])])) as Record<
    keyof PostPrices,
    string
  >
export const readPostPrices = (record: PostPrices): Prices =>
  Object.fromEntries(kinds.map(([kind, , field]) => [kind, record[field]]))
