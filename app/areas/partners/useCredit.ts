import { ref, type Ref } from 'vue'
import { readPartnerFee } from './reads'
import { whileBusy } from '@/shell/feedback'
import { useReading } from '@/server/reading'
import { store } from '@/session/store'

/** The partner whose fee is being credited, and that fee: without it there is nothing to credit. */
export function useCredit<Partner>() {
  const { data: fee, load } = useReading(() => readPartnerFee(store.userInfo.userId))
  const partner = ref() as Ref<Partner | undefined>
  return {
    fee,
    partner,
    async open(one: Partner) {
      if (await whileBusy(() => load())) partner.value = one
    },
  }
}
