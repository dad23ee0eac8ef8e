import { replyCodes } from '@contract/reply'
import { tell } from '@/shell/feedback'
import { changesOf, type Facts } from './merging'
import type { Reply } from './request'

/** Somebody else has saved the same record since it was opened. Nothing was written, and nobody told. */
export const isOvertaken = ({ code }: Reply<unknown>) => code === replyCodes.overtaken

/** Says what somebody else has saved meanwhile. What was typed here waits to be saved again. */
export const tellOvertaken = (before: Facts, now: Facts) =>
  tell([...changesOf(before, now), '', '您的修改都还在，请核对后再次保存。'].join('\n'), {
    title: '其他人刚刚修改了',
  })
