import { and, between, count, desc, eq, gt, isNull, ne, sql, type SQL } from 'drizzle-orm'
import type { RevenueRecord } from '@contract/families/billRecords'
import type { SharedEditing } from '@contract/fields'
import type { Sheet } from '@contract/operation'
import { revenueStates, yesNoCodes, type RevenueFilter } from '@contract/rules/bill'
import { yuan } from '@contract/rules/money'
import { needs } from '@contract/rules/needs'
import { sum } from '@contract/rules/sum'
import { sumText } from '@contract/rules/sumText'
import { endOfToday, momentOf, now, startOf, timeText } from '../../clock'
import type { Db } from '../../db/connection'
import { madeBetween, placeOf, whole, wholeList, type Days, type PageWish } from '../../db/lists'
import { revenueRecord, salesBill } from '../../db/schema'
import { newId } from '../../ids'
import { askFirst, found, refuse, refuseOvertaken } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { findable, foundBy, nextNumber } from './book'
import { customerOf } from './customers'

type Row = typeof revenueRecord.$inferSelect
type Bill = typeof salesBill.$inferSelect

export interface RevenueForm extends Partial<SharedEditing> {
  billCode: string
  customerId: string
  ourAccount: string
  /** The day of the payment. */
  statementDate: string
  amount: number
  remark: string
  expenseItem?: string
  paymentMethod?: string
  createUserName?: string
  /** False: more than is still owed has to be confirmed first. */
  confirmed?: boolean
}

/** A bill may be for somebody whose name was only typed, and so may the payment that comes with it. */
export async function newRecord(
  db: Db,
  shopId: string,
  customerId: string,
  typed = '',
  cameWith = '',
) {
  const customerName = await nameOf(db, shopId, customerId, typed)
  const [id, code] = [newId(), await nextNumber(db, shopId, 'records')]
  const times = { statementTime: now(), createTime: now() }
  const customer = { customerId, customerName }
  await db.insert(revenueRecord).values({ id, shopId, code, cameWith, ...customer, ...times })
  return { id, recordCode: code }
}

const nameOf = async (db: Db, shopId: string, customerId: string, typed: string) =>
  customerId || !typed ? (await customerOf(db, shopId, customerId)).name : typed

const isOwn = (shopId: string, id: string) =>
  and(eq(revenueRecord.id, id), eq(revenueRecord.shopId, shopId))

/** Whoever notes a payment for it meanwhile waits. */
async function billWith(db: Db, shopId: string, code: string) {
  const [bill] = await db
    .select()
    .from(salesBill)
    .where(and(eq(salesBill.shopId, shopId), eq(salesBill.code, code), salesBill.saved))
    .for('update')
  return bill
}

/** Two people may note the same money: a second payment of more than is owed is asked about. */
async function askAboutSurplus(db: Db, bill: Bill, row: Row, sent: number) {
  const isKnown = row.saved && row.billCode === bill.code
  const before = isKnown ? row.amount : 0
  const paid = (await paidByBill(db, bill.shopId, [bill.code])).get(bill.code) ?? 0
  const others = paid - before
  const owed = bill.goods + bill.freight - others
  if (others <= 0 || sent <= Math.max(owed, before)) return
  const left = owed > 0 ? `还欠${sumText(yuan(owed))}` : '已付清'
  const [known, more] = [others, sent].map((cents) => sumText(yuan(cents)))
  askFirst(`该单已收款${known}，${left}。确定还要录入${more}吗？`)
}

/** Payments that were noted for no bill, or without a sum, can still be corrected in all else. */
export async function saveRecord(
  db: Db,
  shopId: string,
  id: string,
  { confirmed = true, ...form }: RevenueForm,
) {
  const bill = await billWith(db, shopId, form.billCode)
  const [row] = await db.select().from(revenueRecord).where(isOwn(shopId, id)).for('update')
  const before = found(row, '账单不存在')
  if (before.writeOffTime) refuse('该账单已销账，不能修改')
  const version = refuseOvertaken(before.version, form)
  if (form.amount < before.writeOffAmount) refuse('金额不能小于已销账的金额')
  // What was noted by mistake becomes nothing.
  if (!form.amount && !before.saved) refuse(needs.ownRevenue.amountCollected)
  if (!bill && !(before.saved && form.billCode === before.billCode)) refuse('单号不存在，请核对')
  if (bill && !confirmed) await askAboutSurplus(db, bill, before, form.amount)
  const { statementDate, customerId, billCode, remark, draftId: _, ...values } = form
  const payer = bill ?? {
    customerId,
    customerName: await nameOf(db, shopId, customerId, before.customerName),
  }
  const isSettled = before.writeOffAmount > 0 && before.writeOffAmount === form.amount
  // A back office has looked at another sum.
  const isExamined = isSettled || before.amount === form.amount
  await db
    .update(revenueRecord)
    .set({
      ...values,
      version,
      billCode,
      remark,
      ...payerOf(payer, { code: before.code, shopId, billCode, remark }),
      saved: true,
      statementTime: momentOf(statementDate.slice(0, 10)),
      examineTime: isExamined ? before.examineTime : null,
      writeOffTime: isSettled ? now() : null,
    })
    .where(eq(revenueRecord.id, id))
}

