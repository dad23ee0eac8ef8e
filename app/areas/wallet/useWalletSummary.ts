import { ref } from 'vue'
import type { WalletSummary } from '@contract/families/moneyApi'
import { onShow } from '@/shell/screen'
import { store } from '@/session/store'
import { request, succeeded } from '@/server/request'

/** The balance and what withdrawals and payments need to know, read each time the screen shows. */
export function useWalletSummary() {
  const wallet = ref<WalletSummary>({
    // As the owner centre last saw it; nobody is to read that there is nothing.
    walletBalance: store.storeInfo.accountBalance || '--',
    isPayPassword: false,
    appOpenId: '',
    appWxName: '',
    minOpenId: '',
  })
  const loaded = ref(false)
  async function reload() {
    const reply = await request.get('/api/moneyApi/jumpWithdrawal')
    if (!succeeded(reply)) return
    wallet.value = reply.data
    loaded.value = true
  }
  onShow(reload)
  return { wallet, loaded, reload }
}
