import { shallowRef, type Component } from 'vue'
import type { ScreenPath } from './routes'

/** Screens that come with the app's first code. */
export const builtIn = new Map<string, Component>()

/**
 * All that the first screen can do without: the route table, the map of the other screens, bars and
 * popup windows. It is loaded when the first screen stands, or when somebody needs it sooner.
 */
export const rest = shallowRef<typeof import('./restOfShell')>()

let loading: Promise<void> | undefined

export const loadRest = () =>
  (loading ??= import('./restOfShell')
    .then((module) => void (rest.value = module))
    .finally(() => (loading = undefined)))

/** Screens that will be needed soon: they open within a frame then, and without a connection too. */
export async function fetchAhead(paths: ScreenPath[]) {
  await loadRest()
  // One that doesn't come now is asked for again when it is opened.
  for (const path of paths)
    rest
      .value!.fileOf(path)?.()
      .catch(() => {})
}
