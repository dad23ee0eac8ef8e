import { ask, grow, ownPeople } from './people.mjs'

/** The seller leads a company: one of its staff, a store below it, a customer who asks for its prices. */
async function openCompany(shop, { sell, buy, join }) {
  const level = { name: '一级', discount: '5', levelCode: '' }
  for (const type of ['1', '2']) {
    const lists = [{ ...level, type }]
    await sell('POST', 'companyApi/updateCompanyLevelConfig', {}, { type, lists })
  }
  const phone = `138${String(Math.floor(Math.random() * 1e8)).padStart(8, '0')}`
  await sell('POST', 'companyApi/addStaffUser', {
    ...{ staffName: '小雅', phone, password: 'yunshang-77', department: '销售部' },
    ...{ commissionType: '1', proportion: '5', rebate: '', dateEntry: '2027-01-01' },
  })
  const { code } = await sell('POST', 'companyApi/createInvitation', { sysLevel: '1.1' })
  await join('POST', 'companyApi/acceptInvitation', { code })
  await buy('POST', 'companyApi/applyToViewThePurchasePrice', {
    ...{ companyId: shop.id, phone: '13800000001', name: '小满', address: '杭州', message: '' },
  })
  const all = { state: '1', salesType1: '0', salesType2: '0' }
  const { list } = await sell('GET', 'companyApi/doGetStaffUserList2', all)
  return list[0].id
}

/** A team of three: a post that was taken over, liked and talked about, and goods sought and offered. */
async function openTeam({ store, buyer }, { sell, buy, join }) {
  const rules = { publishPermission: '0', invitationPermission: '0' }
  const named = { head: '/static/none.jpg', teamName: '互助团', description: '一起选款' }
  await sell('POST', 'teamApi/addTeam', { ...named, ...rules })
  const { list: teams } = await sell('GET', 'teamApi/doGetMyTeamList', {})
  const { teamId } = teams[0]
  const people = [store, buyer].map(({ id }) => ({ id, name: '' }))
  await sell('POST', 'teamChatApi/addTeamChatPeople', {}, { teamId, list: people })
  await buy('POST', 'teamApi/updateTeamSync', { teamId, isSync: '1' })
  await sell('POST', 'teamApi/addTeamLabel', { teamId, labelName: '本周主推' })
  const { list: labels } = await sell('GET', 'teamApi/doGetTeamLabelList', { teamId })
  const { teamLabelId } = labels[0]
  const postId = store.posts[0].id
  const shared = { teamId, productIds: [postId], isPrice: '1' }
  await join('POST', 'batchProductApi/batchSyncTeam', {}, shared)
  const { list: posts } = await buy('GET', 'teamApi/doGetTeamProductList', {
    ...{ teamId, queryType: '0' },
  })
  const { teamProductRecordId } = posts[0]
  await sell('POST', 'teamApi/updateTeamProductLabelId', { teamProductRecordId, teamLabelId })
  await buy('POST', 'teamApi/updateTeamProductLike', { teamProductRecordId, isLike: '1' })
  const question = { type: '1', content: '还能补多少？' }
  await buy('POST', 'teamApi/addCommentsInfo', { teamProductRecordId, ...question })

  const goods = { teamId, images: '/static/none.jpg', proCode: 'A-1', num: '2' }
  const offer = { ...goods, type: '2', supplierId: '1' }
  await sell('POST', 'demandGoodsOrderApi/addDemandGoodsOrder', offer)
  const wish = { ...goods, type: '1', receivingId: '1' }
  const { id } = await join('POST', 'demandGoodsOrderApi/addDemandGoodsOrder', wish)
  const answer = { orderId: id, content: '我有货' }
  await buy('POST', 'demandGoodsOrderApi/launchComments', answer)
  const taker = { orderId: id, receiverId: buyer.id }
  await join('POST', 'demandGoodsOrderApi/assignOrder', taker)
  return { teamId, teamLabelId, teamProductRecordId, postId, allocationId: id }
}

