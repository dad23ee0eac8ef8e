import type { PopupRow } from './routeTypes'

/** Popup windows are measured in 750ths of the phone's width. */
export const ofFrame = (units: number) => `calc(var(--frame) * ${units} / 750)`

/** Its height is that above the phone's own edge. */
export const fromBottom = (id: string, screen: string, units: number): PopupRow => ({
  id,
  screen,
  at: 'bottom',
  width: '100%',
  height: `calc(${ofFrame(units)} + var(--safe-bottom))`,
})
