import { reactive } from 'vue'
import { numbered } from '@contract/rules/tracking'
import type { Allocation } from '../reads'
import { useCourierPick } from '@/areas/orders/useCourierPick'
import { scanCode } from '@/platform/scan'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { useDraft } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'

const newParcel = () => ({ orderId: '', company: '', code: '', number: '' })

/** Courier and number of goods that are about to go; `read` asks what became of the order. */
export function useShipping(read: () => unknown) {
  const parcel = useDraft('parcel', newParcel)
  const chooseCourier = useCourierPick(({ name, code }) => {
    parcel.value.company = name
    parcel.value.code = code
  })
  const ship = useSubmitOnce(async ({ id: orderId }: Allocation) => {
    const { company: logisticsCompany, code: logisticsCode, number } = parcel.value
    const wish = numbered({ logisticsCompany, logisticsCode, logisticsNumber: number.trim() })
    if (!logisticsCode) return pointOut('请选择快递公司', 'logisticsCode')
    if (!wish.logisticsNumber) return pointOut('请输入快递单号', 'logisticsNumber')
    const reply = await whileBusy(() =>
      request.post('/api/demandGoodsOrderApi/confirmDeliverGoods', { orderId, ...wish }),
    )
    // A refusal may tell of a step whose own reply was lost. What was typed for this order stays.
    if (!succeeded(reply)) return read()
    toast('发货成功', { icon: 'success' })
    parcel.value = newParcel()
    await read()
  })
  return reactive({
    parcel,
    chooseCourier,
    ship,
    /** A number that was typed for one order never goes out with another. */
    begin({ id }: Allocation) {
      if (parcel.value.orderId !== id) parcel.value = { ...parcel.value, orderId: id, number: '' }
    },
    async scan() {
      const result = await scanCode()
      if (result) parcel.value.number = result
    },
  })
}
