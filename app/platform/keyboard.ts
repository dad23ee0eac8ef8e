import { ref } from 'vue'

/** Bars of the browser come and go too, but they are lower than any keyboard. */
const lowest = 120

/**
 * How much of the page's bottom the phone's keyboard covers, in px; `--keyboard` in CSS. It is 0 where
 * the browser makes the page smaller by itself, as Android's do.
 */
export const keyboardHeight = ref(0)

/** Keeps the focused field in sight, and the button below it where both have room. */
function showField() {
  const field = document.activeElement
  if (!field?.matches('input, textarea')) return
  field.scrollIntoView({ block: 'nearest' })
  const room = field.closest('.scroller, .content')?.clientHeight ?? 0
  const button = [...(field.closest('.screen')?.querySelectorAll('.main-button') ?? [])].find(
    (other) => field.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING,
  )
  const end = button?.getBoundingClientRect().bottom ?? Infinity
  if (end - field.getBoundingClientRect().top < room - 100)
    button!.scrollIntoView({ block: 'nearest' })
}

export function followKeyboard() {
  const view = globalThis.visualViewport
  if (!view) return
  let before = view.height
  function measure() {
    const page = document.documentElement
    const covered = page.clientHeight - view!.height - view!.offsetTop
    // A pinched page is smaller too.
    const height = view!.scale < 1.05 && covered > lowest ? Math.round(covered) : 0
    if (height !== keyboardHeight.value) page.style.setProperty('--keyboard', `${height}px`)
    keyboardHeight.value = height
    if (before - view!.height > lowest) requestAnimationFrame(showField)
    before = view!.height
  }
  view.addEventListener('resize', measure)
  view.addEventListener('scroll', measure)
}
