/*
 * Follows a company whose people work from several phones at once. The tests set up accounts and
 * starting data by direct requests, make the changes on the pages, and then mostly ask the server
 * what was really stored. Two of them share a pattern: both phones load the same state, the first
 * saves, and the second is told of the difference before its own save counts. Loading both before
 * the first save is what makes the second one outdated.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { ask, peopleAt } from './people'
import { userOf } from './phones'

test('a company lets a customer in at a level, and closes one of its staff', async ({
  browser,
  baseURL,
}) => {
  const { company, anna } = await peopleAt(baseURL!)({
    company: { products: 1, account: { sysLevel: '0' } },
    anna: { account: { shopType: '0' } },
  })
  await anna.post('/api/companyApi/applyToViewThePurchasePrice', {
    companyId: company.id,
    phone: '13800000001',
    name: '安娜',
    address: '杭州市',
    message: '我想拿货,有实体店!',
  })
  // Two phones with the same account: what `head` decides has to show on `atHome`, which isn't
  // reloaded.
  const [head, atHome] = [await userOf(browser, company), await userOf(browser, company)]
  await atHome.page.goto('/pages/shopMall/person/newCustomer/index')
  // Makes sure that the second phone has loaded the open request, so that the later 0 is a change
  // and not a first view.
  await expect(atHome.top.getByText('未处理（1）')).toBeVisible()
  await head.page.goto('/pages/shopMall/person/newCustomer/index')
  // Without a price level the request can't be let through yet; the page leads to the settings
  // first, and the customer is accepted further down.
  await head.tap('通过')
  await expect(head.page.getByText('还未可见价格设置')).toBeVisible()
  await head.tap('立即设置')
  await head.top.getByLabel('可见价格一').fill('老客户')
  await head.top.getByLabel('供货价格').first().fill('6')
  await head.tap('确定')
  await head.top.getByRole('button', { name: /可见价格 请选择/ }).click()
  // The 6 entered as the supply price comes back as 6折 in the choice of levels.
  await head.page.getByRole('button', { name: /6折/ }).click()
  await head.tap('通过')
  await expect(head.top.getByText('已通过（1）')).toBeVisible()
  await expect(atHome.top.getByText('未处理（0）')).toBeVisible()
  await expect(atHome.top.getByRole('button', { name: '通过', exact: true })).toHaveCount(0)
  // Asked with anna's account, so the reply has the price as it is for her at the new level.
  const { data } = await anna.get('/api/shoppingMall/doGetProductDetail', {
    shopProductId: company.products[0]!.id,
  })
  expect(data.list[0]!.sizeList[0]!.price).toBe('119')

  // Swaps the first two digits for 19 and keeps the rest, so 13812 would become 19812: the same
  // length, but not the company's own number.
  const phone = `19${company.phone.slice(2)}`
  await head.page.goto('/pages/shopMall/person/staff/add')
  await head.top.getByLabel('姓名').fill('小雅')
  await head.top.getByLabel('电话').fill(phone)
  await head.top.getByLabel('登录密码').fill('yunshang-77')
  await head.top.getByLabel('按销售额 X').fill('5')
  await head.top.getByLabel('部门').fill('销售部')
  await head.tap('入职时间 请输入入职时间')
  await head.page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await head.tap('保存')
  await expect(head.page.getByText('添加成功')).toBeVisible()
  // The form closes by itself, and would take along what is opened meanwhile.
  await expect(head.page).not.toHaveURL(/staff\/add/)

  const login = { phone, password: 'yunshang-77', loginType: 1 }
  const signedIn = await ask(baseURL!, 'POST', '/api/loginApi/appLogin', login)
  // Takes the company's data but signs in as the new clerk, whose login has just been answered.
  const clerk = await userOf(browser, { ...company, user: signedIn.data })
  await clerk.page.goto('/pages/shopMall/person/storelower/invite')
  await expect(clerk.top.getByText('请联系公司总部设置不同下级的名称和折扣')).toBeVisible()
  await head.page.goto('/pages/shopMall/person/staff/staff')
  await head.tap('关闭')
  await head.page.getByRole('alertdialog').getByRole('button', { name: '确定' }).click()
  await expect(head.top.getByText('暂无员工')).toBeVisible()
  // The clerk's phone was signed in before the account was closed. On the next load it must end at
  // the login page.
  await clerk.page.reload()
  await expect(clerk.page).toHaveURL(/login/)
})

// One changes the words, the other the unit. Neither save may undo the other's field.
test('two people of a company change one product, and both changes count', async ({
  browser,
  baseURL,
}) => {
  const people = peopleAt(baseURL!)
  const { head } = await people({
    head: { account: { sysLevel: '0' }, products: 1, pictures: ['/media/stored.jpg'] },
  })
  const codes = { sysLevel: '88', companyId: head.id }
  // A second call, because the staff account needs the id that the first one gave the company.
  const { staff } = await people({ staff: { account: codes } })
  const [first, second] = [await userOf(browser, head), await userOf(browser, staff)]
  const { id } = head.products[0]!
  const words = ({ top }: typeof first) => top.getByRole('textbox').first()
  for (const user of [first, second]) {
    await user.page.goto(`/pages/shopMall/creatpro/creatproduct?id=${id}`)
    // A filled field shows that the form has its data. Both must have it before the first save.
    await expect(words(user)).not.toHaveValue('')
  }
  await words(first).fill('新款风衣')
  await first.tap('完成编辑')
  await expect(first.page.getByText('修改成功')).toBeVisible()

  await second.top.getByRole('button', { name: /^单位/ }).click()
  await second.page.getByRole('button', { name: '双', exact: true }).click()
  await second.tap('完成编辑')
  const told = second.page.getByRole('alertdialog')
  // The second save is held back: the dialog names the words that were changed meanwhile, and
  // closing it puts them into the form.
  await expect(told).toContainText('→ 新款风衣')
  await told.getByRole('button').click()
  await expect(words(second)).toHaveValue('新款风衣')
  // Now the form holds the other's words and its own unit, so saving again stores both.
  await second.tap('完成编辑')
  await expect(second.page.getByText('修改成功')).toBeVisible()
  const { data } = await head.get('/api/shoppingMall/jumpEditProduct', { shopProductId: id })
  expect(data).toMatchObject({ content: '新款风衣', productUnit: '双' })
})

// The account is staff, with the company's shop as the one to go to; publishing has to open the
// form there instead of being refused.
test('staff publish in their company’s shop', async ({ browser, baseURL }) => {
  const { head } = await peopleAt(baseURL!)({ head: { account: { sysLevel: '0' } } })
  const staff = { sysLevel: '88', companyId: head.id, jumpShopId: head.id }
  const { clerk } = await peopleAt(baseURL!)({ clerk: { account: staff } })
  const { page, tap, top } = await userOf(browser, clerk)
  await page.goto('/')
  await tap('发布商品')
  await expect(page).toHaveURL(/creatpro\/creatproduct/)
  await expect(top.getByText('商品信息').first()).toBeVisible()
})

test('levels that another phone has changed meanwhile are neither lost nor set back', async ({
  browser,
  baseURL,
}) => {
  const { head } = await peopleAt(baseURL!)({ head: { account: { sysLevel: '0' } } })
  const [first, second] = [await userOf(browser, head), await userOf(browser, head)]
  // The label is put together from the place, so 一 gives 一级店铺, the first level.
  const name = ({ top }: typeof first, place: string) => top.getByLabel(`${place}级店铺`)
  const discount = ({ top }: typeof first, at: number) => top.getByLabel('供货价格').nth(at)
  // Gives both phones the same start: one level, 金牌 at 5.
  await head.postJson('/api/companyApi/updateCompanyLevelConfig', {
    type: '1',
    lists: [{ name: '金牌', discount: '5', type: '1', levelCode: '1.1' }],
  })
  for (const user of [first, second]) {
    await user.page.goto('/pages/shopMall/person/storelower/setting')
    await expect(name(user, '一')).toHaveValue('金牌')
  }
  // The first phone lowers the discount to 4.5 and adds a second level at 6; the other phone still
  // shows 5 and a single level.
  await discount(first, 0).fill('4.5')
  await first.tap('+ 添加')
  await name(first, '二').fill('银牌')
  await discount(first, 1).fill('6')
  await first.tap('确定')
  await expect(first.page.getByText('设置成功')).toBeVisible()

  // Touches the name alone. Saved as it stands, this form would set the discount back to 5 and
  // drop the second level.
  await name(second, '一').fill('钻石')
  await second.tap('确定')
  const told = second.page.getByRole('alertdialog')
  await expect(told).toContainText('一级店铺：金牌 5折 → 金牌 4.5折')
  await told.getByRole('button').click()
  // Closing the dialog brings in the other phone's discount, while the name typed here stays.
  await expect(discount(second, 0)).toHaveValue('4.5')
  await second.tap('确定')
  await expect(second.page.getByText('设置成功')).toBeVisible()
  const { data } = await head.get('/api/companyApi/doGetCompanyConfig', { type: '1', delNull: '' })
  // Name and discount are joined so that one comparison covers both: 钻石 from the second phone, 4.5
  // and the whole of 银牌 6 from the first.
  expect(data.list.map((level) => `${level.name} ${level.discount}`)).toEqual([
    '钻石 4.5',
    '银牌 6',
  ])
})
