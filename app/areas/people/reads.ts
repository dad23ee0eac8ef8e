import { request } from '@/server/request'

/** How many customers wait to be shown the purchase prices. */
export const countPriceApplications = (options = { quiet: true }) =>
  request.get('/api/companyApi/doGetApplyToViewThePurchasePriceNumber', {}, options)
