/**
 * The worker keeps the app's files and receives notices while the app is closed; there is none on
 * plain http.
 */
const container = () => (import.meta.env.PROD ? navigator.serviceWorker : undefined)

/** To be called when the first screen stands: it costs a start nothing, and helps the next one. */
export async function startWorker() {
  const workers = container()
  const first = workers && !workers.controller
  await workers?.register('/sw.js')
  if (!first) return
  const loaded = performance.getEntriesByType('resource').map(({ name }) => name)
  const keep = ['/', ...loaded.filter((name) => new URL(name).pathname.startsWith('/assets/'))]
  const { active } = await workers.ready
  active?.postMessage({ keep })
}

/** Hears which address of the app a tapped notice asks for. */
export function onNoticeTap(open: (address: string) => void) {
  container()?.addEventListener('message', ({ data }) => {
    if (typeof data?.open === 'string') open(data.open)
  })
}

/** The worker, once it runs; nothing where there is none. */
export const runningWorker = async () => {
  const registration = await container()?.getRegistration()
  return registration && container()?.ready
}
