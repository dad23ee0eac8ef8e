/*
 * Asks for demo files by name and checks, by their bytes, what kind of file lands in a temporary
 * media folder. Old .jpg names must still lead to a picture, and names that fit nothing must leave
 * no file.
 */
import { mkdtempSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { kindOf } from '../media/kinds'

const folder = mkdtempSync(join(tmpdir(), 'gallery-'))
process.env.VELVORA_MEDIA = folder
/**
 * Imported dynamically because static imports run before the module's own statements, so a static
 * one would load the gallery before the folder above is set.
 */
const { ensureDemoFile } = await import('./gallery')

type Case = [file: string, extension: string | undefined]

/**
 * A name that fits nothing makes ensureDemoFile write nothing; the read then fails and the case
 * counts as undefined.
 */
const kindAt = async (file: string) => {
  await ensureDemoFile(file)
  return readFile(join(folder, 'demo', file)).then(
    (bytes) => kindOf(bytes)?.extension,
    () => undefined,
  )
}

test.each<Case>([
  ['LX2601-1.webp', 'webp'],
  ['coat.mp4', 'mp4'],
  // As older databases hold them: of goods, of somebody with a shop and of one without.
  ...'1 7 person detail packing rail parcels flat shelf measured doll chatlabel chatparcel chatmeasured'
    .split(' ')
    .map((shot): Case => [`LX2601-${shot}.jpg`, 'jpg']),
  ...'still colours podium label alone chatshelf chatpacking'
    .split(' ')
    .map((shot): Case => [`SG2617-${shot}.jpg`, 'jpg']),
  ...'head wechat banner1 banner3 storefront salesroom licence brand cardFront cardBack bankCard'
    .split(' ')
    .map((what): Case => [`LX-${what}.jpg`, 'jpg']),
  ...'head wechat storefront salesroom licence'
    .split(' ')
    .map((what): Case => [`SS-${what}.jpg`, 'jpg']),
  ['LX2601-nonsense.jpg', undefined],
  ['..-head.jpg', undefined],
])('%s is answered with %s', async (file, extension) => {
  expect(await kindAt(file)).toBe(extension)
})

test('the cover of a film is there with it', async () => {
  await ensureDemoFile('dresses.mp4')
  const cover = await readFile(join(folder, 'demo/dresses.mp4.cover.jpg'))
  expect(kindOf(cover)?.extension).toBe('jpg')
})
