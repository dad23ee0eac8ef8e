import { storage } from './storage'
import { fillPattern } from '@/shell/formatDate'

const secret = /token|passw|pwd|smscode|authcode|wxcode/i

/** The log is handed to others: no token, password or code, and no address with its query. */
function withoutSecrets(value: unknown): string {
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

/** Appends an entry to the log of its day, after those before it. */
export function enter(value: unknown, time: number, encoded: boolean) {
  const path = `app-log/${fillPattern(time, 'yyyy-MM-dd', 'H')}log.text`
  storage.set('filepaths', path)
  const entry = logEntry(value, time, encoded)
  writing = writing
    .catch(() => {})
    .then(async () => (await import('./files')).appendText(path, entry))
  return writing
}
