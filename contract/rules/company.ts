import { sum } from './sum'
import { isMobile } from './mobile'
import { percentOf, toCents } from './money'
import { missing } from './needs'
import { allocate } from './orderMoney'
import { levelSides, type LevelSide } from './price'

/** The numbers of a company's levels; each side has at most as many. */
export const numerals = [...'一二三四五六七八']

/** The code of a level, by its place from 1. */
export const levelCodeAt = (side: LevelSide, place: number) => `${levelSides[side]}.${place}`

/** "1.4" is 四. */
export const numeralOf = (levelCode: string) => numerals[Number(levelCode.split('.')[1]) - 1] ?? ''

/** A level as it is typed; both are empty where a place isn't in use. */
export interface LevelRow {
  name: string
  /** In tenths of the tag price. */
  discount: string
}

export const isFilled = ({ name, discount }: LevelRow) => !!(name.trim() || discount.trim())

/** The first fault among the levels, in words; "" for none. */
export function levelsFault(rows: LevelRow[]) {
  for (const [place, { name, discount }] of rows.entries()) {
    if (!isFilled({ name, discount })) continue
    const level = `${numerals[place]}级店铺`
    const tenths = toCents(discount, -1)
    if (!discount.trim()) return `请输入${level}的折扣`
    if (!name.trim()) return `请输入${level}的名称`
    if (tenths < 0 || tenths > 1000) return `${level}的折扣有误`
  }
  return ''
}

/** Staff sell in the name of their company; who left is known by what they have sold. */
export const staffStates = { open: '1', closed: '2', left: '3' } as const
export type StaffState = keyof typeof staffStates

/** Staff earn a part of the price, or an amount for each piece. */
export const staffPays = { percent: '1', piece: '2' } as const
export type StaffPay = keyof typeof staffPays

/** The pay for orders that came through somebody's own shop. */
export interface StaffRule {
  pay: StaffPay
  /** In per cent, "2.5". */
  percent: string
  /** In cents. */
  perPiece: number
}

/**
 * The pay for each line of an order. A percentage is rounded once for all of them, so that the lines,
 * any of which may go back alone, are together the sum that one would work out by hand.
 */
export function staffEarnings(
  { pay, percent, perPiece }: StaffRule,
  lines: { paid: number; pieces: number }[],
) {
  if (pay === 'piece') return lines.map(({ pieces }) => perPiece * pieces)
  const paid = lines.map((line) => line.paid)
  const all = sum(paid)
  return allocate(percentOf(all, percent), paid)
}

/** A new member of staff as typed. */
export interface StaffForm {
  staffName: string
  phone: string
  password: string
  /** Sent to the phone of somebody who has an account, and a password, already. */
  code: string
  commissionType: (typeof staffPays)[StaffPay]
  /** In per cent. */
  proportion: string
  /** In yuan. */
  rebate: string
  department: string
  dateEntry: string
}

export function staffFault(form: StaffForm) {
  const { staffName, phone, password, code, commissionType, proportion, rebate } = form
  const percent = proportion.trim() ? toCents(proportion, -1) : 0
  const lacking = missing('staff', {
    staffName,
    phone,
    password: password || code,
    pay: proportion.trim() || rebate,
    proportion: commissionType !== staffPays.percent || proportion,
    rebate: commissionType !== staffPays.piece || rebate,
    department: form.department,
    dateEntry: form.dateEntry,
  })
  const faults: [boolean, string][] = [
    [!!lacking, lacking],
    [percent < 0 || percent > 10_000, '比列输入异常'],
    [!!rebate.trim() && toCents(rebate, -1) < 0, '每件的提成价输入异常'],
    [!isMobile(phone), '手机号格式不正确'],
  ]
  return faults.find(([wrong]) => wrong)?.[1] ?? ''
}

/** The states of the orders that came through staff, with the codes of the wire. */
export const staffOrderStates = {
  unpaid: 1,
  unsent: 2,
  travelling: 3,
  suspended: 4,
  done: 5,
  calledOff: 6,
  givenBack: 7,
} as const
export type StaffOrderState = keyof typeof staffOrderStates
/** The same in the company's lists and spreadsheets. */
export const staffOrderWords: Record<StaffOrderState, string> = {
  unpaid: '待付款',
  unsent: '配货中',
  travelling: '待收货',
  suspended: '挂起',
  done: '已完成',
  calledOff: '已取消',
  givenBack: '已退款',
}

/** The time whose sales the ranking of staff counts, with the codes of the wire. */
export const salesPeriods = { all: '0', day: '1', week: '2', month: '3', quarter: '4' } as const
export type SalesPeriod = keyof typeof salesPeriods

/** The figures by which a list of staff may stand, with the codes of the wire. */
export const staffOrders = { amount: '1', pieces: '2', commission: '3' } as const
export type StaffOrder = keyof typeof staffOrders

/** The time whose orders of a lower store are listed, with the codes of the wire. */
export const lowerOrderPeriods = {
  day: '1',
  week: '2',
  month: '3',
  quarter: '4',
  all: '5',
} as const
export type LowerOrderPeriod = keyof typeof lowerOrderPeriods
