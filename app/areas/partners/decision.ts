import { onFrame, openSocket } from '@/server/socket'

/**
 * Whoever waits for a shop's decision sees it as soon as it is there, also those who came by a link and
 * haven't been at their own home yet.
 */
export function onDecision(waits: () => boolean, load: () => void) {
  openSocket()
  onFrame(({ jsonType }) => {
    if (jsonType === 'push' && waits()) load()
  })
}