type Payer = Pick<Row, 'customerId' | 'customerName'>
/** Whose money it is, with the words by which a search finds it. */
export const payerOf = (
  { customerId, customerName }: Payer,
  { shopId, code, billCode, remark }: Pick<Row, 'shopId' | 'code' | 'billCode' | 'remark'>,
) => ({
  customerId,
  customerName,
  ...findable(shopId, [code, billCode, customerName, remark]),
})

/** What is paid for a bill was paid by its customer: they are another one once the bill says so. */
export async function followCustomer(db: Db, { shopId, code }: Bill, customer: Payer) {
  const payments = await db
    .select()
    .from(revenueRecord)
    .where(and(eq(revenueRecord.shopId, shopId), eq(revenueRecord.billCode, code)))
  for (const payment of payments)
    await db
      .update(revenueRecord)
      .set(payerOf(customer, payment))
      .where(eq(revenueRecord.id, payment.id))
}

/**
 * The payment that came with a new bill follows it for as long as that is being saved for the first
 * time: after a lost answer it may have been corrected. What somebody else has noted stays.
 */
export async function savePaymentWith(
  db: Db,
  shopId: string,
  { bill, isNew }: { bill: Pick<Bill, 'id' | 'code'>; isNew: boolean },
  { customerName, amount, ...form }: Omit<RevenueForm, 'billCode'> & { customerName: string },
) {
  const draftId = form.draftId ?? bill.id
  const written = { ...form, amount, billCode: bill.code, version: undefined, draftId }
  const payments = await db
    .select()
    .from(revenueRecord)
    .where(and(eq(revenueRecord.shopId, shopId), eq(revenueRecord.billCode, bill.code)))
  const known = payments.find(({ cameWith }) => cameWith === draftId)
  if (known) {
    const isTouched = known.version !== draftId || known.writeOffAmount
    if (!isTouched && amount) await saveRecord(db, shopId, known.id, written)
    else if (!isTouched) await deleteRecord(db, shopId, known.id)
    return
  }
  if (!amount || (!isNew && payments.some((payment) => payment.amount === amount))) return
  const { id } = await newRecord(db, shopId, form.customerId, customerName, draftId)
  await saveRecord(db, shopId, id, written)
}

export async function deleteRecord(db: Db, shopId: string, id: string) {
  const [row] = await db.select().from(revenueRecord).where(isOwn(shopId, id)).for('update')
  if (found(row, '账单不存在').writeOffAmount) refuse('该账单已销账，不能删除')
  await db.delete(revenueRecord).where(isOwn(shopId, id))
}

/** A back office has looked at a payment. */
export async function examineRecord(db: Db, id: string) {
  const [row] = await db
    .update(revenueRecord)
    .set({ examineTime: now() })
    .where(and(eq(revenueRecord.id, id), isNull(revenueRecord.examineTime)))
    .returning({ code: revenueRecord.code })
  return found(row, '该账单已审核').code
}

/** A back office settles a payment, in whole or in part. After the whole nobody corrects it any more. */
export async function settleRecord(db: Db, id: string, amount: number) {
  const [known] = await db
    .select()
    .from(revenueRecord)
    .where(eq(revenueRecord.id, id))
    .for('update')
  const row = found(known, '账单不存在')
  const writeOffAmount = row.writeOffAmount + amount
  if (!row.examineTime) refuse('请先审核')
  if (row.writeOffTime || amount <= 0 || writeOffAmount > row.amount) refuse('销账金额有误')
  const writeOffTime = writeOffAmount === row.amount ? now() : null
  await db
    .update(revenueRecord)
    .set({ writeOffAmount, writeOffTime })
    .where(eq(revenueRecord.id, id))
  return row.code
}

const record = (row: Row): RevenueRecord => ({
  id: row.id,
  version: row.version,
  recordCode: row.code,
  orderCode: row.billCode,
  buyId: row.customerId,
  buyName: row.customerName,
  statementDate: timeText(row.statementTime),
  amountCollected: yuan(row.amount),
  expenseItem: row.expenseItem,
  paymentMethod: row.paymentMethod || row.ourAccount,
  moneyRemark: row.remark,
  ourAccount: row.ourAccount,
  otherAccount: '',

  createUserName: row.createUserName,
  createTime: timeText(row.createTime),
  examineSign: yesNoCodes[row.examineTime ? 'yes' : 'no'],
  examineTime: timeText(row.examineTime),
  examineUserName: row.examineTime ? '运营台' : '',

  writeOffAmount: yuan(row.writeOffAmount),
  writeOffTime: timeText(row.writeOffTime),
  writeOffSign: revenueStates[row.writeOffTime ? 'settled' : 'open'],
  writeOffUserName: row.writeOffAmount ? '运营台' : '',
})

