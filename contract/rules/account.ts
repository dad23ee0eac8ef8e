import type { ShopHeader } from '../families/shoppingMall/records'

/** The codes by which records tell who somebody is. Only this module and the database read them. */
export interface AccountCodes {
  /** "1" sells its own products, "2" those of others; whoever has neither only buys. */
  shopType: string
  /** "99" alone, "0" head of a company, "88" its staff; anything else is a level below a company. */
  sysLevel: string
  companyId: string
  /** The shop whose products it sells or takes over; its own for a head. */
  jumpShopId: string
  isExpert: boolean
  /** Its owner has given the account up, or it is erased by now. */
  isGone?: boolean
}

/** The kinds of accounts. A head, a store and staff sell as a seller does; who is gone may do nothing. */
export type AccountKind =
  'buyer' | 'seller' | 'partner' | 'expert' | 'head' | 'store' | 'staff' | 'gone'

export interface Account {
  userId: string
  kind: AccountKind
  /** The shop for which it acts: the company's for staff, else its own. */
  shopId: string
  /** The shop above its own, whose products it may sell or take over; "" where there is none. */
  upperId: string
  /** The shop whose products its front shows: the company for staff, the shop above for an expert. */
  frontId: string
  companyId: string
  /** The code of its level below a company, which decides on its prices; "" for no level. */
  level: string
  /** At the level where shops write no bills and have no ranking. */
  lowest: boolean
}

/** Shops with products of their own, and those that sell for others; with the codes of the wire. */
export const shopTypes = { seller: '1', partner: '2' } as const
export type ShopType = keyof typeof shopTypes
export type ShopTypeCode = (typeof shopTypes)[ShopType]

/** Whoever has none only buys. */
export const hasShop = ({ shopType }: Pick<AccountCodes, 'shopType'>) =>
  shopType === shopTypes.seller || shopType === shopTypes.partner

function kindOf({ shopType, sysLevel, isExpert, isGone }: Partial<AccountCodes>): AccountKind {
  if (isGone) return 'gone'
  if (sysLevel === '88') return 'staff'
  if (isExpert) return 'expert'
  if (shopType === shopTypes.partner) return 'partner'
  if (shopType !== shopTypes.seller) return 'buyer'
  if (sysLevel === '0') return 'head'
  return levelOf(sysLevel) ? 'store' : 'seller'
}

const levelOf = (sysLevel = '') => (['', '99', '0', '88'].includes(sysLevel) ? '' : sysLevel)

export function accountOf(codes: Partial<AccountCodes> & { userId: string }): Account {
  const { userId, sysLevel, companyId = '', jumpShopId = '' } = codes
  const kind = kindOf(codes)
  const shopId = (kind === 'staff' && companyId) || userId
  return {
    userId,
    kind,
    shopId,
    upperId: [jumpShopId, companyId].find((id) => id && id !== userId) ?? '',
    frontId: (kind === 'expert' && jumpShopId) || shopId,
    companyId,
    level: levelOf(sysLevel),
    lowest: sysLevel === '3',
  }
}

/** What stands above somebody; a company's own id for its head. */
export interface Above {
  /** The shop whose products they sell or take over. */
  upperId?: string
  companyId?: string
  /** The code of a store's level there. */
  level?: string
  /** The company's own name for its staff. */
  staffName?: string
}

const types: Record<Exclude<AccountKind, 'gone'>, string> = {
  buyer: '0',
  seller: shopTypes.seller,
  partner: shopTypes.partner,
  expert: shopTypes.partner,
  head: shopTypes.seller,
  store: shopTypes.seller,
  staff: shopTypes.seller,
}
const levels: Partial<Record<AccountKind, string>> = { head: '0', staff: '88', expert: '3' }

/** The codes by which `accountOf` finds such an account again. */
export const codesOf = (
  kind: keyof typeof types,
  { upperId = '', companyId = '', level = '99', staffName = '' }: Above = {},
) => ({
  shopType: types[kind],
  sysLevel: levels[kind] ?? level,
  companyId,
  jumpShopId: upperId,
  isExpert: kind === 'expert',
  staffName,
})

/** The account of a shop's owner, as its header tells. */
export const ownerOf = ({ shopObj, shopSysLevel, shopCompanyId, isExpert }: ShopHeader) =>
  accountOf({
    userId: shopObj.id,
    shopType: shopObj.shopType,
    sysLevel: shopSysLevel,
    companyId: shopCompanyId,
    isExpert,
  })

interface Rule {
  who: readonly AccountKind[]
  /** The words for the others, for all of them or for each kind. */
  refusal?: string | Partial<Record<AccountKind, string>>
}

