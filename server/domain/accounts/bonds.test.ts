/*
 * Plays out how ties between a shop and a guest end, and what each of them hears of it. The bonds
 * table says how each tie begins and in which ways it ends; ways turns that into one test case per
 * end, which begins the bond, ends it and compares the new notices. A separate test reads the
 * schema and fails when a table with the ids of two people is named neither in free nor by a bond.
 * The last test goes on with the people whom the cases left in parted, so it has to run after
 * them.
 */
import { and, eq, getTableColumns, getTableName, inArray, is, ne, or } from 'drizzle-orm'
import { PgTable } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import type { PersonWish } from '@server/testing'
import { faultsInBooks } from '../../../tests/books'
import { groupOf } from '../../../tests/chatPhone'
import { becomeExpert, becomePartner, form, openToAll, storeValue } from '../../../tests/joining'
import { parting } from '../../../tests/parting'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billed,
  closeOrder,
  ordered,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'
import * as schema from '../../db/schema'

const { db, people } = await testServer()
const { day, moveClock } = await import('../../clock')
const { changeAccount } = await import('./accounts')
const { runJobs } = await import('../../jobs')
const { empty, leave } = await parting(db)

/**
 * Moves the clock in steps and runs the jobs after each, so that work due on the way is done in
 * its turn, not all at the end. pass(16) makes sixteen rounds of a day and pass(125, 5)
 * twenty-five of five days; pass(1 / 24) makes a single round of one hour, because the smaller of
 * step and rest counts. With 0 neither clock nor jobs move.
 */
async function pass(days: number, step = 1) {
  for (let left = days; left > 0; left -= step) {
    moveClock(Math.min(step, left) * day)
    await runJobs(db)
  }
}
const heardBy = ({ id }: Person) =>
  db.select().from(schema.notice).where(eq(schema.notice.userId, id))

type Side = 'shop' | 'guest'
type Act = (shop: Person, guest: Person) => Promise<unknown>
interface Bond {
  /** They hold the ids of both. */
  tables: PgTable[]
  /**
   * What the two need before the bond begins; left out, they are made from an empty wish.
   */
  shop?: PersonWish
  guest?: PersonWish
  begin: Act
  ends: Record<string, End>
}
/** Somebody ends it without the other one, or time does. `told`: the notices from which each learns it. */
interface End {
  /**
   * Runs before the days pass; an end may have either or both.
   */
  does?: Act
  days?: number
  /**
   * A side that is left out must hear nothing at all.
   */
  told?: Partial<Record<Side, string[]>>
}

const head = { account: { sysLevel: '0' } }
const buyer = { account: { shopType: '0' } }
const rich = { ...buyer, canSpend: 1000 }
const toBoth = (...told: string[]) => ({ shop: told, guest: told })
const otherSide = { shop: 'guest', guest: 'shop' } as const
/**
 * Whoever acts needs no notice of it, so the titles go to the other side: ends('shop', act, 'x')
 * expects 'x' from the guest's notices and none from the shop's.
 */
const ends = (by: Side, does: Act, ...told: string[]): End => {
  return { does, told: { [otherSide[by]]: told } }
}
/**
 * An empty answer from leave means that nothing held the person back; any other text is the reason
 * and fails the case here, before notices are compared.
 */
const leaves = (by: Side, ...told: string[]) =>
  ends(by, async (shop, guest) => expect(await leave({ shop, guest }[by])).toBe(''), ...told)

/**
 * Each step needs the one before: the order is paid from the guest's wallet, then sent by the
 * shop, then received by the guest. The id is returned for bonds that go on to ask for the money
 * back.
 */
async function receivedFrom(shop: Person, guest: Person) {
  const orderId = await ordered(guest, shop)
  await payFromWallet(guest, orderId)
  await ship(shop, orderId)
  await receive(guest, orderId)
  return orderId
}
/**
 * The tail shared by the notices about orders paid outside the app; the amount is that of the one
 * order which the case makes.
 */
const paidOutside = '，线下已付的￥159.00请双方自行结清'
/**
 * Takes the first order found, which is enough because the guest is new in each case and has
 * ordered once. An end gets just the two people, not the id that begin saw.
 */
async function orderOf({ id }: Person) {
  const [order] = await db.select().from(schema.shopOrder).where(eq(schema.shopOrder.buyerId, id))
  return order!.id
}
/**
 * Sends the whole list of one type. Called without names it sends an empty list, which is how the
 * end 'the level is deleted' takes the level away.
 */
