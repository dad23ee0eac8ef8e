/*
 * Checks that what somebody has typed, ticked or chosen outlasts a step back, a reload, a lost
 * session or newer data from the server, and that it comes back to nobody else. The tests act on
 * two sides: through the page as its user, and through the API behind the page's back, so that the
 * page holds something outdated when it goes on. Held routes fix the order of such events. Two
 * tables and a pair of answers yield a test per row; the rows of `works` run write, leave and
 * stands in that order.
 */
import { expect } from '@playwright/test'
import { test } from './journey'
import { writeBook } from './billing'
import { ask, peopleAt, type Person } from './people'
import { phoneOf, top as topOf, userOf } from './phones'
import { choose, picture } from './pictures'
import { buyFrom, goodsOf } from './sides'
import { ordered } from './trading'

const editor = '/pages/shopMall/creatpro/creatproduct'
/**
 * Signs in through the API alone, without touching the page. The page is then expected to say that
 * the account was signed in on another device.
 */
const signInElsewhere = (origin: string, { phone, password }: Person) =>
  ask(origin, 'POST', '/api/loginApi/appLogin', { phone, password, code: '', loginType: '1' })

test('what is typed waits for its person through a sign-in elsewhere, and for nobody else', async ({
  browser,
  baseURL,
}) => {
  const { seller, other } = await peopleAt(baseURL!)({ seller: { products: 1 }, other: {} })
  const page = await phoneOf(browser, seller)
  const shown = topOf(page)
  const tap = (name: string) => shown.getByRole('button', { name, exact: true }).first().click()
  const price = shown.getByLabel('M 折后价')

  // Signs in again from the notice about the other device, as the same person or as another. The
  // notice has to be confirmed first, and the box ticked before the button is tapped.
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
  // Typed as a phone's keyboard may give it: the minus and the unit fall away and the Chinese full
  // stop becomes a point, which leaves 12.5.
  await price.fill('-12。5元')
  await signInElsewhere(baseURL!, seller)
  await returnAs(seller)
  // The price is looked for right after the sign-in, without opening anything: the person must be
  // back in the same part of the editor, with a price that was never saved.
  await expect(price).toHaveValue('12.5')

  await tap('返回')
  // The price is still unsaved, so the way back asks first. Staying and saving then leads to the
  // description, which must have come through the sign-in as well.
  await page.getByRole('button', { name: '继续编辑' }).click()
  await tap('保存')
  await expect(shown.getByPlaceholder('商品描述')).toHaveValue('加厚的新款')
  await tap('价格设置')
  await expect(price).toHaveValue('12.5')
  await tap('返回')

  await signInElsewhere(baseURL!, seller)
  await tap('颜色')
  await returnAs(other)
  await expect(shown.getByRole('heading', { name: 'other' })).toBeVisible()
  // Both storages are joined into one text after somebody else has signed in on this phone. The
  // seller's description may not be found in it, even where no screen would show it.
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(kept).not.toContain('加厚的新款')
})

test('what was saved in another window is joined with the settings that are typed here', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const offer = { openRecharge: 1, rechargePrice: 300, givePrice: 30 }
  const path = '/api/storedValueApi/updateShopStoredValueDetail'
  await seller.post(path, offer)
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto('/pages/shopMall/person/investSetting')
  await top.getByPlaceholder('储值金').fill('500')
  // The server now has 10 where the page was opened with 30. That field wasn't typed in, so after
  // the reload it has to show 10 and not the value from before.
  await seller.post(path, { ...offer, givePrice: 10 })
  await page.reload()
  await expect(top.getByPlaceholder('赠送金')).toHaveValue('10')
  // Changed once more, this time without a reload, so the page saves on the ground of an outdated
  // 10. It must stop and ask for a second look, showing the new 5 beside the typed 500.
  await seller.post(path, { ...offer, givePrice: 5 })
  await tap('保存设置')
  await expect(page.getByText('您的修改都还在，请核对后再次保存。')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByPlaceholder('赠送金')).toHaveValue('5')
  await expect(top.getByPlaceholder('储值金')).toHaveValue('500')
})

