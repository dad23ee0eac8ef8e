import type { ShopHeader } from '@contract/families/shoppingMall/records'
import {
  productsOf,
  may,
  ownerOf,
  refusalOf,
  type Account,
  type AccountKind,
} from '@contract/rules/account'
import type { Product } from '@/areas/products/productWords'

/** A viewer, a shop and its switches: all that decides on what the home shows. */
export interface Situation {
  own: boolean
  viewer: AccountKind
  /** The kind of account that owns the shop. */
  shop: AccountKind
  /** The viewer sells for another shop, and may invite others to do so. */
  supplied: boolean
  /** The viewer is an approved partner of this shop. */
  partner: boolean
  /** The shop stands at the lowest level below a company. */
  lowest: boolean
  /** The shop of the company to which the viewer belongs. */
  companyShop: boolean
  discount: boolean
  /** The special-offer zone has goods. */
  stocked: boolean
  entrance: boolean
  /** The shop takes partners. */
  programme: boolean
  coupons: boolean
  teamPacket: boolean
  spaces: boolean
}

/** The viewer's codes, as the header of a shop tells them. */
export function codesOf(header: ShopHeader) {
  const { meShopType: shopType, meExpert: isExpert } = header
  if (!header.isMe) return { shopType, isExpert }
  const { shopSysLevel: sysLevel, shopCompanyId: companyId, jumpShopId, staffName } = header
  return { shopType, isExpert, sysLevel, companyId, jumpShopId, staffName }
}

/** The shop stands below a company. */
export const isOfCompany = (header?: ShopHeader) => header?.shopIsCompany === '1'

export const bannersOf = (header?: ShopHeader) =>
  header?.backgroundImage.split(',').filter(Boolean) ?? []

export function situationOf(header: ShopHeader, viewer: Account): Situation {
  const owner = header.isMe ? viewer : ownerOf(header)
  return {
    own: header.isMe,
    viewer: viewer.kind,
    shop: owner.kind,
    supplied: viewer.upperId !== '',
    partner: header.role === '3',
    lowest: owner.lowest,
    companyShop: header.meCompanyShop,
    discount: header.openDiscount,
    stocked: header.hasOffers,
    entrance: header.openDistributionEntrance,
    programme: header.shopObj.openDistribution === '1',
    coupons: header.openCoupon && may(owner.kind, 'publish'),
    teamPacket: header.hasTeamPacket,
    spaces: header.openSpace,
  }
}

/** Others would be refused, whatever they have in their own shop. */
const mayJoin = (viewer: AccountKind) => !refusalOf(viewer, 'join', 'becomeOther')

/** The parts of the page beside its products, each with its condition. */
const sections = {
  follow: ({ own }) => !own,
  chat: ({ own }) => !own,
  messages: ({ own }) => own,
  visitors: ({ own }) => own,
  staffName: ({ own, shop }) => own && shop === 'staff',
  groupChat: ({ spaces, shop }) => !spaces && shop !== 'expert',
  banners: ({ shop }) => may(shop, 'publish'),
  offers: ({ own, shop, discount, stocked }) =>
    (own || stocked) && (may(shop, 'resell') || (may(shop, 'publish') && discount)),
  recruiting: ({ own, viewer, shop, discount, entrance, programme, partner }) =>
    may(shop, 'publish') &&
    discount &&
    entrance &&
    (own ? may(viewer, 'manage') : programme && !partner && mayJoin(viewer)),
  inviting: ({ own, shop, supplied }) => own && shop === 'partner' && supplied,
  spaces: ({ spaces }) => spaces,
  coupons: ({ coupons }) => coupons,
  redPacket: ({ coupons, teamPacket }) => coupons && teamPacket,
  ranking: ({ shop, lowest }) => shop !== 'expert' && !lowest,
  newCustomers: ({ own, shop }) => own && may(shop, 'company'),
  priceApplication: ({ own, shop }) => !own && may(shop, 'company'),
  batchCopy: ({ companyShop, viewer }) => companyShop && !['buyer', 'expert'].includes(viewer),
  backToMyShop: ({ own }) => !own,
} satisfies Record<string, (situation: Situation) => boolean>

export type MallSection = keyof typeof sections

export const mallSections = (situation: Situation) =>
  Object.fromEntries(
    Object.entries(sections).map(([name, shown]) => [name, shown(situation)]),
  ) as Record<MallSection, boolean>

