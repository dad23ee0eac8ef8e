import { computed, reactive } from 'vue'
import { toCents, yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { onNewDay } from '@/platform/chinaDay'
import { request, succeeded } from '@/server/request'
import { store } from '@/session/store'
import { toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { onShow, useDraft } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import { saveRevenue, type BillBook } from './books'
import {
  blankRevenue,
  noBuyer,
  revenueLacks,
  todayAtLeast,
  type BillForm,
  type RevenueForm,
} from './forms'

/** A payment that a customer made for a bill. */
export function useRevenueEntry(book: BillBook) {
  const form = useDraft('revenue', blankRevenue)
  /** The customer is that of the bill whose number was typed. */
  const locked = useDraft('revenueLocked', false)
  /** What the server says is left to be paid of a bill. */
  const billed = useDraft('owed', { orderCode: '', owed: '' })
  /** The payment as it began by itself: the next bill may take its place. */
  const proposed = useDraft('proposed', '')
  /** The sum that was proposed for that bill; one that somebody has typed stays. */
  const suggested = useDraft('suggested', '')
  let question = 0
  /** The day follows by itself. */
  const contents = () => JSON.stringify({ ...form.value, statementDate: '' })
  /** Nothing was typed that a proposal would take away. */
  const isOpen = ({ orderCode, amountCollected, buyer }: RevenueForm) =>
    !(orderCode || amountCollected || buyer.buyName) || contents() === proposed.value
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
    if (lacking) return pointOut(lacking)
    const reply = await saveRevenue(book, form.value)
    // A colleague may have noted money for this bill meanwhile.
    if (!reply || !succeeded(reply)) return void findBuyer()
    toast('保存成功', { icon: 'success' })
    billed.value = { orderCode: '', owed: '' }
    form.value = { ...blankRevenue(), createUserName: form.value.createUserName }
  })
  async function readOwed(orderCode: string) {
    const asked = ++question
    const path = `/api/${book.family}/doGetOrderDetailByOrderCode` as const
    const reply = await request.get(path, { orderCode }, { quiet: true })
    return asked === question && succeeded(reply) ? reply.data : undefined
  }

  function suggest(owed: string) {
    const { amountCollected } = form.value
    if (amountCollected && amountCollected !== suggested.value) return
    suggested.value = toCents(owed, 0) > 0 ? owed : ''
    form.value.amountCollected = suggested.value
  }
  async function findBuyer() {
    billed.value = { orderCode: '', owed: '' }
    const orderCode = form.value.orderCode.trim()
    const bill = orderCode.length > 4 ? await readOwed(orderCode) : undefined
    if (!bill) return
    const { buyId, buyName, owed } = bill
    billed.value = { orderCode, owed }
    locked.value = Boolean(buyName)
    if (!buyName) return
    form.value.buyer = { ...noBuyer(), buyId, buyName }
    suggest(owed)
  }

  return reactive({
    form,
    locked,
    fetchNumber,
    save,
    /** In words; nothing where no bill is meant. */
    state: computed(() => {
      const { orderCode, owed } = billed.value
      const cents = toCents(owed)
      if (cents === undefined) return ''
      const bill = orderCode === form.value.orderCode ? '' : `出库单${orderCode}`
      if (cents < 0) return `${bill}多收了${sumText(yuan(-cents))}`
      return cents ? `${bill}待收${sumText(yuan(cents))}` : `${bill}已付清`
    }),
    /** Proposes what is owed for a bill that was just written; nothing that was typed is lost. */
    async begin({ saved, orderCode }: BillForm) {
      if (!saved || !isOpen(form.value)) return
      const bill = await readOwed(orderCode)
      if (!bill?.buyName || !isOpen(form.value)) return
      const { staffName, name = '' } = store.userInfo
      const { id, recordCode, createUserName } = form.value
      const blank = { ...blankRevenue(), id, recordCode, createUserName }
      const isOwed = toCents(bill.owed, 0) > 0
      billed.value = { orderCode, owed: bill.owed }
      locked.value = isOwed
      form.value = !isOwed
        ? blank
        : {
            ...blank,
            createUserName: createUserName || staffName || name,
            orderCode,
            buyer: { ...noBuyer(), buyId: bill.buyId, buyName: bill.buyName },
            amountCollected: bill.owed,
            expenseItem: book.kind === 'company' ? '货款' : '',
            moneyRemark: '货款',
          }
      suggested.value = form.value.amountCollected
      if (isOwed && !recordCode) await fetchNumber()
      proposed.value = contents()
    },
    findBuyer,
  })
}
