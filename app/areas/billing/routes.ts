/*
 * Maps the path of each billing page to the screen that is loaded for it, along with its title,
 * its buttons, what its query may hold and what it answers. Most screens serve two paths and learn
 * from `kind` whose book they work on. The choosing and entering pages hand a typed answer back: a
 * bill's form opens the product entry under its book's folder and listens for the answer under
 * that same path. A path changed here must therefore change there too.
 */
import { billLocks } from '@contract/rules/bill'
import type { Agreed } from '@contract/rules/billSums'
import type { Buyer, CustomerTarget } from './forms'
import type { BillLine, Entry } from './lines'
import { answers, maybe, oneOf, record, shown, text, word, type RouteRow } from '@/shell/rows'

/**
 * `xsId` must be there, while `lock` may be left out; if given, it is one of the words of
 * `billLocks`.
 */
const bill = { xsId: text, lock: maybe(word(billLocks)) }
/** The field for which a customer is chosen. */
const target = { type: oneOf<CustomerTarget>('customer', 'outcustomer', 'recordscustomer') }
/**
 * What a bill's form sends along when it opens the product entry. Only the article is required:
 * goods that are not on the bill yet have no `billed`, and a bill without agreed terms sends no
 * `agreed`.
 */
const product = {
  spxxId: text,
  priceKey: maybe(text),
  priceType: maybe(text),
  /** The line that the bill has of it. */
  billed: maybe(record<BillLine>()),
  /** With what a saved one was reckoned: at that price a colour comes back onto it. */
  agreed: maybe(record<Agreed>()),
}

/** Each screen stands twice: in `bill` over a company's book, in `billnew` over a seller's own. */
export const billingRoutes = {
  'pages/shopMall/person/bill/billing': {
    // The import stands inside the function, so the screen's code is fetched when the page is
    // asked for and not when this table is read.
    screen: () => shown(import('./screens/Workbench.vue'), { kind: 'company' }),
    title: '开单',
    shape: 'form',
    buttons: [
      { text: '查询', hidden: true },
      { text: '导出', hidden: true },
      { text: '管理', hidden: true },
    ],
  },
  'pages/shopMall/person/bill/enterProduct': {
    screen: () => shown(import('./screens/EnterProduct.vue'), { kind: 'company' }),
    query: product,
    answers: answers<Entry>(),
    title: '录入商品',
  },
  'pages/shopMall/person/bill/chooseCustomer': {
    screen: () => shown(import('./screens/CustomerChooser.vue'), { kind: 'company' }),
    query: target,
    answers: answers<Buyer>(),
    title: '选择客户',
    shape: 'lines',
    buttons: [{ text: '新建' }],
  },
  'pages/shopMall/person/bill/billdetail': {
    screen: () => shown(import('./screens/BillDetail.vue'), { kind: 'company' }),
    query: bill,
    title: '详情',
    shape: 'form',
  },
  'pages/shopMall/person/bill/showBillDetail': {
    screen: () => shown(import('./screens/DeliveryNote.vue'), { kind: 'company' }),
    query: { xsId: text },
    title: '销售出库单',
  },
  'pages/shopMall/person/bill/accountlist': {
    screen: () => shown(import('./screens/RevenueRecords.vue'), { kind: 'company' }),
    title: '实收账管理',
    shape: 'lines',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/bill/accountDetail': {
    screen: () => shown(import('./screens/RevenueDetail.vue'), { kind: 'company' }),
    query: { ssId: text },
    title: '实收账单详情',
    shape: 'form',
  },
  'pages/shopMall/person/billnew/billing': {
    // The same workbench as over a company's book, but here 管理 and 设置 are not marked hidden, and
    // 设置 exists in this row only.
    screen: () => shown(import('./screens/Workbench.vue'), { kind: 'own' }),
    title: '开单',
    shape: 'form',
    buttons: [
      { text: '导出', hidden: true },
      { text: '查询', hidden: true },
      { text: '管理' },
      { text: '设置' },
    ],
  },
  'pages/shopMall/person/billnew/enterProduct': {
    screen: () => shown(import('./screens/EnterProduct.vue'), { kind: 'own' }),
    query: product,
    answers: answers<Entry>(),
    title: '录入商品',
  },
  'pages/shopMall/person/billnew/setting': {
    // Settings, transfers and mall goods have a path in `billnew` only, so their screens are
    // loaded without a `kind`.
    screen: () => import('./screens/BillSettings.vue'),
    title: '设置',
    shape: 'form',
    buttons: [{ text: '保存', finishes: true }],
  },
  'pages/shopMall/person/billnew/chooseCustomer': {
    screen: () => shown(import('./screens/CustomerChooser.vue'), { kind: 'own' }),
    query: target,
    answers: answers<Buyer>(),
    title: '选择客户',
    shape: 'lines',
    buttons: [{ text: '新建' }],
  },
  'pages/shopMall/person/billnew/billdetail': {
    screen: () => shown(import('./screens/BillDetail.vue'), { kind: 'own' }),
    query: bill,
    title: '详情',
    shape: 'form',
  },
  'pages/shopMall/person/billnew/showBillDetail': {
    screen: () => shown(import('./screens/DeliveryNote.vue'), { kind: 'own' }),
    query: { xsId: text },
    title: '销售出库单',
  },
  'pages/shopMall/person/billnew/accountlist': {
    screen: () => shown(import('./screens/RevenueRecords.vue'), { kind: 'own' }),
    title: '实收账管理',
    shape: 'lines',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/billnew/accountDetail': {
    screen: () => shown(import('./screens/RevenueDetail.vue'), { kind: 'own' }),
    query: { ssId: text },
    title: '实收账单详情',
    shape: 'form',
  },
  'pages/shopMall/person/billnew/manage': {
    screen: () => import('./screens/TransfersToReceive.vue'),
    title: '管理',
    shape: 'lines',
  },
  'pages/shopMall/person/billnew/transferOrderManage': {
    screen: () => import('./screens/TransferManagement.vue'),
    title: '调拨单管理',
    shape: 'lines',
    buttons: [{ text: '导出' }],
  },
  'pages/shopMall/person/billnew/manageDetail': {
    screen: () => import('./screens/TransferDetail.vue'),
    query: { id: text },
    title: '调拨单明细',
  },
  'pages/shopMall/person/billnew/billingGoods': {
    // Answers with an `Entry` just as the product entry does, and the form puts both on the bill
    // by the same function. It gets all lines of the bill rather than one, because several
    // articles can be chosen from here.
    screen: () => import('./screens/MallGoods.vue'),
    query: { lines: maybe(record<BillLine[]>()), agreed: product.agreed },
    answers: answers<Entry>(),
    title: '选择商品',
    shape: 'products',
  },
  'pages/share/bill': {
    // The delivery note in its third kind. Its query requires a `key` beside the bill's id, which
    // the two paths inside the app do not.
    screen: () => shown(import('./screens/DeliveryNote.vue'), { kind: 'shared' }),
    query: { xsId: text, key: text },
    title: '销售单',
  },
} satisfies Record<string, RouteRow>
