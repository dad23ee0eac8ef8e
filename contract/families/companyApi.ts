import {
  id,
  list,
  me,
  mine,
  mobile,
  needed,
  ofDays,
  oneOf,
  optional,
  paging,
  record,
  text,
} from '../fields'
import { answers, get, post, postJson, sheet } from '../operation'
import type { StaffState, staffStates } from '../rules/company'
import { needs } from '../rules/needs'
import type { LevelSide, levelSides } from '../rules/price'

export interface CompanyLevel {
  name: string
  /** In tenths of the tag price. */
  discount: string
  type: (typeof levelSides)[LevelSide]
  levelCode: string
  /** The number of lower stores at it; only where the levels of stores are asked for. */
  num?: string
}

/** Staff with what they sold in the periods that were asked for. */
export interface StaffUser {
  id: string
  staffName: string
  head: string
  phone: string
  /** "1": `proportion` per cent of what is paid; "2": `rebate` yuan for each piece. */
  commissionType: '1' | '2'
  proportion: string
  rebate: string
  department: string
  dateEntry: string
  /** "1" open, "2" closed, "3" left; then there is no phone. */
  state: (typeof staffStates)[StaffState]
  salesNum: number
  salesCount: string
  commission: string
}

/** All staff together. */
export interface StaffStatistics {
  staffNum: number
  commission: string
  salesCount: string
  salesNum: number
  daySalesNum: number
  weekSalesNum: number
  monSalesNum: number
  daySalesCount: string
  weekSalesCount: string
  monSalesCount: string
}

export interface StaffPerformance {
  staffName: string
  phone: string
  /** All that they have earned here. */
  allCommission: string
  allSalesNum: number
  allSalesCount: string
  daySalesNum: number
  weekSalesNum: number
  monSalesNum: number
  yearSalesNum: number
  daySalesCount: string
  weekSalesCount: string
  monSalesCount: string
  yearSalesCount: string
}

/** An order that came through a staff account's shop. */
export interface StaffOrderLine {
  name: string
  proName: string
  proNum: number
  orderPrice: string
  /** The rule, "5%" or "2元/件", and what came of it. */
  commissionTypeStr: string
  commissionStr: string
  orderStatus: number
}

/** A store that joined through the staff's invitation. */
export interface StaffInvitee {
  id: string
  head: string
  name: string
  levelStr: string
  createTime: string
}

export interface LowerStore {
  id: string
  name: string
  head: string
  createTime: string
  newProductNum: number
  productNum: number
  /** The member of staff who invited it. */
  staffName: string
}

/** Somebody who asks to see the company's purchase prices. */
export interface PriceApplication {
  id: string
  name: string
  phone: string
  address: string
  message: string
  createTime: string
  levelCode: string
  /** The month in which it was made. */
  mon: number
}

/** The offer in an invitation to become a lower store. */
export interface StoreInvitation {
  companyId: string
  name: string
  head: string
  levelName: string
  discount: string
}

const company = { right: 'company' } as const
/** For answers that tell whether a phone is registered. */
const scarce = { hourly: 40 }
const period = oneOf('0', '1', '2', '3', '4')

const levels = list(
  record({ name: text(6), discount: text(5), type: text(1), levelCode: text(5) }),
  8,
)

