import { inject, watch, type InjectionKey } from 'vue'
import { currentScreen } from './screen'
import { topScreen } from './stack'
import { rowOf } from './bar'
import { answerMissing } from './missingCode'
import { loadRest } from './rest'

export const popupKey: InjectionKey<string> = Symbol('popup')

/** Shows a popup window of the current screen, by an id of its route row. Others show nothing. */
export async function showPopup(id: string, { height }: { height?: string } = {}) {
  const host = topScreen()
  await loadRest().catch(answerMissing)
  if (!host || host.closed || !rowOf(host)?.popups?.[id]) return
  host.popups[id] = { shown: true, height: height ?? host.popups[id]?.height }
}

export function hidePopup(id: string) {
  const popup = topScreen()?.popups[id]
  if (popup) popup.shown = false
}

/** Hides the popup window that stands over the current screen. */
export function closePopup() {
  for (const popup of Object.values(topScreen()?.popups ?? {})) popup.shown = false
}

/** Inside a popup window: runs each time it is shown. */
export function onPopupShow(fn: () => unknown) {
  const host = currentScreen()
  const id = inject(popupKey, '')
  watch(
    () => host.popups[id]?.shown,
    (shown) => shown && fn(),
    { immediate: true, flush: 'post' },
  )
}
