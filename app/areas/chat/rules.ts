import { chooseAction } from '@/shell/feedback'

/** Who may publish in a group, or add members, by the code of the rule. */
export const ruleNames = ['所有成员', '仅团队长', '团队长与助理', '指定成员'] as const

/** Answers the code of the chosen rule; `most` of them are offered. */
export const chooseRule = (most: number = ruleNames.length) =>
  chooseAction(ruleNames.slice(0, most).map((text, value) => ({ text, value })))
