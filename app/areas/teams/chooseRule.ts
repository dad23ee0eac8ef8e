import { ruleNames } from './roles'
import { chooseAction } from '@/shell/feedback'

/** Answers the code of the chosen rule. */
export const chooseRule = () => chooseAction(ruleNames.map((text, value) => ({ text, value })))
