import { wordOf } from './steps'

/** The roles in a group chat or a team, with the codes of the wire and the tables. */
export const groupRoles = { member: '0', assistant: '1', owner: '2' } as const
export type GroupRole = keyof typeof groupRoles
export type GroupRoleCode = (typeof groupRoles)[GroupRole]

/** The roles that keep a group in order: its settings, its posts and its members. */
export const keepsGroup: Record<GroupRole, boolean> = {
  member: false,
  assistant: true,
  owner: true,
}
export const groupRoleOf = (code: GroupRoleCode) => wordOf(groupRoles, code)!

/** The rules for publishing in a group, and for adding members, with the codes of the wire and the tables. */
export const groupRules = { everybody: 0, owner: 1, keepers: 2, listed: 3 } as const
export type GroupRule = keyof typeof groupRules

/** The states of a team's categories: posts are put under those in use, with the codes of the wire. */
export const labelStates = { inUse: '1', paused: '2' } as const

/** The teams of a user: all, or those that take posts from them; with the codes of the wire. */
export const teamLists = { all: '1', open: '2' } as const

/** The posts of a team: all, or those of one category; with the codes of the wire. */
export const teamPostLists = { all: '0', labelled: '3' } as const

/** The ways to group the pictures of a team's posts, with the codes of the wire. */
export const teamMaterials = { member: '0', day: '1' } as const

/** The deeds of members with the posts of a team, with the codes of the wire. */
export const teamDeeds = { published: '0', taken: '1', liked: '2' } as const
export type TeamDeed = keyof typeof teamDeeds
