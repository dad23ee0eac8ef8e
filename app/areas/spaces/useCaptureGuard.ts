import { allowCapture } from '@/platform/screenCapture'
import { currentScreen, onClose, onShow } from '@/shell/screen'

/** No pictures may be taken of this screen, nor of those above it, as long as it is open. */
export function useCaptureGuard() {
  const screen = currentScreen()
  const guard = (event: Event) => (event.target as Element).matches('img') && event.preventDefault()
  onShow(() => {
    allowCapture(screen, false)
    addEventListener('contextmenu', guard)
  })
  onClose(() => {
    allowCapture(screen, true)
    removeEventListener('contextmenu', guard)
  })
}
