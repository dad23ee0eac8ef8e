import { toast } from './feedback'

const missing = new WeakSet<object>()
addEventListener('vite:preloadError', ({ payload }) => missing.add(payload))

/**
 * A part of the app hasn't come: the connection is gone, or a newer server has other files. Then,
 * and where a browser never asks twice for a file that failed, only a reload helps; it keeps the
 * screens.
 */
export async function fetchAnew() {
  const there = await fetch('/', { cache: 'no-store' }).then(
    ({ ok }) => ok,
    () => false,
  )
  if (there) location.reload()
  else toast('网络连接失败，请稍后重试')
}

/** A tap whose code didn't come is answered too; whoever handles that alone never gets here. */
export function answerMissing(error: unknown) {
  if (error instanceof Object && missing.has(error)) void fetchAnew()
}
