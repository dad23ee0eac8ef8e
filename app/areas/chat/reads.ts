/*
 * Fetches what the chat screens show of groups, members, trades and system notices, and turns the
 * codes in the replies into words. Most replies pass through `translated` or `translatedRows` to a
 * mapper such as `groupOf`. The exported types are derived from the mappers and readers, so a
 * change there reaches the types of every screen that uses them. `runningTrades` goes another way:
 * it answers a finished sentence for a question.
 */
import type { ChatMessage } from '@contract/families/chatApi'
import type { TeamDetail, TeamMember } from '@contract/families/teamApi'
import type { SystemMessage } from '@contract/families/userInfoApi'
import { allocationKinds, allocationStates } from '@contract/rules/allocation'
import { messageTypes } from '@contract/rules/chat'
import { groupRoleOf, groupRoles, groupRules } from '@contract/rules/group'
import { noticeKinds, noticeLists } from '@contract/rules/notices'
import type { PageAsked } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request, succeeded, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

export const messageOf = (sent: ChatMessage) => inWords(sent, { messageType: messageTypes })
export type Message = ReturnType<typeof messageOf>

/**
 * `none: 0` joins the codes of `allocationKinds`, so a member whose demandGoods is 0 comes out as
 * `none`.
 */
const memberOf = (sent: TeamMember) =>
  inWords(sent, { role: groupRoles, demandGoods: { none: 0, ...allocationKinds } })
export type Member = ReturnType<typeof memberOf>

/** The members of a group, and what the user may do with them. */
export const readMembers = async (
  teamId: string,
  which: { isDelete?: boolean; queryName?: string },
  options?: RequestOptions,
) =>
  translated(
    await request.get('/api/teamApi/doGetTeamPeopleList', { teamId, ...which }, options),
    ({ list, role, add, del }) => ({
      list: list.map(memberOf),
      role: groupRoleOf(role),
      mayAdd: add,
      mayRemove: del,
    }),
  )
export const useMembers = (teamId: string, which: { isDelete?: boolean } = {}) =>
  useReading((options) => readMembers(teamId, which, options))
export type Members = NonNullable<ReturnType<typeof useMembers>['data']['value']>

/**
 * `isSync` stands after the spread so that its boolean replaces the code that was sent: 1 gives
 * true, anything else false.
 */
const groupOf = (sent: TeamDetail) => ({
  ...inWords(sent, {
    identity: groupRoles,
    publishPermission: groupRules,
    invitationPermission: groupRules,
  }),
  isSync: sent.isSync === 1,
})
export type Group = ReturnType<typeof groupOf>

export const readGroup = async (teamId: string, options: RequestOptions) =>
  translated(await request.get('/api/teamApi/doGetMyTeamDetail', { teamId }, options), groupOf)

/**
 * The trades on the square that go on while a group ends, or some of its members go: a further sentence
 * of the question before it, "" for none.
 */
export async function runningTrades(teamId: string, memberUserIds?: string[]) {
  const path = '/api/demandGoodsOrderApi/doGetRunningOrderNum'
  const reply = await request.get(path, { teamId, memberUserIds }, { quiet: true })
  // A failed call and a count of 0 both give "", so the caller can append the answer without a
  // check and still ask its question.
  if (!succeeded(reply) || !reply.data.num) return ''
  // The line break at the front sets the sentence below the question that it is appended to.
  return `\n还有${reply.data.num}笔调配正在进行，双方仍可在“我的调配中心”完成。`
}

/** The latest post of a member on the square, and whether it still waits for somebody. */
export const readLatestPost = async (teamId: string, userId: string) =>
  translated(
    await request.get('/api/demandGoodsOrderApi/doGetUserDemandGoodsOrder', { teamId, userId }),
    ({ obj }) => obj && { id: obj.id, isOpen: obj.state === allocationStates.open },
  )

const noticeOf = (sent: SystemMessage) => inWords(sent, { category: noticeKinds })
export type Notice = ReturnType<typeof noticeOf>

/**
 * `of` is a name out of `noticeLists`; the request carries the code that stands for it, together
 * with the fields of the page asked for.
 */
export const readNotices = async (of: keyof typeof noticeLists, page: PageAsked) =>
  translatedRows(
    await request.get('/api/userInfoApi/doGetSystemMessageList', {
      type: noticeLists[of],
      ...page,
    }),
    noticeOf,
  )
