import { extname, join } from 'node:path'
import { Hono } from 'hono'
import type { Connection } from '../db/connection'
import { derivation, derivedPicture, formatFor } from '../media/derived'
import { typeOf } from '../media/kinds'
import { mayOpenPaper } from '../media/papers'
import { fileOf } from '../media/store'
import { ensureDrawn, isOpenFolder } from '../media/storedPicture'
import { Refusal } from '../refusal'
import { settings } from '../settings'
import { lineFromOutside } from './address'
import { sendFile } from './files'

const safe = {
  'Cache-Control': 'public, max-age=31536000, immutable',
  'X-Content-Type-Options': 'nosniff',
  'Content-Security-Policy': "default-src 'none'; sandbox",
  // Posters are drawn from these pictures, also where they come from another origin.
  'Access-Control-Allow-Origin': '*',
}

export const media = new Hono().get('/:month/:file', async (c) => {
  const { month, file } = c.req.param()
  if (!isOpenFolder(month) || !/^[\w-]{1,80}\.\w{3,4}$/.test(file)) return c.notFound()
  const type = typeOf(extname(file).slice(1))
  if (!type) return c.notFound()
  await ensureDrawn(month, file)
  const process = c.req.query('x-oss-process')
  const how = process ? derivation(process) : null
  const original = (more = {}) =>
    sendFile(c, join(settings.mediaFolder, month, file), { ...safe, 'Content-Type': type, ...more })
  if (!how) return original()
  try {
    const format = formatFor(how, c.req.header('accept'))
    const path = await derivedPicture(`${month}/${file}`, how, format, lineFromOutside(c))
    return sendFile(c, path, { ...safe, Vary: 'Accept', 'Content-Type': `image/${format}` })
  } catch (error) {
    // Too many at once: the whole picture is better than none, but nobody shall keep it for this.
    if (error instanceof Refusal && how !== 'cover')
      return original({ 'Cache-Control': 'no-store' })
    return c.notFound()
  }
})

/** Shown for an hour to whom the server gave the address, and kept nowhere on the way. */
export const papers = ({ db }: Connection) =>
  new Hono().get('/:file', async (c) => {
    const { until = '', sign = '' } = c.req.query()
    const type = typeOf(extname(c.req.path).slice(1))
    if (!type || !(await mayOpenPaper(db, c.req.path, until, sign))) return c.notFound()
    return sendFile(c, fileOf(c.req.path), {
      'Cache-Control': 'no-store',
      'X-Content-Type-Options': 'nosniff',
      'Content-Type': type,
    })
  })
