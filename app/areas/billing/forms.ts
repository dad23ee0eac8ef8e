import type { BillCustomer } from '@contract/families/billRecords'
import { everywhere, hasNoFreight, pickup } from '@contract/rules/bill'
import {
  billSums,
  priceOf,
  type Agreed,
  type Buying,
  type BuyingTerms,
  type FreightTerms,
  type RuleThere,
  type Typed,
} from '@contract/rules/billSums'
import { toCents, yuan } from '@contract/rules/money'
import { missing } from '@contract/rules/needs'
import { isMobile } from '@contract/rules/mobile'
import { chinaDay } from '@/platform/chinaDay'
import { factsIn, newDraftId, type Facts } from '@/server/merging'
import { colourOn, billedPieces, linesOf, type BillLine } from './lines'
import type { BillRead, Revenue } from './reads'

/** What is new can't be dated back: a form that was left open overnight is of the day it is saved. */
export const todayAtLeast = (day: string) => (day < chinaDay() ? chinaDay() : day)

/** A payment that comes with a company's bill. */
export const noPayment = () => ({
  expenseItem: '',
  bank: '',
  ourAccount: '',
  paymentMethod: '',
  amountCollected: '',
  createUserName: '',
  moneyRemark: '',
})

/** The customer of a bill; without an id it is a name that was only typed. */
export interface Buyer {
  buyId: string
  buyName: string
  priceKey: string
  priceType: string
  /** For their province. */
  rule: FreightTerms | null
}
export const noBuyer = (): Buyer => ({
  buyId: '',
  buyName: '',
  priceKey: '',
  priceType: '',
  rule: null,
})
export const buyerOf = ({ id, name, priceKey, priceType, rule }: BillCustomer): Buyer => ({
  buyId: id,
  buyName: name,
  priceKey,
  priceType,
  rule,
})

/** A second line, by which customers of one name are told apart. */
export function whoIs({ region, contactName, phone, address }: BillCustomer) {
  const place = address.replace(/\*+$/, '')
  const where = place.startsWith(region) ? place : [region, place].filter(Boolean).join(' ')
  return [contactName, phone, where].filter(Boolean).join(' · ')
}

/** The field for which a customer is chosen: of a bill, of the list of bills, or of a payment. */
export type CustomerTarget = 'customer' | 'outcustomer' | 'recordscustomer'

/** A bill as it is written. */
export const blankBill = () => ({
  id: '',
  version: '',
  draftId: newDraftId(),
  orderCode: '',
  shareKey: '',
  createTime: chinaDay(),
  buyer: noBuyer(),
  /** Of somebody whose name was only typed. */
  address: '',
  /** Those of the address, once they were asked for. */
  addressTerms: null as (BuyingTerms & RuleThere) | null,
  staffName: '',
  staffCode: '',
  remark: '',
  warehouseName: '多仓',
  ckId: everywhere as string,
  freightMethod: '',
  freight: null as Typed,
  logisticsName: '',
  logisticsNumber: '',
  isDeliverGoods: false,
  lines: [] as BillLine[],
  payment: noPayment(),
  /** With what it was saved. */
  agreed: null as Agreed | null,
  saved: false,
})
export type BillForm = ReturnType<typeof blankBill>

/** A saved bill, to be changed. */
export const billFormOf = ({ order, customer, goodsList, ...said }: BillRead): BillForm => ({
  id: order.id,
  version: order.version,
  draftId: newDraftId(),
  orderCode: order.orderCode,
  shareKey: order.shareKey,
  createTime: order.createTime.split(' ')[0]!,
  buyer: {
    buyId: order.buyId,
    buyName: order.buyName,
    priceKey: said.agreed.terms.priceKey,
    priceType: customer.priceType,
    rule: said.agreed.terms.rule,
  },
  address: order.address,
  addressTerms: { ...said.agreed.terms, needsProvince: false },
  staffName: order.staffName,
  staffCode: order.staffCode,
  remark: order.remark,
  warehouseName: order.warehouseName || '多仓',
  ckId: order.ckId,
  freightMethod: order.freightMethod,
  freight: said.typedFreight,
  logisticsName: order.logisticsName,
  logisticsNumber: order.logisticsNumber,
  isDeliverGoods: order.isDeliverGoods === 'yes',
  lines: linesOf(goodsList),
  payment: noPayment(),
  agreed: said.agreed,
  saved: true,
})

