import { computed, reactive, ref, watch } from 'vue'
import { mayStep } from './orderScreens'
import { mallStates, type MallState } from '@contract/rules/mallOrder'
import { needs } from '@contract/rules/needs'
import { toast } from '@/shell/feedback'
import { request, succeeded } from '@/server/request'
import { useSubmitOnce } from '@/shell/submitOnce'
import type { NewAmounts } from './PriceChangeSheet.vue'
import type { Reason } from './ReasonSheet.vue'
import type { SoldRow } from './reads'

interface Place {
  reasons: readonly Reason[]
  /** An order as the screen shows it now. */
  orderOf: (orderId: string) => Pick<SoldRow, 'state' | 'orderPrice' | 'freight'> | undefined
  /** Reads what is shown again. */
  reload: () => unknown
}

/** A seller gives an order another price, or closes it. */
export function useOrderAmending({ reasons, orderOf, reload }: Place) {
  const orderId = ref('')
  const order = computed(() => orderOf(orderId.value))
  /** The state under which somebody began to close the order. */
  let seen: MallState | undefined

  /** The change may be done and its reply lost: then there is nothing left to ask. */
  async function lookAgain() {
    await reload()
    const now = order.value
    amending.asksPrice &&= !!now && mayStep('changePrice', 'seller', now)
    amending.asksReason &&= !!now && now.state === seen
  }

  const amending = reactive({
    orderId,
    order,
    asksPrice: false,
    asksReason: false,
    reasons,
    changePrice: useSubmitOnce(async (typed: NewAmounts) => {
      if (!typed.goodsPrice && !typed.freight) return toast(needs.newPrice.any)
      const fields = { orderId: orderId.value, ...typed }
      const reply = await request.post('/api/mallOrderApi/modifyOrderAmount', fields)
      if (!succeeded(reply)) return lookAgain()
      toast('修改成功', { icon: 'success' })
      amending.asksPrice = false
      // An order that was changed may have another id.
      amending.orderId = reply.data.orderId
      void reload()
    }),
    close: useSubmitOnce(async (reason: string) => {
      const fields = { orderId: orderId.value, reason, seen: seen && mallStates[seen] }
      const reply = await request.post('/api/mallOrderApi/closeOrderBySeller', fields)
      if (!succeeded(reply)) return lookAgain()
      toast('关闭成功', { icon: 'success' })
      amending.asksReason = false
      void reload()
    }),
  })
  watch(
    () => amending.asksReason,
    (asks) => {
      if (asks) seen = order.value?.state
    },
    { flush: 'sync' },
  )
  return amending
}
