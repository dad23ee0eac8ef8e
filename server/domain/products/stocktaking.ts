import type { StockSheet } from '@contract/families/batchProductApi'
import type { Db } from '../../db/connection'
import { sku, type StockReason } from '../../db/schema'
import { refuse, refuseAsOvertaken } from '../../refusal'
import { moveStock } from './stock'

type Sku = typeof sku.$inferSelect

/** With so few left a size is running out. */
const few = 3

/** Tells each size that is running out. */
export const warningsOf = (skus: Sku[]) =>
  skus
    .filter(({ stock }) => stock <= few)
    .map(({ color, size, stock }) =>
      stock > 0 ? `${color} ${size} 仅剩${stock}件` : `${color} ${size} 缺货`,
    )

/** The variants of one product or post by colour. */
export function stockByColour(skus: Sku[]): StockSheet['list'] {
  const colours = [...new Set(skus.map(({ color }) => color))]
  return colours.map((color) => ({
    color,
    list: skus
      .filter((row) => row.color === color)
      .map(({ id: skuId, size, stock, sizeType }) => ({
        skuId,
        size,
        skuStock: stock,
        sizeType: sizeType === '2' ? '2' : '1',
      })),
  }))
}

export interface Count {
  id: string
  skuStock: number
  /** The stock that the seller saw; sent back unchanged, it means no change. */
  loadedStock?: number
}

type Held = Pick<Sku, 'id' | 'stock' | 'color' | 'size'>
/** The columns that `hold` reads. */
export const countedSku = { id: sku.id, stock: sku.stock, color: sku.color, size: sku.size }

/**
 * Sets the stock of sizes. `hold` locks the wanted ones that the caller may count, in the order of
 * their ids; a stock below 0 was sold before it came. What was sold since the stock was read may still
 * lie on the shelf or have left it: only the seller knows whether it was counted.
 */
export async function setCounts(
  db: Db,
  counts: Count[],
  hold: (ids: string[]) => Promise<Held[]>,
  reason: StockReason = 'edit',
) {
  const wanted = new Map(
    counts.filter((row) => row.skuStock !== row.loadedStock).map((row) => [row.id, row]),
  )
  if (!wanted.size) return
  const skus = await hold([...wanted.keys()])
  if (skus.length < wanted.size) refuse('商品规格已变化，请刷新后重试')
  const moved = skus.flatMap(({ id, stock, color, size }) => {
    const { skuStock, loadedStock = stock } = wanted.get(id)!
    const isOld = stock !== loadedStock && stock !== skuStock
    return isOld ? `${color} ${size} 库存由${loadedStock}变为${stock}，您填写了${skuStock}` : []
  })
  if (moved.length) refuseAsOvertaken(`盘点期间库存有变化，请核对后重新填写：\n${moved.join('\n')}`)
  const changes = skus.map(({ id, stock }) => {
    return { skuId: id, delta: wanted.get(id)!.skuStock - stock }
  })
  await moveStock(db, changes, { reason, belowZero: true })
}
