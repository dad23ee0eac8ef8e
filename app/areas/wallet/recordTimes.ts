/**
 * Names the time of a movement by its category. `ranges` is grouped by label for easy reading and
 * turned round once, at load, into a map from category to label.
 */
const ranges: [string, number[]][] = [
  ['提现时间', [1]],
  ['购物时间', [2]],
  ['购买时间', [3, 5, 6, 7]],
  ['股买时间', [4]],
  ['销售时间', [8]],
  ['订单时间', [9, 27, 201]],
  ['分销时间', [10]],
  ['使用时间', [11]],
  ['推荐时间', [12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 31]],
  ['退款时间', [24, 25, 28, 30]],
  ['支付时间', [26, 202]],
  ['充值时间', [29]],
  ['申请时间', [38]],
  ['退回时间', [39]],
  ['返还时间', [40, 203]],
  ['扣减时间', [102]],
  ['返现时间', [103]],
]
/**
 * Category 5 becomes the entry [5, '购买时间']. A category listed twice would keep the later label.
 */
const labels = new Map(
  ranges.flatMap(([label, categories]) => categories.map((category) => [category, label] as const)),
)

/** The name of a movement's time; '' where the time stands alone. */
export const recordTimeLabel = (category: number | string) => labels.get(Number(category)) ?? ''
