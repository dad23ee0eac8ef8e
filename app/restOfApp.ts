import { keepAmountsClean } from '@/platform/amountFields'

export { popups, routes } from '@/areas/routes'
export { default as NavigationBar } from '@/shell/NavigationBar.vue'
export { default as PopupWindow } from '@/shell/PopupWindow.vue'
export { default as PullDown } from '@/shell/PullDown.vue'
export { readQuery } from '@/shell/rows'

// All screens with amounts to type come after this.
keepAmountsClean()
