/** The fields of a link besides its code. `bindId` is who shared it, or the shop where it was shared. */
export type LinkKeys = Record<string, string>

/** A screen of the app, without its "pages/". */
interface SharedScreen {
  path: string
  /** The shop in view there. */
  shop?: string
  query?: LinkKeys
}
type Opens = (keys: LinkKeys) => SharedScreen | undefined

/** Into a group or a team. The screen says so where an invitation has no key, or one that has ended. */
const invitation =
  (path: 'share/joinGroup' | 'share/joinTeam'): Opens =>
  ({ teamId, id = teamId, key }) =>
    id ? { path, query: { id, ...(key && { key }) } } : undefined
export const invitationEnded = '该邀请已失效，请联系群主'

const front: Opens = ({ id, bindId }) => ({ path: 'shopMall/index', shop: id ?? bindId })

/** Everything that can be shared: the code of its links, and what they open. Without it the link is lost. */
const kinds = {
  post: [1, ({ id, bindId }) => id && { path: 'home/detail', shop: bindId, query: { id } }],
  album: [2, ({ bindId, id = bindId }) => id && { path: 'home/others', shop: id, query: { id } }],
  // Of an album, or of a mall front; several categories of the latter have only their names.
  category: [
    3,
    ({ id: owner, bindId: shop, type = '', labelIds: id, name }) => {
      if (!name) return { path: 'shopMall/categroup/index', shop }
      if (owner && ['1', '2'].includes(type)) {
        const query = { id: owner, name, type, ...(id && { lid: id }) }
        return { path: 'home/classify', shop: owner, query }
      }
      return { path: 'shopMall/categroup/catemain', shop, query: { ...(id && { id }), name } }
    },
  ],
  product: [
    4,
    ({ id, bindId }) => id && { path: 'shopMall/cheap/pro_detail', shop: bindId, query: { id } },
  ],
  /** A seller's physical stores. */
  store: [5, ({ id }) => id && { path: 'shopMall/chatwith/otherStore', shop: id, query: { id } }],
  front: [6, front],
  order: [7, ({ id }) => id && { path: 'shopMall/order/orderinfo', query: { id, forwarded: '1' } }],
  afterSale: [8, ({ id }) => id && { path: 'shopMall/order/aftersaleInfo_buy', query: { id } }],
  cart: [
    9,
    ({ id: buyerId, sellId: sellerId }) =>
      buyerId && sellerId
        ? { path: 'shopMall/shopCar/shared', query: { buyerId, sellerId } }
        : { path: 'shopMall/index', shop: sellerId },
  ],
  storeByPhone: [
    10,
    ({ bindId: id }) => id && { path: 'shopMall/chatwith/otherStore', shop: id, query: { id } },
  ],
  team: [11, invitation('share/joinTeam')],
  offers: [12, ({ id, bindId }) => ({ path: 'shopMall/cheap/index', shop: id ?? bindId })],
  partner: [14, ({ id }) => id && { path: 'shopMall/wantjoin', shop: id, query: { types: '2' } }],
  /** Whoever shared it is rewarded once somebody joins. */
  companyPartner: [
    15,
    ({ id: inviteShopUserId, inviteUserId = inviteShopUserId! }) =>
      inviteShopUserId && {
        path: 'shopMall/tojoin',
        shop: inviteShopUserId,
        query: { inviteShopUserId, inviteUserId },
      },
  ],
  teamPacket: [
    16,
    ({ id, teamActivityId = '' }) => ({
      path: 'shopMall/redPacket',
      shop: id,
      query: { teamActivityId },
    }),
  ],
  /** From a shop, and from a friend. */
  sentCoupon: [17, ({ pushId }) => pushId && { path: 'share/coupon', query: { pushId } }],
  coupon: [18, ({ couponId }) => couponId && { path: 'share/coupon', query: { couponId } }],
  lowerStore: [19, ({ id, code }) => id && code && { path: 'share/joinStore', query: { code } }],
  ranking: [20, ({ id }) => id && { path: 'shopMall/person/ranking', shop: id }],
  bill: [21, ({ xsId, key }) => xsId && key && { path: 'share/bill', query: { xsId, key } }],
  allocation: [
    22,
    ({ id, teamId }) => teamId && { path: 'changepro/index', shop: id, query: { teamId } },
  ],
  expert: [
    23,
    ({ id: inviteShopUserId, inviteUserId = inviteShopUserId! }) =>
      inviteShopUserId && {
        path: 'shopMall/person/intelligent/joinpartner',
        shop: inviteShopUserId,
        query: { inviteShopUserId, inviteUserId },
      },
  ],
} satisfies Record<string, [code: number, opens: (keys: LinkKeys) => SharedScreen | '' | undefined]>
type SharedKind = keyof typeof kinds