type Kind = 'own' | 'company'

/** Of whom the bill is, and how they buy. */
export function buyingOf(kind: Kind, { buyer, addressTerms, ...form }: BillForm): Buying {
  const address = form.address.trim()
  const known = addressTerms?.of === address ? addressTerms : undefined
  const { buyId, priceKey, rule } = buyer
  const unknown = { of: address, priceKey: '', rule: known?.rule ?? null }
  return {
    byLevel: kind === 'company',
    terms: buyId ? { of: buyId, priceKey, rule } : unknown,
    agreed: form.agreed,
  }
}

/**
 * What was typed for the freight. Where nothing is left to be sent it waits for the next goods: they were
 * taken off, or have all come back. What had no goods before may be a bill for the freight alone.
 */
function typedFreight({ freight, lines, saved, agreed }: BillForm): Typed {
  const waits = saved ? Object.keys(agreed?.sizes ?? {}).length > 0 : !lines.length
  return waits && !billedPieces(lines).length ? null : freight
}

/** What the bill comes to, in cents. */
export const sumsOf = (kind: Kind, form: BillForm) =>
  billSums({
    ...buyingOf(kind, form),
    freightMethod: form.freightMethod,
    freight: typedFreight(form),
    goods: billedPieces(form.lines),
  })

/** The freight as it stands in its field: nothing where there is none. */
export const freightShown = (kind: Kind, form: BillForm) =>
  form.freight ?? yuan(sumsOf(kind, form).freight || undefined)

/** The freight as it is sent, and whether somebody typed that. */
export function freightSent(kind: Kind, form: BillForm) {
  const typed = typedFreight(form)
  return { freight: typed ?? yuan(sumsOf(kind, form).freight), freightTyped: typed !== null }
}

/** The goods as they are sent, each with its price and whether somebody typed that. */
export function goodsSent(kind: Kind, form: BillForm) {
  const buying = buyingOf(kind, form)
  return billedPieces(form.lines).map((row) => ({
    skuId: row.skuId,
    num: row.num,
    price: yuan(toCents(priceOf(buying, row), 0)),
    typed: Boolean(row.price),
  }))
}

/** A bill in words, its goods by size. */
export const billFacts = (kind: Kind, form: BillForm): Facts => ({
  客户: form.buyer.buyName,
  可以发货: form.isDeliverGoods ? '是' : '否',
  运费: freightShown(kind, form),
  ...factsIn(form, {
    address: '地址',
    createTime: '日期',
    staffName: '销售人',
    remark: '备注',
    freightMethod: '运费方式',
    logisticsName: '快递公司',
    logisticsNumber: '物流单号',
  }),
  ...Object.fromEntries(
    form.lines.flatMap((line) =>
      line.selectColorList.flatMap((row) => {
        const name = `${line.productCode} ${row.colorName}`
        return [
          ...row.allsizeList
            .filter(({ num }) => num)
            .map(({ sizeName, num }) => [`${name} ${sizeName}`, `${num}件`]),
          [`${name} 单价`, priceOf(buyingOf(kind, form), colourOn(line, row))],
        ]
      }),
    ),
  ),
})

const paid = ['expenseItem', 'bank', 'paymentMethod', 'amountCollected', 'createUserName'] as const
/** What is missing of a payment that was begun. */
export const paymentGap = (payment: BillForm['payment']) =>
  paid.some((name) => payment[name]) ? paid.find((name) => !payment[name]) : undefined

/** The address that was typed doesn't say which rule of freight holds there. */
const needsProvince = ({ buyer, address, addressTerms }: BillForm) =>
  !buyer.buyId &&
  address.trim() !== '' &&
  addressTerms?.of === address.trim() &&
  addressTerms.needsProvince

/**
 * The first thing that a bill lacks, in words; the two kinds of books ask for other ones. Of a saved one
 * everything may have come back.
 */
