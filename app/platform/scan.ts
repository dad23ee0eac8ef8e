import { openOverlay } from './overlay'

/** Reads a code with the camera, from a picture, or as it is typed. Nothing: the user left. */
export const scanCode = (options: { title?: string } = {}) =>
  openOverlay<string>('scanner', options)
