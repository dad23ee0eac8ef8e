import { api, launch, origin, person, shot, signIn } from './.look.mjs'
const b = await signIn('12000000002')
const s = await signIn('12000000001')
const list = (await api(b.token, 'GET', '/api/shoppingMall/doGetProductList', { userId: b.userId, shopUserId: s.userId, limit: 30 })).data.list
console.log(list.slice(0,12).map(r => [r.shopProductId, r.productName, r.priceType, r.images.length, r.content.length, r.isHide].join(' | ')).join('\n'))
const browser = await launch()
const page = await person(browser, b)
const long = list.find(r => r.content.length > 52 && r.images.length > 1) ?? list[0]
await page.goto(`${origin}/pages/shopMall/cheap/pro_detail?id=${long.shopProductId}&in=${s.userId}`)
await page.waitForTimeout(2500)
await shot(page, 'detail')
await page.locator('.scroller').last().evaluate(e => e.scrollTo(0, 500))
await page.waitForTimeout(700)
await shot(page, 'detail-2')
await page.getByRole('button', { name: '加入购物车' }).click()
await page.waitForTimeout(700)
await shot(page, 'sheet')
await page.getByRole('dialog').getByRole('button', { name: '加入购物车' }).click()
await page.waitForTimeout(500)
await shot(page, 'added')
const offer = list.find(r => r.priceType === '2')
if (offer) {
  await page.goto(`${origin}/pages/shopMall/cheap/pro_detail?id=${offer.shopProductId}&in=${s.userId}`)
  await page.waitForTimeout(1500)
  await shot(page, 'offer')
}
await browser.close()
