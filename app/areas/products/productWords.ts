import type { MallProduct } from '@contract/families/shoppingMall/records'
import { priceTypes } from '@contract/rules/priceTypes'
import { shelfStates } from '@contract/rules/shelfStates'
import { inWords } from '@/server/codes'

/** A product as a row of a list, in words. */
export const productOf = (row: MallProduct) => ({
  ...inWords(row, { state: shelfStates, priceType: priceTypes }),
  isHide: row.isHide === '1',
  isLike: row.isLike === '1',
  isSync: row.isSync === '1',
})
export type Product = ReturnType<typeof productOf>

/** The row as it came: so phones keep the home for the next day. */
export const asItCame = (row: Product): MallProduct => ({
  ...row,
  state: shelfStates[row.state],
  priceType: priceTypes[row.priceType],
  isHide: row.isHide ? '1' : '0',
  isLike: row.isLike ? '1' : '0',
  isSync: row.isSync ? '1' : '',
})
