import { shops } from '@contract/families/shoppingMall/shops'
import { answer } from '../../answer'

export default answer(shops, {})
