/*
 * Opens the app's screens as different people and lets walk judge what they show. makeWorld fills
 * the server with accounts, orders, teams and books, visitsIn turns their ids into a phone and a
 * query for the screens that need them, and the tests cut the resulting lists into portions of at
 * most forty. One set goes through the screens subject by subject, one opens them as other people
 * or without a query, and one looks at recovery after lost answers. The tests in a process share
 * one world, so what they do to it stays for the next.
 */
import { readdirSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { routes } from '@/areas/routes'
import type { PlainPath, QueryOf } from '@/shell/routes'
import type { SavedScreen } from '@/shell/stack'
import { test } from './journey'
import { addDealer } from './dealers'
import { writeBook } from './billing'
import { peopleAt, type Person } from './people'
import { phoneOf } from './phones'
import { billed, askForMoney, ordered, payFromWallet, ship } from './trading'
import { unfinished, walk } from './walk'

type Path = keyof typeof routes
type World = Awaited<ReturnType<typeof makeWorld>>
/**
 * How one screen is opened: whose phone it is, and what its address carries. The type parameter
 * ties the query to the path, so a query for another screen doesn't compile.
 */
interface Visit<P extends Path> {
  /** The owner of the phone, the seller by default. */
  by?: 'buyer' | 'partner' | 'head' | 'guest'
  query?: QueryOf<P>
}
/**
 * Paths outside PlainPath must have an entry with a query, so the compiler complains when such a
 * screen is added without one. The second half lets the plain paths have an entry too, for
 * instance to be opened by the head rather than the seller.
 */
type Visits = { [P in Exclude<Path, PlainPath>]: Visit<P> & { query: QueryOf<P> } } & {
  [P in Path]?: Visit<P>
}

/**
 * Builds the data step by step over the API, with later steps using ids from earlier ones, so the
 * order matters. Where a call's own answer isn't used, the new thing is read back from a list. The
 * ! after list[0] relies on the step before having worked: with an empty list, reading a field of
 * it throws.
 */
async function makeWorld(origin: string) {
  const pictures = ['/icons/512.png']
  const well = { canSpend: 900 }
  const people = await peopleAt(origin)({
    seller: { products: 5, posts: 2, pictures, mapOf: '云裳服饰', ...well },
    partner: { account: { shopType: '2' }, partnerOf: ['seller'], goodsMoney: 50, ...well },
    head: { products: 1, account: { sysLevel: '0' }, pictures, ...well },
    store: { products: 1, pictures },
    buyer: { follows: ['seller'], coupon: { of: 'seller', amount: 10, from: 50 }, ...well },
  })
  const { seller, partner, buyer, head, store } = people
  // staff is made in a second call because its account names the company, and head has an id only
  // after the first.
  const account = { sysLevel: '88', companyId: head.id }
  const { staff } = await peopleAt(origin)({ staff: { account, products: 1, ...well } })
  await seller.post('/api/labelApi/addLabel', { labelName: '女装', labelLevel: '1' })
  const { data } = await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })
  // The category above must exist first: its id goes into the second label as parentId, which
  // makes 连衣裙 lie below 女装.
  const parentId = data.labelList[0]!.labelId
  await seller.post('/api/labelApi/addLabel', { labelName: '连衣裙', labelLevel: '2', parentId })

  await partner.post('/api/shoppingMall/addAgentProduct', { shopProId: seller.products[0]!.id })
  const shop = { shopUserId: partner.id }
  const resold = (await partner.get('/api/shoppingMall/doGetProductList', shop)).data.list[0]!
  // Goods as the partner resells them: the skus are the seller's, while the id is that of the
  // partner's own listing. Orders placed with the partner need this mixture; with the seller's id
  // they would name the seller's goods.
  const product = { ...seller.products[0]!, id: resold.shopProductId }
  const orderId = await ordered(buyer, { ...partner, products: [product] })
  await payFromWallet(buyer, orderId)
  // The buyer ordered from the partner, yet the seller ships, as the goods are the seller's.
  await ship(seller, orderId)
  // A second order of the same goods, paid but not shipped here, carries the after-sale case, so
  // that the shipped one keeps its plain state for the order screens.
  const asked = await ordered(buyer, { ...partner, products: [product] })
  await payFromWallet(buyer, asked)
  const { id: caseId } = await askForMoney(buyer, asked)
  const fans = { list: [buyer.id] }
  const { teamId } = (await seller.postJson('/api/teamChatApi/addTeamChat', fans)).data
  // No step here pays this one: the screens for paying, choosing a coupon and changing the address
  // are opened with it.
  const unpaid = await ordered(buyer, seller, 2)
  const { id: productId, skus } = seller.products[0]!
  const skuId = skus[0]!.id
  await buyer.postJson('/api/shoppingMall/insertShopCar', { list: [{ productId, skuId, num: 2 }] })
  const chosen = { sellerId: seller.id, skuIds: [skuId] }
  await buyer.postJson('/api/shoppingMall/shareShopCar', chosen)
  const chosenPost = { sellerId: seller.id, productId: seller.posts[0]!.id, color: '红' }
  // Two rows of the same post and colour, 2 of each, 4 pieces together. chosenPost itself has
  // neither size nor number, so it can serve again below to name what is ordered.
  const sizes = ['M', 'S-XL'].map((size) => ({ ...chosenPost, size, num: 2 }))
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list: sizes })
  const toBuyer = { userId: buyer.id, type: '1' } as const
  const { list: addresses } = (await buyer.get('/api/userInfoApi/doGetReceivingList', toBuyer)).data
  const order = { list: [chosenPost], receivingId: addresses[0]!.id, remark: '', payPassword: '' }
  const bought = await buyer.postJson('/api/shopCarV2Api/shopCarSubmitOrder', {
    ...order,
    paymentMethod: '0',
  })
  // The cart is filled again after the order, so that the shared list and the cart screens have
  // rows whatever the order did with the first ones.
  await buyer.postJson('/api/shopCarApi/insertShopCar', { list: sizes })
  const albumOrder = { id: bought.data.orderId }
  const sent = await buyer.post('/api/shopCarApi/shareShopCar', { sellerId: seller.id })
  const listKey = sent.data.key
  const notices = await seller.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  const notice = notices.data.list[0]!
  const space = { cover: '/static/none.jpg', albumName: '尾货', introduce: '售完不补' }
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', {
    ...space,
    spaceAlbumId: '',
    jurisdiction: '0',
    question: '',
    answer: '',
  })
  const spaces = await seller.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
  const { spaceAlbumId } = spaces.data.list[0]!
  const goods = { targetAlbumId: spaceAlbumId, type: 2, ids: seller.products[1]!.id } as const
  await seller.postJson('/api/spaceAlbumApi/moveSpaceAlbumProduct', goods)
  await buyer.get('/api/spaceAlbumApi/doGetSpaceAlbumInfo', { spaceAlbumId })
  const fee = { price: 500, agencyFee: 200, single: 10, num: 20, invitationReward: 30 }
  await seller.post('/api/storedValueApi/updateShopAgencyPriceSet', fee)
  const expert = { thresholdAmount: 100, invitationReward: 20, commissionRate: 10 }
  const coupons = { id: '', couponNum: 5, isPush: true }
  await seller.post('/api/expertApi/editMyConfig', { ...expert, ...coupons })
  const place = { province: '330000', city: '330100', region: '330102' }
  await seller.post('/api/userInfoApi/addUserShop', {
    shopName: '四季青店',
    contacts: '林夕',
    phone: '13800000001',
    wechat: 'linxi',
    ...place,
    address: '杭海路31号',
    image: '/static/none.jpg',
  })
  // In this call parentId means the seller who is applied to. The constant parentId above holds a
  // label's id; the two must not be mixed up.
  await buyer.post('/api/userInfoApi/agencyApplication', {
    parentId: seller.id,
    name: '林小满',
    phone: '13800000001',
    wechat: 'xiaoman',
    province: '浙江省',
    city: '杭州市',
    region: '上城区',
    address: '文三路1号',
    message: '你好',
  })
  const agents = await seller.get('/api/userInfoApi/doGetAgencyApplicationList', { state: '1' })
  const [offline] = (await seller.get('/api/userInfoApi/doGetMyShopList')).data.list
  const company = await companyOf({ head, store, buyer })
  const picked = { list: [seller.posts[0]!.id, seller.products[0]!.id] }
  const { shareId } = (await seller.postJson('/api/shareApi/shareMyCollection', picked)).data
  // The date so many days from now, as the first ten characters of the ISO form, which is in UTC.
  // From 2027-01-31, day(0) gives 2027-01-31 and day(30) gives 2027-03-02.
  const day = (days: number) =>
    new Date(Date.now() + days * 24 * 3600_000).toISOString().slice(0, 10)
  const period = { startTime: `${day(0)} 00:00:00`, endTime: `${day(30)} 23:59:59` }
  const template = { list: [{ coupAmount: 10, minCondition: 100, ...period }] }
  await seller.postJson('/api/couponApi/createPushCouponTemplate', template)
  // A coupon has to pass three calls: the template is created, its id is looked up in the list,
  // and pushing that id yields pushId, with which the coupon screens are opened.
  const made = await seller.get('/api/couponApi/jumpCouponManage', { type: '2' })
  const push = { id: made.data.list[0]!.id, phone: '', num: 5, target: '2' } as const
  const { pushId } = (await seller.post('/api/couponApi/pushCoupon', push)).data
  const all = { startTime: '2021-01-01 00:00:00', endTime: '2099-01-01 00:00:00' }
  const records = await partner.post('/api/shoppingMall/doGetPaymentGoodsRecordList', {
    ...all,
    moneyType: '2',
  })
  const goodsRecord = records.data.list[0]!.id
  // The buyer's wallet was charged by payFromWallet above, so this list has a row; moved before
  // the payments, the query might find none.
  const spent = await buyer.get('/api/moneyApi/doGetBalanceRecordList', { type: '2' })
  const walletRecord = spent.data.list[0]!.id
  const founded = { head: '/static/none.jpg', teamName: '杭州女装互助', description: '一起卖好货' }
  await seller.post('/api/teamApi/addTeam', {
    ...founded,
    publishPermission: 0,
    invitationPermission: 3,
  })
  const { list: teams } = (await seller.get('/api/teamApi/doGetMyTeamList', { type: '1' })).data
  // Two kinds of team exist side by side. teamId, from addTeamChat, belongs to the group chat;
  // squadId, from teamApi, belongs to the team that shares goods. They go to different screens,
  // and visitsIn has to pick the right one.
  const squadId = teams[0]!.teamId
  const shared = { teamId: squadId, productIds: [seller.posts[0]!.id], isPrice: true }
  // Puts a post into the team before the team's list is read, because the team screens address it
  // by teamProductRecordId and not by the post's own id.
  await seller.postJson('/api/batchProductApi/batchSyncTeam', shared)
  const invitation = await seller.get('/api/shareApi/doGetInvitation', { teamId: squadId })
  const newest = { teamId: squadId, queryType: '0' } as const
  const teamPosts = (await seller.get('/api/teamApi/doGetTeamProductList', newest)).data.list
  await seller.post('/api/teamApi/addTeamLabel', { teamId: squadId, labelName: '新款' })
  const labels = await seller.get('/api/teamApi/doGetTeamLabelList', { teamId: squadId })
  const sought = await seller.post('/api/demandGoodsOrderApi/addDemandGoodsOrder', {
    teamId,
    type: '1',
    images: ['/static/none.jpg'],
    proCode: 'A-1',
    color: '红',
    num: '2',
    orderPrice: '12345.60',
    receivingId: '1',
    receivingName: '林小满',
    remark: '今天要',
  })
  const allocationId = sought.data.id
  const answer = { orderId: allocationId, content: '我有货' }
  await buyer.post('/api/demandGoodsOrderApi/launchComments', answer)
  const squad = {
    squadId,
    allocationId,
    teamPostId: teamPosts[0]!.teamProductRecordId,
    teamLabelId: labels.data.list[0]!.teamLabelId,
    squadKey: invitation.data.key,
  }
  // billed gives an id together with a key; the guest who opens the shared order needs both,
  // having no account to be known by.
  const orders = { orderId, caseId, unpaid, albumOrder, sentOrder: await billed(seller) }
  // Two books, since the bill screens are opened by the head and the billnew ones by the seller,
  // each with the ids of their own.
  const books = { own: await writeBook(origin, seller), company: await writeBook(origin, head) }
  return {
    ...people,
    staff,
    ...orders,
    dealerId: await addDealer(seller),
    books,
    ...squad,
    company,
    spaceAlbumId,
    parentId,
    teamId,
    chosenPost,
    notice,
    shareId,
    listKey,
    pushId,
    goodsRecord,
    walletRecord,
    storeId: offline!.id,
    agencyId: agents.data.list[0]!.id,
  }
}

