import { computed, reactive, toRef, type Ref } from 'vue'
import { succeeded } from '@/server/request'
import { onAnswer, useScreen } from '@/shell/screen'
import type { BillBook } from './books'
import { sumOf, type BillForm } from './forms'
import {
  billTotals,
  goodsOf,
  repriced,
  withEntry,
  withoutColour,
  type BillLine,
  type ColourRow,
} from './lines'

/** A bill that is being written or changed: its goods, and the freight that follows from them. */
export function useBillForm(
  book: BillBook,
  form: Ref<BillForm>,
  /** Runs before goods are put on the bill. */
  beforeEntry: () => unknown = () => {},
) {
  const { openScreen } = useScreen()
  let question = 0
  let reading: Promise<void> | undefined

  async function followRules() {
    const asked = ++question
    const bill = form.value
    const { freight } = bill
    // The freight depends on where the goods go.
    if (book.kind === 'own' && !bill.buyer.buyId && !bill.address) return
    if (!goodsOf(bill.lines).length) {
      bill.freight = ''
      return
    }
    const reply = await book.readFreight(bill)
    if (asked !== question || !succeeded(reply)) return
    // Another bill was begun meanwhile, or the freight typed by hand.
    if (form.value !== bill || bill.freight !== freight) return
    const ruled = Number(reply.data.freight) ? reply.data.freight : ''
    // Where no rule names a freight, the one that the seller has typed stays.
    if (ruled || freight === bill.ruledFreight) bill.freight = ruled
    bill.ruledFreight = ruled
  }
  const readFreight = () => (reading = followRules())

  function add(entry: BillLine) {
    if (!entry.selectColorList.length) return
    void beforeEntry()
    form.value.lines = withEntry(form.value.lines, entry)
    void readFreight()
  }
  onAnswer(`${book.folder}/enterProduct`, add)
  if (book.kind === 'own') onAnswer('pages/shopMall/person/billnew/billingGoods', add)

  return reactive({
    form,
    lines: toRef(() => form.value.lines),
    totals: computed(() => billTotals(form.value.lines)),
    sum: computed(() => sumOf(form.value)),
    readFreight,
    /** A bill is saved with the freight that belongs to it. */
    freightRead: () => reading,
    /** A company's customers buy at the prices of their level. */
    customerPicked() {
      const { lines, buyer } = form.value
      if (book.kind === 'company') form.value.lines = repriced(lines, buyer.priceKey)
      if (lines.length) void readFreight()
    },
    remove(line: BillLine, { colorName }: ColourRow) {
      form.value.lines = withoutColour(form.value.lines, line.productId, colorName)
      void readFreight()
    },
    enter(spxxId: string) {
      const { priceKey, priceType } = form.value.buyer
      const billed = form.value.lines.find(({ productId }) => productId === spxxId)
      openScreen(`${book.folder}/enterProduct`, { spxxId, priceKey, priceType, billed })
    },
  })
}
export type BillEditing = ReturnType<typeof useBillForm>
