import { computed, reactive, watch } from 'vue'
import type { BilledBuyer, BillSkuLine, PendingBillProduct } from '@contract/families/orderApi'
import type { DeliveryMethod } from '@contract/rules/albumOrder'
import { freightCharged, type FreightTerms } from '@contract/rules/billSums'
import { toCents, yuan } from '@contract/rules/money'
import { sum } from '@contract/rules/sum'
import { readyToSave } from '@/areas/orders/readyToSave'
import { useCourierPick } from '@/areas/orders/useCourierPick'
import { ask, whileBusy } from '@/shell/feedback'
import { pointOut } from '@/shell/gap'
import { onAnswer, onShow, useDraft, useScreen } from '@/shell/screen'
import { openScreen } from '@/shell/stack'
import { failureOf, useReading } from '@/server/reading'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { BillBuyer } from './billBuyer'
import { emptyBill, sentBill } from './billForm'

const goodsCents = (products: PendingBillProduct[]) =>
  sum(products, ({ list }) =>
    sum(list, ({ price, sizeTotal, num }) => toCents(price, 0) * sizeTotal * num),
  )

/** A sale that the seller writes down. Its goods wait on the server until it is done. */
export function useBill(copiedId: string | undefined) {
  const { isTop, replaceScreen } = useScreen()
  const buyer = useDraft<BillBuyer | undefined>('buyer', undefined)
  /** The buyer of an earlier order, from which this bill was begun; null once it is for somebody else. */
  const copied = useDraft<BilledBuyer | null | undefined>('copied', undefined)
  const form = useDraft('form', emptyBill)
  /** The seller has typed the freight, so that no rule says it. */
  const freightTyped = useDraft('freightTyped', false)

  const {
    data: pending,
    failed,
    load: readGoods,
  } = useReading(() => request.get('/api/orderApi/doGetCreateOrderProductSkuList'))
  const products = computed(() => pending.value?.list ?? [])
  /** Where the goods go: to the address that was chosen, else to that of the copied order. */
  const address = computed(() => buyer.value?.allAddress ?? copied.value?.receivingAddress ?? '')
  /** The rule of freight for an address, once it was asked for. */
  const terms = useDraft('terms', { address: '', rule: null as FreightTerms | null })
  async function readRule(options = {}) {
    const asked = address.value
    if (terms.value.address === asked) return true
    const path = '/api/orderApi/doGetCreateOrderFreightRule'
    const reply = await request.get(path, { address: asked }, options)
    if (succeeded(reply)) terms.value = { address: asked, rule: reply.data.rule }
    return succeeded(reply)
  }
  const freight = computed(() =>
    freightCharged({
      typed: freightTyped.value ? form.value.freight : null,
      isFree: form.value.deliveryMethod === 'pickup',
      rule: terms.value.address === address.value ? terms.value.rule : null,
      goods: products.value.flatMap(({ list, weight }) =>
        list.map(({ num, sizeTotal }) => ({ num, weight, pieces: sizeTotal })),
      ),
    }),
  )
  const totalCents = () => (products.value.length ? goodsCents(products.value) + freight.value : 0)
  const total = computed(() => ({
    pieces: sum(products.value, ({ num }) => num),
    amount: yuan(totalCents()),
  }))
  /** An emptied freight was meant for the buyer and the way that were chosen then. */
  const forgetEmptied = () => (freightTyped.value &&= form.value.freight !== '')

  async function readAll() {
    await Promise.all([readGoods(), readRule({ quiet: true })])
  }
  const copy = useSubmitOnce(async (orderId: string) => {
    const waiting = await whileBusy(() => readGoods())
    if (!waiting) return
    const choices = { ok: '用这张订单替换', cancel: '继续未完成的' }
    if (waiting.list.length && !(await ask('还有一张未完成的开单', choices))) {
      replaceScreen('pages/order/billing/billing')
      return true
    }
    const reply = await whileBusy(() =>
      request.post('/api/orderApi/anotherOrderBySeller', { orderId }),
    )
    if (!succeeded(reply)) {
      failed.value = failureOf(reply)
      pending.value = undefined
      return
    }
    copied.value = reply.data
    buyer.value = { buyId: reply.data.buyId, name: reply.data.buyName }
    await readAll()
  })
  /** A copy is no bill before its goods and its buyer are there. */
  const load = () => (copiedId && copied.value === undefined ? copy(copiedId) : readAll())

  const count = useSubmitOnce(async (line: BillSkuLine, num: number) => {
    const { productId, color, size, sizeType } = line
    const wish = { productId, color, size, sizeType: sizeType as '1' | '2', num }
    await whileBusy(() => request.post('/api/orderApi/addOrderProductSkuUpdate', wish), '编辑中')
    await load()
  })

  const create = useSubmitOnce(async () => {
    const to = buyer.value
    const { isDeliver, logisticsCode, logisticsNumber } = form.value
    if (!to) return pointOut('请选择客户', 'buyer')
    if (!products.value.length) return pointOut('请选择商品', 'goods')
    if (isDeliver && !logisticsCode && !logisticsNumber.trim())
      return pointOut('请物流信息', 'parcel')
    if (!(await readyToSave({ total: totalCents, complete: readRule }))) return
    const bill = {
      ...sentBill(form.value, to, copied.value),
      freight: yuan(freight.value),
      freightFixed: freightTyped.value || form.value.deliveryMethod === 'pickup',
      orderTotalAmount: total.value.amount,
    }
    const reply = await whileBusy(() => request.postJson('/api/orderApi/sellerCreateOrder', bill))
    // Another phone may have changed the goods. After a lost reply they stay, because the same tap
    // again leads to the order that was made.
    if (!succeeded(reply)) return reply.code ? load() : undefined
    if (!isTop.value) return
    // Whoever comes back writes the next bill.
    replaceScreen('pages/order/billing/billing')
    openScreen('pages/order/orderSuccess', { data: reply.data, name: to.name })
    return true
  })

  watch(
    () => form.value.namesShipper,
    (isNamed) => {
      if (isNamed) return
      form.value.shipperName = ''
      form.value.shipperPhone = ''
    },
  )
  function choose(picked: BillBuyer) {
    forgetEmptied()
    // Somebody else lives elsewhere.
    if (picked.buyId !== buyer.value?.buyId) copied.value = null
    buyer.value = picked
    void readRule({ quiet: true })
  }
  onAnswer('pages/my/address/addressOther', ({ id, name, phone, allAddress }) =>
    choose({ buyId: '-1', id, name, phone, allAddress }),
  )
  onAnswer('pages/order/billing/billingUser', choose)
  const chooseCourier = useCourierPick(({ name, code }) => {
    form.value.logisticsCompany = name
    form.value.logisticsCode = code
  })
  onShow(load)

  return reactive({
    buyer,
    form,
    freight: computed({
      get: () => (freightTyped.value ? form.value.freight : yuan(freight.value || undefined)),
      set(typed: string) {
        form.value.freight = typed
        freightTyped.value = true
      },
    }),
    chooseMethod(method: DeliveryMethod) {
      if (method !== form.value.deliveryMethod) forgetEmptied()
      form.value.deliveryMethod = method
    },
    pending,
    products,
    failed,
    total,
    load,
    count,
    create,
    chooseCourier,
  })
}
