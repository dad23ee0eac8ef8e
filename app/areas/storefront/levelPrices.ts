/*
 * Lists the prices of one product: up to three of its own, then one for each given level, worked
 * out from the tag price.
 */
import type { CompanyLevel } from '@contract/families/companyApi'
import type { Product } from '@/areas/products/productWords'
import { levelPrice } from '@contract/rules/price'

export interface LevelPriceRow {
  name: string
  discount: string
  price: string
}

/** The prices of a product, then those of each level of its company. */
export function levelPrices(
  row: Pick<Product, 'tagPrice' | 'marketPrice' | 'price' | 'priceType'>,
  levels: CompanyLevel[],
): LevelPriceRow[] {
  const own = [
    { name: '吊牌价', discount: '', price: row.tagPrice },
    { name: '折后价', discount: '', price: row.marketPrice },
    { name: '优惠价', discount: '', price: row.priceType === 'offer' ? row.price : '' },
  ]
  const lower = levels.map(({ name, discount }) => ({
    name,
    discount,
    price: levelPrice(row.tagPrice, discount),
  }))
  // Own rows without a price drop out. Level rows stand or fall together, as all derive from the
  // tag price.
  return [...own.filter(({ price }) => price), ...(row.tagPrice ? lower : [])]
}
