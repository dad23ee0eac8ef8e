/** The buyer reads another text than the label only when the order was closed from the list. */
export const closeReasons = {
  list: [{ label: '暂无库存', sent: '库存不足' }, { label: '物流无法到达' }, { label: '其他原因' }],
  detail: [{ label: '暂无库存' }, { label: '物流无法到达' }, { label: '其他原因' }],
}
