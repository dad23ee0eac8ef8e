import type { GoodsRechargeRecord } from '@contract/families/shoppingMall/partners'
import { toCents, yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'

const groupsOf = <Row>(rows: Row[], nameOf: (row: Row) => string) => {
  const groups = new Map<string, Row[]>()
  for (const row of rows) {
    const name = nameOf(row)
    groups.set(name, [...(groups.get(name) ?? []), row])
  }
  return [...groups.values()]
}

/** Payments by month with its total, and there by their orders, as they come. */
export const byMonth = (rows: GoodsRechargeRecord[]) =>
  groupsOf(rows, ({ createTime }) => createTime.slice(0, 7)).map((month) => ({
    month: month[0]!.createTime.slice(0, 7),
    name: `${month[0]!.mon}月`,
    total: yuan(sum(month, ({ price }) => toCents(price, 0))),
    orders: groupsOf(month, ({ orderId }) => orderId),
  }))
