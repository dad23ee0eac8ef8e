import { ref } from 'vue'
import type { WalletSummary } from '@contract/families/moneyApi'
import { onShow } from '@/shell/screen'
import { store } from '@/session/store'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

/** The balance and the facts behind withdrawals and payments, read each time the screen shows. */
export function useWalletSummary() {
  const first: WalletSummary = {
    // As the owner centre last saw it; nobody is to read that there is nothing.
    walletBalance: store.storeInfo.accountBalance || '--',
    isPayPassword: false,
    appOpenId: '',
    appWxName: '',
    minOpenId: '',
  }
  const { data: wallet, load } = useReading(() => request.get('/api/moneyApi/jumpWithdrawal'), {
    first,
  })
  const loaded = ref(false)
  async function reload() {
    if (await load()) loaded.value = true
  }
  onShow(reload)
  return { wallet, loaded, reload }
}
