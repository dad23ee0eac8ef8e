import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { extname, join, normalize } from 'node:path'
import { Hono, type Context } from 'hono'
import { smsProvider, wechatAccount, wechatSite } from '../providers'
import { arePaymentsPlayed, paymentWays } from '../providers/paymentWays'
import { root, settings } from '../settings'
import { sendFile } from './files'

const appFolder = join(root, 'dist/app')
const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
}
const headers = { 'X-Content-Type-Options': 'nosniff', 'Referrer-Policy': 'same-origin' }

/** Who gives people their codes, where no provider sends them. */
function codesFrom() {
  if (smsProvider()) return ''
  if (!settings.production) return '未接入短信，验证码显示在运营台'
  const { phone, wxAccount } = settings.support
  const ways = [phone && `电话${phone}`, wxAccount && `微信${wxAccount}`].filter(Boolean)
  return `验证码不会发送短信，请向${ways.length ? `客服索取：${ways.join('，')}` : '本平台的运营者索取'}`
}

/** The facts that the app must know of the server that it came from. */
const appSettings = () =>
  JSON.stringify({
    signPrefix: settings.signPrefix,
    publicUrl: settings.publicUrl,
    standIns: { ...settings.standIns, payment: arePaymentsPlayed() },
    paymentWays: paymentWays(),
    wechat: { account: Boolean(wechatAccount()), site: Boolean(wechatSite()) },
    supportPhone: settings.support.phone,
    codesFrom: codesFrom(),
    ...(settings.mapTiles && { mapTiles: settings.mapTiles }),
  }).replaceAll('<', '\\u003c')

interface Chunk {
  file: string
  imports?: string[]
  css?: string[]
}
interface Build {
  page: string
  chunks: Record<string, Chunk>
  /** The source file of each screen, by its path. */
  screens: Record<string, string>
}
const read = (name: string) => readFileSync(join(appFolder, name), 'utf8')

/** Read together and once: a newer build may be put in place while this server goes on. */
let inUse: Build | undefined
const build = () =>
  (inUse ??= {
    page: read('index.html').replace(
      '<!--settings-->',
      `<script>window.velvora=${appSettings()}</script>`,
    ),
    chunks: JSON.parse(read('.vite/manifest.json')),
    screens: JSON.parse(read('.vite/screens.json')),
  })

const originOf = (address: string) =>
  /^https?:\/\/[^/]+/.exec(address)?.[0].replace('{s}', '*') ?? ''
/** Where pictures may lie, as the field kind `picture` has it; any other server would learn who looks. */
const pictureSources = [
  "'self'",
  'data:',
  'blob:',
  'https://thirdwx.qlogo.cn',
  'https://wx.qlogo.cn',
  ...[settings.mapTiles, settings.support.qrcode].map(originOf),
].join(' ')

/** An older iPhone doesn't count the websocket among what `'self'` names. */
const socketsAt = (host = '') => (/^[\w.:[\]-]+$/.test(host) ? `ws://${host} wss://${host}` : '')

/**
 * Only the app's own code runs, whatever gets into the page, and it talks to nobody but this server;
 * nobody else's page may frame it. Uploads read their own files by `fetch`.
 */
const pageRules = (host?: string) =>
  [
    `default-src 'self'`,
    `script-src 'self' 'wasm-unsafe-eval' ${inlineHashes()}`,
    `style-src 'self' 'unsafe-inline'`,
    `connect-src ${pictureSources} ${socketsAt(host)}`,
    `frame-src 'self' ${originOf(settings.publicUrl)}`,
    `img-src ${pictureSources}`,
    `media-src 'self' data: blob:`,
    `object-src 'none'`,
    `base-uri 'none'`,
    `form-action 'self'`,
    `frame-ancestors 'self'`,
  ].join('; ')

let hashes: string | undefined
const inlineHashes = () =>
  (hashes ??= [...build().page.matchAll(/<script>([^]*?)<\/script>/g)]
    .map(([, code]) => `'sha256-${createHash('sha256').update(code!).digest('base64')}'`)
    .join(' '))

/** A link leads to a screen whose code would be asked for only after the app's own has arrived. */
function preloads(path: string) {
  const { chunks, screens } = build()
  if (!Object.hasOwn(screens, path)) return ''
  const needed = new Set<string>()
  const collect = (name: string) => {
    const chunk = chunks[name]
    // The start page has its own code already.
    if (!chunk || name === 'index.html' || needed.has(name)) return
    needed.add(name)
    chunk.imports?.forEach(collect)
  }
  ;['app/restOfApp.ts', screens[path]!].forEach(collect)
  const list = [...needed].map((name) => chunks[name]!)
  const styles = new Set(list.flatMap(({ css = [] }) => css))
  return [
    ...list.map(({ file }) => `<link rel="modulepreload" crossorigin href="/${file}">`),
    ...[...styles].map((file) => `<link rel="preload" as="style" crossorigin href="/${file}">`),
  ].join('')
}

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
export const app = new Hono()
// The development server hands out the page itself, and asks for what belongs into it.
if (settings.shownPort)
  app.get('/outside/settings.js', (c) =>
    c.body(`window.velvora=${appSettings()}`, 200, { 'Content-Type': types['.js']! }),
  )
app.get('*', (c) => {
  if (extname(c.req.path) && c.req.path !== '/index.html')
    return builtFile(c, appFolder, c.req.path)
  if (!existsSync(join(appFolder, 'index.html')))
    return c.text('The app is not built yet: npm run build', 503)
  const content = build().page.replace('</head>', `${preloads(c.req.path.slice(1))}</head>`)
  return c.body(content, 200, {
    ...headers,
    'Content-Security-Policy': pageRules(c.req.header('host')),
    'Content-Type': types['.html']!,
    'Cache-Control': 'no-cache',
  })
})
