/*
 * Drives the shop front of the app in a real browser, mostly as a buyer or a seller would use it,
 * and checks what the screen then shows. Each test first has its people and their goods made on
 * the server by peopleAt, then opens a phone for one or more of them, so no test leans on the data
 * of another. State that the screens are not meant to produce is set through the people's own API
 * calls. Scripts, routes and listeners that change how a page behaves must stand before the
 * navigation they are to affect.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { ask, peopleAt } from './people'
import { listening, phoneOf, top as topOf, userOf } from './phones'

/**
 * A screen that is covered stays in the page as inert, so the selector leaves it out. The
 * evaluation needs exactly one match: two open screens with a scroller would make it throw.
 */
const scrolledTo = (page: Page) =>
  page.locator('.screen:not([inert]) .scroller').evaluate((box) => box.scrollTop)

test('a buyer finds a shop by phone, follows it, and the owner sees the visit at once', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    卖家: { products: 3 },
    买家: { account: { shopType: '0' } },
  })
  const owner = await userOf(browser, people.卖家)
  const buyer = await userOf(browser, people.买家)
  // Begun before the navigation and awaited after it, so that nothing the page opens while loading
  // is missed. The live count below depends on the owner listening before the buyer comes.
  const hears = listening(owner.page)
  await owner.page.goto('/')
  await expect(owner.cards).toHaveCount(3)
  await hears

  await buyer.page.goto('/pages/friend/addFriend')
  const field = buyer.top.getByPlaceholder('请输入手机号查询')
  // Ten digits fail on their form alone; the eleven digits tried next are well formed and get as
  // far as a search that finds nobody.
  await field.fill('1390000000')
  await buyer.tap('查找好友')
  await expect(buyer.page.getByText('手机号格式有误')).toBeVisible()
  await field.fill('19999999999')
  await buyer.tap('查找好友')
  await expect(buyer.top.getByText('用户不存在')).toBeVisible()
  await field.fill(people.卖家.phone)
  await buyer.tap('查找好友')

  await expect(buyer.shopName).toHaveText('卖家')
  await expect(buyer.cards).toHaveCount(3)
  await buyer.tap('关注')
  await expect(buyer.top.getByText('已关注')).toBeVisible()
  const visitors = owner.top.getByRole('button', { name: '访客' })
  // The owner's page has not been reloaded since the buyer came, so this number can only have
  // reached it while it stood open.
  await expect(visitors).toHaveText('1')
  await visitors.click()
  await expect(owner.top.getByRole('tab', { name: '本周(1)' })).toBeVisible()
  await owner.page.goBack()
  await expect(visitors).toHaveText('')
  // Whoever opens the app again is told the same number.
  const hearsAgain = listening(owner.page)
  await owner.page.reload()
  await hearsAgain
  await expect(visitors).toHaveText('')
})

test('a partner sells a supplier’s product, and each feed belongs to the shop above it', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    供货商: { products: 24 },
    合伙人: { account: { shopType: '2' }, partnerOf: ['供货商'] },
  })
  const { page, top, shopName, cards, tap } = await userOf(browser, people.合伙人)
  await page.goto('/')
  await expect(top.getByText('恭喜您开通了专属自己的线上店铺', { exact: false })).toBeVisible()

  await page.goto(`/?in=${people.供货商.id}`)
  await tap('帮TA卖')
  await expect(page.getByText('添加成功')).toBeVisible()
  await tap('已分销')
  await expect(page.getByText('已分销过该商品，请勿重复添加')).toBeVisible()
  await page.getByRole('button', { name: '返回我的店铺' }).click()

  await expect(shopName).toHaveText('合伙人')
  await expect(cards).toHaveCount(1)
  await expect(cards.first()).toContainText('供货商的商品24')
  await top.getByRole('button', { name: /来自：.*供货商/ }).click()
  await expect(shopName).toHaveText('供货商')
  // The feed runs from the highest number down: index 0 is product 24, so index 8 is product 24 -
  // 8 = 16, the one clicked below.
  await cards.nth(8).scrollIntoViewIfNeeded()
  const place = await scrolledTo(page)
  // A place far from the top is needed, or a feed that came back at 0 would pass for one that kept
  // its place.
  expect(place).toBeGreaterThan(500)
  await cards.nth(8).getByText('供货商的商品16').click()
  await expect(top.getByText('商品详情').first()).toBeVisible()
  await page.goBack()
  await expect(shopName).toHaveText('供货商')
  // A precision of -1 allows a difference of less than 5 pixels. It is polled because the place
  // may be restored a little after the shop's name shows.
  await expect.poll(() => scrolledTo(page)).toBeCloseTo(place, -1)
  await page.goBack()
  await expect(shopName).toHaveText('合伙人')
  await expect(cards).toHaveCount(1)
})

