/*
 * Drives the post editor as a seller or buyer would, then asks the server in the same people's
 * names what was really stored. Each test makes its people first, because the pages are opened
 * with their sign-in and the later requests carry their tokens. What the screens say is awaited
 * before the stored posts are read, so the server has finished by then. Lists are compared whole,
 * so a post made twice by a double tap or a retry fails the test just as a missing one does.
 */
import { expect, type Page } from '@playwright/test'
import sharp from 'sharp'
import { test } from './journey'
import { describeGoods } from './editors'
import { peopleAt, type Person } from './people'
import { phoneOf, tap, top } from './phones'
import { choose, picture } from './pictures'

/**
 * The files come back in the order of the colours, whichever is drawn first; the upload test
 * relies on that order.
 */
const photos = (colours: string[]) => Promise.all(colours.map(picture))
/**
 * What `viewer` is shown of the posts of `owner`. The request carries the viewer's token, so
 * limits on who may see a post apply; with the same person given twice it lists their own posts.
 */
const postsOf = async (viewer: Person, owner: Person) =>
  (await viewer.get('/api/productAlbumApi/doGetUseProductAlbumList', { friendUserId: owner.id }))
    .data.list

/**
 * Expects the post editor on top, with its text and picture in place. The pack has to be added in
 * the dialog before it can be tapped and saved, and it must be there before prices are set. The 8
 * pieces and the wholesale price of 99 are what the test later multiplies.
 */
async function fillIn(page: Page) {
  await describeGoods(page, { 名称: '童裤' })
  await tap(page, '整首')
  await page.getByPlaceholder('添加整首').fill('26-32')
  await page.getByPlaceholder('输入整首件数').fill('8')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await tap(page, '26-32')
  await tap(page, '保存')
  await tap(page, '尺码价格设置')
  await top(page).getByPlaceholder('请输入吊牌价格（必填）').fill('120')
  await top(page).getByPlaceholder('请输入批发价格（可选）').fill('99')
  await tap(page, '保存')
}

test('a post in sizes and packs goes to a group of fans, one of whom takes it over at a mark-up', async ({
  browser,
  baseURL,
}) => {
  // Both follow the seller, so that following alone cannot explain who sees the post: `buyer` will
  // be in the group and `other` will not.
  const follows = ['seller']
  const { seller, buyer, other } = await peopleAt(baseURL!)({
    seller: {},
    buyer: { follows },
    other: { follows },
  })
  // The group has to exist before the editor is opened, as it is picked there by this name.
  await seller.postJson('/api/friendsApi/addGroupNameJson', {
    groupName: '批发客户',
    friendIds: [buyer.id],
    pricePermissions: '1,2',
    type: '2',
  })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/essay/essayRelease')
  // Too early on purpose: with neither text nor picture the tap brings a notice. The same tap is
  // repeated after both are given, and then opens the form.
  await tap(page, '商品信息')
  await expect(page.getByText('请先添加想法和图片')).toBeVisible()
  await top(page).getByPlaceholder('这一刻的想法').fill('秋冬新款')
  await choose(page, '上传图片', await photos(['teal']))
  await tap(page, '商品信息')
  await top(page).getByPlaceholder('请输入商品名称').fill('童裤')
  await tap(page, '保存')
  await tap(page, '颜色')
  await tap(page, '蓝')
  await tap(page, '保存')
  // Also too early: colours are chosen but sizes are not, so publishing is refused and the editor
  // keeps what it has for `fillIn` to complete.
  await tap(page, '发布')
  await expect(page.getByText('请填写尺码')).toBeVisible()
  await fillIn(page)
  await tap(page, '添加水印')
  await tap(page, '右下水印')
  await page.getByText('添加货号').click()
  // A code is suggested first.
  await expect(top(page).getByLabel('文本编辑')).not.toHaveValue('Velvora')
  await top(page).getByLabel('文本编辑').fill('A-27')
  await tap(page, '保存')
  // The button is still found by its place in the picture, while the text it shows is now the one
  // that was typed.
  await expect(top(page).getByRole('button', { name: '右下水印' })).toHaveText('A-27')
  await tap(page, '保存')
  await tap(page, '谁可以看')
  await top(page).getByRole('radio', { name: '部份可见' }).click()
  // Limited to some people but with nobody chosen, the choice cannot be finished; ticking the
  // whole group makes it valid.
  await tap(page, '完成')
  await expect(page.getByText('请选择至少一个用户')).toBeVisible()
  await top(page).getByRole('checkbox', { name: '全选批发客户' }).click()
  await tap(page, '完成')
  await expect(top(page).getByText('指定好友可见：批发客户')).toBeVisible()
  await tap(page, '发布')
  await expect(page.getByText('发布成功')).toBeVisible()

  // The editor closes by itself, and would take along what is opened meanwhile.
  await expect(page).not.toHaveURL(/essayRelease/)
  // A follower outside the group gets an empty list, not a post with parts left out.
  expect(await postsOf(other, seller)).toEqual([])
  const [post] = await postsOf(buyer, seller)
  expect(post!.mainImage).toContain('/media/marked/')
  const spec = { productAlbumId: post!.id }
  const { colorList } = (await buyer.get('/api/productAlbumApi/doGetProductAlbumDetail2', spec))
    .data
  // The entry of `sizeType` 2 is the pack. Its `allPrice` is the price of a piece times the
  // pieces: 99 × 8 = 792. The list must hold exactly these two prices, in this order.
  expect(colorList[0]!.list.find(({ sizeType }) => sizeType === '2')!.priceList).toMatchObject([
    { name: '吊牌价', price: '120' },
    { name: '批发价', price: '99', num: 8, allPrice: '792' },
  ])

  const phone = await phoneOf(browser, buyer)
  // Whom it is for is told to its author alone.
  const lock = { name: '权限好友' }
  await phone.goto(`/pages/home/others?id=${seller.id}`)
  await expect(top(phone).getByText('秋冬新款')).toBeVisible()
  // Counted after the text of the post is visible; on a page still loading, a count of zero would
  // prove nothing.
  await expect(top(phone).getByRole('button', lock)).toHaveCount(0)
  await page.goto(`/pages/home/others?id=${seller.id}`)
  await expect(top(page).getByRole('button', lock)).toBeVisible()
  // The mark-up of 20 is added to each price: 99 becomes 119 and 120 becomes 140.
  await phone.goto(`/pages/essay/redactEssay?id=${post!.id}&isMe=false&raise=20`)
  await expect(top(phone).getByText('批发价:119')).toBeVisible()
  // Two quick taps must leave one copy, which is why the expected list below has a single row of
  // prices.
  await top(phone).getByRole('button', { name: '转存至相册' }).dblclick()
  await expect(phone.getByText('已保存')).toBeVisible()
  const copies = await postsOf(buyer, buyer)
  expect(copies.map(({ priceList }) => priceList.map(({ price }) => price))).toEqual([
    ['140', '119'],
  ])
})

