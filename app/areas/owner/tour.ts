import { storage } from '@/platform/storage'

/**
 * The first tour leads over several screens, each told its step by its query. Once it has ended it
 * doesn't return with such an address.
 */
export const isTouring = () => !storage.get('hideGuide')
export const endTour = () => storage.set('hideGuide', true)
