/*
 * Checks that a form filled from an old reading is refused instead of undoing what was saved
 * meanwhile. The first test walks through the operations and holds those without a guard against
 * the list written down before it. The table of cases then plays two windows of one person: both
 * read, one saves, and the other must be told to open the form again. The remaining tests draw the
 * borders, namely which changes make an open form old, how a saving with a lost answer is
 * repeated, and which differences between two readings count. The tests that save make their own
 * people on the one server started at the top.
 */
import { expect, test } from 'vitest'
import { id as idField, me, mine } from '@contract/fields'
import { get } from '@contract/operation'
import { replyCodes } from '@contract/reply'
import { groupOf, joinBy } from '../../tests/chatPhone'
import { screensAt } from '../../tests/openForms'
import type { Person } from '../../tests/people'
import { testServer } from '../../tests/server'
import { billed, ordered } from '../../tests/trading'

const { origin, people } = await testServer()
/**
 * Loaded by import() because a static import would be evaluated before testServer has run.
 */
const { operations } = await import('./api')
const { agree, sightOf } = await import('./sights')

/** They save several fields, and still undo nothing that others have saved meanwhile. */
const unguarded = {
  'a step, for which the state decides': [
    'afterSaleApi/afterSaleReturnGoods',
    'afterSaleApi/reviewAfterSalesApplication',
    'companyApi/processingApplications',
    'demandGoodsOrderApi/confirmDeliverGoods',
    'mallOrderApi/cancelOrder',
    'mallOrderApi/closeOrderBySeller',
    'mallOrderApi/deliverGoodsOrder',
    'orderApi/closeMyOrder',
    'orderApi/deletedOrder',
    'orderApi/deliverGoodsOrder',
    'teamChatApi/examineApplyJoinGroup',
  ],
  'one choice or one number, made anew and whole': [
    'demandGoodsOrderApi/updateReceivingAddress',
    'labelApi/updateUserSize',
    'mallOrderApi/modifyOrderAmount',
    'mallOrderApi/updateOrderLogisticNumber',
    'orderApi/addOrderProductSkuUpdate',
    'orderApi/updateLogistics',
    'orderApi/updateOrderAmount',
    'orderApi/updateOrderAmountV2',
    'orderApi/updateOrderDetailSku',
    'shopCarApi/updateShopCar',
    'shoppingMall/updateShopCar',
    'userInfoApi/updateReceivingDefault',
    'shoppingMall/shopTypeSwitch',
  ],
  'the same for many, whatever each of them was': [
    'batchProductApi/batchProductLabel',
    'batchProductApi/batchSyncTeam',
    'batchProductApi/batchUpdateProductColorAndSize',
    'batchProductApi/batchUpdateProductHide',
    'batchProductApi/batchUpdateProductHot',
    'batchProductApi/batchUpdateProductJurisdiction',
    'spaceAlbumApi/moveSpaceAlbumProduct',
    'spaceAlbumApi/moveSpaceAlbumToShop',
  ],
  'something new': [
    'chatApi/doGetChatObject',
    'moneyApi/balanceRecharge',
    'orderApi/findParcels',
    'orderApi/paySharedOrder',
    'productAlbumApi/addProduct',
    'shoppingMall/addProduct',
    'pushApi/keepSubscription',
    'shoppingMall/v2/rechargeDistributionGoods',
    'userInfoApi/openCertificates',
    'userInfoApi/openOnlineCollection',
  ],
  'a sign-in, or what proves a phone for it': [
    'loginApi/forgetPasswordCheckCode',
    'loginApi/logOut',
    'loginApi/registerCheckCode',
    'loginApi/updateAccountType',
    'loginApi/updateBindingPhoneFour',
    'loginApi/updateBindingPhoneTwo',
    'loginApi/wxBindingPhone',
    'loginApi/wxLogin',
    'moneyApi/wxBindingOpenId',
    'shoppingMall/forgetPasswordCheckCode',
    'shoppingMall/forgetPasswordSetPassword',
  ],
  'sends only what was changed': ['labelApi/updateLabel', 'shopProductApi/updateSpecsName'],
  'compares by itself': [
    'companyApi/updateCompanyLevelConfig',
    'dravikApi/updateOrder',
    'openOrderApi/updateOrder',
  ],
}

