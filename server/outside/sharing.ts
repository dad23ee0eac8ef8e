import { Hono } from 'hono'
import sharp from 'sharp'
import { renderSVG } from 'uqr'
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
  // Of an album, or of a mall front; several categories of the latter have only their names.
  3: ({ id: owner, bindId: shop, type, labelIds: id, name }) =>
    owner && name && ['1', '2'].includes(type!)
      ? {
          path: 'home/classify',
          shop: owner,
          query: { id: owner, name, type: type!, ...(id && { lid: id }) },
        }
      : name
        ? { path: 'shopMall/categroup/catemain', shop, query: { ...(id && { id }), name } }
        : { path: 'shopMall/categroup/index', shop },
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
/** Elsewhere `id` names what was shared, and `bindId` who did; an invitation has `ids` for that. */
const shopFront = ({ id, bindId, ids }: Keys): Target => ({
  path: 'shopMall/index',
  shop: bindId ?? id ?? ids,
})

const decoded = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** The app's address for a shared link; in the text of a QR code its pairs are joined by "qr_qr". */
export function sharedScreen(search: string) {
  const pairs = search.replace(/^\?/, '').replaceAll('qr_qr', '&').split('&')
  const keys: Keys = {}
  for (const pair of pairs) {
    const [key, ...value] = pair.split('=')
    if (key && value.join('=')) keys[key] = decoded(value.join('='))
  }
  const { path, shop, query } = (targets[keys.share ?? ''] ?? shopFront)(keys)
  const fields = new URLSearchParams({ ...(shop && { in: shop }), ...query })
  return `/pages/${path}${fields.size ? `?${fields}` : ''}`
}

const longest = 1500

export const sharing = new Hono()
  .get('/static/share/', (c) => c.redirect(sharedScreen(new URL(c.req.url).search)))
  .get('/static/share', (c) => c.redirect(sharedScreen(new URL(c.req.url).search)))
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