/** A company with a store below it, staff through whom something was sold, and a customer who asks. */
async function companyOf({ head, store, buyer }: Record<'head' | 'store' | 'buyer', Person>) {
  // Sets up one level of the given type. Its code is the type with .1 behind it, so type 1 makes
  // level 1.1, the very sysLevel that the invitation below names; the levels must therefore be
  // there first.
  const level = (type: '1' | '2') => {
    const lists = [{ name: '老客户', discount: '6.5', type, levelCode: `${type}.1` }]
    return head.postJson('/api/companyApi/updateCompanyLevelConfig', { type, lists })
  }
  await level('1')
  await level('2')
  const invited = await head.post('/api/companyApi/createInvitation', { sysLevel: '1.1' })
  const { code } = invited.data
  // Accepting is what puts the store below the company. The code is returned as well, for the
  // buyer to open the invitation screen with.
  await store.post('/api/companyApi/acceptInvitation', { code })
  const asked = { phone: buyer.phone, name: '林小满', address: '杭州市', message: '我想拿货' }
  const application = { companyId: head.id, ...asked }
  await buyer.post('/api/companyApi/applyToViewThePurchasePrice', application)
  // The staff member's number is the head's with its first two digits replaced by 19, so
  // 13800000001 would give 19800000001. It stays tied to this head, and two companies don't meet
  // in one fixed number.
  await head.post('/api/companyApi/addStaffUser', {
    code: '',
    staffName: '小雅',
    phone: `19${head.phone.slice(2)}`,
    password: 'yunshang-77',
    commissionType: '1',
    proportion: '5',
    rebate: '',
    department: '销售',
    dateEntry: '2027-01-01',
  })
  const all = { state: '1', salesType1: '0', salesType2: '0' } as const
  const staff = await head.get('/api/companyApi/doGetStaffUserList2', all)
  const staffId = staff.data.list[0]!.id
  const { id: productId, skus } = head.products[0]!
  const list = [{ skuId: skus[0]!.id, num: 2 }]
  // The staffId in the order is what credits the sale to the staff member; it is then paid like
  // the other orders, through the buyer's wallet.
  const order = await buyer.postJson('/api/mallOrderApi/orderSubmit', { productId, staffId, list })
  await payFromWallet(buyer, order.data.orderId)
  return { code, staffId }
}