export interface RecordsWish extends PageWish, Days {
  only?: RevenueFilter
  queryKey: string
}

const filters: Record<RevenueFilter, SQL | undefined> = {
  unexamined: isNull(revenueRecord.examineTime),
  unsettled: eq(revenueRecord.writeOffAmount, 0),
  partlySettled: and(gt(revenueRecord.writeOffAmount, 0), isNull(revenueRecord.writeOffTime)),
}

const matching = (shopId: string, { only, queryKey, ...days }: RecordsWish) =>
  and(
    eq(revenueRecord.shopId, shopId),
    sql`${revenueRecord.saved}`,
    only && filters[only],
    madeBetween(revenueRecord.statementTime, days),
    foundBy(revenueRecord, shopId, queryKey),
  )

async function page(db: Db, shopId: string, wish: RecordsWish) {
  const { limit, skipped } = placeOf(wish, 50)
  const rows = await db
    .select()
    .from(revenueRecord)
    .where(matching(shopId, wish))
    .orderBy(desc(revenueRecord.statementTime), desc(revenueRecord.id))
    .limit(limit)
    .offset(skipped)
  return rows.map(record)
}

export async function listRecords(db: Db, shopId: string, wish: RecordsWish) {
  const { statementTime } = revenueRecord
  const today = between(statementTime, startOf('day'), endOfToday())
  const sumOf = (which = sql`true`) =>
    sql<number>`coalesce(sum(${revenueRecord.amount}) filter (where ${which}), 0)::float8`
  const [all] = await db
    .select({ total: count(), amount: sumOf(), today: sumOf(today) })
    .from(revenueRecord)
    .where(matching(shopId, wish))
  const { total, amount, today: fresh } = all!
  return {
    list: await page(db, shopId, wish),
    total,
    amount: yuan(amount),
    today: yuan(fresh),
  }
}

export async function recordDetail(db: Db, shopId: string, id: string) {
  const [row] = await db.select().from(revenueRecord).where(isOwn(shopId, id))
  return record(found(row, '账单不存在'))
}

/** What was paid for bills in all, in cents, by their numbers. */
export async function paidByBill(db: Db, shopId: string, codes: string[]) {
  const { billCode, amount } = revenueRecord
  const rows = codes.length
    ? await db
        .select({ billCode, paid: sql<number>`sum(${amount})::float8` })
        .from(revenueRecord)
        .where(
          and(
            eq(revenueRecord.shopId, shopId),
            sql`${billCode} = any(${sql.param(codes)})`,
            revenueRecord.saved,
          ),
        )
        .groupBy(billCode)
    : []
  return new Map(rows.map((row) => [row.billCode, row.paid]))
}

/** The last payment for a bill, with the sum of all. One that was taken back, and is 0, is none. */
export async function paidFor(db: Db, shopId: string, billCode: string) {
  const rows = await db
    .select()
    .from(revenueRecord)
    .where(
      and(
        eq(revenueRecord.shopId, shopId),
        eq(revenueRecord.billCode, billCode),
        ne(revenueRecord.amount, 0),
        revenueRecord.saved,
      ),
    )
    .orderBy(desc(revenueRecord.statementTime), desc(revenueRecord.id))
  return rows[0] && record({ ...rows[0], amount: sum(rows, ({ amount }) => amount) })
}

const heads = [
  '编号',
  '账单日期',
  '单号',
  '来往单位',
  '费用项目',
  '收付方式',
  '金额',
  '销账金额',
  '摘要',
  '银行账号',
  '录入人',
  '录入时间',
]

export async function recordSheet(db: Db, shopId: string, wish: RecordsWish): Promise<Sheet> {
  const rows = whole(await page(db, shopId, wholeList(wish)))
  return {
    name: '实收账',
    rows: [
      heads,
      ...rows.map((row) => [
        row.recordCode,
        row.statementDate.slice(0, 10),
        row.orderCode,
        row.buyName,
        row.expenseItem,
        row.paymentMethod,
        ...[row.amountCollected, row.writeOffAmount].map(Number),
        row.moneyRemark,
        row.ourAccount,
        row.createUserName,
        row.createTime,
      ]),
    ],
  }
}

onErase('revenue', {
  /** Nobody could read any more who owes what. */
  async forgo(db, userId) {
    const paid = sql`(select coalesce(sum(${revenueRecord.amount}), 0) from ${revenueRecord}
      where ${revenueRecord.shopId} = ${userId} and ${revenueRecord.billCode} = ${salesBill.code}
        and ${revenueRecord.saved})`
    const owed = sql<number>`sum(greatest(0, ${salesBill.goods} + ${salesBill.freight} - ${paid}))::float8`
    const [row] = await db
      .select({ owed })
      .from(salesBill)
      .where(and(eq(salesBill.shopId, userId), salesBill.saved))
    return row?.owed ? `您的出库单还有${sumText(yuan(row.owed))}没有收款，注销后将无法查看。` : ''
  },
})
