import { vi } from 'vitest'
import { effectScope, ref, type EffectScope } from 'vue'
import type { Person } from './people'

/**
 * Runs what screens of the app do, on a phone that may lose answers, against a test's server. Whatever of
 * the app a test needs is imported after this.
 */

/** The phone in hand: its screens' work, and what becomes of its requests. */
export interface Phone {
  person: Person
  scope: EffectScope
  drafts: Map<string, string>
  hears: Map<string, (answer: unknown) => unknown>
  opened?: { path: string; query: any }
  /** The next request that writes is done, and its answer never comes. */
  losesAnswer: boolean
  /** Nothing that this phone reads by itself comes. */
  isDeaf: boolean
  /** Questions that were answered once are answered so again. */
  wishes: Map<string, { sent: string; id: string }>
  said: string[]
}
const hand = vi.hoisted(() => ({ phone: undefined as unknown }))
export const phone = () => hand.phone as Phone
export const hold = (one: Phone) => (hand.phone = one)

vi.mock('@/server/request', () => {
  const send =
    (verb: 'get' | 'post' | 'postJson') =>
    async (path: string, fields = {}, { quiet = false } = {}) => {
      const from = phone()
      const notHeard = { success: false, code: '', msg: '' }
      if (from.isDeaf && quiet) return notHeard
      const sent = JSON.stringify(fields)
      const before = from.wishes.get(path)
      const id = before?.sent === sent ? before.id : `${Date.now()}-${Math.random()}`.slice(0, 30)
      const isWish = verb !== 'get'
      if (isWish) from.wishes.set(path, { sent, id })
      const asked = isWish ? { ...fields, requestId: id } : fields
      const reply = await (from.person[verb] as Person['post'])(path as never, asked as never)
      if (from.losesAnswer && /submit|update/.test(path)) {
        from.losesAnswer = false
        return notHeard
      }
      from.wishes.delete(path)
      if (reply.code !== '0000000') from.said.push(reply.msg)
      return reply
    }
  return {
    request: { get: send('get'), post: send('post'), postJson: send('postJson') },
    succeeded: ({ code }: { code: string }) => code === '0000000',
  }
})
vi.mock('@/shell/screen', () => ({
  useScreen: () => ({
    openScreen: (path: string, query: unknown) => void (phone().opened = { path, query }),
    closeScreen: () => {},
    scrollTo: () => {},
  }),
  useDraft(name: string, initial: unknown) {
    const { drafts } = phone()
    const kept = drafts.get(name)
    const first = () => (typeof initial === 'function' ? initial() : initial)
    const draft = ref(kept === undefined ? first() : JSON.parse(kept))
    keeping.push(() => {
      if (draft.value !== undefined) drafts.set(name, JSON.stringify(draft.value))
    })
    return draft
  },
  onAnswer: (path: string, use: (answer: unknown) => unknown) => phone().hears.set(path, use),
  onShow: () => {},
  onBarButton: () => {},
}))
/** What a reload finds again. */
let keeping: (() => void)[] = []
vi.mock('@/shell/changes', () => ({ askBeforeLoss: () => {} }))
vi.mock('@/shell/events', () => ({ emitEvent: () => {}, onEvent: () => {} }))
vi.mock('@/shell/feedback', () => ({
  toast: (text: string) => void phone().said.push(text),
  tell: async (text: string) => void phone().said.push(text),
  ask: async (text: string) => Boolean(phone().said.push(text)),
  whileBusy: (work: () => unknown) => work(),
}))
vi.mock('@/shell/gap', () => ({ pointOut: (text: string) => void phone().said.push(text) }))
vi.mock('@/session/store', () => ({
  signedIn: () => true,
  store: {
    get userInfo() {
      return { userId: phone().person.id, name: 'seller' }
    },
  },
}))

export const newPhone = (person: Person): Phone => ({
  person,
  scope: effectScope(),
  drafts: new Map(),
  hears: new Map(),
  losesAnswer: false,
  isDeaf: false,
  wishes: new Map(),
  said: [],
})
/** A screen is set up on this phone, anew after a reload. */
export function setUp<T>(on: Phone, make: () => T): T {
  hand.phone = on
  keeping = []
  on.scope.stop()
  on.scope = effectScope()
  return on.scope.run(make)!
}
export function reload<T>(on: Phone, make: () => T) {
  for (const keep of keeping) keep()
  return setUp(on, make)
}