test('search, categories and sizes find goods, whatever the names hold', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 12 } })
  const seller = people.卖家
  // The first name holds characters with a meaning of their own in a web address (&, %, # and a
  // space), the second is markup that would run a script if it were put in as HTML.
  const names = ['T恤&裤子 50%#1', '<img src=x onerror=alert(1)>']
  const userId = seller.id
  const add = (labelName: string, labelLevel: '1' | '2', parentId?: string) =>
    seller.post('/api/labelApi/addLabel', { labelName, labelLevel, parentId })
  await add('分组', '1')
  // Takes the first group of the list, which is the one just added. It is called before a second
  // group exists, so index 0 can only mean 分组.
  const tree = async () =>
    (await seller.get('/api/labelApi/doGetLabelList', { userId })).data.labelList[0]!
  const group = await tree()
  // One after the other, because the order of the tabs is compared at the end of the test.
  for (const name of names) await add(name, '2', group.labelId)

  const { page, top, cards, tap } = await userOf(browser, seller)
  // The alert in the second name would arrive here, and reaching this handler at all is the
  // failure.
  page.on('dialog', () => expect(false, 'a name ran as code').toBe(true))
  await page.goto('/')
  await expect(cards).toHaveCount(12)
  for (const name of names) {
    await top.getByRole('tab', { name }).click()
    await expect(top.getByText('这里空空如也')).toBeVisible()
  }
  await tap('查看全部商品')
  await expect(cards).toHaveCount(12)
  // The tab is chosen from far down the feed on purpose: a list that kept its scroll position
  // would leave the notice, and later the first card, out of view.
  await cards.last().scrollIntoViewIfNeeded()
  await top.getByRole('tab', { name: names[0]! }).click()
  await expect(top.getByText('这里空空如也')).toBeInViewport()
  await top.getByRole('tab', { name: '全部' }).click()
  await expect(cards).toHaveCount(12)
  await expect(cards.first()).toBeInViewport()

  const search = top.getByPlaceholder('搜索')
  // Of the twelve products, the names with 1, 10, 11 and 12 contain this text, hence four cards.
  await search.fill('卖家的商品1')
  await search.press('Enter')
  await expect(cards).toHaveCount(4)
  await expect(search).toHaveValue('')
  await expect(search).not.toBeFocused()
  await tap('清除搜索')
  await expect(cards).toHaveCount(12)
  // A search is a step of its own, and its short answer has no end to speak of.
  await search.fill('卖家的商品1')
  await tap('搜索')
  await expect(cards).toHaveCount(4)
  await top.locator('.scroller').evaluate((box) => box.scrollTo(0, box.scrollHeight))
  // The end notice would come only after the scrolling, and a count of 0 is true at once, so time
  // has to pass before its absence means something.
  await page.waitForTimeout(500)
  await expect(page.getByText('没有更多数据啦')).toHaveCount(0)
  await page.goBack()
  await expect(cards).toHaveCount(12)
  await tap('精准找码')
  // Without exact, the name would match any button whose name merely contains an s, in either
  // case.
  await page.getByRole('button', { name: 'S', exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(cards).toHaveCount(12)

  // Two of one name are told apart by their groups.
  await add('预售', '1')
  const { data } = await seller.get('/api/labelApi/doGetLabelList', { userId })
  await add(names[1]!, '2', data.labelList[1]!.labelId)
  await page.reload()
  const inGroup = (name: string) => `${name}·${names[1]}`
  // Given a list, toHaveText compares number, order and text of all tabs. The first name exists
  // once and stays bare; the second exists in two groups, so both of its tabs carry the group
  // before the dot.
  const tabs = ['全部', names[0]!, inGroup('分组'), inGroup('预售')]
  await expect(top.getByRole('tab')).toHaveText(tabs)
})

