import { onNotice } from '@/server/socket'
import { onShow } from '@/shell/screen'

/** Reads a list when its screen shows, and soon after something was said anywhere. */
export function followChats(read: (options: { quiet: true }) => unknown) {
  onNotice(read, 'talks')
  onShow(() => void read({ quiet: true }))
}
