import { ref, shallowRef, type Component } from 'vue'
import type { PopupRow, readQuery, RouteRow } from './rows'
import type { PlainPath, ScreenPath } from './routes'

/** Screens that come with the app's first code. */
export const builtIn = new Map<string, Component>()
/** Screens whose code has come since; they stand within a frame. */
export const arrived = new Map<string, Component>()

/** The code to which most taps lead is there; until then nothing else shall use the line. */
export const nextIsThere = ref(false)

interface Rest {
  routes: Record<string, RouteRow>
  popups: Record<string, PopupRow>
  readQuery: typeof readQuery
  FeedbackHost: Component
  NavigationBar: Component
  PopupWindow: Component
  PullDown: Component
  SkeletonRows: Component
}

/**
 * All that the first screen can do without: the rows of all screens, bars and popup windows. It is
 * loaded when the first screen stands, or when somebody needs it sooner.
 */
export const rest = shallowRef<Rest>()

let read: () => Promise<Rest>
/** The shell knows no subject, so it is told from outside where the rest lies. */
export const restLiesIn = (code: () => Promise<Rest>) => void (read = code)

let loading: Promise<void> | undefined

export const loadRest = () =>
  (loading ??= read()
    .then((module) => void (rest.value = module))
    .finally(() => (loading = undefined)))

/** The screen whose row says so, by its path and this row. */
export async function screenWhere(says: (row: RouteRow) => unknown) {
  await loadRest()
  const found = Object.entries(rest.value!.routes).find(([, row]) => says(row))
  return found && { path: found[0] as PlainPath, row: found[1] }
}

export async function fetchCode(path: string, code: NonNullable<RouteRow['screen']>) {
  const { default: component } = await code()
  arrived.set(path, component)
  return component
}

/** Screens that will be needed soon: they open within a frame then, and without a connection too. */
export async function fetchAhead(paths: readonly ScreenPath[]) {
  await loadRest()
  for (const path of paths) {
    const code = rest.value!.routes[path]?.screen
    // One that doesn't come now is asked for again when it is opened.
    if (code && !arrived.has(path)) fetchCode(path, code).catch(() => {})
  }
}
