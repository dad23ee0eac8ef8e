import type { TransactionClient } from '@contract/families/shoppingMall/visitors'
import { paperStates } from '@contract/rules/application'
import { mallStates } from '@contract/rules/mallOrder'
import { relationKinds, type RelationKind } from '@contract/rules/relation'
import type { PageAsked } from '@/server/pagedList'
import { request, succeeded, type RequestOptions } from '@/server/request'
import { downloadExport } from '@/server/upload'
import { inWords, translated, translatedRows } from '@/server/words'
import { remember } from '@/session/store'

/** The fans, or those whom the user follows, with their groups; all, or those whose names hold a text. */
export const readFriends = (kind: RelationKind, queryName?: string, options?: RequestOptions) =>
  request.get(
    '/api/friendsApi/doGetMyFriendList',
    { type: relationKinds[kind], queryName },
    options,
  )
export const readFans = (queryName?: string) => readFriends('fans', queryName)

/** This reading has the codes the other way round. */
const searchedKinds: Record<RelationKind, '1' | '2'> = { fans: '1', follows: '2' }
export const findFriends = (kind: RelationKind, name: string) =>
  request.get('/api/friendsApi/doGetMyFriendByName', { friendType: searchedKinds[kind], name })

/** Customers who wait to be shown the purchase prices. */
export const countPriceApplications = (options = { quiet: true }) =>
  request.get('/api/companyApi/doGetApplyToViewThePurchasePriceNumber', {}, options)

/** Counts the new fans of today, for the album's tab bar. */
export async function countNewFans(options = { quiet: true }) {
  const reply = await request.get('/api/friendsApi/doGetNewFans', {}, options)
  if (succeeded(reply)) remember({ lookFansNum: Number(reply.data.num) })
}

/** The user's application to the group chats of a seller. */
export const readGroupApplication = async (friendUserId: string) =>
  translated(
    await request.get('/api/teamChatApi/doGetFriendGroupChatList', { friendUserId }),
    (sent) => inWords(sent, { state: paperStates }),
  )

/** The sides of a shop that have visitors of their own. */
const visitedSides = { album: '1', mall: '2' } as const
export type VisitedSide = keyof typeof visitedSides

export const readVisitCounters = (side: VisitedSide, options: RequestOptions) =>
  request.get('/api/shopDataApi/doGetVisitorAndPopularity', { type: visitedSides[side] }, options)

interface VisitWish {
  startTime: string
  endTime: string
}
/** The visitors of a period; `tab` is the place of its tab. */
export const readVisitors = (
  side: VisitedSide,
  { tab, ...days }: VisitWish & { tab: number },
  page: PageAsked,
  options: RequestOptions,
) => {
  const fields = { type: visitedSides[side], timeType: `${tab + 1}`, ...days, ...page }
  return request.get('/api/shopDataApi/doGetVisitor', fields, options)
}
export const saveVisitors = (side: VisitedSide, days: VisitWish) =>
  downloadExport('/api/shoppingMall/exportVisitor', { type: visitedSides[side], ...days })

const buyerOf = (sent: TransactionClient) => inWords(sent, { state: mallStates })
export type Buyer = ReturnType<typeof buyerOf>

/** The buyers of the mall front since the day that a filter names by its position. */
export const readBuyers = async (filter: number, page: PageAsked, options: RequestOptions) =>
  translatedRows(
    await request.get(
      '/api/shoppingMall/doGetTransactionClientList',
      { queryType: filter, ...page },
      options,
    ),
    buyerOf,
  )
