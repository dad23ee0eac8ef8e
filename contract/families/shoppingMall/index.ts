import { shops } from './shops'
import { products } from './products'
import { cart } from './cart'
import { categories } from './categories'
import { editor } from './editor'
import { manage } from './manage'
import { owner } from './owner'
import { sales } from './sales'
import { wallet } from './wallet'
import { marketing } from './marketing'
import { partners } from './partners'
import { visitors } from './visitors'

/** The widest family is written in parts, one a subject. */
export const shoppingMall = {
  ...shops,
  ...products,
  ...cart,
  ...categories,
  ...editor,
  ...manage,
  ...owner,
  ...sales,
  ...wallet,
  ...marketing,
  ...partners,
  ...visitors,
}
