/*
 * Follows categories and the offer zone from the seller who sets them up to the people who look at
 * them. userOf gives each person a page with shortcuts for tapping buttons and counting product
 * cards, and the keys given to peopleAt serve as shop names on the screen. The steps of a test
 * build on one another: the counts rest on products made earlier, and each goBack on the screens
 * opened before it.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

/**
 * Names that break careless code: &, % and # have a meaning in URLs, the second would run a script
 * if it were inserted as HTML, and the comma would split a comma-separated list.
 */
const odd = ['T恤&裤子 50%#1', '<img src=x onerror=alert(1)>', '薄,透']

test('a seller makes and sorts categories, and buyers look through the shop by them', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 4 }, 买家: {} })
  const seller = await userOf(browser, people.卖家)
  const buyer = await userOf(browser, people.买家)
  for (const { page } of [seller, buyer])
    page.on('dialog', () => expect(false, 'a name ran as code').toBe(true))

  await seller.page.goto('/')
  await expect(seller.cards).toHaveCount(4)
  await seller.tap('分类')
  await expect(seller.top.getByText('可以直接点击左上角的【设置】')).toBeVisible()
  await seller.tap('设置')
  // Waits for the new name to show before it returns, so that the next category isn't begun while
  // this one is still being saved.
  const add = async (button: string, name: string) => {
    await seller.tap(button)
    await seller.top.getByPlaceholder('输入点什么呢…').fill(name)
    await seller.tap('完成')
    await expect(seller.top.getByText(name, { exact: true })).toBeVisible()
  }
  await add('添加一级分类', '季节')
  for (const name of odd) await add('添加二级分类', name)

  const { 卖家 } = people
  const shop = { shopUserId: 卖家.id }
  const tree = await 卖家.get('/api/shoppingMall/doGetShopLabel', shop)
  // One product for each of the three odd categories, on top of the 4 made at the start, gives the
  // 7 cards counted below.
  for (const { labelId, labelName } of tree.data.labelList[0]!.labelList)
    await 卖家.postJson('/api/shoppingMall/addProduct', {
      priceType: 1,
      content: `${labelName}的商品`,
      images: '/static/site/images/logo.png',
      tagPrice: '199',
      colors: '红',
      sizes: 'S',
      labelList: [labelId],
      skuPriceList: [],
      skuStockList: [],
    })

  await seller.tap('排序')
  // Moves the third name up one place, so buyers must see the first, the third and then the
  // second, after the tab for everything.
  await seller.tap(`${odd[2]}上移`)
  await expect(seller.page.getByText('修改成功')).toBeVisible()
  await buyer.page.goto(`/?in=${卖家.id}`)
  await expect(buyer.top.getByRole('tab')).toHaveText(['全部', odd[0]!, odd[2]!, odd[1]!])

  await buyer.tap('分类')
  await expect(buyer.top.getByRole('button', { name: '设置' })).toHaveCount(0)
  for (const name of odd) {
    await buyer.tap(name)
    await expect(buyer.cards).toHaveCount(1)
    await expect(buyer.cards).toContainText(`${name}的商品`)
    await buyer.page.goBack()
  }
  // Confirming with nothing marked filters nothing, so all 7 products show; marking two categories
  // leaves 2, also after a reload.
  await buyer.tap('多选')
  await buyer.tap('确定')
  await expect(buyer.cards).toHaveCount(7)
  await buyer.page.goBack()
  await buyer.tap('多选')
  for (const name of odd.slice(1)) await buyer.top.getByRole('checkbox', { name }).click()
  await buyer.tap('确定')
  await expect(buyer.cards).toHaveCount(2)
  await buyer.page.reload()
  await expect(buyer.cards).toHaveCount(2)
  await buyer.top.getByPlaceholder('搜索').fill('薄')
  await buyer.page.keyboard.press('Enter')
  await expect(buyer.cards).toHaveCount(1)
  await buyer.top.getByRole('tab', { name: '图库' }).click()
  await expect(buyer.top.getByText('1张')).toHaveCount(1)
  // Back undoes the search but stays in the gallery, so the pictures of both marked categories
  // show again instead of one.
  await buyer.page.goBack()
  await expect(buyer.top.getByText('1张')).toHaveCount(2)

  await buyer.page.goBack()
  // The screen itself says where its back leads, so it must be there.
  await expect(buyer.top.getByRole('button', { name: odd[0]! })).toBeVisible()
  await buyer.page.goBack()
  await expect(buyer.shopName).toHaveText('卖家')

  await seller.page.goto('/pages/shopMall/creatpro/creatproduct')
  await seller.tap('分类')
  // Both choices have to survive the reload. Tapping the first again then takes it away, so only
  // the other is left after saving; had the reload lost them, the same tap would have added it.
  for (const name of odd.slice(1)) await seller.tap(name)
  await seller.page.reload()
  await seller.tap(odd[1]!)
  await seller.tap('保存')
  await expect(seller.top.getByText(odd[2]!)).toBeVisible()
  await expect(seller.top.getByText(odd[1]!)).toHaveCount(0)
})

