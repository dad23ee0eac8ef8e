import { id, me, needed, oneOf, text } from '../fields'
import { answers, get, post } from '../operation'

export interface CompanyLevel {
  name: string
  /** In tenths of the tag price. */
  discount: string
  /** "1" lower stores, "2" approved customers. */
  type: string
  levelCode: string
}

export const companyApi = {
  /** "3" names the levels that are shown beside a product's prices: both ladders. */
  doGetCompanyConfig: get(
    { userId: me, type: oneOf('1', '2', '3') },
    answers<{ list: CompanyLevel[] }>(),
  ),
  doGetApplyToViewThePurchasePriceNumber: get(
    { companyId: me },
    answers<{ waitNum: number; passNum: number; failNum: number }>(),
  ),
  applyToViewThePurchasePrice: post({
    companyId: id,
    userId: me,
    phone: needed(11, '请添加手机号'),
    name: needed(50, '请添加姓名'),
    address: needed(200, '请添加地区'),
    message: text(200),
  }),
}
