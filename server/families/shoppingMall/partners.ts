import { partners } from '@contract/families/shoppingMall/partners'
import { answer } from '../../answer'

export default answer(partners, {})
