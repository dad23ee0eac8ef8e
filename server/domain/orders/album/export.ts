/*
 * Turns one side's album orders of a period into the rows of a spreadsheet. `exportOrders` reads
 * the orders in parts through `albumOrders`, asks once what was kept of the payments for all of
 * them, and then flattens each order into its sizes. A row's cells follow the sequence of `heads`
 * by position alone, so a column has to be added or moved in both places.
 */
import type { AlbumOrder, AlbumOrderSize } from '@contract/families/orderApi'
import type { Sheet } from '@contract/operation'
import {
  albumStates,
  albumStatesOfTab,
  exportedTabs,
  type AlbumState,
} from '@contract/rules/albumOrder'
import { toCents } from '@contract/rules/money'
import { wordOf } from '@contract/rules/steps'
import { sum } from '@contract/rules/sum'
import type { Caller } from '../../../context'
import type { Db } from '../../../db/connection'
import { whole } from '../../../db/lists'
import { keptFor } from '../../wallet/shares'
import { albumOrders } from './read'

const heads = [
  '订单编号',
  '开单时间',
  '状态',
  '客户',
  '收件人',
  '电话',
  '地址',
  '商品',
  '货号',
  '颜色',
  '尺码',
  '数量',
  '每份件数',
  '单价',
  '金额',
  '优惠',
  '运费',
  '应付',
  '实付',
  '快递公司',
  '快递单号',
  '备注',
]
const stateNames: Record<AlbumState, string> = {
  unpaid: '待收款',
  paid: '待配货',
  shipped: '已发货',
  suspended: '挂起',
  done: '已完成',
  closed: '已关闭',
  refunded: '已退款',
}
/**
 * In cents, with `onePrice` being that of a single piece: '12.50' for 2 packs of 5 pieces gives
 * 1250 * 2 * 5 = 12500.
 */
const amountOf = ({ onePrice, num, sizeTotal }: AlbumOrderSize) =>
  toCents(onePrice, 0) * num * sizeTotal

const atOnce = 1000

interface Wish {
  orderStatus: number
  startTime: string
  endTime: string
}

/** A row for each size that was ordered; what concerns the whole order stands in its first one. */
export async function exportOrders(
  db: Db,
  caller: Caller,
  role: 'buyer' | 'seller',
  { orderStatus, startTime, endTime }: Wish,
): Promise<Sheet> {
  const states = albumStatesOfTab(exportedTabs[orderStatus]!)
  const orders: AlbumOrder[] = []
  // Others are answered between the parts.
  for (let part = atOnce; part === atOnce;) {
    // Each part starts after the last order read so far; in the first round there is none, and
    // `after` is undefined.
    const wish = { states, startTime, endTime, limit: atOnce, after: orders.at(-1)?.orderId }
    const read = await albumOrders(db, caller, role, wish)
    orders.push(...read)
    whole(orders)
    // A part that isn't full ends the loop. 2300 orders take three reads of 1000, 1000 and 300;
    // exactly 2000 also take three, the last of them empty.
    part = read.length
  }
  const paidFor = await keptFor(
    db,
    orders.map(({ orderId }) => orderId),
  )
  const rows = orders.flatMap((order) => {
    // The size is spread after its goods, so `num` and `color` are those of the size and not the
    // sum for the colour.
    const sizes = order.list.flatMap((goods) => goods.list.map((size) => ({ ...goods, ...size })))
    const [freight, total] = [toCents(order.freight, 0), toCents(order.orderTotalAmount, 0)]
    // Below 0 where the price was raised: each order's row adds up.
    const discount = sum(sizes, amountOf) + freight - total
    // With sizes of 19800, a freight of 1000 and a total of 18800, the discount is 2000 cents.
    // These order amounts stand only where `n` is 0 and are empty text below, so adding up a
    // column counts each order once.
    return sizes.map((size, n) => [
      order.orderId,
      order.createTime,
      stateNames[wordOf(albumStates, order.orderStatus)!],
      role === 'seller' ? order.buyName : order.sellerName,
      order.receivingName,
      order.receivingPhone,
      order.receivingAddress,
      size.productName,
      size.productCode,
      size.color,
      size.size,
      size.num,
      size.sizeTotal,
      Number(size.onePrice),
      amountOf(size) / 100,
      ...[discount, freight, total, paidFor(order.orderId)].map((cents) => (n ? '' : cents / 100)),
      order.logisticsCompany,
      order.logisticsNumber,
      order.remark,
    ])
  })
  const name = `${role === 'seller' ? '销售单' : '采购单'}${startTime.slice(0, 10)}至${endTime.slice(0, 10)}`
  return { name, rows: [heads, ...rows], ending: role === 'buyer' ? 'XLSX' : 'xlsx' }
}
