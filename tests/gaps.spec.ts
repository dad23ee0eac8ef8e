/*
 * Sends forms with nothing filled in and checks that the page marks what is missing and leads
 * there. The table drives the loop: field asks for the focus, list for a text that has come into
 * view, and an entry with neither is checked for its mark alone.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

/** Forms with nothing in them, their main button, and the field into which it leads or the list that it opens. */
const forms = [
  { path: 'my/recharge', button: '立即支付', field: '充值金额' },
  { path: 'team/teamCreate', button: '完成创建' },
  { path: 'shopMall/person/staff/add', button: '保存', field: '姓名' },
  { path: 'shopMall/person/sendCoupon/index', button: '保存', field: '优惠券金额' },
  { path: 'shopMall/person/couponSetting', button: '保存', field: '总奖励金额' },
  { path: 'order/orderExport/orderExport?type=sold', button: '确定', list: '开始日期' },
  { path: 'order/orderAdminPostage', button: '确定', list: '全选' },
]

test('whoever sends an empty form is led to what it lacks', async ({ browser, baseURL }) => {
  const { head } = await peopleAt(baseURL!)({ head: { account: { sysLevel: '0' } } })
  const { page, top, tap } = await userOf(browser, head)
  for (const { path, button, field, list } of forms) {
    await page.goto(`/pages/${path}`)
    await tap(button)
    // A locator that matches several elements fails here, so a single mark is part of the check;
    // the path tells which form failed.
    await expect(top.locator('.gap'), path).toBeVisible()
    if (field) await expect(top.getByLabel(field), path).toBeFocused()
    if (list) await expect(top.getByText(list, { exact: true }), path).toBeVisible()
  }

  // Of several alike the one that is empty.
  await page.goto('/pages/shopMall/person/sendCoupon/setting')
  await top.getByLabel('发放').fill('5')
  await tap('添加无门槛')
  await tap('保存')
  // The first 发放 holds 5 and the second was just added, so the focus has to skip the first.
  await expect(top.getByLabel('发放').last()).toBeFocused()
  await expect(top.locator('.gap')).toHaveCount(1)
})
