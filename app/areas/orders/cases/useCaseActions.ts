import { computed, reactive, ref } from 'vue'
import { afterSaleStates, caseAnswers } from '@contract/rules/afterSale'
import { sumText } from '@contract/rules/sumText'
import { callPhone } from '@/platform/phoneCall'
import { config } from '@/shell/config'
import { ask, askDeletion, toast, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { request, succeeded, type Reply } from '@/server/request'
import { shareCase } from '../shareOrder'
import { isOffline } from '../orderScreens'
import type { CaseAction } from './caseScreens'
import type { RefundCase } from './reads'

interface Place {
  /** Reads again what is shown; after a refusal too, since the other side may have been quicker. */
  reload: () => unknown
  /** A case as it is shown now. */
  caseOf: (afterSaleId: string) => RefundCase | undefined
  /** Runs when a case was deleted or withdrawn. Answers true if the screen closes. */
  leave: (one: RefundCase) => true | void
  /** Actions that only this place offers. */
  own: Partial<Record<CaseAction, (one: RefundCase) => unknown>>
  /** The seller's address for the goods that come back. */
  returnTo?: () => string
  title?: string
}

/** Everything that can be done about a case. */
export function useCaseActions(place: Place) {
  const rejected = ref<RefundCase>()
  const asksRemark = ref(false)
  /** What each buyer is to be told, by case, until it has gone through. */
  const remarks = useDraft<Record<string, string>>('rejections', {})
  const remark = computed({
    get: () => remarks.value[rejected.value?.afterSaleId ?? ''] ?? '',
    set: (text) => (remarks.value[rejected.value!.afterSaleId] = text),
  })

  async function send(work: () => Promise<Reply<unknown>>, told: string) {
    const done = succeeded(await whileBusy(work))
    if (done) toast(told)
    return done
  }
  const review = (one: RefundCase, answer: keyof typeof caseAnswers, fields: object) => () =>
    request.post('/api/afterSaleApi/reviewAfterSalesApplication', {
      afterSaleId: one.afterSaleId,
      type: caseAnswers[answer],
      ...fields,
    })
  const confirmRefund = (one: RefundCase) => {
    const due = sumText(one.returnPrice)
    if (isOffline(one)) return ask(`同意后，请线下将${due}退还给买家`)
    return ask(one.aheadBack ? `退款${due}将退到买家余额` : `退款${due}将原路退回买家`)
  }

  const actions: Partial<Record<CaseAction, (one: RefundCase) => unknown>> = {
    async approve(one) {
      const isRefund = one.kind === 'refund'
      if (isRefund && !(await confirmRefund(one))) return
      const returnTo = place.returnTo?.()
      if (one.kind === 'return' && lacks('returnAddress', { returnTo })) return
      const receivingId = one.kind === 'return' ? returnTo : ''
      await send(review(one, 'grant', { receivingId }), isRefund ? '退款成功' : '通过成功')
      await place.reload()
    },
    reject(one) {
      rejected.value = one
      asksRemark.value = true
    },
    async receive(one) {
      if (!(await confirmRefund(one))) return
      const { afterSaleId } = one
      const path = '/api/afterSaleApi/afterSaleConfirmReceipt'
      await send(() => request.post(path, { afterSaleId }), '退款成功')
      await place.reload()
    },
    async delete(one) {
      if (!(await askDeletion('是否确认删除订单'))) return
      const { afterSaleId } = one
      const path = '/api/afterSaleApi/sellerDeletedAfterSale'
      if (await send(() => request.post(path, { afterSaleId }), '删除成功')) return place.leave(one)
      await place.reload()
    },
    async withdraw(one) {
      const { afterSaleId, state } = one
      const fields = { afterSaleId, seen: afterSaleStates[state] }
      if (!(await ask('确认撤销售后申请'))) return
      const path = '/api/afterSaleApi/cancelAfterSale'
      if (await send(() => request.post(path, fields), '撤销成功')) return place.leave(one)
      await place.reload()
    },
    async settle({ afterSaleId, returnPrice }) {
      if (!(await ask(`已收到商家线下退还的${sumText(returnPrice)}？`))) return
      await send(() => request.post('/api/afterSaleApi/confirmRefund', { afterSaleId }), '确认成功')
      await place.reload()
    },
    help: () => callPhone(config.supportPhone),
    share: (one) => shareCase(one, place.title),
    ...place.own,
  }

  const reject = useSubmitOnce(async () => {
    const examineRemark = remark.value
    if (lacks('rejection', { examineRemark })) return
    const one = rejected.value!
    if (await send(review(one, 'reject', { examineRemark }), '驳回成功')) {
      asksRemark.value = false
      remark.value = ''
    }
    await place.reload()
    // The case may be rejected, its reply lost, or taken back: then there is nothing left to say.
    asksRemark.value &&= place.caseOf(one.afterSaleId)?.state === 'applied'
  })
  const act = useSubmitOnce(async (one: RefundCase, action: CaseAction) => actions[action]?.(one))
  return reactive({ act, reject, remark, asksRemark })
}
