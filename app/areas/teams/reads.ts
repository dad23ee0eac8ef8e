/*
 * Asks the server about teams, their posts and the goods their members trade, and puts the codes
 * in its records into words. A typical read exchanges the caller's words for codes, sends the
 * request and hands the reply to `translated` or `translatedRows` with a function that reshapes
 * one record. The record types are taken from those functions, so a changed mapping also changes
 * what the screens may use. A few readers, such as `readTeamRanking`, return the reply as it came.
 */
import { teamLists } from '@contract/rules/group'
import type { AllocationOrder } from '@contract/families/demandGoodsOrderApi'
import type {
  Team,
  TeamComment,
  TeamHome,
  TeamLabel,
  TeamMaterialGroup,
  TeamMemberProfile,
} from '@contract/families/teamApi'
import { postMedia } from '@contract/rules/album'
import {
  allocationKinds,
  allocationStateOf,
  allocationStates,
  type AllocationKind,
} from '@contract/rules/allocation'
import {
  groupRoleOf,
  groupRoles,
  labelStates,
  teamDeeds,
  teamMaterials,
  type GroupRole,
  type TeamDeed,
} from '@contract/rules/group'
import { usePagedList, type PageAsked } from '@/server/pagedList'
import { useReading } from '@/server/reading'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

/**
 * The spread has to come first: the boolean `isSync` then replaces the number of the same name.
 * Both flags are true for exactly 1 and false for anything else.
 */
const teamOf = (sent: Team) => ({
  ...inWords(sent, { role: groupRoles }),
  isPinned: sent.sorted === 1,
  isSync: sent.isSync === 1,
})
export type OwnTeam = ReturnType<typeof teamOf>

/**
 * An empty `role` is sent on as it is, because `&&` stops before the table is asked; any other
 * role goes out as its code.
 */
export const readTeams = async (
  { role, queryKey }: { role: GroupRole | ''; queryKey: string },
  options: RequestOptions,
) =>
  translatedRows(
    await request.get(
      '/api/teamApi/doGetMyTeamList',
      { type: teamLists.all, queryKey, role: role && groupRoles[role] },
      options,
    ),
    teamOf,
  )

/**
 * The two permissions become booleans: 1 gives true, while 0 or a missing value gives false.
 */
const homeOf = (sent: TeamHome) => ({
  ...inWords(sent, { role: groupRoles }),
  mayPublish: sent.publishPermission === 1,
  mayInvite: sent.invitationPermission === 1,
})
export const readTeamHome = async (teamId: string, options: RequestOptions) =>
  translated(await request.get('/api/teamApi/doGetTeamHome', { teamId }, options), homeOf)

const labelOf = (sent: TeamLabel) => inWords(sent, { state: labelStates })
export type Label = ReturnType<typeof labelOf>

/**
 * The reply is one object with a list inside, so `translated` is used and the list is mapped here.
 * The `role` beside it is a lone code and goes through `groupRoleOf`, not `inWords`.
 */
export const readLabels = async (teamId: string) =>
  translated(
    await request.get('/api/teamApi/doGetTeamLabelList', { teamId }),
    ({ list, role }) => ({ list: list.map(labelOf), role: groupRoleOf(role) }),
  )

const profileOf = (sent: TeamMemberProfile) => inWords(sent, { role: groupRoles })
export type MemberProfile = ReturnType<typeof profileOf>

/** A member of a team, and the posts that they brought into it. */
export function useMemberPosts(teamId: string, userId: string) {
  return {
    profile: useReading(async () =>
      translated(
        await request.get('/api/teamApi/doGetTeamUserDetailTop', { teamId, userId }),
        profileOf,
      ),
    ),
    days: usePagedList(
      (page, options) => {
        const path = '/api/teamApi/doGetTeamUserDetailProductList'
        // This address wants the member as `friendId`, while the one for the profile takes the
        // same id as `userId`.
        return request.get(path, { teamId, friendId: userId, ...page }, options)
      },
      { key: 'time' },
    ),
  }
}

/** The deeds of all members since a team was founded. */
export const readMemberFigures = async (teamId: string) =>
  translatedRows(await request.get('/api/teamApi/doGetTeamUserData', { teamId }), (row) =>
    inWords(row, { role: groupRoles }),
  )

export const readTeamRanking = (teamId: string, deed: TeamDeed) =>
  request.get('/api/teamApi/doGetTeamRanking', { teamId, queryType: teamDeeds[deed] })

/**
 * Narrower than `readTeamRanking`: two deeds are accepted, though their codes come from the same
 * table.
 */
export const readWeek = (teamId: string, deed: 'published' | 'taken') =>
  request.get('/api/teamApi/doGetTeamData', { teamId, queryType: teamDeeds[deed] })

