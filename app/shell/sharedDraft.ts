import { effectScope, ref, watch, type Ref } from 'vue'
import { savedScreens } from './savedScreens'
import { currentScreen } from './screen'
import { screens, type Screen } from './stack'

const shared = new WeakMap<Screen, Map<string, Ref>>()

function draftsOf(screen: Screen) {
  const drafts = shared.get(screen) ?? new Map<string, Ref>()
  shared.set(screen, drafts)
  return drafts
}

/** Lives as long as its screen, whichever screen has asked for it first. */
function share<T>(screen: Screen, name: string, value: T): Ref<T> {
  const draft = ref(value) as Ref<T>
  const keep = () => savedScreens.keepDraft(screen, name, draft.value)
  draftsOf(screen).set(name, draft)
  effectScope(true).run(() => watch(draft, keep, { deep: true }))
  // At once: after a reload a screen above asks before this one is there.
  keep()
  return draft
}

/**
 * Typed work of an editor that the screens above it change too. The editor itself starts its `own`;
 * the others take that of the nearest editor below, so that editors may lie on one another. It
 * outlives a reload and goes with its editor. A screen that was opened without one begins anew.
 */
export function useSharedDraft<T>(name: string, start: () => T, own = false): Ref<T> {
  const screen = currentScreen()
  const stack = screens.value
  const below = own ? [screen] : stack.slice(0, stack.indexOf(screen) + 1).reverse()
  for (const editor of below) {
    const known = draftsOf(editor).get(name)
    if (known) return known as Ref<T>
    const saved = savedScreens.readDraft<T>(editor.id, name)
    if (saved) return share(editor, name, saved.value)
  }
  return share(screen, name, start())
}
