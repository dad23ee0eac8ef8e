/*
 * Decides what an account sees in the owner centre: panels of figures, and sections with their
 * entries. The tables hold conditions as data and `fits` judges them all against the same facts. A
 * section is judged first and its entries after it, so an entry can narrow its section's condition
 * but not widen it. Panels have a second way in: `leftOpen` names those with something unfinished,
 * and a name listed in `running` shows in the own shop even where the rights don't give it.
 */
import type { MallUserInfo, OrderCounters } from '@contract/families/shoppingMall/owner'
import { may, type Account, type AccountKind, type Right } from '@contract/rules/account'
import type { PlainPath } from '@/shell/routes'

/** The facts that decide which parts of the owner centre an account sees. */
export interface OwnerFacts {
  /** The own shop is in view, not another one. */
  own: boolean
  /**
   * Only what `fits` reads is asked for: the kind leads to the rights, an empty level means that
   * the account doesn't stand below a company.
   */
  account: Pick<Account, 'kind' | 'level' | 'lowest'>
  /**
   * Matters to the goods map entry alone; no panel or section asks for it.
   */
  mapOpen: boolean
  /** Panels with something left to be ended or spent. */
  running: readonly OwnerPanel[]
}

/**
 * A condition in which each field left out asks nothing and all those given must hold; `{}`
 * therefore fits everybody.
 */
interface When {
  /**
   * False is a demand too: another shop must be in view. Leave it out where both will do.
   */
  own?: boolean
  /** Any of these rights. */
  may?: readonly Right[]
  /**
   * One match is enough, as with the rights. An empty list, here or there, would fit nobody, which
   * isn't the same as leaving it out.
   */
  kinds?: readonly AccountKind[]
  /** Stands at a level below a company. */
  lower?: true
  /**
   * Can only shut the lowest stores out; there is no way to ask for them alone.
   */
  lowest?: false
  mapOpen?: true
}

/**
 * `own` and `lowest` are compared with undefined because false is a meaningful value there; a
 * plain truth test would show "返回我的店铺" in the own shop as well. Example: staff in the own shop
 * lack "ownFront" but have "publish", and as one right of the list is enough, they see the panel
 * of fans.
 */
const fits = ({ own, may: rights, kinds, lower, lowest, mapOpen }: When, facts: OwnerFacts) =>
  (own === undefined || own === facts.own) &&
  (!rights || rights.some((right) => may(facts.account.kind, right))) &&
  (!kinds || kinds.includes(facts.account.kind)) &&
  (!lower || facts.account.level !== '') &&
  (lowest === undefined || !facts.account.lowest) &&
  (!mapOpen || facts.mapOpen)

/** The panels of figures. */
const panels = {
  billing: { own: true, lowest: false },
  customersMoney: { may: ['publish'] },
  goodsMoney: { may: ['resell'] },
  bought: { may: ['ownMoney'] },
  sold: { own: true, may: ['publish'] },
  distributed: { own: true, may: ['resell'] },
  fans: { own: true, may: ['ownFront', 'publish'] },
  sales: { own: true, may: ['ownFront', 'publish'] },
} satisfies Record<string, When>

/**
 * Taken from the keys of the table, so a new panel needs only its line there. The order of the
 * lines is also the order in which `ownerPanels` gives the names.
 */
type OwnerPanel = keyof typeof panels

/**
 * The counters are compared as text: anything other than exactly "0" in one of the four counts as
 * running.
 */
const isRunning = ({ payNum, deliverNum, receivingNum, saleAfterNum }: OrderCounters) =>
  [payNum, deliverNum, receivingNum, saleAfterNum].some((num) => num !== '0')

/**
 * What `leftOpen` judges by. The summary is partial: counters that aren't there add no panel.
 */
interface Left {
  summary: Partial<MallUserInfo>
  /**
   * An amount as text. "0.00" and an empty text both turn into 0 and count as nothing left.
   */
  goodsMoney: string
  /**
   * Opens the panel of goods money even when the goods money itself is used up: "0" with a fee of
   * "30" still gives "goodsMoney".
   */
  agencyFee: string
}
/**
 * Gives the names for `running` in the facts. The `as const` keeps them from widening to plain
 * strings, which `OwnerPanel` wouldn't accept.
 */
export const leftOpen = ({ summary, goodsMoney, agencyFee }: Left) => [
  ...(summary.salesOrder && isRunning(summary.salesOrder) ? ['sold' as const] : []),
  ...(summary.distributionOrder && isRunning(summary.distributionOrder)
    ? ['distributed' as const]
    : []),
  ...(Number(goodsMoney) || Number(agencyFee) ? ['goodsMoney' as const] : []),
]

/**
 * A shop that was of another type ends the orders from then, and spends its goods money; the agency fee comes
 * back with what it buys there.
 */
export const ownerPanels = (facts: OwnerFacts) =>
  new Set(
    (Object.keys(panels) as OwnerPanel[]).filter(
      (name) => fits(panels[name], facts) || (facts.own && facts.running.includes(name)),
    ),
  )

