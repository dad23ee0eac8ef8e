import { computed, ref } from 'vue'
import type { WalletSummary } from '@contract/families/moneyApi'
import { toCents, yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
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
  const available = computed(() => wallet.value.availableBalance ?? wallet.value.walletBalance)
  /** Why a part of it can't be used; "" where all can. */
  const held = computed(() => {
    const cents = toCents(wallet.value.walletBalance, 0) - toCents(available.value, 0)
    return cents > 0 ? `其中${sumText(yuan(cents))}的售后申请未完结，暂不可用` : ''
  })
  return { wallet, available, held, loaded, reload }
}
