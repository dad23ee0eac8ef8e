import { randomBytes } from 'node:crypto'
import { mkdir, open, rm, type FileHandle } from 'node:fs/promises'
import { join } from 'node:path'
import { refuse } from '../refusal'

export interface ReceivedFile {
  path: string
  size: number
  /** The first bytes, which tell the file's kind. */
  start: Buffer
}
export interface ReceivedForm {
  fields: Record<string, string>
  files: Record<string, ReceivedFile>
}

/** Routes that read a body off its connection. */
export interface Incoming {
  Bindings: { incoming: AsyncIterable<Buffer> }
}

interface Head {
  name: string
  isFile: boolean
}
const lineBreak = '\r\n'
const longestHead = 16 * 1024
const longestText = 64 * 1024
const mostParts = 20

/** The parts of a multipart body as it comes: a head, then its content in pieces. */
async function* partsOf(body: AsyncIterable<Uint8Array>, boundary: string, longest: number) {
  const mark = lineBreak + '--' + boundary
  // The first mark may stand without the line break before it.
  let rest = Buffer.from(lineBreak)
  let state: 'before' | 'head' | 'content' | 'over' = 'before'
  let size = 0
  for await (const chunk of body) {
    if ((size += chunk.length) > longest) throw new Error('too much')
    // The rest after the form's end is read all the same, or the reply would find a closed connection.
    if (state === 'over') continue
    rest = Buffer.concat([rest, chunk])
    for (;;) {
      if (state === 'head') {
        if (rest.length < 2) break
        if (rest.toString('latin1', 0, 2) === '--') {
          state = 'over'
          break
        }
        const end = rest.indexOf(lineBreak + lineBreak)
        if (end < 0 && rest.length < longestHead) break
        const head = rest.toString('utf8', 0, end)
        const name = /[;\s]name="([^"]*)"/i.exec(head)?.[1]
        if (end < 0 || name === undefined) throw new Error('a part without a name')
        yield { name, isFile: /[;\s]filename\*?=/i.test(head) } satisfies Head
        rest = rest.subarray(end + 4)
        state = 'content'
      }
      const at = rest.indexOf(mark)
      // Without a mark all is content but the end, which may be the beginning of one.
      const ready = at < 0 ? Math.max(0, rest.length - mark.length) : at
      if (state === 'content' && ready) yield rest.subarray(0, ready)
      rest = rest.subarray(at < 0 ? ready : at + mark.length)
      if (at < 0) break
      state = 'head'
    }
  }
  if (state !== 'over') throw new Error('the end is missing')
}

/** Reads what is still coming before an answer, or the phone hears of a broken connection instead. */
export async function readAway(request: Request, longest: number) {
  let size = 0
  for await (const chunk of request.body ?? []) if ((size += chunk.length) > longest) return
}

/**
 * A body of text, off the connection itself: by way of `Request` and its streams it costs a tenth of
 * all the work for an order.
 */
export async function textOf(body: AsyncIterable<Buffer>, longest: number) {
  const pieces: Buffer[] = []
  let size = 0
  try {
    for await (const piece of body) {
      if ((size += piece.length) <= longest) pieces.push(piece)
      else if (size > 32 * longest) break
    }
  } catch {
    // The phone is gone; nobody hears this.
    refuse('请求内容有误，请重试')
  }
  return size > longest ? refuse('内容太大，请减少后再试') : Buffer.concat(pieces).toString()
}

/** Who isn't signed in sends no more than a few fields. */
export const longestOfStranger = 64 * 1024

/** A text that is parsed within a moment. More parts than any screen sends would keep everybody waiting. */
export const parsable = (text: string, between: '&' | RegExp = '&', most = 500) =>
  text.split(between, most + 1).length > most ? refuse('请求内容有误，请重试') : text

export const fieldsOf = (form: string): Record<string, string | undefined> =>
  Object.fromEntries(new URLSearchParams(parsable(form)))

/**
 * Takes a form whose files go to the disk as they come, so that many large ones at once need no
 * room in memory. They lie in a folder of their own until `use` has ended; what it wants to keep it
 * moves away.
 */
export async function receiveForm<Result>(
  request: Request,
  folder: string,
  longest: number,
  use: (form: ReceivedForm) => Promise<Result>,
): Promise<Result> {
  const boundary = /boundary="?([^";]+)/i.exec(request.headers.get('content-type') ?? '')?.[1]
  const form: ReceivedForm = { fields: {}, files: {} }
  if (!boundary || !request.body) return use(form)
  const own = join(folder, randomBytes(12).toString('hex'))
  await mkdir(own, { recursive: true })
  let writing: FileHandle | undefined
  let file: ReceivedFile | undefined
  let parts = 0
  let name = ''
  let decoder = new TextDecoder()
  try {
    for await (const part of partsOf(request.body, boundary, longest)) {
      if ('name' in part) {
        if (++parts > mostParts) throw new Error('too many parts')
        await writing?.close()
        writing = file = undefined
        name = part.name
        if (part.isFile) {
          const path = join(own, String(Object.keys(form.files).length))
          writing = await open(path, 'w')
          file = form.files[name] = { path, size: 0, start: Buffer.alloc(0) }
        } else {
          decoder = new TextDecoder()
          form.fields[name] = ''
        }
      } else if (writing && file) {
        if (file.size < 16) file.start = Buffer.concat([file.start, part.subarray(0, 16)])
        file.size += part.length
        await writing.writeFile(part)
      } else if (form.fields[name]!.length > longestText) throw new Error('too much text')
      else form.fields[name] += decoder.decode(part, { stream: true })
    }
    await writing?.close()
    writing = undefined
    return await use(form)
  } finally {
    await writing?.close()
    await rm(own, { recursive: true, force: true })
  }
}
