import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { routes } from '@/areas/routes'
import { screenAddress } from '@/shell/address'
import type { PlainPath, QueryOf } from '@/shell/routes'
import type { RouteRow } from '@/shell/rows'
import type { Query } from '@/shell/stack'
import { peopleAt } from './people'
import { phoneOf, top } from './phones'
import { askForMoney, ordered, payFromWallet, ship } from './trading'

type Rows = typeof routes
/** A screen that is still to be built has no code in its row. */
type Built = {
  [P in keyof Rows]: Rows[P] extends { screen: unknown } | { builtIn: true } ? P : never
}[keyof Rows]
type World = Awaited<ReturnType<typeof makeWorld>>
interface Visit<P extends Built> {
  /** Whose phone it is, the seller's by default. */
  by?: 'buyer' | 'partner' | 'guest'
  query?: QueryOf<P>
}
type Visits = { [P in Exclude<Built, PlainPath>]: Visit<P> & { query: QueryOf<P> } } & {
  [P in Built]?: Visit<P>
}

async function makeWorld(origin: string) {
  const pictures = ['/icons/512.png']
  const well = { balance: 900, payPassword: true, address: true }
  const people = await peopleAt(origin)({
    seller: { products: 5, pictures, ...well },
    partner: { account: { shopType: '2' }, partnerOf: ['seller'], goodsMoney: 50, ...well },
    buyer: { follows: ['seller'], coupon: { of: 'seller', amount: 10, from: 50 }, ...well },
  })
  const { seller, partner, buyer } = people
  await seller.post('/api/labelApi/addLabel', { labelName: '女装', labelLevel: '1' })
  const { data } = await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
  const parentId = data.labelList[0]!.labelId
  await seller.post('/api/labelApi/addLabel', { labelName: '连衣裙', labelLevel: '2', parentId })

  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: seller.products[0]!.id })
  const shop = { shopUserId: partner.id }
  const resold = (await partner.get('/api/shoppingMall/doGetProductList', shop)).data.list[0]!
  const product = { ...seller.products[0]!, id: resold.shopProductId }
  const orderId = await ordered(buyer, { ...partner, products: [product] })
  await payFromWallet(buyer, orderId)
  await ship(seller, orderId)
  const asked = await ordered(buyer, { ...partner, products: [product] })
  await payFromWallet(buyer, asked)
  const { id: caseId } = await askForMoney(buyer, asked)
  const fans = { list: [buyer.id] }
  const { teamId } = (await seller.postJson('/api/teamChatApi/addTeamChat', fans)).data
  const unpaid = await ordered(buyer, seller, 2)
  const { id: productId, skus } = seller.products[0]!
  const skuId = skus[0]!.id
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list: [{ productId, skuId, num: 2 }] })
  const chosen = { sellerId: seller.id, skuIds: [skuId] }
  await buyer.postJson('/api/shoppingMall/shareShopCar', chosen)
  const notices = await seller.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  const notice = notices.data.list[0]!
  return { ...people, parentId, teamId, orderId, caseId, unpaid, notice }
}

/** What the screens are opened with that can't be opened with nothing. */
function visitsIn(world: World): Visits {
  const { seller, buyer, orderId, unpaid, parentId, teamId, caseId, notice } = world
  const product = {
    ...{ id: seller.products[0]!.id, createUserId: seller.id, content: '新款', albumType: 0 },
    ...{ imageList: ['/icons/512.png'], productName: '新款', publicPrice: '159' },
  }
  const parcel = { logisticsCode: 'shunfeng', logisticsNumber: `SF${orderId}`, num: 1 }
  const tracked = { query: { parcels: [parcel], receivingAddress: '杭州市文三路1号' } }
  const guest = { by: 'guest' } as const
  return {
    'pages/login/login': guest,
    'pages/login/choseident': guest,
    'pages/login/register': guest,
    'pages/login/sendCode': guest,
    'pages/login/password': { ...guest, query: { type: 1, phone: '13800000001', code: '123456' } },
    'pages/login/wxBind': { ...guest, query: { unionId: 'u', openId: 'o', wxCode: 'c' } },
    'pages/my/myInfo/myInfoEdit': { query: { type: 1, data: '林小满' } },

    'pages/chat/grouplists': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/safegroupchat': { query: { id: teamId } },
    'pages/chat/groupset': { query: { id: teamId } },
    'pages/chat/groupuser': { query: { id: teamId, type: 1 } },
    'pages/chat/groupidentity': { query: { id: teamId, type: 2 } },
    'pages/chat/teampeople': { query: { teamid: teamId } },
    'pages/chat/new_chosegroup': { query: { uid: buyer.id, uname: 'buyer' } },
    'pages/chat/grouphistory': { query: { id: teamId } },
    'pages/chat/groupchathistory': { query: { teamId } },
    'pages/chat/groupimghistory': { query: { teamId } },
    'pages/chat/chosegroup': {
      query: { imglst: [{ img: '/icons/512.png', type: '2', src: '/icons/512.png' }] },
    },
    'pages/team/teamUserDel': { query: { id: teamId } },
    'pages/chat/chat': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/messageSystemDetail': { query: { id: notice.id, info: notice } },
    'pages/chat/chatTousu': { query: { chat_id: teamId, friendId: buyer.id } },
    'pages/chat/groupchat': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/groupchats': { by: 'buyer', query: { id: seller.id } },

    'pages/shopMall/index': { by: 'buyer' },
    'pages/shopMall/categroup/catemain': { query: { name: '连衣裙' } },
    'pages/shopMall/categroup/labelAdd': { query: { type: 2, parentId } },
    'pages/essay/label/labelAdd': { query: { type: 1 } },
    'pages/shopMall/batchHome': { query: { shopId: seller.id, type: 1 } },
    'pages/shopMall/cheap/pro_detail': { by: 'buyer', query: { id: product.id } },
    'pages/shopMall/couplist': { by: 'buyer', query: { id: seller.id } },
    'pages/canvas': { query: { product } },
    'pages/procanvas': { query: { product } },

    'pages/shopMall/order/index': { by: 'buyer', query: { id: unpaid } },
    'pages/shopMall/order/recharge': { by: 'partner', query: { id: unpaid, price: '109' } },
    'pages/shopMall/order/subsuccess': { by: 'buyer', query: { id: orderId } },
    'pages/shopMall/order/changeAddress': { by: 'buyer', query: { id: unpaid } },
    'pages/shopMall/person/chooseCoupon': { by: 'buyer', query: { id: unpaid, price: '318' } },
    'pages/shopMall/order/orderListMarket': { by: 'buyer' },
    'pages/shopMall/order/orderListPurchase': { by: 'partner' },
    'pages/shopMall/order/orderinfo': { by: 'buyer', query: { id: orderId } },
    'pages/shopMall/order/fxorderinfo': { by: 'partner', query: { id: orderId } },
    'pages/shopMall/order/orderinfoSell': { query: { id: orderId } },
    'pages/shopMall/order/aftersale': { by: 'partner' },
    'pages/shopMall/order/aftersale_buy': { by: 'buyer' },
    'pages/shopMall/order/aftersaleInfo': { by: 'partner', query: { id: caseId } },
    'pages/shopMall/order/aftersaleInfo_buy': { by: 'buyer', query: { id: caseId } },
    'pages/shopMall/order/aftersaleInfo_supplier': { query: { id: caseId } },
    'pages/shopMall/order/logistics': tracked,
    'pages/shopMall/order/logisticssup': tracked,
    'pages/shopMall/order/logisticsafter': tracked,

    'pages/shopMall/shopCar/shared': { query: { buyerId: buyer.id, sellerId: seller.id } },

    'pages/shopMall/person/cash/hisinfo': { by: 'buyer', query: { id: orderId } },
    'pages/shopMall/person/cash/loading': {
      query: {
        info: {
          ...{ id: '1', createTime: '2027-01-31 10:00:00', state: '1' },
          ...{ withdrawApplyTotal: '100', withdrawCharge: '0.6' },
        },
      },
    },
    'pages/webview': { query: { url: 'about:blank', type: 1 } },
    'pages/video/video': { query: { src: '/none.mp4' } },
  }
}

