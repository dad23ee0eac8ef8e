import { onAnswer, useScreen } from '@/shell/screen'

export interface CourierPick {
  name: string
  code: string
}

/** Opens the courier list; `use` hears what was chosen there for this screen. */
export function useCourierPick(use: (courier: CourierPick) => void) {
  const { openScreen } = useScreen()
  onAnswer('pages/order/orderSendData', use)
  return () => openScreen('pages/order/orderSendData')
}
