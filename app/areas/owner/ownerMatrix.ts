import type { PlainPath } from '@/shell/routes'

/** What decides which parts of the owner centre an account sees. */
export interface OwnerFacts {
  /** The own shop is in view, not another one. */
  own: boolean
  /** "99" independent, "0" company head, "88" staff, the others: levels of a lower store. */
  sysLevel: string
  /** "" not known yet, "0" no shop type, "1" self-operated seller, "2" partner. */
  meShopType: string
  /** As the summary says. */
  isExpert: boolean
  /** As the mall home last saw it. */
  isMeExpert: boolean
  /** "1": the account belongs to a company. */
  isCompany: string
  mapOpen: boolean
}

/** A fact, or a list of the values that it may have. A list that begins with "not" excludes them. */
type When = {
  [K in keyof OwnerFacts]?: OwnerFacts[K] | readonly OwnerFacts[K][] | readonly ['not', string]
}

const fits = (when: When, facts: OwnerFacts) =>
  Object.entries(when).every(([name, wanted]) => {
    const fact = facts[name as keyof OwnerFacts]
    if (!Array.isArray(wanted)) return fact === wanted
    return wanted[0] === 'not' ? fact !== wanted[1] : wanted.includes(fact)
  })

const lowerStores = ['1.1', '1.2', '1.3', '1.4', '1.5', '1.6', '1.7', '1.8', '1', '2', '3']
const notStaff = ['not', '88'] as const
const seller = '1'
const partner = '2'
const notPartner: When = { meShopType: ['not', partner] }

/** The panels of figures. */
const panels = {
  billing: { own: true, sysLevel: ['not', '3'] },
  customersMoney: { meShopType: seller, isExpert: false },
  goodsMoney: { meShopType: partner },
  bought: { sysLevel: notStaff },
  sold: { own: true, meShopType: seller },
  distributed: { own: true, meShopType: partner },
  fans: { own: true, isExpert: false },
  sales: { own: true, isExpert: false },
} satisfies Record<string, When>

export type OwnerPanel = keyof typeof panels

export const ownerPanels = (facts: OwnerFacts) =>
  new Set((Object.keys(panels) as OwnerPanel[]).filter((name) => fits(panels[name], facts)))

/** Figures that an entry carries as a badge; with a cap, "99+" stands for more than 99. */
const badges = {
  partnerApplications: {},
  invitedCustomers: {},
  newCustomers: { cap: true },
  likes: { cap: true },
  notices: {},
  coupons: {},
  /** A green tick instead of a number. */
  certificates: {},
} satisfies Record<string, { cap?: true }>

export type OwnerBadge = keyof typeof badges

export function badgeText(name: OwnerBadge, figure: number | string | undefined) {
  if (!(Number(figure) > 0)) return ''
  return 'cap' in badges[name] && Number(figure) > 99 ? '99+' : String(figure)
}

export interface OwnerEntry {
  label: string
  /** Where it leads, or what it does. */
  to: PlainPath | 'ownShop' | 'goodsMap'
  badge?: OwnerBadge
  when?: When
}

interface Section {
  /** Below the panels of fans and sales. */
  below?: true
  title: string
  /** For partners. */
  partnerTitle?: string
  when: When
  entries: OwnerEntry[]
}

const album = { label: '产品相册', to: 'pages/my/my' } as const
const notices = { label: '订单消息', to: 'pages/chat/messageOrder', badge: 'notices' } as const
const parcels = { label: '查件码', to: 'pages/order/orderAdminImg' } as const
const qrCode = { label: '推广二维码', to: 'pages/share/qrcode' } as const