export function billLacks(kind: Kind, form: BillForm) {
  const sums = sumsOf(kind, form)
  const isEmptied = form.saved && !sums.pieces
  const filled = {
    ...form,
    freight: form.freight || sums.freight || hasNoFreight(form.freightMethod) || isEmptied,
    logisticsName: form.logisticsName || form.freightMethod === pickup,
    name: form.buyer.buyName,
    province: form.freight !== null || hasNoFreight(form.freightMethod) || !needsProvince(form),
    freightIsSound: toCents(form.freight, 0) >= 0,
    goods: form.lines.length || isEmptied,
    total: sums.total || isEmptied,
    totalIsSound: sums.total >= 0,
    paymentIsWhole: !paymentGap(form.payment),
  }
  return kind === 'own' ? missing('ownBill', filled) : missing('companyBill', filled)
}

export const blankRevenue = () => ({
  id: '',
  version: '',
  draftId: newDraftId(),
  recordCode: '',
  orderCode: '',
  buyer: noBuyer(),
  ourAccount: '',
  statementDate: chinaDay(),
  amountCollected: '',
  moneyRemark: '',
  expenseItem: '',
  paymentMethod: '',
  createUserName: '',
})
export type RevenueForm = ReturnType<typeof blankRevenue>

/** A payment that was noted, to be corrected. */
export const revenueFormOf = (record: Revenue): RevenueForm => ({
  id: record.id,
  version: record.version,
  draftId: newDraftId(),
  recordCode: record.recordCode,
  orderCode: record.orderCode,
  buyer: {
    ...noBuyer(),
    buyId: record.buyId,
    buyName: record.buyName,
  },
  ourAccount: record.ourAccount,
  statementDate: record.statementDate.split(' ')[0]!,
  amountCollected: record.amountCollected,
  moneyRemark: record.moneyRemark,
  expenseItem: record.expenseItem,
  paymentMethod: record.paymentMethod,
  createUserName: record.createUserName,
})

export const revenueFacts = (form: RevenueForm): Facts =>
  factsIn(form, {
    ourAccount: '收款账号',
    statementDate: '收款日期',
    paymentMethod: '方式',
    expenseItem: '款项',
    amountCollected: '金额',
    createUserName: '录入人',
    moneyRemark: '摘要',
  })

export function revenueLacks(kind: Kind, form: RevenueForm) {
  const filled = { ...form, buyId: form.buyer.buyId || form.buyer.buyName }
  return kind === 'own' ? missing('ownRevenue', filled) : missing('companyRevenue', filled)
}

export const blankCustomer = () => ({
  id: '',
  version: '',
  draftId: newDraftId(),
  accountType: '',
  region: '',
  simplify: '',
  name: '',
  address: '',
  contactName: '',
  phone: '',
  priceType: '',
  priceKey: '',
})
export type CustomerForm = ReturnType<typeof blankCustomer>

/** A known customer, to be changed. */
export const customerFormOf = (customer: BillCustomer): CustomerForm => ({
  id: customer.id,
  version: customer.version,
  draftId: newDraftId(),
  accountType: customer.accountType,
  region: customer.region,
  simplify: customer.simplify,
  name: customer.name,
  address: customer.address,
  contactName: customer.contactName,
  phone: customer.phone,
  priceType: customer.priceType,
  priceKey: customer.priceKey,
})

export const customerFacts = (form: CustomerForm): Facts =>
  factsIn(form, {
    accountType: '类别',
    region: '区域',
    simplify: '识别简称',
    name: '客户名称',
    address: '地址',
    contactName: '联系人',
    phone: '手机号',
    priceType: '应用价格',
  })

export function customerLacks(kind: Kind, form: CustomerForm) {
  const filled = { ...form, phoneIsSound: !form.phone || isMobile(form.phone) }
  return kind === 'own'
    ? missing('ownBillCustomer', filled)
    : missing('companyBillCustomer', filled)
}

/** A list that nobody has searched shows no whole phone or address. */
const maskedPhone = (phone: string) => phone && `${phone.slice(0, 7)}****`
export function maskedAddress(address: string) {
  const text = address.trim()
  const shown = text.indexOf('市') + 1 || 5
  return text.slice(0, shown) + '*'.repeat(Math.max(0, text.length - shown))
}
export const hidden = (row: BillCustomer): BillCustomer => ({
  ...row,
  phone: maskedPhone(row.phone),
  address: maskedAddress(row.address),
})
