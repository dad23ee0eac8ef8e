import { createApp, h, ref, type Component } from 'vue'
import { overlays } from '@/shell/stack'

/**
 * Opens a window of the phone over the app (a preview, a share sheet, a scanner) and waits for its
 * result. The window is a component that emits `done` with the result, or without one when it was
 * left; it is loaded when it is first needed.
 */
export async function openOverlay<Result>(
  load: () => Promise<{ default: Component }>,
  props: Record<string, unknown> = {},
  /** Whether a back closes it before anything else; one that goes by itself leaves the back alone. */
  { heedsBack = true } = {},
): Promise<Result | undefined> {
  const { default: window } = await load()
  return new Promise((resolve) => {
    const holder = document.createElement('div')
    ;(document.getElementById('phone') ?? document.body).append(holder)
    const open = ref(true)
    const close = () => {
      done()
      return true
    }
    function done(result?: Result) {
      if (!open.value) return
      open.value = false
      if (heedsBack) overlays.splice(overlays.indexOf(close), 1)
      resolve(result)
      // Its way out is animated.
      setTimeout(() => {
        app.unmount()
        holder.remove()
      }, 400)
    }
    const app = createApp({
      render: () => h(window, { ...props, open: open.value, onDone: done }),
    })
    app.mount(holder)
    if (heedsBack) overlays.push(close)
  })
}
