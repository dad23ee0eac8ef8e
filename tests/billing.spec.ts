/*
 * Follows sellers and staff on their phones as they write bills, note payments, find them again
 * and change them. Each test makes people of its own and shares nothing with the others; where a
 * bill must exist beforehand, writeBook puts it there. The steps go through the visible labels,
 * and several tests finally ask the server's API what was really stored. Waiting for a visible
 * result between steps matters, because the next step builds on it.
 */
import { expect } from '@playwright/test'
import { writeBook } from './billing'
import { test } from './journey'
import { peopleAt } from './people'
import { top, userOf } from './phones'

test('a wholesaler writes a first bill, which waits for its number and outlives a reload', async ({
  browser,
  baseURL,
}) => {
  // One product, in sizes and colours such as 红 S, at 159 a piece.
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const { page, top: shown, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/billnew/billing')

  // Nobody was named yet: the shop sells by itself, and its customers fetch the goods.
  await expect(shown.getByRole('button', { name: '销售人: seller' })).toBeVisible()
  await expect(shown.getByRole('button', { name: '运费方式: 自提' })).toBeVisible()

  // The book has no customers yet, so one is made on the way, with a region, and then picked from
  // the list like any other.
  await tap('选择客户')
  await tap('新建')
  await page.getByRole('button', { name: /所属区域/ }).click()
  await page.getByRole('button', { name: '浙江', exact: true }).click()
  await page.getByLabel('客户名称:').fill('阿芳女装')
  await page.getByRole('button', { name: '新增', exact: true }).click()
  await shown.getByRole('button', { name: '阿芳女装 浙江' }).click()
  await expect(shown.getByLabel('客户:')).toHaveValue('阿芳女装')

  await tap('选择商城商品')
  await tap('选择')
  // 2 and 3 pieces make the 5 on which goods, freight and stock list are checked below.
  await shown.getByLabel('红 S').fill('2')
  await shown.getByLabel('红 M').fill('3')
  await tap('确定')
  await expect(shown.getByText('数量: 5')).toBeVisible()
  await tap('运费方式: 自提')
  await page.getByRole('button', { name: '寄付', exact: true }).click()
  // Stays empty and not 0, as no rule says yet what freight costs.
  await expect(shown.getByLabel('运费:')).toHaveValue('')
  // The seller sets a rule: 3 pieces go for 8, and two more for 2 each.
  await tap('设置销售人')
  await expect(shown.getByText('设置好后运费将自动计算')).toBeVisible()
  // Provinces come grouped, so the groups are flattened before the one of the customer is looked
  // up by name. A rule for another province wouldn't touch this bill.
  const provinces = await seller.get('/api/freightTemplateApi/doGetProvince')
  const zhejiang = provinces.data.list.flatMap(({ list }) => list).find((p) => p.name === '浙江')!
  const rule = { firstNum: 3, firstFreight: 8, continuousNum: 1, continuousFreight: 2 }
  await seller.post('/api/freightTemplateApi/addFreightTemplate', {
    ...rule,
    type: '1',
    provinceIds: zhejiang.id,
  })
  await page.goBack()
  // 8 for the first 3 pieces and 2 for each of the other two: 8 + 2 × 2 = 12. The page works it
  // out on return, without a tap.
  await expect(shown.getByLabel('运费:')).toHaveValue('12')
  // Nothing has been saved yet; the goods must come back from the draft.
  await page.reload()
  await expect(shown.getByText('数量: 5')).toBeVisible()

  await tap('保存')
  await expect(page.getByText('开单成功')).toBeVisible()
  await shown.getByRole('tab', { name: '出库单管理' }).click()
  await expect(shown.getByRole('button', { name: /阿芳女装/ })).toContainText('5件')
  const { data } = await seller.get('/api/openOrderApi/doGetOrderList', { queryKey: '' })
  // 5 × 159 = 795 for the goods, and 807 with the freight of 12.
  expect(data.orderList).toMatchObject([{ num: 5, goodsPrice: '795', orderPrice: '807' }])
})

test('a bill for somebody on the phone has their address, and its money is noted in two taps', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const { page, top: shown, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/billnew/billing')
  // Typed straight into the bill, with no customer chosen from the book.
  await shown.getByLabel('客户:').fill('王姐')
  await shown.getByLabel('地址:').fill('杭州市四季青路9号')
  await tap('选择商城商品')
  await tap('选择')
  await shown.getByLabel('红 S').fill('2')
  await tap('确定')
  await tap('保存')
  await expect(page.getByText('开单成功')).toBeVisible()

  await tap('收款')
  // 2 × 159, filled in from the bill without typing.
  await expect(shown.getByLabel('金额:')).toHaveValue('318')
  // The next bill takes its place, as long as nothing was typed.
  await shown.getByRole('tab', { name: '开单出库' }).click()
  await tap('新单')
  // Several forms have a field of this name, so first and last tell the bill's own from the one
  // for payments.
  await shown.getByLabel('客户:').first().fill('老陈')
  await tap('选择商城商品')
  await tap('选择')
  await shown.getByLabel('红 S').fill('1')
  await tap('确定')
  await tap('保存')
  // Waits until the second bill is saved as well; changing the tab earlier could show the first
  // one's amount.
  await expect(shown.getByRole('button', { name: '新单' })).toHaveCount(2)
  await shown.getByRole('tab', { name: '实收录入' }).click()
  await expect(shown.getByLabel('金额:')).toHaveValue('159')
  // Newest first: row 0 is the second bill with 159, row 1 the first with 318. The loop has to end
  // with row 0, because the payment saved after it belongs to the bill looked up last.
  const { orderList } = (await seller.get('/api/openOrderApi/doGetOrderList', { queryKey: '' }))
    .data
  // Another bill's number brings what that bill is owed.
  for (const [row, owed] of [
    [1, '318'],
    [0, '159'],
  ] as const) {
    await shown.getByLabel('单号:').last().fill(orderList[row]!.orderCode)
    await expect(shown.getByLabel('金额:')).toHaveValue(owed)
  }
  await shown.getByRole('button', { name: /收款账号/ }).click()
  await page.getByRole('button', { name: '现金', exact: true }).click()
  await shown.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await tap('查询')
  // The name and the amount must stand in one record, so the payment went to the second bill.
  await expect(shown.getByRole('article')).toContainText(/老陈.*159/)
  const orderId = orderList[1]!.id
  const { data } = await seller.get('/api/openOrderApi/doGetOrderDetail', { orderId })
  // Row 1 again, the first bill: the address was typed there and nowhere else.
  expect(data.customer).toMatchObject({ name: '王姐', address: '杭州市四季青路9号' })
  const { list } = (await seller.get('/api/openOrderApi/doGetRevenueRecords', { queryKey: '' }))
    .data
  expect(list).toMatchObject([{ name: '老陈', amountCollected: '159' }])
})

/** A company's head office, a bill in its book, and one of its staff. */
async function companyWithBill(origin: string) {
  const people = peopleAt(origin)
  // The head office comes first, as the account of the staff needs its id.
  const { head } = await people({ head: { account: { sysLevel: '0' }, products: 1 } })
  const codes = { sysLevel: '88', companyId: head.id, staffName: '小雅' }
  const { staff } = await people({ staff: { account: codes } })
  // Adds what writeBook returns, among it the orderCode by which the staff find the bill and the
  // xsId that opens it.
  return { head, staff, ...(await writeBook(origin, head)) }
}

test('staff find the company’s bill by its number and note the payment', async ({
  browser,
  baseURL,
}) => {
  const { staff, orderCode } = await companyWithBill(baseURL!)
  const { page, tap } = await userOf(browser, staff)
  const shown = top(page)
  await page.goto('/pages/shopMall/person/bill/billing')
  await shown.getByRole('tab', { name: '实收录入' }).click()
  await shown.getByLabel('单号:').last().fill(orderCode)
  // The customer appears from the number alone, which shows that staff can reach a bill written by
  // the head office.
  await expect(shown.getByLabel('客户:').last()).toHaveValue('阿芳女装')
  await shown.getByRole('button', { name: '新编号' }).click()
  for (const [row, choice] of [
    ['收款账号:', '微信'],
    ['方式:', '支付宝'],
    ['款项:', '货款'],
    ['录入人:', '小雅'],
  ] as const) {
    // A button's name starts with its label and goes on with the present choice, so just the
    // beginning is matched.
    await shown
      .getByRole('button', { name: new RegExp(`^${row}`) })
      .last()
      .click()
    await page.getByRole('button', { name: choice, exact: true }).click()
  }
  // Half a yuan must survive saving and show again in the list.
  await shown.getByLabel('金额:').last().fill('120.5')
  await shown.getByLabel('摘要:').last().fill('尾款')
  await shown.getByRole('button', { name: '保存' }).last().click()
  await expect(page.getByText('保存成功')).toBeVisible()
  await tap('查询')
  // The summary shows once the record is opened.
  await shown.getByRole('button', { name: /120.5/ }).click()
  await expect(shown.getByRole('article').filter({ hasText: '120.5' })).toContainText('尾款')
})

test('pieces beyond the stock are asked about, and the tap that ends the entry still counts', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  await writeBook(baseURL!, seller)
  const { page, top: shown, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/billnew/billing')
  await tap('选择商城商品')
  await tap('选择')
  // Clicked and typed like a person would, so that the field still has the focus. The tap on 确定
  // then ends the entry and opens the question at the same time.
  await shown.getByLabel('红 S').click()
  await page.keyboard.type('9')
  await shown.getByRole('button', { name: '确定' }).tap()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText('库存为3,是否继续添加')
  await question.getByRole('button', { name: '确定' }).tap()
  // 确定 in the picker wasn't tapped a second time: the first tap is carried out once the question
  // is answered.
  await expect(shown.getByText('数量: 9')).toBeVisible()

  // One more size of it leaves these where they are.
  await tap('选择商城商品')
  await tap('选择')
  await shown.getByLabel('红 M').fill('1')
  await tap('确定')
  // 9 + 1. Had the picker started afresh, it would be 1.
  await expect(shown.getByText('数量: 10')).toBeVisible()

  // Whoever means no more of them than there were keeps those.
  await tap('选择商城商品')
  await tap('选择')
  await shown.getByLabel('红 S').fill('12')
  // Going to another field ends the entry too, and asks.
  await shown.getByLabel('红 M').click()
  await question.getByRole('button', { name: '取消' }).tap()
  // Back to the 9 agreed to earlier, neither the stock of 3 nor the 12 just typed.
  await expect(shown.getByLabel('红 S')).toHaveValue('9')
})

test('two people of a company change one bill, and neither takes the other’s goods off', async ({
  browser,
  baseURL,
}) => {
  const { head, staff, xsId } = await companyWithBill(baseURL!)
  const [first, second] = [await userOf(browser, head), await userOf(browser, staff)]
  // Both must have the bill open before either saves. Waiting for the old 2 makes sure that the
  // second person really works on an outdated copy.
  for (const { page, top: shown } of [first, second]) {
    await page.goto(`/pages/shopMall/person/bill/billdetail?xsId=${xsId}`)
    await expect(shown.getByLabel('红 S')).toHaveValue('2')
  }
  await first.top.getByLabel('红 S').fill('5')
  await first.tap('保存')
  await expect(first.page.getByText('提交成功')).toBeVisible()

  // Another size than the first person's, so both changes can stand side by side.
  await second.top.getByLabel('黑 M').fill('3')
  await second.tap('保存')
  const told = second.page.getByRole('alertdialog')
  // The first attempt to save is stopped, and the message names what changed meanwhile, from 2 to
  // 5.
  await expect(told).toContainText('红 S：2件 → 5件')
  await told.getByRole('button').click()
  // Afterwards the form has the other's 5 and still its own 3, so saving again loses neither.
  await expect(second.top.getByLabel('红 S')).toHaveValue('5')
  await expect(second.top.getByLabel('黑 M')).toHaveValue('3')
  await second.tap('保存')
  await expect(second.page.getByText('提交成功')).toBeVisible()
  const { data } = await staff.get('/api/dravikApi/doGetOrderDetail', { xsId })
  // 5 from the first person, 3 from the second, and the two lines of 2 that nobody touched: 12 in
  // all.
  expect(data.order.num).toBe(5 + 2 + 2 + 3)
})

test('names added in the settings of bills are not lost without a question', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const { page, top: shown, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/billnew/setting')
  // Typed but not yet added to the list, which must already count as a change.
  await shown.getByPlaceholder('请输入快递公司名称').fill('中通快递')
  const leave = page.getByRole('button', { name: '返回' }).last()
  const question = page.getByRole('alertdialog')
  await leave.click()
  await expect(question).toContainText('修改还没有保存')
  await question.getByRole('button', { name: '继续编辑' }).click()
  // Now it is in the list and the field is done with, but nothing is saved, so leaving has to ask
  // again.
  await tap('添加快递公司')
  await leave.click()
  await expect(question).toContainText('修改还没有保存')
})

test('bills and payments of other days are gone once a period is chosen', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  await writeBook(baseURL!, seller)
  const { page, top: shown, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/billnew/billing')
  // Sees the entry before choosing the period. Without that, an empty list might just not have
  // loaded yet, and the test would pass for nothing.
  async function chooseYesterday() {
    await expect(shown.getByRole('article')).toContainText('阿芳女装')
    await tap('全部时间')
    await page.getByRole('button', { name: '昨天', exact: true }).click()
    await page.getByRole('button', { name: '确定', exact: true }).click()
    await expect(shown.getByText(/^没有找到/)).toBeVisible()
  }
  await shown.getByRole('tab', { name: '出库单管理' }).click()
  await chooseYesterday()
  await shown.getByRole('tab', { name: '实收录入' }).click()
  await tap('查询')
  // The payments start from 全部时间 again, so the period chosen for the bills hasn't carried over to
  // them.
  await chooseYesterday()
})
