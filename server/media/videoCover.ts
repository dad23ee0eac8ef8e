import { readFile } from 'node:fs/promises'
import type { Db } from '../db/connection'
import { kindOf } from './kinds'
import { fileOf, writeWhole } from './store'
import { addressFor } from './uploads'

/** The cover of a stored video as a picture of its own, named so that lists know it for a video's. */
export async function storedCover(db: Db, userId: string, video: string): Promise<string[]> {
  const isStored = /^\/media\/[\w-]{1,20}\/[\w-]{1,80}\.\w{3,4}$/.test(video)
  const cover = isStored && (await readFile(`${fileOf(video)}.cover.jpg`).catch(() => undefined))
  const kind = cover && kindOf(cover)
  if (!kind) return []
  const bytes = cover.length
  const address = await addressFor(db, { userId, kind, bytes, prefix: 'videoImg-' })
  await writeWhole(fileOf(address), cover)
  return [address]
}