// Fails in both directions: a new operation without a guard is missing from the list, and a listed
// one that has since been guarded, renamed or removed is left over there.
test('an operation that saves a form says by which reading it was filled', () => {
  const found = [...operations].flatMap(([path, { operation, edits }]) => {
    const { verb, options, fields } = operation
    // What says whose record or which one is meant is no part of the form. It is recognised by
    // being the very value from the contract, so a field that is merely called id still counts.
    const names = Object.keys(fields).filter((name) => ![me, mine, idField].includes(fields[name]))
    // One of the four is enough. A field called version counts by being there, whatever it holds.
    const isGuarded = edits || options.once || options.reads || 'version' in fields
    // With a single field left, no old value of another can travel along. An operation that takes
    // an id and one name counts one field here and is passed over, while an id with a name and a
    // price counts two and needs a guard or a place in the list.
    return verb !== 'get' && names.length > 1 && !isGuarded ? [path] : []
  })
  // Both sides are sorted, so the groups above may stand in any order, but a path written into two
  // of them makes the lists unequal.
  expect(found.toSorted()).toEqual(Object.values(unguarded).flat().toSorted())
})

/**
 * Two screens for one person stand for two windows, each with its own reading. What a person sends
 * directly, as with seller.post, goes past them and names no reading.
 */
const screen = screensAt(origin, operations)

interface Case {
  /** The reading that fills the form, and the operation that saves it. */
  read: [path: string, fields: object]
  save: string
  /**
   * Handed on to ask, for savings that take their form as JSON.
   */
  json?: boolean
  /** The form as it goes back, out of what was read. */
  formOf: (read: any) => object
  /** What the first one changes, the second one doesn't know of, and the record shows afterwards. */
  first: object
  /**
   * Must name other fields than first does. Then whatever a late saving would do to the fields of
   * first comes from the old reading alone, and not from a wish of the second window.
   */
  second: object
  shown: (read: any) => unknown
  stands: unknown
}

const picture = '/media/a.jpg'
const period = { startTime: '2020-01-01 00:00:00', endTime: '2040-01-01 00:00:00' }
/**
 * Only the end moves, and the start of 2020 stays, so the time remains a proper span that is
 * already past.
 */
const over = { endTime: '2021-01-01 00:00:00' }

/**
 * The key becomes the title of the test. Each function makes its record first, since the ids are
 * known only afterwards, and returns the rest as data for the shared test below. As it runs inside
 * that test, a failing preparation fails only its own case.
 */
