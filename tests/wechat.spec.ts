/*
 * Drives browsers that pass for WeChat, a computer or another phone through a published server and
 * a played WeChat, and checks sign-in, share cards and scanning. `pageIn` gives a fresh context
 * its user agent and the way to the server; `pageInWechat` adds a bridge that sends each call of
 * the page to the played signature check and records it. The tests poll the latest card, since a
 * page sets it some time after loading. The played WeChat has to run before the server, which
 * takes its settings.
 */
import { expect, type Browser, type Page } from '@playwright/test'
import { test } from './journey'
import { codeAt, peopleAt, type Person } from './people'
import { top } from './phones'
import { publicUrl, publishedServer } from './published'
import { playWechat } from './wechat'

const wechat = await playWechat(publicUrl)
let server: Awaited<ReturnType<typeof publishedServer>>
test.beforeAll(async () => void (server = await publishedServer(wechat.settings)))
test.afterAll(async () => {
  // `server` is still undefined if its start failed. It stops before the WeChat that it asks.
  await server?.stop()
  await wechat.stop()
})

// One server for all of them. Each browser begins with nothing, which comes by way of the test.
test.describe.configure({ mode: 'default' })
// Triples the time limit of the tests here.
test.slow()

/**
 * Just the first two carry `MicroMessenger`, the mark of WeChat's browser; `phone` is the same
 * Android model without it.
 */
const agents = {
  iPhone:
    'Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148 MicroMessenger/8.0.54 NetType/WIFI Language/zh_CN',
  Android:
    'Mozilla/5.0 (Linux; Android 14; V2309A) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/126 Mobile Safari/537.36 XWEB/1 MMWEBSDK/1 MicroMessenger/8.0.54',
  computer: 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/130 Safari/537.36',
  phone:
    'Mozilla/5.0 (Linux; Android 14; V2309A) AppleWebKit/537.36 Chrome/130 Mobile Safari/537.36',
}
/**
 * Each call makes a new context, so two pages share neither cookies nor storage, like two devices.
 */
async function pageIn(browser: Browser, agent: keyof typeof agents) {
  const context = await browser.newContext({ userAgent: agents[agent] })
  await server.publish(context)
  return context.newPage()
}
/**
 * One call of the bridge: `said` is the verdict of the check, the rest is what the page sent.
 * Calls of every name are recorded, so at run time a title or link may be missing.
 */
interface Card {
  name: string
  said: string
  title: string
  desc: string
  link: string
  imgUrl: string
}

/**
 * WeChat's own browser: it holds an address for the page's, on an iPhone the one by which that was
 * loaded, and checks each call against it.
 */
async function pageInWechat(browser: Browser, agent: 'iPhone' | 'Android', person?: Person) {
  const page = await pageIn(browser, agent)
  const calls: Card[] = []
  // Runs in the test's process, not in the page. The page's `verify…` fields get the names that
  // `checks` signs with, and a refused call is recorded as well before the page hears of it.
  await page.exposeFunction('callWechat', async (name: string, fields: any, real: string) => {
    const { verifyAppId: appId, verifyTimestamp: timestamp } = fields
    const { verifyNonceStr: nonceStr, verifySignature: signature } = fields
    const said = await wechat.checks({ appId, timestamp, nonceStr, signature }, real)
    calls.push({ ...fields, name, said })
    if (said !== 'config:ok') return { err_msg: said }
    // Every accepted call gets this scan result, though only a scanner has a use for it.
    return { err_msg: `${name}:ok`, resultStr: 'CODE_128,6901234567892' }
  })
  await page.addInitScript(
    ({ state, isApple }) => {
      // Init scripts run again at each load, so the person is signed in anew on every `goto`;
      // without a person nothing is written.
      if (state) localStorage.setItem('state', state)
      localStorage.setItem('hideGuide', 'true')
      // Taken once for each load. A page loaded at `/` that moves on to a product by itself is
      // still checked against `/` on an iPhone, but against the product's address on Android.
      const loaded = location.href
      const { callWechat } = window as any
      const invoke = async (name: string, fields: object, answer: (said: object) => void) =>
        answer(await callWechat(name, fields, isApple ? loaded : location.href))
      Object.assign(window, { WeixinJSBridge: { invoke } })
    },
    {
      state: person && JSON.stringify({ userInfo: person.user, region: person.region }),
      isApple: agent === 'iPhone',
    },
  )
  // Undefined until the page has set a first card; polling waits that out.
  const cardNow = () => calls.findLast(({ name }) => name === 'updateAppMessageShareData')
  return { page, calls, cardNow }
}

