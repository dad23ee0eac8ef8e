import { access, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { settings } from '../settings'
import { costly } from './costly'
import { writeWhole } from './store'

const widths = [120, 180, 240, 360, 540, 720, 1080]

/** What may be asked of a stored picture or video by a suffix of its address; null for anything else. */
export function derivation(process: string) {
  if (process === 'image/resize,p_50') return 'half'
  if (process === 'image/blur,r_6,s_6') return 'blur'
  if (/^video\/snapshot,[\w,]+$/.test(process)) return 'cover'
  const [, side, length] = /^image\/resize,([ws])_(\d{2,4})$/.exec(process) ?? []
  return widths.includes(Number(length)) ? `${side}${length}` : null
}

const pathOf = (name: string, how: string) =>
  join(settings.mediaFolder, 'derived', `${name}.${how}.webp`)

/** Where everything lies that may have been made of a file. */
export const derivedFiles = (address: string) =>
  ['half', 'blur', 'cover', ...widths.flatMap((width) => [`w${width}`, `s${width}`])].map((how) =>
    pathOf(address.replace('/media/', ''), how),
  )

const running = new Map<string, Promise<string>>()

/** The path of a derived picture, made at the first request and kept. */
export function derivedPicture(name: string, how: string): Promise<string> {
  const path = pathOf(name, how)
  const key = path
  const making = running.get(key) ?? make(name, how, path).finally(() => running.delete(key))
  running.set(key, making)
  return making
}

async function make(name: string, how: string, path: string) {
  if (
    await access(path).then(
      () => true,
      () => false,
    )
  )
    return path
  const original = join(settings.mediaFolder, how === 'cover' ? `${name}.cover.jpg` : name)
  await costly(() => derive(original, how, path))
  return path
}

async function derive(original: string, how: string, path: string) {
  const { default: sharp } = await import('sharp')
  const picture = sharp(await readFile(original), { animated: false }).rotate()
  if (how === 'half') {
    const { width = 2, height = 2, orientation = 1 } = await sharp(original).metadata()
    picture.resize(Math.ceil((orientation > 4 ? height : width) / 2))
  } else if (how === 'blur') picture.resize(240).blur(6)
  else if (how !== 'cover') {
    // By its width, or by its shorter side.
    const width = Number(how.slice(1))
    const height = how.startsWith('s') ? width : undefined
    picture.resize({ width, height, fit: 'outside', withoutEnlargement: true })
  }
  await writeWhole(path, await picture.webp({ quality: 80 }).toBuffer())
}