const cases: Record<string, (who: Person, other: Person) => Promise<Case>> = {
  async 'who may look at the dealers no more isn’t let in again with another name'(who) {
    const viewer = { type: '2', name: '小雅', phone: '13900000022', label: '代理' } as const
    const entry = { ...viewer, ...period, jurisdiction: '1', provinces: '浙江' } as const
    await who.post('/api/regionUserApi/addRegionUser', entry)
    const { data } = await who.get('/api/regionUserApi/doGetUserList', { type: '2' })
    // Found again by the phone, as the answer to adding isn't used. If nobody was added, taking
    // the id apart throws here and the case stops before it compares anything.
    const { id } = data.list.find(({ phone }) => phone === entry.phone)!
    return {
      read: ['regionUserApi/doGetUserDetail', { id }],
      save: 'regionUserApi/updateRegionUser',
      // The user goes back whole, and with it the end in 2040. Let through, the new name of the
      // second window would reopen what the first one had closed in 2021.
      formOf: ({ user }) => ({ ...user, id }),
      first: over,
      second: { name: '小雅二' },
      shown: ({ user }) => [user.name, user.endTime],
      stands: ['小雅', over.endTime],
    }
  },
  async 'a space keeps the question that it was given'(who) {
    const space = { cover: picture, albumName: '样衣', introduce: '', jurisdiction: '0' } as const
    const plain = { ...space, question: '', answer: '', spaceAlbumId: '' }
    await who.post('/api/spaceAlbumApi/addSpaceAlbum', plain)
    const { data } = await who.get('/api/spaceAlbumApi/doGetUserSpaceAlbumList')
    const { spaceAlbumId } = data.list[0]!
    return {
      read: ['spaceAlbumApi/doGetSpaceAlbumInfo', { spaceAlbumId }],
      save: 'spaceAlbumApi/updateSpaceAlbum',
      // The reading wins over plain, which only fills in the fields that the reading leaves out.
      formOf: (read) => ({ ...plain, ...read }),
      first: { jurisdiction: '2', question: '几号？', answer: '八' },
      second: { introduce: '新款' },
      shown: ({ jurisdiction, question }) => [jurisdiction, question],
      stands: ['2', '几号？'],
    }
  },
  async 'a price that fans may see no more stays hidden'(who) {
    const group = { groupName: '老客', friendIds: '', pricePermissions: '1,3', type: '2' } as const
    await who.postJson('/api/friendsApi/addGroupNameJson', group)
    const { data } = await who.get('/api/friendsApi/doGetMyGroupList', { type: '2' })
    const { groupId } = data.list.find(({ groupName }) => groupName === '老客')!
    return {
      read: ['friendsApi/jumpGroupSetting', { groupId, type: '2' }],
      save: 'friendsApi/updateGroupInfoJson',
      json: true,
      // The group begins with '1,3' and the first window leaves '1'. A second form made from the
      // old reading still carries '1,3' beside its new name and would bring the 3 back.
      formOf: ({ groupName, pricePermissions }) => ({
        groupId,
        groupName,
        pricePermissions,
        friendIds: '',
      }),
      first: { pricePermissions: '1' },
      second: { groupName: '老客户' },
      shown: ({ groupName, pricePermissions }) => [groupName, pricePermissions],
      stands: ['老客', '1'],
    }
  },
  async 'a post that was closed to strangers stays closed'(who) {
    // There is one because the shared test creates its seller with a post.
    const { id } = who.posts[0]!
    return {
      read: ['productAlbumApi/jumpUpdateProductAlbum', { productAlbumId: id, addPrice: 0 }],
      save: 'productAlbumApi/editProduct',
      json: true,
      // Only the text and the jurisdiction come from the reading. The type and the picture are the
      // same in both forms, so they can't be what the refusal is about.
      formOf: ({ content, jurisdiction }) => ({
        id,
        content,
        jurisdiction,
        type: 0,
        images: picture,
      }),
      first: { jurisdiction: 1 },
      second: { content: '新到' },
      // The forms may carry a number, as first does with 1, while stands holds text, so the value
      // is turned into text before the two are compared.
      shown: ({ jurisdiction, content }) => [String(jurisdiction), content],
      stands: ['1', who.posts[0]!.content],
    }
  },
  async 'the address that a buyer has chosen stays on the order'(who, other) {
    // Here the second person is needed, because the order arises between the two of them.
    const { orderId } = await billed(who, other.phone)
    return {
      read: ['orderApi/doGetOrderDetailByDelivery', { orderId }],
      save: 'orderApi/updateOrderDetail',
      formOf: (read) => ({ ...read, orderId }),
      first: { receivingName: '王老板', receivingPhone: '13900000000', receivingAddress: '沈阳' },
      second: { shipperName: '仓库' },
      // Both halves matter: the buyer's name must have arrived with the first form, and the
      // shipper's name out of the refused one must not.
      shown: ({ receivingName, shipperName }) => [receivingName, shipperName],
      stands: ['王老板', ''],
    }
  },
  async 'who wrote to an old WeChat account isn’t led there again'(who) {
    const card = { wechat: 'xiaoman', wechatImage: picture }
    await who.post('/api/userInfoApi/updateMyWechat', { ...card, wechatAccount: card.wechat })
    return {
      read: ['userInfoApi/doGetUserContactInformation', { userId: who.id }],
      save: 'userInfoApi/updateMyWechat',
      // The reading says wechat where the saving wants wechatAccount. Therefore first changes
      // wechatAccount, and shown looks for the result under wechat.
      formOf: ({ wechat, wechatImage }) => ({ wechatAccount: wechat, wechatImage }),
      first: { wechatAccount: 'xiaoman2' },
      second: { wechatImage: '/media/b.jpg' },
      shown: ({ wechat, wechatImage }) => [wechat, wechatImage],
      stands: ['xiaoman2', picture],
    }
  },
  async 'two windows don’t undo each other’s bonus'(who) {
    return {
      read: ['storedValueApi/doGetShopStoredValueDetail', { shopId: who.id }],
      save: 'storedValueApi/updateShopStoredValueDetail',
      // The prices are fixed here and not taken from the reading. The first window sends 300 and
      // 10, the second 500 and 30; had the second gone through, the record would show 500 and 30
      // instead of 300 and 10. They are sent as numbers and come back as text.
      formOf: ({ openRecharge }) => ({ openRecharge, rechargePrice: 300, givePrice: 30 }),
      first: { givePrice: 10 },
      second: { rechargePrice: 500 },
      shown: ({ rechargePrice, givePrice }) => [rechargePrice, givePrice],
      stands: ['300', '10'],
    }
  },
}

