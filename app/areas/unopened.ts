/*
 * Pairs screen addresses with reasons in plain words, built once from three short constants when
 * the module loads. The keys are checked against `ScreenPath`, so an entry whose route is removed
 * no longer compiles, and `Partial` lets all other screens be absent. Paths inside the reasons are
 * mere text that no type checks, so they have to be changed by hand when a route is renamed. A
 * screen that something in the app leads to again no longer belongs here.
 */
import type { ScreenPath } from '@/shell/routes'

/**
 * Begins a sentence that a path completes, as in "an older form; its place is taken by
 * pages/friend/friend". The space between them comes from the template.
 */
const older = 'an older form; its place is taken by'
/**
 * A whole reason, used unchanged by the two canvas screens. They are the exception to working
 * addresses, as the address can't bring the record along.
 */
const needsRecord = 'posters are made where something is shared, of a record that no address holds'
/**
 * Completed by the screen that leads there, which is itself in this table. Such entries can form a
 * chain: `fansNew` is behind `fansGroup`, which is behind `fansHome`. Once one of them is opened
 * from the app again, those behind it can be reached too.
 */
const behind = 'opened by another of these only:'

/**
 * Screens to which nothing in the app leads, each with its reason. Their addresses work, for links
 * and notices that are out there, but for those that need a record.
 */
export const unopened: Partial<Record<ScreenPath, string>> = {
  'pages/home/start': 'the first tour stands on the mall home',
  'pages/home/shareImage': 'only links from outside lead there',
  'pages/login/userPrivacy': 'the agreements open as pages of the site, which can be changed',
  'pages/test': 'an empty page',
  'pages/essay/setGroup': 'an empty page',
  'pages/shopMall/order/applyback': 'the same as pages/shopMall/order/aftersaleInfo_buy',
  'pages/shopMall/person/Income/index': 'the same as pages/shopMall/person/statistics',

  'pages/shopMall/person/changphone': `${older} pages/my/myInfo/myPhoneEdit`,
  'pages/essay/essayReleases': `${older} pages/essay/essayRelease`,
  'pages/essay/watermark/demo': `${older} pages/essay/essayRelease`,
  'pages/shopMall/stock/index': 'a post goes onto the mall from its own card',
  'pages/shopMall/couplist': `${older} pages/shopMall/person/chooseCoupon`,
  'pages/shopMall/person/sendCoupon/setting': `${older} pages/shopMall/person/sendCoupon/index`,
  'pages/order/orderAdminStock': 'pages/order/orderAdmin has the same switch',
  'pages/shopMall/subsuccess': 'whoever applies sees how far that is instead',
  'pages/shopMall/person/distribution/settings': `${older} pages/shopMall/person/distribution/setting`,
  'pages/shopMall/person/downStore/index': `${older} pages/shopMall/person/storelower/storeLevel`,

  'pages/shopMall/person/customer/visitor': 'visitors and customers have a screen each',
  'pages/shopMall/person/birthday': 'shops write to their members in the chat',
  'pages/friend/friendGroup': `${older} pages/friend/fansGroupSet`,
  'pages/my/fans/fansHome': `${older} pages/friend/friend`,
  'pages/my/fans/fansRule': `${older} pages/friend/fansGroupSet`,
  'pages/shopMall/canvasindex': needsRecord,
  'pages/shopMall/canvaspro': needsRecord,
  'pages/share/wxCode': `${older} pages/share/qrcode`,
  'pages/shopMall/chatwith/index': `${older} pages/shopMall/chatwith/otherStore`,
  'pages/my/agency/agency': 'partners took the place of agents',
  'pages/my/agency/agencyApply': 'partners took the place of agents',
  'pages/changepro/seekpro': 'pages/changepro/index shows what is sought',
  'pages/team/teamEssay': 'pages/team/teamDetail has the same posts',
  'pages/team/teamChat': 'a team talks below its posts; only notices on a closed phone lead there',

  'pages/essay/essaySku': `${behind} pages/essay/essayReleases`,
  'pages/shopMall/chatwith/report': `${behind} pages/shopMall/chatwith/index`,
  'pages/shopMall/chatwith/reports': `${behind} pages/shopMall/chatwith/index`,
  'pages/friend/friendGroupHint': `${behind} pages/friend/friendGroup`,
  'pages/my/fans/myFans': `${behind} pages/my/fans/fansHome`,
  'pages/my/fans/fansGroup': `${behind} pages/my/fans/fansHome`,
  'pages/my/fans/fansNew': `${behind} pages/my/fans/fansGroup`,
  'pages/my/fans/fansChoose': `${behind} pages/friend/friendGroup`,
  'pages/my/fans/fansRuleUser': `${behind} pages/my/fans/fansRule`,
  'pages/my/agency/agencyRecord': `${behind} pages/my/agency/agency`,
  'pages/my/agency/agencyDetail': `${behind} pages/my/agency/agency`,
}
