/** For so many milliseconds after a touch its tap may still come, or a list still scroll. */
const settles = 400
let touched = false
let lifted = -Infinity
const hear = { capture: true, passive: true }
addEventListener('touchstart', () => (touched = true), hear)
// The touched element may be gone: then only the pointer tells that the finger is.
for (const end of ['touchend', 'touchcancel', 'pointerup'])
  addEventListener(
    end,
    () => {
      touched = false
      lifted = performance.now()
    },
    hear,
  )

/**
 * Nobody touches, types or has a sheet open, so the screen may change by itself. A covered screen
 * keeps its sheets, and they are no hindrance.
 */
export const atRest = () =>
  !touched &&
  performance.now() - lifted > settles &&
  !document.activeElement?.matches('.scroller :read-write') &&
  !document.querySelector(':not([inert] *)[aria-modal="true"]')
