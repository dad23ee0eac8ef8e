/*
 * Fills a shop through the server's API with a few records of many kinds, so that readings have
 * something to find. `makeShop` creates three people, `openCompany` and `openTeam` link them, and
 * orders, a cart, a space, a bill and a dealer follow. Later steps use ids that earlier ones
 * answered or that are read back from a list, so the order matters. `grow` then multiplies what is
 * there, and the ids come back as one object.
 */
import { ask, grow, ownPeople } from './people.mjs'

/** The seller leads a company: one of its staff, a store below it, a customer who asks for its prices. */
async function openCompany(shop, { sell, buy, join }) {
  const level = { name: '一级', discount: '5', levelCode: '' }
  for (const type of ['1', '2']) {
    const lists = [{ ...level, type }]
    await sell('POST', 'companyApi/updateCompanyLevelConfig', {}, { type, lists })
  }
  // Drawn at random, so that two shops on one server hardly get the same staff number. Padding
  // keeps it at 11 digits: 42 becomes 13800000042.
  const phone = `138${String(Math.floor(Math.random() * 1e8)).padStart(8, '0')}`
  await sell('POST', 'companyApi/addStaffUser', {
    staffName: '小雅',
    phone,
    password: 'yunshang-77',
    department: '销售部',
    commissionType: '1',
    proportion: '5',
    rebate: '',
    dateEntry: '2027-01-01',
  })
  const { code } = await sell('POST', 'companyApi/createInvitation', { sysLevel: '1.1' })
  await join('POST', 'companyApi/acceptInvitation', { code })
  await buy('POST', 'companyApi/applyToViewThePurchasePrice', {
    companyId: shop.id,
    phone: '13800000001',
    name: '小满',
    address: '杭州',
    message: '',
  })
  const all = { state: '1', salesType1: '0', salesType2: '0' }
  const { list } = await sell('GET', 'companyApi/doGetStaffUserList2', all)
  // The answer to `addStaffUser` isn't used; the first entry of the list is taken for the one just
  // added.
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
  // The post itself and its record in the team go by separate ids; the label, the like and the
  // comment below take the record's.
  const postId = store.posts[0].id
  const shared = { teamId, productIds: [postId], isPrice: '1' }
  await join('POST', 'batchProductApi/batchSyncTeam', {}, shared)
  const { list: posts } = await buy('GET', 'teamApi/doGetTeamProductList', {
    teamId,
    queryType: '0',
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
  // The seller's offer stays as it is. The store's wish is answered by the buyer and assigned to
  // the buyer, and its id comes back as `allocationId`.
  const { id } = await join('POST', 'demandGoodsOrderApi/addDemandGoodsOrder', wish)
  const answer = { orderId: id, content: '我有货' }
  await buy('POST', 'demandGoodsOrderApi/launchComments', answer)
  const taker = { orderId: id, receiverId: buyer.id }
  await join('POST', 'demandGoodsOrderApi/assignOrder', taker)
  return { teamId, teamLabelId, teamProductRecordId, postId, allocationId: id }
}

/** A seller with some products, whom somebody follows, visits and has bought from. */
export async function makeShop(origin, size) {
  // The buyer gets a balance, a payment password and an address for the orders below. Shop and
  // buyer follow each other; the store follows the shop.
  const { shop, buyer, store } = await ownPeople(origin, {
    shop: {
      products: 5,
      posts: 1,
      stock: 1e3,
      follows: ['buyer'],
      address: true,
      mapOf: '云裳',
      account: { sysLevel: '0' },
    },
    store: { follows: ['shop'], posts: 1 },
    buyer: { follows: ['shop'], balance: 10_000, payPassword: true, address: true },
  })
  // Binds a person to `ask`. Any code but that of success throws with the path, so a failed step
  // stops the set-up at once instead of leaving a gap that a reading would later show as quick.
  const as = (who) => async (method, path, fields, body) => {
    const answer = await ask(origin, who.user.token, method, `/api/${path}`, fields, body)
    if (answer.code !== '0000000') throw new Error(`${path}: ${answer.msg}`)
    return answer.data
  }
  const [sell, buy, join] = [as(shop), as(buyer), as(store)]
  const staffId = await openCompany(shop, { sell, buy, join })
  const team = await openTeam({ store, buyer }, { sell, buy, join })
  // Makes an unpaid order for one piece of the first product; `through` adds fields such as
  // `staffId`.
  const order = async (through = {}) => {
    const list = [{ skuId: shop.products[0].skus[0].id, num: 1 }]
    const wish = { productId: shop.products[0].id, list, ...through }
    const { orderId } = await buy('POST', 'mallOrderApi/orderSubmit', {}, wish)
    return orderId
  }
  const pay = (orderId) =>
    buy('POST', 'mallOrderApi/orderPayment', {
      orderId,
      paymentMethod: '4',
      payPassword: '123456',
      remark: '',
    })
  const sent = { logisticsCode: 'shunfeng', logisticsCompany: '顺丰速运', logisticsNumber: 'SF1' }
  // This order goes the whole way: paid, sent and received. It names the member of staff, so
  // `openCompany` has to come first.
  const ended = await order({ staffId })
  await pay(ended)
  await sell('POST', 'mallOrderApi/deliverGoodsOrder', { orderId: ended, ...sent })
  await buy('POST', 'mallOrderApi/confirmReceipt', { orderId: ended })
  const post = { sellerId: shop.id, productId: shop.posts[0].id, color: '红' }
  // The cart has to hold the post before `shopCarSubmitOrder` below, which names it without size
  // or number.
  const cart = [{ ...post, size: 'M', num: 1 }]
  await buy('POST', 'shopCarApi/insertShopCar', {}, { list: cart })
  const { list: addresses } = await buy('GET', 'userInfoApi/doGetReceivingList', {
    userId: buyer.id,
    type: '1',
  })
  const album = await buy(
    'POST',
    'shopCarV2Api/shopCarSubmitOrder',
    {},
    {
      list: [post],
      receivingId: addresses[0].id,
      paymentMethod: '4',
      payPassword: '123456',
      remark: '',
    },
  )
  await sell('POST', 'orderApi/deliverGoodsOrder', { orderId: album.orderId, ...sent })
  await buy('POST', 'orderApi/confirmReceipt', { orderId: album.orderId })
  // `sellerCreateOrder` gets just the customer, so the goods have to be added first.
  const billed = { productId: shop.posts[0].id, color: '红', size: 'M', num: 1, price: '99' }
  await sell('POST', 'orderApi/addOrderProductSku', {}, { list: [billed] })
  const customer = { buyId: '-1', deliveryMethod: '1', receivingName: '王老板' }
  const sentOrder = await sell('POST', 'orderApi/sellerCreateOrder', {}, customer)
  const space = { cover: '/static/none.jpg', albumName: '空间', introduce: '', jurisdiction: '0' }
  const open = { question: '', answer: '', spaceAlbumId: '' }
  await sell('POST', 'spaceAlbumApi/addSpaceAlbum', { ...space, ...open })
  const { list: spaces } = await sell('GET', 'spaceAlbumApi/doGetUserSpaceAlbumList', {})
  const { spaceAlbumId } = spaces[0]
  const placed = { targetAlbumId: spaceAlbumId, type: '2', ids: shop.products.map(({ id }) => id) }
  await sell('POST', 'spaceAlbumApi/moveSpaceAlbumProduct', {}, placed)
  const known = { region: '浙江', name: '阿芳女装', address: '', contactName: '', phone: '' }
  await sell('POST', 'openOrderApi/addCustomer', known)
  // A bill exists before it has content: this answers its id, code and key, and `submitNewOrder`
  // fills it under that id.
  const made = await sell('POST', 'openOrderApi/getNewOrder', {})
  const { id: billId, orderCode, shareKey } = made
  const head = { id: billId, createTime: '2027-01-31', buyId: '', buyName: '阿芳女装' }
  const rest = { staffName: '小周', remark: '', freightMethod: '', logisticsName: '' }
  const goods = [{ skuId: shop.products[0].skus[0].id, num: 1, price: 50 }]
  const bill = { ...head, ...rest, logisticsNumber: '', isDeliverGoods: true }
  await sell('POST', 'openOrderApi/submitNewOrder', {}, { order: bill, goods })
  const { customerList } = await sell('GET', 'openOrderApi/getCustomerList', {})
  const buyId = customerList[0].id
  // Likewise, a payment gets its id here and its content with the update. The 50 collected covers
  // the one piece at 50.
  const paid = await sell('POST', 'openOrderApi/doGetRevenueRecordsNumber', { buyId })
  await sell('POST', 'openOrderApi/updateRevenueRecords', {
    id: paid.id,
    orderCode,
    buyId,
    ourAccount: '现金',
    statementDate: '2027-01-31',
    amountCollected: 50,
    moneyRemark: '货款',
  })
  for (const type of ['1', '2'])
    await buy('POST', 'friendsApi/addPopularity', { interviewee: shop.id, type })
  // The shop's name has 武林 in it, which a search in the readings looks for.
  const dealer = { type: '1', shopName: '武林店', name: '林小满', phone: '13800000001', rank: 'B' }
  await sell('POST', 'regionUserApi/addRegionUser', {
    ...dealer,
    startTime: '2027-01-01',
    endTime: '2099-12-31',
    address: '浙江省杭州市',
    longitude: '120.13',
    latitude: '30.26',
  })
  const { list: dealers } = await sell('GET', 'regionUserApi/doGetUserList', { type: '1' })
  // Read after the buyer's payments, as `moved[0]` below needs at least one record.
  const { list: moved } = await buy('GET', 'moneyApi/doGetBalanceRecordList', { type: '2' })
  // Comes after the single records, so that there is something to copy. With 5 products, a `size`
  // of 100 adds 500 and one of 20,000 adds 100,000.
  const twoLabelId = await grow(origin, { seller: shop, buyer, times: size })
  // Ordered after the growth and never sent, so at least one paid order is still waiting.
  await pay(await order())
  // The first invitation was accepted by the store; this one stays open for the readings.
  const { code: invitation } = await sell('POST', 'companyApi/createInvitation', {
    sysLevel: '1.1',
  })
  const places = { twoLabelId, spaceAlbumId, staffId, team, invitation }
  const singles = { dealerId: dealers[0].id, movedId: moved[0].id }
  const records = { billId, shareKey, buyId, paidId: paid.id, albumOrderId: album.orderId }
  const receivingId = addresses[0].id
  // `orderId` is one more order, left unpaid.
  return {
    shop,
    buyer,
    store,
    ...places,
    ...records,
    ...singles,
    receivingId,
    sentOrder: { orderId: sentOrder.orderId, key: sentOrder.shareKey },
    orderId: await order(),
  }
}
