import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join, parse } from 'node:path'
import type { PlacedWatermark, Watermark } from '@contract/rules/watermark'
import { settings } from '../settings'
import { ensureFile, writeWhole } from './store'
import { storedPicture } from './storedPicture'
import { drawWatermarks } from './watermark'

interface Recipe {
  picture: string
  watermarks: Watermark[]
  codeText: string
}
const folder = join(settings.mediaFolder, 'marked')

/**
 * The address of a stored picture with its watermarks. It is drawn when somebody first looks at it, so
 * nine photos keep no request and no transaction waiting; the picture itself stays as it was.
 */
export async function markedPicture(picture: string, watermarks: Watermark[], codeText = '') {
  if (!watermarks.length) return picture
  const recipe: Recipe = { picture, watermarks, codeText }
  const text = JSON.stringify(recipe)
  const name = createHash('sha256').update(text).digest('hex').slice(0, 32)
  await writeWhole(join(folder, `${name}.json`), Buffer.from(text))
  const { ext } = parse(picture)
  return `/media/marked/${name}${/png|webp/.test(ext) ? ext : '.jpg'}`
}

/** The watermarks on a picture; none on one that is as it was taken. */
export async function marksOn(address: string): Promise<PlacedWatermark[]> {
  const text = await readFile(join(folder, `${parse(address).name}.json`), 'utf8').catch(() => '')
  return text ? (JSON.parse(text) as Recipe & { watermarks: PlacedWatermark[] }).watermarks : []
}

export function ensureMarked(file: string) {
  const path = join(folder, file)
  return ensureFile(path, async () => {
    const text = await readFile(join(folder, `${parse(file).name}.json`), 'utf8').catch(() => '')
    if (!text) return
    const { picture, watermarks, codeText } = JSON.parse(text) as Recipe
    const photo = await storedPicture(picture)
    if (photo) await writeWhole(path, await drawWatermarks(photo, watermarks, codeText))
  })
}