const setLevels = (company: Person, type: '1' | '2', ...names: string[]) => {
  const lists = names.map((name) => ({ name, discount: '5', type, levelCode: '' }))
  return company.postJson('/api/companyApi/updateCompanyLevelConfig', { type, lists })
}
/**
 * The level has to exist before it can be granted. The customer applies, the company finds the
 * application among those in state 1 and answers it with state 2 and the code of the level made
 * here.
 */
async function grantPrices(company: Person, customer: Person) {
  await setLevels(company, '2', '一级')
  const wish = { ...form, companyId: company.id, message: '' }
  await customer.post('/api/companyApi/applyToViewThePurchasePrice', wish)
  const asked = await company.get('/api/companyApi/doGetPurchasePriceApply', { state: '1' })
  const { id } = asked.data.list[0]!
  await company.post('/api/companyApi/processingApplications', { id, state: '2', levelCode: '2.1' })
}
/**
 * Goes one step further than the bond 'an application with money': the shop also decides on the
 * application. Should none be stored, the empty id is sent and the partnership doesn't come about.
 */
async function admitPartner(shop: Person, partner: Person) {
  await openToAll(shop)
  await becomePartner(partner, shop)
  const [{ id } = { id: '' }] = await db
    .select()
    .from(schema.partnership)
    .where(eq(schema.partnership.partnerId, partner.id))
  const decision = { applicationId: id, applicationState: '2' } as const
  await shop.post('/api/shoppingMall/examineDistributionApplication', decision)
}

const sellsOwn: Act = (_, guest) =>
  guest.post('/api/shoppingMall/shopTypeSwitch', { shopType: '1' })
/**
 * Writes the company straight into the account through changeAccount, without a request of the
 * company's own.
 */
const employ: Act = ({ id: companyId }, staff) =>
  changeAccount(db, staff.id, { shopType: '1', sysLevel: '88', companyId, jumpShopId: companyId })
/**
 * The shop posts a wanted item in a group that both belong to, the guest offers it in a comment,
 * the shop assigns the order to the guest, and the guest sends it. The id from the first answer
 * carries through all later calls.
 */
const sendOnSquare: Act = async (shop, guest) => {
  const teamId = await groupOf(shop, guest)
  const api = '/api/demandGoodsOrderApi'
  const wanted = {
    teamId,
    type: '1',
    images: '/media/demo/a.jpg',
    num: '2',
    orderPrice: '9',
  } as const
  const to = {
    receivingName: '林小满',
    receivingPhone: '13800000001',
    receivingAddress: '文三路1号',
  }
  const { data } = await shop.post(`${api}/addDemandGoodsOrder`, {
    ...wanted,
    ...to,
    receivingId: '7',
  })
  const { id: orderId } = data
  await guest.post(`${api}/launchComments`, { orderId, content: '我有货' })
  await shop.post(`${api}/assignOrder`, { orderId, receiverId: guest.id })
  const label = { logisticsCompany: '顺丰', logisticsCode: 'sf', logisticsNumber: '12' }
  // Checked here because the end of this bond is mere waiting: if the goods had never left, the
  // case would fail sixteen days later with no hint of the cause.
  expect((await guest.post(`${api}/confirmDeliverGoods`, { orderId, ...label })).msg).toBe(
    '操作成功',
  )
}

const askToJoin: Act = (shop, guest) =>
  guest.post('/api/teamChatApi/applyJoinGroup', { friendUserId: shop.id, remark: '老客户' })

