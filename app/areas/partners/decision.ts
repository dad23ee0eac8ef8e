import { onFrame, openSocket } from '@/server/socket'

/**
 * An applicant sees the shop's decision as soon as it is there, also after coming by a link, without
 * having been at the own home.
 */
export function onDecision(waits: () => boolean, load: () => void) {
  openSocket()
  onFrame(({ jsonType }) => {
    if (jsonType === 'push' && waits()) load()
  })
}
