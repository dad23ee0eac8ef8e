import { onScopeDispose } from 'vue'
import { currentScreen } from './screen'
import type { Screen } from './stack'

/** Every app-wide event with its payload. Each subject adds its own. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface AppEvents {}

type Name = keyof AppEvents & string
type Payload<E extends Name> = AppEvents[E] extends void ? [] : [payload: AppEvents[E]]

interface Listener {
  screen: Screen
  hear: (payload: any) => unknown
}

const listeners = new Map<string, Set<Listener>>()

/** Hears an event also while covered, and goes with the screen. */
export function onEvent<E extends Name>(name: E, hear: (payload: AppEvents[E]) => unknown) {
  const listener = { screen: currentScreen(), hear }
  if (!listeners.has(name)) listeners.set(name, new Set())
  listeners.get(name)!.add(listener)
  onScopeDispose(() => listeners.get(name)!.delete(listener))
}

const copy = (payload: unknown) =>
  payload === undefined ? undefined : JSON.parse(JSON.stringify(payload))

/** Tells everybody who listens, before it returns. */
export function emitEvent<E extends Name>(name: E, ...[payload]: Payload<E>) {
  for (const { screen, hear } of Array.from(listeners.get(name) ?? [])) {
    if (screen.closed) continue
    try {
      hear(copy(payload))
    } catch (error) {
      reportError(error)
    }
  }
}