test('a group that returns half typed can’t show fans a price that was hidden since', async ({
  browser,
  baseURL,
}) => {
  const { seller, fan } = await peopleAt(baseURL!)({ seller: {}, fan: { follows: ['seller'] } })
  const group = { groupName: '老客', friendIds: [fan.id], pricePermissions: '1,3' }
  await seller.postJson('/api/friendsApi/addGroupNameJson', { ...group, type: '2' })
  const groups = await seller.get('/api/friendsApi/doGetMyGroupList', { type: '2' })
  // The id is taken from the list by the group's name, which is still the first one here; the page
  // renames it only later.
  const { groupId } = groups.data.list.find(({ groupName }) => groupName === group.groupName)!
  const { page, top, tap } = await userOf(browser, seller)
  await page.goto(`/pages/friend/addNewGrooup?type=fans&editId=${groupId}`)
  const name = top.getByPlaceholder('请输入分组名称')
  await name.fill('老客户')
  // Only the permissions change on the server, while only the name was typed on the page. Each
  // side has to keep its own change when the two are joined.
  const hidden = { ...group, groupId, pricePermissions: '1' }
  await seller.postJson('/api/friendsApi/updateGroupInfoJson', hidden)
  await page.reload()
  await expect(name).toHaveValue('老客户')
  // Whoever leaves meanwhile makes nobody type anything again.
  await fan.post('/api/friendsApi/cancelFollowUser', { friendUserId: seller.id })
  // The first tap doesn't save yet: it shows that the member fan has gone meanwhile. That is
  // confirmed with the last button of this name on the page, and the next tap saves.
  await tap('确定')
  await expect(page.getByText('成员：fan → 无')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).last().click()
  await tap('确定')
  await expect(page.getByText('完成修改')).toBeVisible()
  const { data } = await seller.get('/api/friendsApi/jumpGroupSetting', { groupId, type: '2' })
  // The typed name, the permissions as they were narrowed elsewhere, and no members. Permissions
  // of '1,3' would mean that the outdated form had overwritten the newer setting.
  expect([data.groupName, data.pricePermissions, data.list]).toEqual(['老客户', '1', []])
})

test('what was typed before the address came isn’t lost by a back without a question', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { address: true } })
  const { page, top } = await userOf(browser, seller)
  let come = () => {}
  const comes = new Promise<void>((done) => (come = done))
  // Keeps the list of addresses back until the item number is typed, so that the address arrives
  // in a form that is already begun.
  await page.route('**/doGetReceivingList*', async (route) => {
    await comes
    await route.continue()
  })
  await page.goto('/pages/changepro/creatpro?type=demand&teamId=1')
  await top.getByPlaceholder('请输入货号').fill('A-1')
  come()
  // The hint to choose an address goes once the address has been filled in. Only after that does
  // the step back test whether the typed number still counts as a change.
  await expect(top.getByText('请选择收货地址')).toBeHidden()
  await page.goBack()
  await expect(page.getByRole('button', { name: '继续编辑' })).toBeVisible()
})

test('a back answers the question that stands there, not the one that waits behind it', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const { page, tap, top } = await userOf(browser, seller)
  await page.goto(editor)
  await top.getByPlaceholder('商品描述').fill('加厚的新款')
  await tap('返回')
  const question = page.getByRole('alertdialog', { name: '商品还没有保存，确定离开吗？' })
  await expect(question).toBeVisible()
  // Waited for from before the sign-in, or a quick answer could pass unseen. It has to be in
  // before the step back, so that the notice already waits behind the question.
  const ended = page.waitForResponse('**/doGetMyInfo*')
  await signInElsewhere(baseURL!, seller)
  await ended
  // One step back may close just the question on top. The notice then shows, and the description
  // is still there beneath it.
  await page.goBack()
  await expect(question).toBeHidden()
  await expect(page.getByText('当前账号已在另一台设备登录')).toBeVisible()
  await expect(top.getByPlaceholder('商品描述')).toHaveValue('加厚的新款')
})

