/*
 * Finds readings whose time grows with the size of the shop. `questionsOf` takes the server's own
 * list of operations, drops those that write, adds the harder questions and gives each a `run`.
 * `measureGrowth` asks the same in a small and a large shop as owner, as visitor and, where both
 * are refused, as another shop; `compare` judges each pair with `timesOf`. The small shop is timed
 * before the large one exists, and the two lists of questions have to stay in the same order.
 */
import { ask } from './people.mjs'
import { makeShop } from './grownShop.mjs'

/** The values of fields by their names, where a question needs more than who asks. */
const valuesOf = ({ shop, buyer, orderId, spaceAlbumId, staffId, team }) => ({
  userId: shop.id,
  shopUserId: shop.id,
  shopId: shop.id,
  friendUserId: shop.id,
  companyId: shop.id,
  productId: shop.products[0].id,
  shopProductId: shop.products[0].id,
  orderId,
  type: '2',
  queryStatus: '0',
  queryType: '1',
  friendType: '1',
  limit: '10',
  offset: '1',
  spaceAlbumId,
  groupId: shop.id,
  startTime: '2021-01-01',
  endTime: '2099-12-31 23:59:59',
  staffId,
  teamId: team.teamId,
  teamProductRecordId: team.teamProductRecordId,
  phone: buyer.phone,
  logisticsCode: 'shunfeng',
  logisticsNumber: 'SF1',
  source: '1',
})

const list = 'shoppingMall/doGetProductList'
const dealers = 'regionUserApi/doGetUserList'
const sold = 'mallOrderApi/doGetMySalesOrderListBySupplier'
const company = 'companyApi'
const square = 'demandGoodsOrderApi'
const ever = { salesType1: '0', salesType2: '0' }
/** Questions that cost more than the plain ones. */
const harder = ({ twoLabelId, store, team }) => [
  ['Search', list, { queryName: '商品' }],
  ['Search for two words', list, { queryName: '商品 的1' }],
  ['Search without a hit', list, { queryName: '羽绒服' }],
  ['Feed of a category', list, { twoLabelId }],
  ['Feed of a category by name', list, { labelName: '连衣裙' }],
  ['Feed of a size', list, { sizeName: 'XXL' }],
  ['Feed of offers', list, { productType: '2' }],
  ['Feed of what is new', list, { isTop: 'true' }],
  ['Feed, page 20', list, { offset: '20' }],
  ['Feed by popularity', list, { sorting: 'asc' }],
  [
    'Own goods, least in stock first',
    'shopProductApi/doGetMyProductStockList',
    { queryIndex: '3' },
  ],
  ['Roster of dealers', dealers, { type: '1' }],
  ['Search among dealers', dealers, { type: '1', queryKey: '武林' }],
  ['Search among dealers without a hit', dealers, { type: '1', queryKey: '观前' }],
  ['Dealers of a rank', dealers, { type: '1', rank: 'a' }],
  ['Search among fans', 'friendsApi/doGetMyFriendList', { queryName: 'buyer' }],
  ['Search among fans without a hit', 'friendsApi/doGetMyFriendList', { queryName: '李雷' }],
  ['Search in a space', 'spaceAlbumApi/doGetSpaceProductList', { queryKey: '商品1' }],
  ['Search in bills', 'openOrderApi/doGetOrderList', { queryKey: '2088' }],
  ['Search among customers', 'openOrderApi/getCustomerList', { queryKey: '阿芳' }],
  ['Search in orders', sold, { queryKey: '商品1' }],
  ['Search in orders without a hit', sold, { queryKey: '羽绒服' }],
  ['Paid orders', sold, { queryStatus: '2' }],
  ['Posts that came on the shelf', 'shopDataApi/doGetProductUp', { type: '1' }],
  ['Visitors of an album', 'shopDataApi/doGetVisitor', { type: '1' }],
  ['Agents', 'userInfoApi/doGetAgencyApplicationList', { state: '2' }],
  ['Staff by what they sold', `${company}/doGetStaffUserList2`, { state: '1', ...ever }],
  ['Search among staff', `${company}/doGetStaffUserList`, { queryKey: '小雅', sort: '1' }],
  ['Stores of a level', `${company}/doGetSubordinateUserListByLevel`, { level: '1.1' }],
  ['Who asks for prices', `${company}/doGetPurchasePriceApply`, { state: '1' }],
  ['Posts of a team', 'teamApi/doGetTeamProductList', { queryType: '0' }],
  [
    'Posts of a team under a label',
    'teamApi/doGetTeamProductList',
    { queryType: '3', teamLabelId: team.teamLabelId },
  ],
  ['Posts of a member', 'teamApi/doGetTeamUserDetailProductList', { friendId: store.id }],
  ['Who took a post over', 'teamApi/doGetTeamProductUserRecord', { productId: team.postId }],
  ['Who is liked most in a team', 'teamApi/doGetTeamRanking', { queryType: '2' }],
  ['Goods sought in a team', `${square}/doGetOrderList`, { type: '1' }],
  ['Search on the square', `${square}/doGetOrderList`, { type: '1', queryKey: 'A-1' }],
  ['Search on the square without a hit', `${square}/doGetOrderList`, { queryKey: '羽绒服' }],
  ['Goods that somebody took', `${square}/doGetMyOrderList`, { category: '1', state: '0' }],
  ['Goods of a team', `${square}/doGetOrderDetail`, { id: team.allocationId }],
  ['Answers on the square', `${square}/doGetOrderCommentById`, { orderId: team.allocationId }],
]

