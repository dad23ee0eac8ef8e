import { and, eq, isNull } from 'drizzle-orm'
import { codesOf, type Account } from '@contract/rules/account'
import type { StaffPerformance, StaffStatistics, StaffUser } from '@contract/families/companyApi'
import {
  staffFault,
  staffPays,
  staffStates,
  type SalesPeriod,
  type StaffForm,
  type StaffOrder,
  type StaffRule,
  type StaffState,
} from '@contract/rules/company'
import { toCents, yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { codePurposes } from '@contract/rules/signIn'
import { wordOf } from '@contract/rules/steps'
import { day, dayText, momentOf, now, startOf } from '../../clock'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import { partsOf, type Days, type PageWish } from '../../db/lists'
import { takeTurns, transaction } from '../../db/transaction'
import { account, staffMember } from '../../db/schema'
import { seeds } from '../../demo/seeds'
import { notify } from '../../notices'
import { found, refuse } from '../../refusal'
import { passwordFits } from '../../passwords'
import { endSessionsOf } from '../../sessions'
import {
  accountByPhone,
  createAccount,
  forgetTyped,
  lockedPerson,
  newPassword,
  readAccount,
} from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { acceptCode, useAcceptedCode } from '../accounts/codes'
import { onFirstProof } from '../accounts/joining'
import { onErase } from '../accounts/leaving'
import { changeColleague } from '../chat/members'
import { refusalToJoin } from '../partners/newcomers'
import { isStaffOf } from '../people/belonging'
import { moneyOnItsWay } from '../wallet/shares'
import { balanceOf } from '../wallet/wallet'
import { figuresSince, periods, soldBy, staffOf, type Figures } from '../figures'

/** One for each company for which somebody has worked. */
const employment = [staffMember.companyId, staffMember.userId]

const unsettled: StaffRule = { pay: 'percent', percent: '', perPiece: 0 }

export const ruleText = ({ pay, percent, perPiece }: StaffRule) =>
  pay === 'piece' ? `${yuan(perPiece)}元/件` : `${percent || '0'}%`

const isStaff = (companyId: string) => and(isStaffOf(companyId), isNull(account.removalTime))

/** The people who sell in a company's name now, closed accounts too, or those who `left` it. */
async function membersOf(
  db: Db,
  companyId: string,
  { staffId, left = false }: { staffId?: string; left?: boolean } = {},
) {
  const hasLeft = eq(staffMember.state, 'left')
  const rows = await db
    .select({ person: account, terms: staffMember })
    .from(account)
    .leftJoin(
      staffMember,
      and(eq(staffMember.userId, account.id), eq(staffMember.companyId, companyId)),
    )
    .where(and(left ? hasLeft : isStaff(companyId), staffId ? eq(account.id, staffId) : undefined))
  return rows.map(({ person, terms }) => ({
    person,
    name: (left && terms?.name) || person.staffName || person.name,
    // They may have another one since.
    phone: left ? '' : person.phone,
    state: terms?.state ?? 'open',
    dateEntry: terms?.dateEntry || dayText(person.createTime),
    department: terms?.department ?? '',
    rule: terms ?? unsettled,
    ownPassword: terms?.ownPassword ?? false,
  }))
}
type Member = Awaited<ReturnType<typeof membersOf>>[number]

const employeeOf = async (db: Db, companyId: string, staffId: string) =>
  found((await membersOf(db, companyId, { staffId }))[0], '该员工已离开公司')

/** The same, or somebody who has left: what they sold and earned stays in the company's books. */
export async function presentOrFormer(db: Db, companyId: string, staffId: string) {
  const [former] = await membersOf(db, companyId, { staffId, left: true })
  return former ?? employeeOf(db, companyId, staffId)
}

const soldIn = ({ turnover, soldPieces, staffEarnings }: Figures) => ({
  cents: turnover,
  pieces: soldPieces,
  earned: staffEarnings,
})
type Sold = ReturnType<typeof soldIn>

/** What each of them has sold for this company since some days. */
async function salesOf<Name extends string>(
  db: Db,
  companyId: string,
  members: Member[],
  days: Record<Name, string>,
) {
  const names = members.map(({ person }) => soldBy(companyId, person.id))
  const figures = await figuresSince(db, names, days)
  return ({ person }: Member) => figures(soldBy(companyId, person.id))
}

const recordOf = (
  { person, name, phone, rule, state, ...member }: Member,
  sold: Sold,
): StaffUser => ({
  id: person.id,
  staffName: name,
  head: person.head,
  phone,
  commissionType: staffPays[rule.pay],
  proportion: rule.percent || '0',
  rebate: yuan(rule.perPiece),
  department: member.department,
  dateEntry: member.dateEntry,
  state: staffStates[state],
  salesNum: sold.pieces,
  salesCount: yuan(sold.cents),
  commission: yuan(sold.earned),
})

const ranked = <Row>(
  rows: Row[],
  { limit = 10, offset = 1 }: PageWish,
  ...by: ((row: Row) => number)[]
) =>
  rows
    .toSorted((a, b) => by.reduce((order, value) => order || value(b) - value(a), 0))
    .slice((offset - 1) * limit, offset * limit)

/** The first day of a period; "" is before all others. */
const beginOf = (period: SalesPeriod) => (period === 'all' ? '' : dayText(startOf(period)))

/** Pieces and amounts may be those of different periods. */
export async function ranking(
  db: Db,
  companyId: string,
  {
    state,
    since,
    ...page
  }: PageWish & { state: StaffState; since: { pieces: SalesPeriod; cents: SalesPeriod } },
) {
  const all = await membersOf(db, companyId, { left: state === 'left' })
  const members = all.filter((member) => member.state === state)
  const days = { pieces: beginOf(since.pieces), cents: beginOf(since.cents) }
  const figures = await salesOf(db, companyId, members, days)
  const rows = members.map((member) => {
    const { pieces, cents } = figures(member)
    const paidBy = member.rule.pay === 'piece' ? pieces : cents
    return {
      member,
      sold: { ...soldIn(cents), pieces: pieces.soldPieces, earned: paidBy.staffEarnings },
    }
  })
  return ranked(
    rows,
    page,
    ({ sold }) => sold.cents,
    ({ sold }) => sold.pieces,
  ).map(({ member, sold }) => recordOf(member, sold))
}

interface Search extends PageWish, Days {
  queryKey: string
  order: StaffOrder
}
const figureOf: Record<StaffOrder, keyof Sold> = {
  amount: 'cents',
  pieces: 'pieces',
  commission: 'earned',
}

/** Staff with their sales between two days, both of them included. */
export async function staffList(db: Db, companyId: string, wish: Search) {
  const parts = partsOf(wish.queryKey.toLowerCase())
  const members = (await membersOf(db, companyId)).filter(({ name, person }) => {
    const text = `${name} ${person.phone}`.toLowerCase()
    return parts.every((part) => text.includes(part))
  })
  const end = wish.endTime?.slice(0, 10)
  const days = {
    from: wish.startTime?.slice(0, 10) ?? '',
    after: end ? dayText(new Date(+momentOf(end) + day)) : '9',
  }
  const figures = await salesOf(db, companyId, members, days)
  const rows = members.map((member) => {
    const counted = figures(member)
    const [sinceStart, sinceEnd] = [soldIn(counted.from), soldIn(counted.after)]
    const sold = {
      cents: sinceStart.cents - sinceEnd.cents,
      pieces: sinceStart.pieces - sinceEnd.pieces,
      earned: sinceStart.earned - sinceEnd.earned,
    }
    return { member, sold }
  })
  return ranked(rows, wish, ({ sold }) => sold[figureOf[wish.order]]).map(({ member, sold }) =>
    recordOf(member, sold),
  )
}

/** All sales and earnings of staff for the company, also of those who have left since. */
export async function staffStatistics(db: Db, companyId: string): Promise<StaffStatistics> {
  const sellers = staffOf(companyId)
  const { all, day: today, week, mon } = (await figuresSince(db, [sellers], periods()))(sellers)
  return {
    staffNum: await db.$count(account, isStaff(companyId)),
    commission: yuan(all.staffEarnings),
    salesCount: yuan(all.turnover),
    salesNum: all.soldPieces,
    daySalesNum: today.soldPieces,
    weekSalesNum: week.soldPieces,
    monSalesNum: mon.soldPieces,
    daySalesCount: yuan(today.turnover),
    weekSalesCount: yuan(week.turnover),
    monSalesCount: yuan(mon.turnover),
  }
}

export async function performanceOf(
  db: Db,
  companyId: string,
  staffId: string,
): Promise<StaffPerformance> {
  const member = await presentOrFormer(db, companyId, staffId)
  const days = { ...periods(), year: dayText(startOf('year')) }
  const sales = (await salesOf(db, companyId, [member], days))(member)
  return {
    staffName: member.name,
    phone: member.phone,
    allCommission: yuan(sales.all.staffEarnings),
    allSalesNum: sales.all.soldPieces,
    allSalesCount: yuan(sales.all.turnover),
    daySalesNum: sales.day.soldPieces,
    weekSalesNum: sales.week.soldPieces,
    monSalesNum: sales.mon.soldPieces,
    yearSalesNum: sales.year.soldPieces,
    daySalesCount: yuan(sales.day.turnover),
    weekSalesCount: yuan(sales.week.turnover),
    monSalesCount: yuan(sales.mon.turnover),
    yearSalesCount: yuan(sales.year.turnover),
  }
}

/** What the company and its new staff have agreed on. */
function agreedIn(form: StaffForm) {
  const fault = staffFault(form)
  if (fault) refuse(fault)
  return {
    name: form.staffName.trim(),
    pay: wordOf(staffPays, form.commissionType)!,
    percent: yuan(toCents(form.proportion, 0)),
    perPiece: toCents(form.rebate, 0),
    department: form.department.trim(),
    dateEntry: form.dateEntry,
  }
}
type Agreed = ReturnType<typeof agreedIn>
type Known = typeof account.$inferSelect

/** Refuses to add staff a second time, unless it is the same wish once more: its answer was lost. */
async function refuseOtherTerms(
  db: Db,
  companyId: string,
  { id, passwordHash }: Known,
  agreed: Agreed,
  typed: string,
) {
  const same = Object.entries(agreed).map(([key, value]) =>
    eq(staffMember[key as keyof Agreed], value),
  )
  const [known] = await db
    .select({ ownPassword: staffMember.ownPassword })
    .from(staffMember)
    .where(and(eq(staffMember.userId, id), eq(staffMember.companyId, companyId), ...same))
  if (known && (known.ownPassword || (await passwordFits(typed, passwordHash)))) return
  refuse('该手机号已是您的员工')
}

/** Whoever has an account agrees to join by telling the code that was sent to the phone. */
async function checkConsent(db: Db, companyId: string, before: Known, code: string) {
  await checkHireable(db, personOf(before))
  if (!code.trim()) refuse('该手机号已注册，请输入对方收到的验证码')
  await acceptCode(db, before.phone, codePurposes.check, code, companyId)
}

/** Whoever has no account yet gets one, with this password. */
async function employ(
  db: Db,
  companyId: string,
  agreed: Agreed,
  { phone, before, passwordHash = '' }: { phone: string; before?: Known; passwordHash?: string },
) {
  const { name } = agreed
  const above = { upperId: companyId, companyId, staffName: name }
  if (before) {
    await useAcceptedCode(db, phone, codePurposes.check)
    await checkHireable(db, await lockedPerson(db, before.id))
    await become(db, before.id, 'staff', above)
  }
  const { id: userId } =
    before ?? (await createAccount(db, { ...codesOf('staff', above), name, phone, passwordHash }))
  const terms = {
    ...agreed,
    companyId,
    state: 'open' as const,
    leftTime: null,
    createTime: now(),
    ownPassword: Boolean(before),
  }
  await db
    .insert(staffMember)
    .values({ ...terms, userId })
    .onConflictDoUpdate({ target: employment, set: terms })
  await changeColleague(db, companyId, userId)
}

/**
 * The company makes an account for its staff. An account that is there already is its owner's: it
 * keeps its own password, name and money. Answers whether it has no password: its owner signs in by codes.
 */
export async function hire(db: Db, companyId: string, form: StaffForm) {
  const agreed = agreedIn(form)
  const { phone, password, code } = form
  const before = await accountByPhone(db, phone)
  if (before && isStaffAt(companyId, personOf(before)))
    await refuseOtherTerms(db, companyId, before, agreed, password)
  else {
    if (before) await checkConsent(db, companyId, before, code)
    const passwordHash = before ? undefined : await newPassword(password, phone)
    const isDone = await transaction(db, async (tx) => {
      await takeTurns(tx, `phone ${phone}`)
      // The same wish has come twice at once, and the other one has made the account.
      if (!before && (await accountByPhone(tx, phone))) return false
      await employ(tx, companyId, agreed, { phone, before, passwordHash })
      return true
    })
    if (!isDone) return hire(db, companyId, form)
  }
  return { byCode: before?.passwordHash === '' }
}

const isStaffAt = (companyId: string, { kind, shopId }: Account) =>
  kind === 'staff' && shopId === companyId

/** Whoever runs a shop would lose it. */
async function checkHireable(db: Db, person: Account) {
  const refusal = await refusalToJoin(db, person, 'work')
  if (refusal) refuse(refusal)
}

/** Closed staff are out at the next tap, on every phone. */
export async function openOrClose(db: Db, companyId: string, staffId: string, state: StaffState) {
  const { name, person, ownPassword } = await employeeOf(db, companyId, staffId)
  // Nobody is shut out from money of their own.
  if (state === 'closed') {
    if (ownPassword) refuse('该员工用的是自己的账号，不能关闭，可以直接删除')
    if ((await balanceOf(db, staffId)) || (await moneyOnItsWay(db, staffId)))
      refuse('该员工的钱包里有自己的钱，不能关闭，可以直接删除')
  }
  const { createTime } = person
  await db
    .insert(staffMember)
    .values({ userId: staffId, companyId, name, state, createTime })
    .onConflictDoUpdate({ target: employment, set: { state } })
  if (state === 'closed') await endSessionsOf(db, staffId)
}

/** Somebody sells for the company no more. Their sales, and its name for them, stay in its books. */
async function endEmployment(db: Db, companyId: string, { person, name }: Member) {
  const left = { state: 'left' as const, leftTime: now() }
  const { id: userId, createTime } = person
  await db
    .insert(staffMember)
    .values({ ...left, userId, companyId, name, createTime })
    .onConflictDoUpdate({ target: employment, set: { ...left, name } })
  await become(db, userId, 'buyer')
}

/**
 * Dismissed staff have no part in the company any more, and a password that it gave is worth nothing:
 * the phone's owner may go on with the account as a buyer, by a code.
 */
export async function dismiss(db: Db, companyId: string, staffId: string) {
  const employee = await employeeOf(db, companyId, staffId)
  await endEmployment(db, companyId, employee)
  if (!employee.ownPassword) await forgetTyped(db, staffId)
  const { name: company } = await readAccount(db, companyId)
  await notify(db, staffId, 'news', '您已不再是公司员工', {
    aboutId: companyId,
    message: `${company}已将您移出，您可以继续使用自己的账号`,
  })
  await endSessionsOf(db, staffId)
}

// Whoever finds out that a company has made an account for their phone, and closed it, isn't shut out by that.
onFirstProof(async (db, staffId) => {
  const closed = and(eq(staffMember.userId, staffId), eq(staffMember.state, 'closed'))
  const [row] = await db.select().from(staffMember).where(closed)
  if (row) await dismiss(db, row.companyId, staffId)
})

onErase('staff', {
  /** The company hears what it has to pay, and finds them at once among those who have left. */
  async close(db, userId) {
    const { kind, companyId } = await lockedPerson(db, userId)
    if (kind !== 'staff') return
    const employee = await employeeOf(db, companyId, userId)
    const { all } = (await salesOf(db, companyId, [employee], { all: '' }))(employee)
    await endEmployment(db, companyId, employee)
    const earned = `累计提成${sumText(yuan(all.staffEarnings))}，可在“已离开”中查看`
    await notify(db, companyId, 'news', '员工已离开', {
      aboutId: userId,
      message: `${employee.name}已注销账号，不再是您的员工，${earned}`,
    })
  },
  // For whoever asked before that was so.
  erase: (db, userId) =>
    db.update(staffMember).set({ state: 'left' }).where(eq(staffMember.userId, userId)),
})
seeds('company', ['storefront', 'orders'], () => import('./demo'))