/** The queries of the screens that need one. */
function visitsIn(made: World): Visits {
  // Makes no calls: it arranges what makeWorld has gathered, so each test can ask for a fresh
  // table of the same world.
  const { seller, buyer, orderId, unpaid, parentId, teamId, caseId } = made
  const { books } = made
  const { chosenPost, albumOrder, notice, shareId, squadId, allocationId, company, store } = made
  const inTeam = { query: { id: squadId } }
  // Serves twice: whole, as the query of the canvas screens, and by its id alone for the batch and
  // stock screens.
  const product = {
    id: seller.products[0]!.id,
    createUserId: seller.id,
    content: '新款',
    albumType: 0,
    imageList: ['/icons/512.png'],
    productName: '新款',
  }
  const parcel = { logisticsCode: 'shunfeng', logisticsNumber: `SF${orderId}`, num: 1 }
  const tracked = { query: { parcels: [parcel], receivingAddress: '杭州市文三路1号' } }
  const guest = { by: 'guest' } as const
  const head = { by: 'head' } as const
  // road and applicant are spread together where a screen wants both: joinpartner is opened with
  // the road, joinIntroduce and joinpay also with the applicant's details.
  const road = { inviteShopUserId: seller.id, inviteUserId: seller.id }
  const applicant = { name: '林小满', phone: '13800000001', wechat: 'xiaoman', address: '杭州' }
  // A path that is missing here is opened by the seller with an empty query. An entry without by
  // stays with the seller as well and merely adds its query; one with by alone moves the screen to
  // another phone.
  return {
    'pages/login/login': guest,
    'pages/login/choseident': guest,
    'pages/login/register': guest,
    'pages/login/sendCode': guest,
    'pages/login/password': {
      ...guest,
      query: { type: 'forgotten', phone: '13800000001', code: '123456' },
    },
    'pages/login/wxBind': { ...guest, query: { unionId: 'u', openId: 'o', wxCode: 'c' } },
    'pages/my/myInfo/myInfoEdit': { query: { type: 'name', data: '林小满' } },

    'pages/chat/grouplists': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/safegroupchat': { query: { id: teamId } },
    'pages/chat/groupset': { query: { id: teamId } },
    'pages/chat/groupuser': { query: { id: teamId, type: 'muted' } },
    'pages/chat/groupidentity': { query: { id: teamId, type: 'change' } },
    'pages/chat/teampeople': { query: { teamid: teamId } },
    'pages/chat/new_chosegroup': { query: { uid: buyer.id, uname: 'buyer' } },
    'pages/chat/grouphistory': { query: { id: teamId } },
    'pages/chat/groupchathistory': { query: { teamId } },
    'pages/chat/groupimghistory': { query: { teamId } },
    'pages/chat/chosegroup': {
      query: { imglst: [{ img: '/icons/512.png', type: 'picture', src: '/icons/512.png' }] },
    },
    'pages/team/teamChat': { query: { id: teamId, num: 2, role: 'owner' } },
    'pages/team/teamUserDel': { query: { id: teamId } },
    'pages/team/teamDetail': inTeam,
    'pages/team/teamSet': inTeam,
    'pages/team/teamSetUser': inTeam,
    'pages/team/teamPeople': inTeam,
    'pages/team/teamData': inTeam,
    'pages/team/teamEssay': inTeam,
    'pages/team/teamLabel': inTeam,
    'pages/team/teamAdd': { query: { id: squadId, type: 'publishPermission' } },
    'pages/team/teamUserDetail': { query: { id: squadId, userId: seller.id } },
    'pages/team/myasync': { query: { id: squadId, userId: seller.id } },
    'pages/team/asynclist': { query: { pid: seller.posts[0]!.id, teamid: squadId } },
    'pages/team/teamEssayDetail': { query: { id: made.teamPostId } },
    'pages/team/teamEssayLabel': { query: { id: squadId, goodsId: made.teamPostId } },
    'pages/team/teamEssayList': {
      query: { id: made.teamLabelId, teamId: squadId, name: '新款' },
    },
    'pages/changepro/index': { query: { teamId } },
    'pages/changepro/mychange': { query: { teamId } },
    'pages/changepro/piliang': { query: { teamId } },
    'pages/changepro/seekpro': { query: { type: 'demand', teamId } },
    'pages/changepro/creatpro': { query: { type: 'demand', teamId } },
    'pages/changepro/proinfo': { query: { id: allocationId } },
    'pages/changepro/orderinfo': { query: { id: allocationId } },
    'pages/changepro/chooselist': { query: { id: allocationId, protype: 'demand' } },
    'pages/chat/chat': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/messageSystemDetail': {
      query: { id: notice.id, info: { ...notice, category: 'order' } },
    },
    'pages/chat/chatTousu': { query: { chat_id: teamId, friendId: buyer.id } },
    'pages/chat/groupchat': { by: 'buyer', query: { id: seller.id } },
    'pages/chat/groupchats': { by: 'buyer', query: { id: seller.id } },

    'pages/home/spaceDet': { query: { ids: made.spaceAlbumId } },
    'pages/home/editSpaceDet': { query: { ids: made.spaceAlbumId } },
    'pages/home/removeShop': { query: { ids: made.spaceAlbumId } },
    'pages/home/otherSpace': { by: 'buyer', query: { id: seller.id } },
    'pages/home/visitorMana': { query: { id: made.spaceAlbumId } },
    'pages/share/look': guest,
    'pages/shopMall/canvaspro': { query: { product } },
    'pages/shopMall/canvasindex': {
      query: { info: { name: '林夕', mainImage: '', userid: seller.id, imageList: [] } },
    },
    'pages/share/wxCode': {
      query: { name: '林夕', head: '/icons/192.png', code: '/api/shareApi/downQRCODE?str=1' },
    },
    'pages/share/list': { by: 'buyer', query: { id: shareId } },
    'pages/share/joinGroup': { by: 'buyer', query: { id: teamId } },
    'pages/share/joinTeam': { by: 'buyer', query: { id: squadId, key: made.squadKey } },
    'pages/home/gallery': { query: { imgList: '/icons/512.png,/icons/512.png' } },
    'pages/home/shareImage': { by: 'buyer', query: { id: seller.posts[0]!.id } },
    'pages/home/batch/batch0': { query: { id: product.id } },
    'pages/home/batch/batch1': { query: { id: product.id } },
    'pages/home/batch/batch2': { query: { id: product.id } },
    'pages/home/batch/batch3': { query: { id: product.id } },
    'pages/home/batch/batch4': { query: { id: product.id } },
    'pages/home/batch/skuAdd': { query: { type: 'colour' } },
    'pages/shopMall/person/stock/kucunDet': { query: { ids: product.id } },
    'pages/kucun/kucunDet': { query: { ids: seller.posts[0]!.id } },

    'pages/shopMall/index': { by: 'buyer' },
    'pages/shopMall/categroup/catemain': { query: { name: '连衣裙' } },
    'pages/shopMall/categroup/labelAdd': { query: { type: 'category', parentId } },
    'pages/friend/addGrounp': { query: { ids: buyer.id } },
    'pages/friend/fansGroupSet': { query: { type: 'fans' } },
    'pages/friend/addNewGrooup': { query: { type: 'fans' } },
    'pages/friend/chooseFans': { query: { type: 'fans' } },
    'pages/my/fans/fansSet': { query: { id: buyer.id, type: 'fans', isFans: true } },
    'pages/my/fans/fansAuthority': { query: { id: buyer.id } },
    'pages/my/fans/fansGroup': { query: { type: 'fans', id: buyer.id } },
    'pages/my/fans/fansRuleUser': { query: { id: seller.id, name: '新粉丝' } },
    'pages/my/fans/fansChoose': { query: { id: seller.id, type: 'fans' } },

    // Alone on its phone, since it lets nobody back.
    'pages/home/start': guest,
    'pages/home/home': guest,
    'pages/home/others': { by: 'buyer', query: { id: seller.id } },
    'pages/home/classify': { query: { id: seller.id, name: '连衣裙' } },
    'pages/home/personList': { query: { ids: seller.posts[0]!.id, seeType: 'some' } },
    'pages/home/tutorialMessage': { query: { ids: '2.1' } },
    'pages/home/detail': { by: 'buyer', query: { id: seller.posts[0]!.id } },
    'pages/essay/label/labelAdd': { query: { type: 'group' } },
    'pages/essay/redactEssay': { query: { id: seller.posts[0]!.id, isMe: true } },
    'pages/essay/essayTeamLabel': { query: { id: teamId } },
    'pages/essay/watermark/watermark': { query: { src: '/icons/512.png' } },
    'pages/essay/watermark/watermarkAdd': { query: { type: '1' } },
    'pages/shopMall/batchHome': { query: { shopId: seller.id, type: 'copy' } },
    'pages/shopMall/cheap/pro_detail': { by: 'buyer', query: { id: product.id } },
    'pages/shopMall/couplist': { by: 'buyer', query: { id: seller.id } },
    'pages/canvas': { query: { product } },
    'pages/procanvas': { query: { product } },

    'pages/shopMall/order/index': { by: 'buyer', query: { id: unpaid } },
    'pages/shopMall/order/recharge': { by: 'partner', query: { id: unpaid, price: '109' } },
    'pages/shopMall/order/subsuccess': { by: 'buyer', query: { id: orderId } },
    'pages/shopMall/order/changeAddress': { by: 'buyer', query: { id: unpaid } },
    'pages/shopMall/person/chooseCoupon': { by: 'buyer', query: { id: unpaid } },
    'pages/shopMall/order/orderListMarket': { by: 'buyer' },
    'pages/shopMall/order/orderListPurchase': { by: 'partner' },
    'pages/shopMall/order/orderinfo': { by: 'buyer', query: { id: orderId } },
    'pages/shopMall/order/fxorderinfo': { by: 'partner', query: { id: orderId } },
    'pages/shopMall/order/orderinfoSell': { query: { id: orderId } },
    'pages/shopMall/order/aftersale': { by: 'partner' },
    'pages/shopMall/order/aftersale_buy': { by: 'buyer' },
    'pages/shopMall/order/aftersaleInfo': { by: 'partner', query: { id: caseId } },
    'pages/shopMall/order/aftersaleInfo_buy': { by: 'buyer', query: { id: caseId } },
    'pages/shopMall/order/applyback': { by: 'buyer' },
    'pages/shopMall/order/aftersaleInfo_supplier': { query: { id: caseId } },
    'pages/shopMall/order/logistics': tracked,
    'pages/shopMall/order/logisticssup': tracked,
    'pages/shopMall/order/logisticsafter': tracked,

    'pages/shopMall/shopCar/shared': { query: { buyerId: buyer.id, sellerId: seller.id } },

    'pages/shopCar/shared': { query: { key: made.listKey } },

    'pages/order/orderExport/orderExport': { query: { type: 'sold' } },
    'pages/order/orderDetail': { query: { ...albumOrder, type: 'change' } },
    'pages/order/orderUpdateUser': { query: albumOrder },
    'pages/order/orderSend': { query: { ...albumOrder, price: '0' } },
    'pages/order/orderLogistics': { query: albumOrder },
    'pages/order/orderDetailPurchase': { by: 'buyer', query: albumOrder },
    'pages/order/orderListPurchase': { by: 'buyer' },
    'pages/shopCar/shopCar': { by: 'buyer' },
    'pages/order/order': { by: 'buyer', query: { sta: [chosenPost] } },
    'pages/order/orderSuccess': {
      query: {
        data: {
          type: 2,
          orderId,
          userName: '未登录',
          userHead: '',
          mainImage: '/icons/512.png',
          sellerId: buyer.id,
          shareKey: '',
        },
        name: '林小满',
      },
    },

    'pages/share/order': {
      by: 'guest',
      query: { id: made.sentOrder.orderId, key: made.sentOrder.key },
    },
    'pages/share/parcels': { by: 'guest', query: { id: made.seller.id } },
    'pages/share/bill': {
      by: 'buyer',
      query: { xsId: books.own.xsId, key: books.own.shareKey },
    },
    'pages/shopMall/person/bill/billing': head,
    'pages/shopMall/person/bill/accountlist': head,
    'pages/shopMall/person/bill/chooseCustomer': { ...head, query: { type: 'customer' } },
    'pages/shopMall/person/bill/enterProduct': {
      ...head,
      query: { spxxId: made.head.products[0]!.id },
    },
    'pages/shopMall/person/bill/billdetail': { ...head, query: { xsId: books.company.xsId } },
    'pages/shopMall/person/bill/showBillDetail': { ...head, query: { xsId: books.company.xsId } },
    'pages/shopMall/person/bill/accountDetail': { ...head, query: { ssId: books.company.ssId } },
    'pages/shopMall/person/billnew/chooseCustomer': { query: { type: 'customer' } },
    'pages/shopMall/person/billnew/enterProduct': { query: { spxxId: product.id } },
    'pages/shopMall/person/billnew/billdetail': { query: { xsId: books.own.xsId } },
    'pages/shopMall/person/billnew/showBillDetail': { query: { xsId: books.own.xsId } },
    'pages/shopMall/person/billnew/accountDetail': { query: { ssId: books.own.ssId } },
    'pages/shopMall/person/billnew/manageDetail': { query: { id: books.own.transferId } },

    'pages/shopMall/tojoin': { by: 'partner', query: road },
    'pages/shopMall/joinpartner': { by: 'partner', query: road },
    'pages/shopMall/joinIntroduce': { by: 'partner', query: { ...road, ...applicant } },
    'pages/shopMall/joinpay': { by: 'partner', query: { ...road, ...applicant } },
    'pages/shopMall/person/intelligent/joinpartner': { by: 'partner', query: road },
    'pages/shopMall/person/intelligent/joinIntroduce': {
      by: 'partner',
      query: { ...road, ...applicant },
    },
    'pages/shopMall/person/intelligent/joinpay': {
      by: 'partner',
      query: { ...road, ...applicant },
    },
    'pages/shopMall/invitejoin': { by: 'partner' },
    'pages/shopMall/person/staff/staff': { by: 'head' },
    'pages/shopMall/person/staff/add': { by: 'head' },
    'pages/shopMall/person/staff/setting': { by: 'head' },
    'pages/shopMall/person/staff/detail': { by: 'head', query: { id: company.staffId } },
    'pages/shopMall/person/staff/staffstore': { by: 'head' },
    'pages/shopMall/person/newCustomer/index': { by: 'head' },
    'pages/shopMall/person/newCustomer/setting': { by: 'head' },
    'pages/shopMall/person/storelower/storeLevel': { by: 'head' },
    'pages/shopMall/person/storelower/index': { by: 'head', query: { index: 0 } },
    'pages/shopMall/person/storelower/add': { by: 'head' },
    'pages/shopMall/person/storelower/invite': { by: 'head' },
    'pages/shopMall/person/storelower/setting': { by: 'head' },
    'pages/shopMall/person/downStore/index': { by: 'head' },
    'pages/shopMall/person/downStore/detail': {
      by: 'head',
      query: { id: store.id, num: 1, name: '云裳服饰杭州武林店' },
    },
    'pages/share/joinStore': { by: 'buyer', query: { code: company.code } },
    'pages/shopMall/person/apply': { by: 'partner' },
    'pages/shopMall/person/invite': { by: 'partner' },
    'pages/shopMall/person/upLevel': { by: 'partner' },
    'pages/shopMall/person/paymentforgoodshistory': {
      query: { userId: made.partner.id, name: 'partner' },
    },

    'pages/shopMall/person/coupon': { by: 'buyer' },
    'pages/share/coupon': { by: 'buyer', query: { pushId: made.pushId } },
    'pages/shopMall/person/sendCoupon/history': { query: { type: '2' } },
    'pages/shopMall/person/sendCoupon/lookcoupon': { query: { id: made.pushId } },
    'pages/shopMall/person/changeiden': { query: { type: 'seller' } },
    'pages/shopMall/investPay': { by: 'buyer', query: { rechargePrice: '100', givePrice: '10' } },
    'pages/shopMall/person/loan': { by: 'partner' },
    'pages/shopMall/person/loanDetail': { by: 'partner', query: { id: made.goodsRecord } },
    'pages/shopMall/chatwith/otherStore': { by: 'buyer', query: { id: seller.id } },
    'pages/shopMall/chatwith/reports': { query: { id: made.storeId } },
    'pages/my/payonline/index': { query: { type: 'enterprise' } },
    'pages/my/agency/agencyDetail': { query: { id: made.agencyId } },
    'pages/my/agency/agencyApply': { by: 'buyer', query: { id: seller.id } },

    'pages/shopMall/person/cash/hisinfo': { by: 'buyer', query: { id: made.walletRecord } },
    'pages/shopMall/person/cash/loading': {
      query: {
        info: {
          id: '1',
          createTime: '2027-01-31 10:00:00',
          state: 'applied',
          withdrawApplyTotal: '100',
          withdrawCharge: '0.6',
        },
      },
    },
    'pages/shopMall/map/peopleDetail': { query: { id: made.dealerId, type: 'store' } },
    'pages/shopMall/map/addSettingPeople': { query: { type: 'update', id: made.dealerId } },
    'pages/webview': { query: { url: 'about:blank', type: 'service' } },
    'pages/video/video': { query: { src: '/none.mp4' } },
  }
}