/** A seller with some products, whom somebody follows, visits and has bought from. */
async function makeShop(origin, size) {
  const { shop, buyer, store } = await ownPeople(origin, {
    shop: {
      ...{ products: 5, posts: 1, stock: 1000, follows: ['buyer'], address: true },
      ...{ mapOf: '云裳', account: { sysLevel: '0' } },
    },
    store: { follows: ['shop'], posts: 1 },
    buyer: { follows: ['shop'], balance: 10_000, payPassword: true, address: true },
  })
  const as = (who) => async (method, path, fields, body) => {
    const answer = await ask(origin, who.user.token, method, `/api/${path}`, fields, body)
    if (answer.code !== '0000000') throw new Error(`${path}: ${answer.msg}`)
    return answer.data
  }
  const [sell, buy, join] = [as(shop), as(buyer), as(store)]
  const staffId = await openCompany(shop, { sell, buy, join })
  const team = await openTeam({ store, buyer }, { sell, buy, join })
  const order = async (through = {}) => {
    const list = [{ skuId: shop.products[0].skus[0].id, num: 1 }]
    const wish = { productId: shop.products[0].id, list, ...through }
    const { orderId } = await buy('POST', 'mallOrderApi/orderSubmit', {}, wish)
    return orderId
  }
  const pay = (orderId) =>
    buy('POST', 'mallOrderApi/orderPayment', {
      ...{ orderId, paymentMethod: '4', payPassword: '123456', remark: '' },
    })
  const sent = { logisticsCode: 'shunfeng', logisticsCompany: '顺丰速运', logisticsNumber: 'SF1' }
  const ended = await order({ staffId })
  await pay(ended)
  await sell('POST', 'mallOrderApi/deliverGoodsOrder', { orderId: ended, ...sent })
  await buy('POST', 'mallOrderApi/confirmReceipt', { orderId: ended })
  const post = { sellerId: shop.id, productId: shop.posts[0].id, color: '红' }
  const cart = [{ ...post, size: 'M', num: 1 }]
  await buy('POST', 'shopCarApi/insertShopCar', {}, { list: cart })
  const { list: addresses } = await buy('GET', 'userInfoApi/doGetReceivingList', {
    ...{ userId: buyer.id, type: '1' },
  })
  const album = await buy(
    'POST',
    'shopCarV2Api/shopCarSubmitOrder',
    {},
    {
      ...{ list: [post], receivingId: addresses[0].id, paymentMethod: '4' },
      ...{ payPassword: '123456', remark: '' },
    },
  )
  await sell('POST', 'orderApi/deliverGoodsOrder', { orderId: album.orderId, ...sent })
  await buy('POST', 'orderApi/confirmReceipt', { orderId: album.orderId })
  const space = { cover: '/static/none.jpg', albumName: '空间', introduce: '', jurisdiction: '0' }
  const open = { question: '', answer: '', spaceAlbumId: '' }
  await sell('POST', 'spaceAlbumApi/addSpaceAlbum', { ...space, ...open })
  const { list: spaces } = await sell('GET', 'spaceAlbumApi/doGetUserSpaceAlbumList', {})
  const { spaceAlbumId } = spaces[0]
  const placed = { targetAlbumId: spaceAlbumId, type: '2', ids: shop.products.map(({ id }) => id) }
  await sell('POST', 'spaceAlbumApi/moveSpaceAlbumProduct', {}, placed)
  const known = { region: '浙江', name: '阿芳女装', address: '', contactName: '', phone: '' }
  await sell('POST', 'openOrderApi/addCustomer', known)
  const { id: billId } = await sell('POST', 'openOrderApi/getNewOrder', {})
  const head = { id: billId, createTime: '2027-01-31', buyId: '', buyName: '阿芳女装' }
  const rest = { staffName: '小周', remark: '', freightMethod: '', logisticsName: '' }
  const goods = [{ skuId: shop.products[0].skus[0].id, num: 1, price: 50 }]
  const bill = { ...head, ...rest, logisticsNumber: '', isDeliverGoods: true }
  await sell('POST', 'openOrderApi/submitNewOrder', {}, { order: bill, goods })
  for (const type of ['1', '2'])
    await buy('POST', 'friendsApi/addPopularity', { interviewee: shop.id, type })
  const dealer = { type: '1', shopName: '武林店', name: '林小满', phone: '13800000001', rank: 'B' }
  await sell('POST', 'regionUserApi/addRegionUser', {
    ...{ ...dealer, startTime: '2027-01-01', endTime: '2099-12-31' },
    ...{ address: '浙江省杭州市', longitude: '120.13', latitude: '30.26' },
  })
  const twoLabelId = await grow(origin, { seller: shop, buyer, times: size })
  await pay(await order())
  const places = { twoLabelId, spaceAlbumId, staffId, team }
  return { shop, buyer, store, ...places, orderId: await order() }
}

