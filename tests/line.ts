import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

/** A phone's way to the server, which can die without a word. */
export async function lineTo(address: string) {
  const { hostname, port } = new URL(address)
  const lines = new Set<{ near: Socket; far: Socket; stays: boolean }>()
  const proxy = createServer((near) => {
    const far = connect(Number(port), hostname)
    const line = { near, far, stays: false }
    lines.add(line)
    near.once('data', (text) => (line.stays = /^upgrade: websocket/im.test(String(text))))
    near.pipe(far).pipe(near)
    for (const [end, other] of [
      [near, far],
      [far, near],
    ] as const) {
      end.on('error', () => {})
      end.on('close', () => other.destroy())
    }
  })
  await new Promise<void>((ready) => proxy.listen(0, '127.0.0.1', ready))
  return {
    origin: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    /**
     * The phone is in another network: what was open for good stays so and carries nothing any more, and
     * the browser gives up the lines of its requests.
     */
    die() {
      for (const { near, far, stays } of lines) {
        if (!stays) near.destroy()
        near.unpipe()
        far.unpipe()
        near.resume()
      }
      lines.clear()
    },
    close() {
      for (const { near, far } of lines) for (const end of [near, far]) end.destroy()
      proxy.close()
    },
  }
}
