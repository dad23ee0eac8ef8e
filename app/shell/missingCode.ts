import { ref, shallowRef, type Component } from 'vue'
import { toast } from './feedback'
import { savedScreens } from './savedScreens'

const missing = new WeakSet<object>()
addEventListener('vite:preloadError', ({ payload }) => missing.add(payload))

/** Asks the server for the app's page; "reload" also takes that page's newest form. */
export const isServerThere = (cache: 'no-store' | 'reload') =>
  fetch('/', { cache }).then(
    ({ ok }) => ok,
    () => false,
  )

/**
 * A part of the app hasn't come. Where the server answers it has newer files by now, and the page is
 * loaded anew, which keeps screens and typed work; by itself once, for it may not help.
 */
async function reloadOnce(): Promise<'offline' | 'failed' | undefined> {
  if (!(await isServerThere('no-store'))) return 'offline'
  if (Math.abs(Date.now() - savedScreens.lastReload()) < 60_000) return 'failed'
  savedScreens.noteReload()
  location.reload()
  return undefined
}

const words = {
  offline: '网络连接失败，请稍后重试',
  failed: '页面没有加载成功，请稍后重试',
}

/** A tap whose code didn't come is answered too; whoever handles that alone never gets here. */
export async function answerMissing(error: unknown) {
  if (!(error instanceof Object && missing.has(error))) return
  const trouble = await reloadOnce()
  if (trouble) toast(words[trouble])
}

export type Trouble = 'unknown' | 'failed' | 'offline'

/** The component of a screen or a popup window, or why there is none. */
export function useCode(find: () => Promise<Component | 'unknown'>) {
  const body = shallowRef<Component>()
  const trouble = ref<Trouble>()

  async function load() {
    trouble.value = undefined
    try {
      const found = await find()
      if (typeof found === 'string') trouble.value = found
      else body.value = found
    } catch {
      trouble.value = await reloadOnce()
    }
  }
  async function retry() {
    await load()
    if (trouble.value === 'offline') toast(words.offline)
    // Some browsers never ask twice for a file that failed.
    else if (trouble.value === 'failed') location.reload()
  }
  return { body, trouble, load, retry }
}
