import { storage } from '@/platform/storage'
import { fillPattern } from './formatDate'

const secret = /token|passw|pwd|smscode|authcode|wxcode/i

/** The log is handed to others: no token, password or code, and no address with its query. */
export function withoutSecrets(value: unknown): string {
  const text = JSON.stringify(value, (name, part) => (secret.test(name) ? '…' : part)) ?? 'null'
  return text
    .replace(/([\w/.-]+)\?[^\s"'\\]*=[^\s"'\\]*/g, '$1')
    .replace(/(\\?"[^"\\]*(?:token|passw|pwd)[^"\\]*\\?"\s*:\s*)\\?"[^"\\]*\\?"/gi, '$1…')
}

const base64 = (text: string) =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''))

export function logEntry(value: unknown, time: number, encoded = false) {
  const text = withoutSecrets(value)
  const clock = fillPattern(time, 'HH:mm:ss', 'H')
  return `\r\n${'='.repeat(38)}\r\n${clock} =>>>\r\n${encoded ? ` ${base64(text)}` : text}`
}

let writing: Promise<unknown> = Promise.resolve()

/** Appends an entry to the day's log. Nobody waits for it, and a failure is only told here. */
export function writeLog(value: unknown, encoded = false) {
  const now = Date.now()
  const path = `app-log/${fillPattern(now, 'yyyy-MM-dd', 'H')}log.text`
  const entry = logEntry(value, now, encoded)
  storage.set('filepaths', path)
  writing = writing
    .then(async () => (await import('@/platform/files')).appendText(path, entry))
    .catch((error) => console.error('日志写入错误', error))
}