test('a long feed goes on to its end on a phone that is busy', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 90 } })
  const { page, cards, top } = await userOf(browser, seller)
  // A busy phone tells at once of all that it has seen meanwhile.
  await page.addInitScript(() => {
    // Init scripts run inside the page before its own scripts, so the app only ever meets the
    // replacement. They cannot reach variables of the test.
    const Real = window.IntersectionObserver
    window.IntersectionObserver = class extends Real {
      constructor(hear: IntersectionObserverCallback, options?: IntersectionObserverInit) {
        let kept: IntersectionObserverEntry[] = []
        super((entries, observer) => {
          // The first report of a batch starts the timer, and those of the next 300 ms only join
          // it. The test for an empty list must come before the push, or no timer would ever
          // start. splice(0) hands everything over and empties the list for the next batch. One
          // batch can thus hold several entries for the same target, older ones first.
          if (!kept.length) setTimeout(() => hear(kept.splice(0), observer), 300)
          kept.push(...entries)
        }, options)
      }
    }
  })
  await page.goto('/')
  await expect(cards).not.toHaveCount(0)
  // Scrolls to the present end at every poll, since each loaded page moves that end further down.
  // Product 1 is the last of the 90, and exact keeps 10 to 19 from matching.
  const showsLast = async () => {
    await top.locator('.scroller').evaluate((box) => box.scrollTo(0, box.scrollHeight))
    return cards.getByText('seller的商品1', { exact: true }).isVisible()
  }
  await expect.poll(showsLast, { intervals: [100], timeout: 90_000 }).toBe(true)
})

test('a feed keeps its place when a busy phone tells late that it was covered', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 24 } })
  const { page, cards, top } = await userOf(browser, seller)
  await page.addInitScript(() => {
    const Real = window.IntersectionObserver
    window.IntersectionObserver = class extends Real {
      constructor(hear: IntersectionObserverCallback, options?: IntersectionObserverInit) {
        super((entries, observer) => {
          // Holds a report back for as long as one of its targets is out of the page, trying again
          // on each timer. The news that the cards went out of sight is therefore heard only once
          // the feed is back, when it is no longer true.
          const tell = () => {
            if (entries.some(({ target }) => !target.isConnected)) setTimeout(tell)
            else hear(entries, observer)
          }
          tell()
        }, options)
      }
    }
  })
  await page.goto('/')
  await cards.nth(8).scrollIntoViewIfNeeded()
  const place = await scrolledTo(page)
  expect(place).toBeGreaterThan(500)
  await cards.nth(8).getByText('seller的商品16').click()
  await expect(top.getByText('商品详情').first()).toBeVisible()
  // Until the feed is out of the page.
  await expect(page.locator('.screen')).toHaveCount(1)
  // Gives the browser time to report the removed cards, so that such a late report is really
  // waiting when the user goes back.
  await page.waitForTimeout(200)
  await page.goBack()
  await expect(cards.nth(8)).toBeInViewport()
  // The held reports are delivered in this pause. The place is then read once and not polled,
  // because a feed that jumped should not get time to recover.
  await page.waitForTimeout(300)
  expect(await scrolledTo(page)).toBeCloseTo(place, -1)
})

test('the owner pins a product and takes it off the shelf', async ({ browser, baseURL }) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 3 } })
  const { page, cards } = await userOf(browser, people.卖家)
  await page.goto('/')
  // The last of three cards is product 1, the lowest number; pinning must bring it to the front.
  await cards.last().getByRole('button', { name: '置顶' }).click()
  await expect(cards.first()).toContainText('卖家的商品1')
  await cards.first().getByRole('button', { name: '下架' }).click()
  await expect(page.getByText('是否下架卖家的商品1')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(cards).toHaveCount(2)
  // The reload drops what the page holds in memory, so the two cards now come from what was saved.
  await page.reload()
  await expect(cards).toHaveCount(2)
})

