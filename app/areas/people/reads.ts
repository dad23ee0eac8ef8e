import { remember } from '@/session/store'
import { request, succeeded } from '@/server/request'

/** The fans with their groups; all of them, or those whose names hold this. */
export const readFans = (queryName?: string) =>
  request.get('/api/friendsApi/doGetMyFriendList', { type: '2', queryName })

/** How many customers wait to be shown the purchase prices. */
export const countPriceApplications = (options = { quiet: true }) =>
  request.get('/api/companyApi/doGetApplyToViewThePurchasePriceNumber', {}, options)

/** The new fans of today, whose number the album's tab bar shows. */
export async function countNewFans(options = { quiet: true }) {
  const reply = await request.get('/api/friendsApi/doGetNewFans', {}, options)
  if (succeeded(reply)) remember({ lookFansNum: Number(reply.data.num) })
}
