/*
 * Works the product editor through a browser: publishing, editing, and what happens when
 * connections, stray taps or odd input get in the way. People are made first, and a page signed in
 * as the seller does the work. Where the outcome lies on the server, it is read through `shown`
 * and `detail` with the buyer's sign-in, so it is what a customer gets. The stock total in the
 * name of a button serves as a check that sizes and drafts are intact after each step.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { fillIn } from './editors'
import { peopleAt, type Person } from './people'
import { phoneOf, tap, top } from './phones'
import { choose, picture } from './pictures'

/** A second of film, recorded by the browser itself. */
async function film(page: Page) {
  // Runs inside the page, where the recorder exists. What comes back must be plain data, so the
  // bytes travel as an array of numbers and become a buffer again here.
  const bytes = await page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    const recorder = new MediaRecorder(canvas.captureStream(20), { mimeType: 'video/webm' })
    const parts: Blob[] = []
    // Both handlers are set before recording starts. Without a time slice the data arrives on
    // stopping, just before the stop event, so `parts` is complete once `stopped` resolves.
    recorder.ondataavailable = ({ data }) => parts.push(data)
    const stopped = new Promise((resolve) => (recorder.onstop = resolve))
    recorder.start()
    // The canvas has to be repainted for the stream to get new frames. Hues from 0 to 342 in steps
    // of 18 make 20 paints, each followed by 40 ms: at least 800 ms of film.
    for (let hue = 0; hue < 360; hue += 18) {
      const context = canvas.getContext('2d')!
      context.fillStyle = `hsl(${hue} 70% 50%)`
      context.fillRect(0, 0, 300, 150)
      await new Promise((resolve) => setTimeout(resolve, 40))
    }
    recorder.stop()
    await stopped
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
  })
  return { name: 'film.webm', mimeType: 'video/webm', buffer: Buffer.from(bytes) }
}

/**
 * The goods in the seller's shop as the buyer is shown them.
 */
const shown = async (buyer: Person, seller: Person) => {
  const shopUserId = seller.id
  const { list } = (await buyer.get('/api/shoppingMall/doGetProductList', { shopUserId })).data
  return list
}
/**
 * One product as the buyer gets it, with a list of colours that each hold their sizes, prices and
 * stock.
 */
const detail = async (buyer: Person, shopProductId: string) =>
  (await buyer.get('/api/shoppingMall/doGetProductDetail', { shopProductId })).data

