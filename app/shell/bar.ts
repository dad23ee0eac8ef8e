import { reactive } from 'vue'
import { rest } from './rest'
import type { BarButton, RouteRow } from './rows'
import { run, type Screen, type ScreenHooks } from './stack'

export interface ShownButton extends BarButton {
  badge?: string | number
  color?: string
}

/** A screen's navigation bar as it stands now; its route row is where it begins. */
export interface BarState {
  title: string
  color: string
  background: string
  buttons: ShownButton[]
  searchText: string
  /** Something was changed that a button of the bar would save. Undefined: nobody can tell. */
  changed?: boolean
}

/** The mall home shows before the route table is there. */
const early: Record<string, RouteRow> = {
  'pages/shopMall/index': { bar: 'custom', pullDown: true },
}

export const rowOf = (screen: Screen): RouteRow | undefined =>
  rest.value?.routes[screen.path] ?? early[screen.path]

/** What somebody does on the bar before the screen's code is there, the screen hears when it comes. */
export function tellScreen<K extends keyof ScreenHooks>(
  screen: Screen,
  hook: K,
  ...args: Parameters<ScreenHooks[K]>
) {
  const act = () => run(screen, hook, ...args)
  if (screen.mounted) act()
  else screen.tapped = act
}

export function barOf(screen: Screen): BarState {
  const row = rowOf(screen)
  return (screen.bar ??= reactive({
    title: row?.title ?? '',
    color: '',
    background: '',
    buttons: (row?.buttons ?? []).map((button) => ({ ...button })),
    searchText: '',
  }))
}
