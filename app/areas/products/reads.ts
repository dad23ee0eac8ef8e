import type { SentTo } from '@contract/api'
import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import type { OwnProduct } from '@contract/families/shoppingMall/manage'
import {
  offerLists,
  ownLists,
  stockPrices,
  stockShelves,
  type OfferList,
  type OwnList,
  type StockKinds,
} from '@contract/rules/ownProducts'
import { priceTypes } from '@contract/rules/priceTypes'
import { shelfStates } from '@contract/rules/shelf'
import { momentsOf } from '@/platform/chinaDay'
import { whileBusy } from '@/shell/feedback'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

/** All of a product, in words. */
export const detailOf = ({ role, ...product }: MallProductDetail) => ({
  ...inWords(product, { state: shelfStates, priceType: priceTypes }),
  isHide: product.isHide === '1',
  /** The viewer sells for its shop. */
  isPartner: role === '3',
})
export type ProductDetail = ReturnType<typeof detailOf>

/** All of a product, of which a list knows only a part. */
export const readProduct = async (
  wish: SentTo<'/api/shoppingMall/doGetProductDetail'>,
  options?: RequestOptions,
) => translated(await request.get('/api/shoppingMall/doGetProductDetail', wish, options), detailOf)
export const readWholeProduct = (shopProductId: string) =>
  whileBusy(() => readProduct({ shopProductId }))

/** A product as its seller manages it. */
const managedOf = (row: OwnProduct) => inWords(row, { state: shelfStates })
export type ManagedProduct = ReturnType<typeof managedOf>

/** The own products of a list, and what narrows them. */
export const readOwnProducts = async (
  list: OwnList,
  {
    state,
    turned,
    period,
    ...names
  }: {
    state?: 'on' | 'off'
    /** The last come first. */
    turned: boolean
    period: Parameters<typeof momentsOf>[0]
    queryName: string
    labelName: string
  },
  page: PageAsked,
  options?: RequestOptions,
) => {
  const fields = {
    queryIndex: ownLists[list],
    sort: turned ? '2' : '1',
    state: state && shelfStates[state],
    ...names,
    ...page,
    ...momentsOf(period),
  } as const
  const path = '/api/shopProductApi/doGetMyProductStockList'
  return translatedRows(await request.get(path, fields, options), managedOf)
}

/** The own products with their stock. */
export const readProductStock = (
  { queryName, shelf, price }: StockKinds & { queryName: string },
  page: PageAsked,
  options?: RequestOptions,
) => {
  const fields = { queryName, type: stockShelves[shelf], priceType: stockPrices[price], ...page }
  return request.get('/api/shoppingMall/doGetMyProductStockList', fields, options)
}

/** The own special offers. */
export const readOwnOffers = async (
  place: OfferList,
  queryName: string,
  page: PageAsked,
  options?: RequestOptions,
) => {
  const fields = { type: offerLists[place], queryName, ...page }
  const path = '/api/shoppingMall/doGetCheapGoodsList'
  return translatedRows(await request.get(path, fields, options), managedOf)
}

/** A shop's name and head, and how many products it has, new ones apart. */
export const readShopFigures = (userId: string, options?: RequestOptions) =>
  request.post('/api/shoppingMall/doGetShopNewTop', { userId }, options)

/** The levels of the viewer's company, with their discounts. */
export const readCompanyLevels = () =>
  request.get('/api/companyApi/doGetCompanyConfig', { type: '3' })
