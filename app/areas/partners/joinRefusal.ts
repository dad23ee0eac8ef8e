import { refusalOf } from '@contract/rules/account'
import { account } from '@/session/account'
import { useScreen } from '@/shell/screen'

/** Why somebody can't join a shop, for an `EmptyState`; whoever sells goods of their own can change that. */
export function useJoinRefusal() {
  const { openScreen } = useScreen()
  const change = () => openScreen('pages/shopMall/person/changeiden', { type: 'seller' })
  return (text: string) => {
    const mayChange = account().kind === 'seller' && text === refusalOf('seller', 'join')
    return { text, ...(mayChange && { action: '去切换', onAction: change }) }
  }
}
