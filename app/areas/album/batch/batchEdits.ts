import type { AccountKind } from '@contract/rules/account'

/** The changes that many products can have at once, the last ones only from the head of a company. */
const edits = [
  { value: 'pin', text: '批量置顶' },
  { value: 'unpin', text: '批量取顶' },
  { value: 'categories', text: '批量修改分类' },
  { value: 'prices', text: '批量修改价格' },
  { value: 'variants', text: '批量修改规格' },
  { value: 'text', text: '批量修改文案' },
  { value: 'people', text: '批量修改可见' },
  { value: 'hide', text: '批量设置游客不可见' },
  { value: 'show', text: '批量设置公开' },
  { value: 'move', text: '批量移动到加密空间' },
  { value: 'copy', text: '批量复制到加密空间' },
] as const
export type BatchEdit = (typeof edits)[number]['value']

export const batchEdits = (kind: AccountKind) => (kind === 'head' ? [...edits] : edits.slice(0, 7))
