import { may } from '@contract/rules/account'
import type { CardButton, CardView, Situation } from '../mallRoles'

const ownButtons: CardButton[] = ['savepro', 'zhiding', 'updateProductState']

/** The product cards of a category. Their prices and commissions go by other rules than at home. */
export function categoryCard({ own, viewer, partner, entrance }: Situation): CardView {
  const seller = may(viewer, 'publish')
  const agent = may(viewer, 'resell')
  const earns = (seller && entrance) || (agent && own && !partner)
  const sellsFor = agent && !own && entrance
  const buttons = own ? [...(seller ? (['editpro'] as const) : []), ...ownButtons] : ['savepro']
  return {
    price: (seller && own) || (agent && !own) ? 'marketPrice' : 'distributionPrice',
    lower: false,
    offer: true,
    commission: sellsFor && partner ? 'always' : earns ? 'worth' : 'never',
    first: sellsFor ? 'helpta' : 'sharepro',
    buttons: own && viewer === 'expert' ? [] : (buttons as CardButton[]),
    source: false,
  }
}
