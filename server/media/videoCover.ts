import { randomBytes } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { dayText, now } from '../clock'
import { settings } from '../settings'
import { writeWhole } from './store'

/** The cover of a stored video as a picture of its own, named so that lists know it for a video's. */
export async function storedCover(video: string): Promise<string[]> {
  const [, name] = /^\/media\/([\w-]{1,20}\/[\w-]{1,80}\.\w{3,4})$/.exec(video) ?? []
  const cover =
    name && (await readFile(join(settings.mediaFolder, `${name}.cover.jpg`)).catch(() => undefined))
  if (!cover) return []
  const own = `${dayText(now()).slice(0, 7)}/videoImg-${randomBytes(12).toString('hex')}.jpg`
  await writeWhole(join(settings.mediaFolder, own), cover)
  return [`/media/${own}`]
}
