import type { BillCustomer } from '@contract/families/billRecords'
import { everywhere, pickup } from '@contract/rules/bill'
import { toCents } from '@contract/rules/money'
import { missing } from '@contract/rules/needs'
import { isMobile } from '@contract/rules/mobile'
import { chinaDay } from '@/platform/chinaDay'
import { factsIn, newDraftId, type Facts } from '@/server/merging'
import { billTotals, linesOf, type BillLine } from './lines'
import type { BillRead, Revenue } from './reads'

/** A payment that comes with a company's bill. */
const noPayment = () => ({
  expenseItem: '',
  bank: '',
  ourAccount: '',
  paymentMethod: '',
  amountCollected: '',
  createUserName: '',
  moneyRemark: '',
})

/** The customer of a bill; without an id it is a name that was only typed. */
export const nobody = () => ({ buyId: '', buyName: '', priceKey: '', priceType: '' })
export type Buyer = ReturnType<typeof nobody>
export const buyerOf = ({ id, name, priceKey, priceType }: BillCustomer): Buyer => ({
  buyId: id,
  buyName: name,
  priceKey,
  priceType,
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
  buyer: nobody(),
  /** Of somebody whose name was only typed. */
  address: '',
  staffName: '',
  staffCode: '',
  remark: '',
  warehouseName: '多仓',
  ckId: everywhere as string,
  freightMethod: '',
  freight: '',
  logisticsName: '',
  logisticsNumber: '',
  isDeliverGoods: false,
  lines: [] as BillLine[],
  payment: noPayment(),
  ruledFreight: '',
  saved: false,
})
export type BillForm = ReturnType<typeof blankBill>

/** A saved bill, to be changed. */
export const billFormOf = ({ order, customer, goodsList }: BillRead): BillForm => ({
  id: order.id,
  version: order.version,
  draftId: newDraftId(),
  orderCode: order.orderCode,
  shareKey: order.shareKey,
  createTime: order.createTime.split(' ')[0]!,
  buyer: {
    buyId: order.buyId,
    buyName: order.buyName,
    priceKey: order.priceKey,
    priceType: customer.priceType,
  },
  address: order.address,
  staffName: order.staffName,
  staffCode: order.staffCode,
  remark: order.remark,
  warehouseName: order.warehouseName || '多仓',
  ckId: order.ckId,
  freightMethod: order.freightMethod,
  freight: order.freight,
  logisticsName: order.logisticsName,
  logisticsNumber: order.logisticsNumber,
  isDeliverGoods: order.isDeliverGoods === 'yes',
  lines: linesOf(goodsList),
  payment: noPayment(),
  ruledFreight: '',
  saved: true,
})

/** A bill in words, its goods by size. */
export const billFacts = (form: BillForm): Facts => ({
  客户: form.buyer.buyName,
  可以发货: form.isDeliverGoods ? '是' : '否',
  ...factsIn(form, {
    address: '地址',
    createTime: '日期',
    staffName: '销售人',
    remark: '备注',
    freightMethod: '运费方式',
    freight: '运费',
    logisticsName: '快递公司',
    logisticsNumber: '物流单号',
  }),
  ...Object.fromEntries(
    form.lines.flatMap(({ productCode, selectColorList }) =>
      selectColorList.flatMap(({ colorName, price, allsizeList }) => [
        ...allsizeList
          .filter(({ num }) => num)
          .map(({ sizeName, num }) => [`${productCode} ${colorName} ${sizeName}`, `${num}件`]),
        [`${productCode} ${colorName} 单价`, price],
      ]),
    ),
  ),
})

/** The price of the goods with their freight, in cents. */
export const sumOf = ({ lines, freight }: Pick<BillForm, 'lines' | 'freight'>) =>
  billTotals(lines).amount + toCents(freight, 0)

/** The first thing that a bill lacks, in words; the two kinds of books ask for other ones. */
export function billLacks(kind: 'own' | 'company', form: BillForm) {
  const { expenseItem, bank, paymentMethod, amountCollected, createUserName } = form.payment
  const payment = [expenseItem, bank, paymentMethod, amountCollected, createUserName]
  const pickedUp = form.freightMethod === pickup
  const filled = {
    ...form,
    freight: form.freight || pickedUp,
    logisticsName: form.logisticsName || pickedUp,
    name: form.buyer.buyName,
    freightIsSound: toCents(form.freight, 0) >= 0,
    goods: form.lines.length,
    total: sumOf(form),
    totalIsSound: sumOf(form) >= 0,
    paymentIsWhole: payment.every(Boolean) || !payment.some(Boolean),
  }
  return kind === 'own' ? missing('ownBill', filled) : missing('companyBill', filled)
}

export const blankRevenue = () => ({
  id: '',
  version: '',
  draftId: newDraftId(),
  recordCode: '',
  orderCode: '',
  buyer: nobody(),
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
    ...nobody(),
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

export function revenueLacks(kind: 'own' | 'company', form: RevenueForm) {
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

export function customerLacks(kind: 'own' | 'company', form: CustomerForm) {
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