/** Figures that an entry carries as a badge; with a cap, "99+" stands for more than 99. */
const badges = {
  partnerApplications: {},
  invitedCustomers: {},
  newCustomers: { cap: true },
  likes: { cap: true },
  notices: {},
  coupons: {},
  /** Goods of the album that are paid and wait to be sent. */
  albumOrders: { cap: true },
  /** A green tick instead of a number. */
  certificates: {},
} satisfies Record<string, { cap?: true }>

/**
 * The names that entries may carry and that `badgeText` looks up, so an entry can't point to a
 * badge missing from the table.
 */
export type OwnerBadge = keyof typeof badges

export function badgeText(name: OwnerBadge, figure: number | string | undefined) {
  // Written as "not above 0" so that undefined or a text that is no number, both NaN here, also
  // end in no badge; a test for "0 or less" would let them through.
  if (!(Number(figure) > 0)) return ''
  // For "likes" 99 stays "99" and 100 becomes "99+"; for "notices", which has no cap, 120 stays
  // "120".
  return 'cap' in badges[name] && Number(figure) > 99 ? '99+' : String(figure)
}

export interface OwnerEntry {
  /**
   * Also the key of its icon in `entryIcons`, so both must change together. The same label may
   * stand in several sections, as "达人设置" does, and then shares the icon.
   */
  label: string
  /** The screen that it opens, or a deed. */
  to: PlainPath | 'ownShop' | 'goodsMap'
  badge?: OwnerBadge
  /**
   * Left out, the section's condition alone decides.
   */
  when?: When
}

type Tone = '' | 'tone-amber' | 'tone-blue' | 'tone-green' | 'tone-violet' | 'tone-rose'

interface Section {
  /** Below the panels of fans and sales. */
  below?: true
  title: string
  /** For partners. */
  partnerTitle?: string
  /** The colour of its icons; neighbours have different ones. */
  tone: Tone
  /**
   * Judged before the entries; if it fails, none of them is looked at.
   */
  when: When
  /**
   * In the order in which they are shown. If none of them fits, the whole section is dropped.
   */
  entries: OwnerEntry[]
}

/**
 * This entry and the five below stand in more than one section, so each is written once. A section
 * that needs another condition spreads the entry and sets `when` anew.
 */
const album = { label: '产品相册', to: 'pages/my/my', badge: 'albumOrders' } as const
const notices = { label: '订单消息', to: 'pages/chat/messageOrder', badge: 'notices' } as const
const parcels = { label: '查件码', to: 'pages/order/orderAdminImg' } as const
const help = { label: '帮助中心', to: 'pages/home/tutorialMessage' } as const
/**
 * A new `when` replaces this one whole. The expert's section therefore spreads the old condition
 * into its own; otherwise the entry would lose its demands for the own shop and an open map.
 */
const goodsMap = { label: '控货系统', to: 'goodsMap', when: { own: true, mapOpen: true } } as const
const qrCode = { label: '推广二维码', to: 'pages/share/qrcode' } as const

/**
 * Shown in this order. Two sections are titled "我的服务", one for staff and one for accounts with
 * "ownMoney", which staff lack, so nobody gets both. The kind "head" is absent from the first
 * section because the company's section has its own "合伙人管理" entry.
 */