test.each(Object.entries(cases))('%s', async (_, prepare) => {
  // New people for each case, so that no record of another case is in the way. The one with the
  // space depends on it, as it takes the first of the list.
  const { seller, other } = await people({ seller: { posts: 1, mapOf: '云裳' }, other: {} })
  const { read, save, json, formOf, first, second, shown, stands } = await prepare(seller, other)
  // The same person in both, so a refusal can't come from a lack of rights.
  const [here, there] = [screen(seller), screen(seller)]
  const opened = await here.ask(...read)
  // Has to happen before the first saving. Read after it, this window would be up to date and its
  // late form would rightly pass.
  await there.ask(...read)
  expect(await here.ask(save, { ...formOf(opened.data), ...first }, json)).toMatchObject({
    code: replyCodes.done,
  })
  // Still built from what was read before the first saving, just as a window left open would do.
  const late = await there.ask(save, { ...formOf(opened.data), ...second }, json)
  expect([late.code, late.msg]).toEqual([
    replyCodes.overtaken,
    '其他人刚刚修改了，请重新打开后再修改',
  ])
  // Serves twice: it shows what the record holds after the refusal, and it brings this window up
  // to date for the savings below.
  const now = await there.ask(...read)
  expect(shown(now.data)).toEqual(stands)
  // Opened again it is saved, and so is what follows on the same screen.
  for (const _again of [1, 2])
    expect((await there.ask(save, { ...formOf(now.data), ...second }, json)).msg).toBe('操作成功')
})

test.each([
  ['jumpGroupSetting', 'updateGroupInfoJson', true, true],
  ['jumpGroupAddUser', 'updateGroupUser', false, false],
])(
  'who begins to follow makes no form old that %s has filled',
  async (read, save, json, isDefault) => {
    const { seller, fan } = await people({ seller: {}, fan: {} })
    const form = screen(seller)
    const made = { groupName: '老客', friendIds: '', pricePermissions: '1', type: '2' } as const
    await seller.postJson('/api/friendsApi/addGroupNameJson', made)
    const { data } = await seller.get('/api/friendsApi/doGetMyGroupList', { type: '2' })
    const own = data.list.find(({ groupName }) => groupName === made.groupName)!
    // The default group goes by the seller's own id. The group made above is then left unused, but
    // it is made in both runs so that they differ in nothing else.
    const group = { groupId: isDefault ? seller.id : own.groupId, type: '2' }
    await form.ask(`friendsApi/${read}`, group)
    // Falls between reading and saving, where a change that counts would make the form old.
    await fan.post('/api/friendsApi/followUser', { friendUserId: seller.id })
    const typed = { ...group, groupName: '新客', friendIds: '', pricePermissions: '1' }
    expect((await form.ask(`friendsApi/${save}`, typed, json)).msg).toBe('操作成功')
  },
)