/** The person who is signed in; nobody while the page is still on its way. */
const nameOn = (page: Page) =>
  page
    .evaluate(() => JSON.parse(localStorage.getItem('state') ?? '{}').userInfo?.name)
    .catch(() => undefined)

test('who signs in inside WeChat is the same person on a computer', async ({ browser }) => {
  const page = await pageIn(browser, 'iPhone')
  await page.goto(`${publicUrl}/pages/login/login`)
  await top(page).getByRole('checkbox').click()
  await top(page).getByRole('button', { name: '微信登录' }).click()
  // WeChat's pages lie between.
  await expect(top(page).getByText('欢迎注册Velvora')).toBeVisible()
  const phone = '13900000009'
  await top(page).getByPlaceholder('请输入手机号码').fill(phone)
  await top(page).getByText('获取验证码').click()
  // The countdown shows that the code was asked for, so the lookup below doesn't come too early.
  await expect(top(page).getByText(/^\d+s$/)).toBeVisible()
  await top(page)
    .getByPlaceholder('请输入验证码')
    .fill(await codeAt(server.origin)(phone))
  await top(page).getByRole('button', { name: '登录' }).click()
  await expect.poll(() => nameOn(page)).toBe('安娜')

  // No phone number is typed here: the name can only appear if the sign-in by itself leads to the
  // account made on the phone.
  const desktop = await pageIn(browser, 'computer')
  await desktop.goto(`${publicUrl}/pages/login/login`)
  await top(desktop).getByRole('checkbox').click()
  await top(desktop).getByRole('button', { name: '微信登录' }).click()
  await expect.poll(() => nameOn(desktop)).toBe('安娜')
  // A sign-in might succeed in spite of a wrong question to WeChat, so the noted ones are looked
  // at too.
  expect(wechat.faults).toEqual([])

  // WeChat lets other browsers of phones down.
  const other = await pageIn(browser, 'phone')
  await other.goto(`${publicUrl}/pages/login/login`)
  // Waited for first, because a page that hasn't drawn yet has no WeChat button either.
  await expect(top(other).getByText('登录', { exact: true })).toBeVisible()
  await expect(top(other).getByRole('button', { name: '微信登录' })).toHaveCount(0)
})

for (const agent of ['iPhone', 'Android'] as const)
  test(`a shop and its product are cards before somebody reaches for the menu, ${agent}`, async ({
    browser,
  }) => {
    const pictures = ['/static/site/images/logo.png']
    // The product needs a picture that exists: the card's image is fetched below and must be a
    // JPEG or PNG.
    const { seller } = await peopleAt(server.origin)({ seller: { products: 1, pictures } })
    const { page, calls, cardNow } = await pageInWechat(browser, agent, seller)
    // As a link comes from a chat.
    await page.goto(`${publicUrl}/?from=singlemessage&isappinstalled=0`)
    await expect.poll(cardNow).toMatchObject({ title: expect.stringContaining('的店铺') })
    // Given a string, `toMatch` looks for it as a part, so the question mark needs no escape.
    expect(cardNow()!.link).toMatch(`${publicUrl}/static/share/?share=6&id=${seller.id}`)

    await top(page).getByRole('article').first().click()
    const link = expect.stringContaining(`/static/share/?share=4&id=${seller.products[0]!.id}`)
    await expect.poll(cardNow).toMatchObject({ link, desc: expect.stringMatching(/./) })
    // This process was not given the way to the public address, as the browser's context was, so
    // it asks the server where it really is.
    const picture = await fetch(cardNow()!.imgUrl.replace(publicUrl, server.origin))
    expect(picture.headers.get('content-type')).toMatch(/jpeg|png/)

    await top(page).getByRole('button', { name: '转发', exact: true }).first().click()
    await page.getByRole('button', { name: '商品链接' }).click()
    await expect(page.getByText('选择"发送给朋友"')).toBeVisible()
    await page.screenshot({ path: `test-results/${agent}.png` })
    await page.getByRole('button', { name: '确定' }).click()

    // Out of the share window, and of the product.
    await page.goBack()
    // The share window must be gone before the next click, which is meant for the product's own
    // back button.
    await expect(page.getByRole('button', { name: '商品链接' })).toBeHidden()
    await top(page).getByRole('button', { name: '返回' }).click()
    // Back at the shop its card must be set again, or the menu would still pass on the product.
    await expect.poll(() => cardNow()!.link).toContain('share=6')
    // Compares every call so far, not just the last: a signature made for the wrong address after
    // one of the moves would stand out in the list.
    expect(calls.map(({ said }) => said)).toEqual(calls.map(() => 'config:ok'))
    // What WeChat adds to the address costs the home no time.
    await page.goto(`${publicUrl}/?from=singlemessage&isappinstalled=0`)
    expect(await page.evaluate(() => 'earlyReplies' in window)).toBe(true)
  })

