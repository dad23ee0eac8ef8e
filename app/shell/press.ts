const tappable = 'button, a, article, label, [role="button"]'
const slip = 6

let tapped = { picture: '', time: -Infinity }
/**
 * The picture of the card that was tapped a moment ago. The phone has it already, so it can stand
 * in the screen that the tap opens until a larger one has come.
 */
export const tappedPicture = () => (performance.now() - tapped.time < 1000 ? tapped.picture : '')

function largestPicture(part: Element) {
  const pictures = [...part.querySelectorAll('img')].filter(({ naturalWidth }) => naturalWidth)
  const widest = Math.max(...pictures.map(({ width }) => width))
  return pictures.find(({ width }) => width === widest)?.currentSrc ?? ''
}

/**
 * Gives a pressed button the class `pressed` at once: the browser's own `:active` comes only when
 * the finger lifts. How soon the look changes is told in CSS, since timers wait during a touch.
 */
export function showPresses() {
  let pressed: Element | undefined
  let from = { x: 0, y: 0 }

  function release() {
    pressed?.classList.remove('pressed')
    pressed = undefined
  }
  addEventListener(
    'pointerdown',
    ({ target, clientX: x, clientY: y }) => {
      release()
      const part = target instanceof Element ? target.closest(tappable) : null
      // Not every card can be tapped; those that can have a hand for a cursor.
      if (!part || part.matches(':disabled') || getComputedStyle(part).cursor !== 'pointer') return
      pressed = part
      from = { x, y }
      part.classList.add('pressed')
    },
    { passive: true },
  )
  addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      if (pressed && Math.hypot(clientX - from.x, clientY - from.y) > slip) release()
    },
    { passive: true },
  )
  addEventListener('pointercancel', release)
  // Long enough to be seen after the shortest tap.
  addEventListener('pointerup', () => {
    const part = pressed
    if (part) tapped = { picture: largestPicture(part), time: performance.now() }
    setTimeout(() => part === pressed && release(), 120)
  })
}
