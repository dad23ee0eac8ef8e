import { id, ids, me, money, oneOf } from '../fields'
import { answers, get, post } from '../operation'

export interface FreightTemplate {
  id: string
  no: string
  province: string
  /** "1" by pieces, "2" by weight. */
  type: string
  /** Kilograms or pieces. */
  firstNum: string
  firstFreight: string
  continuousNum: string
  continuousFreight: string
}

export interface ProvinceGroup {
  letter: string
  list: { id: string; name: string }[]
}

const type = oneOf('1', '2')
// Kilograms and pieces have two decimals at most, as amounts do.
const rule = {
  firstNum: money,
  firstFreight: money,
  continuousNum: money,
  continuousFreight: money,
}

const managing = { right: 'manage' } as const

export const freightTemplateApi = {
  doGetFreightTemplateList: get({ userId: me }, answers<{ list: FreightTemplate[] }>()),
  doGetProvince: get({}, answers<{ list: ProvinceGroup[] }>(), { open: true }),
  addFreightTemplate: post({ userId: me, type, ...rule, provinceIds: ids(50) }, undefined, {
    ...managing,
    once: true,
  }),
  updateFreightTemplate: post({ userId: me, id, type, ...rule }, undefined, {
    ...managing,
    edits: 'doGetFreightTemplateList',
  }),
  deleteFreightTemplate: post({ userId: me, id }, undefined, {
    ...managing,
    forgets: 'addFreightTemplate',
  }),
}
