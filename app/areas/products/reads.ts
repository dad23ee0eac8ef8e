import type { SentTo } from '@contract/api'
import type { MallProductDetail } from '@contract/families/shoppingMall/records'
import type { OwnProduct } from '@contract/families/shoppingMall/manage'
import { priceTypes } from '@contract/rules/priceTypes'
import { shelfStates } from '@contract/rules/shelf'
import { whileBusy } from '@/shell/feedback'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated } from '@/server/words'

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
export const managedOf = (row: OwnProduct) => inWords(row, { state: shelfStates })
export type ManagedProduct = ReturnType<typeof managedOf>

/** A shop's name and head, and how many products it has, new ones apart. */
export const readShopFigures = (userId: string, options?: RequestOptions) =>
  request.post('/api/shoppingMall/doGetShopNewTop', { userId }, options)

/** The levels of the viewer's company, with their discounts. */
export const readCompanyLevels = () =>
  request.get('/api/companyApi/doGetCompanyConfig', { type: '3' })
