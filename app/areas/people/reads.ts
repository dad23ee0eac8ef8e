import { paperStates } from '@contract/rules/application'
import { relationKinds, type RelationKind } from '@contract/rules/relation'
import { request, succeeded, type RequestOptions } from '@/server/request'
import { inWords, translated } from '@/server/words'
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
