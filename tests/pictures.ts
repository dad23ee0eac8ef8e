import type { Page } from '@playwright/test'
import sharp from 'sharp'
import { top } from './phones'

/** A photo of one colour. */
export async function picture(background: string) {
  const size = { width: 600, height: 800, channels: 3 as const }
  const buffer = await sharp({ create: { ...size, background } })
    .jpeg()
    .toBuffer()
  return { name: `${background}.jpg`, mimeType: 'image/jpeg', buffer }
}

type Files = Awaited<ReturnType<typeof picture>>[]
/** Taps what opens the phone's chooser, twice as people do where nothing happens at once, and takes these. */
export async function choose(page: Page, name: string, files: Files) {
  const chooser = page.waitForEvent('filechooser')
  await top(page).getByText(name, { exact: true }).first().dblclick()
  await (await chooser).setFiles(files)
}
