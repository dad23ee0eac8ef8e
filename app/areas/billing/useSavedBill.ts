import type { Ref } from 'vue'
import { isOvertaken } from '@/server/overtaken'
import { succeeded } from '@/server/request'
import { useSettingsForm } from '@/server/settingsForm'
import { emitEvent } from '@/shell/events'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBook } from './books'
import './events'
import { billFacts, billFormOf, billLacks, type BillForm } from './forms'
import { nameOnBill, withEmptied } from './lines'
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
      // Of a refusal the reason may be another price, which shows from now on.
      else if (reply.code && !isOvertaken(reply)) await editing.readTerms({ quiet: true })
      return reply
    },
    done: '提交成功',
    leaves: 'now',
    factsOf: (now) => billFacts(kind, now),
    nameOf: nameOnBill,
    theirsOf: (saved, before) => ({ ...saved, lines: withEmptied(saved.lines, before.lines) }),
  })
  const editing = useBillForm(book, form as Ref<BillForm>)
  return {
    ...settings,
    form,
    editing,
    save: useSubmitOnce(async () => (await editing.known()) && (await save())),
  }
}
