import { id, ids, me, needed, ofDays, oneOf, optional, paging, picture, text } from '../fields'
import { answers, get, post, postJson, sheet } from '../operation'
import { needs } from '../rules/needs'
import { ownLists } from '../rules/ownProducts'
import type { OwnProduct } from './shoppingMall/manage'
import type { MallProduct } from './shoppingMall/records'

/** A shop's names for colours and sizes. */
export interface SpecNames {
  specsOne: string
  specsTwo: string
}

/** A size chart or an after-sale statement, kept as a picture for many products. */
export interface SpecImageTemplate {
  id: string
  image: string
}

/** "1" size chart, "2" after-sale statement. */
const templateKind = oneOf('1', '2')

const specName = optional(needed(6, '请输入规格名称'))

export const shopProductApi = {
  doGetSpecsNameByUserId: get({ userId: id }, answers<SpecNames>(), { open: true }),
  /** What isn't sent stays as it is. */
  updateSpecsName: post({ userId: me, specsOne: specName, specsTwo: specName }),
  doGetSpecsImageTemplateList: get(
    { userId: me, type: templateKind },
    answers<{ list: SpecImageTemplate[] }>(),
  ),
  addSpecsImageTemplate: post(
    { userId: me, type: templateKind, image: picture(needs.sizeChart.image) },
    undefined,
    { once: true },
  ),
  deleteSpecsImageTemplate: post({ id }, undefined, { forgets: 'addSpecsImageTemplate' }),

  /**
   * The products on the own shelf by popularity: all of them in `order`, by their ids, and the cards of
   * the first ten. With `ids` the cards of these.
   */
  doGetPopularityProductList: get(
    { userId: me, queryKey: text(200), ids: ids(100) },
    answers<{ order: string[]; list: MallProduct[] }>(),
  ),
  /** In their new order, the most popular first; what isn't among them keeps its place. */
  updatePopularityProductSorting: postJson({ list: ids(100_000) }, undefined, {
    right: ['ownFront', 'publish'],
  }),

  /** The caller's own products, on the shelf or off it. */
  doGetMyProductStockList: get(
    {
      userId: me,
      /** Published, ever sold, all by their stock, or off the shelf. */
      queryIndex: optional(oneOf(...Object.values(ownLists))),
      /** "0" off the shelf, "1" on it. */
      state: optional(oneOf('0', '1')),
      queryName: text(200),
      /** The name of a second-level category or a season. */
      labelName: text(100),
      /** When it was published. */
      ...ofDays,
      /** "1" the newest first, or those with the least stock, "2" the other way round. */
      sort: optional(oneOf('1', '2')),
      ...paging,
    },
    answers<{ list: OwnProduct[] }>(),
  ),
  /** By which seasons the caller's own products can be told apart. */
  doGetMyProductSeason: get({ userId: me }, answers<{ list: { labelName: string }[] }>()),
  doGetProductIncome: get(
    { userId: me },
    answers<Record<'incomeAll' | 'incomeMon' | 'incomeWeek' | 'incomeDay', string>>(),
  ),
  /** All products of the caller, off the shelf too. */
  exportProduct: sheet({ userId: me }),
}
