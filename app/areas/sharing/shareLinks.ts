import { codeText as textOfCode, shareQuery } from '@contract/rules/shareLinks'
import { config } from '@/shell/config'

export { cardPage, cardPath, shareQuery } from '@contract/rules/shareLinks'

export const codeText = (query: string) => textOfCode(query, config.publicUrl)

/** The link of goods in a share window; `shopId` is the shop in view. */
export const linkOf = (goods: { id: string; shopId?: string }, shopId: string) =>
  productQuery(goods.id, goods.shopId ?? shopId)

export const productQuery = (id: string, shopId: string) =>
  shareQuery('product', { id, bindId: shopId })