/**
 * Holds the promise rather than the finished world. ??= stores it before anything is awaited, so a
 * test that comes while the world is still being built waits for the same one instead of building
 * a second.
 */
let world: ReturnType<typeof makeWorld> | undefined

// Registers one test for each folder under app/areas, found from the directory the run is started
// in. Names with a dot are taken for files and passed over. A folder called x must offer xRoutes
// in its routes module, or Object.keys below has nothing to work on.
for (const subject of readdirSync('app/areas')) {
  if (subject.includes('.')) continue
  const { [`${subject}Routes`]: rows } = await import(`@/areas/${subject}/routes`)
  test(`${subject}: each screen can be read and hit, and its parts have names`, async ({
    browser,
    baseURL,
  }) => {
    // Triples the time limit, which also has to cover makeWorld when this test is the first to
    // need it.
    test.slow()
    const made = await (world ??= makeWorld(baseURL!))
    const visits: Record<string, Visit<any>> = visitsIn(made)
    for (const by of ['guest', 'buyer', 'partner', 'head', 'seller'] as const) {
      // The same default as in Visit: a screen without an entry falls to the seller. Going person
      // by person lets one phone serve a whole portion.
      const theirs = Object.keys(rows).filter((path) => (visits[path]?.by ?? 'seller') === by)
      // A browser remembers fifty steps.
      for (let from = 0; from < theirs.length; from += 40) {
        // Ids and slots start at 1 in each portion, since each gets a new page. With 95 paths the
        // loop takes 40, 40 and 15.
        const screens = theirs.slice(from, from + 40).map((path, i) => {
          return { id: i + 1, slot: i + 1, path, query: visits[path]?.query ?? {}, shop: '' }
        })
        // A guest gets a bare page of the browser, on which no account was signed in; the others
        // get a phone that belongs to their account.
        const page = await (by === 'guest' ? browser.newPage() : phoneOf(browser, made[by]))
        await walk(page, screens as SavedScreen[])
        await page.close()
      }
    }
  })
}

