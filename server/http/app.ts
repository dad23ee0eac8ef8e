import { existsSync, readFileSync } from 'node:fs'
import { extname, join, normalize } from 'node:path'
import { Hono, type Context } from 'hono'
import { root, settings } from '../settings'
import { sendFile } from './files'

const folder = join(root, 'dist/app')
const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
}
const headers = { 'X-Content-Type-Options': 'nosniff', 'Referrer-Policy': 'same-origin' }

/** What the app must know of the server that it came from. */
const appSettings = () =>
  JSON.stringify({
    signPrefix: settings.signPrefix,
    publicUrl: settings.publicUrl,
    standIns: settings.standIns,
    supportPhone: settings.support.phone,
  }).replaceAll('<', '\\u003c')

let page: string | undefined
const startPage = () =>
  (page ??= readFileSync(join(folder, 'index.html'), 'utf8').replace(
    '<!--settings-->',
    `<script>window.velvora=${appSettings()}</script>`,
  ))

const encodings = [
  ['br', '.br'],
  ['gzip', '.gz'],
] as const

/** A file of a build, compressed as the browser takes it. */
export async function builtFile(c: Context, folder: string, name: string) {
  const path = join(folder, normalize(name))
  const type = types[extname(path)]
  if (!path.startsWith(folder) || !type || !existsSync(path)) return c.notFound()
  const cache = name.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache'
  const all = { ...headers, 'Content-Type': type, 'Cache-Control': cache, Vary: 'Accept-Encoding' }
  const accepted = c.req.header('accept-encoding') ?? ''
  for (const [encoding, ending] of encodings)
    if (accepted.includes(encoding) && existsSync(path + ending))
      return sendFile(c, path + ending, { ...all, 'Content-Encoding': encoding })
  return sendFile(c, path, all)
}

/** The built app: its files, and its one page under every screen's address. */
export const app = new Hono().get('*', (c) => {
  if (extname(c.req.path) && c.req.path !== '/index.html') return builtFile(c, folder, c.req.path)
  if (!existsSync(join(folder, 'index.html')))
    return c.text('The app is not built yet: npm run build', 503)
  return c.body(startPage(), 200, {
    ...headers,
    'Content-Type': types['.html']!,
    'Cache-Control': 'no-cache',
  })
})