/** What binds a shop, a company or the owner of a group to whoever came there. */
const bonds: Record<string, Bond> = {
  'goods that were sold': {
    tables: [
      schema.shopOrder,
      schema.orderParcel,
      schema.orderItem,
      schema.afterSale,
      schema.share,
    ],
    shop: { products: 1 },
    guest: rich,
    begin: receivedFrom,
    ends: { 'the buyer leaves': leaves('guest'), 'fifteen days pass': { days: 16 } },
  },
  'a refund that its seller can’t pay': {
    tables: [],
    shop: { products: 1 },
    guest: rich,
    // The seller's wallet is emptied before the guest asks for the money, and three days of jobs
    // run while it can't pay. The notices of that time belong to the beginning and aren't
    // compared.
    async begin(shop, guest) {
      const orderId = await receivedFrom(shop, guest)
      await empty(shop)
      await askForMoney(guest, orderId)
      await pass(3)
    },
    ends: { 'the buyer leaves': leaves('guest', '买家已注销账号，无需再退款') },
  },
  'goods that are back, and whose money comes outside the app': {
    tables: [],
    shop: { products: 1, address: true, shop: { offline: true } },
    guest: rich,
    // Here the seller confirms the payment by hand instead of the guest paying from the wallet.
    // The return then needs an address of the shop's, which is why the wish asks for one: it is
    // read from the list, granted with the after-sale request, and the guest sends the goods back.
    async begin(shop, guest) {
      const orderId = await ordered(guest, shop)
      await shop.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
      await ship(shop, orderId)
      await receive(guest, orderId)
      const { id: afterSaleId } = await askForMoney(guest, orderId, 0, '2')
      const own = { userId: shop.id, type: '1' } as const
      const { list } = (await shop.get('/api/userInfoApi/doGetReceivingList', own)).data
      const granted = { afterSaleId, type: '1', receivingId: list[0]!.id } as const
      await shop.post('/api/afterSaleApi/reviewAfterSalesApplication', granted)
      const label = { afterSaleId, logisticsCode: 'ems', logisticsNumber: '1' }
      await guest.post('/api/afterSaleApi/afterSaleReturnGoods', label)
    },
    ends: { 'the buyer leaves': leaves('guest', '买家已注销账号，无需再退款') },
  },
  'an order that nobody has paid': {
    tables: [],
    shop: { products: 1 },
    guest: rich,
    begin: async (shop, guest) => ordered(guest, shop),
    ends: { 'an hour passes': { days: 1 / 24 } },
  },
  'an order that was paid outside the app, and never sent': {
    tables: [],
    shop: { products: 1, shop: { offline: true } },
    guest: { ...buyer, address: true },
    // Stops after the confirmed payment and ships nothing, so that closing, cancelling and waiting
    // all meet a paid order that is still unsent.
    async begin(shop, guest) {
      const orderId = await ordered(guest, shop)
      await shop.post('/api/mallOrderApi/confirmCollectionOrder', { orderId })
    },
    ends: {
      'the seller closes it': {
        does: async (shop, guest) => closeOrder(shop, await orderOf(guest)),
        told: toBoth(`商家已关闭订单${paidOutside}`),
      },
      'the buyer cancels it': {
        does: async (_, guest) =>
          guest.post('/api/mallOrderApi/cancelOrder', {
            orderId: await orderOf(guest),
            reason: '',
          }),
        told: toBoth(`买家已取消订单${paidOutside}`),
      },
      'thirty days pass': {
        days: 35,
        told: toBoth(
          `订单未发货，将于某日自动关闭${paidOutside}`,
          `订单超时未发货，已自动关闭${paidOutside}`,
        ),
      },
    },
  },
  'goods that left unpaid': {
    tables: [],
    shop: { posts: 1 },
    guest: buyer,
    begin: (shop, guest) => billed(shop, undefined, { buyId: guest.id, isDeliver: 1 }),
    ends: {
      'the customer leaves': leaves('guest'),
      'the seller leaves': leaves('shop', '商家已关闭订单'),
    },
  },
  'money paid ahead': {
    tables: [schema.balance, schema.recharge],
    guest: rich,
    async begin(shop, guest) {
      await openToAll(shop)
      await storeValue(guest, shop)
    },
    ends: {
      'the shop leaves': leaves('shop', '预付款已结清'),
      'the customer leaves': leaves('guest', '预付款已结清'),
    },
  },
  'an application with money': {
    tables: [schema.partnership],
    guest: rich,
    // The application is left undecided, so each end has to deal with a request and its money, not
    // with a partner.
    async begin(shop, guest) {
      await openToAll(shop)
      await becomePartner(guest, shop)
    },
    ends: {
      'the shop leaves': { ...leaves('shop'), told: toBoth('合伙人申请') },
      'the applicant leaves': { ...leaves('guest'), told: toBoth('合伙人申请') },
      'seven days pass': { days: 8, told: toBoth('合伙人申请') },
    },
  },
  'a partner': {
    tables: [schema.partnership],
    guest: rich,
    begin: admitPartner,
    ends: {
      'the shop leaves': leaves('shop', '预付款已结清', '您代理的店铺已注销'),
      'the partner leaves': leaves('guest', '预付款已结清', '合伙人已离开'),
      'the partner sells goods of their own': ends('guest', sellsOwn, '合伙人已离开'),
    },
  },
  'an expert': {
    tables: [schema.expert],
    guest: rich,
    async begin(shop, guest) {
      await openToAll(shop)
      await becomeExpert(guest, shop)
    },
    ends: {
      'the shop leaves': leaves('shop', '您代理的店铺已注销'),
      'the expert leaves': leaves('guest', '达人已离开'),
      'the expert sells goods of their own': ends('guest', sellsOwn, '达人已离开'),
    },
  },
  'a store below a company': {
    tables: [schema.lowerStore, schema.storeInvitation, schema.storeRelease, schema.account],
    shop: head,
    // The invitation refers to level 1.1, so the level is set first; the guest then joins with the
    // code that the invitation returned.
    async begin(shop, guest) {
      await setLevels(shop, '1', '一级')
      const made = await shop.post('/api/companyApi/createInvitation', { sysLevel: '1.1' })
      await guest.post('/api/companyApi/acceptInvitation', { code: made.data.code })
    },
    ends: {
      'the company lets it go': ends(
        'shop',
        (shop, guest) => shop.post('/api/companyApi/deleteUserLevel', { userId: guest.id }),
        '您的店铺已不再是下级店铺',
      ),
      'the store leaves': leaves('guest', '下级店铺已离开'),
    },
  },
  'a customer at a level': {
    tables: [schema.priceApplication],
    shop: head,
    guest: buyer,
    begin: grantPrices,
    ends: {
      'the level is deleted': ends('shop', (shop) => setLevels(shop, '2'), '客户价格已取消'),
      'the company leaves': leaves('shop', '客户价格已取消'),
      'the customer leaves': leaves('guest'),
    },
  },
  staff: {
    tables: [schema.staffMember],
    shop: head,
    guest: buyer,
    begin: employ,
    ends: {
      'the company lets them go': ends(
        'shop',
        (shop, { id: staffId }) => shop.post('/api/companyApi/deleteStaffUser', { staffId }),
        '您已不再是公司员工',
      ),
      'they leave': leaves('guest', '员工已离开'),
    },
  },
  'an agent': {
    tables: [schema.agency],
    begin: (shop, guest) =>
      guest.post('/api/userInfoApi/agencyApplication', {
        ...form,
        parentId: shop.id,
        wechat: 'xiaoman',
        province: '浙江省',
        city: '杭州市',
        region: '西湖区',
        message: '有实体店',
      }),
    ends: {
      'the seller leaves': leaves('shop', '代理商申请'),
      'the agent leaves': leaves('guest', '代理商申请'),
    },
  },
  'a group': {
    tables: [],
    guest: { follows: ['shop'] },
    begin: groupOf,
    ends: { 'the owner leaves': leaves('shop', '该群聊已解散') },
  },
  'a wish to join a group': {
    tables: [schema.groupApplication],
    guest: buyer,
    begin: askToJoin,
    ends: { 'the owner leaves': leaves('shop'), 'the applicant leaves': leaves('guest') },
  },
  'goods on the way to another member of a group': {
    tables: [schema.allocation],
    guest: { follows: ['shop'] },
    begin: sendOnSquare,
    ends: {
      'fifteen days pass': { days: 16, told: toBoth('调配订单超时未确认，已自动确认收货') },
    },
  },
}