/**
 * An old or shared link leads to words, whoever opens it: others with all that the screen needs,
 * the seller, who saw it so above, with nothing.
 */
for (const by of ['buyer', 'seller', 'partner', 'staff', 'head'] as const) {
  test(`${by}: every screen says something that can be understood`, async ({
    browser,
    baseURL,
  }) => {
    // Twenty minutes in milliseconds, for a walk that can take in nearly all the routes within one
    // test.
    test.setTimeout(1_200_000)
    const made = await (world ??= makeWorld(baseURL!))
    const visits: Record<string, Visit<any>> = visitsIn(made)
    const opened = Object.keys(routes).flatMap((path) => {
      const { query = {}, by: whose } = visits[path] ?? {}
      // Where one signs in, nobody is who has done so.
      if (whose === 'guest') return []
      // pages/team/teamDetail has a query with an id: the buyer opens it with that id, the seller
      // with {}. A screen whose query is empty anyway is left out for the seller, because there is
      // nothing to take away from it.
      if (by !== 'seller') return [{ path, query }]
      return Object.keys(query).length ? [{ path, query: {} }] : []
    })
    // Three at a time: most of it is waiting.
    const lane = async () => {
      // The three lanes empty one shared list. splice takes a portion out in a single step with no
      // await in between, so no screen goes to two lanes. With 100 screens the portions are 40, 40
      // and 20; an empty one ends the lane.
      for (let part = opened.splice(0, 40); part.length; part = opened.splice(0, 40)) {
        const screens = part.map((one, i) => ({ ...one, id: i + 1, slot: i + 1, shop: '' }))
        const page = await phoneOf(browser, made[by])
        await walk(page, screens as SavedScreen[], unfinished)
        await page.close()
      }
    }
    await Promise.all([lane(), lane(), lane()])
  })
}

