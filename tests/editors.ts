import { expect, type Page } from '@playwright/test'
import { tap, top } from './phones'

/** Names what is to be published, 红 and 黑 in S and M. The sizes stay open, for more of them. */
export async function describeGoods(page: Page, facts: Record<string, string>) {
  await tap(page, '商品信息')
  for (const [field, text] of Object.entries(facts))
    await top(page).getByPlaceholder(`请输入商品${field}`).fill(text)
  await tap(page, '保存')
  await tap(page, '颜色')
  for (const colour of ['红', '黑']) await tap(page, colour)
  await tap(page, '保存')
  await tap(page, '尺码')
  for (const size of ['S', 'M']) await tap(page, size)
}

/** From the goods' names to their stock, all that a listing needs but words and pictures. */
export async function fillIn(page: Page) {
  await describeGoods(page, { 名称: '针织衫', 重量: '0.4' })
  await tap(page, '保存')
  await tap(page, '价格设置')
  await top(page).getByPlaceholder('请输入吊牌价').fill('199')
  const discount = top(page).getByLabel('折扣:')
  await discount.fill('8')
  await discount.fill('')
  await expect(top(page).getByLabel('S 折后价')).toHaveValue('')
  await discount.fill('80')
  await expect(top(page).getByLabel('S 折后价')).toHaveValue('159.2')
  await tap(page, '四舍五入')
  await expect(top(page).getByLabel('S 折后价')).toHaveValue('159')
  await tap(page, '保存')
  await tap(page, '库存(0)')
  for (const colour of ['红', '黑']) await top(page).getByLabel(`${colour}批量设置`).fill('5')
  await tap(page, '保存')
  await expect(top(page).getByText('库存(20)')).toBeVisible()
}
