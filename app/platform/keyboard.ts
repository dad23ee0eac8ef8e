import { onScopeDispose, ref, type Ref } from 'vue'

/**
 * How much of the page's bottom the phone's keyboard covers, in px. It is 0 where the browser makes
 * the page smaller by itself, as Android's do.
 */
export function useKeyboardHeight(): Ref<number> {
  const height = ref(0)
  const view = globalThis.visualViewport
  if (!view) return height
  const measure = () => {
    const covered = document.documentElement.clientHeight - view.height - view.offsetTop
    // A pinched page is smaller too; bars of the browser are lower than any keyboard.
    height.value = view.scale < 1.05 && covered > 120 ? Math.round(covered) : 0
  }
  view.addEventListener('resize', measure)
  view.addEventListener('scroll', measure)
  onScopeDispose(() => {
    view.removeEventListener('resize', measure)
    view.removeEventListener('scroll', measure)
  })
  measure()
  return height
}
