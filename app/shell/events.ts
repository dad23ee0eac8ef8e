import { onScopeDispose } from 'vue'
import { currentScreen } from './screen'
import { topScreen, type Screen } from './stack'

/** Every app-wide event with its payload. Each subject adds its own. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface AppEvents {}

type Name = keyof AppEvents & string
type Payload<E extends Name> = AppEvents[E] extends void ? [] : [payload: AppEvents[E]]
type Heard<E extends Name> = (payload: AppEvents[E]) => unknown

interface Listener {
  screen: Screen
  /** 'all' hears every screen, 'host' and 'popup' one's own. */
  from: 'all' | 'host' | 'popup'
  hear: (payload: any) => unknown
}

const listeners = new Map<string, Set<Listener>>()

function listen(name: string, from: Listener['from'], hear: Listener['hear']) {
  const screen = currentScreen()
  const listener = { screen, from, hear }
  if (!listeners.has(name)) listeners.set(name, new Set())
  listeners.get(name)!.add(listener)
  onScopeDispose(() => listeners.get(name)!.delete(listener))
  return screen
}

/** Hears an event also while covered, and goes with the screen. */
export const onEvent = <E extends Name>(name: E, hear: Heard<E>) => void listen(name, 'all', hear)

/** On a screen: hears its own popup windows and not those of the same kind elsewhere. */
export const onPopupEvent = <E extends Name>(name: E, hear: Heard<E>) =>
  void listen(name, 'popup', hear)

/** In a popup window: hears its own host, also what it said while the window was still loading. */
export function onHostEvent<E extends Name>(name: E, hear: Heard<E>) {
  const host = listen(name, 'host', hear)
  if (host.told.has(name))
    queueMicrotask(() => !host.closed && hear(copy(host.told.get(name)) as any))
}

const copy = (payload: unknown) =>
  payload === undefined ? undefined : JSON.parse(JSON.stringify(payload))

/** Tells everybody who listens, before it returns. */
export function emitEvent<E extends Name>(name: E, ...[payload]: Payload<E>) {
  const top = topScreen()
  if (top) top.told.set(name, copy(payload))
  for (const { from, screen, hear } of Array.from(listeners.get(name) ?? [])) {
    if (screen.closed || (from !== 'all' && screen !== top)) continue
    try {
      hear(copy(payload))
    } catch (error) {
      reportError(error)
    }
  }
}
