import { randomBytes } from 'node:crypto'
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dayText, now } from '../clock'
import { settings } from '../settings'
import type { Kind } from './kinds'

/**
 * Keeps a file under a random name and answers its address. The address has no origin, so that it
 * stays true when the server moves to another one.
 */
export async function storeFile(bytes: Uint8Array, kind: Kind, prefix = ''): Promise<string> {
  const name = `${dayText(now()).slice(0, 7)}/${prefix}${randomBytes(12).toString('hex')}.${kind.extension}`
  await writeWhole(join(settings.mediaFolder, name), bytes)
  return `/media/${name}`
}

/** Readers see the whole file or none. */
export async function writeWhole(path: string, bytes: Uint8Array) {
  await mkdir(dirname(path), { recursive: true })
  const part = `${path}.${randomBytes(4).toString('hex')}.part`
  await writeFile(part, bytes)
  await rename(part, path)
}
