const rest = 400
const near = 24

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>
const nowhere: Place = { clientX: -near, clientY: -near }
let last = nowhere
/** Where the last tap was when something new came, and until when that place takes none. */
let closed = { ...nowhere, until: 0 }

/** Something else lies under the finger now: another screen, a sheet, a dialog, or what they covered. */
export function somethingMoves() {
  closed = { ...last, until: performance.now() + rest }
  // A slow phone shows it later than that.
  requestAnimationFrame(() => (closed.until = performance.now() + rest))
}

/**
 * The second half of a double tap, or of an impatient one, isn't meant for what has slid in under the
 * finger meanwhile. Every other place takes taps at once. A mouse does what it says.
 */
export function dropStrayTaps() {
  let finger = false
  const hear = { capture: true }
  addEventListener('pointerdown', ({ pointerType }) => (finger = pointerType === 'touch'), hear)
  function hearTap(event: MouseEvent) {
    const { clientX, clientY, timeStamp, type, detail } = event
    // A key's click has no place.
    if (!finger || !detail) return
    const distance = Math.hypot(clientX - closed.clientX, clientY - closed.clientY)
    if (timeStamp < closed.until && distance < near) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (type === 'click') last = { clientX, clientY }
  }
  addEventListener('mousedown', hearTap, hear)
  addEventListener('click', hearTap, hear)
}
