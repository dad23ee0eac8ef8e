import type { Page } from '@playwright/test'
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
