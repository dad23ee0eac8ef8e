/*
 * Builds a small world through the server's own API and returns the acts by which anna and ben
 * change their standing in it. companyLife first sets levels, hidden prices, partner and expert
 * terms, then puts the store below the company and founds a team. The acts share the sessions in
 * now, and most go through done, so that a refusal stops the test where it happens. After some
 * acts a test calls has to compare what the person sees and may do.
 */
import { peopleAt, signInAt, type Person } from './people'
import { payFromWallet } from './trading'

interface Server {
  origin: string
  people: ReturnType<typeof peopleAt>
  codeOf: (phone: string) => Promise<string>
  /**
   * Moves the server's clock forward, which codeFor needs between two codes.
   */
  moveClock: (milliseconds: number) => Promise<unknown>
}

export const shops = ['company', 'store'] as const
export type Shop = (typeof shops)[number]
/** What customers of the company pay at each level for goods of 199; stores have the last one. */
export const levels = { '2.1': '119', '2.2': '100', '1.1': '80' } as const
/**
 * Leaves out 1.1, which isn't given by decide: it goes to those below the company, with
 * addSubordinateUser.
 */
export type Level = '2.1' | '2.2'

/**
 * Throws the server's own message on any code but success, so a failed step can't pass unseen.
 */
const done = ({ code, msg }: { code: string; msg: string }) => {
  if (code !== '0000000') throw new Error(msg)
}
const goods = { products: 1, posts: 1, stock: 9000 }
/**
 * Needs money to spend, since becoming an expert and buying through staff are really paid for.
 */
const buys = { account: { shopType: '0' }, canSpend: 9000, follows: ['company', 'store'] }
const pictures = { type: 0, images: ['/media/a.jpg'], marketPrice: 88 }
/**
 * Acts that put a name of their own after the spread replace this one, as asksForPrices does.
 */
const form = { name: '林小满', phone: '13800000001', wechat: 'xiaoman', address: '杭州文三路1号' }

/**
 * A company that hides its prices, a store below it that does so too, and people with whom they deal:
 * all that may become of somebody there, and what they see, change and get.
 */
