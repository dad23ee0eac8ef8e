// Keeps the app's files on the phone, and shows notices while the app is closed. This file keeps its
// name for ever; to be rid of it, serve one that unregisters itself.
const mostFiles = 500

/** A broken storage may never answer: who has waited for it in vain has done so for all. */
let silent = false
const openFiles = () =>
  new Promise((done, fail) => {
    if (silent) return fail()
    const waiting = setTimeout(() => fail((silent = true)), 3000)
    const opening = caches.open('files').finally(() => clearTimeout(waiting))
    opening.then(done, fail)
  })

/** A phone whose storage is full or broken keeps nothing, and opens the app all the same. */
async function withFiles(work) {
  try {
    return await work(await openFiles())
  } catch {
    return undefined
  }
}

addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))

addEventListener('fetch', (event) => {
  const { method, mode, url } = event.request
  const { origin, pathname } = new URL(url)
  if (origin !== location.origin || method !== 'GET') return
  if (pathname.startsWith('/assets/')) event.respondWith(file(event.request))
  else if (mode === 'navigate' && /^\/(pages\/.*)?$/.test(pathname)) event.respondWith(page(event))
})

/** What a file's name stands for never changes. */
async function file(request) {
  const kept = await withFiles((cache) => cache.match(request.url, { ignoreVary: true }))
  if (kept) return kept
  const response = await fetch(request)
  if (response.ok) await withFiles((cache) => cache.put(request.url, response.clone()))
  return response
}

/** The page is the server's newest; the kept one helps where the server is gone or keeps silent. */
async function page(event) {
  const kept = await withFiles((cache) => cache.match('/'))
  const fresh = fetch(event.request).then(async (response) => {
    if (response.ok) {
      await withFiles((cache) => cache.put('/', response.clone()))
      await withFiles(dropOldest)
    }
    return response
  })
  event.waitUntil(fresh.catch(() => {}))
  if (!kept) return fresh
  const answered = fresh.then(
    (response) => (response.status < 500 ? response : kept),
    () => kept,
  )
  // Who loads it anew wants the newest, as the app itself does after an update.
  const patience = event.request.cache === 'default' ? 3000 : 15_000
  return Promise.race([answered, new Promise((late) => setTimeout(late, patience, kept))])
}

async function dropOldest(cache) {
  const requests = await cache.keys()
  for (const request of requests.slice(0, Math.max(0, requests.length - mostFiles)))
    await cache.delete(request)
}

// The first visit has loaded its files before this worker was there.
addEventListener('message', ({ data }) => {
  for (const url of data?.keep ?? []) file(new Request(url)).catch(() => {})
})

addEventListener('push', (event) => event.waitUntil(showNotice(event.data.json())))

async function showNotice({ title, text, open }) {
  const windows = await clients.matchAll({ type: 'window' })
  // Who looks at the app is told there. Safari allows no message without a notice.
  const agent = navigator.userAgent
  const mustShow = /Safari/.test(agent) && !/Chrom/.test(agent)
  if (!mustShow && windows.some(({ visibilityState }) => visibilityState === 'visible')) return
  // What leads to the same place takes the place of the one before, and is heard all the same.
  const about = { data: open, tag: open, renotify: true }
  await registration.showNotification(title, { body: text, ...about, icon: '/icons/192.png' })
}

addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(openApp(event.notification.data))
})

async function openApp(address) {
  const windows = await clients.matchAll({ type: 'window' })
  const app = windows.find(({ url }) => /^\/(pages\/.*)?$/.test(new URL(url).pathname))
  if (!app) return clients.openWindow(address)
  await app.focus().catch(() => {})
  app.postMessage({ open: address })
}
