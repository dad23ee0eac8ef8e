import type {
  MallCart,
  MallCartGroup,
  MallCartItem,
  MallCartSize,
} from '@contract/families/shoppingMall/cart'
import { toCents } from '@contract/rules/money'

export interface CartItem extends MallCartItem {
  selected: boolean
  /** The size whose pieces are changed; "" until one is chosen. */
  chosen: string
}
export interface CartGroup extends Omit<MallCartGroup, 'list'> {
  list: CartItem[]
}

/** Where one size only is in the cart, there is nothing to choose before its pieces are changed. */
function firstSize({ list }: MallCartItem) {
  const filled = list.filter(({ num }) => num > 0)
  return filled.length === 1 ? filled[0] : list.length === 1 ? list[0] : undefined
}

/** Nothing selected, but for what was `before`. */
export function groupsOf(cart: MallCart, before: CartGroup[] = []): CartGroup[] {
  const lineOf = ({ shopProId, color }: MallCartItem) => `${shopProId} ${color}`
  const kept = new Set(selectedItems(before).map(lineOf))
  return cart.list.map((group) => ({
    ...group,
    list: group.list.map((item) => {
      const size = firstSize(item)
      const num = size ? Number(size.skuStock) : item.num
      return { ...item, selected: kept.has(lineOf(item)), chosen: size?.skuId ?? '', num }
    }),
  }))
}

export const isSelected = ({ list }: CartGroup) => list.every((item) => item.selected)
export const allSelected = (groups: CartGroup[]) => groups.length > 0 && groups.every(isSelected)

export function select(groups: CartGroup[], selected: boolean) {
  for (const group of groups) for (const item of group.list) item.selected = selected
}

const selectedItems = (groups: CartGroup[]) =>
  groups.flatMap(({ list }) => list.filter((item) => item.selected))

/** Pieces and cents of what is selected. */
export function selectedTotals(groups: CartGroup[]) {
  const sizes = selectedItems(groups).flatMap(({ list }) => list)
  return {
    pieces: sizes.reduce((sum, { num }) => sum + num, 0),
    cents: sizes.reduce((sum, { num, price }) => sum + num * toCents(price, 0), 0),
  }
}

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

export const chosenSize = ({ list, chosen }: CartItem): MallCartSize | undefined =>
  list.find(({ skuId }) => skuId === chosen)

/** Why a size can't have that many pieces; "" when it can. */
export const refusalOf = (size: MallCartSize | undefined, wanted: number, beyondStock: boolean) => {
  if (!size) return '请选择尺码'
  if (wanted > size.num && wanted > Number(size.skuStock) && !beyondStock)
    return '该商品不支持负库存销售'
  return ''
}
