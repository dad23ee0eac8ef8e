import { ask } from '@/shell/feedback'
import { openScreen } from '@/shell/stack'

/** Tells somebody why they can't sell goods of their own, and leads to those of friends. */
export async function leadToFriends(refusal: string) {
  if (await ask(refusal, { ok: '去好友商城' })) openScreen('pages/shopMall/friendShop')
}
