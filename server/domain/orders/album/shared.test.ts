/*
 * Tests what the link of a billed order shows and allows, how such an order comes to belong to an
 * account, and how parcels and addresses are found or chosen around it. The requests go to a test
 * server over HTTP, while payments are booked directly, in the place of a provider's message. The
 * tests share one database, so each creates its own people and orders.
 */
import { eq } from 'drizzle-orm'
import { afterEach, expect, test } from 'vitest'
import { faultsInBooks } from '../../../../tests/books'
import { ask, type Person } from '../../../../tests/people'
import { testServer } from '../../../../tests/server'
import { billed, ordered, payFromWallet, ship } from '../../../../tests/trading'

/**
 * These modules are imported only after the server has been set up, so that they load in the
 * surroundings it prepared; static imports would run before it.
 */
const { db, origin, people, codeOf } = await testServer()
const { payment, shopOrder } = await import('../../../db/schema')
const { transaction } = await import('../../../db/transaction')
const { bookPayment } = await import('../../wallet/payments')

// Runs after each test, so one that leaves the books out of balance fails even when its own
// expectations hold.
afterEach(async () => expect(await faultsInBooks(db)).toEqual([]))

const rich = { balance: 1000, payPassword: true }
const label = { logisticsCompany: '顺丰速运', logisticsCode: 'shunfeng', logisticsNumber: 'SF1' }

type Link = Awaited<ReturnType<typeof billed>>
/**
 * An empty token stands for somebody who isn't signed in.
 */
const look = (link: Link, token = '') =>
  ask(origin, 'GET', '/api/orderApi/doGetSharedOrder', link, { token })
const pay = (link: Link, token = '') => {
  // 198 is what an order made by `billed` comes to here, as the first test checks.
  const wish = { paymentMethod: '2', orderTotalAmount: '198' }
  return ask(origin, 'POST', '/api/orderApi/paySharedOrder', { ...link, ...wish }, { token })
}
/**
 * Asking to pay only yields a key; the order counts as paid once this has booked it.
 */
const arrived = (key: string) => transaction(db, (tx) => bookPayment(tx, key))
const purchases = async (who: Person) =>
  (await who.get('/api/orderApi/doGetMyPurchaseOrderList', {})).data.list

test('a customer without an account looks at the order by its key, pays it, and gets money back', async () => {
  const { seller } = await people({ seller: { posts: 1 } })
  const link = await billed(seller)
  expect((await look(link)).data).toMatchObject({ orderStatus: '1', orderTotalAmount: '198' })
  // An empty key and a wrong one are refused alike, with the words for an order that doesn't
  // exist.
  for (const key of ['', crypto.randomUUID()]) {
    expect((await look({ ...link, key })).msg).toBe('订单不存在')
    expect((await pay({ ...link, key })).msg).toBe('订单不存在')
  }
  const { wxpay } = (await pay(link)).data
  await arrived(wxpay)
  // Paid, yet still without a buyer: a payment by somebody without an account ties the order to
  // nobody.
  expect((await look(link)).data).toMatchObject({ orderStatus: '2', buyId: '-1' })

  const { data } = await seller.post('/api/orderApi/orderRefund', { orderId: link.orderId })
  expect(data.state).toBe(0)
  const [row] = await db.select().from(payment).where(eq(payment.key, wxpay))
  // 198 yuan are 19800 cents, and the refund gives back all of them.
  expect(row).toMatchObject({ cents: 19800, refunded: 19800 })
})

test('a link tells who receives the order only while its customer needs it', async () => {
  const { seller, customer, other } = await people({
    seller: { posts: 1 },
    customer: {},
    other: {},
  })
  const told = async (link: Link, who?: Person) => {
    const { receivingName, receivingPhone, receivingAddress, buyName } = (
      await look(link, who?.user.token)
    ).data
    // One filled field is enough for true, so false means that all four were empty.
    return [receivingName, receivingPhone, receivingAddress, buyName].some(Boolean)
  }
  const link = await billed(seller, customer.phone)
  // Nobody has opened the link from the customer's account yet, so strangers with the key still
  // see the receiver.
  expect([await told(link), await told(link, other)]).toEqual([true, true])
  // From then on it stands among the purchases of its phone.
  expect(await told(link, customer)).toBe(true)
  // The customer's own look has just tied the order to their account, and the same two strangers
  // now get empty fields.
  expect([await told(link), await told(link, other)]).toEqual([false, false])

  // Here no account ever gets the order; it is closing it that hides the receiver.
  const strange = await billed(seller, '13712349999')
  await seller.post('/api/orderApi/closeMyOrder', { orderId: strange.orderId })
  expect(await told(strange)).toBe(false)
})

