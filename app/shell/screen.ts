import {
  computed,
  hasInjectionContext,
  inject,
  nextTick,
  onBeforeMount,
  onMounted,
  onScopeDispose,
  ref,
  toRef,
  watch,
  type Ref,
} from 'vue'
import { barOf, type ShownButton } from './bar'
import { toast, type Toast } from './feedback'
import { askWindow } from './popup'
import type { AnswerOf, QueryOf, ScreenPath, WindowPath, WindowQuestion } from './routes'
import { savedScreens } from './savedScreens'
import * as stack from './stack'
import { screenKey, topScreen, type Screen, type ScreenHooks } from './stack'

export function currentScreen(): Screen {
  const screen = hasInjectionContext() ? inject(screenKey, undefined) : undefined
  if (!screen) throw new Error('Call this while a screen or one of its components is being set up')
  return screen
}

function hook<K extends keyof ScreenHooks>(name: K, fn: ScreenHooks[K]): Screen {
  const screen = currentScreen()
  const hooks = (screen.hooks[name] ??= new Set())
  hooks.add(fn)
  onScopeDispose(() => hooks.delete(fn))
  return screen
}

/** The query of this screen, typed by its row: `screenQuery<'pages/order/orderSend'>()`. */
export const screenQuery = <P extends ScreenPath>() => currentScreen().query as QueryOf<P>

/**
 * Hears what was chosen on the screen at `path` when this one had opened it, and the question that it
 * was opened with. After a reload this screen comes back only then, so call it in its own set-up.
 */
export function onAnswer<P extends ScreenPath>(
  path: P,
  use: (answer: AnswerOf<P>, asked: QueryOf<P>) => unknown,
) {
  const screen = hook('answered', hear)
  function hear() {
    const heard = screen.answers.get(path)
    if (!heard) return
    screen.answers.delete(path)
    use(heard.answer as AnswerOf<P>, heard.asked as QueryOf<P>)
  }
  onBeforeMount(hear)
}

/** In a picker: answers to the screen below, and closes this one. */
export function useAnswer<P extends ScreenPath>() {
  const screen = currentScreen()
  return (answer: AnswerOf<P>) => stack.answerFrom(screen, answer)
}

/** Runs when the screen is opened and each time it is uncovered. */
export function onShow(fn: () => unknown) {
  const screen = hook('show', fn)
  onMounted(() => screen === topScreen() && fn())
}
export const onHide = (fn: () => unknown) => void hook('hide', fn)
export const onClose = (fn: () => unknown) => void hook('close', fn)
/** Runs when this tab is shown again in place of another, after `onShow`. */
export const onTabShown = (fn: () => unknown) => void hook('tabShown', fn)
export const onPullDown = (fn: () => unknown) => void hook('pullDown', fn)
export const onReachBottom = (fn: () => unknown) => void hook('reachBottom', fn)
export const onBarButton = (fn: (index: number) => unknown) => void hook('barButton', fn)
export const onSearch = (fn: (text: string) => unknown) => void hook('search', fn)
export const onSearchInput = (fn: (text: string) => unknown) => void hook('searchInput', fn)
/** Answering false, also later, refuses the back. */
export const onBackAsked = (fn: ScreenHooks['backAsked']) => void hook('backAsked', fn)

/** While `shown` is true, the phone's back key sets it to false in place of closing the screen. */
export function backCloses(shown: Ref<boolean>) {
  const screen = inject(screenKey, undefined)
  if (!screen) return
  watch(
    shown,
    (isShown, _, onCleanup) => {
      if (isShown) onCleanup(stack.openLayer(() => (shown.value = false), screen))
    },
    { immediate: true, flush: 'sync' },
  )
}

export function useBar() {
  const bar = barOf(currentScreen())
  return {
    setTitle: (title: string) => void (bar.title = title),
    setColors: (colors: { color?: string; background?: string }) => void Object.assign(bar, colors),
    setButton(index: number, button: Omit<Partial<ShownButton>, 'hidden'> & { hidden?: boolean }) {
      bar.buttons[index] = { ...bar.buttons[index], ...button } as ShownButton
    },
    /** What stands in the search; somebody may have typed there before the screen's code was there. */
    searchText: toRef(bar, 'searchText'),
  }
}

/** Typed work that outlives a reload and goes when the screen is closed. */
export function useDraft<T>(name: string, initial: T | (() => T)): Ref<T> {
  const screen = currentScreen()
  const saved = savedScreens.readDraft<T>(screen.id, name)
  const first = () => (typeof initial === 'function' ? (initial as () => T)() : initial)
  const draft = ref(saved ? saved.value : first()) as Ref<T>
  watch(draft, (value) => savedScreens.keepDraft(screen, name, value), { deep: true })
  return draft
}

/**
 * This very screen. Its moves do nothing once it is covered or closed, so they may stand after any
 * wait; those of `stack` move whatever is on top.
 */
export function useScreen() {
  const screen = currentScreen()
  const isTop = computed(() => stack.screens.value.at(-1) === screen)
  const onTop =
    <A extends unknown[]>(move: (...args: A) => void) =>
    (...args: A) => {
      if (isTop.value) move(...args)
    }
  /** Closes this screen, also when another lies above it by now. */
  const closeScreen = () => stack.closeScreen(screen)
  /** Its work is done and said so: it closes in a moment; true, for `useSubmitOnce`. */
  function closeSoon(after = 1000) {
    stack.finishScreen(screen, after)
    return true
  }
  return {
    isTop,
    /** A screen lies below, so that a back arrow makes sense. */
    hasBack: computed(() => stack.depthOf(screen) > 0),
    openScreen: onTop(stack.openScreen),
    replaceScreen: onTop(stack.replaceScreen),
    showTab: onTop(stack.showTab),
    restartAt: onTop(stack.restartAt),
    goBack: onTop(stack.goBack),
    closeScreen,
    closeSoon,
    /** Shows a popup window over this screen; undefined when it was closed without an answer. */
    askWindow: <P extends WindowPath>(path: P, question: WindowQuestion<P>) =>
      askWindow(screen, path, question),
    /** Says that it is done, and closes once that can be read. */
    closeSaying(text: string, { icon, after }: { icon?: Toast['icon']; after?: number } = {}) {
      toast(text, { icon })
      return closeSoon(after)
    },
    async scrollTo(y: number) {
      await nextTick()
      screen.scroller?.scrollTo({ top: y })
    },
  }
}
