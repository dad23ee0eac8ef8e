import { storage } from '@/platform/storage'

/** The unanswered requests of a tab, by operation. */
type Waiting = Record<string, { id: string; wish: string; since: number }>
const key = 'wishes'
const remembered = 10 * 60_000

/** Tells two wishes apart; nobody reads out of it what was wished. */
function markOf(fields: object) {
  // A password that is mistyped the second time makes no other wish.
  const text = JSON.stringify(fields, (name, value) => (/password/i.test(name) ? undefined : value))
  let [a, b] = [text.length, 1]
  for (let i = 0; i < text.length; i++) {
    a = Math.imul(a ^ text.charCodeAt(i), 0x01000193)
    b = Math.imul(b ^ text.charCodeAt(i), 0x9e3779b1)
  }
  return `${a} ${b}`
}

/**
 * Names a wish to the server until it has answered, also through a reload. Whoever asks again after a
 * lost reply bears the same name, and operations that are done `once` answer what became of the first.
 */
export function nameWish(operation: string, fields: object = {}) {
  const wish = markOf(fields)
  const waiting = storage.get<Waiting>(key) ?? {}
  const before = waiting[operation]
  const again = before?.wish === wish && Math.abs(Date.now() - before.since) < remembered
  const id = again ? before.id : `${Date.now()}-${Math.random().toString(36).slice(2, 10)}`
  storage.set(key, { ...waiting, [operation]: { id, wish, since: Date.now() } })
  return {
    id,
    answered() {
      const { [operation]: named, ...others } = storage.get<Waiting>(key) ?? {}
      if (named?.id === id) storage.set(key, others)
    },
  }
}