test('an editor that is left while its product comes leaves nothing for the next one', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 2 } })
  const { page, top, cards } = await userOf(browser, seller)
  const described = top.getByPlaceholder('商品描述')
  const edit = (product: string) =>
    cards.filter({ hasText: product }).getByRole('button', { name: '编辑' }).click()
  await page.goto('/')

  let leave = () => {}
  const left = new Promise<void>((done) => (leave = done))
  // The server answers at once, but the page gets that answer only after `leave()`. So it reaches
  // an editor that was left before its product came.
  await page.route('**/jumpEditProduct*', async (route) => {
    const response = await route.fetch()
    await left
    await route.fulfill({ response })
  })
  // Set up before the click, as the request could otherwise be gone before anybody listens. Going
  // back waits for it, so the editor is surely left in the midst of loading.
  const asked = page.waitForRequest('**/jumpEditProduct*')
  await edit('商品1')
  await asked
  await page.goBack()
  leave()
  // It has slid away by then.
  await expect(page.locator('.screen')).toHaveCount(1)

  // The reload would bring back whatever the left editor had put aside. The route still stands but
  // no longer waits, as its promise is resolved.
  await page.reload()
  await edit('商品2')
  await expect(described).toHaveValue(/商品2/)
})

test('a merchant whose papers were sent goes back at once without a question', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const { page, top, tap } = await userOf(browser, seller)
  // The form of a successful reply, given by the two routes below. The papers are thus never sent
  // to the server.
  const done = (data: object) => ({ json: { code: '0000000', msg: '', data } })
  const photo = `${baseURL}/icons/192.png`
  const papers = { businessLicense: photo, cardFront: photo, cardBack: photo }
  const form = { ...papers, type: '2', bankCarNumber: '6222', phone: seller.phone }
  await page.route('**/doGetRefusedCollection*', (route) =>
    route.fulfill(done({ reason: '照片不清晰', form })),
  )
  await page.route('**/openOnlineCollection', (route) => route.fulfill(done({})))
  await page.goto('/pages/my/payonline/index?type=1')
  // The number comes from the form that was refused. Waiting for it makes sure that the earlier
  // entries are in before more is typed.
  await expect(top.getByLabel('银行卡号')).toHaveValue('6222')
  await top.getByLabel('持卡人').fill('安娜')
  await top.getByLabel('验证码').fill('123456')
  await tap('提交认证')
  await expect(page.getByText('提交成功')).toBeVisible()
  await tap('返回')
  await expect(top.getByRole('heading', { name: 'seller' })).toBeVisible()
  // Looked at only after the seller's heading has come, when the way back is over. A question left
  // standing would be found here.
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('an editor in which nothing was typed is left without a question', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: {} })
  const { page, top, tap, shopName } = await userOf(browser, seller)
  for (const path of [editor, '/pages/essay/essayRelease', '/pages/essay/watermark/demo']) {
    await page.goto(path)
    // Waits for a field, so that the editor is really there when it is left and an early tap can't
    // pass for a quiet way out.
    await top.getByRole('textbox').first().waitFor()
    await tap('返回')
    // The path is given as the message, since one test goes through three editors and a failure
    // has to tell which it was.
    await expect(shopName, path).toBeVisible()
  }
})

// Two ways in which a server may answer for a file that it no longer has: with a 404, or with
// status 200 and a page of HTML in place of the script.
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
    await topOf(page).getByPlaceholder('商品描述').fill('加厚的新款')
    await page.route('**/assets/sizetemplate-*.js', (route) => route.fulfill(answer))
    // From the next load of the page on, the real file is served. The screen can thus open only if
    // the app loads itself anew, and the description must outlast that. It is set after goto,
    // whose own load would otherwise lift the route too early.
    page.once('load', () => page.unroute('**/assets/sizetemplate-*.js'))
    await topOf(page).getByRole('button', { name: '尺码对照表' }).click()
    await expect(topOf(page).getByText('这里空空如也')).toBeVisible()
    await page.goBack()
    await expect(topOf(page).getByPlaceholder('商品描述')).toHaveValue('加厚的新款')
  })

