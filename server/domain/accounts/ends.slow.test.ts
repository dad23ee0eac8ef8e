/*
 * Plays random lives of two shops and two buyers against a test server, and looks for the first
 * thing that goes wrong. Numbers choose the deeds; after each one that was done, a small model of
 * who works, sells or pays for whom is brought up to date and compared with what the server tells
 * everybody. When the deeds are over, all open orders are settled, all four leave, and neither an
 * account nor a balance of theirs may remain. A life returns the story with its fault as text, or
 * undefined when all went well.
 */
import { and, eq, inArray, ne, or } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { faultsInBooks } from '../../../tests/books'
import { groupOf } from '../../../tests/chatPhone'
import { becomeExpert, becomePartner, form, openToAll, storeValue } from '../../../tests/joining'
import { parting } from '../../../tests/parting'
import { signInAt, type Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billFor,
  billed,
  callerOf,
  closeOrder,
  ordered,
  orderFromAlbum,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'
import { findFault } from '../../../tests/trials'

const { db, people, origin, codeOf } = await testServer()
/**
 * These modules are loaded after testServer has finished. A static import would be evaluated
 * before the first statement of the file, and so before the server is there.
 */
const { day, moveClock } = await import('../../clock')
const { account, balance, partnership, shopOrder } = await import('../../db/schema')
const { runJobs } = await import('../../jobs')
const { receive: hearMessage } = await import('../chat/messages')
const { topUpWallet } = await import('../wallet/wallet')
const { empty, leave } = await parting(db)

const signIn = signInAt(origin)

interface Reply {
  code: string
  data?: unknown
}
/** Done, and not only answered: a shop with open orders stays as it is. */
const isDone = (reply: unknown) => {
  // A missing reply counts as not done. So does a reply with the good code and a state other than
  // 0: { code: '0000000', data: { state: 1 } } is an answer, but nothing has changed yet.
  const { code, data } = (reply ?? {}) as Reply
  return code === '0000000' && !(data as { state?: number } | undefined)?.state
}

/**
 * The shop is the one dealt with and the guest the one who deals with it. The third is a buyer who
 * is not the guest, needed where goods pass from the shop through the guest to somebody else.
 */
type Deed = (shop: Person, guest: Person, other: Person) => Promise<unknown>

const goods = { products: 1, posts: 1, stock: 900 }
/**
 * The names under follows are the keys under which livesOf makes the two shops, so they have to
 * change together.
 */
const buys = { account: { shopType: '0' }, canSpend: 2000, follows: ['company', 'seller'] }

async function openCompany(company: Person) {
  for (const type of ['1', '2'] as const) {
    const lists = [{ name: '一级', discount: '5', type, levelCode: '' }]
    await company.postJson('/api/companyApi/updateCompanyLevelConfig', { type, lists })
  }
}
/**
 * Moves the clock in small steps and runs the jobs after each, so that what falls due on different
 * days is not handled in one run at the end. For pass(16) the steps are 5, 5, 5 and 1 days.
 */
async function pass(days: number, step = 5) {
  for (let left = days; left > 0; left -= step) {
    moveClock(Math.min(step, left) * day)
    await runJobs(db)
  }
}
/**
 * Takes the order with the highest id between the two as the latest. Where there is none it gives
 * an empty id, so that the deed still goes to the server and gets its answer from there.
 */
async function lastOrder(shop: Person, guest: Person) {
  const between = and(eq(shopOrder.sellerId, shop.id), eq(shopOrder.buyerId, guest.id))
  const orders = await db.select().from(shopOrder).where(between).orderBy(shopOrder.id)
  return orders.at(-1)?.id ?? ''
}

/** What may begin, go on or end between a shop and somebody; what can't be is refused. */
const deeds: Record<string, Deed> = {
  orders: (shop, guest) => ordered(guest, shop),
  async buys(shop, guest) {
    await payFromWallet(guest, await ordered(guest, shop))
  },
  async paysFromGoodsMoney(shop, guest) {
    const orderId = await ordered(guest, shop)
    const wish = { orderId, paymentMethod: '8', payPassword: '123456', remark: '' } as const
    await guest.post('/api/mallOrderApi/orderPayment', wish)
  },
  ships: async (shop, guest) => ship(shop, await lastOrder(shop, guest)),
  receives: async (shop, guest) => receive(guest, await lastOrder(shop, guest)),
  wantsMoney: async (shop, guest) => askForMoney(guest, await lastOrder(shop, guest)),
  sendsBack: async (shop, guest) => askForMoney(guest, await lastOrder(shop, guest), 0, '2'),
  closes: async (shop, guest) => closeOrder(shop, await lastOrder(shop, guest)),
  bills: (shop, guest) => billFor(guest, shop),
  billsWhatWasPaid: (shop, guest) => billed(shop, '', { buyId: guest.id, isPay: 1 }, 1),
  billsWhatWasSent: (shop, guest) => billed(shop, '', { buyId: guest.id, isDeliver: 1 }, 1),
  settlesOutside: (shop, guest) => orderFromAlbum(guest, shop, { num: 1 }),
  async collects(shop, guest) {
    const orderId = await lastOrder(shop, guest)
    await shop.post('/api/orderApi/confirmCollectionOrder', { orderId })
  },
  /** Somebody buys the shop's goods from its partner, and perhaps wants the money back. */
  async sellsForTheShop(shop, guest, other) {
    const { id: shopProId, skus } = shop.products[0]!
    await guest.post('/api/shoppingMall/addAgentProduct', { shopProId })
    // The other buyer looks at the guest's front, not at the shop's. If nothing is on it, list[0]
    // is undefined and reading from it throws a TypeError, which isFault takes for a deed that did
    // nothing.
    const front = { shopUserId: guest.id }
    const { data } = await other.get('/api/shoppingMall/doGetProductList', front)
    const made = await other.postJson('/api/mallOrderApi/orderSubmit', {
      productId: data.list[0]!.shopProductId,
      list: [{ skuId: skus[0]!.id, num: 1 }],
    })
    const { orderId } = made.data
    await payFromWallet(other, orderId)
    // The goods come from the shop, though they were bought on the guest's front, so the shop is
    // the one to ship.
    await ship(shop, orderId)
    await receive(other, orderId)
    // The id decides instead of a random draw: order 7 asks for its money back (7 % 3 is 1), order
    // 9 does not.
    if (Number(orderId) % 3) await askForMoney(other, orderId)
  },
  paysAhead: (shop, guest) => storeValue(guest, shop),
  wantsToSell: (shop, guest) => becomePartner(guest, shop),
  async isAdmitted(shop, guest) {
    const between = and(eq(partnership.supplierId, shop.id), eq(partnership.partnerId, guest.id))
    const asked = and(between, eq(partnership.state, 'asked'))
    // Only an application that still waits can be admitted. Without one the default gives an empty
    // id, and the destructuring doesn't throw.
    const [{ id } = { id: '' }] = await db.select().from(partnership).where(asked)
    const decision = { applicationId: id, applicationState: '2' } as const
    return shop.post('/api/shoppingMall/examineDistributionApplication', decision)
  },
  wantsToSellAndPaysOutside: (shop, guest) => becomePartner(guest, shop, '5'),
  async isCredited(shop, guest) {
    const between = and(eq(partnership.supplierId, shop.id), eq(partnership.partnerId, guest.id))
    // The state is not looked at here, so a credit is also tried where the guest has applied and
    // was not admitted yet.
    const [{ id } = { id: '' }] = await db.select().from(partnership).where(between)
    const credit = { distributorId: id, price: 300, goodsPrice: 300, agencyFee: 0 }
    return shop.post('/api/shoppingMall/v2/rechargeDistributionGoods', credit)
  },
  async isHired(shop, guest) {
    const { phone } = guest
    moveClock(61_000)
    await shop.post('/api/loginApi/sendCode', { phone, type: '4' })
    const terms = {
      commissionType: '1',
      proportion: '5',
      rebate: '',
      department: '销售部',
    } as const
    const about = { staffName: 'A01', password: '', dateEntry: '2027-01-01' }
    // The code has to be read after sendCode was answered, and for the same phone.
    const code = await codeOf(phone)
    return shop.post('/api/companyApi/addStaffUser', { ...terms, ...about, phone, code })
  },
  async isDismissed(shop, guest) {
    const reply = await shop.post('/api/companyApi/deleteStaffUser', { staffId: guest.id })
    // The new session is written into the same object. The maps of lives, fees and talks use that
    // object as their key, and would not find a new one.
    if (isDone(reply)) Object.assign(guest, await signIn(guest))
    return reply
  },
  becomesExpert: (shop, guest) => becomeExpert(guest, shop),
  asksForPrices: (shop, guest) =>
    guest.post('/api/companyApi/applyToViewThePurchasePrice', {
      ...form,
      companyId: shop.id,
      message: '',
    }),
  async comesBelow(shop, guest) {
    const { data } = await shop.post('/api/companyApi/createInvitation', { sysLevel: '1.1' })
    await guest.post('/api/companyApi/acceptInvitation', { code: data.code })
  },
  isReleased: (shop, guest) => shop.post('/api/companyApi/deleteUserLevel', { userId: guest.id }),
  meets: (shop, guest) => groupOf(shop, guest),
  sellsOwnGoods: (_, guest) =>
    guest.post('/api/shoppingMall/shopTypeSwitch', { shopType: '1', agreed: '' }),
  async sellsForOthers(_, guest) {
    const turn = (agreed: string) =>
      guest.post('/api/shoppingMall/shopTypeSwitch', { shopType: '2', agreed })
    // An empty text asks what the change would cost. If that alone already does it, this reply
    // counts; otherwise the question goes back word for word as the consent, and the second reply
    // counts.
    const asked = await turn('')
    return isDone(asked) ? asked : turn(asked.msg)
  },
  spends: (shop) => empty(shop),
  // Waiting gives no reply, so isDone is false for it and no life changes in the model.
  waits: () => pass(3, 1),
  waitsLong: () => pass(16),
  guestLeaves: (_, guest) => leave(guest),
  shopLeaves: (shop) => leave(shop),
}
/** What somebody is to the company and the seller, as all of them would tell it. */
interface Life {
  employer?: Person
  /** For whom they ever worked. */
  employers: Set<Person>
  /**
   * The shops whose goods they sell, seen from the partner. The list that a shop reads is gathered
   * the other way round, from everybody who has it in this set.
   */
  partnerOf: Set<Person>
  expertOf?: Person
  /**
   * Who is gone is no longer asked anything, but stays in the map, because a former employer still
   * finds them among its former staff.
   */
  isGone: boolean
}
/**
 * A function and not a constant, so that nobody shares their sets with somebody else.
 */
const beginning = (): Life => ({ employers: new Set(), partnerOf: new Set(), isGone: false })

/** What follows for the lives of those who took part, once a deed was done. */
function follow(lives: Map<Person, Life>, name: string, shop: Person, guest: Person) {
  const life = lives.get(guest)!
  const leavesAll = () => {
    life.partnerOf.clear()
    life.expertOf = undefined
  }
  // Takes one shop out of everybody else's life, the counterpart of leavesAll, which clears the
  // guest's own ties.
  const sellsNoMore = (one: Person) => {
    for (const [, other] of lives) {
      other.partnerOf.delete(one)
      if (other.expertOf === one) other.expertOf = undefined
    }
  }
  if (['isAdmitted', 'becomesPartner'].includes(name)) life.partnerOf.add(shop)
  if (name === 'becomesExpert') life.expertOf = shop
  // The present employer is one, while the set only grows. After a dismissal the first is cleared
  // and the second kept, which is how former staff are told from present staff.
  if (name === 'isHired') {
    life.employer = shop
    life.employers.add(shop)
  }
  if (name === 'isDismissed') life.employer = undefined
  if (name === 'sellsOwnGoods') leavesAll()
  // Its experts stay, and its partners have nothing to sell.
  if (name === 'sellsForOthers') for (const [, other] of lives) other.partnerOf.delete(guest)
  // For a deed other than the two leavings this lookup gives undefined, and the function ends
  // here.
  const gone = { guestLeaves: guest, shopLeaves: shop }[name]
  if (!gone) return
  Object.assign(lives.get(gone)!, { isGone: true, employer: undefined, expertOf: undefined })
  lives.get(gone)!.partnerOf.clear()
  sellsNoMore(gone)
}

/** A refusal is an answer, and who finds nothing does nothing; a server that fails is a fault. */
const isFault = (said: unknown) =>
  !(said instanceof TypeError) &&
  (/开小差/.test(String(said)) || !/[\u4e00-\u9fff]/.test(String(said)))

/**
 * Lists of the server name a person by userId or by id, and userId goes first. Both sides of a
 * comparison pass through here, so the order in which rows arrive doesn't matter, and a missing
 * list reads as an empty one.
 */
const idsIn = (list: { id?: string; userId?: string }[] = []) =>
  list.map(({ id, userId }) => userId ?? id!).toSorted()

/** What somebody reads otherwise than their lives say; "" where all is right. */
async function surprise(
  lives: Map<Person, Life>,
  talks: Map<Person, string>,
  fees: Map<Person, number>,
) {
  const present = [...lives].filter(([, life]) => !life.isGone)
  for (const [one, life] of present) {
    const who = one.user.name
    const theirs = (is: (other: Life) => boolean) =>
      idsIn([...lives].filter(([, other]) => is(other)).map(([{ id }]) => ({ id })))
    const partners = await one.get('/api/shoppingMall/doGetMyDistributionShopList')
    // Who may not read a list is refused, and a refusal is not compared with anything.
    if (isDone(partners)) {
      const [read, right] = [
        idsIn(partners.data.list),
        theirs(({ partnerOf }) => partnerOf.has(one)),
      ]
      if (String(read) !== String(right)) return `${who} has the partners ${read}, and not ${right}`
    }
    const paid = await one.get('/api/expertApi/doGetMyExpertRechargeRecord')
    if (isDone(paid) && Number(paid.data.totalPrice) !== (fees.get(one) ?? 0))
      return `${who} reads fees of ${paid.data.totalPrice}, and not ${fees.get(one)}`
    for (const state of ['1', '3'] as const) {
      const wish = { state, salesType1: '0', salesType2: '0' } as const
      const staff = await one.get('/api/companyApi/doGetStaffUserList2', wish)
      if (!isDone(staff)) continue
      // State '1' stands for present staff and '3' for former. Somebody dismissed by the company
      // and then hired by the seller has to appear under '3' at the first and under '1' at the
      // second.
      const right = theirs((other) =>
        state === '1' ? other.employer === one : other.employers.has(one) && other.employer !== one,
      )
      const read = idsIn(staff.data.list)
      if (String(read) !== String(right))
        return `${who} has the staff ${read} (${state}), and not ${right}`
    }
    const inbox = await one.get('/api/chatApi/doGetMessageList')
    const listed = inbox.data.list.map(({ chatObjectId }) => chatObjectId)
    for (const [other, talk] of talks) {
      const isTheirs = other === one
      if (isTheirs && !listed.includes(talk)) return `${who} has lost a talk`
      // The employer has to exist before the two are compared; otherwise two people without any
      // job would both have undefined and pass for colleagues.
      const isColleagues = life.employer && lives.get(other)?.employer === life.employer
      if (!isTheirs && isColleagues && listed.includes(talk))
        return `${who} reads a colleague's talk`
    }
  }
  return ''
}

/** Lives in which these deeds are done; `sellerIs` a company too, or a shop alone. */
const livesOf =
  (all: [string, Deed][], sellerIs = {}) =>
  async (numbers: number[]) => {
    const made = await people({
      company: { ...goods, account: { sysLevel: '0' } },
      seller: { ...goods, payPassword: true, address: true, account: sellerIs },
      anna: buys,
      ben: buys,
    })
    const { company, seller, anna, ben } = made
    for (const shop of [company, seller]) {
      await openCompany(shop)
      await openToAll(shop)
    }
    const told: string[] = []
    const lives = new Map([company, seller, anna, ben].map((one) => [one, beginning()] as const))
    const fees = new Map<Person, number>()
    /** What each of them has begun with the company, from before anybody worked there. */
    const talks = new Map<Person, string>()
    for (const one of [anna, ben]) {
      const { data } = await one.post('/api/chatApi/doGetChatObject', { needContactId: company.id })
      const said = { chatId: data.chatObjectId, key: one.id, type: 1, body: '在吗' }
      await hearMessage(db, callerOf(one), said)
      talks.set(one, data.chatObjectId)
    }
    for (const number of numbers) {
      // One number holds the whole choice: the remainder names the deed, the parity of the
      // quotient the shop, and the rest the guest. With the seven changes, 38 gives isHired (38 %
      // 7 is 3) and a quotient of 5, hence the seller (5 % 2) and anna (5 >> 1 is 2). Adding or
      // moving a deed therefore changes what the same numbers play.
      const [name, deed] = all[number % all.length]!
      const rest = Math.floor(number / all.length)
      const shop = [company, seller][rest % 2]!
      const guest = [anna, ben, anna, ben, seller][(rest >> 1) % 5]!
      // The seller can be drawn as guest too, and nobody deals with themselves. Such a number is
      // passed over and leaves no line in the story.
      if (shop === guest) continue
      const nameOf = (who: Person) => Object.entries(made).find(([, one]) => one === who)![0]
      told.push(`${nameOf(shop)} ${nameOf(guest)} ${name}`)
      const other = guest === anna ? ben : anna
      // The second handler gets only what the deed itself throws. An error from the first one, as
      // in follow, is not judged by isFault and ends the life with a rejection.
      const fault = await deed(shop, guest, other).then(
        (reply) => {
          // The leaving deeds return a reason or '' instead of a reply, so '' is their sign of
          // success.
          const parts = ['guestLeaves', 'shopLeaves'].includes(name) ? reply === '' : isDone(reply)
          if (parts) follow(lives, name, shop, guest)
          // Each new expert adds 100 to what the shop has taken, and nothing is subtracted when
          // the expert goes, since the record of fees has to stay.
          if (parts && name === 'becomesExpert') fees.set(shop, (fees.get(shop) ?? 0) + 100)
          // A deed may give undefined, for which JSON.stringify gives undefined as well, hence the
          // question mark.
          return JSON.stringify(reply)?.includes('开小差') ? name : ''
        },
        (error) => (isFault(error) ? String(error.stack) : ''),
      )
      const wrong = fault || (await surprise(lives, talks, fees))
      if (wrong) return [...told, wrong].join('\n')
    }

    const everybody = [anna, ben, seller, company]
    // Goods that are never sent wait for a wish of their buyer, those on a bill for its seller.
    for (const buyer of everybody)
      for (const { id } of await db.select().from(shopOrder).where(eq(shopOrder.buyerId, buyer.id)))
        await askForMoney(buyer, id).catch(() => {})
    for (const one of everybody)
      for (const { id } of await db.select().from(shopOrder).where(eq(shopOrder.sellerId, one.id)))
        await one.post('/api/orderApi/orderRefund', { orderId: id })
    await pass(125)
    for (const one of everybody) {
      // Some have left during the deeds, and asking them again would say nothing. They are known
      // by a removal time or by a phone that is already overwritten.
      const [row] = await db.select().from(account).where(eq(account.id, one.id))
      if (row!.removalTime || row!.phone.startsWith('erased')) continue
      // Whoever owes something can pay it.
      await topUpWallet(db, one.id, 1_000_000)
      const why = await leave(one)
      if (why) return [...told, `${row!.name} can't leave: ${why}`].join('\n')
    }
    await pass(25)
    const ids = everybody.map(({ id }) => id)
    const here = await db.select().from(account).where(inArray(account.id, ids))
    // An erased account keeps its row, and its phone then begins with this word. Anybody else
    // still found here is held by something.
    const held = here.filter(({ phone }) => !phone.startsWith('erased'))
    if (held.length) return [...told, `still here: ${held.map(({ name }) => name)}`].join('\n')
    // Money can stay behind on either side: what the four own, and what others hold with them.
    // Balances of zero may remain as rows.
    const left = and(
      or(inArray(balance.owner, ids), inArray(balance.at, ids)),
      ne(balance.cents, 0),
    )
    const rows = await db.select().from(balance).where(left)
    const faults = [...rows, ...(await faultsInBooks(db))].map((row) => JSON.stringify(row))
    return faults.length ? [...told, ...faults].join('\n') : undefined
  }

/**
 * Without the variable Number gives NaN, which becomes undefined here. SEED=0 counts as no seed
 * too.
 */
const seed = Number(process.env.SEED) || undefined
const lives = Number(process.env.ROUNDS) || 8

test('whatever people have begun, each can leave in the end, and no money stays behind', async () => {
  const all = livesOf(Object.entries(deeds))
  expect(await findFault(all, { seed, lives, deeds: 20 })).toBeUndefined()
}, 600_000)

/** Those by which somebody becomes another one to a shop. */
const changes: Record<string, Deed> = {
  // Application and admission are one deed here, and the reply of the admission is returned, so
  // the model adds the partner only when the shop's decision went through.
  async becomesPartner(shop, guest, other) {
    await becomePartner(guest, shop, '5')
    return deeds.isAdmitted!(shop, guest, other)
  },
  isCredited: deeds.isCredited!,
  becomesExpert: deeds.becomesExpert!,
  isHired: deeds.isHired!,
  isDismissed: deeds.isDismissed!,
  sellsOwnGoods: deeds.sellsOwnGoods!,
  sellsForOthers: deeds.sellsForOthers!,
}

test('whoever is hired, sells for others or for themselves keeps what is theirs, and no one else’s', async () => {
  // With this level the seller is a company like the first, so the same person can pass from one
  // employer to another.
  const all = livesOf(Object.entries(changes), { sysLevel: '0' })
  expect(await findFault(all, { seed, lives, deeds: 25 })).toBeUndefined()
}, 600_000)
