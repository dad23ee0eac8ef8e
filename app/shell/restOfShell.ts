import { popups, routes } from '@/areas/routes'
import { keepAmountsClean } from '@/platform/amountFields'

import type { RouteRow } from './routeTypes'

export { routes }
export { default as NavigationBar } from './NavigationBar.vue'
export { default as PopupWindow } from './PopupWindow.vue'
export { default as PullDown } from './PullDown.vue'

// All screens with amounts to type come after this.
keepAmountsClean()

/** The code of a screen or of a popup window, by the path by which it is opened. */
export const fileOf = (path: string) =>
  (routes as Record<string, RouteRow>)[path]?.screen ?? popups[path]