export async function companyLife(server: Server) {
  // The company follows anna and ben, and they follow both shops.
  const made = await server.people({
    company: { ...goods, account: { sysLevel: '0' }, follows: ['anna', 'ben'] },
    store: goods,
    anna: buys,
    ben: buys,
  })
  const { company, store } = made
  // The session that each has at present. isDismissed replaces one, so the acts must read it from
  // here and not from made.
  const now = { anna: made.anna, ben: made.ben }
  type Name = keyof typeof now
  const signIn = signInAt(server.origin)

  // Lets the company send a code to the person's phone and reads it back through codeOf. Each call
  // leaves the server's clock 31 seconds further on.
  const codeFor = async (who: Person) => {
    // Nobody gets two codes at once.
    await server.moveClock(31_000)
    done(await company.post('/api/loginApi/sendCode', { phone: who.phone, type: '4' }))
    return server.codeOf(who.phone)
  }
  // Sets all levels of one side at once, in the order of the discounts: ['6', '5'] on side 2 makes
  // 2.1 and 2.2. An empty discount gets an empty name.
  async function levelOf(side: '1' | '2', discounts: string[]) {
    const lists = discounts.map((discount) => {
      return { name: discount && `${discount}折`, discount, type: side, levelCode: '' }
    })
    done(await company.postJson('/api/companyApi/updateCompanyLevelConfig', { type: side, lists }))
  }
  const decide = async (who: Name, state: '2' | '3', levelCode = '') => {
    // An application may have been decided before, so all three states are searched for one by
    // that name. One that already stands as wished is passed over; if no other turns up, this ends
    // in the error below.
    for (const before of ['1', '2', '3'] as const) {
      const wish = { state: before, limit: 100 }
      const { data } = await company.get('/api/companyApi/doGetPurchasePriceApply', wish)
      const asked = data.list.find(({ name }) => name === who)
      if (!asked || (before === state && asked.levelCode === levelCode)) continue
      const decision = { id: asked.id, state, levelCode }
      return done(await company.post('/api/companyApi/processingApplications', decision))
    }
    throw new Error(`${who} hasn't asked for prices`)
  }

  // The discounts are tenths of the price: 199 at 6 is 119.4 and shows as 119, at 5 it is 99.5 and
  // shows as 100. The level 1.1 that the store gets further down is set here first, 79.6 shown as
  // 80.
  await levelOf('2', ['6', '5'])
  await levelOf('1', ['4'])
  for (const shop of [company, store]) {
    // Hides the first product, the one whose price has reads later.
    const hidden = { productIdList: shop.products[0]!.id, hide: true }
    done(await shop.post('/api/batchProductApi/batchUpdateProductHide', hidden))
    // Partnership costs nothing, so becomesPartner can apply with an empty password.
    const fee = { price: 0, agencyFee: 0, single: 0, num: 0, invitationReward: 0 }
    done(await shop.post('/api/storedValueApi/updateShopAgencyPriceSet', fee))
    done(await shop.post('/api/shoppingMall/setDistributionSwitch', { isOpen: true }))
    // The threshold of 20 is the price that becomesExpert pays; change both together.
    const programme = { thresholdAmount: 20, invitationReward: 0, commissionRate: 10 }
    const more = { id: '', couponNum: 0, isPush: false }
    done(await shop.post('/api/expertApi/editMyConfig', { ...programme, ...more }))
  }
  const phone = store.phone
  const below = { phone, code: await codeFor(store), level: '1.1' }
  done(await company.post('/api/companyApi/addSubordinateUser', below))

  const founding = { head: '/media/a.jpg', teamName: '杭州', description: '一起卖好货' }
  const rules = { publishPermission: 0, invitationPermission: 0 } as const
  done(await company.post('/api/teamApi/addTeam', { ...founding, ...rules }))
  const teams = await company.get('/api/teamApi/doGetMyTeamList', { type: '1' })
  // The company has founded just this one team, so the first in the list is it.
  const { teamId } = teams.data.list[0]!
  const inTeam = { teamId, queryType: '0' } as const

  const shopOf = { company, store }
  return {
    decide,
    levelOf,
    async asksForPrices(who: Name) {
      // Applies under the key anna or ben, because decide finds the application by that name.
      const wish = { ...form, name: who, companyId: company.id, message: '' }
      done(await now[who].post('/api/companyApi/applyToViewThePurchasePrice', wish))
    },
    async becomesPartner(who: Name, of: Shop) {
      const shop = shopOf[of]
      const wish = { ...form, shopUserId: shop.id, payType: '5', payPassword: '' } as const
      done(await now[who].post('/api/shoppingMall/distributorApplicationByCompany', wish))
      // Applying isn't enough: the shop has to agree. The application just made is taken from the
      // head of the list.
      const { data } = await shop.get('/api/shoppingMall/doGetApplicationRecord')
      const decision = { applicationId: data.list[0]!.id, applicationState: '2' } as const
      done(await shop.post('/api/shoppingMall/examineDistributionApplication', decision))
    },
    async becomesExpert(who: Name, of: Shop) {
      const wish = { ...form, shopId: shopOf[of].id, payType: '4', payPassword: '123456' } as const
      // Paid at once with the wallet's password; unlike a partner, an expert needs no consent from
      // the shop here.
      done(await now[who].post('/api/expertApi/becomeExpert', { ...wish, price: 20 }))
    },
    /** Sells goods of their own, or those of others again. */
    async turns(who: Name, shopType: '1' | '2') {
      done(await now[who].post('/api/shoppingMall/shopTypeSwitch', { shopType }))
    },
    async isHired(who: Name) {
      const terms = { commissionType: '1', proportion: '5', rebate: '' } as const
      const about = { department: '销售部', dateEntry: '2027-01-01', staffName: who, password: '' }
      // The code goes to the phone of the person hired, so it has to be fetched before the company
      // can add them.
      const proof = { phone: now[who].phone, code: await codeFor(now[who]) }
      done(await company.post('/api/companyApi/addStaffUser', { ...terms, ...about, ...proof }))
    },
    async isDismissed(who: Name) {
      done(await company.post('/api/companyApi/deleteStaffUser', { staffId: now[who].id }))
      // Signs in anew, and later acts and has go on with that session.
      now[who] = await signIn(now[who])
    },
    async comesBelow(who: Name) {
      const wish = { phone: now[who].phone, code: await codeFor(now[who]), level: '1.1' }
      done(await company.post('/api/companyApi/addSubordinateUser', wish))
    },
    async isReleased(who: Name) {
      done(await company.post('/api/companyApi/deleteUserLevel', { userId: now[who].id }))
    },
    /** Somebody buys the company's goods through its staff. */
    async sellsFor(who: Name, buyer: Name) {
      // The buyer first visits the member of staff, then orders in their name.
      const front = { interviewee: now[who].id, type: '2' } as const
      done(await now[buyer].post('/api/friendsApi/addPopularity', front))
      const { id: productId, skus } = company.products[0]!
      const wish = { productId, staffId: now[who].id, list: [{ skuId: skus[0]!.id, num: 1 }] }
      const order = await now[buyer].postJson('/api/mallOrderApi/orderSubmit', wish)
      // Not left to done, as the order's id is needed for paying: without data there is nothing to
      // pay.
      if (!order.data) throw new Error(order.msg)
      done(await payFromWallet(now[buyer], order.data.orderId))
    },
    async joins(who: Name) {
      const { data } = await company.get('/api/shareApi/doGetInvitation', { teamId })
      const { code } = await now[who].post('/api/shareApi/joinGroup', { teamId, key: data.key })
      // Answers instead of throwing, so that a test can expect somebody to be turned away.
      return code === '0000000'
    },
    async leavesTeam(who: Name) {
      done(await now[who].post('/api/teamApi/exitTeam', { teamId }))
    },
    async isRemoved(who: Name) {
      const deletedUserIds = [now[who].id]
      done(await company.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds }))
    },
    async isAdded(who: Name) {
      const list = [{ id: now[who].id, name: who }]
      done(await company.postJson('/api/teamChatApi/addTeamChatPeople', { teamId, list }))
    },
    async publishes(who: Name, content: string, jurisdiction: '0' | '1') {
      const post = { ...pictures, content, jurisdiction, teamIds: [teamId] }
      const reply = await now[who].postJson('/api/productAlbumApi/addProduct', post)
      done(reply)
      // The id that changes takes to edit this post.
      return reply.data.productId
    },
    async changes(who: Name, id: string, content: string, jurisdiction: '0' | '1') {
      const post = { ...pictures, content, jurisdiction }
      done(await now[who].postJson('/api/productAlbumApi/editProduct', { ...post, id }))
    },
    async bars(who: Name, on: boolean) {
      const path = on ? 'addBlacklist' : 'deleteBlacklist'
      done(await company.post(`/api/friendsApi/${path}`, { friendId: now[who].id }))
    },
    /** Makes a group with the company; answers whether that came along. */
    async drawsIn(who: Name) {
      // Compares the number of the company's groups before and after. The reply to the request is
      // ignored on purpose, as a refusal shows in the count as well.
      const groups = async () =>
        (await company.get('/api/teamChatApi/doGetMyTeamChatList')).data.list.length
      const before = await groups()
      await now[who].postJson('/api/teamChatApi/addTeamChat', { list: company.id })
      return (await groups()) > before
    },

    /** What somebody sees, changes and gets. */
    async has(who: Name) {
      const one = now[who]
      // The price of the first product in the shop as this person gets it: their lower price where
      // there is one, else the ordinary one.
      const price = async (shop: Person) => {
        const front = { shopUserId: shop.id }
        const { data } = await one.get('/api/shoppingMall/doGetProductList', front)
        return data.list[0]!.lowerPrice || data.list[0]!.price
      }
      const look = { productAlbumId: company.posts[0]!.id }
      const post = await one.get('/api/productAlbumApi/doGetProductAlbumDetailByApp', look)
      // More than a look: if the person may do it, the product's state is really set by calling
      // has.
      const shelf = { shopProId: company.products[0]!.id, state: '1' } as const
      // A refusal becomes false and an empty team an empty list, so the two can be told apart. The
      // contents are sorted, and tests needn't know their order.
      const team = await one.get('/api/teamApi/doGetTeamProductList', inTeam)
      const buyers = { queryType: 0, limit: 50 }
      // Somebody who gets no data counts as having no customers; the same goes for visitors.
      // Beyond 50 customers the count would stand still.
      const customers = await one.get('/api/shoppingMall/doGetTransactionClientList', buyers)
      // Wide enough to hold visits made after the clock was moved.
      const visits = {
        type: '2',
        timeType: '',
        startTime: '2020-01-01',
        endTime: '2099-12-31',
      } as const
      const visitors = await one.get('/api/shopDataApi/doGetVisitor', visits)
      return {
        company: await price(company),
        store: await price(store),
        album: post.data.priceList.at(-1)!.price,
        /** Puts the company's goods on the shelf, or takes them off. */
        changes: (await one.post('/api/shoppingMall/updateProductState', shelf)).code === '0000000',
        team: team.code === '0000000' && team.data.list.map(({ content }) => content).toSorted(),
        customers: customers.data?.list.length ?? 0,
        visitors: visitors.data?.list.length ?? 0,
      }
    },
  }
}