/**
 * The codes stand one level down, in the entries of `list`; the other fields of the group pass
 * through unchanged.
 */
const materialsOf = ({ list, ...group }: TeamMaterialGroup) => ({
  ...group,
  list: list.map((one) => inWords(one, { albumType: postMedia })),
})
/** Pictures and films of one member, or of one day. */
export type Materials = ReturnType<typeof materialsOf>

export const readMaterials = async (
  teamId: string,
  by: keyof typeof teamMaterials,
  page: PageAsked,
  options: RequestOptions,
) =>
  translatedRows(
    await request.get(
      '/api/teamApi/doGetTeamMaterialList',
      { teamId, queryType: teamMaterials[by], ...page },
      options,
    ),
    materialsOf,
  )

/**
 * `type` is dropped in favour of `isAnswer`: 2 gives true, any other value false. That agrees with
 * `useTeamComment`, which sends '2' when a comment is answered and '1' otherwise.
 */
const commentOf = ({ type, ...comment }: TeamComment) => ({
  ...comment,
  /** It answers somebody. */
  isAnswer: type === 2,
})
export type PostComment = ReturnType<typeof commentOf>

/**
 * The comments are taken out before `inWords` sees the post, since they need `commentOf`, and are
 * put back in their new form.
 */
export const readTeamPost = async (teamProductRecordId: string, options: RequestOptions) =>
  translated(
    await request.get('/api/teamApi/doGetTeamProductDetail', { teamProductRecordId }, options),
    ({ commentsList, ...sent }) => ({
      ...inWords(sent, { role: groupRoles }),
      commentsList: commentsList.map(commentOf),
    }),
  )

/**
 * `state` is worked out from the whole record as it was sent. It stands after the spread so that
 * it overrides a `state` that came with the record.
 */
const allocationOf = (sent: AllocationOrder) => ({
  ...inWords(sent, { type: allocationKinds }),
  state: allocationStateOf(sent),
})
/** Goods that a member of a team seeks or offers, and the trade that becomes of it. */
export type Allocation = ReturnType<typeof allocationOf>

/**
 * Filters that both list readers spread into their query unchanged, so these names are the ones
 * the server receives.
 */
interface AllocationWish {
  queryKey?: string
  startTime?: string
  endTime?: string
}

/** The square of a team: all posts of a kind, those of others, or the user's own. */
export const readSquare = async (
  teamId: string,
  { kind, whose = 'all', ...wish }: AllocationWish & { kind: AllocationKind; whose?: Whose },
  page: PageAsked,
  options: RequestOptions,
) =>
  translatedRows(
    await request.get(
      '/api/demandGoodsOrderApi/doGetOrderList',
      { teamId, type: allocationKinds[kind], isMe: whoseCodes[whose], ...wish, ...page },
      options,
    ),
    allocationOf,
  )
/**
 * Stands below `readSquare`, which works because the function reads it only when called, after the
 * module has loaded. `whose: 'own'` goes out as `isMe: '1'`.
 */
const whoseCodes = { all: '', others: '0', own: '1' } as const
export type Whose = keyof typeof whoseCodes

/** The sides of the user's own centre, and the tabs there. */
const sides = { published: '1', taken: '2' } as const
/**
 * The codes come from the shared states, so a state added there becomes a valid tab here; `all`
 * has a code of its own.
 */
const tabs = { all: '0', ...allocationStates } as const
export type AllocationSide = keyof typeof sides
export type AllocationTab = keyof typeof tabs

export const readOwnAllocations = async (
  teamId: string,
  wish: AllocationWish & { side: AllocationSide; tab: AllocationTab; kind?: AllocationKind },
  page: PageAsked,
  options: RequestOptions,
) => {
  // The three words are taken out so that `rest` holds filters alone; otherwise they would be sent
  // beside their codes.
  const { side, tab, kind, ...rest } = wish
  // Here `type` carries the side and `category` the kind, whereas `readSquare` sends the kind as
  // `type`. Side `taken` on tab `all` without a kind gives type '2', state '0' and an undefined
  // category.
  const codes = { type: sides[side], state: tabs[tab], category: kind && allocationKinds[kind] }
  return translatedRows(
    await request.get(
      '/api/demandGoodsOrderApi/doGetMyOrderList',
      { teamId, ...codes, ...rest, ...page },
      options,
    ),
    allocationOf,
  )
}

/**
 * The order lies under `obj` in this reply, so it is unwrapped before it is translated like a row
 * of the lists.
 */
export const readAllocation = async (id: string) =>
  translated(await request.get('/api/demandGoodsOrderApi/doGetOrderDetail', { id }), ({ obj }) =>
    allocationOf(obj),
  )