const sections: Section[] = [
  {
    title: '合伙人管理',
    partnerTitle: '我申请的店铺',
    when: { own: true, sysLevel: ['99', ...lowerStores] },
    entries: [
      { label: '合伙人设置', to: 'pages/shopMall/person/distribution/setting', when: notPartner },
      { label: '合伙人管理', to: 'pages/shopMall/person/distribution/index', when: notPartner },
      { label: '合伙人订单', to: 'pages/shopMall/person/distribution/order', when: notPartner },
      {
        label: '合伙人申请',
        to: 'pages/shopMall/person/distribution/apply',
        badge: 'partnerApplications',
        when: notPartner,
      },
      { label: '合伙人门槛金设置', to: 'pages/shopMall/person/parterSetting', when: notPartner },
      { label: '合伙人货款充值', to: 'pages/shopMall/person/paymentforgoods', when: notPartner },
      { label: '我分销的店铺', to: 'pages/shopMall/person/apply', when: { meShopType: partner } },
      { label: '我邀请的', to: 'pages/shopMall/person/invite', when: { meShopType: partner } },
      {
        label: '达人设置',
        to: 'pages/shopMall/person/intelligent/intelligentView',
        when: { meShopType: partner },
      },
    ],
  },
  {
    title: '我申请的店铺',
    when: { isMeExpert: true },
    entries: [
      { label: '我分销的店铺', to: 'pages/shopMall/person/upLevel' },
      { label: '邀请达人', to: 'pages/shopMall/person/intelligent/intelligentInvite' },
    ],
  },
  {
    title: '我邀请的',
    when: { sysLevel: '88' },
    entries: [
      {
        label: '我邀请的客户',
        to: 'pages/shopMall/person/staff/staffstore',
        badge: 'invitedCustomers',
      },
      { label: '邀请客户', to: 'pages/shopMall/person/storelower/invite' },
    ],
  },
  {
    title: '客户及员工管理',
    when: { own: true, sysLevel: '0', meShopType: seller },
    entries: [
      { label: '下级店铺管理', to: 'pages/shopMall/person/storelower/storeLevel' },
      {
        label: '合伙人管理',
        to: 'pages/shopMall/person/parterView',
        badge: 'partnerApplications',
      },
      { label: '员工管理', to: 'pages/shopMall/person/staff/staff' },
      { label: '邀请下级', to: 'pages/shopMall/person/storelower/invite' },
      {
        label: '新客户申请',
        to: 'pages/shopMall/person/newCustomer/index',
        badge: 'newCustomers',
      },
    ],
  },
  {
    title: '商品管理',
    when: { sysLevel: notStaff, isExpert: false },
    entries: [
      {
        label: '商品管理',
        to: 'pages/shopMall/person/undercarriage/index',
        when: { own: true },
      },
      {
        label: '库存管理',
        to: 'pages/shopMall/person/stock/index',
        when: { own: true, meShopType: seller },
      },
      { label: '活动区', to: 'pages/shopMall/person/cheatsetting/index', when: { own: true } },
      {
        label: '我的收藏',
        to: 'pages/shopMall/person/collection/index',
        badge: 'likes',
        when: { own: true },
      },
      {
        label: '批量管理',
        to: 'pages/home/batch/batchHome',
        when: { own: true, meShopType: seller },
      },
      { ...album, when: { own: true } },
      {
        label: '返回我的店铺',
        to: 'ownShop',
        when: { own: false, meShopType: [seller, partner] },
      },
    ],
  },
  {
    below: true,
    title: '我的服务',
    when: { own: true, sysLevel: '88' },
    entries: [notices, qrCode, parcels, album],
  },
  {
    below: true,
    title: '设置',
    when: { own: true, sysLevel: notStaff, isExpert: false },
    entries: [
      { label: '运费设置', to: 'pages/order/orderAdminPostage', when: { meShopType: seller } },
      parcels,
      { label: '店铺布局', to: 'pages/shopMall/person/contorl', when: { meShopType: seller } },
      { label: '人气排行', to: 'pages/shopMall/person/ranking', when: { meShopType: seller } },
    ],
  },
  {
    below: true,
    title: '消息管理',
    when: { sysLevel: notStaff, isExpert: false },
    entries: [
      notices,
      { label: '控货系统', to: 'goodsMap', when: { own: true, mapOpen: true } },
      {
        label: '资质证照',
        to: 'pages/shopMall/person/certificate',
        badge: 'certificates',
        when: { own: true, meShopType: seller },
      },
    ],
  },
  {
    below: true,
    title: '店铺活动',
    when: { own: true, sysLevel: notStaff, meShopType: seller, isExpert: false },
    entries: [
      { label: '价格设置', to: 'pages/shopMall/person/priceSetting' },
      {
        label: '优惠券设置',
        to: 'pages/shopMall/person/sendCoupon/index',
        when: { isCompany: '1' },
      },
      { label: '抽奖设置', to: 'pages/shopMall/person/raffleSetting' },
      { label: '裂变优惠券设置', to: 'pages/shopMall/person/couponSetting' },
      {
        label: '达人设置',
        to: 'pages/shopMall/person/intelligent/intelligentView',
        when: { sysLevel: ['not', '99'] },
      },
    ],
  },
  {
    below: true,
    title: '我的服务',
    when: { sysLevel: notStaff },
    entries: [
      { ...qrCode, when: { own: true, meShopType: [seller, partner] } },
      { label: '我的优惠券', to: 'pages/shopMall/person/coupon', badge: 'coupons' },
      { label: '意见反馈', to: 'pages/shopMall/person/feedback', when: { own: true } },
      {
        label: '我的上级',
        to: 'pages/shopMall/person/upLevel',
        when: { own: true, sysLevel: lowerStores },
      },
      { ...album, when: { own: true, isExpert: true } },
    ],
  },
]

export interface OwnerSection {
  title: string
  below: boolean
  entries: OwnerEntry[]
}

/** The sections that an account sees, each with its entries; a section may have none. */
export const ownerSections = (facts: OwnerFacts): OwnerSection[] =>
  sections
    .filter(({ when }) => fits(when, facts))
    .map(({ title, partnerTitle, below = false, entries }) => ({
      title: (facts.meShopType === partner && partnerTitle) || title,
      below,
      entries: entries.filter(({ when = {} }) => fits(when, facts)),
    }))
