import type { Ref } from 'vue'
import { merged } from '@/server/merging'
import { isOvertaken } from '@/server/overtaken'
import { succeeded } from '@/server/request'
import { useSettingsForm } from '@/server/settingsForm'
import { emitEvent } from '@/shell/events'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBook } from './books'
import './events'
import { billFacts, billFormOf, billLacks, type BillForm } from './forms'
import { asToday, nameOnBill, withEmptied } from './lines'
import { useBillForm } from './useBillForm'

/** A saved bill that is being changed, perhaps by several people. */
export function useSavedBill(book: BillBook, id: string) {
  const { kind } = book
  const { form, save, ...settings } = useSettingsForm({
    read: () => book.readBill(id),
    formOf: billFormOf,
    faultOf: (now) => billLacks(kind, now),
    async send(now) {
      const reply = await book.saveBill(now, true)
      if (succeeded(reply)) emitEvent('changeOrder')
      else if (reply.code && !isOvertaken(reply)) await readAnew(now)
      return reply
    },
    done: '提交成功',
    leaves: 'now',
    factsOf: (now) => billFacts(kind, now),
    join(before, mine, theirs) {
      /** Goods that were entered here are called as they were then, unless there are newer names. */
      const today = (bill: BillForm) => {
        const lines = asToday(asToday(bill.lines, mine.lines), theirs.lines)
        return { ...bill, lines }
      }
      const was = today(before)
      /** What was taken off stands there without pieces. */
      const whole = (bill: BillForm) => ({ ...bill, lines: withEmptied(bill.lines, was.lines) })
      return merged(was, whole(today(mine)), whole(theirs), nameOnBill)
    },
  })
  const editing = useBillForm(book, form as Ref<BillForm>)
  /** A saving whose answer was lost may have agreed on other terms than those with which this form was opened. */
  async function readAnew(now: BillForm) {
    const saved = await book.readBill(id, { quiet: true })
    if (succeeded(saved)) now.agreed = saved.data.agreed
    await editing.readAnew()
  }
  return {
    ...settings,
    form,
    editing,
    save: useSubmitOnce(async () => (await editing.ready()) && (await save())),
  }
}