/** What a field holds, by its name, where a question needs more than who asks. */
const valuesOf = ({ shop, buyer, orderId, spaceAlbumId, staffId, team }) => ({
  userId: shop.id,
  ...{ shopUserId: shop.id, shopId: shop.id, friendUserId: shop.id, companyId: shop.id },
  ...{ productId: shop.products[0].id, shopProductId: shop.products[0].id, orderId },
  ...{ type: '2', queryStatus: '0', queryType: '1', friendType: '1', limit: '10', offset: '1' },
  ...{ spaceAlbumId, groupId: shop.id, startTime: '2021-01-01', endTime: '2099-12-31 23:59:59' },
  ...{ staffId, teamId: team.teamId, teamProductRecordId: team.teamProductRecordId },
  ...{ phone: buyer.phone, logisticsCode: 'shunfeng', logisticsNumber: 'SF1', source: '1' },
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

/** Who asks in turn; the last one only what neither of the others may. */
const askers = { shop: 'owner', buyer: 'visitor', store: 'other shop' }

async function questionsOf(origin, world) {
  const readings = await (await fetch(`${origin}/test/readings`)).json()
  const values = valuesOf(world)
  const plain = readings
    .filter(({ path }) => !path.startsWith('loginApi/'))
    .map((one) => ({ ...one, name: one.path }))
  const more = harder(world).map(([name, path, extra]) => ({
    ...readings.find((one) => one.path === path),
    name,
    extra,
  }))
  return [...plain, ...more].map(({ name, path, verb, fields, extra = {} }) => {
    const filled = Object.fromEntries(
      fields.filter((field) => field in values).map((field) => [field, values[field]]),
    )
    const sent = { ...filled, ...extra }
    const [method, body] = { get: ['GET'], post: ['POST'], postJson: ['POST', sent] }[verb]
    const run = (who) =>
      ask(origin, world[who].user.token, method, `/api/${path}`, body ? {} : sent, body)
    return { name, run }
  })
}

const longest = 2
/** Milliseconds; where both are this quick, the rest of the machine decides which is quicker. */
const least = 3

/** The time of the quicker half of each; they take turns, so that other programs slow both. */
async function timesOf(rounds, ...asked) {
  const times = asked.map(() => [])
  const end = performance.now() + 1000
  for (let n = 0; n < rounds && (!n || performance.now() < end); n++)
    for (const [at, run] of asked.entries()) {
      const start = performance.now()
      await run()
      times[at].push(performance.now() - start)
    }
  return times.map((row) => row.sort((a, b) => a - b)[row.length >> 2])
}

async function compare(small, big) {
  const first = [await small(), await big()]
  const refused = first.find(({ code }) => code !== '0000000')?.msg
  if (refused) return { refused }
  // Where an answer is longer, its time may grow with it.
  const [shorter, longer] = first.map((reply) => JSON.stringify(reply).length)
  let found
  // Whatever seems slow at first gets a longer look.
  for (const rounds of [6, 30]) {
    const [before, after] = await timesOf(rounds, small, big)
    const fair = before * Math.max(1, longer / shorter)
    const slow = after > longest * fair && after > fair + least
    found = { small: before, big: after, ratio: after / fair, slow }
    if (!slow) break
  }
  return found
}

/**
 * Every question that changes nothing, in a shop of 100,000 products and orders beside one of 500:
 * those that take too long there, or else the worst ones, and those that nobody here could ask.
 */
export async function measureGrowth(origin) {
  const small = await questionsOf(origin, await makeShop(origin, 100))
  const big = await questionsOf(origin, await makeShop(origin, 20_000))
  const rows = []
  const unasked = []
  for (const [n, { name, run }] of big.entries()) {
    const before = rows.length
    for (const [who, title] of Object.entries(askers)) {
      if (who === 'store' && rows.length > before) break
      const found = await compare(...[small[n], { run }].map((one) => () => one.run(who)))
      if (!found.refused) rows.push({ name: `${name} (${title})`, ...found })
    }
    if (rows.length === before) unasked.push(name)
  }
  const worst = rows.sort((a, b) => b.slow - a.slow || b.ratio - a.ratio)
  const slow = rows.filter((row) => row.slow)
  const named = worst
    .slice(0, Math.max(5, slow.length))
    .map(({ name, small, big, ratio, slow }) => [
      name,
      `${ratio.toFixed(1)} times as long (${small.toFixed(1)} and ${big.toFixed(1)} ms)`,
      ...[!slow, `at most ${longest}, or ${least} ms more`],
    ])
  return {
    counted: [],
    timed: [
      ...named,
      ['Questions asked', String(rows.length), true, ''],
      ['Nobody could ask', unasked.join(', ') || 'none', !unasked.length, 'none'],
    ],
  }
}
