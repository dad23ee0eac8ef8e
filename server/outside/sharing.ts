import { eq } from 'drizzle-orm'
import { Hono } from 'hono'
import sharp from 'sharp'
import { renderSVG } from 'uqr'
import type { Connection, Db } from '../db/connection'
import { post } from '../db/schema'
import { costly } from '../media/costly'

type Keys = Record<string, string>
interface Target {
  path: string
  /** The shop in view there. */
  shop?: string
  query?: Keys
}

/** What each share code opens; anything else opens the sharer's shop. */
const targets: Record<string, (keys: Keys) => Target> = {
  1: ({ id, bindId }) => ({ path: 'home/detail', shop: bindId, query: { id: id! } }),
  // Of an album, or of a mall front; several categories of the latter have only their names.
  3: ({ id: owner, bindId: shop, type = '', labelIds: id, name }) => {
    if (!name) return { path: 'shopMall/categroup/index', shop }
    if (owner && ['1', '2'].includes(type)) {
      const query = { id: owner, name, type, ...(id && { lid: id }) }
      return { path: 'home/classify', shop: owner, query }
    }
    return { path: 'shopMall/categroup/catemain', shop, query: { ...(id && { id }), name } }
  },
  4: ({ id, bindId }) => ({ path: 'shopMall/cheap/pro_detail', shop: bindId, query: { id: id! } }),
  7: ({ id = '' }) => ({ path: 'shopMall/order/orderinfo', query: { id, forwarded: '1' } }),
  8: ({ id = '' }) => ({ path: 'shopMall/order/aftersaleInfo_buy', query: { id } }),
  6: ({ id, bindId }) => ({ path: 'shopMall/index', shop: id ?? bindId }),
  9: ({ id: buyerId, sellId: sellerId }) =>
    buyerId && sellerId
      ? { path: 'shopMall/shopCar/shared', query: { buyerId, sellerId } }
      : { path: 'shopMall/index', shop: sellerId },
  12: ({ id, bindId }) => ({ path: 'shopMall/cheap/index', shop: id ?? bindId }),
  16: ({ id, teamActivityId = '' }) => ({
    path: 'shopMall/redPacket',
    shop: id,
    query: { teamActivityId },
  }),
}
/** Pages of the mini program with an address of their own. */
const pages: Record<string, (keys: Keys) => Target> = {
  'pagest/order/orderDetail': ({ id = '' }) => targets[7]!({ id }),
  // Whoever bought there finds the parcel among the own orders.
  'pagest/order/orderSearch': () => ({ path: 'order/orderListPurchase' }),
  'pages/shopCar/shopCarByShare': ({ key = '' }) => ({ path: 'shopCar/shared', query: { key } }),
  // A space, behind its question where it has one.
  'pagest/home/spaces': ({ id: photoid = '', bindId: id = '' }) => ({
    path: 'home/otherSpace',
    shop: id,
    query: { id, share: '1', photoid },
  }),
  // An invitation to follow.
  'pagest/home/other': ({ ids: shop }) => ({ path: 'shopMall/index', shop }),
}
/** Elsewhere `id` names what was shared, and `bindId` who did. */
const shopFront = ({ id, bindId }: Keys): Target => ({ path: 'shopMall/index', shop: bindId ?? id })

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** What a shared link says; in the text of a QR code its pairs are joined by "qr_qr". */
function keysOf(search: string) {
  const pairs = search.replace(/^\?/, '').replaceAll('qr_qr', '&').split('&')
  const keys: Keys = {}
  for (const pair of pairs) {
    const [key, ...value] = pair.split('=')
    if (key && value.join('=')) keys[key] = decoded(value.join('='))
  }
  return keys
}

/** The app's address for it. */
function screenOf(keys: Keys) {
  const { path, shop, query } = (pages[keys.page ?? ''] ?? targets[keys.share ?? ''] ?? shopFront)(
    keys,
  )
  const fields = new URLSearchParams({ ...(shop && { in: shop }), ...query })
  return `/pages/${path}${fields.size ? `?${fields}` : ''}`
}
export const sharedScreen = (search: string) => screenOf(keysOf(search))

/** Posts are shared by the window of mall products too, and so under their code. */
async function isPost(db: Db, { share, id = '' }: Keys) {
  if (share !== '4') return false
  const known = await db.select({ id: post.id }).from(post).where(eq(post.id, id))
  return known.length > 0
}

const longest = 1500

export const sharing = ({ db }: Connection) =>
  new Hono()
    .on('GET', ['/static/share', '/static/share/'], async (c) => {
      const keys = keysOf(new URL(c.req.url).search)
      return c.redirect(screenOf((await isPost(db, keys)) ? { ...keys, share: '1' } : keys))
    })
    .get('/api/shareApi/downQRCODE', async (c) => {
      // The text follows unencoded and may hold "&" itself.
      const text = decoded(new URL(c.req.url).search.replace(/^\?str=/, ''))
      if (!text || text.length > longest) return c.text('参数有误', 400)
      const picture = await costly(() =>
        sharp(Buffer.from(renderSVG(text, { pixelSize: 12, border: 2 })))
          .png({ palette: true })
          .toBuffer(),
      )
      return c.body(new Uint8Array(picture), 200, {
        'Content-Type': 'image/png',
        'Cache-Control': 'public, max-age=86400',
        // Posters draw it, also where the app comes from another origin.
        'Access-Control-Allow-Origin': '*',
      })
    })
