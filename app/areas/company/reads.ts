/*
 * Sends the company area's reads and turns the app's own words for states, periods and orders into
 * the codes that the API takes. The two staff lists and the staff orders also have their rows put
 * back into words, through translatedRows; the other reads return the reply as request gives it.
 * Nothing is kept between calls, and the caller passes the page it wants.
 */
import type { StaffOrderLine, StaffUser } from '@contract/families/companyApi'
import { applicationStates, type ApplicationState } from '@contract/rules/application'
import {
  lowerOrderPeriods,
  salesPeriods,
  staffOrders,
  staffOrderStates,
  staffPays,
  staffStates,
  type LowerOrderPeriod,
  type SalesPeriod,
  type StaffOrder,
  type StaffState,
} from '@contract/rules/company'
import { mallStates } from '@contract/rules/mallOrder'
import { levelSides, type LevelSide } from '@contract/rules/price'
import { momentsOf } from '@/platform/chinaDay'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { inWords, translatedRows } from '@/server/words'

/**
 * Taken from the parameter of momentsOf, so the two can't drift apart.
 */
type Days = Parameters<typeof momentsOf>[0]

/** The levels in use of one side; `all` has the empty places between them, too. */
export const readLevels = (side: LevelSide, all = false, options?: RequestOptions) => {
  const wish = { type: levelSides[side], delNull: all ? '0' : '' }
  return request.get('/api/companyApi/doGetCompanyConfig', wish, options)
}

/**
 * Both staff lists run their rows through this, so a member has the same form whichever read it
 * came from. StaffMember is derived from the result: a field translated here changes the type as
 * well.
 */
const memberOf = (member: StaffUser) =>
  inWords(member, { state: staffStates, commissionType: staffPays })
export type StaffMember = ReturnType<typeof memberOf>
/** Staff by their sales; pieces and amounts may be counted since different days. */
export const readStaffRanking = async (
  state: StaffState,
  since: { pieces: SalesPeriod; amounts: SalesPeriod },
  page: PageAsked,
) =>
  translatedRows(
    await request.get('/api/companyApi/doGetStaffUserList2', {
      state: staffStates[state],
      salesType1: salesPeriods[since.pieces],
      salesType2: salesPeriods[since.amounts],
      ...page,
    }),
    memberOf,
  )

/**
 * Unlike the ranking, this list isn't narrowed by state.
 */
export const readStaff = async (
  order: StaffOrder,
  wish: { queryKey: string; startTime: string; endTime: string },
  page: PageAsked,
) =>
  translatedRows(
    await request.get('/api/companyApi/doGetStaffUserList', {
      ...wish,
      sort: staffOrders[order],
      ...page,
    }),
    memberOf,
  )

/**
 * Names only orderStatus for translation.
 */
const staffOrderOf = (order: StaffOrderLine) => inWords(order, { orderStatus: staffOrderStates })

/** Orders that came through one of the staff. */
export const readStaffOrders = async (
  wish: { staffId: string; startTime: string; endTime: string },
  page: PageAsked,
) =>
  translatedRows(
    await request.get('/api/companyApi/doGetStaffOrderList', { ...wish, ...page }),
    staffOrderOf,
  )

/**
 * The rows aren't put into words here: compare their state with the codes of applicationStates,
 * not with the word that was passed in.
 */
export const readPriceApplications = (state: ApplicationState, days: Days, page: PageAsked) =>
  request.get('/api/companyApi/doGetPurchasePriceApply', {
    state: applicationStates[state],
    ...momentsOf(days),
    ...page,
  })

/** The states in which the orders of a lower store are listed. */
export type LowerOrderState = 'unpaid' | 'paid' | 'shipped' | 'done'

/**
 * Each LowerOrderState has to be a key of mallStates, or the lookup doesn't compile.
 */
export const readLowerOrders = (
  userId: string,
  { state, period }: { state: LowerOrderState; period: LowerOrderPeriod },
  page: PageAsked,
) =>
  request.get('/api/userInfoApi/doGetUserOrderList', {
    userId,
    queryState: mallStates[state],
    queryTimeType: lowerOrderPeriods[period],
    ...page,
  })
