import { rmSync } from 'node:fs'
import type { BrowserContext } from '@playwright/test'
import { newData } from './ownServer'
import { startProcess } from './process'

export const publicUrl = 'https://velvora.example'

/** A server that people reach under a public address, connected with services that are played here. */
export async function publishedServer(settings: Record<string, string>) {
  const folder = newData()
  const given = { VELVORA_TEST: '1', PUBLIC_URL: publicUrl, ...settings }
  const { origin, end } = await startProcess(folder, given, { built: true })
  return {
    origin,
    /** Browsers know the public address only; what a proxy would do happens here. */
    publish: (context: BrowserContext) =>
      context.route(`${publicUrl}/**`, async (route) => {
        const url = route.request().url().replace(publicUrl, origin)
        // A page may still be asking when the server ends.
        const response = await route.fetch({ url, maxRedirects: 0 }).catch(() => undefined)
        await (response ? route.fulfill({ response }) : route.abort()).catch(() => {})
      }),
    async stop() {
      await end('SIGTERM')
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
