import { goods } from '@contract/families/shoppingMall/goods'
import { answer } from '../../answer'

export default answer(goods, {})
