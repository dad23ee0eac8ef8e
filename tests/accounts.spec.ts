import { expect, type Browser, type Page } from '@playwright/test'
import { test } from './journey'
import { codeAt, peopleAt } from './people'
import { phoneOf, tap, top as topOf } from './phones'
import { choose, picture } from './pictures'

let numbers = Math.floor(Math.random() * 1e8)
const newNumber = () => `137${String(++numbers % 1e8).padStart(8, '0')}`

/** Somebody with a phone of their own. */
async function somebody(browser: Browser, baseURL: string | undefined) {
  const page = await (await browser.newContext()).newPage()
  const codeOf = codeAt(baseURL!)
  const top = page.locator('.screen:not([inert])')

  async function enterCode(number: string) {
    await top.getByText(/获取验证码|发送验证码/).click()
    await expect(top.getByText(/^\d+(s|后)/)).toBeVisible()
    await top.getByPlaceholder('请输入验证码').fill(await codeOf(number))
  }
  return {
    page,
    top,
    enterCode,
    async register(number: string, password = 'geheim77') {
      await page.goto('/pages/login/login')
      await top.getByText('注册账号').click()
      await top.getByPlaceholder('请输入手机号码').fill(number)
      await enterCode(number)
      await top.getByPlaceholder('请输入密码').fill(password)
      await top.getByPlaceholder('请再次输入密码').fill(password)
      await top.getByRole('checkbox').click()
      await top.getByText('确认并登录').click()
      await atHome(page)
    },
    async signIn(number: string, password = 'geheim77') {
      await top.getByPlaceholder('请输入手机号码').fill(number)
      await top.getByPlaceholder('请输入密码').fill(password)
      await top.getByRole('checkbox').click()
      await top.getByRole('button', { name: '登录', exact: true }).click()
    },
  }
}
const atHome = (page: Page) => expect(topOf(page).getByText('首页', { exact: true })).toBeVisible()
const profile = '/pages/my/myInfo/myInfo'

test('a new shop begins with the guide, which stays away once skipped', async ({
  browser,
  baseURL,
}) => {
  const { page, top, register } = await somebody(browser, baseURL)
  await register(newNumber())
  await expect(page.getByText('引导一：如何添加商品')).toBeVisible()

  // The introduction tells of the own shop, not of one that a shared link leads to.
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  await page.goto(`/pages/shopMall/index?in=${seller.id}`)
  await expect(top.getByText('关注', { exact: true })).toBeVisible()
  await page.waitForLoadState('networkidle')
  await expect(page.getByText('引导一：如何添加商品')).toHaveCount(0)
  await page.goto('/')
  await expect(page.getByText('引导一：如何添加商品')).toBeVisible()
  // Left where it has gone on to another tab, it doesn't wait on the first.
  for (const title of ['引导二：开店必填', '点击【设置】店铺信息']) {
    await page.getByText('下一步').click()
    await expect(page.getByText(title)).toBeVisible()
  }
  await page.getByText('跳过').click()
  await page.reload()
  await expect(top.getByText('我买的')).toBeVisible()
  await expect(page.getByText('点击【设置】店铺信息')).toHaveCount(0)
  await page.getByRole('button', { name: '首页', exact: true }).filter({ visible: true }).click()
  await expect(page.getByText('更换相册封面')).toBeVisible()
  await expect(page.getByText('引导二：开店必填')).toHaveCount(0)
  await page.reload()
  await expect(page.getByText('上新', { exact: false }).first()).toBeVisible()
  await expect(page.getByText('引导一：如何添加商品')).toHaveCount(0)
})

