/*
 * Turns customers, bills and money records into what a list shows, either as table columns or as a
 * record in two lines. Small builders first get the type of the row and then the names of its
 * fields, and the column sets for `own` and `company` are put together from their results. The
 * two-line forms read the same rows directly; for bills a state in words is worked out from what
 * is still owed. Nothing here keeps state or changes a row.
 */
import type { BillCustomer } from '@contract/families/billRecords'
import { toCents, yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { shortTime } from '@/shell/formatDate'
import { whoIs } from './forms'
import type { Bill, Revenue } from './reads'

/** One of the facts that a record has. Its text is the field of that name, or what `text` makes of the row. */
export interface Column<Row> {
  key: string
  title: string
  text?: (row: Row) => string | number
  /** A ticked box, which nobody can change here. */
  mark?: (row: Row) => boolean
}

/** A record in two lines: who and how much, and below that which one it is and how it stands. */
export interface RecordLines {
  name: string
  /** In yuan. */
  sum?: string
  facts: string[]
  state?: string
  /** Nobody has to do anything about it any more. */
  isDone?: boolean
}
/**
 * Called in two steps, `field<Bill>()('num', …)`: the first fixes the row type by hand, so that
 * the second can check `key` against its fields. TypeScript can't infer one type argument while
 * another is given.
 */
const field =
  <Row>() =>
  (key: keyof Row & string, title: string): Column<Row> => ({ key, title })
const money =
  <Row>() =>
  (key: keyof Row & string, title: string): Column<Row> => ({
    key,
    title,
    // The cast is needed because `key` may name any field of the row. The compiler won't notice a
    // field that holds no amount.
    text: (row) => sumText(row[key] as string),
  })
/** A moment of which only the day is shown. */
const day =
  <Row>() =>
  (key: keyof Row & string, title: string): Column<Row> => ({
    key,
    title,
    // '2024-05-01 12:30:00' gives '2024-05-01'. Null or undefined gives an empty text, and a text
    // without a space stays whole.
    text: (row) => String(row[key] ?? '').split(' ')[0]!,
  })

const [customer, customerDay] = [field<BillCustomer>(), day<BillCustomer>()]
const customerName = customer('name', '客户')
const whoAndWhere = [
  customer('address', '地址'),
  customer('contactName', '联系人'),
  customer('phone', '手机'),
]

export const customerColumns = {
  own: [
    customer('region', '区域'),
    customerName,
    ...whoAndWhere,
    customerDay('createTime', '创建时间'),
  ],
  company: [
    customer('accountType', '类别'),
    customer('region', '区域'),
    customerName,
    customer('priceType', '应用价格'),
    ...whoAndWhere,
    customer('createUserName', '建立人'),
    customerDay('createTime', '创建时间'),
  ],
}

const [bill, billDay, billMoney] = [field<Bill>(), day<Bill>(), money<Bill>()]
const billEnd = [
  bill('logisticsName', '物流'),
  bill('freightMethod', '运费方式'),
  billMoney('freight', '运费'),
  bill('staffName', '销售人'),
  bill('remark', '备注'),
]
const printed: Column<Bill> = {
  key: 'orderPrint',
  title: '已打单',
  // Any other value, also a missing one, leaves the box unticked.
  mark: ({ orderPrint }) => orderPrint === 'yes',
}
const billStart = [
  bill('buyName', '客户'),
  billMoney('goodsPrice', '总额'),
  bill('isDeliverGoods', '可以发货'),
  bill('num', '总数'),
  billDay('createTime', '日期'),
  bill('region', '区域'),
]

export const billColumns = {
  own: [
    ...billStart,
    billMoney('orderPrice', '实际金额'),
    ...billEnd,
    bill('orderCode', '单号'),
    printed,
    bill('logisticsNumber', '物流单号'),
  ],
  company: [
    ...billStart,
    { key: 'lock', title: '锁单', mark: ({ lock }: Bill) => lock === 'locked' },
    billMoney('orderPrice', '实际金额'),
    ...billEnd,
    {
      key: 'warehouseName',
      title: '仓库',
      // A bill without a warehouse name says 多仓 instead of leaving the cell empty.
      text: ({ warehouseName }: Bill) => warehouseName || '多仓',
    },
    bill('orderCode', '单号'),
    printed,
    bill('logisticsNumber', '物流单号'),
  ],
}

const [record, recordDay, recordMoney] = [field<Revenue>(), day<Revenue>(), money<Revenue>()]
export const recordColumns = {
  own: [
    record('recordCode', '编号'),
    recordMoney('amountCollected', '金额'),
    recordDay('statementDate', '账单日期'),
    record('ourAccount', '收付方式'),
    record('moneyRemark', '摘要'),
  ],
  company: [
    record('recordCode', '编号'),
    recordMoney('amountCollected', '金额'),
    record('buyName', '来往单位'),
    recordDay('statementDate', '账单日期'),
    record('expenseItem', '费用项目'),
    record('paymentMethod', '收付方式'),
    recordMoney('writeOffAmount', '销账金额'),
    record('moneyRemark', '摘要'),
    record('ourAccount', '银行账号'),
    record('otherAccount', '对方账号'),
    record('createUserName', '录入人'),
    recordDay('createTime', '录入时间'),
    {
      key: 'examineSign',
      title: '审核标志',
      mark: ({ examineSign }: Revenue) => examineSign === 'yes',
    },
    record('examineUserName', '审核人'),
    recordDay('examineTime', '审核时间'),
    {
      key: 'writeOffSign',
      title: '销账标志',
      mark: ({ writeOffSign }: Revenue) => writeOffSign === 'settled',
    },
    record('writeOffUserName', '销账人'),
    recordDay('writeOffTime', '销账时间'),
  ],
}

/** What is left to be paid, in words. */
function paidState({ owed, orderPrice }: Bill) {
  const cents = toCents(owed, 0)
  // The two amounts are compared as text, so they have to be written alike. '100' owed of '100' is
  // 未付款; '60' owed of '100' says that 60 is still due.
  if (cents > 0) return owed === orderPrice ? '未付款' : `还欠${sumText(owed)}`
  // The sign is turned before the amount is written: '-5' owed is -500 cents, and the words speak
  // of 5 yuan too much.
  if (cents < 0) return `多收${sumText(yuan(-cents))}`
  // Nothing is owed here. A bill of '0' had nothing to pay, so it gets no words instead of 已付清.
  return orderPrice === '0' ? '' : '已付清'
}
/**
 * Done means that exactly '0' is owed: an overpaid bill, with '-5', still counts as open.
 */
export const billLines = (row: Bill): RecordLines => ({
  name: row.buyName,
  sum: row.orderPrice,
  facts: [row.orderCode, shortTime(row.createTime), `${row.num}件`],
  state: paidState(row),
  isDone: row.owed === '0',
})
/**
 * The date is cut to its first ten characters before it is shortened, so a time of day plays no
 * part. It must be a text, since `slice` would fail on null.
 */
export const recordLines = (row: Revenue): RecordLines => ({
  name: row.buyName,
  sum: row.amountCollected,
  facts: [row.recordCode, shortTime(row.statementDate.slice(0, 10)), row.paymentMethod],
  state: row.writeOffSign === 'settled' ? '已销账' : '',
  isDone: true,
})
export const customerLines = (row: BillCustomer): RecordLines => ({
  name: row.name,
  facts: [whoIs(row)],
  state: row.priceType,
  isDone: true,
})
