import { expect, test } from '@playwright/test'
import { ask, peopleAt, type Person } from './people'
import { phoneOf, top } from './phones'

const editor = '/pages/shopMall/creatpro/creatproduct'

test('what is typed waits for its person through a sign-in elsewhere, and for nobody else', async ({
  browser,
  baseURL,
}) => {
  const { seller, other } = await peopleAt(baseURL!)({ seller: { products: 1 }, other: {} })
  const page = await phoneOf(browser, seller)
  const shown = top(page)
  const tap = (name: string) => shown.getByRole('button', { name, exact: true }).first().click()
  const price = shown.getByLabel('M 折后价')

  const signInElsewhere = ({ phone, password }: Person) =>
    ask(baseURL!, 'POST', '/api/loginApi/appLogin', { phone, password, code: '', loginType: '1' })
  async function returnAs({ phone, password }: Person) {
    await page.getByText('当前账号已在另一台设备登录').waitFor()
    await page.getByRole('button', { name: '确定' }).click()
    await shown.getByPlaceholder('请输入手机号码').fill(phone)
    await shown.getByPlaceholder('请输入密码').fill(password)
    await shown.getByRole('checkbox').click()
    await tap('登录')
  }

  await page.goto('/')
  await tap('编辑')
  await shown.getByPlaceholder('商品描述').fill('加厚的新款')
  await tap('价格设置')
  await price.fill('-12。5元')
  await signInElsewhere(seller)
  await returnAs(seller)
  await expect(price).toHaveValue('12.5')

  await tap('返回')
  await page.getByRole('button', { name: '继续编辑' }).click()
  await tap('保存')
  await expect(shown.getByPlaceholder('商品描述')).toHaveValue('加厚的新款')
  await tap('价格设置')
  await expect(price).toHaveValue('12.5')
  await tap('返回')

  await signInElsewhere(seller)
  await tap('颜色')
  await returnAs(other)
  await expect(shown.getByRole('heading', { name: 'other' })).toBeVisible()
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(kept).not.toContain('加厚的新款')
})

for (const [what, answer] of [
  ['is gone', { status: 404 }],
  ['is the start page', { contentType: 'text/html', body: '<!doctype html>' }],
] as const)
  test(`a screen whose file ${what} after an update opens all the same`, async ({
    browser,
    baseURL,
  }) => {
    const { seller } = await peopleAt(baseURL!)({ seller: {} })
    const page = await phoneOf(browser, seller)
    await page.goto(editor)
    await top(page).getByPlaceholder('商品描述').fill('加厚的新款')
    await page.route('**/assets/sizetemplate-*.js', (route) => route.fulfill(answer))
    page.once('load', () => page.unroute('**/assets/sizetemplate-*.js'))
    await top(page).getByRole('button', { name: '尺码对照表' }).click()
    await expect(top(page).getByText('这里空空如也')).toBeVisible()
    await page.goBack()
    await expect(top(page).getByPlaceholder('商品描述')).toHaveValue('加厚的新款')
  })
