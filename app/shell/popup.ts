/*
 * Opens a popup window on a screen and gives its answer as a promise. Closing it by a back or by
 * its own `close` settles that promise, with undefined where nothing was answered.
 */
import { shallowReactive } from 'vue'
import { answerMissing } from './missingCode'
import { loadRest, rest } from './rest'
import type { WindowAnswer, WindowPath, WindowQuestion } from './routes'
import { closeWindows, openLayer, topScreen, type PopupWindow, type Screen } from './stack'

let lastId = 0

/** Shows a popup window over its host, in the place of one that is open there. */
export async function askWindow<P extends WindowPath>(
  host: Screen,
  path: P,
  question: WindowQuestion<P>,
): Promise<WindowAnswer<P> | undefined> {
  await loadRest().catch(answerMissing)
  // Loading may have failed, or another screen may have come on top meanwhile; the caller then
  // gets undefined.
  if (!rest.value || host !== topScreen()) return undefined
  closeWindows(host)
  return new Promise((resolve) => {
    const popup: PopupWindow = shallowReactive({
      id: ++lastId,
      path,
      question,
      open: true,
      close(answer?: unknown) {
        // The popup stays in `host.windows`; only `open` changes.
        popup.open = false
        isGone()
        resolve(answer as WindowAnswer<P> | undefined)
      },
    })
    const isGone = openLayer(() => popup.close(), host)
    host.windows.push(popup)
  })
}
