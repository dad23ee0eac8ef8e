import type { Component } from 'vue'
import { keepAmountsClean } from '@/platform/amountFields'

type Files = Record<string, () => Promise<{ default: Component }>>

export { routes } from './routes'
export { default as NavigationBar } from './NavigationBar.vue'
export { default as PopupWindow } from './PopupWindow.vue'
export { default as PullDown } from './PullDown.vue'

// All screens with amounts to type come after this.
keepAmountsClean()

const screens = import.meta.glob(['/app/pages/**/*.vue', '!/app/pages/shopMall/index.vue']) as Files
const popups = import.meta.glob('/app/popups/**/*.vue') as Files

/** The file of a screen or of a popup window, at the path by which it is opened. */
export const fileOf = (path: string) => {
  const name = `/app/${path}.vue`
  return screens[name] ?? popups[name]
}
