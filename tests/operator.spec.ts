/*
 * Drives the operator's desk in a browser against a server of its own, started with the desk
 * password that is typed here. Two warehouses are added for one merchant; then a stock count with
 * one unknown line is refused, and the corrected one is accepted for the second warehouse.
 */
import { expect } from '@playwright/test'
import { test } from './ownServer'
import { peopleAt } from './people'

test.use({ settings: { DESK_PASSWORD: 'velvora-desk' } })

test('what was counted in a warehouse stands there still when one line of it is wrong', async ({
  browser,
  own,
}) => {
  const { head } = await peopleAt(own.origin)({
    head: { products: 1, account: { sysLevel: '0' } },
  })
  const page = await (await browser.newContext()).newPage()
  await page.goto(`${own.origin}/desk`)
  await page.getByLabel('密码').fill('velvora-desk')
  await page.getByRole('button', { name: '进入' }).click()
  await page.getByRole('link', { name: '仓库' }).click()
  for (const name of ['余杭仓', '萧山仓']) {
    await page.getByLabel('公司手机号').fill(head.phone)
    await page.getByLabel('仓库名称').fill(name)
    await page.getByRole('button', { name: '新增仓库' }).click()
    await expect(page.getByRole('status')).toContainText(name)
    // Waiting for the emptied field keeps a late reset from wiping out the next name.
    await expect(page.getByLabel('仓库名称')).toHaveValue('')
  }
  const { name } = head.products[0]!
  const second = page.getByRole('row', { name: /萧山仓/ })
  const goods = second.getByLabel('库存')
  // The XXL line is the one that isn't found; the S line is good and is sent again alone below.
  await goods.fill(`${name} 红 S 3\n${name} 红 XXL 2`)
  await second.getByRole('button', { name: '盘点' }).click()
  await expect(page.getByRole('alert')).toContainText('没有找到')
  // Both lines must stay in the field, so that one can be corrected without typing the rest again.
  await expect(goods).toHaveValue(`${name} 红 S 3\n${name} 红 XXL 2`)
  await goods.fill(`${name} 红 S 3`)
  await second.getByRole('button', { name: '盘点' }).click()
  await expect(page.getByRole('status')).toHaveText('已盘点：萧山仓')
  await expect(goods).toHaveValue('')
})
