/*
 * Runs the orders that team members publish for others to answer, from publishing through
 * assignment and shipping to receipt. Closing, cancelling, giving an address, shipping and
 * receiving all go through takeMove, which is told the move by name and given the fields that
 * belong to it. Reading handlers need just the database and the caller, whereas publishing,
 * assigning and moving an order take the whole context.
 */
import { demandGoodsOrderApi } from '@contract/families/demandGoodsOrderApi'
import { answer } from '../answer'
import { now } from '../clock'
import { announceParcel } from '../domain/orders/couriers'
import * as orders from '../domain/teams/allocation'
import { answerersOf, answerOrder, answersTo, assignOrder, replyTo } from '../domain/teams/answers'

export default answer(demandGoodsOrderApi, {
  async doGetOrderList({ teamId, ...wish }, { caller, db }) {
    return { list: await orders.squareOf(db, caller, teamId, wish) }
  },
  async doGetMyOrderList({ teamId, ...wish }, { caller, db }) {
    return { list: await orders.ownOrders(db, caller, teamId, wish) }
  },
  async doGetOrderDetail({ id }, { caller, db }) {
    return { obj: await orders.orderDetail(db, caller, id) }
  },
  doGetDemandGoodsOrderNum: ({ teamId }, { caller, db }) => orders.orderNumbers(db, caller, teamId),
  // Counts for the members named in memberUserIds, within the one team.
  async doGetRunningOrderNum({ teamId, memberUserIds }, { caller, db }) {
    return { num: await orders.runningIn(db, caller, teamId, memberUserIds) }
  },
  async doGetUserDemandGoodsOrder({ teamId, userId }, { caller, db }) {
    return { obj: await orders.latestOf(db, caller, teamId, userId) }
  },

  async addDemandGoodsOrder(form, context) {
    return { id: await orders.publishOrder(context, form) }
  },
  async publishAgain(form, context) {
    return { id: await orders.publishAgain(context, form) }
  },

  async doGetOrderCommentById({ orderId }, { caller, db }) {
    return { list: await answersTo(db, caller, orderId) }
  },
  async doGetOrderCommentsUserList({ orderId }, { caller, db }) {
    return { list: await answerersOf(db, caller, orderId) }
  },
  launchComments: ({ orderId, content }, { caller, db }) =>
    answerOrder(db, caller, orderId, content),
  // The sent commentsInfoId becomes answers, the comment that this reply belongs to; orderId is
  // kept beside it.
  addCommentsInfo: ({ demandGoodsOrderId: orderId, commentsInfoId: answers, content }, context) =>
    replyTo(context.db, context.caller, { orderId, answers, content }),

  assignOrder: ({ orderId, receiverId }, context) => assignOrder(context, orderId, receiverId),
  closeOrder: ({ orderId }, context) => orders.takeMove(context, orderId, 'close'),
  cancelOrderGrabbing: ({ orderId }, context) => orders.takeMove(context, orderId, 'cancel'),
  // userId is taken out so that it doesn't slip into the address, which is made of whatever fields
  // remain.
  updateReceivingAddress: ({ orderId, userId: _, ...address }, context) =>
    orders.takeMove(context, orderId, 'giveAddress', address),
  async confirmDeliverGoods({ orderId, ...parcel }, context) {
    const { logisticsCompany: courierName, logisticsCode: courierCode } = parcel
    // Trimmed once, before both uses: ' 123 ' is stored with the order as '123' and announced as
    // '123'.
    const trackingNumber = parcel.logisticsNumber.trim()
    // The move comes first, so if it fails no parcel is announced. Courier name and code are
    // stored with the order, while the label below carries the code and the number.
    await orders.takeMove(context, orderId, 'ship', { courierName, courierCode, trackingNumber })
    // The order is read for the phone of its receiver, which the request doesn't bring along.
    const { receivingPhone } = await orders.orderFor(context.db, context.caller, orderId)
    const label = { logisticsCode: courierCode, logisticsNumber: trackingNumber }
    await announceParcel(context.db, label, receivingPhone)
  },
  // The time of receipt is taken from the server's clock, not from the client.
  confirmReceipt: ({ orderId }, context) =>
    orders.takeMove(context, orderId, 'receive', { doneTime: now() }),
  deleteOrder: ({ orderId }, context) => orders.removeOrder(context, orderId),
})
