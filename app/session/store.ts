import { reactive } from 'vue'
import { storage } from '@/platform/storage'
import {
  liveFields,
  nobody,
  setters,
  sharedFields,
  type Fields,
  type Setter,
  type ValueOf,
} from './fields'

const sharedKey = 'state'

function restored<F extends object>(defaults: F, saved: Partial<F> = {}): F {
  for (const name of Object.keys(defaults) as (keyof F)[])
    if (saved[name] != null) defaults[name] = saved[name]!
  return defaults
}

const fields: Fields = reactive({
  ...restored(sharedFields(), storage.get(sharedKey)),
  ...liveFields(),
}) as Fields

/**
 * The state that outlives a screen. `commit` writes one field and saves all of them; a field that is
 * assigned directly is saved with the next `commit`. The shop in view isn't here but in
 * `viewedShop.ts`: it belongs to the screen that shows it.
 */
export const store = Object.assign(fields, {
  commit<S extends Setter>(setter: S, value: ValueOf<S>) {
    const name = setters[setter]
    Object.assign(fields, { [name]: name === 'userInfo' && !value ? nobody() : value })
    const names = Object.keys(sharedFields()) as (keyof Fields)[]
    storage.set(sharedKey, Object.fromEntries(names.map((name) => [name, fields[name]])))
  },
})

/** Back to how a fresh phone has it, for the next person who signs in here. */
export function forgetAccount() {
  const { hasOnLaunch } = fields
  Object.assign(fields, sharedFields(), liveFields(), { hasOnLaunch })
}

export const signedIn = () => !['', '-1'].includes(String(store.userInfo.userId ?? ''))

/** Takes over what another tab has changed, and nothing else. */
export function hearOtherTabs(accountChanged: (before: string) => void) {
  addEventListener('storage', ({ key, oldValue, newValue }) => {
    if (key !== sharedKey && key !== null) return
    const before = JSON.parse(oldValue ?? '{}')
    const after = newValue ? JSON.parse(newValue) : { userInfo: nobody() }
    const { userId } = store.userInfo
    for (const name of Object.keys(after))
      if (JSON.stringify(before[name]) !== JSON.stringify(after[name]))
        Object.assign(fields, { [name]: after[name] })
    if (store.userInfo.userId !== userId) accountChanged(userId)
  })
}
