import { whileBusy } from '@/shell/feedback'
import { request, type RequestOptions } from '@/server/request'

/** All of a product, of which a list knows only a part. */
export const readWholeProduct = (shopProductId: string) =>
  whileBusy(() => request.get('/api/shoppingMall/doGetProductDetail', { shopProductId }))

/** A shop's name and head, and how many products it has, new ones apart. */
export const readShopFigures = (userId: string, options?: RequestOptions) =>
  request.post('/api/shoppingMall/doGetShopNewTop', { userId }, options)

/** The levels of the viewer's company, with their discounts. */
export const readCompanyLevels = () =>
  request.get('/api/companyApi/doGetCompanyConfig', { type: '3' })
