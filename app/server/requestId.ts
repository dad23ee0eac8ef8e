import { useDraft } from '@/shell/screen'
import type { Reply } from './request'

/**
 * Names a wish to the server until it has answered, also through a reload, so that whoever asks
 * again after a lost reply gets what was made and not another one.
 */
export function useRequestId() {
  const pending = useDraft('request', { id: '', wish: '' })
  return {
    idOf(wish: unknown) {
      const text = JSON.stringify(wish)
      if (!pending.value.id || pending.value.wish !== text) {
        const id = `${Date.now()}-${Math.random().toString(36).slice(2, 10)}`
        pending.value = { id, wish: text }
      }
      return pending.value.id
    },
    hear({ code }: Reply<unknown>) {
      if (code) pending.value.id = ''
    },
  }
}
