import { statfsSync } from 'node:fs'
import { settings } from '../settings'

/** In megabytes, on the disk of the data folder. The embedded database never ends once that is full. */
export function roomLeft() {
  try {
    const { bavail, bsize } = statfsSync(settings.dataFolder)
    return Math.floor((bavail * bsize) / 1024 / 1024)
  } catch {
    return Infinity
  }
}

export const leastRoom = 100
