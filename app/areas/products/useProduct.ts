import { useSharedDraft } from '@/shell/sharedDraft'
import { emptyDraft, type ProductDraft } from './draft'
import { mallColumns } from './mallPrices'

/** The product of the nearest editor, for its sub-screens and the parts that stand in several. */
export const useProduct = () =>
  useSharedDraft<ProductDraft>('product', () => emptyDraft(mallColumns('regular')))

/** An editor's own. */
export const useOwnProduct = (start: () => ProductDraft) => useSharedDraft('product', start, true)
