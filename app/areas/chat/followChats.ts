import { watch } from 'vue'
import { onConnected, onFrame } from '@/server/socket'
import { unread } from '@/server/unread'
import { onShow, useScreen } from '@/shell/screen'

/** Reads a list when its screen shows, and soon after something was said or read anywhere. */
export function followChats(read: () => unknown) {
  const { isTop } = useScreen()
  let soon: ReturnType<typeof setTimeout> | undefined
  function readSoon() {
    if (!isTop.value) return
    soon ??= setTimeout(() => {
      soon = undefined
      void read()
    }, 300)
  }
  onFrame(({ jsonType }) => ['message', 'missed'].includes(jsonType) && readSoon())
  onConnected(readSoon)
  watch(unread, readSoon)
  onShow(() => void read())
}
