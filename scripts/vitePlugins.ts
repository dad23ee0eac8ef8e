import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { brotliCompressSync, constants, gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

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

/** Writes a brotli and a gzip form beside every text file of the build, for the server to send. */
export function precompressed(): Plugin {
  return {
    name: 'precompressed',
    apply: 'build',
    writeBundle({ dir = '' }) {
      for (const name of readdirSync(dir, { recursive: true, encoding: 'utf8' })) {
        // The page itself is completed by the server before it is sent.
        if (!/\.(js|css|svg|json|webmanifest)$/.test(name)) continue
        const path = join(dir, name)
        const content = readFileSync(path)
        const quality = { [constants.BROTLI_PARAM_QUALITY]: constants.BROTLI_MAX_QUALITY }
        writeFileSync(`${path}.br`, brotliCompressSync(content, { params: quality }))
        writeFileSync(`${path}.gz`, gzipSync(content, { level: 9 }))
      }
    },
  }
}
