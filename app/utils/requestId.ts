import type { Reply } from './request'

/**
 * Names a wish to the server until it has answered, so that whoever asks again after a lost reply
 * gets what was made and not another one.
 */
export function useRequestId() {
  let pending = { id: '', wish: '' }
  return {
    idOf(wish: unknown) {
      const text = JSON.stringify(wish)
      if (!pending.id || pending.wish !== text)
        pending = { id: `${Date.now()}-${Math.random().toString(36).slice(2, 10)}`, wish: text }
      return pending.id
    },
    hear({ code }: Reply<unknown>) {
      if (code) pending.id = ''
    },
  }
}
