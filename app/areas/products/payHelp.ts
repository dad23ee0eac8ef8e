import { callPhone } from '@/platform/phoneCall'
import { config } from '@/shell/config'
import { useScreen } from '@/shell/screen'

/** Leads the people of a shop that can't be paid yet to whoever opens that: by phone, or by 意见反馈. */
export function usePayHelp() {
  const { openScreen } = useScreen()
  return () =>
    config.supportPhone
      ? callPhone(config.supportPhone)
      : openScreen('pages/shopMall/person/feedback')
}
