/*
 * Follows shops on a server in production mode that offers no online payment. The operator,
 * working through the desk, switches on offline collection for one shop and refuses another
 * merchant's papers, while browsers show what buyers and sellers read before and after. Each test
 * gets a fresh server with the same desk password, so nothing switched on in one carries over to
 * another.
 */
import { expect } from '@playwright/test'
import { operatorAt } from './desk'
import { fillIn } from './editors'
import { test } from './ownServer'
import { codeAt, peopleAt } from './people'
import { listening, userOf } from './phones'
import { choose, picture } from './pictures'
import { billFor } from './trading'

const password = 'velvora-desk'
test.use({ settings: { NODE_ENV: 'production', DESK_PASSWORD: password } })

test('without a provider the operator lets a shop sell, its owner collects and sends', async ({
  browser,
  own,
}) => {
  // Gives this long journey three times the usual time.
  test.slow()
  const people = await peopleAt(own.origin)({
    林夕: { products: 1, posts: 1 },
    小满: { address: true },
  })
  const { 林夕: a, 小满: b } = people
  const buyer = await userOf(browser, b)
  const seller = await userOf(browser, a)

  const detail = `${own.origin}/pages/shopMall/cheap/pro_detail?id=${a.products[0]!.id}&in=${a.id}`
  await buyer.page.goto(detail)
  const trouble = buyer.top.getByText('本店暂未开通在线支付，请联系卖家购买')
  // The sentence may stand in more than one place, so the first is looked for here, and after the
  // switch none may be left.
  await expect(trouble.first()).toBeVisible()
  await buyer.tap('立即购买')

  const desk = await operatorAt(own.origin, password)
  const said = await desk.act('shops/turn', { id: a.id, switch: 'offline', on: '1' })
  expect(said).toBe('林夕：已开启线下收款')

  await buyer.page.reload()
  await expect(trouble).toBeHidden()
  await buyer.tap('立即购买')
  await buyer.top.getByRole('dialog').getByRole('button', { name: '立即购买' }).click()
  await expect(buyer.top.getByText('线下支付')).toBeVisible()
  await buyer.top.getByPlaceholder('请输入需要备注的信息').fill('周五前要')
  await buyer.tap('提交')
  // Submitting takes no money; the buyer is told to settle with the shop's owner.
  await expect(buyer.page.getByText('请联系店主线下付款')).toBeVisible()

  await seller.page.goto(`${own.origin}/pages/chat/messageOrder`)
  await expect(seller.top.getByText('您有新订单，买家选择线下支付')).toBeVisible()
  await seller.page.goto(`${own.origin}/pages/shopMall/order/ordersell`)
  await expect(seller.cards.getByText('提示：买家未付款请及时关闭订单，库存将返回！')).toBeVisible()
  // The seller declares the money received, and sending goes on from there as for a paid order.
  await seller.tap('已线下收款')
  await seller.page.getByRole('button', { name: '确定', exact: true }).click()
  await seller.tap('查看订单')
  await expect(seller.top.getByText('备注：周五前要')).toBeVisible()
  await seller.top.getByLabel('请填写快递编号').fill('SF0012345')
  await seller.tap('请选择快递公司')
  await seller.tap('顺丰速运')
  await seller.tap('确认发货')
  await expect(seller.top.getByText('待收货')).toBeVisible()

  await buyer.page.goto(`${own.origin}/pages/shopMall/order/orderListMarket`)
  await buyer.tap('查看订单')
  await buyer.tap('确认收货')
  await expect(buyer.page.getByText('确认后仍可申请售后')).toBeVisible()
  await buyer.page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(buyer.page.getByText('确认成功')).toBeVisible()

  // A bill of the album's is settled in the same way.
  const orderId = await billFor(b, a)
  await buyer.page.goto(`${own.origin}/pages/order/orderDetailPurchase?id=${orderId}`)
  await buyer.tap('付款')
  const ways = buyer.top.getByRole('radio')
  // A list given to toHaveText must match in number and order as well, so this also shows that no
  // online way is offered.
  await expect(ways).toHaveText(['余额（余额￥0.00）', '线下支付'])
  await buyer.tap('确认付款')
  await expect(buyer.page.getByText('请联系店主线下付款')).toBeVisible()
  await buyer.page.goto(`${own.origin}/pages/my/recharge`)
  await expect(buyer.top.getByText('在线充值暂未开通')).toBeVisible()
})

test('a merchant whose papers are looked at reads at once what came of it', async ({
  browser,
  own,
}) => {
  const { anna } = await peopleAt(own.origin)({ anna: {} })
  const user = await userOf(browser, anna)
  // Listening has to start before the page loads, and its end is awaited before the operator acts.
  const heard = listening(user.page)
  await user.page.goto(`${own.origin}/pages/my/payonline/index?type=1`)
  for (const name of ['营业执照照片', '身份证人像面', '身份证国徽面'])
    await choose(user.page, name, [await picture('teal')])
  const typed = { 持卡人: '安娜', 银行卡号: '6222', 开户行: '招商银行', 手机号码: anna.phone }
  for (const [label, text] of Object.entries(typed)) await user.top.getByLabel(label).fill(text)
  await user.top.getByText('获取验证码').click()
  // The countdown shows that a code was asked for, so there is one to read in the next step.
  await expect(user.top.getByText(/^\d+s$/)).toBeVisible()
  await user.top.getByLabel('验证码').fill(await codeAt(own.origin)(anna.phone))
  await user.tap('提交认证')
  await expect(user.top.getByText('正在审核中')).toBeVisible()

  // If the refusal came before the phone was listening, the open page could miss it.
  await heard
  const desk = await operatorAt(own.origin, password)
  await desk.act('merchants/refuse', { id: anna.id, reason: '照片不清晰' })
  // No reload happens here: the reason has to reach the screen that still says 正在审核中.
  await expect(user.top.getByText('照片不清晰')).toBeVisible()
  await user.tap('重新提交')
  await expect(user.top.getByText('上次认证未通过：照片不清晰')).toBeVisible()
  // What was typed before the refusal is still in the form, so the papers can be corrected without
  // starting over.
  await expect(user.top.getByLabel('银行卡号')).toHaveValue('6222')
})

test('a seller whose goods nobody can buy yet reads so on the own front and after publishing, and learns whom to ask', async ({
  browser,
  own,
}) => {
  test.slow()
  const { 林夕: a } = await peopleAt(own.origin)({ 林夕: { products: 1 } })
  const seller = await userOf(browser, a)
  // The same sentence is expected on the shop's front and in the dialog after publishing.
  const trouble = '本店暂未开通收款，顾客还不能下单，请联系客服开通'
  await seller.page.goto(`${own.origin}/pages/shopMall/index`)
  await seller.tap(trouble)
  await expect(seller.page).toHaveURL(/person\/feedback/)

  await seller.page.goto(`${own.origin}/pages/shopMall/creatpro/creatproduct`)
  await seller.top.getByPlaceholder('商品描述').fill('秋冬新款')
  await choose(seller.page, '上传图片', [await picture('teal')])
  await fillIn(seller.page)
  await seller.tap('发布')
  await expect(seller.page.getByRole('alertdialog').getByText(trouble)).toBeVisible()
  await seller.page.getByRole('button', { name: '知道了' }).click()

  // A new context shares no storage with the seller's, so this visitor isn't signed in.
  const stranger = await (await browser.newContext()).newPage()
  await stranger.goto(`${own.origin}/pages/login/register`)
  await expect(stranger.getByText('验证码不会发送短信，请向本平台的运营者索取')).toBeVisible()
})
