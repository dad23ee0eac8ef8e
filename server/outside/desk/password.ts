import { createHash, randomInt, timingSafeEqual } from 'node:crypto'
import { existsSync, linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { settings } from '../../settings'

const letters = 'abcdefghjkmnpqrstuvwxyz23456789'
let password: string | undefined

const path = join(settings.dataFolder, 'desk-password')
/** Where it can be read or set. */
export const passwordPlace = () => (process.env.DESK_PASSWORD ? 'DESK_PASSWORD' : path)

/** Made at the first start and kept beside the data, unless the one who runs the server chose one. */
export function deskPassword(): string {
  if (password) return password
  if (process.env.DESK_PASSWORD) return (password = process.env.DESK_PASSWORD)
  if (!existsSync(path)) {
    const made = Array.from({ length: 12 }, () => letters[randomInt(letters.length)]).join('')
    mkdirSync(settings.dataFolder, { recursive: true })
    const fresh = `${path}.${process.pid}`
    writeFileSync(fresh, made + '\n', { mode: 0o600 })
    try {
      linkSync(fresh, path)
    } catch (error) {
      // Another process was first: both go by its word.
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    } finally {
      rmSync(fresh)
    }
  }
  return (password = readFileSync(path, 'utf8').trim())
}

const digest = (text: string) => createHash('sha256').update(text).digest()

export const isDeskPassword = (typed: string) =>
  timingSafeEqual(digest(typed.trim()), digest(deskPassword()))