const sections: Section[] = [
  {
    title: '合伙人管理',
    partnerTitle: '我申请的店铺',
    tone: '',
    when: { own: true, kinds: ['buyer', 'seller', 'store', 'partner'] },
    entries: [
      {
        label: '合伙人设置',
        to: 'pages/shopMall/person/distribution/setting',
        when: { may: ['recruit'] },
      },
      {
        label: '合伙人管理',
        to: 'pages/shopMall/person/distribution/index',
        when: { may: ['recruit'] },
      },
      {
        label: '合伙人订单',
        to: 'pages/shopMall/person/distribution/order',
        when: { may: ['recruit'] },
      },
      {
        label: '合伙人申请',
        to: 'pages/shopMall/person/distribution/apply',
        badge: 'partnerApplications',
        when: { may: ['recruit'] },
      },
      {
        label: '合伙人门槛金设置',
        to: 'pages/shopMall/person/parterSetting',
        when: { may: ['recruit'] },
      },
      {
        label: '合伙人货款充值',
        to: 'pages/shopMall/person/paymentforgoods',
        when: { may: ['recruit'] },
      },
      { label: '我分销的店铺', to: 'pages/shopMall/person/apply', when: { may: ['resell'] } },
      { label: '我邀请的', to: 'pages/shopMall/person/invite', when: { may: ['resell'] } },
      {
        label: '达人设置',
        to: 'pages/shopMall/person/intelligent/intelligentView',
        when: { may: ['resell'] },
      },
    ],
  },
  {
    title: '我申请的店铺',
    tone: 'tone-violet',
    when: { kinds: ['expert'] },
    entries: [
      { label: '我分销的店铺', to: 'pages/shopMall/person/upLevel' },
      { label: '邀请达人', to: 'pages/shopMall/person/intelligent/intelligentInvite' },
      {
        label: '达人设置',
        to: 'pages/shopMall/person/intelligent/intelligentView',
        when: { own: true },
      },
    ],
  },
  {
    title: '我邀请的',
    tone: 'tone-blue',
    when: { kinds: ['staff'] },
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
    tone: 'tone-blue',
    when: { own: true, may: ['company'] },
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
    tone: 'tone-amber',
    when: { may: ['ownFront'] },
    entries: [
      {
        label: '商品管理',
        to: 'pages/shopMall/person/undercarriage/index',
        when: { own: true },
      },
      {
        label: '库存管理',
        to: 'pages/shopMall/person/stock/index',
        when: { own: true, may: ['manage'] },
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
        when: { own: true, may: ['manage'] },
      },
      { ...album, when: { own: true } },
      {
        label: '返回我的店铺',
        to: 'ownShop',
        when: { own: false, may: ['publish', 'resell'] },
      },
    ],
  },
  {
    below: true,
    title: '我的服务',
    tone: 'tone-violet',
    when: { own: true, kinds: ['staff'] },
    entries: [notices, qrCode, parcels, album, goodsMap, help],
  },
  {
    below: true,
    title: '设置',
    tone: 'tone-blue',
    when: { own: true, may: ['ownFront'] },
    entries: [
      { label: '运费设置', to: 'pages/order/orderAdminPostage', when: { may: ['manage'] } },
      parcels,
      { label: '店铺布局', to: 'pages/shopMall/person/contorl', when: { may: ['manage'] } },
      { label: '人气排行', to: 'pages/shopMall/person/ranking', when: { may: ['manage'] } },
    ],
  },
  {
    below: true,
    title: '消息管理',
    tone: 'tone-green',
    when: { may: ['ownFront'] },
    entries: [
      notices,
      goodsMap,
      {
        label: '资质证照',
        to: 'pages/shopMall/person/certificate',
        badge: 'certificates',
        when: { own: true, may: ['manage'] },
      },
    ],
  },
  {
    below: true,
    title: '店铺活动',
    tone: 'tone-rose',
    when: { own: true, may: ['manage'] },
    entries: [
      { label: '价格设置', to: 'pages/shopMall/person/priceSetting' },
      {
        label: '优惠券设置',
        to: 'pages/shopMall/person/sendCoupon/index',
        when: { kinds: ['head', 'store'] },
      },
      { label: '首页优惠券', to: 'pages/shopMall/person/coupon/index' },
      { label: '抽奖设置', to: 'pages/shopMall/person/raffleSetting' },
      { label: '裂变优惠券设置', to: 'pages/shopMall/person/couponSetting' },
      {
        label: '达人设置',
        to: 'pages/shopMall/person/intelligent/intelligentView',
        when: { kinds: ['head', 'store'] },
      },
    ],
  },
  {
    below: true,
    title: '我的服务',
    tone: 'tone-violet',
    when: { may: ['ownMoney'] },
    entries: [
      { ...qrCode, when: { own: true, may: ['publish', 'resell'] } },
      { label: '我的优惠券', to: 'pages/shopMall/person/coupon', badge: 'coupons' },
      { label: '签到抽奖', to: 'pages/home/luckDraw/luckDraw', when: { own: true } },
      { label: '本店充值', to: 'pages/shopMall/person/investPrice', when: { own: false } },
      { label: '意见反馈', to: 'pages/shopMall/person/feedback', when: { own: true } },
      { ...help, when: { own: true } },
      {
        label: '我的上级',
        to: 'pages/shopMall/person/upLevel',
        when: { own: true, lower: true },
      },
      { ...album, when: { own: true, kinds: ['expert'] } },
      { ...goodsMap, when: { ...goodsMap.when, kinds: ['expert'] } },
    ],
  },
]

/**
 * A section after judging. For a partner the first section carries the partner's title and keeps
 * only the three entries that ask for "resell". In another shop a seller's "商品管理" shrinks to the
 * way back, while a buyer's has nothing left and disappears.
 */
export interface OwnerSection {
  title: string
  tone: Tone
  /**
   * Always set, false where the table says nothing.
   */
  below: boolean
  /**
   * At least one, all judged already; their `when` is still on them but needs no second look.
   */
  entries: OwnerEntry[]
}

/** The sections that an account sees, each with its entries. */
export const ownerSections = (facts: OwnerFacts): OwnerSection[] =>
  sections
    .filter(({ when }) => fits(when, facts))
    .map(({ title, partnerTitle, tone, below = false, entries }) => ({
      title: (may(facts.account.kind, 'resell') && partnerTitle) || title,
      tone,
      below,
      entries: entries.filter(({ when = {} }) => fits(when, facts)),
    }))
    .filter(({ entries }) => entries.length)
