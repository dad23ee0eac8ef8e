import { replyCodes } from '@contract/reply'
import { tell } from '@/shell/feedback'
import { changesOf, type Facts } from './merging'
import type { Reply } from './request'

const toldByEditors = new WeakSet<Reply<unknown>>()
export const isToldByEditor = (reply: Reply<unknown>) => toldByEditors.has(reply)

/**
 * Somebody else has saved the same record since it was opened, and nothing was written. Whoever asks
 * tells the user what has changed; where nobody does, the request service says that it has.
 */
export function isOvertaken(reply: Reply<unknown>) {
  const isSo = reply.code === replyCodes.overtaken
  if (isSo) toldByEditors.add(reply)
  return isSo
}

/** Says what somebody else has saved meanwhile. What was typed here waits to be saved again. */
export const tellOvertaken = (before: Facts, now: Facts) =>
  tell([...changesOf(before, now), '', '您的修改都还在，请核对后再次保存。'].join('\n'), {
    title: '其他人刚刚修改了',
  })