const byCode = new Map(Object.values(kinds).map(([code, opens]) => [String(code), opens as Opens]))

/** An order of posts: its customer's own, or by a key where they have no account. */
const sentOrder: Opens = ({ id, key }) => {
  const keys: LinkKeys = { ...(id && { id }), ...(key && { key }) }
  return keys.id
    ? { path: key ? 'share/order' : 'order/orderDetailPurchase', query: keys }
    : undefined
}

/** Pages of the mini program with an address of their own. */
const pages = {
  'pagest/order/orderDetail': sentOrder,
  'pagest/order/orderSearch': ({ bindId: id }) =>
    id ? { path: 'share/parcels', query: { id } } : { path: 'order/orderListPurchase' },
  // An invitation to follow.
  'pagest/home/other': ({ ids: shop }) => ({ path: 'shopMall/index', shop }),
  // A space, behind its question where it has one.
  'pagest/home/spaces': ({ bindId: id, id: photoid = '' }) =>
    id && { path: 'home/otherSpace', shop: id, query: { id, share: '1', photoid } },
  'pages/shopCar/shopCarByShare': ({ key }) => key && { path: 'shopCar/shared', query: { key } },
  'pagesnew/likeShare': ({ shareId: id, name = '' }) =>
    id && { path: 'share/list', query: { id, name } },
  'pages/share/joinGroup': invitation('share/joinGroup'),
  'pages/share/joinTeam': invitation('share/joinTeam'),
  'map/index': () => ({ path: 'shopMall/map/index' }),
} satisfies Record<string, (keys: LinkKeys) => SharedScreen | '' | undefined>
type SharedPage = keyof typeof pages
const byPage = new Map(Object.entries(pages) as [string, Opens][])

/** Values travel as they are; only what would end one early is encoded. */
const pairsOf = (keys: LinkKeys) =>
  Object.entries(keys).map(
    ([key, value]) => `${key}=${value.replace(/[%&#+?=]/g, encodeURIComponent)}`,
  )

/** The query of a link, its keys in the order in which they are given. */
export const shareQuery = (kind: SharedKind, keys: LinkKeys) =>
  [`share=${kinds[kind][0]}`, ...pairsOf(keys)].join('&')

/** What a mini-program card opens: most of them the home, which reads such a query. */
export const cardPath = (query: string) => `pages/home/home?${query}`
export const cardPage = (page: SharedPage, keys: LinkKeys) => `${page}?${pairsOf(keys).join('&')}`

/** The same link for the web. */
export function sharePage(path: string, origin: string) {
  const [page, ...query] = path.split('?')
  const named = page === 'pages/home/home' ? '' : `page=${page}&`
  return `${origin}/static/share/?${named}${query.join('?')}`
}

/** The text of a QR code. "qr_qr" stands for "&", so that it survives as one value of a query. */
export const codeText = (query: string, origin: string) =>
  `${origin}/static/share/?${query.replaceAll('&', 'qr_qr').replace(/[^!-~]+/g, encodeURIComponent)}`

export const decoded = (text: string) => {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** A share record has the pictures or texts of several products in one field. */
const between = 'tzrw_jc_tzrw'
export const inRecord = (parts: string[]) => parts.join(between)
export const ofRecord = (joined: string) => joined.split(between).filter(Boolean)

/** The fields of a shared link, whatever joins its pairs. */
export function linkKeysOf(search: string) {
  const pairs = search.replace(/^\?/, '').replaceAll('qr_qr', '&').split('&')
  const keys: LinkKeys = {}
  for (const pair of pairs) {
    const [key, ...value] = pair.split('=')
    if (key && value.join('=')) keys[key] = decoded(value.join('='))
  }
  return keys
}

function openerOf({ page, share }: LinkKeys) {
  if (page) return byPage.get(page)
  return share ? byCode.get(share) : front
}

/** The app's address for a link; of one that says nothing that we know, an address that says so. */
export function linkAddress(keys: LinkKeys) {
  const { path, shop, query } = openerOf(keys)?.(keys) || { path: 'share/unknown' }
  const fields = new URLSearchParams({ ...(shop && { in: shop }), ...query })
  return `/pages/${path}${fields.size ? `?${fields}` : ''}`
}

/** A long name is cut, so that what follows it still has room. */
export function shortName(name: string, most: number) {
  const characters = [...name]
  return characters.length > most ? `${characters.slice(0, most).join('')}...` : name
}
