/*
 * Follows owners through withdrawing money, the shop's settings, several accounts on one phone,
 * changed sign-in data and the figures of the owner's centre. Requests are cut, held or refused at
 * chosen moments, to see that the page recovers without doing things twice or mixing people up.
 * Codes are read through a helper, and where the screen alone proves too little the API or the
 * browser's storage is asked.
 */
import { expect, type Route } from '@playwright/test'
import { test } from './journey'
import { codeAt, peopleAt, type Person } from './people'
import { listening, phoneOf, top, userOf } from './phones'
import { ordered, payFromWallet } from './trading'

test('a withdrawal of everything whose answer was lost is made once', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { balance: 100 } })
  const page = await phoneOf(browser, seller)
  const screen = top(page)
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click()

  await page.goto('/pages/shopMall/person/index')
  await screen.getByText('账户余额').click()
  await tap('账户提现')
  await screen.getByLabel('提现金额').fill('100')

  // This first press doesn't withdraw yet: without a payment password it leads to a code and then
  // to choosing one.
  await tap('确 认 提 现')
  await screen.getByText('发送验证码').click()
  await expect(screen.getByText('后可重发')).toBeVisible()
  await screen.getByPlaceholder('请输入验证码').fill(await codeAt(baseURL!)(seller.phone))
  await tap('下一步')
  await screen.getByPlaceholder('请输入6位数字').fill('135790')
  await screen.getByPlaceholder('请再次输入密码').fill('135790')
  await tap('完成')

  // The withdrawal also needs a bound WeChat account, so it is asked for again once that is done.
  await tap('立即绑定>')
  await page.getByLabel('微信昵称').fill('安娜')
  await page.getByRole('button', { name: '允许' }).click()
  await expect(screen.getByText('安娜')).toBeVisible()
  await tap('确 认 提 现')
  // 0.80 on 100 is 0.8 percent, above the minimum of ￥0.1 named beside it.
  await expect(screen.getByText('￥0.80(最低￥0.1)')).toBeVisible()

  const password = screen.getByLabel('支付密码')
  // A wrong password comes first; its dialog has to be closed before the field is used again.
  await password.pressSequentially('000000')
  await page.getByRole('alertdialog').getByRole('button').click()
  // The server gets the request and carries it out, and then its answer is dropped. Aborting at
  // once would test a request that never arrived.
  const cut = (route: Route) => route.fetch().then(() => route.abort())
  await page.route('**/insertUserWithdraw*', cut, { times: 1 })
  await password.pressSequentially('135790')
  await expect(page.getByText('网络连接失败')).toBeVisible()
  // Six digits send the form by themselves. Taking one off and typing it again makes 13579 into
  // 135790 and so sends the withdrawal a second time.
  await password.press('Backspace')
  await password.press('0')
  await expect(screen.getByText('处理中')).toBeVisible()

  const { data } = await seller.get('/api/moneyApi/doGetWithdrawalRecord')
  // Two requests reached the server, and they must have left one record.
  expect(data!.list).toHaveLength(1)
  await tap('完成')
  await expect(screen.getByText('可提现金额￥0.00')).toBeVisible()
  await expect(screen.getByLabel('提现金额')).toHaveValue('')
  // The owner centre below has read its figures before.
  await tap('返回')
  await tap('返回')
  await expect(screen.getByRole('button', { name: '账户余额' })).toHaveText(/￥\s*0/)
})

test('the settings know the shop, however soon they are opened', async ({ browser, baseURL }) => {
  const about = { telephone: '13911112222', autograph: '每周二上新' }
  const { seller } = await peopleAt(baseURL!)({ seller: { account: about } })
  const page = await phoneOf(browser, seller)
  const screen = top(page)
  // A handler that does nothing leaves the request hanging, so the settings must get the shop's
  // data from somewhere other than this answer.
  await page.route('**/shoppingMall/doGetUserInfo*', () => {})
  await page.goto('/pages/shopMall/person/index')
  await screen.getByText('设置', { exact: true }).first().click()
  await expect(screen.getByLabel('商城名称')).toHaveValue('seller')
  for (const text of Object.values(about)) await expect(screen.getByText(text)).toBeVisible()
  await screen.getByText('账号安全').click()
  await screen.getByText('设置支付密码').click()
  await expect(screen.getByLabel('手机号')).toHaveValue(seller.phone)
})