test('a new profile is there again after signing out and in with the new phone', async ({
  browser,
  baseURL,
}) => {
  const { page, top, enterCode, register, signIn } = await somebody(browser, baseURL)
  const [first, second] = [newNumber(), newNumber()]
  await register(first)
  await page.goto(profile)

  const chooser = page.waitForEvent('filechooser')
  await top.getByText('头像').click()
  await (await chooser).setFiles('public/static/site/images/logo.png')
  await top.getByText('确定').click()
  await expect(top.locator('img')).toHaveAttribute('src', /\/media\//)

  await top.getByText('昵称').click()
  // Phones drop the pages of an app that was left for a moment.
  await page.reload()
  const save = top.getByText('保存')
  await expect(save).toHaveClass(/pale/)
  await top.getByLabel('修改昵称').fill('春天的小店')
  await expect(save).not.toHaveClass(/pale/)
  await save.click()
  await expect(top.getByText('春天的小店')).toBeVisible()
  await top.getByText('微信号').click()
  await top.getByLabel('微信号', { exact: true }).fill('spring_shop')
  await choose(page, '上传微信二维码', [await picture('teal')])
  await expect(top.getByAltText('微信二维码')).toBeVisible()
  await save.click()
  await expect(top.getByText('spring_shop')).toBeVisible()
  await top.getByText('修改密码').click()
  await top.getByText('登录账号').click()
  await enterCode(first)
  await top.getByText('下一步').click()
  await expect(top.getByText('请输入新的手机号')).toBeVisible()
  await top.getByPlaceholder('请输入手机号码').fill(second)
  await enterCode(second)
  await top.getByRole('button', { name: '修改' }).click()
  // Every screen on the way back knows it, or the next change would begin with the old number.
  await top.getByText('登录账号').click()
  await expect(top.getByPlaceholder('请输入手机号码')).toHaveValue(second)
  await page.goBack()
  await expect(top.getByText('修改登录密码')).toBeVisible()
  await page.goBack()
  await expect(top.getByText(second)).toBeVisible()

  await top.getByText('我的收货地址').click()
  await top.getByText('新增地址').click()
  await top.getByPlaceholder('请填写收货人姓名').fill('林小雨')
  await top.getByPlaceholder('请填写手机号码').fill('13900001111')
  await top.getByText('请选择').click()
  await top.getByRole('button', { name: '确定' }).click()
  await top.getByPlaceholder('请填写详细地址').fill('文三路 100 号')
  await page.reload()
  await expect(top.getByPlaceholder('请填写详细地址')).toHaveValue('文三路 100 号')
  await page.goBack()
  await page.getByRole('button', { name: '继续编辑' }).click()
  await top.getByText('保存').click()
  await expect(top.getByText('北京市东城区 文三路 100 号')).toBeVisible()

  await page.goBack()
  await top.getByText('退出登录').click()
  await page.getByRole('button', { name: '确定' }).click()
  await signIn(second)
  await atHome(page)
  await page.goto(profile)
  await expect(top.getByText('春天的小店')).toBeVisible()
  await expect(top.locator('img')).toHaveAttribute('src', /\/media\//)
  await top.getByText('我的收货地址').click()
  await expect(top.getByText('林小雨 13900001111')).toBeVisible()
  await page.goto('/pages/shopMall/person/address/index')
  await expect(top.getByText('林小雨 13900001111')).toBeVisible()
})

test('where carriers ask for a pause, every screen counts down for that phone', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { page, top, enterCode } = await somebody(browser, baseURL)
  await page.route('**/loginApi/sendCode*', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    await route.fulfill({ response, json: { ...reply, data: { left: 1, pause: 60 } } })
  })
  await page.goto('/pages/login/login')
  await top.getByText('账号验证码登录').click()
  await top.getByPlaceholder('请输入手机号码').fill(anna.phone)
  // The words may be gone by the time that the code is entered.
  await Promise.all([
    expect(page.getByText('今天还可获取1次')).toBeVisible(),
    enterCode(anna.phone),
  ])

  await top.getByText('账号密码登录').click()
  await top.getByText('忘记密码').click()
  const button = top.getByRole('button', { name: /^获取验证码$|^\d+s后可再次发送$/ })
  await expect(button).toBeEnabled()
  await top.getByPlaceholder('请输入手机号码').fill(anna.phone)
  await expect(button).toBeDisabled()
  await expect(button).toHaveText(/^\d+s后/)
})

test('a browser that keeps nothing knows who signed in until it is closed', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { page, top, signIn } = await somebody(browser, baseURL)
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('The browser keeps nothing', 'SecurityError')
    }
    for (const name of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, { get })
  })
  await page.goto('/')
  await signIn(anna.phone, anna.password)
  await expect(top.getByRole('heading', { name: 'anna' })).toBeVisible()
})

