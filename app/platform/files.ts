import { tell } from '@/shell/feedback'
import { device } from './device'
import { shareFiles } from './systemShare'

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

/** The phone's file system: whole files, and those that are written line by line. */
export async function inStore<T>(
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

/** Writes text at the end of a file; it costs the same however long the file is. */
export const appendText = (path: string, text: string) =>
  inStore('lines', 'readwrite', (store) => store.add({ path, text }))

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
