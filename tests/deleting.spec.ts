/*
 * Opens three screens as a buyer and shows that deleting sends nothing until a question is
 * answered. peopleAt and the cart call supply what is to be deleted, taps open the question, and
 * the page's requests are watched: cancelling must leave sent empty, and agreeing must bring a
 * delete response.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

/** Screens where somebody loses what they would miss, and the taps that lead there. */
const places = {
  'goods in the cart': { path: 'shopMall/shopCar/shopCar', taps: ['管理', '全选', '删除'] },
  'an address': { path: 'my/address/address', taps: ['删除'] },
  'the orders of a day': { path: 'order/orderAdminDel', taps: ['请选择', '确定', '批量删除'] },
}

for (const [what, { path, taps }] of Object.entries(places))
  test(`${what}: deleting asks once, and before anything is gone`, async ({ browser, baseURL }) => {
    const { seller, buyer } = await peopleAt(baseURL!)({
      seller: { products: 1 },
      buyer: { address: true },
    })
    const { id: productId, skus } = seller.products[0]!
    const list = [{ productId, skuId: skus[0]!.id, num: 1 }]
    await buyer.postJson('/api/shoppingMall/insertShopCar', { list })

    const { page, tap } = await userOf(browser, buyer)
    const sent: string[] = []
    page.on('request', (request) => {
      if (/\/api\/.*\/delete/.test(request.url())) sent.push(request.url())
    })
    const question = page.getByRole('alertdialog')
    await page.goto(`/pages/${path}`)
    for (const name of taps) await tap(name)
    await question.getByRole('button', { name: '取消' }).click()
    await expect(question).toHaveCount(0)
    expect(sent).toEqual([])

    // Only the last tap is repeated: a selection made before has to outlast the cancelling. The
    // response is awaited from before the click, as it could otherwise pass unseen.
    await tap(taps.at(-1)!)
    const gone = page.waitForResponse(/\/api\/.*\/delete/)
    await question.getByRole('button', { name: '删除' }).click()
    await gone
    await expect(question).toHaveCount(0)
  })
