import type { Family } from '@contract/operation'
import { replyCodes } from '@contract/reply'
import { Refusal } from './refusal'

/** Operations that are agreed upon and not answered yet say so. */
export const soon = <F extends Family, O extends keyof F>(_family: F, ...names: O[]) =>
  Object.fromEntries(
    names.map((name) => [
      name,
      () => Promise.reject(new Refusal('该功能暂未开放，请稍后再试', replyCodes.refused)),
    ]),
  ) as unknown as { [N in O]: () => Promise<never> }
