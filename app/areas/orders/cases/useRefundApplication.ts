import { computed, markRaw, reactive } from 'vue'
import { afterSaleKinds, type AfterSaleKind } from '@contract/rules/afterSale'
import { ask, whileBusy } from '@/shell/feedback'
import { lacks } from '@/shell/gap'
import { useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { usePictureUploads } from '@/server/pictureUploads'
import { useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { readBoughtOrder } from '../reads'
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
  const item = computed(() =>
    order.value?.list
      .flatMap(({ list }) => list)
      .find((row) => row.orderDetailId === orderDetailId),
  )
  void load()

  const typed = useDraft('refund', { reason: '', explanation: '' })
  const uploads = markRaw(usePictureUploads({ max: 3, keptAs: 'pictures' }))

  const submit = useSubmitOnce(async () => {
    if (lacks('refund', typed.value)) return
    const images = await whileBusy(uploads.settled, '凭证上传中')
    if (!images || !(await ask('是否确认提交'))) return
    const about = { type: afterSaleKinds[kind], orderId, orderDetailId }
    const fields = { ...about, images: images.join(), ...typed.value }
    const reply = await whileBusy(() =>
      request.post('/api/afterSaleApi/initiateAfterSalesApplication', fields),
    )
    if (!succeeded(reply)) return void load()
    return closeSaying('提交成功')
  })

  return reactive({ order, item, failed, load, typed, uploads, submit })
}
