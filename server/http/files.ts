import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import type { Context } from 'hono'

/** Answers a file, or the part of it that a video player asks for. */
export async function sendFile(c: Context, path: string, headers: Record<string, string>) {
  const info = await stat(path).catch(() => undefined)
  if (!info?.isFile()) return c.notFound()
  const etag = `"${info.size.toString(36)}-${Math.floor(info.mtimeMs).toString(36)}"`
  const common = { ...headers, 'Accept-Ranges': 'bytes', ETag: etag }
  if (c.req.header('if-none-match') === etag) return c.body(null, 304, common)

  const range = /^bytes=(\d*)-(\d*)$/.exec(c.req.header('range') ?? '')
  let start = 0
  let end = info.size - 1
  if (range && (range[1] || range[2])) {
    if (range[1]) {
      start = Number(range[1])
      if (range[2]) end = Math.min(end, Number(range[2]))
    } else start = Math.max(0, info.size - Number(range[2]))
    if (start > end)
      return c.body(null, 416, { ...common, 'Content-Range': `bytes */${info.size}` })
  }
  const partial = Boolean(range) && info.size > 0
  const body =
    c.req.method === 'HEAD' || info.size === 0
      ? null
      : (Readable.toWeb(createReadStream(path, { start, end })) as ReadableStream)
  return new Response(body, {
    status: partial ? 206 : 200,
    headers: {
      ...common,
      'Content-Length': String(info.size === 0 ? 0 : end - start + 1),
      ...(partial ? { 'Content-Range': `bytes ${start}-${end}/${info.size}` } : {}),
    },
  })
}
