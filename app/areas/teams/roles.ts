import type { GroupRole } from '@contract/rules/group'

/** The roles in a team, as lists and profiles call them. */
export const roleNames = {
  list: { member: '成员', assistant: '助理', owner: '队长' },
  profile: { member: '团成员', assistant: '团助理', owner: '团队长' },
} as const satisfies Record<string, Record<GroupRole, string>>
