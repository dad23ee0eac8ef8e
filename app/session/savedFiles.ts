import { chinaDay } from '@/platform/chinaDay'
import { handOver, inStore } from '@/platform/files'
import { toast } from '@/shell/feedback'
import { store } from './store'

/** Files that the app keeps: saved exports, shared pictures, the daily log. */
export interface SavedFile {
  path: string
  size: number
  /** Milliseconds since 1970. */
  createTime: number
}

/** Keeps a file and answers its path. A second one of the same name gets a path of its own. */
export async function keepFile(name: string, file: Blob): Promise<string> {
  const dot = name.lastIndexOf('.')
  const [base, ending] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, '']
  const taken = new Set((await allFiles()).map(({ path }) => path))
  const start = `文件/${base}-${chinaDay()}`
  let path = start + ending
  for (let n = 2; taken.has(path); n++) path = `${start}(${n})${ending}`
  const owner = store.userInfo.userId
  const row = { path, size: file.size, createTime: Date.now(), file, owner }
  await inStore('files', 'readwrite', (files) => files.add(row))
  return path
}

const allFiles = () =>
  inStore<(SavedFile & { owner: string })[]>('files', 'readonly', (files) => files.getAll())

/** The present account's files on this phone, the newest first; the log isn't among them. */
export async function listFiles(): Promise<SavedFile[]> {
  return (await allFiles())
    .filter(({ owner }) => owner === store.userInfo.userId)
    .map(({ path, size, createTime }) => ({ path, size, createTime }))
    .sort((a, b) => b.createTime - a.createTime)
}

export async function readFile(path: string): Promise<Blob | undefined> {
  const row = await inStore<{ file: Blob } | undefined>('files', 'readonly', (files) =>
    files.get(path),
  )
  if (row) return row.file
  const lines = await inStore<{ text: string }[]>('lines', 'readonly', (log) =>
    log.index('path').getAll(path),
  )
  return lines.length
    ? new Blob(
        lines.map(({ text }) => text),
        { type: 'text/plain' },
      )
    : undefined
}

export const deleteFile = (path: string) =>
  inStore('files', 'readwrite', (files) => files.delete(path))

/** Opens a kept file in what the phone has for it. */
export async function openFile(path: string): Promise<void> {
  const file = await readFile(path).catch(() => undefined)
  if (!file) return toast('文件不存在')
  await handOver(file, path.split('/').pop()!)
}
