import { onPick } from '@/shell/events'
import { useScreen } from '@/shell/screen'
import './events'
import type { CourierPick } from './events'

/** Opens the courier list; `use` hears what was chosen there for this screen. */
export function useCourierPick(use: (courier: CourierPick) => void) {
  const { openScreen } = useScreen()
  onPick('sendData', use)
  return () => openScreen('pages/order/orderSendData')
}