// `code` is the name of the file that is held back, and `search` is how the search is begun there:
// by the Enter key or by a button.
for (const [what, { path, code, text, search, found }] of Object.entries({
  'one’s orders': {
    path: '/pages/shopMall/order/orderListMarket',
    code: 'BuyerOrders',
    text: '商品2',
    // The seller has a single product, 商品1, and it was ordered. A search for 商品2 that is really
    // carried out finds nothing, while one that got lost would leave the order in the list.
    search: ({ page }: User) => page.keyboard.press('Enter'),
    found: '暂无数据',
  },
  'one’s fans': {
    path: '/pages/friend/searchFriend',
    code: 'FriendSearch',
    text: 'seller',
    // The seller follows anna, who doesn't follow back, so a search that works shows him as not
    // followed.
    search: ({ tap }: User) => tap('搜索'),
    found: '未关注',
  },
}))
  test(`a search among ${what} may begin before its screen is there`, async ({
    browser,
    baseURL,
  }) => {
    const { seller, anna } = await peopleAt(baseURL!)({
      seller: { products: 1, follows: ['anna'] },
      anna: {},
    })
    await ordered(anna, seller)
    const user = await userOf(browser, anna)
    let arrive = () => {}
    const late = new Promise<void>((done) => (arrive = done))
    // Lets the screen's code through only after the text was typed and the search begun. Both have
    // to be kept until the screen can take them over.
    await user.page.route(`**/assets/${code}-*.js`, async (route) => {
      await late
      await route.continue()
    })
    await user.page.goto(path)
    const field = user.top.getByRole('searchbox')
    await field.fill(text)
    await search(user)
    arrive()
    await expect(user.top.getByText(found)).toBeVisible()
    await expect(field).toHaveValue(text)
  })

type User = Awaited<ReturnType<typeof userOf>>
/**
 * One kind of unfinished work. The test goes to `at`, then runs write, leave and stands, and
 * stands once more after a reload unless `reloads` is false. So stands has to work from a freshly
 * loaded page too, opening again whatever it needs.
 */
interface Work {
  /** Where it is done, by somebody who has a seller to deal with. */
  at: (seller: Person) => string
  write(user: User): Promise<unknown>
  /** Leaves the screen, and comes back. */
  leave(user: User, people: Record<'anna' | 'seller', Person>): Promise<unknown>
  stands(user: User): Promise<unknown>
  /** Whether it outlives a reload, too. */
  reloads?: false
}