/** Rows that tie nobody. */
const free: PgTable[] = [
  // What somebody has of a shop: it ends with the shop, and says so where it stands.
  schema.userCoupon,
  schema.packetTeam,
  schema.takenGift,
  schema.cartLine,
  schema.favourite,
  // What somebody knows of others, or has said to them.
  schema.follow,
  schema.relation,
  schema.customer,
  schema.recipient,
  schema.visit,
  schema.wechatDeclined,
  schema.postComment,
  schema.teamComment,
  schema.notice,
  schema.opinion,
  // Copies belong to whoever made them.
  schema.post,
  schema.product,
  schema.listing,
  // The books.
  schema.entry,
  schema.payment,
]

/** Ids of things; all others are taken for those of people. */
const things = new Set(
  `id orderId parcelId itemId productId sourceProductId copiedProductId skuId postId chatId teamId
  teamPostId labelId spaceId couponId pushId warehouseId billId customerId categoryId parentId provinceId
  cityId regionId receivingId openId unionId appId paymentId refundId transactionId transferId refId ofId
  sourceId wishId afterSaleId audienceId lastAudienceId fanGroupId followGroupId draftId
  requestId taskId piecesId threadId shownId regionUserId`.split(/\s+/),
)

test('whatever holds the ids of two people says how they part', () => {
  // Both lists count as an answer: free for rows that tie nobody, the tables of a bond for those
  // whose ends are played below.
  const said = [...free, ...Object.values(bonds).flatMap(({ tables }) => tables)].map(getTableName)
  const forgotten = Object.values(schema)
    .filter((table) => is(table, PgTable))
    .filter((table) => {
      const names = Object.entries(getTableColumns(table))
        .filter(([, { dataType }]) => dataType === 'string')
        .map(([name]) => name)
      // A text column counts as a person's id if it is called owner or at, or ends in Id or By,
      // unless things lists it. A table with partnerId and supplierId has two and must be named
      // above; one with userId and orderId has one and passes. An id column for a new kind of
      // thing therefore belongs in things, or its table may be reported.
      const isPerson = (name: string) => /^(owner|at)$|(Id|By)$/.test(name) && !things.has(name)
      return names.filter(isPerson).length > 1
    })
    .map((table) => getTableName(table))
    .filter((name) => !said.includes(name))
  expect(forgotten).toEqual([])
})