/** Operations whose fields need other values, or mean something else by a name. */
function valuesFor({ shop, buyer, store, team, ...world }) {
  const [product] = shop.products
  const post = shop.posts[0].id
  // The same id goes under several field names, so that one object serves operations that name it
  // differently.
  const own = { id: world.billId, orderId: world.billId, xsId: world.billId, key: world.shareKey }
  const paid = { id: world.paidId, ssId: world.paidId }
  const piece = { skuId: product.skus[0].id, spbmId: product.skus[0].id, num: 1 }
  const freight = { buyId: world.buyId, khId: world.buyId, list: [piece] }
  const terms = { buyId: world.buyId, list: [piece.skuId] }
  const order = { orderId: world.albumOrderId }
  const answers = { orderId: team.allocationId }
  // Here `userId` is the store, while `valuesOf` gives the shop under the same name.
  const below = { userId: store.id, queryState: '1', queryTimeType: '1' }
  // Sorted by the part of the path before the slash, then by operation, because one name can need
  // different ids: `doGetOrderDetail` takes an album order in `orderApi` and a bill in
  // `openOrderApi`.
  const byPath = {
    userInfoApi: {
      doGetUserOrderList: below,
      doGetUserOrderNumByAllState: below,
      doGetReceivingDetail: {
        id: world.receivingId,
        type: '1',
      },
    },
    productAlbumApi: {
      doGetProductAlbumDetailByApp: { productAlbumId: post },
      doGetProductAlbumDetail2: { productAlbumId: post },
      doGetProductJurisdictionPeopleList: { productId: post },
      doGetCommentsInfoByProductId: { productId: post },
    },
    batchProductApi: {
      jumpBatchUpdateProductColorAndSize: { productIdList: product.id },
      doGetMyProductDetailStock: { productId: post },
    },
    orderApi: {
      doGetOrderDetail: order,
      doGetSharedOrder: world.sentOrder,
      doGetLogisticsList: order,
      doGetOrderDetailByDelivery: order,
      doGetCreateOrderProductFreight: { receivingId: world.receivingId },
    },
    teamChatApi: { doGetMyCreateTeamChatList: { createUserId: shop.id } },
    demandGoodsOrderApi: { doGetOrderCommentsUserList: answers },
    shopCarApi: {
      jumpConfirmOrder: {
        list: [{ sellerId: shop.id, productId: post, color: '红' }],
        receivingId: world.receivingId,
      },
    },
    chatApi: { doGetChatMessages: { chatObjectId: team.teamId } },
    shareApi: { doGetShared: { kind: 'front', id: shop.id, category: '' } },
    moneyApi: { doGetBalanceRecordDetail: { id: world.movedId } },
    regionUserApi: { doGetUserDetail: { id: world.dealerId } },
    friendsApi: { doGetFriendNote: { friendId: buyer.id } },
    companyApi: { doGetInvitation: { code: world.invitation } },
    dravikApi: {
      doGetOrderDetail: own,
      doGetRevenueRecordsDetailById: paid,
      doGetGoodsFreight: freight,
      doGetBillTerms: terms,
      doGetProductDetail: { spxxId: product.id },
      doGetProductByCode: { queryKey: '商品1' },
    },
    openOrderApi: {
      doGetOrderDetail: own,
      doGetRevenueRecordsDetailById: paid,
      doGetGoodsFreight: freight,
      doGetBillTerms: terms,
      doGetSharedOrder: own,
      doGetProductByCode: { queryKey: '商品1' },
    },
    shoppingMall: {
      doGetMyProductDetailStock: { shopProId: product.id },
      doGetPaymentGoodsRecordList: { moneyType: '2' },
      doGetMySuperiorShopList: { state: '2', sort: '1' },
    },
  }
  // A path without an entry adds no fields, and the values by name stand.
  return (path) => {
    const [family, name] = path.split('/')
    return byPath[family]?.[name] ?? {}
  }
}

