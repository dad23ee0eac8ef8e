/*
 * Answers requests about refunds and returns by handing them to the order domain, with the caller
 * and the database taken from the context. The handlers do little beyond renaming fields and
 * turning sent codes into domain words, so the rules of a case live in the functions called. The
 * three lists differ in whose cases they show, while the later steps find their case by
 * afterSaleId.
 */
import { afterSaleApi } from '@contract/families/afterSaleApi'
import { afterSaleKinds, caseAnswers } from '@contract/rules/afterSale'
import { wordOf } from '@contract/rules/steps'
import { answer } from '../answer'
import {
  applyForRefund,
  approveRefund,
  hideCase,
  postReturn,
  receiveReturn,
  rejectRefund,
  settleOutside,
  withdrawRefund,
} from '../domain/orders/afterSale'
import { caseFor, casesOfBuyer, casesOfDistributor, casesOfSupplier } from '../domain/orders/cases'
import { announceParcel, courierName } from '../domain/orders/couriers'

export default answer(afterSaleApi, {
  doGetMyAfterSaleListBuyId: (wish, { caller, db }) => casesOfBuyer(db, caller, wish),
  doGetMyAfterSaleListBySupplier: (wish, { caller, db }) => casesOfSupplier(db, caller, wish),
  doGetMyAfterSaleListByDistributor: (wish, { caller, db }) => casesOfDistributor(db, caller, wish),
  doGetAfterSaleDetail: ({ afterSaleId }, { caller, db }) => caseFor(db, caller, afterSaleId),

  async initiateAfterSalesApplication(
    { type, orderId, orderDetailId: itemId, reason, explanation, images },
    { caller, db },
  ) {
    // The assertion relies on type being a code that afterSaleKinds knows; nothing here checks it
    // again.
    const kind = wordOf(afterSaleKinds, type)!
    const wish = { orderId, itemId, kind, reason, explanation, images }
    return { afterSaleId: await applyForRefund(db, caller, wish) }
  },
  async afterSaleReturnGoods({ afterSaleId, logisticsCode, logisticsNumber }, { caller, db }) {
    // The company name is derived from the sent code, so the label can't hold a name that
    // disagrees with it.
    const label = { logisticsCode, logisticsNumber, logisticsCompany: courierName(logisticsCode) }
    // Has to come before the announcement, which needs the phone that postReturn gives back. With
    // an empty number the return is still posted, but no parcel is announced.
    const { returnPhone } = await postReturn(db, caller, afterSaleId, label)
    if (logisticsNumber) await announceParcel(db, label, returnPhone)
  },
  cancelAfterSale: ({ afterSaleId, seen }, { caller, db }) =>
    withdrawRefund(db, caller, afterSaleId, seen),
  confirmRefund: ({ afterSaleId }, { caller, db }) => settleOutside(db, caller, afterSaleId),

  // Whatever isn't the grant code rejects. receivingId counts only for an approval and
  // examineRemark only for a rejection.
  reviewAfterSalesApplication: (
    { afterSaleId, type, examineRemark, receivingId },
    { caller, db },
  ) =>
    type === caseAnswers.grant
      ? approveRefund(db, caller, afterSaleId, receivingId)
      : rejectRefund(db, caller, afterSaleId, examineRemark),
  afterSaleConfirmReceipt: ({ afterSaleId }, { caller, db }) =>
    receiveReturn(db, caller, afterSaleId),
  sellerDeletedAfterSale: ({ afterSaleId }, { caller, db }) => hideCase(db, caller, afterSaleId),
})
