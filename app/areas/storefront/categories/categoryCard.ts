import type { CardButton, CardView, Situation } from '../mallRoles'

const ownButtons: CardButton[] = ['savepro', 'zhiding', 'updateProductState']

/** The goods cards of a category. Their prices and commissions go by other rules than at home. */
export function categoryCard({ own, viewer, partner, entrance, expert }: Situation): CardView {
  const seller = viewer === '1'
  const agent = viewer === '2'
  const earns = (seller && entrance) || (agent && own && !partner)
  const sellsFor = agent && !own && entrance
  const buttons = own ? [...(seller ? (['editpro'] as const) : []), ...ownButtons] : ['savepro']
  return {
    price: (seller && own) || (agent && !own) ? 'marketPrice' : 'distributionPrice',
    lower: false,
    offer: true,
    commission: sellsFor && partner ? 'always' : earns ? 'worth' : 'never',
    beside: sellsFor ? 'helpta' : 'sharepro',
    buttons: own && expert ? [] : (buttons as CardButton[]),
    source: false,
  }
}
