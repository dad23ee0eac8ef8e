import { tell, toast } from '@/shell/feedback'
import { store } from '@/session/store'
import { chinaDay } from './chinaDay'
import { device } from './device'
import { shareFiles } from './systemShare'

/** Files that the app keeps: saved exports, shared pictures, the daily log. */
export interface SavedFile {
  path: string
  size: number
  /** Milliseconds since 1970. */
  createTime: number
}

let opening: Promise<IDBDatabase> | undefined

function database() {
  opening ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('files', 1)
    request.onupgradeneeded = () => {
      request.result.createObjectStore('files', { keyPath: 'path' })
      request.result.createObjectStore('lines', { autoIncrement: true }).createIndex('path', 'path')
    }
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  }).catch((error) => {
    opening = undefined
    throw error
  })
  return opening
}

async function inStore<T>(
  name: 'files' | 'lines',
  mode: IDBTransactionMode,
  ask: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const transaction = (await database()).transaction(name, mode)
  const request = ask(transaction.objectStore(name))
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = transaction.onerror = () => reject(transaction.error ?? request.error)
  })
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
  await inStore('files', 'readwrite', (store) => store.add(row))
  return path
}

const allFiles = () =>
  inStore<(SavedFile & { owner: string })[]>('files', 'readonly', (store) => store.getAll())

/** What the present account has kept on this phone, the newest first; the log isn't among it. */
export async function listFiles(): Promise<SavedFile[]> {
  return (await allFiles())
    .filter(({ owner }) => owner === store.userInfo.userId)
    .map(({ path, size, createTime }) => ({ path, size, createTime }))
    .sort((a, b) => b.createTime - a.createTime)
}

export async function readFile(path: string): Promise<Blob | undefined> {
  const row = await inStore<{ file: Blob } | undefined>('files', 'readonly', (store) =>
    store.get(path),
  )
  if (row) return row.file
  const lines = await inStore<{ text: string }[]>('lines', 'readonly', (store) =>
    store.index('path').getAll(path),
  )
  return lines.length
    ? new Blob(
        lines.map(({ text }) => text),
        { type: 'text/plain' },
      )
    : undefined
}

export const deleteFile = (path: string) =>
  inStore('files', 'readwrite', (store) => store.delete(path))

/** Writes text at the end of a file; it costs the same however long the file is. */
export const appendText = (path: string, text: string) =>
  inStore('lines', 'readwrite', (store) => store.add({ path, text }))

/** Opens a kept file in what the phone has for it. */
export async function openFile(path: string): Promise<void> {
  const file = await readFile(path).catch(() => undefined)
  if (!file) return toast('文件不存在')
  await handOver(file, path.split('/').pop()!)
}

/** Gives a file out of the app: by the share sheet on an iPhone, elsewhere by a download. */
export async function handOver(file: Blob, name: string): Promise<void> {
  if (device.inWechat) return tell('微信内无法打开文件，请点右上角"···"，选择在浏览器中打开后再试')
  const named = new File([file], name, { type: file.type })
  if (device.system === 'iOS' && (await shareFiles([named])) !== 'impossible') return
  download(file, name)
}

export function download(file: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
