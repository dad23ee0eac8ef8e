import { id, ids, me, needed, ofDays, oneOf, optional, pictures, scrolling, text } from '../fields'
import { answers, get, post } from '../operation'
import type { AllocationKindCode, AllocationStateCode } from '../rules/allocation'

/** Goods that a member of a team seeks ("1") or offers ("2"), and the trade that becomes of it. */
export interface AllocationOrder {
  id: string
  teamId: string
  type: AllocationKindCode
  state: AllocationStateCode
  publisherId: string
  publisherName: string
  publisherHead: string
  /** The taker. */
  receiverId: string
  grabOrderName: string
  receiverHead: string
  /** Up to four addresses, comma-joined. */
  images: string
  proCode: string
  color: string
  size: string
  num: string
  /** Amounts in yuan, as they were typed: nothing is computed from them. */
  skuPrice: string
  freight: string
  orderPrice: string
  remark: string
  /** The receiver of the goods. On a supply that is the taker, of whom nobody but the two is told. */
  receivingId: string
  receivingName: string
  receivingPhone: string
  receivingAddress: string
  supplierId: string
  supplierName: string
  supplierPhone: string
  supplierAddress: string
  logisticsCompany: string
  /** "" as long as the goods haven't left. */
  logisticsCode: string
  logisticsNumber: string
  createTime: string
  updateTime: string
  receiverTime: string
  completeTime: string
  commentNum: number
  /** The caller is in its group, and can publish there. */
  inTeam: boolean
}

export interface AllocationReply {
  id: string
  userId: string
  name: string
  head: string
  content: string
  createTime: string
  demandGoodsOrderId: string
  /** The comment under which it stands. */
  sourceCommentId: string
}
export interface AllocationComment extends AllocationReply {
  list: AllocationReply[]
}

const amount = text(20)
const words = text(100)

const goods = {
  userId: me,
  teamId: id,
  type: oneOf('1', '2'),
  images: pictures(4),
  proCode: words,
  color: words,
  size: words,
  num: amount,
  skuPrice: amount,
  freight: amount,
  orderPrice: amount,
  remark: text(500),
  receivingId: text(40),
  receivingName: words,
  receivingPhone: words,
  receivingAddress: text(300),
  supplierId: text(40),
  supplierName: words,
  supplierPhone: words,
  supplierAddress: text(300),
}

const said = needed(100, '请输入内容')
const order = { userId: me, orderId: id }

export const demandGoodsOrderApi = {
  /** The square of a team. `isMe`: "1" the user's own, "0" those of others. */
  doGetOrderList: get(
    {
      userId: me,
      teamId: id,
      type: oneOf('1', '2'),
      queryKey: text(100),
      isMe: optional(oneOf('0', '1')),
      ...ofDays,
      ...scrolling,
    },
    answers<{ list: AllocationOrder[] }>(),
  ),
  /**
   * `type` "1": what the user published, "2": what they took. `category` is the kind of goods. Without a
   * group, the trades that go on in groups where the user isn't any more.
   */
  doGetMyOrderList: get(
    {
      userId: me,
      teamId: text(40),
      type: oneOf('1', '2'),
      category: optional(oneOf('1', '2')),
      state: oneOf('0', '1', '2', '3', '4'),
      queryKey: text(100),
      ...ofDays,
      ...scrolling,
    },
    answers<{ list: AllocationOrder[] }>(),
  ),
  doGetOrderDetail: get({ userId: me, id }, answers<{ obj: AllocationOrder }>()),
  /**
   * Counts in a group: others' open posts, the user's own, and those that the user took. Without a group,
   * as above.
   */
  doGetDemandGoodsOrderNum: get(
    { userId: me, teamId: text(40) },
    answers<{ newOrder: number; publishNum: number; grabOrderNum: number }>(),
  ),
  /** The trades that go on in a group, or only those of some members. */
  doGetRunningOrderNum: get(
    { userId: me, teamId: id, memberUserIds: optional(ids(10_000)) },
    answers<{ num: number }>(),
  ),
  /** The latest post of a member, whatever became of it. */
  doGetUserDemandGoodsOrder: get(
    { userId: id, teamId: id },
    answers<{ obj: { id: string; state: AllocationStateCode } | null }>(),
  ),

  addDemandGoodsOrder: post(goods, answers<{ id: string }>(), { once: true }),
  /** Saves an open one, or publishes again what was cancelled or done; the latter gets a new id. */
  publishAgain: post({ ...goods, id }, answers<{ id: string }>(), { once: true }),

  doGetOrderCommentById: get(order, answers<{ list: AllocationComment[] }>()),
  /** The people to whom a post can be assigned. */
  doGetOrderCommentsUserList: get(
    { orderId: id },
    answers<{ list: { userId: string; name: string; head: string }[] }>(),
  ),
  launchComments: post({ ...order, content: said }, undefined, { once: true }),
  addCommentsInfo: post(
    { userId: me, demandGoodsOrderId: id, commentsInfoId: id, content: said },
    undefined,
    { once: true },
  ),

  assignOrder: post({ ...order, receiverId: id }),
  closeOrder: post(order),
  cancelOrderGrabbing: post(order),
  updateReceivingAddress: post({
    ...order,
    receivingId: id,
    receivingName: words,
    receivingPhone: words,
    receivingAddress: text(300),
  }),
  confirmDeliverGoods: post({
    ...order,
    logisticsCompany: text(50),
    logisticsCode: needed(50, '请选择快递公司'),
    logisticsNumber: needed(50, '请输入快递单号'),
  }),
  confirmReceipt: post(order),
  deleteOrder: post(order),
}
