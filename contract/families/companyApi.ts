import { id, me, needed, oneOf, paging, text } from '../fields'
import { answers, get, post } from '../operation'
import { needs } from '../rules/needs'
import type { LevelSide, levelSides } from '../rules/price'

export interface CompanyLevel {
  name: string
  /** In tenths of the tag price. */
  discount: string
  type: (typeof levelSides)[LevelSide]
  levelCode: string
}

export interface StaffUser {
  id: string
  staffName: string
}

export const companyApi = {
  /** Staff accounts of the caller's company that are open ("1"). */
  doGetStaffUserList2: get(
    { companyId: me, state: text(1), salesType1: text(1), salesType2: text(1), ...paging },
    answers<{ list: StaffUser[] }>(),
    { right: 'company' },
  ),
  /** "3" names the levels that are shown beside a product's prices: both ladders. */
  doGetCompanyConfig: get(
    { userId: me, type: oneOf('1', '2', '3') },
    answers<{ list: CompanyLevel[] }>(),
  ),
  doGetApplyToViewThePurchasePriceNumber: get(
    { companyId: me },
    answers<{ waitNum: number; passNum: number; failNum: number }>(),
    { right: 'companyBusiness' },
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
