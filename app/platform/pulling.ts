const scrolls = (part: Element) =>
  part.scrollHeight > part.clientHeight && /auto|scroll/.test(getComputedStyle(part).overflowY)

/**
 * Keeps the browser from loading the page anew where nothing below the finger can scroll: a pull at a bar or a
 * short form would take away what can't be kept, as passwords and codes.
 */
export function keepPageWhenPulled() {
  let from: { x: number; y: number } | undefined
  addEventListener(
    'touchstart',
    ({ target, touches }) => {
      let part = target as Element | null
      while (part && !scrolls(part)) part = part.parentElement
      const { clientX: x, clientY: y } = touches[0]!
      from = part || touches.length > 1 ? undefined : { x, y }
    },
    { passive: true },
  )
  addEventListener(
    'touchmove',
    (event) => {
      if (!from || !event.cancelable) return
      const { clientX, clientY } = event.touches[0]!
      if (clientY - from.y > Math.abs(clientX - from.x)) event.preventDefault()
    },
    { passive: false },
  )
}
