/** How screens call the roles in a team. */
export const roleNames = {
  list: { 0: '成员', 1: '助理', 2: '队长' },
  profile: { 0: '团成员', 1: '团助理', 2: '团队长' },
} as const
