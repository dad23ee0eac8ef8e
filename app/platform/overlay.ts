import { createApp, h, ref, type Component } from 'vue'
import { whileBusy } from '@/shell/feedback'
import { loadRest } from '@/shell/rest'
import { openLayer } from '@/shell/stack'

type PhoneWindow =
  | 'cashier'
  | 'keepByHand'
  | 'live'
  | 'notice'
  | 'oneMoreTap'
  | 'pictures'
  | 'place'
  | 'scanner'
  | 'wechatShare'
  | 'wechatSignIn'
export type PhoneWindows = Partial<Record<PhoneWindow, () => Promise<{ default: Component }>>>

const windows: PhoneWindows = {}
/** The windows' code comes after this file's, so it registers itself. */
export const registerWindows = (made: PhoneWindows) => void Object.assign(windows, made)

/** A window of a stand-in may be turned off. */
export const hasWindow = (name: PhoneWindow) => name in windows

/**
 * Opens a window of the phone over the app (a preview, a share sheet, a scanner) and waits for its
 * result. The window is a component that emits `done` with the result, or without one when it was
 * left; it is loaded when it is first needed.
 */
export async function openOverlay<Result>(
  name: PhoneWindow,
  props: Record<string, unknown> = {},
  /**
   * `heedsBack`: a back closes the window before anything else. One that goes by itself leaves the
   * back alone.
   */
  { heedsBack = true } = {},
): Promise<Result | undefined> {
  async function read() {
    // The mall home may want one before the rest of the app has come.
    await loadRest()
    return windows[name]?.()
  }
  // A second tap would open a second one, as long as the code of the first is on its way.
  const code = await (heedsBack ? whileBusy(read) : read())
  if (!code) return undefined
  const { default: window } = code
  return new Promise((resolve) => {
    const holder = document.createElement('div')
    ;(document.getElementById('phone') ?? document.body).append(holder)
    const open = ref(true)
    const isGone = heedsBack ? openLayer(() => done()) : () => {}
    function done(result?: Result) {
      if (!open.value) return
      open.value = false
      isGone()
      resolve(result)
      // The way out is animated.
      setTimeout(() => {
        app.unmount()
        holder.remove()
      }, 400)
    }
    const app = createApp({
      render: () => h(window, { ...props, open: open.value, onDone: done }),
    })
    // Names of parts are told apart from those of the app itself.
    app.config.idPrefix = name
    app.mount(holder)
  })
}