test('goods with a video are published, seen by a buyer and edited', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: {}, buyer: {} })
  const editor = '/pages/shopMall/creatpro/creatproduct'
  const page = await phoneOf(browser, seller)
  await page.goto(editor)
  await top(page).getByPlaceholder('商品描述').fill('秋冬新款')
  await choose(page, '上传图片', [await picture('teal'), await picture('tan')])
  await choose(page, '上传视频', [await film(page)])
  // The offer to add a video goes away once there is one, which is awaited before the form is
  // filled in.
  await expect(top(page).getByText('上传视频')).toBeHidden()
  await fillIn(page)
  await tap(page, '发布')
  await expect(page.getByText('发布成功')).toBeVisible()

  const [card] = await shown(buyer, seller)
  expect(card).toMatchObject({ albumType: '1', tagPrice: '199', price: '159' })
  // Two pictures and the still of the video, which comes last, at index 2.
  expect(card!.images).toHaveLength(3)
  expect(card!.images[2]).toContain('videoImg')
  const id = card!.shopProductId
  // The empty object accepts whatever the second size holds, but the list must have exactly two
  // sizes.
  expect((await detail(buyer, id)).list[0]).toMatchObject({
    color: '红',
    sizeList: [{ size: 'S', price: '159', skuStock: '5' }, {}],
  })

  const phone = await phoneOf(browser, buyer)
  await phone.goto(`/pages/shopMall/index?in=${seller.id}`)
  await top(phone).getByText('秋冬新款').click()
  await expect(top(phone).getByText('吊牌价')).toContainText('199')
  await tap(phone, '加入购物车')
  await phone.getByRole('button', { name: '红' }).click()
  await phone.getByRole('button', { name: 'S', exact: true }).click()
  await expect(phone.getByText('库存:5')).toBeVisible()
  await phone.close()

  await page.goto(`${editor}?id=${id}`)
  // The same editor with an id edits instead of publishing. This button shows that the product has
  // been loaded, so nothing is typed over before that.
  await expect(top(page).getByText('完成编辑')).toBeVisible()
  await tap(page, '商品信息')
  await top(page).getByPlaceholder('请输入商品名称').fill('针织衫二代')
  await tap(page, '保存')
  await tap(page, '尺码')
  await tap(page, 'L')
  await tap(page, '保存')
  // Still 20 after L was added: a new size brings no stock until some is typed in.
  await tap(page, '库存(20)')
  await top(page).getByLabel('黑 L 库存').fill('3')
  await tap(page, '保存')
  // Text that is cleared and typed again takes no price with it.
  await top(page).getByPlaceholder('商品描述').fill('')
  await tap(page, '单位')
  await page.getByText('件', { exact: true }).click()
  await top(page).getByPlaceholder('商品描述').fill('秋冬新款，加厚')
  await tap(page, '完成编辑')
  await expect(page.getByText('修改成功')).toBeVisible()

  const after = await detail(buyer, id)
  expect(after).toMatchObject({
    productName: '针织衫二代',
    marketPrice: '159',
    video: expect.stringContaining('/media/'),
  })
  // L comes third, after the sizes that were there. Nobody typed a price for it, yet it has 159
  // like the others; the stock is the 3 that was entered.
  expect(after.list.find(({ color }) => color === '黑')!.sizeList[2]).toMatchObject({
    size: 'L',
    price: '159',
    skuStock: '3',
  })
})

test('a finger on a picture leaves it there, one on its cross takes it off', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/shopMall/creatpro/creatproduct')
  await choose(page, '上传图片', [await picture('teal'), await picture('tan')])
  const pictures = top(page).locator('.tile')
  await expect(pictures).toHaveCount(2)
  const { width, height } = (await pictures.first().boundingBox())!
  const preview = page.locator('.van-image-preview')
  // Four points, at 35% and 65% across and down, so the area around the middle is covered on each
  // side. Every touch must open the preview.
  for (const across of [0.35, 0.65])
    for (const down of [0.35, 0.65]) {
      await pictures.first().tap({ position: { x: width * across, y: height * down } })
      await expect(preview).toBeVisible()
      // Going back has to close the preview and leave the editor open, or the next touch would
      // find no picture.
      await page.goBack()
      await expect(preview).toHaveCount(0)
    }
  await expect(pictures).toHaveCount(2)
  await pictures.first().getByRole('button', { name: '删除' }).tap()
  await expect(pictures).toHaveCount(1)
})

