const tappable = 'button, a, article, label, [role="button"]'
const slip = 6

/**
 * What is pressed says so at once, by the class `pressed`. The browser's own `:active` comes only when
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
    setTimeout(() => part === pressed && release(), 120)
  })
}
