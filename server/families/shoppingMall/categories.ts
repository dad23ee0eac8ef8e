import { categories } from '@contract/families/shoppingMall/categories'
import { answer } from '../../answer'

export default answer(categories, {})
