import { isPageOver } from '@/shell/pageEnd'

/** Keys that belong to one tab: two tabs may stand in two places of the app. */
const tabKeys = new Set(['updatedTo', 'askedScreen', 'wishes', 'leftToPay', 'leftForWechat'])

const memory = new Map<string, string>()

/** The browser's storage may be full, forbidden or absent; the app then remembers until it closes. */
function area(key: string): Storage | undefined {
  try {
    return tabKeys.has(key) ? sessionStorage : localStorage
  } catch {
    return undefined
  }
}

/** The phone's key-value storage. Values keep their types; nothing is `undefined`. */
export const storage = {
  get<T = any>(key: string): T | undefined {
    const text = memory.get(key) ?? area(key)?.getItem(key)
    if (text == null) return undefined
    try {
      return JSON.parse(text)
    } catch {
      return undefined
    }
  },
  set(key: string, value: unknown) {
    if (isPageOver()) return
    const text = JSON.stringify(value)
    if (text === undefined) return storage.remove(key)
    try {
      area(key)!.setItem(key, text)
      memory.delete(key)
    } catch {
      memory.set(key, text)
    }
  },
  /** The browser has refused to keep it, and it goes with the page. */
  isFleeting: (key: string) => memory.has(key),
  /** Keeps one thing among others that any tab may have put there; undefined takes it out. */
  setIn(key: string, name: string, value: unknown) {
    storage.set(key, { ...storage.get<object>(key), [name]: value })
  },
  remove(key: string) {
    if (isPageOver()) return
    memory.delete(key)
    area(key)?.removeItem(key)
  },
  /** Forgets everything but the tab's screens, and these keys. */
  keepOnly(keys: string[]) {
    const known = [...memory.keys(), ...Object.keys(area('') ?? {}), ...tabKeys]
    for (const key of known) if (!keys.includes(key)) storage.remove(key)
  },
}
