import type { Directive } from 'vue'

const patience = 450

/** Runs when a finger rests on the element; the browser's own menu and the tap are left out then. */
export const vLongPress: Directive<HTMLElement, () => unknown> = {
  mounted(element, binding) {
    let timer: ReturnType<typeof setTimeout> | undefined
    let pressed = false
    let start = { x: 0, y: 0 }
    const stop = () => clearTimeout(timer)
    element.style.setProperty('-webkit-touch-callout', 'none')
    element.addEventListener('pointerdown', ({ clientX: x, clientY: y }) => {
      stop()
      pressed = false
      start = { x, y }
      timer = setTimeout(() => {
        pressed = true
        binding.value()
      }, patience)
    })
    element.addEventListener('pointermove', ({ clientX, clientY }) => {
      if (Math.hypot(clientX - start.x, clientY - start.y) > 10) stop()
    })
    for (const end of ['pointerup', 'pointercancel', 'pointerleave'])
      element.addEventListener(end, stop)
    element.addEventListener('contextmenu', (event) => event.preventDefault())
    element.addEventListener(
      'click',
      (event) => {
        if (pressed) event.stopImmediatePropagation()
        pressed = false
      },
      true,
    )
  },
}
