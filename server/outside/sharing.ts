import { eq } from 'drizzle-orm'
import { Hono } from 'hono'
import sharp from 'sharp'
import { renderSVG } from 'uqr'
import { linkAddress, decoded, linkKeysOf, type LinkKeys } from '@contract/rules/shareLinks'
import type { Connection, Db } from '../db/connection'
import { physicalStore, post } from '../db/schema'
import { costly } from '../media/costly'
import { placeFor } from './drawing'

/** The facts that the links of some cards leave open. */
async function told(db: Db, keys: LinkKeys) {
  const { share = '', id } = keys
  if (!id) return keys
  // A store's card names the store, or its owner, who is shown with all of them.
  if (['5', '10'].includes(share)) {
    const [store] = await db.select().from(physicalStore).where(eq(physicalStore.id, id))
    return store ? { ...keys, share: '5', id: store.userId } : keys
  }
  // One window shares posts and mall products, so that either may come under the code of the other.
  if (!['1', '4'].includes(share)) return keys
  const posts = await db.$count(post, eq(post.id, id))
  return { ...keys, share: posts ? '1' : '4' }
}

/** The most that a code can hold; a Chinese character takes three bytes. */
const mostBytes = 2900

export const sharing = ({ db }: Connection) =>
  new Hono()
    .on('GET', ['/static/share', '/static/share/'], async (c) => {
      const keys = linkKeysOf(new URL(c.req.url).search)
      return c.redirect(linkAddress(await told(db, keys)))
    })
    .get('/api/shareApi/downQRCODE', async (c) => {
      // The text follows unencoded and may hold "&" itself.
      const text = decoded(new URL(c.req.url).search.replace(/^\?str=/, ''))
      if (!text || Buffer.byteLength(text) > mostBytes) return c.text('参数有误', 400)
      const draw = () =>
        sharp(Buffer.from(renderSVG(text, { pixelSize: 12, border: 2 })))
          .png({ palette: true })
          .toBuffer()
      const picture = await costly(draw, await placeFor(db, c))
      return c.body(new Uint8Array(picture), 200, {
        'Content-Type': 'image/png',
        'Cache-Control': 'public, max-age=86400',
        // Posters draw it, also where the app comes from another origin.
        'Access-Control-Allow-Origin': '*',
      })
    })