/** Operations that write by themselves, or ask whether a secret is right. */
const writing = /^loginApi|\/(add|update|login)/

/** The askers in turn; the last one asks only what neither of the others may. */
const askers = { shop: 'owner', buyer: 'visitor', store: 'other shop' }

/** Every question that changes nothing; `run` sends other fields, too. */
export async function questionsOf(origin, world) {
  const readings = await (await fetch(`${origin}/test/readings`)).json()
  const values = valuesOf(world)
  const own = valuesFor(world)
  // The pattern drops all of `loginApi` and operations that begin with add, update or login, such
  // as `teamApi/addTeam`.
  const plain = readings
    .filter(({ path }) => !writing.test(path))
    .map((one) => ({ ...one, name: one.path }))
  // Verb and fields come from the server's entry for the same path. A path that isn't in its list
  // leaves `fields` undefined, and the filter below throws.
  const more = harder(world).map(([name, path, extra]) => ({
    ...readings.find((one) => one.path === path),
    name,
    extra,
  }))
  return [...plain, ...more].map(({ name, path, verb, fields, extra = {} }) => {
    const filled = Object.fromEntries(
      fields.filter((field) => field in values).map((field) => [field, values[field]]),
    )
    const run = (who, other = {}) => {
      // Later parts win: the value by name, then by path, then by question, then the caller's.
      // `Feed, page 20` thus replaces the offset of 1 with 20.
      const sent = { ...filled, ...own(path), ...extra, ...other }
      // `postJson` sends the fields as body with an empty query; the other two put them into the
      // query. Another verb would throw here.
      const [method, body] = { get: ['GET'], post: ['POST'], postJson: ['POST', sent] }[verb]
      return ask(origin, world[who].user.token, method, `/api/${path}`, body ? {} : sent, body)
    }
    return { name, path, fields, run }
  })
}

/**
 * A reading is slow when it takes more than this many times its fair time and also over `least`
 * milliseconds more.
 */
const longest = 2
/** Milliseconds; where both are this quick, the rest of the machine decides which is quicker. */
const least = 5

/** The time of the quicker half of each; they take turns, so that other programs slow both. */
async function timesOf(rounds, ...asked) {
  const times = asked.map(() => [])
  // After a second no new round begins, yet the first always runs, so there is at least one time
  // to answer.
  const end = performance.now() + 1000
  for (let n = 0; n < rounds && (!n || performance.now() < end); n++)
    for (const [at, run] of asked.entries()) {
      const start = performance.now()
      await run()
      times[at].push(performance.now() - start)
    }
  // Takes the value a quarter of the way up: the second of 6, the eighth of 30, the first if there
  // is just one. Slow outliers hardly move it.
  return times.map((row) => row.sort((a, b) => a - b)[row.length >> 2])
}