/** White on the accent is for big buttons alone. */
const bigButton = '#ffffff on #f5481f, 12.0pt (16px)'

/**
 * What a finger hardly hits. It needs 44 px upwards, from line to line; beside it a neighbour may
 * have some of them.
 */
function hardToHit(screen: Element) {
  const hits = (part: Element, x: number, y: number) => {
    const there = document.elementFromPoint(x, y)
    return part.contains(there) || there?.closest('label')?.contains(part)
  }
  const parts = [...screen.querySelectorAll('button:enabled, a, [role=button], [type=radio]')]
  return parts.flatMap((part) => {
    part.scrollIntoView({ block: 'center', inline: 'center' })
    const { left, top, width, height } = part.getBoundingClientRect()
    const [x, y] = [left + width / 2, top + height / 2]
    if (!hits(part, x, y)) return []
    const reach = (across: number, down: number) => {
      let far = 0
      while (far < 22 && hits(part, x + across * far, y + down * far)) far++
      return far
    }
    const size = [reach(-1, 0) + reach(1, 0), reach(0, -1) + reach(0, 1)] as const
    return size[0] < 34 || size[1] < 42
      ? `${size.join(' × ')}: ${part.ariaLabel ?? part.textContent?.trim()}`
      : []
  })
}

let world: ReturnType<typeof makeWorld> | undefined

const built = Object.entries<RouteRow>(routes).filter(([, row]) => row.screen ?? row.builtIn)
for (const [path] of built as [Built, RouteRow][])
  test(`${path} can be read and hit, and its parts have names`, async ({ browser, baseURL }) => {
    const made = await (world ??= makeWorld(baseURL!))
    const { by = 'seller', query = {} } = visitsIn(made)[path] ?? {}
    const page = await (by === 'guest' ? browser.newPage() : phoneOf(browser, made[by]))
    // As after a reload: an address alone can't carry records.
    const screen = { id: 1, path, query: query as Query, shop: '' }
    await page.addInitScript((screen) => {
      const memory = { visit: 'checked', screens: [1], 'screen.1': screen }
      for (const [key, value] of Object.entries(memory))
        sessionStorage.setItem(key, JSON.stringify(value))
    }, screen)
    await page.goto(baseURL + screenAddress(screen))
    await expect(top(page)).toBeVisible()
    await page.waitForLoadState('networkidle')

    const { violations } = await new AxeBuilder({ page })
      .setLegacyMode()
      .withTags(['cat.color', 'cat.name-role-value', 'cat.text-alternatives', 'cat.forms'])
      .disableRules('color-contrast-enhanced')
      .analyze()
    const faults = violations.flatMap(({ id, nodes }) =>
      nodes.map(({ target, any: [{ data } = {}] }) =>
        data?.fgColor
          ? `${data.fgColor} on ${data.bgColor}, ${data.fontSize}: ${target}`
          : `${id}: ${target}`,
      ),
    )
    expect(faults.filter((fault) => !fault.startsWith(bigButton))).toEqual([])
    expect(await top(page).evaluate(hardToHit)).toEqual([])
    await page.close()
  })
