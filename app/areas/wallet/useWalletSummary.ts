import { ref } from 'vue'
import type { WalletSummary } from '@contract/families/moneyApi'
import { onShow } from '@/shell/screen'
import { store } from '@/store'
import { request, succeeded } from '@/utils/request'

/** The balance and what withdrawals and payments need to know, read each time the screen shows. */
export function useWalletSummary() {
  const wallet = ref<WalletSummary>({
    walletBalance: '0',
    isPayPassword: false,
    appOpenId: '',
    appWxName: '',
    minOpenId: '',
  })
  async function reload() {
    const { userId } = store.userInfo
    const reply = await request.get('/api/moneyApi/jumpWithdrawal', { userId })
    if (succeeded(reply)) wallet.value = reply.data
  }
  onShow(reload)
  return { wallet, reload }
}
