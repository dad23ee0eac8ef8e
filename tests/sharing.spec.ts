/*
 * Follows what is shared out of the app to where it arrives: links, pictures, captions and posters
 * that leave one account, and what another account or a guest then gets to see. Each test makes
 * its own people with peopleAt and takes a page for a signed-in one from phoneOf, while a guest
 * gets a bare browser context. Goods, shops and teams are prepared by direct calls in a person's
 * name, so the screens are left for the sharing itself. Downloads and requests are awaited from
 * before the tap that causes them.
 */
import { expect } from '@playwright/test'
import type { SentTo } from '@contract/api'
import { test } from './journey'
import { codeAt, peopleAt } from './people'
import { phoneOf, top } from './phones'

const picture = '/static/site/images/logo.png'
/**
 * Goes on products that not everybody may see, so the image parameter of a poster alone tells
 * which kind of product it was drawn from.
 */
const hidden = '/static/site/images/invitation.png'

test('what each share window sends opens for friends and guests, and for who registers by it', async ({
  browser,
  baseURL,
}) => {
  const { seller, friend } = await peopleAt(baseURL!)({
    seller: { products: 1, posts: 1, pictures: [picture] },
    friend: {},
  })
  const [product, post] = [seller.products[0]!, seller.posts[0]!]
  // Gives the shop the name that the last row of the table below looks for.
  await seller.post('/api/userInfoApi/addUserShop', {
    shopName: '四季青店',
    contacts: '林夕',
    phone: '13800000001',
    wechat: 'linxi',
    province: '330000',
    city: '330100',
    region: '330102',
    address: '杭海路31号',
    image: picture,
  })
  const page = await phoneOf(browser, seller)
  const reader = await phoneOf(browser, friend)
  // A row may go on with two more values: which of several buttons of that name to press, counted
  // from 0, and the text a guest must find. Left out, they are 0 and the same content as for the
  // friend; the last row writes its 0 just to reach the guest's text.
  const windows = [
    // Where it is, how it opens, its way to a card, and what the card leads to.
    ['/', '分享', '商品链接', product.name],
    ['/', '分享店铺', '商品链接', product.name],
    // The album's own "分享" stands above those of its posts.
    ['/pages/home/oneself', '分享', '小程序', post.content],
    ['/pages/home/oneself', '分享', '商品链接', post.content, 1],
    // Guests see what the shop sells.
    ['/pages/my/report/reportHome', '分享', '商品链接', '四季青店', 0, product.name],
  ] as const
  const links: string[] = []
  for (const [screen, name, way, content, place = 0, forGuests = content] of windows) {
    await page.goto(screen)
    await top(page).getByRole('button', { name, exact: true }).nth(place).click()
    await page.getByRole('button', { name: way }).click()
    await expect(page.getByText('分享到微信好友')).toBeVisible()
    // Entry 0 has to be the share just made. An older one would repeat a link, and the count of
    // different links after the loop would fall short.
    const link: string = await page.evaluate(() => JSON.parse(localStorage.wechatShares)[0].link)
    links.push(link)

    await reader.goto(link)
    await expect(top(reader).getByText(content).first()).toBeVisible()
    // A new context shares no cookies or storage with the others, so nobody is signed in there.
    const guest = await (await browser.newContext()).newPage()
    await guest.goto(link)
    await expect(top(guest).getByText(forGuests).first()).toBeVisible()
    await expect(top(guest).getByRole('button', { name: /^登录/ })).toBeVisible()
    await guest.context().close()
  }
  // Five windows must send five different links; two windows sending the same one would leave four
  // in the set.
  expect(new Set(links).size).toBe(windows.length)

  const guest = await (await browser.newContext()).newPage()
  // Eight characters of the seller's id after 138 make a number of eleven. The number changes with
  // the seller, except where two ids differ just in their last four characters.
  const phone = `138${seller.id.slice(-12, -4)}`
  await guest.goto(links[0]!)
  await expect(top(guest).getByText('￥159')).toBeVisible()
  await top(guest).getByRole('button', { name: '注册账号' }).click()
  await top(guest).getByPlaceholder('请输入手机号码').fill(phone)
  await top(guest)
    .getByText(/获取验证码|发送验证码/)
    .click()
  // The countdown shows that a code was asked for, so codeAt has one to look up.
  await expect(top(guest).getByText(/^\d+s/)).toBeVisible()
  await top(guest)
    .getByPlaceholder('请输入验证码')
    .fill(await codeAt(baseURL!)(phone))
  await top(guest).getByPlaceholder('请输入密码').fill('geheim77')
  await top(guest).getByPlaceholder('请再次输入密码').fill('geheim77')
  await top(guest).getByRole('checkbox').click()
  await top(guest).getByText('确认并登录').click()
  await expect(top(guest).getByRole('heading', { name: product.name })).toBeVisible()
  // One step back from the product reaches the hints for a new account, not the registration form
  // again.
  await guest.goBack()
  await expect(guest.getByText('引导一：如何添加商品')).toBeVisible()
})