test('who has no account passes on what was shared', async ({ browser }) => {
  const { seller } = await peopleAt(server.origin)({ seller: { products: 1 } })
  const [product] = seller.products
  const shared = `${publicUrl}/pages/shopMall/cheap/pro_detail?in=${seller.id}&id=${product!.id}`
  // No person is given, so the page starts without a signed-in state.
  const { page, cardNow } = await pageInWechat(browser, 'iPhone')
  await page.goto(shared)
  await expect.poll(cardNow).toMatchObject({ desc: product!.name })
  const next = await pageInWechat(browser, 'Android')
  // WeChat sends the bare address on where it was opened by one.
  for (const address of [cardNow()!.link, page.url()]) {
    await next.page.goto(address)
    await expect(top(next.page).getByRole('heading', { name: product!.name })).toBeVisible()
    // The second address shall not profit from what the first visit left in the session.
    await next.page.evaluate(() => sessionStorage.clear())
  }
})

test('a parcel’s bar code is read by WeChat’s own scanner', async ({ browser }) => {
  const { seller } = await peopleAt(server.origin)({ seller: {} })
  const { page } = await pageInWechat(browser, 'iPhone', seller)
  await page.goto(`${publicUrl}/pages/order/orderSend?id=1`)
  await top(page).getByRole('button', { name: '扫码' }).click()
  // What the scanner says is `CODE_128,6901234567892`; the field must hold just the part after the
  // comma.
  await expect(top(page).getByPlaceholder('请填写快递单号')).toHaveValue('6901234567892')
})

test('so are an album and its posts, opened by a link', async ({ browser }) => {
  const { seller, buyer } = await peopleAt(server.origin)({ seller: { posts: 1 }, buyer: {} })
  const { page, cardNow } = await pageInWechat(browser, 'Android', buyer)
  // `share` tells the kinds apart, 1 for the post and 2 for the album. `bindId` is the seller in
  // both, although the buyer is looking.
  for (const [path, id, share] of [
    ['home/detail', seller.posts[0]!.id, 1],
    ['home/others', seller.id, 2],
  ] as const) {
    await page.goto(`${publicUrl}/pages/${path}?id=${id}`)
    const link = `${publicUrl}/static/share/?share=${share}&id=${id}&bindId=${seller.id}`
    await expect.poll(cardNow).toMatchObject({ title: `${seller.user.name}的相册`, link })
  }
})

test('and a space, and the own album', async ({ browser }) => {
  const { seller } = await peopleAt(server.origin)({ seller: { posts: 1 } })
  const space = { cover: '/static/none.jpg', albumName: '尾货', introduce: '', spaceAlbumId: '' }
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...space, jurisdiction: '0' })
  // The space was sent with an empty id, so the one it got is read from the list.
  const { list } = (await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')).data
  const { page, cardNow } = await pageInWechat(browser, 'iPhone', seller)
  await page.goto(`${publicUrl}/pages/home/oneself`)
  await expect.poll(cardNow).toMatchObject({ title: 'seller的相册' })
  await page.goto(`${publicUrl}/pages/home/spaceDet?ids=${list[0]!.spaceAlbumId}`)
  await expect.poll(cardNow).toMatchObject({ title: 'seller的空间相册' })
  // The link leads on, and where to doesn't pass by the test.
  await page.goto(cardNow()!.link.replace(publicUrl, server.origin))
  // The space's name shows that the link led to it, whatever lay between.
  await expect(top(page).getByText('尾货').first()).toBeVisible()
})