test('the order belongs to whoever has paid it, not to whoever has its link', async () => {
  const { seller, friend, other } = await people({
    seller: { posts: 1 },
    friend: rich,
    other: rich,
  })
  const link = await billed(seller)
  // The payment is begun but not booked, so the order is neither among this person's purchases nor
  // theirs to close.
  const { wxpay } = (await pay(link, other.user.token)).data
  expect(await purchases(other)).toEqual([])
  const { orderId } = link
  expect((await other.post('/api/orderApi/closeMyOrder', { orderId })).msg).toBe('订单不存在')

  // The friend asks later but the money arrives first, and that decides whose order it is.
  await arrived((await pay(link, friend.user.token)).data.wxpay)
  expect(await purchases(friend)).toMatchObject([{ orderId, orderStatus: '2', shareKey: '' }])
  // The other payment comes too late, and goes back.
  await arrived(wxpay)
  // The late payment is kept as a row and refunded in full, and it doesn't take the order from the
  // friend.
  const [late] = await db.select().from(payment).where(eq(payment.key, wxpay))
  expect(late!.refunded).toBe(19800)
  expect(await purchases(other)).toEqual([])

  // Having lost the first order doesn't stand in the way of getting another by paying for it.
  const second = await billed(seller)
  await arrived((await pay(second, other.user.token)).data.wxpay)
  expect(await purchases(other)).toMatchObject([{ orderId: second.orderId, orderStatus: '2' }])
})

test('the phone on the order brings it among the purchases, by its link or the next sign-in', async () => {
  const { seller, customer, friend } = await people({
    seller: { posts: 1 },
    customer: {},
    friend: {},
  })
  const link = await billed(seller, customer.phone)
  // Another account that opens the link leaves the order without a buyer; only the one whose phone
  // is on it gets it.
  expect((await look(link, friend.user.token)).data.buyId).toBe('-1')
  expect((await look(link, customer.user.token)).data.buyId).toBe(customer.id)
  expect(await purchases(customer)).toMatchObject([{ orderId: link.orderId }])
  const { phone, password } = customer
  // As the seller's contacts have it.
  const written = `+86 ${phone.slice(0, 3)}-${phone.slice(3)}`
  // The link of this order is never opened, so only the sign-in below can bring it among the
  // purchases. The phone is written with a country code and a hyphen, which has to match the plain
  // number of the account.
  const { orderId } = await billed(seller, written, { isPay: 1 })
  // An order without the customer's phone, which must not turn up in the list.
  await billed(seller)
  const wish = { phone, password, loginType: '1' }
  const { token } = (await ask(origin, 'POST', '/api/loginApi/appLogin', wish)).data
  const path = '/api/orderApi/doGetMyPurchaseOrderList'
  const { data } = await ask(origin, 'GET', path, {}, { token })
  // The newer order comes first. `toMatchObject` also compares the length of arrays, so a third
  // order would fail this.
  expect(data.list).toMatchObject([{ orderId }, { orderId: link.orderId }])
})

test('who gets a parcel in the name of a retailer isn’t told what that one pays', async () => {
  const { seller, customer } = await people({ seller: { posts: 1 }, customer: {} })
  // The phone is the customer's own, but a name is given for the shipper, and that alone keeps the
  // order from being tied to the account.
  const link = await billed(seller, customer.phone, { shipperName: '小店', shipperPhone: '' })
  expect((await look(link, customer.user.token)).data.buyId).toBe('-1')
  expect(await purchases(customer)).toEqual([])
})