test('a lost connection costs nothing: one tap later, one product', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: {}, buyer: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/shopMall/creatpro/creatproduct')
  await top(page).getByPlaceholder('商品描述').fill('秋冬新款')
  // Listened for before the picture is chosen, as a quick answer would otherwise be missed. The
  // body and any requests that follow are awaited too, so that going offline cuts nothing short.
  const uploaded = page.waitForResponse('**/upload/uploadFile')
  await choose(page, '上传图片', [await picture('teal')])
  await (await uploaded).finished()
  await page.waitForLoadState('networkidle')
  await page.context().setOffline(true)
  // Filled in without a connection, so the form has to keep its values on the phone. The
  // connection returns just for the reload, which needs the server for the page itself.
  await fillIn(page)
  await page.context().setOffline(false)
  await page.reload()
  // The stock that was typed offline is back after the reload.
  await expect(top(page).getByText('库存(20)')).toBeVisible()

  await page.context().setOffline(true)
  await choose(page, '上传图片', [await picture('tan')])
  // The second picture could not be uploaded, so publishing is refused, and the description must
  // survive the refusal.
  await tap(page, '发布')
  await expect(page.getByText('有图片上传失败，请重试或删除后再提交')).toBeVisible()
  await expect(top(page).getByPlaceholder('商品描述')).toHaveValue('秋冬新款')

  await page.context().setOffline(false)
  await page.reload()
  // The first picture is kept because it had reached the server. The one that had not is gone with
  // the reload, so the editor says how many to add again.
  await expect(page.getByText('有1张图片还没有上传完成，请重新添加')).toBeVisible()
  await choose(page, '上传图片', [await picture('tan')])
  await top(page).getByRole('button', { name: '发布', exact: true }).dblclick()
  await expect(page.getByText('发布成功')).toBeVisible()
  const list = await shown(buyer, seller)
  // One entry means one product despite the double tap. Its 2 pictures are the one kept and the
  // one added again; the failed attempt leaves none behind.
  expect(list.map(({ images }) => images.length)).toEqual([2])
})

test('goods that could not be read for editing are never published anew', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const page = await phoneOf(browser, seller)
  // Fails the first request alone, so that the reload button further down can succeed.
  await page.route('**/jumpEditProduct*', (route) => route.abort(), { times: 1 })
  const query = `id=${seller.products[0]!.id}`
  await page.goto(`/pages/shopMall/creatpro/creatproduct?${query}`)
  await expect(top(page).getByRole('button', { name: '重新加载' })).toBeVisible()
  // The name matches in part here, so no button with this word in it may be offered while the
  // product is unread; otherwise an empty form could go out as a new product.
  await expect(top(page).getByRole('button', { name: '发布' })).toHaveCount(0)
  await tap(page, '重新加载')
  await expect(top(page).getByText('完成编辑')).toBeVisible()
})

test('goods that were only looked at close without a question', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const page = await phoneOf(browser, seller)
  await page.goto('/')
  await tap(page, '编辑')
  // Opens a part, does at most what `look` does, and saves. Saving is the point: a part saved with
  // nothing altered must not count as a change.
  const lookAt = async (part: string, look?: () => Promise<void>) => {
    await tap(page, part)
    await look?.()
    await tap(page, '保存')
  }
  for (const part of ['颜色', '尺码', '价格设置']) await lookAt(part)
  // A field that was touched by a stray thumb.
  await lookAt('库存(20)', () => top(page).getByLabel('红批量设置').tap())
  // A size that is put on again has back what it had.
  await lookAt('尺码', () => tap(page, 'M'))
  // The page is reloaded while the stock is open, so both this screen and the missing size have to
  // come back before saving. The result of the reload is dropped because `look` returns nothing.
  await lookAt('库存(10)', () => page.reload().then(() => undefined))
  // Puts M on again. The total returns to 20, so the stock of M was remembered across the reload
  // as well.
  await lookAt('尺码', () => tap(page, 'M'))
  await expect(top(page).getByText('库存(20)')).toBeVisible()
  await expect(top(page).getByText('完成编辑')).toBeVisible()
  // No question is answered here: one tap has to lead straight back to the list, since everything
  // ended as it began.
  await tap(page, '返回')
  await expect(top(page).getByRole('button', { name: '发布商品' })).toBeVisible()
})

