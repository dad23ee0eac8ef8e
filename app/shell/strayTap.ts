import { topScreen } from './stack'

const doubleTap = 300
const near = 24

/** What a finger means to hit: the screen, and the words of the button. */
function aimedAt({ target }: Event) {
  const button = target instanceof Element ? target.closest('button') : null
  return `${topScreen()?.id} ${button?.ariaLabel || button?.textContent}`
}

/**
 * The first half of a double tap may put something else under the finger: another screen, a
 * dialog, the next step's button. The second half isn't meant for that.
 */
export function dropStrayTaps() {
  let finger = false
  let last = { aim: '', at: -doubleTap, x: 0, y: 0 }
  const hear = { capture: true }
  addEventListener('pointerdown', ({ pointerType }) => (finger = pointerType === 'touch'), hear)
  addEventListener(
    'click',
    (event) => {
      const { timeStamp: at, clientX: x, clientY: y } = event
      const aim = aimedAt(event)
      const again = finger && at - last.at < doubleTap
      if (again && Math.hypot(x - last.x, y - last.y) < near && aim !== last.aim) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else last = { aim, at, x, y }
    },
    hear,
  )
}
