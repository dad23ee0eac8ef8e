import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { settings } from '../settings'

/** The folders whose files anybody may see. Papers lie beside them, and have a door of their own. */
export const isOpenFolder = (folder: string) => /^(\d{4}-\d\d|demo|marked)$/.test(folder)

/** Some files are made when somebody first asks for them. */
export async function ensureDrawn(month: string, file: string) {
  if (month === 'demo') await (await import('../demo/gallery')).ensureDemoFile(file)
  if (month === 'marked') await (await import('./marked')).ensureMarked(file)
}

/** An open picture that lies on this server, by its address; nothing for any other address. */
export async function storedPicture(address: string) {
  const [, month, file] =
    /^\/?media\/([\w-]{1,20})\/([\w-]{1,80}\.(?:jpg|png|gif|webp))$/.exec(address) ?? []
  if (!month || !file || !isOpenFolder(month)) return undefined
  await ensureDrawn(month, file)
  return readFile(join(settings.mediaFolder, month, file)).catch(() => undefined)
}
