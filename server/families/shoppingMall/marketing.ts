import { marketing } from '@contract/families/shoppingMall/marketing'
import { answer } from '../../answer'

export default answer(marketing, {})
