/** How screens call the roles in a team. */
export const roleNames = {
  list: { 0: '成员', 1: '助理', 2: '队长' },
  profile: { 0: '团成员', 1: '团助理', 2: '团队长' },
} as const

/** Who may publish, or add members, by the code of the rule. */
export const ruleNames = ['所有成员', '仅团队长', '团队长与助理', '指定成员'] as const