test('who joins a group makes no list of its muted members old', async () => {
  const { anna, ben, cleo } = await people({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
  })
  // Only ben is in the group when the form is read; cleo joins afterwards.
  const teamId = await groupOf(anna, ben)
  const form = screen(anna)
  await form.ask('teamApi/doGetTeamPeopleList', { teamId, isDelete: '0', queryName: '' })
  expect((await joinBy(anna, cleo, teamId)).msg).toBe('操作成功')
  const mute = (list: string[]) => form.ask('teamChatApi/updateTeamChat', { teamId, list }, true)
  // Passes although the group has one member more than the form knew of.
  expect((await mute([ben.id])).msg).toBe('操作成功')
  // Sent past the screen, so the form still takes ben for the muted one. This time the muted
  // members themselves have changed, and the next saving must be refused. Without this step the
  // test would also pass if the list were not guarded at all.
  await anna.postJson('/api/teamChatApi/updateTeamChat', { teamId, list: [cleo.id] })
  expect((await mute([])).code).toBe(replyCodes.overtaken)
})

test('whatever changes goods makes their open editor old, but for what is sold of them', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: { canSpend: 9000 } })
  const { id, skus } = seller.products[0]!
  const one = { productIdList: id }
  // One entry for each size and not for each sku: red M, blue M and red L give M and L, both at
  // 88.
  const zone = [...new Set(skus.map(({ size }) => size))].map((size) => ({ size, price: '88' }))
  // What is done while the editor stands open, each with the message that its next saving must
  // get. The sale comes first, so that the one saving that passes lies before the two that are
  // refused.
  const deeds: [string, () => Promise<unknown>][] = [
    ['操作成功', () => ordered(buyer, seller)],
    [
      '其他人刚刚修改了，请重新打开后再修改',
      () =>
        seller.postJson('/api/shoppingMall/addShopDiscountProductA', { shopProId: id, list: zone }),
    ],
    [
      '其他人刚刚修改了，请重新打开后再修改',
      () =>
        seller.post('/api/batchProductApi/batchProductContent', {
          ...one,
          type: '1',
          content: '现货',
        }),
    ],
  ]
  const editor = screen(seller)
  for (const [msg, change] of deeds) {
    // Read anew in each round, so that only the deed of this round can make the editor old.
    const { data } = await editor.ask('shoppingMall/jumpEditProduct', { shopProductId: id })
    await change()
    const form = { id, content: '新到', images: picture, marketPrice: data.marketPrice }
    expect((await editor.ask('shoppingMall/editProduct', form, true)).msg).toBe(msg)
  }
  const { data } = await seller.get('/api/shoppingMall/jumpEditProduct', { shopProductId: id })
  // The traces of all three rounds: the saving after the sale wrote 新到, the discount set 88, and
  // the batch put 现货 in front of the text. The two refused forms would have brought back 新到 alone.
  expect([data.priceType, data.price, data.content]).toEqual(['2', '88', '现货新到'])
})

