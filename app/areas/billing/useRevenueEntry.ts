import { reactive } from 'vue'
import { yuan } from '@contract/rules/money'
import { onNewDay } from '@/platform/chinaDay'
import { request, succeeded } from '@/server/request'
import { store } from '@/session/store'
import { toast, whileBusy } from '@/shell/feedback'
import { onShow, useDraft } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBook } from './books'
import { blankRevenue, nobody, revenueLacks, sumOf, todayAtLeast, type BillForm } from './forms'

/** A payment that a customer made for a bill. */
export function useRevenueEntry(book: BillBook) {
  const form = useDraft('revenue', blankRevenue)
  /** The customer is that of the bill whose number was typed. */
  const locked = useDraft('revenueLocked', false)
  /** The last bill whose money was noted here. */
  const noted = useDraft('noted', '')
  /** The payment as it began by itself: the next bill may take its place. */
  const proposed = useDraft('proposed', '')
  let question = 0
  const keepDay = () => (form.value.statementDate = todayAtLeast(form.value.statementDate))
  onShow(keepDay)
  onNewDay(keepDay)

  const fetchNumber = useSubmitOnce(async () => {
    const { recordCode, buyer } = form.value
    if (recordCode) return toast('已有实收单号')
    if (!buyer.buyName) return toast('请先选择客户')
    const reply = await whileBusy(() => book.newRecord(buyer))
    if (!succeeded(reply)) return
    form.value.id = reply.data.id
    form.value.recordCode = reply.data.recordCode
  })
  const save = useSubmitOnce(async () => {
    keepDay()
    const lacking = revenueLacks(book.kind, form.value)
    if (lacking) return toast(lacking)
    const reply = await whileBusy(() => book.saveRecord(form.value))
    if (!succeeded(reply)) return
    toast('保存成功', { icon: 'success' })
    noted.value = form.value.orderCode
    form.value = { ...blankRevenue(), createUserName: form.value.createUserName }
  })

  return reactive({
    form,
    locked,
    fetchNumber,
    save,
    /** The money for a bill that was just written, as it would be typed; nothing that was typed is lost. */
    async begin(bill: BillForm) {
      const { id, recordCode, orderCode, buyer, amountCollected, createUserName } = form.value
      const isTyped = orderCode || amountCollected || buyer.buyName
      const isPaid = bill.payment.amountCollected || noted.value === bill.orderCode
      if (!bill.saved || isPaid || orderCode === bill.orderCode) return
      if (isTyped && JSON.stringify(form.value) !== proposed.value) return
      const { staffName, name = '' } = store.userInfo
      form.value = {
        ...blankRevenue(),
        id,
        recordCode,
        createUserName: createUserName || staffName || name,
        orderCode: bill.orderCode,
        buyer: { ...bill.buyer },
        amountCollected: yuan(sumOf(bill)),
        expenseItem: book.kind === 'company' ? '货款' : '',
        moneyRemark: '货款',
      }
      locked.value = true
      if (!recordCode) await fetchNumber()
      proposed.value = JSON.stringify(form.value)
    },
    async findBuyer() {
      const asked = ++question
      const orderCode = form.value.orderCode.trim()
      if (orderCode.length <= 4) return
      const path = `/api/${book.family}/doGetOrderDetailByOrderCode` as const
      const reply = await request.get(path, { orderCode }, { quiet: true })
      if (asked !== question || !succeeded(reply)) return
      const { buyId, buyName } = reply.data
      locked.value = Boolean(buyName)
      if (buyName) form.value.buyer = { ...nobody(), buyId, buyName }
    },
  })
}
