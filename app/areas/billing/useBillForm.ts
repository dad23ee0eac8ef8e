import { computed, reactive, toRef, type Ref } from 'vue'
import { heldTerms, priceOf } from '@contract/rules/billSums'
import { readyToSave } from '@/areas/orders/readyToSave'
import { request, succeeded } from '@/server/request'
import { onAnswer, useScreen } from '@/shell/screen'
import type { BillBook } from './books'
import { buyingOf, freightShown, sumsOf, type BillForm, type Buyer } from './forms'
import {
  colourOn,
  withEntry,
  withoutColour,
  withTerms,
  type BillLine,
  type ColourRow,
  type Entry,
} from './lines'

/** A bill that is being written or changed. Its sums follow from what was said. */
export function useBillForm(
  book: BillBook,
  form: Ref<BillForm>,
  /** Runs when goods come on the bill. */
  beforeEntry: () => unknown = () => {},
) {
  const { kind, family } = book
  const { openScreen } = useScreen()
  const buying = computed(() => buyingOf(kind, form.value))

  function add(entry: Entry) {
    const lines = withEntry(form.value.lines, entry)
    if (lines === form.value.lines) return
    void beforeEntry()
    form.value.lines = lines
    editing.isEntered = true
  }
  onAnswer(`${book.folder}/enterProduct`, add)
  if (kind === 'own') onAnswer('pages/shopMall/person/billnew/billingGoods', add)

  /** Asks what the shop says today: of whoever buys, and of these sizes. */
  async function readTerms(list: string[], options = {}) {
    const bill = form.value
    const { buyId } = bill.buyer
    const address = buyId ? '' : bill.address.trim()
    const wish = { buyId, address, list }
    const reply = await request.postJson(`/api/${family}/doGetBillTerms`, wish, options)
    if (!succeeded(reply)) return false
    const { priceKey, priceType, rule, needsProvince } = reply.data.customer
    if (!buyId) bill.addressTerms = { of: address, priceKey, rule, needsProvince }
    else if (bill.buyer.buyId === buyId) bill.buyer = { ...bill.buyer, priceKey, priceType, rule }
    bill.lines = withTerms(bill.lines, reply.data.goods)
    return true
  }
  /** The terms of a customer came along with them; those of a typed address are asked for. */
  async function known(options = {}) {
    const { buyer, address, addressTerms } = form.value
    const isKnown = buyer.buyId || !address.trim() || addressTerms?.of === address.trim()
    return Boolean(isKnown) || readTerms([], options)
  }

  /** An emptied freight was meant for the customer and the way that were chosen then. */
  function forgetEmptied(isAnother: boolean) {
    if (isAnother && form.value.freight === '') form.value.freight = null
  }

  const priceIn = (line: BillLine, row: ColourRow) => priceOf(buying.value, colourOn(line, row))

  const editing = reactive({
    form,
    lines: toRef(() => form.value.lines),
    /** Goods were entered just now: they are what one wants to see. */
    isEntered: false,
    agreed: toRef(() => form.value.agreed ?? undefined),
    sums: computed(() => sumsOf(kind, form.value)),
    priceOf: priceIn,
    /** The goods with what each colour costs here, for the screens that enter others. */
    billed: computed(() =>
      form.value.lines.map((line) => ({
        ...line,
        selectColorList: line.selectColorList.map((row) => ({
          ...row,
          price: priceIn(line, row),
        })),
      })),
    ),
    buyer: computed({
      get: () => form.value.buyer,
      set(buyer: Buyer) {
        forgetEmptied(buyer.buyId !== form.value.buyer.buyId)
        form.value.buyer = buyer
        // It was that of somebody whose name was only typed.
        if (buyer.buyId) form.value.address = ''
      },
    }),
    freightMethod: computed({
      get: () => form.value.freightMethod,
      set(method: string) {
        forgetEmptied(method !== form.value.freightMethod)
        form.value.freightMethod = method
      },
    }),
    freight: computed({
      get: () => freightShown(kind, form.value),
      set: (typed: string) => (form.value.freight = typed),
    }),
    /** Without the terms of its customer a bill can't be reckoned; answers whether they are there. */
    known,
    /** How its customer buys by now; prices stay until somebody is told of them. */
    readBuying: () => readTerms([], { quiet: true }),
    /** Whether it may be saved as it stands on the screen. */
    ready: () => readyToSave({ total: () => editing.sums.total, complete: known }),
    /** After a refusal, whose reason may be another price: it shows from now on. */
    readAnew() {
      const cells = form.value.lines
        .flatMap(({ selectColorList }) => selectColorList)
        .flatMap(({ allsizeList }) => allsizeList)
      const ids = cells.map(({ skuId }) => skuId)
      return readTerms(ids, { quiet: true })
    },
    remove(line: BillLine, { colorName }: ColourRow) {
      form.value.lines = withoutColour(form.value.lines, line.productId, colorName)
    },
    enter(spxxId: string) {
      const { priceKey } = heldTerms(buying.value)
      const { priceType } = form.value.buyer
      const billed = editing.billed.find(({ productId }) => productId === spxxId)
      openScreen(`${book.folder}/enterProduct`, {
        spxxId,
        priceKey,
        priceType,
        billed,
        agreed: editing.agreed,
      })
    },
  })
  return editing
}
export type BillEditing = ReturnType<typeof useBillForm>
