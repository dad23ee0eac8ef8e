import type { BillCustomer } from '@contract/families/billRecords'
import { toCents } from '@contract/rules/money'
import { missing } from '@contract/rules/needs'
import { isMobile } from '@contract/rules/mobile'
import { chinaDay } from '@/platform/chinaDay'
import { billTotals, type BillLine } from './lines'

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

/** Whoever a bill is for; without an id it is a name that was only typed. */
export const nobody = () => ({ buyId: '', buyName: '', priceKey: '', priceType: '' })
export type Buyer = ReturnType<typeof nobody>
export const buyerOf = ({ id, name, priceKey, priceType }: BillCustomer): Buyer => ({
  buyId: id,
  buyName: name,
  priceKey,
  priceType,
})

/** For which field a customer is chosen: of a bill, of the list of bills, or of a payment. */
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
  ckId: '50',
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

/** What the goods cost with their freight, in cents. */
export const sumOf = ({ lines, freight }: Pick<BillForm, 'lines' | 'freight'>) =>
  billTotals(lines).amount + toCents(freight, 0)

/** What a bill lacks, in words, as the two kinds of books ask for it. */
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

export function customerLacks(kind: 'own' | 'company', form: CustomerForm) {
  const filled = { ...form, phoneIsSound: !form.phone || isMobile(form.phone) }
  return kind === 'own'
    ? missing('ownBillCustomer', filled)
    : missing('companyBillCustomer', filled)
}

/** What a list that nobody has searched shows of a phone and an address. */
export const maskedPhone = (phone: string) => phone && `${phone.slice(0, 7)}****`
export function maskedAddress(address: string) {
  const text = address.trim()
  const shown = text.indexOf('市') + 1 || 5
  return text.slice(0, shown) + '*'.repeat(Math.max(0, text.length - shown))
}