test('a forgotten password is set anew, and the old one refused', async ({ browser, baseURL }) => {
  const { page, top, enterCode, register, signIn } = await somebody(browser, baseURL)
  const number = newNumber()
  await register(number)
  await page.goto('/pages/login/login')
  await top.getByText('忘记密码').click()
  await top.getByPlaceholder('请输入手机号码').fill(number)
  await enterCode(number)
  await top.getByText('下一步').click()
  await expect(top.getByText('重新设置密码')).toBeVisible()
  for (const field of await top.getByPlaceholder('请输入密码').all()) await field.fill('neu12345')
  await top.getByText('完成').click()
  await expect(page.getByText('修改成功')).toBeVisible()

  await signIn(number)
  await expect(page.getByText('手机号或密码错误')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await top.getByPlaceholder('请输入密码').fill('neu12345')
  await top.getByRole('button', { name: '登录', exact: true }).click()
  await atHome(page)
})

test('the older device is told once, and the next person there sees nothing of the first', async ({
  browser,
  baseURL,
}) => {
  const [old, other] = [await somebody(browser, baseURL), await somebody(browser, baseURL)]
  const [first, second] = [newNumber(), newNumber()]
  await other.register(second)
  await old.register(first)
  await old.page.getByText('跳过').click()

  let answer = () => {}
  const answered = new Promise<void>((done) => (answer = done))
  await old.page.route('**/doGetUserInfo*', (route) => answered.then(() => route.continue()))
  await old.top.getByRole('button', { name: '我的', exact: true }).click()

  await other.page.goto('/pages/login/login')
  await other.signIn(first)
  await atHome(other.page)
  // The phone tells it although nobody touches it, and not again by the answers that come later.
  await expect(old.page.getByText('当前账号已在另一台设备登录')).toHaveCount(1)
  await old.page.getByRole('button', { name: '确定' }).click()
  const late = old.page.waitForResponse(/doGetUserInfo/)
  answer()
  await late
  await old.signIn(second)
  await atHome(old.page)
  await old.page.goto(profile)
  await expect(old.top.getByText(second)).toBeVisible()
  await expect(old.top.getByText(first)).toHaveCount(0)
  const kept = await old.page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(kept).not.toContain(first)
})

test('a WeChat without an account is bound to a phone and opens its shop', async ({
  browser,
  baseURL,
}) => {
  const { page, top, enterCode } = await somebody(browser, baseURL)
  const number = newNumber()
  const throughWechat = async () => {
    await page.goto('/pages/login/login')
    await top.getByRole('checkbox').click()
    await top.getByLabel('微信登录').click()
    await page.getByPlaceholder('微信昵称').fill('小雨')
    await page.getByRole('button', { name: '允许' }).click()
  }
  await throughWechat()
  await expect(top.getByText('欢迎注册Velvora')).toBeVisible()
  await top.getByPlaceholder('请输入手机号码').fill(number)
  await enterCode(number)
  await top.getByRole('button', { name: '登录', exact: true }).click()
  await top.getByText('我是卖家').click()
  await top.getByText('立即开通').click()
  await atHome(page)
  await throughWechat()
  await atHome(page)
})

test('a buyer opens a shop from the middle of the bar, the settings or the album', async ({
  browser,
  baseURL,
}) => {
  const { buyer } = await peopleAt(baseURL!)({ buyer: { account: { shopType: '0' }, posts: 1 } })
  const page = await phoneOf(browser, buyer)
  const top = topOf(page)
  await page.goto(`/pages/home/others?id=${buyer.id}`)
  await tap(page, '更多')
  await page.getByText('上架到商城').click()
  await expect(top.getByText('请选择身份')).toBeVisible()
  await page.addInitScript(() => localStorage.removeItem('hideGuide'))
  await page.goto('/pages/shopMall/person/setting')
  await top.getByText('切换身份').click()
  await expect(top.getByText('请选择身份')).toBeVisible()
  await tap(page, '暂不开通')
  await expect(top.getByText('未开通店铺')).toBeVisible()

  await page.goto('/')
  const middle = page.getByRole('button', { name: '发布商品' })
  await expect(middle).toBeVisible()
  await page.waitForLoadState('networkidle')
  await expect(page.getByText('引导一：如何添加商品')).toHaveCount(0)
  await middle.click()
  await top.getByText('我是卖家').click()
  await tap(page, '立即开通')
  await expect(page.getByText('引导一：如何添加商品')).toBeVisible()
  await page.getByText('跳过').click()
  await middle.click()
  await expect(page).toHaveURL(/creatproduct/)
})