test('of several banners the cropped one changes, also after a reload on the way', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 1 } })
  const backgroundImage = [1, 2, 3].map((n) => `/media/demo/LX-banner${n}.jpg`)
  await people.卖家.post('/api/userInfoApi/updateUserBackgroundImage', { backgroundImage })
  const { page, top, tap } = await userOf(browser, people.卖家)
  await page.goto('/')
  await top.locator('[data-guide=banner] img').nth(2).click()
  await page.getByRole('button', { name: '裁剪相册封面' }).click()
  await expect(page).toHaveURL(/imageCropper/)
  // Whatever the cropping screen was handed in memory is gone after this, yet it must still know
  // the picture and which banner it belongs to.
  await page.reload()
  await expect(top.locator('.stage img')).toBeVisible()
  await tap('确定')
  const images = top.locator('[data-guide=banner] img')
  // The demo pictures lie under /media/demo/, so a digit right after /media/ shows that the third
  // banner was replaced. The first one must still be its old self.
  await expect(images.nth(2)).toHaveAttribute('src', /^\/media\/\d/)
  await expect(images.first()).toHaveAttribute('src', /banner1/)
})

test('without a connection, or without such a shop, the home says so and has a way on', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({ 卖家: { products: 2 } })
  const { page, top, cards, tap } = await userOf(browser, people.卖家)
  const reads = '**/api/shoppingMall/doGet*'
  await page.route(reads, (route) => route.abort())
  // On a slow line what shows the toast comes later than the trouble.
  await page.route('**/assets/restOfApp-*', async (route) => {
    await new Promise((later) => setTimeout(later, 3000))
    await route.continue()
  })
  // Returns as soon as the document begins to arrive. The usual wait for the load event could last
  // as long as the delayed script does.
  await page.goto('/', { waitUntil: 'commit' })
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  // The connection has to be back before the tap, or the retry would fail like the first attempt.
  await page.unroute(reads)
  await tap('加载失败，点击重试')
  await expect(cards).toHaveCount(2)

  await page.goto('/?in=1')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(top.getByText('店铺不存在')).toBeVisible()
  await tap('返回我的店铺')
  await expect(cards).toHaveCount(2)
})

test('a hidden price leads to an application at a company, and to any other seller in person', async ({
  browser,
  baseURL,
}) => {
  const people = await peopleAt(baseURL!)({
    总部: { account: { sysLevel: '0' } },
    卖家: { account: { telephone: '057188880000' } },
    买家: {},
  })
  const buyer = await userOf(browser, people.买家)
  for (const shop of [people.总部, people.卖家]) {
    const made = await shop.postJson('/api/shoppingMall/addProduct', {
      hide: 1,
      priceType: 1,
      content: '内部价大衣',
      images: '/static/site/images/logo.png',
      tagPrice: '199',
      colors: '红',
      sizes: 'S',
      labelList: [],
      skuPriceList: [],
      skuStockList: [],
    })
    await buyer.page.goto(`/?in=${shop.id}`)
    await buyer.cards.getByText('内部价大衣').click()
    // A locator is looked up anew at each use, so this one serves for the dialog on the front and
    // for the one on the detail page further down.
    const notice = buyer.page.getByRole('dialog')
    // Either label is accepted here to keep the loop common to both shops; which of them belongs
    // to which shop is checked at its end.
    await notice.getByRole('button', { name: /申请看拿货价|联系卖家/ }).click()
    if (shop === people.卖家) await expect(buyer.page.getByText('057188880000')).toBeVisible()
    else {
      // A form that is left for a moment is found half written.
      const name = buyer.page.getByPlaceholder('请输入您的姓名')
      await name.fill('王小明')
      await buyer.page.getByRole('dialog').getByRole('button', { name: '关闭' }).click()
      await buyer.tap('申请看拿货价')
      await expect(name).toHaveValue('王小明')
    }
    // Whoever comes by a link or a category hears the same.
    const { productId } = made.data
    await buyer.page.goto(`/pages/shopMall/cheap/pro_detail?id=${productId}&in=${shop.id}`)
    await buyer.tap('立即购买')
    const way = shop === people.卖家 ? '联系卖家' : '申请看拿货价'
    await expect(notice.getByRole('button', { name: way })).toBeVisible()
  }

  // Forwarding in bulk is a third way to the same product. The box must refuse the tick and not
  // merely show the message.
  await buyer.page.goto(`/pages/home/piliang?in=${people.卖家.id}`)
  await buyer.top.getByRole('checkbox').click()
  await expect(buyer.page.getByText('该商品仅内部客户可见，不能转发')).toBeVisible()
  await expect(buyer.top.getByRole('checkbox')).not.toBeChecked()
})