test('what goes out to everybody shows what everybody may see', async ({ browser, baseURL }) => {
  const { seller, fan } = await peopleAt(baseURL!)({ seller: {}, fan: { follows: ['seller'] } })
  const add = (labelName: string, labelLevel: '1' | '2', parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel, parentId })
  // Read anew after an addition, because the ids come from this list: the group's own id first,
  // then that of the label inside it.
  const groups = async () =>
    (await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })).data.labelList
  await add('女装', '1')
  await add('大衣', '2', (await groups())[0]!.labelId)
  const { labelId } = (await groups())[0]!.labelList[0]!
  // Each is newer than the one before.
  const goods = [
    { content: '公开的大衣', images: [picture], jurisdiction: '0', peopleList: [] },
    { content: '给一人看', images: [hidden], jurisdiction: '2', peopleList: [{ userId: fan.id }] },
    { content: '只给自己', images: [hidden], jurisdiction: '1', peopleList: [] },
  ] satisfies Partial<SentTo<'/api/productAlbumApi/addProduct'>>[]
  // One after another, since their order makes their age. The public coat is the oldest, so a
  // share that simply took the newest product would carry the hidden picture.
  for (const one of goods) {
    const form = { ...one, type: 0, marketPrice: 120, labelList: [labelId] }
    const { msg } = await seller.postJson('/api/productAlbumApi/addProduct', form)
    expect(msg).toBe('操作成功')
  }

  const category = `/pages/home/classify?id=${seller.id}&name=大衣&type=2`
  // The fan is named in peopleList and sees the second product too. What the sharer can see is
  // therefore not yet what may go out to everybody.
  const places = [
    [seller, '/pages/home/oneself'],
    [seller, category],
    [fan, category],
  ] as const
  for (const [who, address] of places) {
    const page = await phoneOf(browser, who)
    // Without these the page may not read back the caption that sharing has put on the clipboard.
    await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
    await page.goto(address)
    await expect(top(page).getByText('给一人看').first()).toBeVisible()
    await top(page).getByRole('button', { name: '分享', exact: true }).first().click()
    // Waiting starts before the tap, or the poster's request could pass unnoticed.
    const poster = page.waitForRequest('**/shareShopHome*')
    await page.getByRole('button', { name: '朋友圈' }).click()
    expect(new URL((await poster).url()).searchParams.get('image')).toBe(picture)
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('公开的大衣')
    await page.context().close()
  }

  // A team shows what few may see; its owner is asked before it goes any further.
  const founding = { head: '/media/a.jpg', teamName: '杭州', description: '一起卖好货' }
  const rules = { publishPermission: 0, invitationPermission: 0 } as const
  await seller.post('/api/teamApi/addTeam', { ...founding, ...rules })
  const { data } = await seller.get('/api/teamApi/doGetMyTeamList', { type: '1' })
  const { teamId } = data.list[0]!
  // The product for the seller's own eyes again, this time put into the team, so that forwarding
  // it from there has something to ask about.
  const inTeam = { ...goods[2]!, type: 0, marketPrice: 120, teamIds: [teamId] }
  await seller.postJson('/api/productAlbumApi/addProduct', inTeam)
  const page = await phoneOf(browser, seller)
  await page.goto(`/pages/team/myasync?id=${teamId}&userId=${seller.id}`)
  await top(page).getByRole('button', { name: '一键转发' }).click()
  await expect(page.getByText('这件商品没有对所有人公开')).toBeVisible()
})

test('a link’s page names the code of its screen, and a link without its order says so', async ({
  browser,
  baseURL,
}) => {
  const { buyer } = await peopleAt(baseURL!)({ buyer: {} })
  const page = await phoneOf(browser, buyer)
  const order = await page.goto('/pages/shopMall/order/orderinfo?type=2')
  // Looks at the text the server sent, not at the live page, where running scripts could have
  // added preloads of their own. The pattern stays within one tag, as it allows no closing bracket
  // before the name.
  expect(await order!.text()).toMatch(/modulepreload[^>]*BuyerOrder-/)
  await expect(top(page).getByText('没有找到这个页面')).toBeVisible()
  await top(page).getByRole('button', { name: '返回' }).last().click()
  await expect(top(page).getByRole('heading', { name: 'buyer' })).toBeVisible()
})

