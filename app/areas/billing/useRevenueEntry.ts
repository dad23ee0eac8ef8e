import { reactive } from 'vue'
import { request, succeeded } from '@/server/request'
import { toast, whileBusy } from '@/shell/feedback'
import { useDraft } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBook } from './books'
import { blankRevenue, nobody, revenueLacks } from './forms'

/** A payment that a customer made for a bill. */
export function useRevenueEntry(book: BillBook) {
  const form = useDraft('revenue', blankRevenue)
  /** The customer is that of the bill whose number was typed. */
  const locked = useDraft('revenueLocked', false)
  let question = 0

  const fetchNumber = useSubmitOnce(async () => {
    const { recordCode, buyer } = form.value
    if (recordCode) return toast('已有实收单号')
    if (!buyer.buyId) return toast('请先选择客户')
    const reply = await whileBusy(() => book.newRecord(buyer.buyId))
    if (!succeeded(reply)) return
    form.value.id = reply.data.id
    form.value.recordCode = reply.data.recordCode
  })
  const save = useSubmitOnce(async () => {
    const lacking = revenueLacks(book.kind, form.value)
    if (lacking) return toast(lacking)
    const reply = await whileBusy(() => book.saveRecord(form.value))
    if (!succeeded(reply)) return
    toast('保存成功', { icon: 'success' })
    form.value = { ...blankRevenue(), createUserName: form.value.createUserName }
  })

  return reactive({
    form,
    locked,
    fetchNumber,
    save,
    async findBuyer() {
      const asked = ++question
      const orderCode = form.value.orderCode.trim()
      if (orderCode.length <= 4) return
      const path = `/api/${book.family}/doGetOrderDetailByOrderCode` as const
      const reply = await request.get(path, { orderCode }, { quiet: true })
      if (asked !== question || !succeeded(reply)) return
      const { buyId, buyName } = reply.data
      locked.value = Boolean(buyId)
      if (buyId) form.value.buyer = { ...nobody(), buyId, buyName }
    },
  })
}
