import type { BillCustomer } from '@contract/families/billRecords'
import { everywhere } from '@contract/rules/bill'
import { toCents } from '@contract/rules/money'
import { missing } from '@contract/rules/needs'
import { isMobile } from '@contract/rules/mobile'
import { chinaDay } from '@/platform/chinaDay'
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

/** The field for which a customer is chosen: of a bill, of the list of bills, or of a payment. */
export type CustomerTarget = 'customer' | 'outcustomer' | 'recordscustomer'

/** A bill as it is written. */
export const blankBill = () => ({
  id: '',
  orderCode: '',
  shareKey: '',
  createTime: chinaDay(),
  buyer: nobody(),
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
  orderCode: order.orderCode,
  shareKey: order.shareKey,
  createTime: order.createTime.split(' ')[0]!,
  buyer: {
    buyId: order.buyId,
    buyName: order.buyName,
    priceKey: order.priceKey,
    priceType: customer.priceType,
  },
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

/** The price of the goods with their freight, in cents. */
export const sumOf = ({ lines, freight }: Pick<BillForm, 'lines' | 'freight'>) =>
  billTotals(lines).amount + toCents(freight, 0)

/** The first thing that a bill lacks, in words; the two kinds of books ask for other ones. */
export function billLacks(kind: 'own' | 'company', form: BillForm) {
  const { expenseItem, bank, paymentMethod, amountCollected, createUserName } = form.payment
  const payment = [expenseItem, bank, paymentMethod, amountCollected, createUserName]
  const filled = {
    ...form,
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

export function revenueLacks(kind: 'own' | 'company', form: RevenueForm) {
  const filled = { ...form, buyId: form.buyer.buyId }
  return kind === 'own' ? missing('ownRevenue', filled) : missing('companyRevenue', filled)
}

export const blankCustomer = () => ({
  id: '',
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

export function customerLacks(kind: 'own' | 'company', form: CustomerForm) {
  const filled = { ...form, phoneIsSound: !form.phone || isMobile(form.phone) }
  return kind === 'own'
    ? missing('ownBillCustomer', filled)
    : missing('companyBillCustomer', filled)
}

/** A list that nobody has searched shows no whole phone or address. */
export const maskedPhone = (phone: string) => phone && `${phone.slice(0, 7)}****`
export function maskedAddress(address: string) {
  const text = address.trim()
  const shown = text.indexOf('市') + 1 || 5
  return text.slice(0, shown) + '*'.repeat(Math.max(0, text.length - shown))
}
