import { wallet } from '@contract/families/shoppingMall/wallet'
import { answer } from '../../answer'

export default answer(wallet, {})
