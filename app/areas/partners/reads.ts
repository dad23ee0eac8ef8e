import type { RequestOptions } from '@/server/request'
import { request } from '@/server/request'

/** What a new partner of a shop pays. */
export const readPartnerFee = (shopId: string, options?: RequestOptions) =>
  request.get('/api/storedValueApi/doGetShopAgencyPriceSet', { shopId }, options)

/** The caller's application to a shop. */
export const readApplication = (shopUserId: string, options?: RequestOptions) =>
  request.get('/api/shoppingMall/jumpDistributorApplication', { shopUserId }, options)

export const readExpertSettings = (shopId: string, options?: RequestOptions) =>
  request.get('/api/expertApi/doGetMyConfig', { shopId }, options)

export const readOwnAccount = (options?: RequestOptions) =>
  request.get('/api/shoppingMall/doGetUserInfoByBuy', {}, options)