test('two accounts on one phone are a tap apart and never mixed', async ({ browser, baseURL }) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: { balance: 11 }, ben: { balance: 22 } })
  const page = await (await browser.newContext()).newPage()
  // Runs before the page's own scripts on every load, so the guide is out of the way from the
  // start.
  await page.addInitScript(() => localStorage.setItem('hideGuide', 'true'))
  const screen = top(page)
  const tab = (name: string) => screen.getByRole('button', { name, exact: true })

  async function signIn({ phone, password }: Person) {
    await screen.getByPlaceholder('请输入手机号码').fill(phone)
    await screen.getByPlaceholder('请输入密码').fill(password)
    await screen.getByRole('checkbox').click()
    await tab('登录').click()
  }
  // Checks name and balance together, since a mix-up could show one person's name above the
  // other's money.
  async function seesOnly(name: string, balance: string) {
    await tab('我的').click()
    await expect(screen.getByRole('heading', { name, exact: true })).toBeVisible()
    await expect(screen.getByRole('button', { name: '账户余额' })).toContainText(balance)
  }
  async function openAccounts() {
    await screen.getByText('设置', { exact: true }).first().click()
    await screen.getByText('切换账号').click()
  }

  await page.goto('/')
  await signIn(anna)
  await seesOnly('anna', '11')
  await openAccounts()
  await screen.getByText('添加新账号').click()
  await signIn(ben)
  await seesOnly('ben', '22')
  await openAccounts()
  // No password is typed this time; a known account is opened by a tap.
  await screen.getByText('anna').click()
  await seesOnly('anna', '11')

  await screen.getByText('设置', { exact: true }).first().click()
  const name = screen.getByLabel('商城名称')
  await name.fill('安娜的店')
  await name.blur()
  await expect(page.getByText('修改成功')).toBeVisible()
  await screen.getByText('切换账号').click()
  await expect(screen.getByText('安娜的店')).toBeVisible()

  // What she writes while the line is gone is saved as hers, and waits for her.
  await page.goto(`/pages/chat/chat?id=${ben.id}`)
  await screen.getByRole('textbox').fill('明天到货')
  await page.goto('/')
  await tab('我的').click()
  await screen.getByText('设置', { exact: true }).first().click()
  // Fails the renaming alone, so the rest of the page, switching accounts included, keeps working.
  await page.route('**/updateName', (route) => route.abort())
  await name.fill('安娜的新店')
  await name.blur()
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  await page.unroute('**/updateName')
  await screen.getByText('切换账号').click()
  await screen.getByText('ben', { exact: true }).click()
  await seesOnly('ben', '22')
  await openAccounts()
  // The list may show the old or the new name, and both begin with these two characters.
  await screen.getByText(/^安娜/).click()
  // The name whose saving failed must be hers after the switch, and Ben's account was checked in
  // between to still bear its own.
  await seesOnly('安娜的新店', '11')
  await page.goto(`/pages/chat/chat?id=${ben.id}`)
  // The unsent text was left in the chat before both switches and has to be there still.
  await expect(screen.getByRole('textbox')).toHaveValue('明天到货')
})

test('a changed phone and password count at once; a removed account is gone from this phone', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  // Example: 13900000001 becomes 16600000001, a number that differs in its first three digits.
  const newPhone = anna.phone.replace(/^139/, '166')
  const page = await phoneOf(browser, anna)
  const screen = top(page)
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click()
  async function enterCode(phone: string) {
    // The wait is set up before the click, so a quick answer isn't missed. Without it codeAt might
    // be asked before the new code exists.
    const sent = page.waitForResponse(/sendCode|updateBindingPhone/)
    await screen.getByRole('button', { name: /^(获取|发送)验证码$/ }).click()
    await sent
    await screen.getByPlaceholder('请输入验证码').fill(await codeAt(baseURL!)(phone))
  }

  await page.goto('/pages/shopMall/person/index')
  await screen.getByText('设置', { exact: true }).first().click()
  await tap('账号安全')
  await tap('登录账号')
  await enterCode(anna.phone)
  await tap('下一步')
  // The button marks the second step; before it shows, the new number could be typed into the
  // wrong form.
  await expect(screen.getByRole('button', { name: '修改', exact: true })).toBeVisible()
  await screen.getByPlaceholder('请输入手机号').fill(newPhone)
  await enterCode(newPhone)
  await tap('修改')

  await tap('修改登录密码')
  // The code now goes to the new number, which shows that the change already counts.
  await enterCode(newPhone)
  await tap('下一步')
  await screen.getByPlaceholder('请输入密码').fill('velvora2')
  await screen.getByPlaceholder('请再次输入密码').fill('velvora2')
  await tap('完成')
  await expect(page.getByText('修改成功')).toBeVisible()
  await expect(screen.getByText('设置支付密码')).toBeVisible()
  await page.goBack()

  await tap('注销账户')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('注销成功')).toBeVisible()
  // The list of accounts is removed altogether, not left behind empty.
  expect(await page.evaluate(() => localStorage.getItem('userList'))).toBeNull()
  await screen.getByPlaceholder('请输入手机号码').fill(newPhone)
  await screen.getByPlaceholder('请输入密码').fill('velvora2')
  await screen.getByRole('checkbox').click()
  await tap('登录')
  // Phone and password are the current ones, so the refusal is about the closed account and not
  // about a typing error.
  await expect(page.getByText('该账号已申请注销')).toBeVisible()
})

test('the owner’s centre counts a sale that comes while it is looked at', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { products: 1 },
    buyer: { canSpend: 500 },
  })
  const { page, top: shown } = await userOf(browser, seller)
  const hears = listening(page)
  await page.goto('/pages/shopMall/person/index')
  // The sale must come after the page has begun to listen, or it might be missed.
  await hears
  await expect(shown.getByText('我卖的（0）')).toBeVisible()
  await payFromWallet(buyer, await ordered(buyer, seller))
  await expect(shown.getByText('我卖的（1）')).toBeVisible()
  // The 159 are announced as on their way, as the buyer hasn't confirmed the receipt.
  await expect(shown.getByRole('button', { name: '￥159.00 即将到账' })).toBeVisible()
})
