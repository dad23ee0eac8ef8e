import { expect, type Browser, type Page } from '@playwright/test'
import { test } from './journey'
import { codeAt, peopleAt, type Person } from './people'
import { userOf } from './phones'

const hangzhou = { latitude: 30.2741, longitude: 120.1551 }

async function phoneInHangzhou(browser: Browser, person: Person) {
  const phone = await userOf(browser, person)
  await phone.page.context().grantPermissions(['geolocation'])
  await phone.page.context().setGeolocation(hangzhou)
  return phone
}

/** How wide the circles of rank B stand on the map, in pixels of the screen. */
const circleWidth = (page: Page) =>
  page.locator('.goods-map canvas').evaluate((canvas: HTMLCanvasElement) => {
    const { width, height } = canvas
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, width, height)
    const columns: number[] = []
    for (let at = 0; at < data.length; at += 4)
      if (data[at] === 84 && data[at + 1] === 126 && data[at + 2] === 126)
        columns.push((at / 4) % width)
    if (!columns.length) return 0
    const ends = columns.reduce(([a, b], x) => [Math.min(a!, x), Math.max(b!, x)], [width, 0])
    return Math.round(((ends[1]! - ends[0]!) / width) * canvas.clientWidth)
  })

test('dealers stand on the map with their circles; who was given one province sees it until stopped', async ({
  browser,
  baseURL,
}) => {
  test.slow()
  const { head, viewer } = await peopleAt(baseURL!)({ head: { mapOf: '云裳服饰' }, viewer: {} })
  const ranks = await head.get('/api/regionUserApi/doGetRank')
  const list = ranks.data.list.map((rank) => ({ ...rank, diameter: '4' }))
  await head.postJson('/api/regionUserApi/updateRegionRank', { list })

  const { page, top, tap } = await phoneInHangzhou(browser, head)
  await page.goto('/pages/shopMall/person/index')
  await tap('控货系统')
  await expect(top.getByText('云裳服饰')).toBeVisible()
  await tap('名单')
  await tap('新增')
  // Without typed work one leaves without a question.
  await expect(top.getByRole('radio', { name: '10000' })).toBeChecked()
  await tap('返回')
  await tap('新增')
  await top.getByPlaceholder('请输入店铺名称').fill('武林店')
  await top.getByPlaceholder('请输入姓名').fill('陈慧敏')
  await top.getByPlaceholder('请输入手机号码').fill('13800000001')
  await top.getByRole('button', { name: '地址' }).click()
  const place = page.getByRole('dialog', { name: '选择地址' })
  await expect(place.getByLabel('详细地址')).toHaveValue(/^浙江省杭州市/)
  await place.getByRole('button', { name: '确定' }).click()
  const days = page.getByRole('dialog', { name: /时间$/ })
  for (const name of ['授权开始时间', '授权结束时间']) {
    await top.getByRole('button', { name }).click()
    await days.getByRole('button', { name: '确定' }).click()
    await expect(days).toBeHidden()
  }
  const nextYear = String(new Date(Date.now() + 8 * 3_600_000).getUTCFullYear() + 1)
  await expect(top.getByRole('button', { name: '授权结束时间' })).toContainText(nextYear)
  await top.getByRole('radio', { name: '5000' }).click()
  await tap('确认新增')
  await expect(top.getByRole('article')).toContainText('武林店')
  await tap('返回')
  await expect(top.getByLabel('门店')).toContainText('武林店')
  await expect.poll(() => circleWidth(page)).toBeGreaterThan(100)
  const before = await circleWidth(page)

  await tap('设置')
  await tap('控货条件设置')
  await top.getByLabel('B级控货直径').fill('8')
  await tap('确定')
  await tap('授予查询人员')
  await top.getByRole('button', { name: '新增' }).first().click()
  await top.getByPlaceholder('请输入姓名').fill('小雅')
  await top.getByPlaceholder('请输入手机号码').fill(viewer.phone)
  for (const name of ['授权可查询开始时间', '授权可查询结束时间']) {
    await top.getByRole('button', { name }).click()
    await days.getByRole('button', { name: '确定' }).click()
    await expect(days).toBeHidden()
  }
  await tap('代理')
  await tap('江苏')
  await tap('确认授权')
  await expect(top.getByRole('article')).toContainText('仅查看')
  await page.goto('/pages/shopMall/map/index')
  await expect.poll(() => circleWidth(page)).toBeGreaterThan(before * 1.9)
  expect(await circleWidth(page)).toBeLessThan(before * 2.1)

  const suzhou = { address: '江苏省苏州市姑苏区', latitude: 31.31, longitude: 120.62 }
  const period = { startTime: '2027-01-01', endTime: '2099-12-31' }
  await head.post('/api/regionUserApi/addRegionUser', {
    type: '1',
    shopName: '观前店',
    name: '顾丽娟',
    phone: '13800000002',
    rank: 'A',
    ...suzhou,
    ...period,
  })

  const other = await phoneInHangzhou(browser, viewer)
  await other.page.goto('/pages/shopMall/person/index')
  await other.tap('控货系统')
  const signIn = other.page.getByRole('dialog', { name: '请登陆企业控货系统' })
  await signIn.getByText('验证码登陆').click()
  await signIn.getByPlaceholder('请输入手机号').fill(viewer.phone)
  await signIn.getByText('发送验证码').click()
  await expect(signIn.getByText(/^\d+秒$/)).toBeVisible()
  await signIn.getByPlaceholder('请输入验证码').fill(await codeAt(baseURL!)(viewer.phone))
  await signIn.getByRole('button', { name: '确认' }).click()
  await expect(other.top.getByLabel('门店')).toContainText('观前店')
  const search = other.top.getByPlaceholder('请输入地名或店铺名')
  await search.fill('武林店')
  await search.press('Enter')
  await expect(other.page.getByText('暂无对应门店或地址')).toBeVisible()

  await tap('设置')
  await tap('授予查询人员')
  await tap('停止')
  await expect(top.getByRole('button', { name: '恢复' })).toBeVisible()
  await search.press('Enter')
  await expect(other.page.getByText('您的查询权限已停止')).toBeVisible()
  await expect(signIn).toBeVisible()
  await expect(other.top.getByLabel('门店')).toBeHidden()
})

test('two administrators change ranks at once, also after a reload', async ({
  browser,
  baseURL,
}) => {
  const { head } = await peopleAt(baseURL!)({ head: { mapOf: '云裳服饰' } })
  const { page, top, tap } = await userOf(browser, head)
  await page.goto('/pages/shopMall/map/condition')
  await expect(top.getByLabel('A级控货直径')).toHaveValue('10')
  const ranks = async () => (await head.get('/api/regionUserApi/doGetRank')).data.list
  const change = async (rank: string, diameter: string) => {
    const list = (await ranks()).filter((one) => one.rank === rank)
    await head.postJson('/api/regionUserApi/updateRegionRank', {
      list: list.map((one) => ({ ...one, diameter })),
    })
  }
  await change('A', '12')
  await page.reload()
  await expect(top.getByLabel('A级控货直径')).toHaveValue('12')
  await top.getByLabel('B级控货直径').fill('9')
  await change('C', '7')
  await tap('确定')
  await expect(page.getByText('修改成功')).toBeVisible()
  expect((await ranks()).slice(0, 3).map(({ diameter }) => diameter)).toEqual(['12', '9', '7'])
})
