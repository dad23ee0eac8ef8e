import { shallowReactive, type Component } from 'vue'
import type { PlainPath, ScreenPath } from './routes'

/** Screens that live side by side, with a bar at their foot that leads from one to another. */
interface Tabs {
  bar: Component
  screens: readonly PlainPath[]
  /** Where a back from the others leads first. */
  home?: PlainPath
}

/** The shell knows no subject, so the bars are told from outside. */
export const tabBars = shallowReactive<Tabs[]>([])

const tabsOf = (path: ScreenPath) =>
  tabBars.find(({ screens }) => (screens as readonly string[]).includes(path))
export const barOfTabs = (path: ScreenPath) => tabsOf(path)?.bar
export const homeOfTabs = (path: ScreenPath) => tabsOf(path)?.home
