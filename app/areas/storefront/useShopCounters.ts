/*
 * Gathers the numbers of a mall home from the header that was read, from an app event and from
 * frames pushed over the socket. `waitNum` is set by a fresh count or by a frame, whichever comes
 * later, and a failed count leaves the old number standing.
 */
import { reactive, watch, type Ref } from 'vue'
import type { ShopHeader } from '@contract/families/shoppingMall/records'
import { countCart } from '@/areas/products/cartCount'
import { countPriceApplications } from '@/areas/people/reads'
import { onEvent } from '@/shell/events'
import { onShow } from '@/shell/screen'
import { mayI } from '@/session/account'
import { signedIn } from '@/session/store'
import { succeeded } from '@/server/request'
import { onFrame, openSocket } from '@/server/socket'
import { noteUnread, unread } from '@/server/unread'

declare module '@/shell/events' {
  interface AppEvents {
    /** An application to see purchase prices was decided. */
    changeNewCustomer: void
  }
}

/** Counters that move by themselves on a mall home: messages, applications, and the own cart. */
export function useShopCounters(header: Ref<ShopHeader | undefined>) {
  const counters = reactive({ messageNum: unread, waitNum: 0 })

  async function countApplications() {
    if (!header.value?.isMe || !mayI('company')) return
    const reply = await countPriceApplications()
    if (succeeded(reply)) counters.waitNum = reply.data.waitNum
  }

  // `immediate` covers a header that is there already, such as one restored from an earlier
  // opening; later runs follow when the header is replaced.
  watch(
    header,
    (now) => {
      if (now?.isMe) noteUnread(now.messageNum)
      void countApplications()
    },
    { immediate: true },
  )
  onEvent('changeNewCustomer', countApplications)
  // Frames of other kinds arrive here too, hence the check of `jsonType`.
  onFrame(({ jsonType, applicantNum }) => {
    if (jsonType === 'applicants') counters.waitNum = Number(applicantNum)
  })

  onShow(() => {
    if (!signedIn()) return
    openSocket()
    void countCart()
  })

  return counters
}
