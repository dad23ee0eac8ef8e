import type { CardButton, Situation } from '../mallRoles'

/** What a viewer may do in a special-offer zone. */
export interface OfferView {
  /** Marks rows, to move them to the shop's home. */
  choosing: boolean
  adding: boolean
  commission: boolean
  /** A partner may take the offers into the own shop. */
  sellsFor: boolean
  buttons: CardButton[]
}

/** `inCompany`: the viewer's account belongs to a company. */
export function offerView(situation: Situation, inCompany: boolean): OfferView {
  const { own, viewer, partner, front, level, expert, viewerExpert, companyShop } = situation
  const seller = viewer === '1'
  const sellsFor = !own && viewer === '2' && partner
  // Sellers without a company copy from each other.
  const copies = !own && seller && (companyShop || (!inCompany && front === 'seller'))
  const shown: Partial<Record<CardButton, boolean>> = {
    editpro: own && seller,
    savepro: true,
    changeLike: !own,
    zhiding: own,
    updateProductState: own,
    copypro: copies,
  }
  const buttons = (Object.keys(shown) as CardButton[]).filter((name) => shown[name])
  return {
    choosing: own && seller,
    adding: own && level !== '88' && !expert,
    commission: own || sellsFor,
    sellsFor,
    buttons: viewerExpert ? [] : buttons,
  }
}
