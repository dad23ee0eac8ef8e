import type { Component } from 'vue'

export type BarIconName =
  'help' | 'invite' | 'more' | 'scan' | 'search' | 'settings' | 'share' | 'tutorial'

export interface BarButton {
  text?: string
  icon?: BarIconName
  side?: 'left' | 'right'
  hidden?: true
}

export interface PopupRow {
  id: string
  screen: string
  at: 'bottom' | 'centre'
  width: string
  height: string
  transparent?: true
}

export interface RouteRow {
  /** Its code; without it the screen is still to be built. */
  screen?: () => Promise<{ default: Component }>
  /** Comes with the app's first code. */
  builtIn?: true
  title?: string
  bar?: 'standard' | 'custom' | 'transparent'
  buttons?: BarButton[]
  search?: { placeholder: string; align: 'left' | 'centre' }
  pullDown?: true
  popups?: PopupRow[]
  noRebound?: true
  noKeyboardBar?: true
  noBackArrow?: true
}
