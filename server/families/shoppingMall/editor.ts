import { editor } from '@contract/families/shoppingMall/editor'
import { answer } from '../../answer'

export default answer(editor, {})
