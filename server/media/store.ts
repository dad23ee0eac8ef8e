import { randomBytes } from 'node:crypto'
import { mkdir, readdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayText, now } from '../clock'
import { settings } from '../settings'
import type { Kind } from './kinds'

/** Where uploads lie while they arrive: on the disk where they stay, so that moving costs nothing. */
export const incoming = join(settings.mediaFolder, 'incoming')

/** What lies there for a day belongs to a process that was killed. */
export async function forgetBrokenUploads() {
  for (const name of await readdir(incoming).catch(() => [])) {
    const path = join(incoming, name)
    const { mtimeMs } = await stat(path).catch(() => ({ mtimeMs: Infinity }))
    if (Date.now() - mtimeMs > 24 * 3600_000) await rm(path, { recursive: true, force: true })
  }
}

/**
 * Keeps a received file under a random name and answers its address. The address has no origin, so
 * that it stays true when the server moves to another one.
 */
export async function storeFile(path: string, kind: Kind, prefix = ''): Promise<string> {
  const name = `${dayText(now()).slice(0, 7)}/${prefix}${randomBytes(12).toString('hex')}.${kind.extension}`
  await moveWhole(path, join(settings.mediaFolder, name))
  return `/media/${name}`
}

export async function moveWhole(from: string, to: string) {
  await mkdir(dirname(to), { recursive: true })
  await rename(from, to)
}

/** Readers see the whole file or none. */
export async function writeWhole(path: string, bytes: Uint8Array) {
  const part = `${path}.${randomBytes(4).toString('hex')}.part`
  await mkdir(dirname(path), { recursive: true })
  await writeFile(part, bytes)
  await rename(part, path)
}
