import type { ProductShareData } from './shareRecords'

type Product = Pick<ProductShareData, 'productCode' | 'specsOne' | 'specsTwo' | 'list'>

/** Article number, colours and sizes as a card tells them; what a product hasn't got is left out. */
export function specLines(product: Product, { inStock = false } = {}): [string, string][] {
  const { productCode = '', specsOne, specsTwo, list = [] } = product
  const rows = list.flatMap(({ color, sizeList = [] }) =>
    sizeList.map(({ size, skuStock }) => ({ color, size, there: !inStock || skuStock !== '0' })),
  )
  const names = (of: 'color' | 'size') =>
    [...new Set(rows.map((row) => row[of]))]
      .filter((name) => rows.some((row) => row[of] === name && row.there))
      .join(',')
  const lines: [string, string][] = [
    ['货号：', productCode],
    [`${specsOne || '颜色'}：`, names('color')],
    [`${specsTwo || '尺码'}：`, names('size')],
  ]
  return lines.filter(([, text]) => text)
}
