import { randomBytes } from 'node:crypto'
import { access, mkdir, readdir, rename, rm, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { day, dayText, now } from '../clock'
import { settings } from '../settings'
import type { Kind } from './kinds'

/** Where uploads lie while they arrive: on the disk where they stay, so that moving costs nothing. */
export const incoming = join(settings.mediaFolder, 'incoming')

/** A file that has been there for a day belongs to a process that was killed. */
export async function forgetBrokenUploads() {
  for (const name of await readdir(incoming).catch(() => [])) {
    const path = join(incoming, name)
    const { mtimeMs } = await stat(path).catch(() => ({ mtimeMs: Infinity }))
    if (Date.now() - mtimeMs > day) await rm(path, { recursive: true, force: true })
  }
}

/**
 * A random name for a new file. It has no origin, so that it stays true when the server moves to
 * another one.
 */
export function newAddress({ extension }: Kind, { prefix = '', paper = false } = {}) {
  const folder = paper ? 'papers' : `media/${dayText(now()).slice(0, 7)}`
  const address = `/${folder}/${prefix}${randomBytes(12).toString('hex')}.${extension}`
  return { address, secret: paper ? randomBytes(24).toString('base64url') : '' }
}

/** Where the file of an address lies. */
export const fileOf = (address: string) =>
  join(settings.mediaFolder, address.replace(/^\/(media\/)?/, ''))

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

const making = new Map<string, Promise<void>>()

/** Makes a file that isn't there yet; whoever asks for it meanwhile waits for the same. */
export function ensureFile(path: string, make: () => Promise<void>) {
  const running =
    making.get(path) ??
    access(path)
      .catch(make)
      .finally(() => making.delete(path))
  making.set(path, running)
  return running
}
