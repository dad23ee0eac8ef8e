import type { DraftStock } from './draft'

export interface MallDraft extends Pick<DraftStock, 'colorList' | 'sizeList' | 'eassyShopkucun'> {
  content: string
  pictures: number
  /** Whether the price table was saved for this product. */
  hasPrices: boolean
}

/** The first thing that keeps mall goods from being published; `marks` shows what is required. */
export function missingBeforePublishing(draft: MallDraft): { text: string; marks: boolean } | null {
  const checks: [missing: boolean, text: string, marks: boolean][] = [
    [draft.content.trim() === '', '请输入内容', true],
    [draft.pictures === 0, '请上传图片', false],
    [draft.colorList.length === 0, '请填写商品颜色', true],
    [draft.sizeList.length === 0, '请填写尺码', true],
    [!draft.hasPrices, '请填写价格', true],
    [draft.eassyShopkucun.length === 0, '请填写库存', false],
    [draft.eassyShopkucun.some((row) => row.skuStock === ''), '请填写完库存', false],
  ]
  const first = checks.find(([missing]) => missing)
  return first ? { text: first[1], marks: first[2] } : null
}
