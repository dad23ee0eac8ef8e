import { reactive, watch, type Ref } from 'vue'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import { countCart } from '@/areas/products/cartCount'
import { countPriceApplications } from '@/areas/people/reads'
import { onEvent } from '@/shell/events'
import { onShow } from '@/shell/screen'
import { account, mayI } from '@/session/account'
import { signedIn } from '@/session/store'
import { succeeded } from '@/server/request'
import { onFrame, openSocket } from '@/server/socket'

declare module '@/shell/events' {
  interface AppEvents {
    /** An application to see purchase prices was decided. */
    changeNewCustomer: void
  }
}

/** What moves by itself on a mall home: messages, applications, and the own cart. */
export function useShopCounters(header: Ref<ShopHeader | undefined>) {
  const counters = reactive({ messageNum: 0, waitNum: 0 })

  async function countApplications() {
    if (!header.value?.isMe || !mayI('company')) return
    const reply = await countPriceApplications()
    if (succeeded(reply)) counters.waitNum = reply.data.waitNum
  }

  watch(
    header,
    (now) => {
      if (now) counters.messageNum = now.messageNum
      void countApplications()
    },
    { immediate: true },
  )
  onEvent('changeNewCustomer', countApplications)
  onFrame(({ jsonType, sendUserId, applicantNum }) => {
    // One's own messages come back too.
    if (Number(jsonType) === 1 && sendUserId !== account().shopId) counters.messageNum++
    if (Number(jsonType) === 7) counters.waitNum = Number(applicantNum)
  })

  onShow(() => {
    if (!signedIn()) return
    openSocket()
    void countCart()
  })

  return counters
}