const bills = '/pages/shopMall/person/billnew/billing'
const works: Record<string, Work> = {
  'a bill': {
    at: () => bills,
    write: ({ top }) => top.getByLabel('备注:').fill('周五前发'),
    // Two full loads of the page and no step back, so nothing that lives only in the memory of the
    // page can help.
    async leave({ page }) {
      await page.goto('/')
      await page.goto(bills)
    },
    stands: ({ top }) => expect(top.getByLabel('备注:')).toHaveValue('周五前发'),
  },
  'a store’s photos': {
    at: () => '/pages/my/report/report',
    async write({ page, top }) {
      await choose(page, '上传图片', [await picture('teal'), await picture('maroon')])
      // Two buttons to delete and no percentage left mean that both uploads have ended. Leaving
      // earlier would test half-sent photos instead.
      await expect(top.getByRole('button', { name: '删除' })).toHaveCount(2)
      await expect(top.getByText('%')).toHaveCount(0)
    },
    async leave({ page }) {
      await page.goBack()
      await page.getByRole('button', { name: '继续编辑' }).click()
    },
    stands: ({ top }) => expect(top.getByRole('button', { name: '删除' })).toHaveCount(2),
  },
  'an unsent message': {
    at: ({ id }) => `/pages/shopMall/chatwith/index?in=${id}`,
    async write({ page, tap, top }) {
      await tap('找TA聊天')
      await page.getByRole('button', { name: '即时聊天' }).click()
      await top.getByLabel('消息', { exact: true }).fill('还有红色吗')
    },
    async leave({ page, tap }) {
      await page.goBack()
      await tap('找TA聊天')
      await page.getByRole('button', { name: '即时聊天' }).click()
    },
    stands: ({ top }) => expect(top.getByLabel('消息', { exact: true })).toHaveValue('还有红色吗'),
  },
  'a comment': {
    at: ({ posts }) => `/pages/home/detail?id=${posts[0]!.id}`,
    async write({ top, tap }) {
      await tap('评论')
      await top.getByRole('textbox', { name: '评论' }).fill('这件还有吗')
    },
    leave: async ({ page }) => void (await page.reload()),
    // The field for a comment is closed after a reload, so it has to be opened again before its
    // text can be seen.
    async stands({ top, tap }) {
      await tap('评论')
      await expect(top.getByRole('textbox', { name: '评论' })).toHaveValue('这件还有吗')
    },
  },
  'a search among orders': {
    at: () => '/pages/shopMall/order/orderListMarket',
    async write({ page, top }) {
      await page.getByPlaceholder('请输入商品名或订单编号').fill('连衣裙')
      await page.keyboard.press('Enter')
      // The empty result shows that the search was carried out before the list is left.
      await expect(top.getByText('暂无数据')).toBeVisible()
    },
    // Goes on to the other list and waits for one of its tabs, so that the step back really
    // returns from there.
    async leave({ page, tap, top }) {
      await tap('产品相册的采购单')
      await expect(top.getByRole('tab', { name: '挂起/退款' })).toBeVisible()
      await page.goBack()
    },
    stands: ({ page }) =>
      expect(page.getByPlaceholder('请输入商品名或订单编号')).toHaveValue('连衣裙'),
  },
  'whom a coupon is for': {
    at: () => '/pages/shopMall/person/sendCoupon/index',
    // The coupon itself is saved first, since it is given out from there. What stays unfinished is
    // only the phone number of the one who gets it.
    async write({ page, tap, top }) {
      await top.getByLabel('优惠券金额').fill('10')
      await tap('请选择日期')
      await page.getByRole('button', { name: '30天' }).click()
      await page.getByRole('button', { name: '确定', exact: true }).click()
      await tap('保存')
      await tap('发放')
      await page.getByLabel('发放给').fill('13911112222')
    },
    leave: async ({ page }) => void (await page.reload()),
    stands: ({ page }) => expect(page.getByLabel('发放给')).toHaveValue('13911112222'),
  },
  'the price of an offer': {
    at: () => '/pages/shopMall/cheap/addpro',
    async write({ page, tap }) {
      await tap('添加anna的商品1')
      await page.getByLabel('M优惠价').fill('89')
    },
    leave: async ({ page }) => void (await page.reload()),
    stands: ({ page }) => expect(page.getByLabel('M优惠价')).toHaveValue('89'),
  },
  'whom a message to many is for': {
    at: () => '/pages/chat/massMessageUser',
    write: ({ top }) => top.getByRole('checkbox', { name: 'seller' }).click(),
    leave: async ({ page }) => void (await page.reload()),
    stands: ({ top }) => expect(top.getByRole('checkbox', { name: 'seller' })).toBeChecked(),
  },
  'a tick in the cart': {
    at: () => '/pages/shopMall/shopCar/shopCar',
    write: ({ top }) => top.getByRole('checkbox', { name: '商品1' }).click(),
    // Leaves for the product within the app and adds a piece of it through the API before coming
    // back, so the cart has changed while its tick was out of sight.
    async leave({ page, top }, { anna, seller }) {
      await top.getByRole('button', { name: /seller的商品1/ }).click()
      await expect(top.getByRole('button', { name: '加入购物车' })).toBeVisible()
      // One more than before: only a list that was read anew shows it.
      const { id: productId, skus } = seller.products[0]!
      const more = { productId, skuId: skus[0]!.id, num: 1 }
      await anna.postJson('/api/shoppingMall/insertShopCar', { list: [more] })
      await page.goBack()
    },
    // The cart began with 2 of each product, and one more of the first makes 3. A lost tick would
    // not count them, and the second product, which wasn't ticked, would bring the sum to 5.
    stands: ({ top }) => expect(top.getByText('总计：共3件')).toBeVisible(),
    reloads: false,
  },
}
// A row without `reloads` is checked after a reload too; only the cart says false.
for (const [what, { at, write, leave, stands, reloads = true }] of Object.entries(works))
  test(`${what} is there again for whoever left it for a moment`, async ({ browser, baseURL }) => {
    // One set of people serves all rows: the post is for the comment, anna's own product for the
    // offer, and the seller's two products for the cart.
    const { seller, anna } = await peopleAt(baseURL!)({
      seller: { products: 2, posts: 1, follows: ['anna'] },
      anna: { products: 1 },
    })
    await writeBook(baseURL!, anna)
    await ordered(anna, seller)
    const list = seller.products.map(({ id, skus }) => ({
      productId: id,
      skuId: skus[0]!.id,
      num: 2,
    }))
    await anna.postJson('/api/shoppingMall/insertShopCar', { list })
    const user = await userOf(browser, anna)
    await user.page.goto(at(seller))
    await write(user)
    await leave(user, { anna, seller })
    await stands(user)
    if (!reloads) return
    await user.page.reload()
    await stands(user)
  })

