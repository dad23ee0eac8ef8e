import { shops } from './shops'
import { goods } from './goods'
import { cart } from './cart'
import { categories } from './categories'
import { editor } from './editor'
import { owner } from './owner'
import { wallet } from './wallet'
import { marketing } from './marketing'
import { partners } from './partners'

/** The widest family is written in parts, one a subject. */
export const shoppingMall = {
  ...shops,
  ...goods,
  ...cart,
  ...categories,
  ...editor,
  ...owner,
  ...wallet,
  ...marketing,
  ...partners,
}
