import { reactive, toRef, watch, watchEffect } from 'vue'
import { pickup } from '@contract/rules/bill'
import { onNewDay } from '@/platform/chinaDay'
import { changesOf } from '@/server/merging'
import { isOvertaken } from '@/server/overtaken'
import { request, succeeded } from '@/server/request'
import { askBeforeLoss } from '@/shell/changes'
import { tell, toast, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { onShow, useDraft, useScreen } from '@/shell/screen'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBook } from './books'
import { billFacts, billFormOf, billLacks, blankBill, todayAtLeast, type BillForm } from './forms'
import { isSavedElsewhere, parkBill, parkedBill } from './parked'
import { useBillForm } from './useBillForm'
import type { useOffered } from './useOffered'

/** The bill that is being written. A seller's own one waits until it is saved, a company's goes with its screen. */
export function useNewBill(book: BillBook, choices: ReturnType<typeof useOffered>) {
  const isOwn = book.kind === 'own'
  const { scrollTo } = useScreen()
  const form = useDraft('bill', () => (isOwn && parkedBill()) || blankBill())
  if (isOwn) watch(form, parkBill, { deep: true })
  else
    askBeforeLoss(
      () => !form.value.saved && form.value.lines.length > 0,
      () => false,
      '出库单还没有保存，确定离开吗？',
    )

  function keepDay() {
    if (!form.value.saved) form.value.createTime = todayAtLeast(form.value.createTime)
  }
  onShow(keepDay)
  onNewDay(keepDay)

  let isPickupAlone = false
  /** Where there is but one answer, nobody has to give it. */
  watchEffect(() => {
    const { staff, couriers } = choices.offered
    const bill = form.value
    if (bill.saved || !staff.length) return
    if (!bill.staffName && staff.length === 1) {
      bill.staffName = staff[0]!.name
      bill.staffCode = staff[0]!.code
    }
    if (!isOwn) return
    // From the first courier on that is an answer among others.
    if (isPickupAlone && couriers.length && bill.freightMethod === pickup) bill.freightMethod = ''
    isPickupAlone = !couriers.length
    if (isPickupAlone) bill.freightMethod ||= pickup
  })

  function setNumber({ id, orderCode, shareKey }: Pick<BillForm, 'id' | 'orderCode' | 'shareKey'>) {
    form.value.id = id
    form.value.orderCode = orderCode
    form.value.shareKey = shareKey
  }
  const fetchNumber = useSubmitOnce(async () => {
    const reply = await request.post(`/api/${book.family}/getNewOrder`, {})
    if (succeeded(reply)) setNumber(reply.data)
  })
  /** Goods come before a number; what was filled in so far stays. */
  let numbering: Promise<unknown> | undefined
  function numbered() {
    if (isOwn && !form.value.orderCode)
      numbering ??= fetchNumber().finally(() => (numbering = undefined))
    return numbering
  }
  const editing = useBillForm(book, form, numbered)
  // The rules of freight are set on a screen above.
  onShow(() => {
    if (!form.value.saved && form.value.buyer.buyName) void editing.readBuying()
  })

  async function readSaved(options = {}) {
    const { id } = form.value
    const reply = await book.readBill(id, options)
    if (succeeded(reply) && form.value.id === id) form.value = billFormOf(reply.data)
  }
  /** An earlier saving had worked, though its answer was lost, and the bill was changed since. */
  async function showSaved() {
    const typed = billFacts(book.kind, form.value)
    await whileBusy(() => readSaved())
    if (!form.value.saved) return
    const unsaved = changesOf(billFacts(book.kind, form.value), typed)
    await tell([...unsaved, '如需修改，请到“出库单管理”中编辑。'].join('\n'), {
      title: '这张出库单已经保存过',
    })
  }

  const save = useSubmitOnce(async () => {
    if (form.value.saved) return toast('请添加新的单号')
    keepDay()
    if (!(await editing.ready())) return
    if (isOwn && isSavedElsewhere(form.value)) setNumber({ id: '', orderCode: '', shareKey: '' })
    // The number may not have come when the goods did.
    if (form.value.lines.length) await numbered()
    const lacking = billLacks(book.kind, form.value)
    if (lacking) return pointOut(lacking)
    const reply = await whileBusy(() => book.saveBill(form.value, false))
    if (isOvertaken(reply)) return showSaved()
    if (!succeeded(reply)) {
      if (reply.code) await editing.readAnew()
      return
    }
    form.value.saved = true
    // At the top one sends the bill on, or begins another.
    scrollTo(0)
    toast('开单成功', { icon: 'success' })
  })

  return reactive({
    form,
    editing,
    saved: toRef(() => form.value.saved),
    async begin() {
      const { orderCode, saved, warehouseName, ckId } = form.value
      if (orderCode && !saved) return toast('已有单号')
      // A first number leaves what was typed meanwhile; a saved bill makes room for the next.
      if (saved) form.value = { ...blankBill(), warehouseName, ckId }
      await whileBusy(fetchNumber)
    },
    /** A saved one that is still to be read here may have been corrected since. */
    async readAgain() {
      if (form.value.saved) await readSaved({ quiet: true })
    },
    save,
  })
}