/**
 * One entry for each end, so a bond with three ends is begun three times, each time with new
 * people.
 */
const ways = Object.entries(bonds).flatMap(([name, bond]) =>
  Object.entries(bond.ends).map(([end, way]) => ({ name, end, bond, way })),
)
/**
 * Filled by the cases and read by the last test; filtering the run down to that test alone would
 * leave it with nobody to check.
 */
const parted: { name: string; shop: Person; guest: Person }[] = []

test.each(ways)('$name: $end', async ({ name, end, bond, way }) => {
  const both = await people({ shop: bond.shop ?? {}, guest: bond.guest ?? {} })
  const { shop, guest } = both
  await bond.begin(shop, guest)
  // Noted before the end is played, so the last test also looks at people whose case failed
  // halfway.
  parted.push({ name: `${name}: ${end}`, shop, guest })
  // The ids of all notices that the beginning caused. What arrives later is the news of the end.
  const before = new Set([...(await heardBy(shop)), ...(await heardBy(guest))].map(({ id }) => id))
  await way.does?.(shop, guest)
  await pass(way.days ?? 0)
  const news = async (side: Side) => {
    const fresh = (await heardBy(both[side])).filter(({ id }) => !before.has(id))
    // Whoever has to do with several reads which one it was; an order's notice names its goods.
    for (const { message } of fresh.filter((one) => one.kind !== 'order' && one.message))
      expect(message).toMatch(RegExp(`${otherSide[side]}|${form.name}`))
    // Dates become 某日, so the titles don't depend on the day of the run. Repeats are merged and
    // the rest sorted, since the order and number of equal notices don't matter here; the expected
    // titles are sorted below to match.
    return [...new Set(fresh.map(({ title }) => title.replace(/\d{4}-\d\d-\d\d/, '某日')))].sort()
  }
  const { shop: toShop = [], guest: toGuest = [] } = way.told ?? {}
  expect([await news('shop'), await news('guest')]).toEqual([toShop.sort(), toGuest.sort()])
})

test('four months after each end nobody is tied, and no money lies where nobody can reach it', async () => {
  // Gives the jobs time to close what waits for a deadline, in twenty-five rounds of five days.
  await pass(125, 5)
  const held: string[] = []
  for (const { name, shop, guest } of parted)
    for (const one of [guest, shop]) {
      const [row] = await db.select().from(schema.account).where(eq(schema.account.id, one.id))
      // An erased account has nothing left to give up. Everybody else, also those who stayed when
      // the other one left, must now be able to leave; a reason that still holds them is collected
      // with the name of the case, so one run shows them all.
      const why = row!.phone.startsWith('erased') ? '' : await leave(one)
      if (why) held.push(`${name}: ${why}`)
    }
  expect(held).toEqual([])
  // Those who left a moment ago get twenty more days of jobs before their money is looked for.
  await pass(20, 5)
  const ids = parted.flatMap(({ shop, guest }) => [shop.id, guest.id])
  const { balance } = schema
  // A balance counts whether one of these people owns it or it lies with one of them. Any amount
  // but zero is reported, debts as well.
  const left = and(or(inArray(balance.owner, ids), inArray(balance.at, ids)), ne(balance.cents, 0))
  expect(await db.select().from(balance).where(left)).toEqual([])
  expect(await faultsInBooks(db)).toEqual([])
}, 120_000)
