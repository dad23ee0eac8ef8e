import type { MallCartSize } from '@contract/families/shoppingMall/cart'
import { toCents } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import type { ReadGroup } from './reads'

type ReadItem = ReadGroup['list'][number]

export interface CartSize extends MallCartSize {
  /** "2": a pack of `sizeTotal` pieces. */
  sizeType?: string
  sizeTotal?: number
  /** The kind of price that the buyer pays. */
  priceName?: string
}
export interface CartItem extends Omit<ReadItem, 'list'> {
  list: CartSize[]
  ticked: boolean
  /** The size whose pieces are changed; "" until one is chosen. */
  chosen: string
}
export interface CartGroup extends Omit<ReadGroup, 'list'> {
  list: CartItem[]
}

/** The only size in the cart needn't be chosen before its pieces are changed. */
function firstSize({ list }: ReadItem) {
  const filled = list.filter(({ num }) => num > 0)
  return [filled, list].find(({ length }) => length === 1)?.[0]
}

/** Nothing ticked, but for what was `before`. */
export function groupsOf(read: ReadGroup[], before: CartGroup[] = []): CartGroup[] {
  const lineOf = ({ shopProId, color }: ReadItem) => `${shopProId} ${color}`
  const kept = new Set(itemsIn(before).flatMap((item) => (item.ticked ? [lineOf(item)] : [])))
  return read.map((group) => {
    const list = group.list.map((item) => {
      const size = firstSize(item)
      const num = size ? Number(size.skuStock) : item.num
      return { ...item, ticked: kept.has(lineOf(item)), chosen: size?.skuId ?? '', num }
    })
    return { ...group, list }
  })
}

/** Goods that can't be bought any more are chosen only to be taken out. */
const canChoose = (item: CartItem, toRemove: boolean) => toRemove || !item.gone
const itemsIn = (groups: CartGroup[]) => groups.flatMap(({ list }) => list)

export function allSelected(groups: CartGroup[], toRemove = false) {
  const open = itemsIn(groups).filter((item) => canChoose(item, toRemove))
  return open.length > 0 && open.every(({ ticked }) => ticked)
}

export function select(groups: CartGroup[], selected: boolean, toRemove = false) {
  for (const item of itemsIn(groups)) item.ticked = selected && canChoose(item, toRemove)
}

export const selectedItems = (groups: CartGroup[], toRemove = false) =>
  itemsIn(groups).filter((item) => item.ticked && canChoose(item, toRemove))

/** The price of one of a size: of a piece, or of a whole pack. */
export const unitCents = ({ price, sizeTotal = 1 }: CartSize) => toCents(price, 0) * sizeTotal

export function cartTotals(items: CartItem[]) {
  const sizes = items.flatMap(({ list }) => list)
  return {
    pieces: sum(sizes, ({ num }) => num),
    cents: sum(sizes, (size) => size.num * unitCents(size)),
  }
}
export const selectedTotals = (groups: CartGroup[]) => cartTotals(selectedItems(groups))

/** Names the selected sizes; the server has their counts. */
export const orderRows = (groups: CartGroup[]) =>
  groups.flatMap((group) =>
    selectedItems([group]).flatMap(({ productId, color, list: sizes }) =>
      sizes
        .filter(({ num }) => num > 0)
        .map(({ skuId }) => {
          const { sellerUserId: sellerId, staffId } = group
          return { sellerId, productId, color, skuId, staffId }
        }),
    ),
  )

export const chosenSize = ({ list, chosen }: CartItem): CartSize | undefined =>
  list.find(({ skuId }) => skuId === chosen)

/** Why a size can't have that many pieces; "" when it can. */
export const refusalOf = (size: MallCartSize | undefined, wanted: number, beyondStock: boolean) => {
  if (!size) return '请选择尺码'
  if (wanted > size.num && wanted > Number(size.skuStock) && !beyondStock)
    return '该商品不支持负库存销售'
  return ''
}
