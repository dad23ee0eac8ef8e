import { refusalOf } from '@contract/rules/account'
import { account } from '@/session/account'
import { ask, tell } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'

const wayOn = '去切换'

/** Says why somebody can't join a shop; whoever sells goods of their own can change that. */
export function useJoinRefusal() {
  const { openScreen } = useScreen()
  const mayChange = (refusal: string) =>
    account().kind === 'seller' && refusal === refusalOf('seller', 'join')
  const change = () => openScreen('pages/shopMall/person/changeiden', { type: 'seller' })
  return {
    async say(refusal: string) {
      if (!mayChange(refusal)) return tell(refusal)
      if (await ask(refusal, { ok: wayOn })) change()
    },
    /** The same for an `EmptyState`. */
    shown: (text: string) => ({
      text,
      ...(mayChange(text) && { action: wayOn, onAction: change }),
    }),
  }
}