const ownGoods =
  '您已经是自营商城卖家，不能申请其它合伙人，如需切换为分销卖家，请前往app我的商城个人中心 切换身份'

const table = {
  /** Publishes products in the shop for which it acts, and changes them. */
  publish: {
    who: ['seller', 'head', 'store', 'staff'],
    refusal: {
      buyer: '您还没有开通店铺，无法创建发布商品',
      partner: '合伙人无法创建发布商品',
      expert: '达人无法创建发布商品',
    },
  },
  /** Decides how a shop with products of its own sells: special offers, freight, coupons, documents. */
  manage: {
    who: ['seller', 'head', 'store'],
    refusal: { staff: '店铺由公司设置，员工不能修改' },
  },
  /** Changes the categories, which the mall shares with everybody's album. */
  categories: {
    who: ['buyer', 'seller', 'partner', 'expert', 'head', 'store'],
    refusal: '分类由公司设置，员工不能修改',
  },
  /** Finds its wallet, purchases and coupons in the owner centre; staff have theirs in the album's. */
  ownMoney: { who: ['buyer', 'seller', 'partner', 'expert', 'head', 'store'] },
  /** Runs a front with products of either kind, and hears of its orders. */
  ownFront: {
    who: ['buyer', 'seller', 'partner', 'head', 'store'],
    refusal: { expert: '达人无法管理商品' },
  },
  /** Sells the products of others for a commission. */
  resell: { who: ['partner', 'expert'], refusal: '您还不是合伙人' },
  /** Becomes a partner: whoever sells products of its own would lose them. */
  join: {
    who: ['buyer', 'partner'],
    refusal: {
      seller: ownGoods,
      head: ownGoods,
      store: ownGoods,
      expert: '您当前的身份不能申请合伙人',
      staff: '当前员工状态,无法申请合伙人',
    },
  },
  /** Has a programme for experts; a partner pays them out of the own commission. */
  leadExperts: {
    who: ['seller', 'head', 'store', 'partner'],
    refusal: { staff: '店铺由公司设置，员工不能修改' },
  },
  /** Becomes an expert, who has no goods and no goods money. */
  joinExperts: { who: ['buyer'], refusal: '您当前的身份不能申请达人' },
  /** Works for a company, which gets all that they sell. */
  work: { who: ['buyer'], refusal: '该手机号已注册并开通店铺，不能添加为员工' },
  /** May still join a shop in another role, as long as nothing has happened in its own. */
  becomeOther: { who: ['seller', 'partner'] },
  /** Gives up the goods of others for its own, or its own for theirs. */
  switchType: { who: ['seller', 'partner', 'expert'], refusal: '您当前的身份不能切换' },
  /** Takes partners. A head does so beside its staff and stores. */
  recruit: { who: ['buyer', 'seller', 'store'] },
  /** Has staff, lower stores and levels of prices, and lets new customers in. */
  company: { who: ['head'], refusal: { staff: '请联系公司总部设置' } },
  /** Becomes a store below a company, and keeps its goods. */
  joinCompany: {
    who: ['buyer', 'seller'],
    refusal: {
      head: '公司总部不能成为下级店铺',
      staff: '公司员工不能成为下级店铺',
      store: '已经是公司的下级店铺',
      partner: '合伙人不能成为下级店铺',
      expert: '达人不能成为下级店铺',
    },
  },
  /** Shares the business of a company: one book of bills, one list of customers who apply. */
  companyBusiness: { who: ['head', 'staff'] },
} as const satisfies Record<string, Rule>

/** The rights of accounts: the server refuses by them, and the app doesn't offer what is refused. */
export type Right = keyof typeof table
export const rights: Record<Right, Rule> = table

export const may = (kind: AccountKind, right: Right) => rights[right].who.includes(kind)

/** To whoever begins something with an account that was given up. */
export const isGoneWords = '该用户已注销'

/** Why an account may not; "" where it may. Of several rights any will do. */
export function refusalOf(kind: AccountKind, ...any: Right[]): string {
  if (any.some((right) => may(kind, right))) return ''
  if (kind === 'gone') return isGoneWords
  const { refusal } = rights[any[0]!]
  const words = typeof refusal === 'object' ? refusal[kind] : refusal
  return words ?? '您没有权限进行此操作'
}

/** The owner of the products that a shop of this kind lists. */
export function productsOf(kind: AccountKind) {
  if (may(kind, 'publish')) return 'own'
  return may(kind, 'resell') ? 'others' : 'none'
}