test('the connection goes while pictures upload: one post, in the order they were dragged', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/essay/essayRelease')
  await top(page).getByPlaceholder('这一刻的想法').fill('五张细节图')
  let sent = 0
  // The counter rises before it is compared, so requests 1 and 2 go through and every one from the
  // third on is cut off, repeated attempts included.
  await page.route('**/upload/uploadFile', (route) =>
    ++sent < 3 ? route.continue() : route.abort(),
  )
  await choose(page, '上传图片', await photos(['red', 'tan', 'teal', 'navy', 'gold']))
  const tiles = top(page).locator('.tile')
  await expect(tiles.filter({ hasText: '上传失败' }).first()).toBeVisible()
  await tap(page, '发布')
  await expect(page.getByText('有图片上传失败，请重试或删除后再提交')).toBeVisible()
  // Dragged while some uploads have failed, so the order has to belong to the tiles and not to the
  // uploads that succeeded.
  await tiles.last().dragTo(tiles.first())
  // Shrinks the picture of a tile to one pixel and reads its red, green and blue, leaving out the
  // opacity.
  const colourOf = (at: number) =>
    tiles
      .nth(at)
      .locator('img')
      .evaluate((image: HTMLImageElement) => {
        const context = document.createElement('canvas').getContext('2d')!
        context.drawImage(image, 0, 0, 1, 1)
        return Array.from(context.getImageData(0, 0, 1, 1).data.slice(0, 3))
      })
  const order = await Promise.all([0, 1, 2, 3, 4].map(colourOf))
  // Gold is about 255, 215, 0. The red that stood first has hardly any green, so the second check
  // fails if the drag did nothing.
  expect(order[0]![0]).toBeGreaterThan(200)
  expect(order[0]![1]).toBeGreaterThan(150)
  // Nobody retries a tile by hand after this; the app has to send the pictures that are still
  // missing when it publishes, and the double tap must not make a second post.
  await page.unroute('**/upload/uploadFile')
  await top(page).getByRole('button', { name: '发布', exact: true }).dblclick()
  await expect(page.getByText('发布成功')).toBeVisible()

  const [post, ...others] = await postsOf(seller, seller)
  expect(others).toEqual([])
  const stored = await Promise.all(
    post!.imageList.map(async (address) => {
      const file = Buffer.from(await (await fetch(baseURL + address)).arrayBuffer())
      return [...(await sharp(file).resize(1, 1).raw().toBuffer())]
    }),
  )
  // Compression shifts colours a little, so each channel may differ by up to 11: 210 and 220 count
  // as equal, 210 and 222 do not.
  const near = (one: number[], other: number[]) =>
    one.every((part, at) => Math.abs(part - other[at]!) < 12)
  // Position by position against the order seen on the screen. A picture that is missing fails
  // too, since five matches are expected.
  expect(stored.map((colour, at) => near(colour, order[at]!))).toEqual(Array(5).fill(true))
})

test('a post takes no moving picture', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const page = await phoneOf(browser, seller)
  await page.goto('/pages/essay/essayRelease')
  const still = await picture('red')
  const buffer = await sharp(still.buffer).gif().toBuffer()
  // A forbidden file and a good one in the same choice: the notice must not cost the good one,
  // which leaves one tile.
  await choose(page, '上传图片', [{ name: 'a.gif', mimeType: 'image/gif', buffer }, still])
  await expect(page.getByText('部分图片格式不符要求')).toBeVisible()
  await expect(top(page).locator('.tile')).toHaveCount(1)
})

test('a copy that was shared takes what is changed in it before it is shared again', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({
    seller: { posts: 1, pictures: ['/media/stored.jpg'] },
    buyer: { follows: ['seller'] },
  })
  const page = await phoneOf(browser, buyer)
  await page.goto(
    `/pages/essay/redactEssay?id=${seller.posts[0]!.id}&raise=0&isMe=false&share=true`,
  )
  const text = top(page).getByPlaceholder('这一刻的想法')
  // The first round makes the copy and the second has to change that same copy. Each time the
  // whole list is one post with the newest text, so a second copy would fail. Going back leaves
  // the sharing choice, and `text` is looked up afresh on the editor.
  for (const content of ['秋款到货', '秋款到货，满三件包邮']) {
    await text.fill(content)
    await tap(page, '一键分享')
    await expect(page.getByText('微信好友')).toBeVisible()
    expect((await postsOf(buyer, buyer)).map((post) => post.content)).toEqual([content])
    await page.goBack()
  }
})
