import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { brotliCompressSync, constants, gzipSync } from 'node:zlib'
import sharp from 'sharp'
import type { Plugin } from 'vite'
import { textBlocks } from '../app/areas/accounts/textBlocks.ts'

/**
 * Vant carries its icon font inside its CSS, 30 kB that every first visit would wait for. As a file
 * of its own it is loaded when an icon of that font is first shown.
 */
export function vantIconFile(): Plugin {
  let cache = ''
  return {
    name: 'vant-icon-file',
    enforce: 'pre',
    configResolved(config) {
      cache = resolve(config.root, '.cache')
    },
    load(id) {
      const [path = ''] = id.split('?')
      if (!path.endsWith('/vant/es/icon/index.css')) return
      return readFileSync(path, 'utf8').replace(
        /src:url\(data:font\/woff2;[^,]*,([^)]+)\)[^}]*/,
        (_, data: string) => {
          const font = Buffer.from(data, 'base64')
          const name = `vant-${createHash('md5').update(font).digest('hex').slice(0, 8)}.woff2`
          mkdirSync(cache, { recursive: true })
          writeFileSync(join(cache, name), font)
          return `src:url(${join(cache, name)}) format("woff2")`
        },
      )
    },
  }
}

/** The server's settings, which it writes into the page of a build by itself. */
export const serverSettings = (): Plugin => ({
  name: 'server-settings',
  apply: 'serve',
  transformIndexHtml: (page) =>
    page.replace('<!--settings-->', '<script src="/outside/settings.js"></script>'),
})

interface ModuleGraph {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null
}
function withImports(graph: ModuleGraph, id: string, known = new Set<string>()) {
  if (known.has(id)) return known
  known.add(id)
  for (const next of graph.getModuleInfo(id)?.importedIds ?? []) withImports(graph, next, known)
  return known
}

/**
 * The start code is one file, and so is what the mall home loads after its first goods: by itself
 * that would fall into dozens, and pictures and taps would wait for each on a phone's network.
 */
export function homeFiles(root: string) {
  let first: Set<string> | undefined
  let all: Set<string> | undefined
  return {
    debugName: 'home files',
    includeDependenciesRecursively: false,
    name(id: string, graph: ModuleGraph) {
      first ??= withImports(graph, resolve(root, 'app/main.ts'))
      all ??= withImports(graph, resolve(root, 'app/areas/storefront/HomeRest.vue'), new Set(first))
      if (first.has(id)) return 'start'
      return all.has(id) ? 'home' : null
    },
  }
}

/** Writes whose code shows a path, for the server to name it in the page of a link. */
export function screenFiles(): Plugin {
  const areas = new URL('../app/areas/', import.meta.url)
  const keysAndCode = /^ {2}'([^']+)': \{|import\('\.\/([^']+\.vue)'\)/gm
  return {
    name: 'screen-files',
    generateBundle() {
      const files: Record<string, string> = {}
      for (const area of readdirSync(areas, { withFileTypes: true })) {
        if (!area.isDirectory()) continue
        const rows = readFileSync(new URL(`${area.name}/routes.ts`, areas), 'utf8')
        let path = ''
        for (const [, key, file] of rows.matchAll(keysAndCode))
          if (key) path = key
          // Screens before the first path are shared by several.
          else if (path) files[path] ??= `app/areas/${area.name}/${file}`
      }
      const source = JSON.stringify(files)
      this.emitFile({ type: 'asset', fileName: '.vite/screens.json', source })
    },
  }
}

/** Writes a brotli and a gzip form beside every text file of the build, for the server to send. */
export function precompressed(): Plugin {
  return {
    name: 'precompressed',
    apply: 'build',
    writeBundle({ dir = '' }) {
      for (const name of readdirSync(dir, { recursive: true, encoding: 'utf8' })) {
        // The page itself is completed by the server before it is sent.
        if (name.startsWith('.') || !/\.(js|css|svg|json|webmanifest|wasm)$/.test(name)) continue
        const path = join(dir, name)
        const content = readFileSync(path)
        const quality = { [constants.BROTLI_PARAM_QUALITY]: constants.BROTLI_MAX_QUALITY }
        writeFileSync(`${path}.br`, brotliCompressSync(content, { params: quality }))
        writeFileSync(`${path}.gz`, gzipSync(content, { level: 9 }))
      }
    },
  }
}

