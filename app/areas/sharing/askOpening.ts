import { ask } from '@/shell/feedback'

/** Asked before an owner sends out what only some people may see. */
export const askOpening = () => ask('这件商品没有对所有人公开，分享出去后谁都能看到，确定分享吗？')
