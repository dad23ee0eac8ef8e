/*
 * Drives the spaces of a seller's album through the browser: access by question, sorting by touch,
 * editing the question and selecting all goods. Each test makes its own people and prepares spaces
 * through the API, then acts on pages opened for those people. Results are checked on the screen,
 * and where storing matters also after a reload or by asking the server. Where something must be
 * absent, the tests first wait for content of the same page, because an absence check would also
 * pass on a page that is still empty.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { peopleAt } from './people'
import { userOf } from './phones'

test('who knows the answer buys in a space, until the owner bars the door', async ({
  browser,
  baseURL,
}) => {
  const pictures = ['/icons/512.png']
  const { seller, fan } = await peopleAt(baseURL!)({
    seller: { products: 2, pictures },
    fan: { follows: ['seller'], address: true },
  })
  const form = { cover: '/static/none.jpg', albumName: '老客专区', introduce: '', spaceAlbumId: '' }
  // The guest has to type this answer exactly; '义乌' is tried first below and must be refused.
  const guard = { jurisdiction: '2', question: '我们在哪个市场？', answer: '四季青' } as const
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...form, ...guard })

  // The owner fills it from the mall front.
  const owner = await userOf(browser, seller)
  await owner.page.goto('/pages/home/space')
  await owner.top.getByRole('button', { name: /^老客专区/ }).click()
  await owner.tap('添加商品')
  await owner.page.getByText('导入已有商品').click()
  await owner.top.getByRole('checkbox').first().click()
  await owner.tap('确定')
  // Waits until the import shows in the space before the API adds the next product to it.
  await expect(owner.top.getByText('照片 1')).toBeVisible()

  // The space's id is looked up here because both the product with a film and the later link
  // without a shop need it.
  const { list } = (await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')).data
  const size = { color: '红', size: 'S' }
  await seller.postJson('/api/shoppingMall/addProduct', {
    spaceAlbumId: list[0]!.spaceAlbumId,
    content: '试穿',
    productName: '试穿',
    images: '/static/videoImg.jpg',
    video: '/static/film.mp4',
    priceType: 1,
    marketPrice: '88',
    tagPrice: '99',
    colors: size.color,
    sizes: [size.size],
    skuStockList: [{ ...size, skuStock: '4' }],
  } as never)

  const guest = await userOf(browser, fan)
  // The guest opens the seller's spaces by a link that names the seller both as `id` and as `in`.
  await guest.page.goto(`/pages/home/otherSpace?id=${seller.id}&in=${seller.id}`)
  await guest.top.getByRole('button', { name: /^老客专区/ }).click()
  const answer = guest.page.getByPlaceholder('请输入答案')
  await answer.fill('义乌')
  await answer.press('Enter')
  await expect(guest.page.getByText('密码错误')).toBeVisible()
  await answer.fill('四季青')
  await answer.press('Enter')
  await guest.tap('购买')
  await expect(guest.page.getByText('购买数量')).toBeVisible()
  // Going back from the purchase returns to the opened space; the next step taps a film there
  // without answering the question again.
  await guest.page.goBack()
  // Its pictures and films are for looking only, also behind a tap.
  await guest.tap('播放视频')
  await expect(guest.top.locator('video')).toBeVisible()
  // Runs after the video is visible, so the missing save button is judged on a finished view.
  await expect(guest.top.getByRole('button', { name: '保存' })).toHaveCount(0)
  await guest.page.goBack()
  await guest.top.getByRole('button', { name: 'seller的商品' }).first().click()
  await expect(guest.top.getByText('收藏')).toBeVisible()
  await expect(guest.top.getByText('保存')).toHaveCount(0)
  await expect(guest.page.getByText('转发')).toHaveCount(0)
  await guest.top.getByRole('button', { name: '第1张图片' }).click()
  // Closes the large picture only. The detail page must still be there afterwards, and the
  // `goBack` that follows leaves it for the space.
  await guest.top.getByRole('button', { name: /点击返回/ }).click()
  await expect(guest.top.getByText('收藏')).toBeVisible()
  await guest.page.goBack()
  await expect(guest.top.getByText('价格库存').first()).toBeVisible()
  const search = guest.top.getByPlaceholder('搜索')
  // A search without hits must show its empty state, and going back must bring the goods into view
  // again.
  await search.fill('雨伞')
  await search.press('Enter')
  await expect(guest.top.getByText('没有找到商品')).toBeVisible()
  await guest.page.goBack()
  await expect(guest.top.getByText('价格库存').first()).toBeVisible()
  // Nor does a link that names no shop allow more.
  await guest.page.goto(`/pages/home/spaceDet?ids=${list[0]!.spaceAlbumId}`)
  await expect(guest.top.getByText('价格库存').first()).toBeVisible()
  for (const name of ['保存', '添加商品'])
    await expect(guest.top.getByRole('button', { name })).toHaveCount(0)

  await owner.page.goto('/pages/home/space')
  await owner.tap('管理老客专区')
  await owner.page.getByText('访客管理').click()
  await owner.tap('加入黑名单')
  await owner.page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(owner.top.getByText('移出黑名单')).toBeVisible()
  // The guest's page was loaded before the ban, so it is reloaded to ask the server again. Having
  // given the right answer earlier must not help.
  await guest.page.reload()
  await expect(guest.page.getByText('您暂无权限访问该相册')).toBeVisible()
})

test('a finger that rests on a space moves it, one that goes on scrolls', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const form = {
    // One that is missing would be taken away below the finger.
    cover: '/static/site/images/logo.png',
    introduce: '',
    spaceAlbumId: '',
    question: '',
    answer: '',
  }
  // The spaces are created one after another, each awaited, so that their order is settled before
  // the test compares it.
  for (const albumName of ['一', '二', '三', '四', '五', '六', '七', '八'])
    await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...form, albumName, jurisdiction: '0' })
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto('/pages/home/space')
  const names = top.locator('article b')
  await expect(top.locator('article')).toHaveCount(8)

  // Touches are sent through a DevTools session, which lets the test hold a finger down, move it
  // in steps and lift it. This ties the test to Chromium.
  const cdp = await page.context().newCDPSession(page)
  // Moves a finger from one article to another by index. With `rests` it waits for the article to
  // be lifted before moving; without, it moves at once, which should count as scrolling.
  const drag = async (from: number, to: number, { rests }: { rests: boolean }) => {
    // Both places are measured before the touch begins, since lifting and sorting can shift the
    // articles. A box is relative to the viewport, so the list must be scrolled to where both are
    // reachable.
    const [start, end] = await Promise.all(
      [from, to].map(async (at) => (await top.locator('article').nth(at).boundingBox())!),
    )
    // A point on the straight way between the two articles, held 60 px right and 80 px below their
    // corners: part 0 is on the first, 0.5 halfway, 1 on the second.
    const at = (part: number) => ({
      x: start!.x + 60 + (end!.x - start!.x) * part,
      y: start!.y + 80 + (end!.y - start!.y) * part,
    })
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part = 0) =>
      cdp.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: type === 'touchEnd' ? [] : [at(part)],
      })
    // Isn't awaited here, so the moves don't depend on its reply; it is awaited after the end of
    // the touch, where a failure would still surface.
    const begun = touch('touchStart')
    if (rests) await expect(top.locator('.lifted')).toHaveCount(1)
    // Ten moves, 30 ms apart. Adding 0.1 repeatedly gives sums slightly off, so the bound is 1.05
    // and not 1: the last move still lands at about 1 and none goes to 1.1.
    for (let part = 0.1; part <= 1.05; part += 0.1) {
      await touch('touchMove', part)
      await page.waitForTimeout(30)
    }
    await page.waitForTimeout(250)
    await touch('touchEnd')
    await begun
  }
  await drag(2, 0, { rests: false })
  // The old order is already on the screen, so the check below would pass at once. The pause gives
  // a mistaken move time to show.
  await page.waitForTimeout(300)
  await expect(names).toHaveText(['一', '二', '三', '四', '五', '六', '七', '八'])
  // The first drag may have scrolled the list; the second needs the first three articles back in
  // view.
  await top
    .locator('.scroller')
    .first()
    .evaluate((box) => box.scrollTo(0, 0))
  await drag(0, 2, { rests: true })
  // The first article, '一', was dropped at the third place, so '二' and '三' each move up by one.
  await expect(names).toHaveText(['二', '三', '一', '四', '五', '六', '七', '八'])
  await tap('保存排序')
  await expect(page.getByText('修改成功')).toBeVisible()
  await page.reload()
  // After the reload the order comes from what was saved, not from the state the drag left on the
  // page.
  await expect(top.locator('article b').first()).toHaveText('二')
})

test('a space’s question that was changed and called off stays as it was', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const form = { cover: '/static/none.jpg', albumName: '老客专区', introduce: '', spaceAlbumId: '' }
  const guard = { jurisdiction: '2', question: '我们在哪个市场？', answer: '四季青' } as const
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...form, ...guard })
  const { list } = (await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')).data
  const { spaceAlbumId } = list[0]!
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto(`/pages/home/addSpace?ids=${spaceAlbumId}`)
  // Opens the question's dialog, types an answer and closes it with the named button: '取消' drops
  // the answer, '确定' takes it over into the form.
  const change = async (answer: string, button: string) => {
    await top.getByRole('button', { name: /^访问问题/ }).click()
    await page.getByPlaceholder('请输入答案').fill(answer)
    await page.getByRole('button', { name: button, exact: true }).click()
  }
  // Asks the server, so the check doesn't depend on what the form displays.
  const stored = async () =>
    (await seller.get('/api/spaceAlbumApi/doGetSpaceAlbumInfo', { spaceAlbumId })).data.answer
  // The dialog is called off but the whole form is saved afterwards, so a draft that had leaked
  // into the form would be stored as '四季'.
  await change('四季', '取消')
  await tap('保存')
  await expect(page.getByText('保存成功')).toBeVisible()
  // The editor leaves by itself after saving. Waiting for that keeps its navigation from colliding
  // with the `goto` below.
  await expect(page).not.toHaveURL(/addSpace/)
  expect(await stored()).toBe('四季青')

  await page.goto(`/pages/home/addSpace?ids=${spaceAlbumId}`)
  await change('五爱', '确定')
  await tap('保存')
  await expect(page.getByText('保存成功')).toBeVisible()
  expect(await stored()).toBe('五爱')
})

test('all goods of a space go to the mall front, also those nobody has scrolled to', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 34 } })
  const form = { cover: '/static/none.jpg', albumName: '老客专区', introduce: '', spaceAlbumId: '' }
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...form, jurisdiction: '0' })
  const { list } = (await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')).data
  // All 34 products are put into the space by one call, as only the selection on the page is under
  // test.
  await seller.postJson('/api/spaceAlbumApi/moveSpaceAlbumProduct', {
    targetAlbumId: list[0]!.spaceAlbumId,
    type: 2,
    ids: seller.products.map(({ id }) => id),
  })
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto('/pages/home/space')
  await top.getByRole('button', { name: /^老客专区/ }).click()
  await tap('选择商品移到店铺')
  await page.getByRole('dialog').getByLabel('全选').click()
  // The number must be the full 34, so selecting all has to include goods the list hasn't loaded
  // by scrolling.
  await expect(page.getByText('已选择34')).toBeVisible()
})
