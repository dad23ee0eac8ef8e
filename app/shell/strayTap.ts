import { topScreen } from './stack'

const doubleTap = 300
const near = 24

/**
 * The first half of a double tap may open or close a screen. The second half was not meant for what
 * lies in that place now.
 */
export function dropStrayTaps() {
  let last = { screen: topScreen(), at: -doubleTap, x: 0, y: 0 }
  addEventListener(
    'click',
    (event) => {
      const { timeStamp: at, clientX: x, clientY: y } = event
      const again = at - last.at < doubleTap && Math.hypot(x - last.x, y - last.y) < near
      const stray = again && last.screen !== topScreen() && event.detail > 0
      last = { screen: stray ? last.screen : topScreen(), at, x, y }
      if (!stray) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    { capture: true },
  )
}
