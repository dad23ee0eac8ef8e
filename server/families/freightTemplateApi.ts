/*
 * Answers the freight rule operations by passing them to the domain functions, with the shop taken
 * from the caller's context and never from the request; the province list alone is a constant that
 * needs neither caller nor database.
 */
import { freightTemplateApi } from '@contract/families/freightTemplateApi'
import { answer } from '../answer'
import {
  addFreightRule,
  changeFreightRule,
  deleteFreightRule,
  listFreightRules,
  provinceGroups,
} from '../domain/orders/freight'

export default answer(freightTemplateApi, {
  async doGetFreightTemplateList(_, { caller, db }) {
    return { list: await listFreightRules(db, caller.shopId) }
  },
  async doGetProvince() {
    return { list: provinceGroups }
  },
  addFreightTemplate: ({ provinceIds, ...rule }, { caller, db }) =>
    addFreightRule(db, caller.shopId, provinceIds, rule),
  updateFreightTemplate: ({ id, ...rule }, { caller, db }) =>
    changeFreightRule(db, caller.shopId, id, rule),
  deleteFreightTemplate: ({ id }, { caller, db }) => deleteFreightRule(db, caller.shopId, id),
})
