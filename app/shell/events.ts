import { onScopeDispose } from 'vue'
import { currentScreen } from './screen'
import { pickerDepth, screens, topScreen, type Screen } from './stack'

/** Every app-wide event with its payload. Each subject adds its own. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface AppEvents {}

type Name = keyof AppEvents & string
type Payload<E extends Name> = AppEvents[E] extends void ? [] : [payload: AppEvents[E]]
type Heard<E extends Name> = (payload: AppEvents[E]) => unknown

interface Listener {
  screen: Screen
  /** 'all' hears every screen, 'pick' the pickers opened above, 'host' and 'popup' one's own. */
  from: 'all' | 'pick' | 'host' | 'popup'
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

/** For the answers of picker screens: of all that listen, the nearest one below the picker hears. */
export function onPick<E extends Name>(name: E, hear: Heard<E>) {
  listen(name, 'pick', hear)
  if (!unheard.has(name)) return
  const payload = unheard.get(name) as AppEvents[E]
  unheard.delete(name)
  queueMicrotask(() => hear(payload))
}

/** After a reload the screen that asked comes back only when the picker has closed. */
const unheard = new Map<string, unknown>()
function keepForAsker(name: string, payload: unknown) {
  unheard.set(name, copy(payload))
  setTimeout(() => unheard.delete(name), 3000)
}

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
  const all = [...(listeners.get(name) ?? [])].filter((listener) => !listener.screen.closed)
  if (!all.length) keepForAsker(name, payload)
  const depthOf = (listener: Listener) => screens.value.indexOf(listener.screen)
  const asking = all.filter((listener) => listener.from === 'pick').map(depthOf)
  const below = asking.filter((depth) => depth < pickerDepth())
  const asker = Math.max(...(below.length ? below : asking))

  for (const listener of all) {
    const { from, screen, hear } = listener
    if (from === 'pick' && depthOf(listener) !== asker) continue
    if ((from === 'host' || from === 'popup') && screen !== top) continue
    try {
      hear(copy(payload))
    } catch (error) {
      reportError(error)
    }
  }
}
