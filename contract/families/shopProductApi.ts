import { id, me, needed, oneOf, picture } from '../fields'
import { answers, get, post } from '../operation'
import { needs } from '../rules/needs'

/** What a shop calls its two dimensions of variants. */
export interface SpecNames {
  specsOne: string
  specsTwo: string
}

/** A size chart or an after-sale statement, kept as a picture for many products. */
export interface SpecImageTemplate {
  id: string
  image: string
}

/** "1" size chart, "2" after-sale statement. */
const templateKind = oneOf('1', '2')

export const shopProductApi = {
  doGetSpecsNameByUserId: get({ userId: id }, answers<SpecNames>(), { open: true }),
  updateSpecsName: post({
    userId: me,
    specsOne: needed(6, '请输入规格名称'),
    specsTwo: needed(6, '请输入规格名称'),
  }),
  doGetSpecsImageTemplateList: get(
    { userId: me, type: templateKind },
    answers<{ list: SpecImageTemplate[] }>(),
  ),
  addSpecsImageTemplate: post(
    { userId: me, type: templateKind, image: picture(needs.sizeChart.image) },
    undefined,
    { once: true },
  ),
  deleteSpecsImageTemplate: post({ id }),
}
