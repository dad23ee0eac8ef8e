import { owner } from '@contract/families/shoppingMall/owner'
import { answer } from '../../answer'

export default answer(owner, {})
