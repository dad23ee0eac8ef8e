import { ask } from '@/shell/feedback'

/** Asked before an owner sends out what only some people may see. */
export const askOpening = () =>
  ask('只有部分人能看到它；分享出去的图片和文字，谁都能看到。确定要分享吗？')
