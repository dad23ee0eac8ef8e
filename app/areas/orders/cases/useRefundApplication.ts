/*
 * Lets a buyer apply for a refund or a return of one order item. The order is read at once, and
 * the parcel, the item and the reason for a refusal are all derived from it. An item with an open
 * case sends the buyer to that case instead. Submitting waits for the pictures and a confirmation,
 * and a refused request reads the order again.
 */
import { computed, markRaw, reactive } from 'vue'
import { afterSaleKinds, type AfterSaleKind } from '@contract/rules/afterSale'
import { isIn } from '@contract/rules/orderStages'
import { ask, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { usePictureUploads } from '@/server/pictureUploads'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { isOnlySaid, readBoughtOrder, type OrderItem } from '../reads'
import { casePaths } from './caseScreens'

interface Wanted {
  orderId: string
  orderDetailId: string
  kind: AfterSaleKind
}

/** A buyer asks for the money of one item of an order. */
export function useRefundApplication({ orderId, orderDetailId, kind }: Wanted) {
  const { closeSaying, replaceScreen } = useScreen()
  const {
    data: order,
    failed,
    load,
  } = useReading(() => readBoughtOrder(orderId), {
    onRead() {
      // Somebody asked already, perhaps on another phone: the case is what there is to see.
      const { state, afterSaleId = '' } = item.value ?? {}
      if (state === 'open') replaceScreen(casePaths.buyer, { id: afterSaleId })
    },
  })
  const isMeant = (row: OrderItem) => row.orderDetailId === orderDetailId
  // The parcel is kept beside the item because the transit check needs both: the item's
  // packageState and whether the parcel isOnlySaid.
  const parcel = computed(() => order.value?.list.find(({ list }) => list.some(isMeant)))
  const item = computed(() => parcel.value?.list.find(isMeant))
  /** Why nothing can be asked for; "" where something can. */
  const fault = computed(() => {
    // Until an order is there, the fault is that of the reading itself.
    if (!order.value) return failed.value
    if (!parcel.value || !item.value) return '商品不存在'
    // Comes before the transit check, so a refunded item that is still travelling is reported as
    // refunded.
    if (item.value.state === 'refunded') return '该商品已退款'
    const isOnItsWay = isIn(item.value.packageState, 'travelling') && !isOnlySaid(parcel.value)
    return isOnItsWay ? '商品正在运输途中，请确认收货后再申请' : ''
  })
  void load()

  const typed = useDraft('refund', { reason: '', explanation: '' })
  const uploads = markRaw(usePictureUploads({ max: 3, keptAs: 'pictures' }))

  const submit = useSubmitOnce(async () => {
    if (lacks('refund', typed.value)) return
    const images = await whileBusy(uploads.settled, '凭证上传中')
    if (!images || !(await ask('是否确认提交'))) return
    const about = { type: afterSaleKinds[kind], orderId, orderDetailId }
    // The pictures go as one comma-separated text: ['a', 'b'] becomes "a,b", and no pictures
    // become "".
    const fields = { ...about, images: images.join(), ...typed.value }
    const reply = await whileBusy(() =>
      request.post('/api/afterSaleApi/initiateAfterSalesApplication', fields),
    )
    // If the refusal came from a case opened meanwhile, this reading finds the item 'open' and
    // moves on to that case.
    if (!succeeded(reply)) return void load()
    return closeSaying('提交成功')
  })

  return reactive({ order, item, fault, load, typed, uploads, submit })
}
