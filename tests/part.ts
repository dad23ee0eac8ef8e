/*
 * Runs the app's page on a development server of its own at a free local port, starting from
 * another entry module, and returns where it listens and how to end it.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from 'vite'

/** Serves the app's page with another beginning: a part of the app by itself. */
export async function servePart(main: string, packages: string[] = []) {
  const packed = mkdtempSync(join(tmpdir(), 'velvora-part-'))
  const server = await createServer({
    configFile: 'vite.config.ts',
    logLevel: 'error',
    cacheDir: packed,
    server: { port: 0, host: '127.0.0.1', hmr: false, ws: false, watch: null },
    optimizeDeps: { include: ['vue', ...packages] },
    plugins: [
      {
        name: 'part',
        transformIndexHtml: {
          order: 'pre',
          // Done before Vite handles the page, so that the replaced entry is treated like any
          // other.
          handler: (page) => page.replace('/app/main.ts', main),
        },
      },
    ],
  })
  await server.listen()
  const { port } = server.httpServer!.address() as { port: number }
  return {
    origin: `http://127.0.0.1:${port}`,
    async close() {
      await server.close()
      rmSync(packed, { recursive: true, force: true })
    },
  }
}