export const companyApi = {
  doGetStaffStatistics: get({ companyId: me }, answers<StaffStatistics>(), company),
  /**
   * The ranking. Pieces (`salesType1`) and amounts (`salesType2`) have periods of their own: "0" all,
   * "1" today, "2" this week, "3" this month, "4" this quarter. `state`: "1" open, "2" closed, "3" left.
   */
  doGetStaffUserList2: get(
    {
      companyId: me,
      state: oneOf('1', '2', '3'),
      salesType1: period,
      salesType2: period,
      ...paging,
    },
    answers<{ list: StaffUser[] }>(),
    company,
  ),
  /** `sort`: "1" by amount, "2" by pieces, "3" by commission. */
  doGetStaffUserList: get(
    { companyId: me, queryKey: text(50), sort: oneOf('1', '2', '3'), ...ofDays, ...paging },
    answers<{ list: StaffUser[] }>(),
    company,
  ),
  /** `byCode`: the account has no password of its own, and the typed one doesn't count. */
  addStaffUser: post(
    {
      companyId: me,
      staffName: text(50),
      phone: text(20),
      password: text(64),
      code: text(6),
      commissionType: oneOf('1', '2'),
      proportion: text(10),
      rebate: text(10),
      department: text(50),
      dateEntry: text(10),
    },
    answers<{ byCode: boolean }>(),
    { ...company, ...scarce, reads: true },
  ),
  updateStaffUserState: post(
    { companyId: me, staffId: id, state: oneOf('1', '2') },
    undefined,
    company,
  ),
  deleteStaffUser: post({ companyId: me, staffId: id }, undefined, company),

  doGetStatisticsByStaffId: get({ staffId: id }, answers<StaffPerformance>(), company),
  doGetStaffOrderList: get(
    { staffId: id, ...ofDays, ...paging },
    answers<{ list: StaffOrderLine[] }>(),
    company,
  ),
  exportStaffOrderList: sheet({ staffId: id, ...ofDays }, company),
  /** The stores that the caller has brought to the company, at one level. */
  doGetStaffInviterUserList: get(
    { staffId: me, queryKey: text(50), level: text(10), ...paging },
    answers<{ list: StaffInvitee[] }>(),
    { right: 'companyBusiness' },
  ),

  /**
   * The levels of the caller's company: "1" of stores, "2" of customers, "3" both, as they are shown
   * beside a product's prices. `delNull` "0" has the places that aren't in use, too.
   */
  doGetCompanyConfig: get(
    { userId: mine, type: oneOf('1', '2', '3'), delNull: text(1) },
    answers<{ list: CompanyLevel[] }>(),
  ),
  /**
   * All levels of one side, in their order; what isn't there is in use no more. Who names the levels
   * that stood there `before` takes no others away.
   */
  updateCompanyLevelConfig: postJson(
    { companyId: me, type: oneOf('1', '2'), lists: levels, before: optional(levels) },
    undefined,
    company,
  ),

  doGetSubordinateUserListByLevel: get(
    { userId: me, level: text(10), ...paging },
    answers<{ list: LowerStore[] }>(),
    company,
  ),
  updateUserLevel: post({ companyId: me, userId: id, level: text(10) }, undefined, company),
  deleteUserLevel: post({ companyId: me, userId: id }, undefined, {
    ...company,
    forgets: 'addSubordinateUser',
  }),
  /** `state`: nobody has this phone. */
  addSubordinateUser: post(
    { companyId: me, level: text(10), phone: mobile, code: text(6) },
    answers<{ state: boolean; name: string; phone: string; levelStr: string }>(),
    { ...company, ...scarce, once: true },
  ),
  createInvitation: post({ userId: me, sysLevel: text(10) }, answers<{ code: string }>(), {
    right: 'companyBusiness',
    once: true,
  }),
  doGetInvitation: get({ code: text(40) }, answers<StoreInvitation>()),
  /**
   * The caller's shop becomes a lower store, as it was invited. One that is there already, its answer
   * was lost, hears that it is done.
   */
  acceptInvitation: post({ userId: me, code: text(40) }, undefined, {
    right: ['joinCompany', 'manage'],
  }),

  doGetApplyToViewThePurchasePriceNumber: get(
    { companyId: mine },
    answers<{ waitNum: number; passNum: number; failNum: number }>(),
    { right: 'companyBusiness' },
  ),
  doGetPurchasePriceApply: get(
    { companyId: me, state: oneOf('1', '2', '3'), ...ofDays, ...paging },
    answers<{ list: PriceApplication[] }>(),
    company,
  ),
  /** `state`: "2" lets somebody in at a level, "3" refuses; either may be changed later. */
  processingApplications: post(
    { id, state: oneOf('2', '3'), levelCode: text(10) },
    undefined,
    company,
  ),
  applyToViewThePurchasePrice: post(
    {
      companyId: id,
      userId: me,
      phone: needed(11, needs.priceApplication.phone),
      name: needed(50, needs.priceApplication.name),
      address: needed(200, needs.priceApplication.address),
      message: text(200),
    },
    undefined,
    { once: true },
  ),
}
