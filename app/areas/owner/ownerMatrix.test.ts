/*
 * Checks which sections, panels and badge texts come out for different accounts. Each row gives
 * only the codes and facts that differ from an independent seller in the own shop; `facts` fills
 * in the rest and has `accountOf` derive the account from the codes. The results are flattened to
 * text before they are compared, so the order of sections, entries and panels is checked too.
 */
import { expect, test } from 'vitest'
import { accountOf, type AccountCodes } from '@contract/rules/account'
import { badgeText, ownerPanels, ownerSections, type OwnerFacts } from './ownerMatrix'

/**
 * The derived account is left out and its raw codes take its place, so a case can't set a kind or
 * level that the codes don't yield.
 */
type Row = Partial<Omit<OwnerFacts, 'account'> & AccountCodes>
/** An independent seller in the own shop, but for what a row says. */
const facts = ({ own = true, mapOpen = false, running = [], ...codes }: Row): OwnerFacts => ({
  own,
  mapOpen,
  running,
  account: accountOf({ userId: 'me', shopType: '1', sysLevel: '99', ...codes }),
})
/**
 * Entries without a title, unlike the two constants below: the cases put the title in front
 * themselves.
 */
const partnerEntries = '合伙人设置 合伙人管理 合伙人订单 合伙人申请 合伙人门槛金设置 合伙人货款充值'
const goods = '商品管理: 商品管理 库存管理 活动区 我的收藏 批量管理 产品相册'
const settings = '设置: 运费设置 查件码 店铺布局 人气排行'
/**
 * Shares its shop type with the partner's case; the flag alone makes the difference.
 */
const expert = { shopType: '2', isExpert: true }
/**
 * The shop type stays "1" from the defaults; only the level tells staff from the independent
 * seller.
 */
const staff = { sysLevel: '88' }

test.each<[string, Row, string[]]>([
  [
    'an independent seller',
    {},
    [
      `合伙人管理: ${partnerEntries}`,
      goods,
      settings,
      '消息管理: 订单消息 资质证照',
      '店铺活动: 价格设置 首页优惠券 抽奖设置 裂变优惠券设置',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心',
    ],
  ],
  [
    'a partner',
    { shopType: '2' },
    [
      '我申请的店铺: 我分销的店铺 我邀请的 达人设置',
      '商品管理: 商品管理 活动区 我的收藏 产品相册',
      '设置: 查件码',
      '消息管理: 订单消息',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心',
    ],
  ],
  [
    'a buyer without a shop type',
    { shopType: '0' },
    [
      `合伙人管理: ${partnerEntries}`,
      '商品管理: 商品管理 活动区 我的收藏 产品相册',
      '设置: 查件码',
      '消息管理: 订单消息',
      '我的服务: 我的优惠券 签到抽奖 意见反馈 帮助中心',
    ],
  ],
  [
    'an expert',
    expert,
    [
      '我申请的店铺: 我分销的店铺 邀请达人 达人设置',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心 产品相册',
    ],
  ],
  [
    'a company head',
    { sysLevel: '0', mapOpen: true },
    [
      '客户及员工管理: 下级店铺管理 合伙人管理 员工管理 邀请下级 新客户申请',
      goods,
      settings,
      '消息管理: 订单消息 控货系统 资质证照',
      '店铺活动: 价格设置 优惠券设置 首页优惠券 抽奖设置 裂变优惠券设置 达人设置',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心',
    ],
  ],
  [
    'a lower store',
    { sysLevel: '1.1' },
    [
      `合伙人管理: ${partnerEntries}`,
      goods,
      settings,
      '消息管理: 订单消息 资质证照',
      '店铺活动: 价格设置 优惠券设置 首页优惠券 抽奖设置 裂变优惠券设置 达人设置',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心 我的上级',
    ],
  ],
  [
    'staff',
    staff,
    ['我邀请的: 我邀请的客户 邀请客户', '我的服务: 订单消息 推广二维码 查件码 产品相册 帮助中心'],
  ],
  [
    'staff who were let in to a company’s map',
    { ...staff, mapOpen: true },
    [
      '我邀请的: 我邀请的客户 邀请客户',
      '我的服务: 订单消息 推广二维码 查件码 产品相册 控货系统 帮助中心',
    ],
  ],
  [
    'an expert who was let in to a company’s map',
    { ...expert, mapOpen: true },
    [
      '我申请的店铺: 我分销的店铺 邀请达人 达人设置',
      '我的服务: 推广二维码 我的优惠券 签到抽奖 意见反馈 帮助中心 产品相册 控货系统',
    ],
  ],
  [
    'a seller who looks at another shop',
    { own: false, mapOpen: true },
    ['商品管理: 返回我的店铺', '消息管理: 订单消息', '我的服务: 我的优惠券 本店充值'],
  ],
  [
    'a buyer who looks at another shop',
    { own: false, shopType: '0' },
    ['消息管理: 订单消息', '我的服务: 我的优惠券 本店充值'],
  ],
])('%s sees its sections', (_, row, expected) => {
  // A section becomes one line, such as "设置: 查件码", so a failure shows the labels at once.
  const shown = ownerSections(facts(row)).map(
    ({ title, entries }) => `${title}: ${entries.map(({ label }) => label).join(' ')}`,
  )
  expect(shown).toEqual(expected)
})

// The running rows add a panel that the account's rights alone don't give: a partner has no "sold"
// until it is listed as running.
test.each<[string, Row, string]>([
  ['an independent seller', {}, 'billing customersMoney bought sold fans sales'],
  ['a partner', { shopType: '2' }, 'billing goodsMoney bought distributed fans sales'],
  [
    'a partner whose former shop has open orders',
    { shopType: '2', running: ['sold'] },
    'billing goodsMoney bought sold distributed fans sales',
  ],
  [
    'a former partner with goods money',
    { running: ['goodsMoney'] },
    'billing customersMoney goodsMoney bought sold fans sales',
  ],
  ['an expert', expert, 'billing goodsMoney bought distributed'],
  ['staff', staff, 'billing customersMoney sold fans sales'],
  ['the lowest store', { sysLevel: '3' }, 'customersMoney bought sold fans sales'],
  ['a seller in another shop', { own: false }, 'customersMoney bought'],
])('%s sees its panels', (_, row, expected) => {
  // The set keeps the order of the panel table, so an added "sold" still stands between "bought"
  // and "distributed".
  expect([...ownerPanels(facts(row))].join(' ')).toBe(expected)
})

// Figures come as numbers or as text. 120 is cut for a capped badge only, and both "0" and an
// empty text give no badge.
test.each([
  ['newCustomers', 120, '99+'],
  ['likes', '99', '99'],
  ['partnerApplications', '120', '120'],
  ['notices', '0', ''],
  ['coupons', '', ''],
] as const)('the badge %s of %s is "%s"', (name, figure, text) => {
  expect(badgeText(name, figure)).toBe(text)
})
