import type { ScreenPath } from './routes'
import type { Query, SavedScreen } from './stack'

const home: ScreenPath = 'pages/shopMall/index'
/** Neither secrets nor people's phones and homes belong into a browser's history. */
const secret = /password|passwd|pwd|token|code|phone|address/i
/** The address line's own field for the shop in view. */
const shopField = 'in'

/**
 * The address that shows for a screen. It opens the same screen elsewhere when its query is short
 * and plain; large and secret values stay in the tab's memory.
 */
export function screenAddress({ path, query, shop }: Pick<SavedScreen, 'path' | 'query' | 'shop'>) {
  const fields = new URLSearchParams()
  if (shop) fields.set(shopField, shop)
  for (const [name, value] of Object.entries(query)) {
    const text = ['string', 'number', 'boolean'].includes(typeof value) ? String(value) : ''
    if (text && text.length <= 100 && !secret.test(name)) fields.set(name, text)
  }
  const line = fields.toString()
  return `/${path === home && !line ? '' : path}${line && `?${line}`}`
}

export function screenOfAddress({ pathname, search }: { pathname: string; search: string }) {
  const asked = pathname.replace(/^\/+|\/+$/g, '')
  const isHome = !asked.startsWith('pages/') || asked === 'pages/home/home' || asked === home
  const query: Query = Object.fromEntries(new URLSearchParams(search))
  const shop = String(query[shopField] ?? '')
  delete query[shopField]
  return { path: isHome ? home : (asked as ScreenPath), query, shop, isHome }
}
