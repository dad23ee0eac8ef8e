import type { MallProduct, ShopHeader } from '@contract/families/shoppingMall/records'

/** Who looks at whose shop, and what that shop has switched on. */
export interface Situation {
  own: boolean
  /** The viewer: "0" only buys, "1" sells, "2" sells for others. */
  viewer: string
  /** A shop without goods of either kind has no front. */
  front: 'seller' | 'partner' | 'none'
  /** The viewer is an approved partner of this shop. */
  partner: boolean
  /** The shop is an expert's. */
  expert: boolean
  viewerExpert: boolean
  /** Company level of the account that owns the shop in view: "0" head, "88" staff, "3" … */
  level: string
  /** The shop of the company to which the viewer belongs. */
  companyShop: boolean
  discount: boolean
  entrance: boolean
  coupons: boolean
  spaces: boolean
}

export function situationOf(header: ShopHeader): Situation {
  const type = header.isMe ? header.meShopType : header.shopObj.shopType
  const front = type === '1' ? 'seller' : type === '2' ? 'partner' : 'none'
  return {
    own: header.isMe,
    viewer: header.meShopType,
    front,
    partner: header.role === '3',
    expert: header.isExpert,
    viewerExpert: header.meExpert,
    level: header.shopSysLevel,
    companyShop: header.meCompanyShop,
    discount: header.openDiscount,
    entrance: header.openDistributionEntrance,
    coupons: header.openCoupon && front === 'seller',
    spaces: header.openSpace,
  }
}

/** What the page shows beside its goods, and when. */
const sections = {
  follow: ({ own }) => !own,
  chat: ({ own }) => !own,
  messages: ({ own }) => own,
  visitors: ({ own }) => own,
  staffName: ({ own, level }) => own && level === '88',
  groupChat: ({ spaces, expert }) => !spaces && !expert,
  banners: ({ front, expert }) => front === 'seller' && !expert,
  offers: ({ front, discount }) => front === 'partner' || (front === 'seller' && discount),
  recruiting: ({ front, discount, entrance, partner, expert }) =>
    front === 'seller' && discount && entrance && !partner && !expert,
  inviting: ({ own, front }) => own && front === 'partner',
  spaces: ({ spaces }) => spaces,
  coupons: ({ coupons }) => coupons,
  redPacket: ({ coupons, expert }) => coupons && !expert,
  ranking: ({ expert, level }) => !expert && level !== '3',
  newCustomers: ({ own, level }) => own && level === '0',
  priceApplication: ({ own, level }) => !own && level === '0',
  batchCopy: ({ companyShop, viewerExpert, viewer }) =>
    companyShop && !viewerExpert && viewer !== '0',
  backToMyShop: ({ own }) => !own,
} satisfies Record<string, (situation: Situation) => boolean>

export type MallSection = keyof typeof sections

export const mallSections = (situation: Situation) =>
  Object.fromEntries(
    Object.entries(sections).map(([name, shown]) => [name, shown(situation)]),
  ) as Record<MallSection, boolean>

export type CardButton =
  | 'editpro'
  | 'savepro'
  | 'changeLike'
  | 'zhiding'
  | 'updateProductState'
  | 'copypro'
  | 'showPrice'
  | 'sharepro'

/** As they stand on a product's card. */
export const buttonText = (button: CardButton, row: MallProduct) =>
  ({
    editpro: '编辑',
    savepro: '保存',
    changeLike: row.isLike === '0' ? '收藏' : '取消收藏',
    zhiding: row.state === '1' ? '置顶' : '取顶',
    updateProductState: '下架',
    copypro: row.isSync ? '已同步' : '同步',
    showPrice: '价格',
    sharepro: '分享',
  })[button]

interface CardRule {
  viewer: '0' | '1' | '2'
  shop: 'own' | 'supplier' | 'other'
  /** Which of the prices of a row it shows. */
  price: 'price' | 'distributionPrice' | 'marketPrice'
  /** "worth": only where there is a commission. */
  commission: 'never' | 'worth' | 'always'
  beside: 'sharepro' | 'helpta'
  buttons: CardButton[]
}

const ownButtons: CardButton[] = ['savepro', 'zhiding', 'updateProductState', 'showPrice']
const guestButtons: CardButton[] = ['savepro', 'changeLike']

/** The cards of the mall home; a supplier is a shop that has approved the viewer as its partner. */
// prettier-ignore
const cards: CardRule[] = [
  { viewer: '1', shop: 'own', price: 'price', commission: 'worth', beside: 'sharepro', buttons: ['editpro', ...ownButtons] },
  { viewer: '2', shop: 'own', price: 'distributionPrice', commission: 'worth', beside: 'sharepro', buttons: ownButtons },
  { viewer: '0', shop: 'own', price: 'distributionPrice', commission: 'never', beside: 'sharepro', buttons: ownButtons },
  { viewer: '2', shop: 'supplier', price: 'price', commission: 'always', beside: 'helpta', buttons: guestButtons },
  { viewer: '2', shop: 'other', price: 'price', commission: 'never', beside: 'sharepro', buttons: guestButtons },
  { viewer: '1', shop: 'other', price: 'distributionPrice', commission: 'worth', beside: 'sharepro', buttons: [...guestButtons, 'copypro'] },
  { viewer: '0', shop: 'other', price: 'distributionPrice', commission: 'never', beside: 'sharepro', buttons: guestButtons },
]

export interface CardView extends Pick<CardRule, 'price' | 'commission' | 'beside' | 'buttons'> {
  /** A price of the viewer's own level goes before. */
  lower: boolean
  /** Marks special offers. */
  offer: boolean
  /** Tells from which shop a partner's product comes. */
  source: boolean
}

export function cardView(situation: Situation): CardView {
  const { own, viewer, partner, entrance, expert, level, companyShop } = situation
  const shop = own ? 'own' : viewer === '2' && partner && entrance ? 'supplier' : 'other'
  const rule = cards.find((row) => row.viewer === viewer && row.shop === shop) ?? cards.at(-1)!
  const earns = viewer === '1' ? entrance : !partner
  const kept: Partial<Record<CardButton, boolean>> = {
    editpro: level !== '88',
    showPrice: level === '0',
    copypro: companyShop,
  }
  return {
    price: rule.price,
    lower: true,
    offer: rule.price === 'price',
    commission: rule.commission === 'worth' && !earns ? 'never' : rule.commission,
    beside: rule.beside,
    buttons: expert ? [] : rule.buttons.filter((button) => kept[button] ?? true),
    source: own && viewer === '2',
  }
}

interface Priced {
  lowerPrice: string
  marketPrice: string
  price: string
  distributionPrice: string
  priceType: string
  commission: string
}

/** What a card says of money. A hidden price comes empty and shows as "***". */
export function cardMoney(row: Priced, { price, lower, offer, commission }: CardView) {
  const worth = !['', '0'].includes(row.commission)
  return {
    price: (lower && row.lowerPrice) || row[price],
    offer: offer && row.priceType === '2',
    commission:
      commission === 'always' || (commission === 'worth' && worth) ? row.commission : null,
  }
}
