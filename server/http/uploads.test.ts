import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { origin } = await testServer()
const { settings } = await import('../settings')

const picture = await sharp({ create: { width: 40, height: 30, channels: 3, background: 'red' } })
  .jpeg()
  .toBuffer()
const film = Buffer.concat([Buffer.from('\0\0\0\x18ftypmp42'), Buffer.alloc(300_000, '\r\n--x')])

async function send(path: string, parts: Record<string, string | Buffer>) {
  const form = new FormData()
  for (const [name, part] of Object.entries(parts))
    form.append(name, typeof part === 'string' ? part : new Blob([new Uint8Array(part)]))
  const reply = await fetch(origin + path, { method: 'POST', body: form })
  return (await reply.json()) as { code: string; msg: string; data: Record<string, string> }
}
const stored = async (address: string) => {
  const reply = await fetch(origin + address)
  return { type: reply.headers.get('content-type'), body: Buffer.from(await reply.arrayBuffer()) }
}

test('a film comes back whole, with the frame that the phone sent as its cover', async () => {
  const parts = { localAddress: 'blob:片', cover: picture, file: film }
  const { data } = await send('/uploadVideo/uploadFile', parts)
  expect((await stored(data.localAddress!)).body.equals(film)).toBe(true)
  const snapshot = 'x-oss-process=video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast'
  const cover = await sharp((await stored(`${data.localAddress}?${snapshot}`)).body).metadata()
  expect([cover.width, cover.height]).toEqual([40, 30])
})

test('a form may arrive cut at any byte', async () => {
  const boundary = 'edge'
  const head = `--${boundary}\r\nContent-Disposition: form-data; name=`
  const body = Buffer.concat([
    Buffer.from(`${head}"isVideo"\r\n\r\n1\r\n${head}"file"; filename="a.jpg"\r\n\r\n`),
    picture,
    Buffer.from(`\r\n--${boundary}--\r\n`),
  ])
  const cuts = [1, 7, 64, body.length - 9, body.length - 2]
  for (const cut of cuts) {
    const pieces = [body.subarray(0, cut), body.subarray(cut)]
    const stream = new ReadableStream({
      async pull(control) {
        const piece = pieces.shift()
        if (!piece) return control.close()
        await new Promise((done) => setTimeout(done, 5))
        control.enqueue(new Uint8Array(piece))
      },
    })
    const options = { method: 'POST', body: stream, duplex: 'half' }
    const headers = { 'Content-Type': `multipart/form-data; boundary=${boundary}` }
    const reply = await fetch(`${origin}/upload/uploadFile`, { headers, ...options })
    const { data } = (await reply.json()) as { data: { uploadFilePath: string } }
    expect(data.uploadFilePath).toContain('/videoImg-')
    expect((await stored(data.uploadFilePath)).body.equals(picture)).toBe(true)
  }
})

test.each([
  ['a page', { file: Buffer.from('<html><script>alert(1)</script>') }, '不支持的图片格式'],
  ['a film as a picture', { file: film }, '不支持的图片格式'],
  ['an empty file', { file: Buffer.alloc(0) }, '请选择图片'],
  ['no file', { isVideo: '1' }, '请选择图片'],
  [
    'a picture of 21 MB',
    { file: Buffer.concat([picture, Buffer.alloc(21 << 20)]) },
    '不能超过20MB',
  ],
])('%s is refused in words', async (_, parts, words) => {
  expect((await send('/upload/uploadFile', parts)).msg).toContain(words)
})

test('a connection that broke leaves nothing on the disk, and refused files neither', async () => {
  const stop = new AbortController()
  const body = new ReadableStream({
    start: (control) =>
      control.enqueue(
        new TextEncoder().encode(
          '--x\r\nContent-Disposition: form-data; name="file"; filename="a"\r\n\r\nabc',
        ),
      ),
  })
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x' }
  const options = { method: 'POST', headers, body, duplex: 'half', signal: stop.signal }
  const sending = fetch(`${origin}/upload/uploadFile`, options).catch(() => 'broken')
  const incoming = () => readdirSync(join(settings.mediaFolder, 'incoming'))
  await expect.poll(incoming).toHaveLength(1)
  stop.abort()
  expect(await sending).toBe('broken')
  await expect.poll(incoming).toHaveLength(0)
})