const tags = { title: 'h1', heading: 'h2', item: 'p', text: 'p', link: 'a' }
const escaped = (text: string) =>
  text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`)

const areas = new URL('../app/areas/', import.meta.url)

/** A text of the app with its title, as a part of a web page. */
function written(file: string) {
  const blocks = textBlocks(readFileSync(new URL(file, areas), 'utf8'))
  const body = blocks.map(({ kind, text }) => {
    const link = kind === 'link' ? ` href="${escaped(text)}" target="_blank" rel="noopener"` : ''
    return `<${tags[kind]} class="${kind}"${link}>${escaped(text)}</${tags[kind]}>`
  })
  return { title: escaped(blocks[0]!.text), body: body.join('\n') }
}

const webPage = ({ title, body }: ReturnType<typeof written>) => `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
body { max-width: 720px; margin: 0 auto; padding: 20px 20px 48px; color: #4e5969; background: #fff; font: 15px/1.75 system-ui, 'PingFang SC', 'Noto Sans CJK SC', sans-serif; overflow-wrap: anywhere }
h1, h2 { color: #1d2129 } h1 { font-size: 20px; margin: 0 0 16px } h2 { font-size: 16px; margin: 28px 0 8px }
p { margin: 0 0 8px } .item { padding-left: 1em } a { color: #de350b } nav, section { margin-bottom: 48px }
</style>
${body}
</html>
`

function courses() {
  const numbers = readdirSync(new URL('album/courses/', areas))
    .map((file) => file.replace('.txt', ''))
    .toSorted((a, b) => Number(a) - Number(b))
  const parts = numbers.map((number) => {
    const { title, body } = written(`album/courses/${number}.txt`)
    return {
      link: `<p><a href="#course-${number}">${title}</a></p>`,
      course: `<section id="course-${number}">\n${body}\n</section>`,
    }
  })
  const body = [
    `<nav>\n${parts.map(({ link }) => link).join('\n')}\n</nav>`,
    ...parts.map(({ course }) => course),
    '<script src="courseHelp.js"></script>',
  ].join('\n')
  return webPage({ title: '教程', body })
}

/** The agreements and the courses as pages of the web site, from the very texts of the app. */
export function sitePages(): Plugin {
  const pages: Record<string, () => string> = {
    agreement: () => webPage(written('accounts/texts/agreement.txt')),
    privacy: () => webPage(written('accounts/texts/privacy.txt')),
    courseHelp: courses,
  }
  const address = (name: string) => `static/site/${name}.html`
  return {
    name: 'site-pages',
    configureServer(server) {
      for (const [name, write] of Object.entries(pages))
        server.middlewares.use(`/${address(name)}`, (_, reply) => {
          reply.setHeader('Content-Type', 'text/html; charset=utf-8').end(write())
        })
    },
    generateBundle() {
      for (const [name, write] of Object.entries(pages))
        this.emitFile({ type: 'asset', fileName: address(name), source: write() })
    },
  }
}

const logo = new URL('../public/static/site/images/logo.svg', import.meta.url)

/** The icons of a phone's home screen: the logo, and once more with room for the shape it is cut to. */
async function homeScreenFiles() {
  const full = readFileSync(logo, 'utf8')
  const smaller = '<g transform="translate(38.400 38.400) scale(.85)">'
  const roomy = full.replace(/(<rect[^>]*>)/, `$1${smaller}`).replace('</svg>', '</g></svg>')
  const draw = (drawing: string, size: number) =>
    sharp(Buffer.from(drawing), { density: 144 }).resize(size).png({ palette: true }).toBuffer()
  const icon = (src: string, size: number, purpose = 'any') =>
    ({ src: `/${src}`, sizes: `${size}x${size}`, type: 'image/png', purpose }) as const
  const manifest = {
    name: 'Velvora',
    short_name: 'Velvora',
    lang: 'zh-CN',
    id: '/',
    start_url: '/',
    scope: '/',
    display: 'standalone',
    orientation: 'portrait',
    theme_color: '#ffffff',
    background_color: '#ffffff',
    icons: [
      icon('icons/192.png', 192),
      icon('icons/512.png', 512),
      icon('icons/maskable.png', 512, 'maskable'),
    ],
  }
  return {
    'manifest.webmanifest': JSON.stringify(manifest),
    'icons/192.png': await draw(full, 192),
    'icons/512.png': await draw(full, 512),
    'icons/maskable.png': await draw(roomy, 512),
    'icons/apple.png': await draw(full, 180),
  }
}

/** Lets the app be put on a phone's home screen, from where it opens without the browser's bars. */
export function homeScreen(): Plugin {
  const types = { webmanifest: 'application/manifest+json', png: 'image/png' }
  return {
    name: 'home-screen',
    async configureServer(server) {
      for (const [name, content] of Object.entries(await homeScreenFiles()))
        server.middlewares.use(`/${name}`, (_, reply) => {
          const type = types[name.split('.')[1] as keyof typeof types]
          reply.setHeader('Content-Type', type).end(content)
        })
    },
    async generateBundle() {
      for (const [fileName, source] of Object.entries(await homeScreenFiles()))
        this.emitFile({ type: 'asset', fileName, source })
    },
    transformIndexHtml: () =>
      [
        { tag: 'link', attrs: { rel: 'manifest', href: '/manifest.webmanifest' } },
        { tag: 'link', attrs: { rel: 'apple-touch-icon', href: '/icons/apple.png' } },
        { tag: 'meta', attrs: { name: 'apple-mobile-web-app-capable', content: 'yes' } },
        { tag: 'meta', attrs: { name: 'apple-mobile-web-app-title', content: 'Velvora' } },
      ].map((tag) => ({ ...tag, injectTo: 'head' })),
  }
}
