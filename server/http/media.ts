import { extname, join } from 'node:path'
import { Hono } from 'hono'
import { derivation, derivedPicture } from '../media/derived'
import { typeOf } from '../media/kinds'
import { ensureDrawn } from '../media/storedPicture'
import { settings } from '../settings'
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
  if (!/^[\w-]{1,20}$/.test(month) || !/^[\w-]{1,80}\.\w{3,4}$/.test(file)) return c.notFound()
  const type = typeOf(extname(file).slice(1))
  if (!type) return c.notFound()
  await ensureDrawn(month, file)
  const process = c.req.query('x-oss-process')
  const how = process ? derivation(process) : null
  if (!how)
    return sendFile(c, join(settings.mediaFolder, month, file), { ...safe, 'Content-Type': type })
  const path = await derivedPicture(`${month}/${file}`, how).catch(() => undefined)
  return path ? sendFile(c, path, { ...safe, 'Content-Type': 'image/webp' }) : c.notFound()
})
