import { cart } from '@contract/families/shoppingMall/cart'
import { answer } from '../../answer'

export default answer(cart, {})
