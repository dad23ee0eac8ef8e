/** Screens that show what isn't to be kept. */
const guarded = new Set<unknown>()

/**
 * Forbids pictures of the screen while one of its screens shows what belongs to others, and allows
 * them again. A browser can't stop a screenshot: there nothing can be printed, dragged or kept by a
 * long press.
 */
export function allowCapture(screen: unknown, allowed: boolean) {
  if (allowed) guarded.delete(screen)
  else guarded.add(screen)
  document.documentElement.toggleAttribute('data-no-capture', guarded.size > 0)
}