/** Taps whatever asks again until nothing does, and answers what then still lacks. */
async function comesBack(page: Page, answered: () => Promise<void>) {
  // Looks at screens that aren't inert, and at buttons whose whole name is one of the two phrases.
  // The locator searches anew at each count and click, so it follows the page as it changes.
  const again = page
    .locator('.screen:not([inert])')
    .getByRole('button', { name: /^(重新加载|加载失败，点击重试)$/ })
  // One that is asked while its screen slides in is lost under the address of the one before, too.
  for (let tries = 0; tries < 6 && (await again.count()); tries++) {
    // Six taps at most, so a screen that never recovers ends in a complaint instead of a loop.
    // answered has to finish before the next count, or a button about to vanish would be tapped
    // again.
    await again.first().click()
    await answered()
  }
  // What is returned is a list of complaints, empty when the screen is in order. A button that
  // still asks after the last try puts its own line before whatever unfinished finds.
  const left = await again.count()
  return [...(left ? ['asks again for ever'] : []), ...(await unfinished(page))]
}

// staff is missing from this row because no visit is made by staff, so the filter below would
// leave it nothing to open.
for (const by of ['buyer', 'seller', 'partner', 'head'] as const) {
  test(`${by}: each screen comes back after all that it reads was lost once`, async ({
    browser,
    baseURL,
  }) => {
    test.setTimeout(1_200_000)
    const made = await (world ??= makeWorld(baseURL!))
    const visits: Record<string, Visit<any>> = visitsIn(made)
    // Here each screen is opened by its own person with its full query, so what is still lacking
    // at the end points to the lost answers and not to a missing id.
    const opened = Object.keys(routes)
      .filter((path) => (visits[path]?.by ?? 'seller') === by)
      .map((path) => ({ path, query: visits[path]?.query ?? {} }))
    for (let part = opened.splice(0, 40); part.length; part = opened.splice(0, 40)) {
      const screens = part.map((one, i) => ({ ...one, id: i + 1, slot: i + 1, shop: '' }))
      const page = await phoneOf(browser, made[by])
      // Starts empty for each portion, together with its page, so what was lost in one portion can
      // be lost once more in the next.
      const lost = new Set<string>()
      await page.route('**/api/**', (route) => {
        const request = route.request()
        // The key joins the address of the page with that of the request up to its question mark.
        // Reading ?page=1 and then ?page=2 on one screen thus counts as one reading, and the
        // second passes; the same request from another screen is lost again.
        const reading = page.url() + request.url().split('?')[0]
        if (request.method() !== 'GET' || lost.has(reading)) return route.fallback()
        // Remembered before the abort, so the repeated request finds it and goes through. Requests
        // other than GET pass from the start, as the test is about reading.
        lost.add(reading)
        return route.abort()
      })
      await walk(page, screens as SavedScreen[], comesBack)
      await page.close()
    }
  })
}