test('a count typed while buyers order is made anew in either editor, what else was typed stays', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: {}, buyer: { canSpend: 9000 } })
  const goods = goodsOf(seller)
  const post = await goods.publish({ '红 S': 5 })
  const listed = await goods.list(post)
  const { page, top, tap } = await userOf(browser, seller)
  const count = top.getByLabel('红 S 库存')
  const editors = [
    { path: `${editor}?id=${listed}`, words: '商品描述', save: '完成编辑' },
    {
      path: `/pages/essay/redactEssay?id=${post}&isMe=true&types=fenlei`,
      words: '这一刻的想法',
      save: '保存',
    },
  ]
  for (const [at, { path, words, save }] of editors.entries()) {
    // Each round sells two of the five pieces: the first editor starts from 5 and ends at 3, the
    // second starts from 3 and ends at 1.
    const left = 5 - 2 * at
    await page.goto(path)
    await top.getByPlaceholder(words).fill(`加厚${at}`)
    await top.getByRole('button', { name: /^库存/ }).click()
    await count.fill('6')
    // This puts the 6 into the editor only. The buyer then takes two pieces before the editor
    // itself is saved, so the 6 rests on a count that is no longer true.
    await tap('保存')
    await buyFrom(buyer, seller.id, 'mall', listed, '红 S', 2)
    await tap(save)
    await expect(page.getByText(`红 S 库存：${left}件 → ${left - 2}件`)).toBeVisible()
    await page.getByRole('button', { name: '确定' }).click()
    // The typed 6 is given up for the count that is really left, 3 in the first round, while the
    // words typed beside it stay. Only the second save goes through.
    await expect(top.getByRole('definition')).toContainText(`(${left - 2})`)
    await expect(top.getByPlaceholder(words)).toHaveValue(`加厚${at}`)
    await tap(save)
    await expect(page.getByText(/修改成功|编辑成功/).first()).toBeVisible()
    // Asked of the server and not of the page: the sale must stand in the album's count, neither
    // undone by the typed 6 nor taken off twice.
    expect(await goods.counts('album', post)).toEqual({ '红 S': left - 2 })
  }
})