/** `alone` tells how long the small shop took while there was no other. */
async function compare(small, big, alone = Infinity) {
  // Asked once before any timing: this shows a refusal in either shop, gives the lengths to
  // compare and keeps the cost of a first call out of the times.
  const first = [await small(), await big()]
  const refused = first.find(({ code }) => code !== '0000000')?.msg
  if (refused) return { refused }
  // Where an answer is longer, its time may grow with it.
  const [shorter, longer] = first.map((reply) => JSON.stringify(reply).length)
  let found
  // A reading that seems slow at first gets a longer look.
  for (const rounds of [6, 30]) {
    const [beside, after] = await timesOf(rounds, small, big)
    // The large shop may slow down the small one beside it, so the time from before it existed
    // counts if it was shorter.
    const before = Math.min(alone, beside)
    // 4 ms with an answer three times as long make 12 fair, and slow starts above 24. For 2 ms and
    // equal lengths, 2 are fair and the 5 ms decide: slow starts above 7. A shorter answer doesn't
    // lower the fair time.
    const fair = before * Math.max(1, longer / shorter)
    const slow = after > longest * fair && after > fair + least
    found = { small: before, big: after, ratio: after / fair, slow }
    if (!slow) break
  }
  return found
}

/**
 * Every question that changes nothing, in a shop of 100,000 products and orders beside one of 500:
 * those that take too long there, or else the worst ones.
 */
export async function measureGrowth(origin) {
  // 5 products and 100 copies of each. The small shop has to be timed before the large one is made
  // below, since that is what `alone` stands for.
  const small = await questionsOf(origin, await makeShop(origin, 100))
  const alone = []
  // Gives three times for each question, one per asker and refused ones too, so that `n * 3 + at`
  // finds them again.
  for (const { run } of small)
    for (const who of Object.keys(askers)) alone.push((await timesOf(4, () => run(who)))[0])
  const big = await questionsOf(origin, await makeShop(origin, 20_000))
  const rows = []
  // Both lists come from the same readings in the same order, so the number of a question finds
  // its twin in the small shop.
  for (const [n, { name, path, run }] of big.entries()) {
    let asked = false
    for (const [at, [who, title]] of Object.entries(askers).entries()) {
      // The store comes last and is skipped once the owner or the visitor got an answer.
      if (who === 'store' && asked) break
      const both = [small[n], { run }].map((one) => () => one.run(who))
      // The 3 is the number of askers and has to change with them.
      const found = await compare(...both, alone[n * 3 + at])
      // A refusal in either shop leaves no row; a path without any row is listed at the end as not
      // asked.
      if (found.refused) continue
      asked = true
      rows.push({ name: `${name} (${title})`, path, ...found })
    }
  }
  const paths = new Set(rows.map(({ path }) => path))
  const unasked = new Set(big.flatMap(({ path }) => (paths.has(path) ? [] : path)))
  // Slow rows come first, then the higher ratio. `sort` works in place, so `rows` has this order
  // too.
  const worst = rows.sort((a, b) => b.slow - a.slow || b.ratio - a.ratio)
  const slow = rows.filter((row) => row.slow)
  // Names all slow rows, even beyond five; with fewer, the worst of the others fill up to five.
  const named = worst
    .slice(0, Math.max(5, slow.length))
    .map((row) => [
      row.name,
      `${row.ratio.toFixed(1)} times as long (${row.small.toFixed(1)} and ${row.big.toFixed(1)} ms)`,
      !row.slow,
      `at most ${longest}, or ${least} ms more`,
    ])
  // Nothing goes under `counted`: each row is either a comparison of times or a remark that passes
  // by itself.
  return {
    counted: [],
    timed: [
      ...named,
      ['Questions', `${rows.length} about ${paths.size} operations`, true, ''],
      ['Not asked: they need what is not here', [...unasked].join(', '), true, ''],
    ],
  }
}
