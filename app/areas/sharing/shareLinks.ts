import { codeText as textOfCode, shareQuery } from '@contract/rules/shareLinks'
import { config } from '@/shell/config'

export { cardPage, cardPath, shareQuery } from '@contract/rules/shareLinks'

export const codeText = (query: string) => textOfCode(query, config.publicUrl)

export const productQuery = (id: string, shopId: string) =>
  shareQuery('product', { id, bindId: shopId })
