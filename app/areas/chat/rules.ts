import type { GroupRule } from '@contract/rules/group'
import { keysOf } from '@contract/rules/steps'
import { chooseAction } from '@/shell/feedback'

/** The rules for publishing in a group, and for adding members. */
export const ruleNames: Record<GroupRule, string> = {
  everybody: '所有成员',
  owner: '仅团队长',
  keepers: '团队长与助理',
  listed: '指定成员',
}

/** Answers the chosen rule; where a group can't name members, `listed` isn't offered. */
export const chooseRule = (offersListed = true) =>
  chooseAction(
    keysOf(ruleNames)
      .filter((rule) => offersListed || rule !== 'listed')
      .map((rule) => ({ text: ruleNames[rule], value: rule })),
  )