test('an empty category leads its owner to a product that begins in it', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const add = (labelName: string, labelLevel: '1' | '2', parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel, parentId })
  await add('女装', '1')
  // The parent's id is read from the list, since the second level needs it.
  const { data } = await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
  await add('连衣裙', '2', data.labelList[0]!.labelId)

  const { page, top, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/categroup/index')
  await tap('连衣裙')
  await tap('添加商品')
  // The category's name was on the screen before as well, so the form's own field is awaited
  // first.
  await expect(top.getByPlaceholder('商品描述')).toBeVisible()
  await expect(top.getByText('连衣裙')).toBeVisible()
})

test('offers fill the zone, other sellers copy them, and they move to the home', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 2 }, 同行: {} })
  const seller = await userOf(browser, people.卖家)
  const other = await userOf(browser, people.同行)
  await seller.page.goto('/')
  await expect(seller.cards).toHaveCount(2)
  await seller.top.getByText('特价专区').click()
  await expect(seller.top.getByText('您的商城还未发布和上架商品', { exact: false })).toBeVisible()
  await seller.tap('+添加商品')
  await seller.page.getByText('添加店铺商品').click()
  await seller.tap('添加卖家的商品1')
  // Half of 199 is 99.5, which rounding turns into 100. An emptied price is refused by the name of
  // its size, and with M at 109 the card shows the lower 100.
  await seller.top.getByLabel('活动区折扣:').fill('50')
  await expect(seller.top.getByLabel('S优惠价')).toHaveValue('99.5')
  await seller.tap('四舍五入')
  await seller.top.getByLabel('M优惠价').fill('')
  await seller.tap('完成')
  await expect(seller.page.getByText('请填写M的优惠价')).toBeVisible()
  await seller.page.getByRole('button', { name: '确定' }).click()
  await seller.top.getByLabel('M优惠价').fill('109')
  await seller.tap('完成')
  await expect(seller.top.getByRole('article')).toHaveCount(1)
  await seller.page.goBack()
  await expect(seller.cards).toContainText('￥100')

  await other.page.goto(`/pages/shopMall/cheap/index?in=${people.卖家.id}`)
  await expect(other.cards).toContainText('￥100')
  await other.tap('收藏')
  await expect(other.page.getByText("已添加到个人中心'我的收藏'中")).toBeVisible()
  await other.tap('同步')
  await expect(other.page.getByText('同步成功')).toBeVisible()
  // Without an in parameter the page shows the visitor's own zone, where the copied offer must
  // keep its price.
  await other.page.goto('/pages/shopMall/cheap/index')
  await expect(other.cards).toContainText('￥100')

  await seller.tap('移到首页')
  await expect(seller.page.getByText('请选择需要移到首页的商品')).toBeVisible()
  await seller.top.getByRole('checkbox').click()
  await seller.tap('移到首页')
  await expect(seller.page.getByText('移到首页成功')).toBeVisible()
  await expect(seller.cards).toHaveCount(0)
  // The offer moves rather than being copied: the zone is empty, and the home still holds 2
  // products, not 3.
  await seller.page.goBack()
  await expect(seller.cards).toHaveCount(2)
})
