import { shallowRef, type Component } from 'vue'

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
