import { may } from '@contract/rules/account'
import type { CardButton, CardView, Situation } from '../mallRoles'

const ownButtons: CardButton[] = ['save', 'pin', 'unlist']

/** The product cards of a category. Their commissions go by other rules than at home. */
export function categoryCard({ own, viewer, partner, entrance }: Situation): CardView {
  const seller = may(viewer, 'publish')
  const agent = may(viewer, 'resell')
  const earns = (seller && entrance) || (agent && own && !partner)
  const sellsFor = agent && !own && entrance
  const worth = earns ? 'worth' : 'never'
  const buttons = own ? [...(seller ? (['edit'] as const) : []), ...ownButtons] : ['save']
  return {
    offer: true,
    commission: sellsFor && partner ? 'always' : worth,
    first: sellsFor ? 'sellFor' : 'share',
    buttons: own && viewer === 'expert' ? [] : (buttons as CardButton[]),
    source: false,
  }
}