test('a price counts however an input method writes it', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const page = await phoneOf(browser, seller)
  await page.goto('/')
  await tap(page, '编辑')
  await tap(page, '价格设置')
  // Filling a field directly would skip the composing stage of an input method. Over this Chromium
  // session the text is first composed and then inserted, as such a keyboard does.
  const keyboard = await page.context().newCDPSession(page)
  // Full-width digits and stops, a doubled point and a currency word are all understood. A comma
  // is a decimal point in 15,5, giving 15.5, but separates thousands in 1,600, giving 1600.
  for (const [written, price] of [
    ['12。5', '12.5'],
    ['１３．５', '13.5'],
    ['14..5', '14.5'],
    ['15,5', '15.5'],
    ['1,600元', '1600'],
  ] as const) {
    await top(page).getByPlaceholder('请输入吊牌价').click()
    const whole = { text: written, selectionStart: written.length, selectionEnd: written.length }
    await keyboard.send('Input.imeSetComposition', whole)
    await keyboard.send('Input.insertText', { text: written })
    // Leaving the field for all sizes is what carries the price into the cells, so the cell of S
    // is read after that.
    await top(page).getByPlaceholder('请输入吊牌价').blur()
    await expect(top(page).getByLabel('S 吊牌价')).toHaveValue(price)
  }
  // In a cell it stays, too, once that is left.
  await top(page).getByLabel('S 吊牌价').click()
  await keyboard.send('Input.imeSetComposition', {
    text: '17元',
    selectionStart: 3,
    selectionEnd: 3,
  })
  await keyboard.send('Input.insertText', { text: '17元' })
  await top(page).getByLabel('S 吊牌价').blur()
  await expect(top(page).getByLabel('S 吊牌价')).toHaveValue('17')
})

test('a size bears its new name once that was accepted, with all that it had', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 1 } })
  const query = `id=${seller.products[0]!.id}`
  const page = await phoneOf(browser, seller)
  await page.goto(`/pages/shopMall/creatpro/creatproduct?${query}`)
  await tap(page, '价格设置')
  // Gives M a price unlike that of S, so that a mix-up between the two sizes in renaming would
  // show.
  await top(page).getByLabel('M 折后价').fill('12.5')
  await tap(page, '保存')

  // Always starts from S. It can be called twice because the first attempt is refused and leaves S
  // as it was.
  const rename = async (to: string) => {
    await tap(page, '尺码')
    await tap(page, '修改')
    await tap(page, '修改S')
    await page.getByPlaceholder('添加尺码').fill(to)
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  await rename('M')
  const refusal = page.getByRole('alertdialog')
  await expect(refusal).toContainText('该尺码已存在')
  // The refusal lies over the dialog with the name, which stays open and has to be cancelled
  // separately before the screen can be left.
  await refusal.getByRole('button').click()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await tap(page, '返回')
  await expect(top(page).getByText('库存(20)')).toBeVisible()

  await rename('小码')
  await expect(page.getByPlaceholder('添加尺码')).toBeHidden()
  // Left by going back and not by saving: the new name holds from the moment it was accepted.
  await tap(page, '返回')
  await expect(top(page).getByText('库存(20)')).toBeVisible()
  await tap(page, '价格设置')
  await expect(top(page).getByLabel('M 折后价')).toHaveValue('12.5')
  // S had 159 and nobody typed a price for the new name, so the price moved along with the size,
  // while M keeps its own 12.5.
  await expect(top(page).getByLabel('小码 折后价')).toHaveValue('159')
  await expect(top(page).getByLabel('S 折后价')).toBeHidden()
})

test('whoever names goods without a weight is asked for it once', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/shopMall/creatpro/creatproduct')
  await top(page).getByPlaceholder('商品描述').fill('秋冬新款')
  await choose(page, '上传图片', [await picture('teal')])
  await tap(page, '商品信息')
  await top(page).getByPlaceholder('请输入商品名称').fill('针织衫')
  // The first save is held up by the question, as a name was given but no weight.
  await tap(page, '保存')
  const question = page.getByText('当前没有重量，无法自动计算运费')
  await expect(question).toBeVisible()
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(question).toBeHidden()
  // The second save goes through without asking again, and the weight then stands at 0.
  await tap(page, '保存')
  await expect(top(page).getByText('商品重量：0')).toBeVisible()
})
