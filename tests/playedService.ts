import { generateKeyPairSync } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'

export interface Asked {
  method: string
  /** As it was sent: signatures cover it. */
  path: string
  query: URLSearchParams
  headers: Headers
  body: string
}

/** A service of somebody else's, played on this machine; it answers as `answer` says. */
export async function playService(answer: (asked: Asked) => Response | Promise<Response>) {
  /**
   * The faults that a test may ask for: answers that take so many milliseconds, or are lost after
   * the work was done.
   */
  const manner = { slow: 0, lost: false }
  /** Requests that were wrong; there are none where the connection is sound. */
  const faults: string[] = []
  const server = createServer(async (request, response) => {
    const parts: Buffer[] = []
    for await (const part of request) parts.push(part as Buffer)
    const [method, path] = [request.method ?? '', request.url ?? '']
    const reply = await Promise.resolve({
      method,
      path,
      query: new URL(path, 'http://service').searchParams,
      headers: new Headers(request.headers as Record<string, string>),
      body: Buffer.concat(parts).toString(),
    })
      .then(answer)
      .catch((error) => {
        faults.push(String(error))
        return new Response(null, { status: 500 })
      })
    const body = Buffer.from(await reply.arrayBuffer())
    if (manner.slow) await wait(manner.slow)
    if (manner.lost) return void request.socket.destroy()
    response.writeHead(reply.status, Object.fromEntries(reply.headers)).end(body)
  })
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    manner,
    faults,
    stop() {
      server.closeAllConnections()
      return new Promise((done) => server.close(done))
    },
  }
}

/** A pair of keys, each as the text that a setting takes. */
export const newKeys = () =>
  generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  })

/** Brings a notice to our server, which may be away just then. */
export const bring = (address: string, headers: HeadersInit, body: BodyInit) =>
  fetch(address, { method: 'POST', headers, body }).catch(() => undefined)

/** How a notice may lie: signed by somebody else, or with another amount than was asked for. */
export interface Lie {
  forged?: boolean
  cents?: number
}
