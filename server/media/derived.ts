import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { settings } from '../settings'
import { costly } from './costly'
import { typeOf } from './kinds'
import { ensureFile, writeWhole } from './store'

const widths = [120, 180, 240, 360, 540, 720, 1080]

/** The pictures that a suffix of a stored file's address may ask for; null for any other suffix. */
export function derivation(process: string) {
  if (process === 'image/resize,p_50') return 'half'
  if (process === 'image/blur,r_6,s_6') return 'blur'
  if (process === 'image/resize,s_240/format,jpg') return 'card'
  if (/^video\/snapshot,[\w,]+$/.test(process)) return 'cover'
  const [, side, length] = /^image\/resize,([ws])_(\d{2,4})$/.exec(process) ?? []
  return widths.includes(Number(length)) ? `${side}${length}` : null
}

type Format = 'webp' | 'avif' | 'jpeg'

/**
 * AVIF takes half of the bytes and six times the work, so the many pictures of lists come in it, to
 * whom can show it. The card of a link is shown by others, who know JPEG.
 */
export function formatFor(how: string, accepted = ''): Format {
  if (how === 'card') return 'jpeg'
  const isSmall = /^[ws]/.test(how) && Number(how.slice(1)) <= 540
  return isSmall && accepted.includes('image/avif') ? 'avif' : 'webp'
}

const pathOf = (name: string, how: string, format: Format) =>
  join(settings.mediaFolder, 'derived', `${name}.${how}.${format}`)

/** Where everything lies that may have been made of a file. */
export function derivedFiles(address: string) {
  const name = address.replace('/media/', '')
  const sized = widths.flatMap((width) => [`w${width}`, `s${width}`])
  const shown = ['half', 'blur', 'cover', ...sized].flatMap((how) =>
    (['webp', 'avif'] as const).map((format) => pathOf(name, how, format)),
  )
  return [...shown, pathOf(name, 'card', 'jpeg')]
}

/** The path of a derived picture, made at the first request and kept. */
export async function derivedPicture(name: string, how: string, format: Format, from: string) {
  const path = pathOf(name, how, format)
  const isFilm = how === 'cover' || typeOf(extname(name).slice(1))?.startsWith('video')
  const original = join(settings.mediaFolder, isFilm ? `${name}.cover.jpg` : name)
  await ensureFile(path, () => costly(() => derive(original, how, path), { line: 'smaller', from }))
  return path
}

async function derive(original: string, how: string, path: string) {
  const { default: sharp } = await import('sharp')
  const picture = sharp(await readFile(original), { animated: false }).rotate()
  if (how === 'half') {
    const { width = 2, height = 2, orientation = 1 } = await sharp(original).metadata()
    picture.resize(Math.ceil((orientation > 4 ? height : width) / 2))
  } else if (how === 'blur') picture.resize(240).blur(6)
  else if (how === 'card') picture.resize(240, 240).flatten({ background: '#fff' }).jpeg()
  else if (how !== 'cover') {
    // By its width, or cut to a square.
    const width = Number(how.slice(1))
    const height = how.startsWith('s') ? width : undefined
    picture.resize({ width, height, withoutEnlargement: true })
  }
  if (path.endsWith('avif')) picture.avif({ quality: 52, effort: 3, chromaSubsampling: '4:2:0' })
  if (path.endsWith('webp')) picture.webp({ quality: 80 })
  await writeWhole(path, await picture.toBuffer())
}
