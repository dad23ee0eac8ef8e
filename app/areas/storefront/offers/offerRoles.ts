import { may } from '@contract/rules/account'
import type { CardButton, Situation } from '../mallRoles'

/** The rights of a viewer in a special-offer zone. */
export interface OfferView {
  /** Marks rows, to move them to the shop's home. */
  choosing: boolean
  adding: boolean
  commission: boolean
  /** A partner may take the offers into the own shop. */
  sellsFor: boolean
  buttons: CardButton[]
}

export function offerView({ own, viewer, shop, partner, companyShop }: Situation): OfferView {
  const seller = may(viewer, 'publish')
  const sellsFor = !own && may(viewer, 'resell') && partner
  // Sellers without a company copy from each other.
  const copies = !own && seller && (companyShop || (viewer === 'seller' && may(shop, 'publish')))
  const shown: Partial<Record<CardButton, boolean>> = {
    edit: own && seller,
    save: true,
    like: !own,
    pin: own,
    unlist: own,
    copy: copies,
  }
  const buttons = (Object.keys(shown) as CardButton[]).filter((name) => shown[name])
  return {
    choosing: own && seller,
    adding: own && !['staff', 'expert'].includes(viewer),
    commission: own || sellsFor,
    sellsFor,
    buttons: viewer === 'expert' ? [] : buttons,
  }
}