test('a new name for a category or a group makes no open editor old', async () => {
  const { seller } = await people({ seller: { posts: 1, products: 1 } })
  await seller.post('/api/labelApi/addLabel', { labelName: '女装', labelLevel: '1' })
  const labels = async () =>
    (await seller.get('/api/labelApi/doGetLabelList', { userId: seller.id })).data.labelList
  const parentId = (await labels())[0]!.labelId
  await seller.post('/api/labelApi/addLabel', { labelName: '裙子', labelLevel: '2', parentId })
  // The second level hangs inside the first: the only category at the top holds the only one below
  // it.
  const { labelId } = (await labels())[0]!.labelList[0]!
  const group = { groupName: '老客', friendIds: '', pricePermissions: '1', type: '2' } as const
  await seller.postJson('/api/friendsApi/addGroupNameJson', group)
  const groups = await seller.get('/api/friendsApi/doGetMyGroupList', { type: '2' })
  const { groupId } = groups.data.list.find(({ groupName }) => groupName === '老客')!

  const [post, product] = [seller.posts[0]!, seller.products[0]!]
  const one = { content: '新到', images: picture, labelList: [labelId] }
  // Ties the post to the group, as the label ties both post and product to the category, so that
  // the names have a way into what the editors read.
  const seenBy = { jurisdiction: '2', groupList: [{ groupId }] }
  // These use editor before it is declared, which works because they are called only after that
  // line has run.
  const save = {
    post: () =>
      editor.ask('productAlbumApi/editProduct', { ...one, ...seenBy, id: post.id, type: 0 }, true),
    product: () => editor.ask('shoppingMall/editProduct', { ...one, id: product.id }, true),
  }
  const editor = screen(seller)
  await editor.ask('productAlbumApi/jumpUpdateProductAlbum', { productAlbumId: post.id })
  await editor.ask('shoppingMall/jumpEditProduct', { shopProductId: product.id })
  // The first round saves before any new name and ties the records to category and group. The
  // second saves after both were renamed to a, and that is the proof; the renaming to b is
  // followed by no saving.
  for (const name of ['a', 'b']) {
    expect((await save.post()).msg).toBe('操作成功')
    expect((await save.product()).msg).toBe('操作成功')
    await seller.post('/api/labelApi/updateLabel', { labelId, labelName: name })
    await seller.post('/api/friendsApi/updateGroupName', { groupId, groupName: name })
  }
})

const offer = 'storedValueApi/updateShopStoredValueDetail'
const bonus = (givePrice: number) => ({ openRecharge: 1, rechargePrice: 300, givePrice })

test('a saving whose answer was lost stands in the way of nobody who made it', async () => {
  const { seller } = await people({ seller: {} })
  const read = ['storedValueApi/doGetShopStoredValueDetail', { shopId: seller.id }] as const
  const [here, there] = [screen(seller), screen(seller)]
  // Both read before anything is saved, so they begin with the same reading.
  for (const one of [here, there]) await one.ask(...read)
  // What comes back stands for the attempt and is handed to again, by which the repetition is
  // known as the same saving and not as a new one.
  const lost = await here.askInVain(offer, bonus(10))
  expect((await here.again(offer, bonus(10), lost)).msg).toBe('操作成功')
  // Corrected after the lost answer it is another wish.
  expect((await here.ask(offer, bonus(20))).msg).toBe('操作成功')
  // This window still has the reading from before 10 and 20. The leniency is for whoever made the
  // saving, so here the refusal stays.
  expect((await there.ask(offer, bonus(30))).code).toBe(replyCodes.overtaken)
  // Apps from before the update say nothing of what they have read.
  expect((await seller.post(`/api/${offer}`, bonus(40))).msg).toBe('操作成功')
})

test('what a reading has since the update makes no open form old', () => {
  // Stock is declared as moving, so a sale between two readings, from 5 to 4, makes no difference.
  const reading = get({}, undefined, { moving: ['stock'] })
  const sight = (data: unknown) => sightOf(reading, data)
  const before = sight({ name: '红', list: [{ price: '1' }], stock: 5 })
  // Each pair holds a later reading and whether it still agrees with the first. New fields are
  // allowed, also inside a list, but a changed value or an entry more or fewer is not, even if the
  // added entry equals the one before it.
  const ways: [object, boolean][] = [
    [{ name: '红', list: [{ price: '1', unit: '件' }], since: '今天', stock: 4 }, true],
    [{ name: '黑', list: [{ price: '1' }], stock: 5 }, false],
    [{ name: '红', list: [{ price: '2' }], stock: 5 }, false],
    [{ name: '红', list: [], stock: 5 }, false],
    [{ name: '红', list: [{ price: '1' }, { price: '1' }], stock: 5 }, false],
  ]
  // The older sight goes first, since it is the later one that may have more fields.
  expect(ways.map(([data]) => agree(before, sight(data)))).toEqual(ways.map(([, same]) => same))
})