test('pictures, posters and a batch of them are drawn and kept', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 10, pictures: [picture] } })
  const page = await phoneOf(browser, seller)
  // A blob address belongs to a picture made inside the page, which tells drawn pictures from
  // those loaded from the server.
  const drawn = page.getByRole('dialog').locator('img[src^="blob:"]')
  await page.goto('/')
  await top(page).getByRole('article').first().getByRole('button', { name: '分享' }).click()
  await page.getByRole('button', { name: '微信好友' }).click()
  await expect(drawn).toHaveCount(1)
  await page.goBack()
  await page.getByRole('button', { name: '保存海报' }).click()
  const poster = top(page).getByAltText('商品海报')
  // The natural width is 0 until the image has loaded, so this also waits for the poster to be
  // there.
  await expect(poster).toHaveJSProperty('naturalWidth', 750)
  const kept = page.waitForEvent('download')
  await top(page).getByRole('button', { name: '保存到本地' }).click()
  expect((await kept).suggestedFilename()).toMatch(/\.jpg$/)

  await page.goto('/pages/home/piliang')
  const marks = top(page).getByRole('checkbox')
  // The count comes first because all() takes what is there at that moment and waits for nothing.
  await expect(marks).toHaveCount(10)
  // Ten taps where nine are allowed: the tenth brings the message, and the share goes on with nine
  // of nine.
  for (const mark of await marks.all()) await mark.click()
  await expect(page.getByText('一次最多保存9条')).toBeVisible()
  await top(page).getByRole('button', { name: '批量分享' }).click()
  await expect(page.getByText('分享（9/9）')).toBeVisible()
  await expect(drawn).toHaveCount(9)
  await page.getByRole('button', { name: '朋友圈' }).click()
  await expect(page.getByText('分享到朋友圈')).toBeVisible()
})

test('collected products go out in the name of who collected them, from a screen opened by its link', async ({
  browser,
  baseURL,
}) => {
  const { seller, friend } = await peopleAt(baseURL!)({ seller: { products: 1 }, friend: {} })
  const productId = seller.products[0]!.id
  await friend.post('/api/shoppingMall/collection', { productId, type: '1' })
  const page = await phoneOf(browser, friend)
  // A promise runs its function at once, so arrive already holds done when the route is set up.
  // Until it is called, the list of collected products is held back, and the tap on the batch
  // button is sure to come before the list.
  let arrive = () => {}
  const tapped = new Promise<void>((done) => (arrive = done))
  await page.route('**/collectionList*', async (route) => {
    await tapped
    await route.continue()
  })
  await page.goto('/pages/shopMall/person/collection/index')
  await page.getByRole('button', { name: '批量分享' }).click()
  arrive()
  await top(page).getByRole('checkbox', { name: '全选' }).click()
  await top(page).getByRole('button', { name: '确认转发' }).click()
  // The title bears the name of the friend, who collected the product, not that of the seller, and
  // counts the one product chosen.
  await expect(page.getByText('friend的收藏列表（1）')).toBeVisible()
})

test('a guest looks at the goods of a shared shop, and stands before them after registering', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 2, posts: 1 } })
  const guest = await (await browser.newContext()).newPage()
  const screen = top(guest)
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click()
  const product = seller.products[0]!.name
  await guest.goto(`/static/share/?share=6&id=${seller.id}`)
  await screen.getByText(product).click()
  await expect(screen.getByRole('heading', { name: product })).toBeVisible()
  await tap('注册账号')
  // Starts with 136 where the first test has 138, so the two tests cannot ask for the same number.
  const phone = `136${seller.id.slice(-12, -4)}`
  await screen.getByPlaceholder('请输入手机号码').fill(phone)
  await screen.getByText(/获取验证码|发送验证码/).click()
  await expect(screen.getByText(/^\d+s/)).toBeVisible()
  await screen.getByPlaceholder('请输入验证码').fill(await codeAt(baseURL!)(phone))
  await screen.getByPlaceholder('请输入密码').fill('geheim77')
  await screen.getByPlaceholder('请再次输入密码').fill('geheim77')
  await screen.getByRole('checkbox').click()
  await screen.getByText('确认并登录').click()
  // Matches the address by the product's id, so standing on the shop's other product would not
  // pass.
  await expect(guest).toHaveURL(new RegExp(`pro_detail.*id=${seller.products[0]!.id}`))

  // To ask about it nobody leaves it. The shop has its album beside the pictures.
  await tap('联系卖家')
  await expect(guest.getByRole('dialog').getByText('他的门店')).toBeVisible()
  await guest.goto(`/?in=${seller.id}`)
  await tap('相册')
  await expect(screen.getByText(seller.posts[0]!.content).first()).toBeVisible()
})
