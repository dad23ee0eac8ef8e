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
  selected: boolean
  /** The size whose pieces are changed; "" until one is chosen. */
  chosen: string
}
export interface CartGroup extends Omit<ReadGroup, 'list'> {
  selected: boolean
  list: CartItem[]
}

/** The only size in the cart needn't be chosen before its pieces are changed. */
function firstSize({ list }: ReadItem) {
  const filled = list.filter(({ num }) => num > 0)
  return [filled, list].find(({ length }) => length === 1)?.[0]
}

const isWhole = (list: CartItem[]) => list.every((item) => item.selected)

/** Nothing selected, but for what was `before`. */
export function groupsOf(read: ReadGroup[], before: CartGroup[] = []): CartGroup[] {
  const lineOf = ({ shopProId, color }: ReadItem) => `${shopProId} ${color}`
  const kept = new Set(selectedItems(before).map(lineOf))
  return read.map((group) => {
    const list = group.list.map((item) => {
      const size = firstSize(item)
      const num = size ? Number(size.skuStock) : item.num
      return {
        ...item,
        selected: !item.gone && kept.has(lineOf(item)),
        chosen: size?.skuId ?? '',
        num,
      }
    })
    return { ...group, list, selected: isWhole(list) }
  })
}

export const allSelected = (groups: CartGroup[]) =>
  groups.length > 0 && groups.every(({ selected }) => selected)

/** Goods that can't be bought any more are selected only to be taken out. */
export function select(groups: CartGroup[], selected: boolean, toRemove = false) {
  for (const group of groups) {
    group.selected = selected
    for (const item of group.list) if (toRemove || !item.gone) item.selected = selected
  }
}

export function selectItem(group: CartGroup, item: CartItem, selected: boolean) {
  item.selected = selected
  group.selected = isWhole(group.list)
}

export const selectedItems = (groups: CartGroup[]) =>
  groups.flatMap(({ list }) => list.filter((item) => item.selected))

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
  groups.flatMap(({ sellerUserId: sellerId, staffId, list }) =>
    list
      .filter((item) => item.selected)
      .flatMap(({ productId, color, list: sizes }) =>
        sizes
          .filter(({ num }) => num > 0)
          .map(({ skuId }) => ({ sellerId, productId, color, skuId, staffId })),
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