/** The buttons above a shop's products; banners, coupons and categories have their own events. */
export type FrontTap =
  | ('back' | 'home' | 'contact' | 'certificate' | 'follow' | 'messages' | 'chat' | 'visitors')
  | ('share' | 'search' | 'group' | 'apply' | 'newCustomers' | 'redPacket' | 'retry' | 'payHelp')
  | ('offers' | 'recruiting' | 'inviting' | 'spaces')
  | ('size' | 'pictures' | 'album' | 'ranking' | 'forward' | 'copy')

export type CardButton =
  'edit' | 'save' | 'like' | 'pin' | 'unlist' | 'copy' | 'showPrice' | 'share' | 'sellFor'

/** As they stand on a product's card. */
export const buttonText = (button: CardButton, row: Product) =>
  ({
    edit: '编辑',
    save: '保存',
    like: row.isLike ? '取消收藏' : '收藏',
    pin: row.state === 'pinned' ? '取顶' : '置顶',
    unlist: '下架',
    copy: row.isSync ? '已同步' : '同步',
    showPrice: '价格',
    share: '分享',
    sellFor: row.isSync ? '已分销' : '帮TA卖',
  })[button]

interface CardRule {
  /** Whose products the viewer sells. */
  sells: ReturnType<typeof productsOf>
  shop: 'own' | 'supplier' | 'other'
  /** Marks special offers. */
  offer: boolean
  /** "worth": only where there is a commission. */
  commission: 'never' | 'worth' | 'always'
  /** How it is passed on, first of the buttons. */
  first: 'share' | 'sellFor'
  buttons: CardButton[]
}

const ownButtons: CardButton[] = ['save', 'pin', 'unlist', 'showPrice']
const guestButtons: CardButton[] = ['save', 'like']

/** The cards of the mall home; a supplier is a shop that has approved the viewer as its partner. */
// prettier-ignore
const cards: CardRule[] = [
  { sells: 'own', shop: 'own', offer: true, commission: 'worth', first: 'share', buttons: ['edit', ...ownButtons] },
  { sells: 'others', shop: 'own', offer: false, commission: 'worth', first: 'share', buttons: ownButtons },
  { sells: 'none', shop: 'own', offer: false, commission: 'never', first: 'share', buttons: ownButtons },
  { sells: 'others', shop: 'supplier', offer: true, commission: 'always', first: 'sellFor', buttons: guestButtons },
  { sells: 'others', shop: 'other', offer: true, commission: 'never', first: 'share', buttons: guestButtons },
  { sells: 'own', shop: 'other', offer: false, commission: 'never', first: 'share', buttons: [...guestButtons, 'copy'] },
  { sells: 'none', shop: 'other', offer: false, commission: 'never', first: 'share', buttons: guestButtons },
]

export interface CardView extends Pick<CardRule, 'offer' | 'commission' | 'first' | 'buttons'> {
  /** Tells from which shop a partner's product comes. */
  source: boolean
}

export function cardView(situation: Situation): CardView {
  const { own, viewer, partner, entrance, companyShop } = situation
  const sells = productsOf(viewer)
  const supplies = sells === 'others' && partner && entrance
  const others = supplies ? 'supplier' : 'other'
  const shop = own ? 'own' : others
  const rule = cards.find((row) => row.sells === sells && row.shop === shop) ?? cards.at(-1)!
  const earns = sells === 'own' ? entrance : !partner
  const kept: Partial<Record<CardButton, boolean>> = {
    edit: viewer !== 'staff',
    showPrice: may(viewer, 'company'),
    copy: companyShop,
  }
  return {
    offer: rule.offer,
    commission: rule.commission === 'worth' && !earns ? 'never' : rule.commission,
    first: rule.first,
    buttons:
      situation.shop === 'expert' ? [] : rule.buttons.filter((button) => kept[button] ?? true),
    source: own && sells === 'others',
  }
}

type Priced = Pick<Product, 'lowerPrice' | 'price' | 'priceType' | 'commission'>

/** What the viewer pays and earns. A hidden price comes empty and shows as "***". */
export function cardMoney(row: Priced, { offer, commission }: CardView) {
  const worth = !['', '0'].includes(row.commission)
  return {
    price: row.lowerPrice || row.price,
    offer: offer && row.priceType === 'offer',
    commission:
      commission === 'always' || (commission === 'worth' && worth) ? row.commission : null,
  }
}