test('on the next day the shop stands there before the server has answered; a sign-out takes it along', async ({
  browser,
  baseURL,
}) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 2 } })
  const today = await phoneOf(browser, seller)
  await today.goto('/')
  await expect(topOf(today).getByRole('article')).toHaveCount(2)
  // The deletion goes past the open page, so the server has one product while the phone may still
  // remember two. That difference tells the remembered shop from the answered one.
  await seller.post('/api/shoppingMall/deleteProduct', { shopProId: seller.products[0]!.id })
  // A second page of the same context shares its storage. It is opened before the first is closed,
  // so the context is never without a page.
  const page = await today.context().newPage()
  await today.close()

  // The promise runs its function at once, so answer is already the real resolver when it is
  // called below. Every API request waits on this one promise, and requests made after it is
  // resolved pass straight on.
  let answer = () => {}
  const answered = new Promise<void>((done) => (answer = done))
  await page.route('**/api/**', (route) => answered.then(() => route.continue()))
  await page.goto('/')
  await expect(topOf(page).getByRole('article')).toHaveCount(2)
  answer()
  await expect(topOf(page).getByRole('article')).toHaveCount(1)

  const { phone, password } = seller
  // Signing in once more from outside the browser ends the session of the open page, which says so
  // in a dialog and then goes to the login.
  const { data } = await ask(baseURL!, 'POST', '/api/loginApi/appLogin', {
    phone,
    password,
    loginType: '1',
  })
  expect(data.userId).toBe(seller.id)
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/login/)
  // A missing key read as a property gives undefined, where getItem would give null.
  expect(await page.evaluate(() => localStorage.lastHome)).toBeUndefined()
})

test('with large letters nothing on a front is cut', async ({ browser, baseURL }) => {
  const { seller } = await peopleAt(baseURL!)({ seller: { products: 2 } })
  const { page, cards, top } = await userOf(browser, seller)
  await page.setViewportSize({ width: 320, height: 844 })
  await page.goto('/')
  await expect(cards).toHaveCount(2)
  // As the settings of a phone, or of WeChat, have it.
  await page.addStyleTag({ content: 'body { -webkit-text-size-adjust: 130% !important }' })
  // A part is cut when its content is larger than its box in either direction. The texts are
  // returned, not a count, so a failure names the parts concerned.
  const cut = await top
    .locator('.entrances button, article .text, article footer')
    .evaluateAll((parts) =>
      parts
        .filter(
          (part) => part.scrollHeight > part.clientHeight || part.scrollWidth > part.clientWidth,
        )
        .map(({ textContent }) => textContent),
    )
  expect(cut).toEqual([])
  const size = await cards
    .first()
    .locator('.text')
    .evaluate((text) => getComputedStyle(text).height)
  expect(parseFloat(size)).toBeGreaterThanOrEqual(26)
})

test('with large letters the sum of a cart stands clear of the raised button', async ({
  browser,
  baseURL,
}) => {
  const { seller, buyer } = await peopleAt(baseURL!)({ seller: { products: 1 }, buyer: {} })
  const { id: productId, skus } = seller.products[0]!
  const list = [{ productId, skuId: skus[0]!.id, num: 5 }]
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list })
  const { page, top } = await userOf(browser, buyer)
  await page.setViewportSize({ width: 320, height: 568 })
  await page.goto('/pages/shopMall/shopCar/shopCar')
  await top.getByRole('checkbox', { name: '全选' }).click()
  await page.addStyleTag({ content: 'body { -webkit-text-size-adjust: 130% !important }' })
  // The box is null for an element that is not visible. All goods are ticked before, since the sum
  // of 5 pieces comes from the selection.
  const sum = (await top.getByText('总计：共5件').boundingBox())!
  const raised = (await top.getByRole('button', { name: '发布' }).boundingBox())!
  // Coordinates grow downwards: the lower edge of the sum may touch the upper edge of the button
  // but not pass it.
  expect(sum.y + sum.height).toBeLessThanOrEqual(raised.y)
})