test('who was billed before they had an account is known by the name on the parcel', async () => {
  // The account still has a made-up name, so the name on the parcel can be told from it at the
  // end.
  const { seller, customer } = await people({
    seller: { posts: 1 },
    customer: { account: { name: '用户0009' } },
  })
  const link = await billed(seller, customer.phone, {
    receivingName: '陈大姐',
    isPay: 1,
    isDeliver: 1,
    ...label,
  })
  // Opening the link ties the order to the account, and with it the receiver's name that the
  // seller's list shows below.
  expect((await look(link, customer.user.token)).data.buyId).toBe(customer.id)
  await customer.post('/api/friendsApi/followUser', { friendUserId: seller.id })
  const wish = { type: '2', queryName: '' } as const
  const [group] = (await seller.get('/api/friendsApi/doGetMyFriendList', wish)).data.list
  expect(group!.list).toMatchObject([{ name: '陈大姐' }])
})

test('a customer finds the parcels of one shop by a code, whether there are any or not', async () => {
  const { seller, rival, buyer } = await people({
    seller: { posts: 1, products: 1 },
    rival: { posts: 1 },
    buyer: { ...rich, address: true },
  })
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  await ship(seller, orderId)
  const [bought] = await db.select().from(shopOrder).where(eq(shopOrder.id, orderId))
  // The bills below use the phone of a real purchase, so parcels from both kinds of order have to
  // be found together.
  const phone = bought!.receivingPhone
  await billed(seller, phone, { isDeliver: 1, ...label })
  // Not sent yet, so it has no parcel to be found; the next one is sent, but by another shop.
  await billed(seller, phone)
  await billed(rival, phone, { isDeliver: 1, ...label, logisticsNumber: 'SF3' })

  const find = async (to: string, code?: string) => {
    // A code is requested only when none is given, so the call with '000000' meets a phone for
    // which none was sent.
    if (!code) await ask(origin, 'POST', '/api/loginApi/sendCode', { phone: to, type: '6' })
    const wish = { sellerId: seller.id, phone: to, code: code ?? (await codeOf(to)) }
    return ask(origin, 'POST', '/api/orderApi/findParcels', wish)
  }
  expect((await find(phone, '000000')).msg).toBe('验证码已失效，请重新获取')
  // The billed parcel was made later and comes first. `toEqual` allows no further fields, so
  // nothing else about the orders is told.
  expect((await find(phone)).data.list).toEqual([
    { logisticsCompany: '顺丰速运', logisticsNumber: 'SF1', state: '运输中' },
    { logisticsCompany: '顺丰速运', logisticsNumber: `SF${orderId}`, state: '运输中' },
  ])
  // With a valid code, a phone without parcels gets an empty list and no refusal.
  expect((await find('13712340000')).data.list).toEqual([])
})

test('a fan who hasn’t bought yet is billed without an address, and says where it goes', async () => {
  const { seller, fan } = await people({
    seller: { posts: 1 },
    fan: { ...rich, address: true, follows: ['seller'] },
  })
  const home = { userId: fan.id, type: '1' as const }
  // Following the seller doesn't open the fan's address book to them, which is why the bill has to
  // go out without an address.
  const hidden = await seller.get('/api/userInfoApi/doGetReceivingList', home)
  expect(hidden.data.list).toEqual([])
  const receiver = { receivingName: 'fan', receivingAddress: '', isPay: 1 }
  // The order is tied to the fan by `buyId`, since there is no phone to know them by.
  const { orderId } = await billed(seller, '', { ...receiver, buyId: fan.id })
  expect(await purchases(fan)).toMatchObject([{ orderId, receivingAddress: '' }])
  const [own] = (await fan.get('/api/userInfoApi/doGetReceivingList', home)).data.list
  const choose = () => fan.post('/api/orderApi/chooseReceiver', { orderId, receivingId: own!.id })
  expect((await choose()).msg).toBe('操作成功')
  const seen = await seller.get('/api/orderApi/doGetOrderDetail', { orderId })
  // The address and phone are filled in from the fan's choice, while the total stays at 198.
  expect(seen.data).toMatchObject({
    receivingAddress: own!.allAddress,
    receivingPhone: own!.phone,
    orderTotalAmount: '198',
  })
  // The receiver can be chosen only while none is set; a second try, even with the same address,
  // is sent to the seller.
  expect((await choose()).msg).toBe('如需修改收货地址，请联系卖家')
})
