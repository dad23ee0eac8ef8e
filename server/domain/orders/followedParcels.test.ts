/*
 * Plays parcels from shipping to the final payment against an acted courier service, on a clock
 * that the tests move by days. Most tests share one path: sent() pays and ships an order, runJobs
 * lets the server ask the service to follow the number, played.tell delivers the courier's
 * notices, and the state of the parcel, the messages and the balances show what came of it.
 * Server, database and service are shared by all tests, so numbers are mostly built from order
 * ids. A test that changes the service's manner sets it back itself.
 */
import { eq } from 'drizzle-orm'
import { afterAll, expect, test, vi } from 'vitest'
import type { Person } from '../../../tests/people'
import { playKuaidi100 } from '../../../tests/kuaidi100'
import { testServer } from '../../../tests/server'
import {
  askForMoney,
  billed,
  ordered,
  orderFromAlbum,
  payFromWallet,
  receive,
  ship,
} from '../../../tests/trading'

const played = await playKuaidi100()
afterAll(() => played.stop())
// The settings have to stand in the environment before the server starts. The server's own modules
// are therefore imported dynamically further down: a static import would be evaluated before this
// line.
Object.assign(process.env, played.settings, { PUBLIC_URL: 'https://velvora.example' })
const { origin, db, people, moveClock } = await testServer()
played.reach(origin)
const { day, hour, minute, moveClock: moveTime, now, timeText } = await import('../../clock')
const { healthOf, parcelNotices } = await import('../../providers/health')
const { courierTrace, orderParcel, sku } = await import('../../db/schema')
const { balanceOf } = await import('../wallet/wallet')
const { runJobs, startJobs } = await import('../../jobs')

/**
 * Balances are counted in hundredths, so this buyer starts with 100000. One order of the product
 * costs 15900, which leaves 84100; the sums below build on these numbers.
 */
const rich = { canSpend: 1000 }

/** An order on its way, and what happens to it. */
async function sent(seller: Person, buyer: Person) {
  const orderId = await ordered(buyer, seller)
  await payFromWallet(buyer, orderId)
  expect((await ship(seller, orderId)).code).toBe('0000000')
  // Built from the order's id, so that two parcels of one test never share a courier trace.
  const number = `SF${orderId}`
  const way = { logisticsCode: 'shunfeng', logisticsNumber: number }
  return {
    orderId,
    number,
    shown: async () => (await buyer.get('/api/mallOrderApi/doGetKuaiDi', way)).data,
    async row() {
      const [row] = await db.select().from(orderParcel).where(eq(orderParcel.orderId, orderId))
      return row!
    },
  }
}
/**
 * One entry of a courier's way, dated `ago` milliseconds before the moved clock. Ways are listed
 * newest first, because the server takes the time of signing from the first entry.
 */
const step = (context: string, ago = 0) => ({ time: timeText(new Date(+now() - ago)), context })

test('a parcel is followed until it is received, whatever its notices do', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { number, shown, row } = await sent(seller, buyer)
  // Both runs find the same due row. Each tries to move its nextTime on, on condition that it is
  // still unchanged, so just one of them gets the row back and asks.
  await Promise.all([runJobs(db), runJobs(db)])
  // The buyer's phone, without which this courier tells nothing; asked once by all processes.
  const follows = played.follows.filter((one) => one.number === number)
  expect(follows).toHaveLength(1)
  const { parameters } = played.followed.find((one) => one.number === number)!
  expect(parameters.phone).toMatch(/^1\d{10}$/)
  expect(parameters.callbackurl).toBe('http://velvora.example/outside/couriers/notice')

  const taken = [step('顺丰速运 已收取快件')]
  expect(await played.tell(number, '1', taken)).toBe(true)
  expect(await shown()).toEqual({ state: 3, list: taken })

  await moveClock(2 * day)
  const signed = [step('已签收', 5 * hour), ...taken]
  // A forged notice must be turned down before it touches the parcel; the same content is accepted
  // two lines further on.
  expect(await played.tell(number, '3', signed, { forged: true })).toBe(false)
  expect((await row()).signedTime).toBeNull()
  expect(await played.tell(number, '3', signed, { status: 'shutdown' })).toBe(true)
  const { signedTime } = await row()
  // The receipt counts from the courier's own entry, five hours back, and not from the moment when
  // the notice came in.
  expect(timeText(signedTime)).toBe(signed[0]!.time)

  // Doubled, and one that was late: neither puts off the receipt, nor takes back the way.
  await moveClock(day)
  expect(await played.tell(number, '3', signed, { status: 'shutdown' })).toBe(true)
  // This notice has one entry where two are stored already. A shorter way is taken for an older
  // one and dropped, though the service still gets its positive answer.
  expect(await played.tell(number, '1', taken)).toBe(true)
  expect(await shown()).toEqual({ state: 6, list: signed })
  expect((await row()).signedTime).toEqual(signedTime)
  // Since the signature 5 hours, 1 day and now 9 days less 6 hours have passed: one hour short of
  // ten days, so the order stays open. The 2 hours after that carry it over the limit.
  await moveClock(9 * day - 6 * hour)
  await runJobs(db)
  expect((await row()).state).toBe('shipped')
  await moveClock(2 * hour)
  await runJobs(db)
  expect((await row()).state).toBe('done')
  for (const person of [seller, buyer]) {
    const { list } = (await person.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' }))
      .data
    expect(list[0]!.title).toBe('订单超时未确认，已自动确认收货')
  }
  expect(played.faults).toEqual([])
})

test('where notices are lost the service is asked once', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const [silent, lost] = [await sent(seller, buyer), await sent(seller, buyer)]
  await runJobs(db)
  const taken = [step('已收取快件')]
  await played.tell(lost.number, '1', taken)
  const way = [step('已签收'), ...taken]
  // The service knows that both were signed for, but sends no notice of it. Only a question from
  // the server can bring this to light.
  for (const { number } of [silent, lost]) played.ways.set(number, { state: '3', data: way })

  // A parcel without any notice is asked about after one day, one that has had a notice after
  // three. So now only the silent one turns to 6, and the other follows two days later.
  await moveClock(day + minute)
  await runJobs(db)
  expect([(await silent.shown()).state, (await lost.shown()).state]).toEqual([6, 3])
  expect((await silent.row()).signedTime).toBeTruthy()
  // It knew the way of one of them, and no notice had come.
  const notices = async () => (await healthOf(db, [parcelNotices]))[0]
  expect(await notices()).toMatchObject({
    silentSince: expect.any(Date),
    refusal: expect.stringContaining('80端口'),
  })
  await moveClock(2 * day)
  await runJobs(db)
  expect((await lost.shown()).state).toBe(6)
  // After its one question a trace has no next time, so even four more days add nothing to the
  // list of questions.
  await moveClock(4 * day)
  await runJobs(db)
  expect(played.questions).toEqual([silent.number, lost.number])
  // The notice is too short to change the parcel, yet its arrival alone proves that notices get
  // through again, which ends the silence.
  await played.tell(lost.number, '1', taken)
  expect(await notices()).toMatchObject({ silentSince: null })
})

test('a parcel that its courier fetches days later is followed all the same', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { number, shown } = await sent(seller, buyer)
  await runJobs(db)
  for (let round = 0; round < 2; round++) {
    // After a day the server asks, learns nothing and plans a new start in 2.5 days. The service
    // gives up before that, at three days, and its notice shortens the wait to 31 minutes. Hence
    // the 32 minutes at the end of the round.
    await moveClock(day + minute)
    await moveClock(2 * day)
    expect(await played.tell(number, '0', [], { status: 'abort' })).toBe(true)
    await moveClock(32 * minute)
  }
  const taken = [step('顺丰速运 已收取快件')]
  expect(await played.tell(number, '1', taken)).toBe(true)
  expect((await shown()).list).toEqual(taken)
  // Nobody ever fetches this one.
  const left = await sent(seller, buyer)
  // No runJobs stands here: the test relies on moveClock to get due work done. Each round takes
  // one day until the question and 2.5 days until the new start, so the fourth begins after about
  // 10.5 days. The rest of the 30 days shows that no fifth comes.
  for (let n = 0; n < 60; n++) await moveClock(12 * hour)
  expect(played.follows.filter((one) => one.number === left.number)).toHaveLength(4)
  expect(played.faults).toEqual([])
})

test('a service that is away hears of the parcel later', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { number } = await sent(seller, buyer)
  played.manner.lost = true
  await runJobs(db)
  played.manner.lost = false
  // The first pause after a failed try is 31 minutes. Success then sets the tries back to 0, so
  // that a later failure begins with the short pause again.
  await moveClock(32 * minute)
  await runJobs(db)
  const [row] = await db.select().from(courierTrace).where(eq(courierTrace.number, number))
  expect(row).toMatchObject({ stage: 'followed', tries: 0 })
})

test('an old number signs for nothing before it was sent', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { number, row } = await sent(seller, buyer)
  await runJobs(db)
  // The entry is 30 days old, as when a number had an earlier parcel. Taken at its word, the ten
  // days after a signature would be over at once; so the signing counts from the delivery at the
  // earliest.
  await played.tell(number, '3', [step('已签收', 30 * day)])
  const { signedTime, deliveryTime } = await row()
  expect(signedTime).toEqual(deliveryTime)
})

test('a slow service holds up nothing else', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { number, row } = await sent(seller, buyer)
  await runJobs(db)
  await played.tell(number, '1', [step('已收取快件')])
  // This moves the time alone, unlike the server's moveClock, so that the work that falls due is
  // left to startJobs below.
  moveTime(16 * day)
  played.manner.slow = 6000
  // Only setInterval is faked: a minute passes at once for the job timer, while the requests and
  // the database keep their real timers.
  vi.useFakeTimers({ toFake: ['setInterval'] })
  const stop = startJobs(db)
  vi.advanceTimersByTime(minute)
  vi.useRealTimers()
  // The service is still slow while this waits, and the poll gives up after 4000 ms. The order has
  // to be finished without the courier's answer.
  await expect.poll(async () => (await row()).state, { timeout: 4000 }).toBe('done')
  played.manner.slow = 0
  await stop()
})

// The last number is the stock after the refund. Both orders took from the same size; goods that
// came back are put in again, lost ones aren't, which makes 4 against 3.
test.each([
  ['came back', '4', '已退回，寄件人已签收', 4],
  ['got lost', '2', '包裹疑似丢失', 3],
])(
  'a parcel that %s is nobody’s sale: it is paid back, or sent again',
  async (_, state, told, left) => {
    const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
    const [refunded, resent] = [await sent(seller, buyer), await sent(seller, buyer)]
    await runJobs(db)
    await moveClock(2 * day)
    for (const { number } of [refunded, resent])
      expect(await played.tell(number, state, [step(told)])).toBe(true)
    for (const person of [seller, buyer]) {
      const heard = await person.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
      expect(heard.data.list[0]!.title).toMatch(/^快递显示包裹.*退款/)
    }
    // Long enough for a normal parcel to be received by itself. A failed one stands at paid
    // instead, and its seller gets nothing.
    await moveClock(20 * day)
    await runJobs(db)
    expect([(await refunded.row()).state, await balanceOf(db, seller.id)]).toEqual(['paid', 0])

    await askForMoney(buyer, refunded.orderId)
    await moveClock(2 * day + minute)
    await runJobs(db)
    // Two orders left the buyer 68200 of 100000. The seller let the request lie for two days, so
    // 15900 comes back: 84100.
    expect([(await refunded.row()).state, await balanceOf(db, buyer.id)]).toEqual(['closed', 84100])
    const [size] = await db.select().from(sku).where(eq(sku.id, seller.products[0]!.skus[0]!.id))
    expect(size!.stock).toBe(left)

    const { orderId, row } = resent
    // The old label belongs to a parcel that failed, so shipping with it again is refused; the
    // next try passes with another number.
    expect((await ship(seller, orderId)).msg).toContain('新的快递单号')
    const label = { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: 'EA12345678' }
    await seller.post('/api/mallOrderApi/deliverGoodsOrder', { orderId, ...label })
    expect((await row()).state).toBe('shipped')
  },
)

const toldTo = async (person: Person) => {
  const heard = await person.get('/api/userInfoApi/doGetSystemMessageList', { type: '2' })
  return heard.data.list.map(({ title }) => title)
}
/** The service looks for three days and gives up. */
async function lookInVain(number: string) {
  await runJobs(db)
  await moveClock(3 * day)
  // The server's own question in the first round doesn't yet count against the seller. It is this
  // notice, given up and without a single entry, that marks the number as unseen.
  expect(await played.tell(number, '0', [], { status: 'abort' })).toBe(true)
}

test('a number that no courier knows brings its seller no money, unless it is corrected', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const [madeUp, mistyped] = [await sent(seller, buyer), await sent(seller, buyer)]
  await lookInVain(madeUp.number)
  expect(await toldTo(seller)).toContain('快递公司没有该单号的记录，请核对并修改')
  const right = { logisticsCode: 'ems', logisticsNumber: `EA${mistyped.orderId}` }
  await seller.post('/api/mallOrderApi/updateOrderLogisticNumber', {
    orderId: mistyped.orderId,
    ...right,
  })
  await runJobs(db)
  // Dated back to when the parcel was sent. With the 12 days that follow it is 15 days and a
  // minute old, and is received by itself.
  await played.tell(right.logisticsNumber, '1', [step('已收取快件', 3 * day)])
  await moveClock(12 * day + minute)
  expect([(await madeUp.row()).state, (await mistyped.row()).state]).toEqual(['paid', 'done'])
  expect(await toldTo(buyer)).toContain(
    '快递公司没有该单号的记录，您可以申请退款，或等待商家重新发货',
  )
  expect(await balanceOf(db, seller.id)).toBe(15900)

  // The same label once more, and it is fetched at last.
  await ship(seller, madeUp.orderId)
  await runJobs(db)
  await played.tell(madeUp.number, '1', [step('已收取快件')])
  await moveClock(15 * day + minute)
  expect((await madeUp.row()).state).toBe('done')
})

test.each([
  { way: 'without a number', number: '' },
  { way: 'with a made-up number', number: 'SF000001' },
  { way: 'with one that came back', number: 'SF000002', told: '已退回，寄件人已签收' },
])('a return $way is paid by nobody’s silence', async ({ number, told }) => {
  const { seller, buyer } = await people({ seller: { products: 1, address: true }, buyer: rich })
  const { orderId, number: sentBy } = await sent(seller, buyer)
  await runJobs(db)
  await played.tell(sentBy, '3', [step('已签收')])
  await receive(buyer, orderId)
  const { id: afterSaleId } = await askForMoney(buyer, orderId, 0, '2')
  // The seller doesn't answer, and after two days the return counts as agreed, so that the buyer
  // can send the goods.
  await moveClock(2 * day + minute)
  const post = (logisticsNumber: string) =>
    buyer.post('/api/afterSaleApi/afterSaleReturnGoods', {
      afterSaleId,
      logisticsCode: 'shunfeng',
      logisticsNumber,
    })
  await post(number)
  if (told) {
    await runJobs(db)
    await played.tell(number, '4', [step(told)])
  } else if (number) await lookInVain(number)
  // Ten days of the seller's silence would pay for a return that had arrived. Here nothing
  // arrived, so the buyer stays at 84100.
  await moveClock(10 * day + minute)
  expect(await balanceOf(db, buyer.id)).toBe(84100)
  expect(await toldTo(buyer)).toContain('您寄回的商品没有送达，请填写正确的快递单号，或重新寄回')

  const right = `SF9${orderId}`
  expect((await post(right)).msg).toBe('操作成功')
  await runJobs(db)
  await played.tell(right, '3', [step('已签收')])
  // The corrected number is signed for, and from then on the same silence does pay: the buyer is
  // back at 100000.
  await moveClock(10 * day + minute)
  expect(await balanceOf(db, buyer.id)).toBe(100000)
})

test('who is to pay for goods hears that they went back, and has them sent again', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  const label = { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: 'EA12345678' }
  // Billed as already delivered, so the parcel is on its way before anybody has paid.
  const { orderId } = await billed(seller, undefined, { buyId: buyer.id, isDeliver: 1, ...label })
  await runJobs(db)
  await played.tell(label.logisticsNumber, '4', [step('已退回，寄件人已签收')])
  expect(await toldTo(seller)).toContain('快递显示包裹未送达，已退回，买家还没有付款')
  expect(await toldTo(buyer)).toContain('快递显示包裹未送达，已退回，付款前请联系商家')
  const { data } = await buyer.get('/api/orderApi/doGetOrderDetail', { orderId })
  expect(data.cameBack).toBe(true)
  await payFromWallet(buyer, orderId)
  expect(await toldTo(seller)).toContain('买家已付款，请尽快发货')
  const [parcel] = await db.select().from(orderParcel).where(eq(orderParcel.orderId, orderId))
  // Payment alone would normally leave a delivered parcel as shipped; this one came back, so it
  // waits to be sent again.
  expect(parcel!.state).toBe('paid')
})

test('a parcel that its courier still moves isn’t received by itself', async () => {
  const { seller, buyer } = await people({ seller: { products: 1 }, buyer: rich })
  const { orderId, number, row } = await sent(seller, buyer)
  await runJobs(db)
  await moveClock(14 * day)
  const way = [step('到达转运中心')]
  await played.tell(number, '0', way)
  // 28 days after shipping, but only 14 after the last movement: the wait counts from the latest
  // entry.
  await moveClock(14 * day)
  await runJobs(db)
  expect((await row()).state).toBe('shipped')
  // Refused at the door, and taken at the second try.
  await played.tell(number, '14', [step('收件人拒签'), ...way])
  expect((await row()).state).toBe('paid')
  await askForMoney(buyer, orderId)
  // A signature after the refusal undoes the failure, even with a request for money already open:
  // the parcel is shipped again.
  await played.tell(number, '3', [step('已签收'), step('收件人拒签'), ...way])
  expect(await row()).toMatchObject({ state: 'shipped', signedTime: expect.any(Date) })
  // Nobody gets the money back for goods that they have.
  await moveClock(2 * day + minute)
  await runJobs(db)
  expect(await balanceOf(db, buyer.id)).toBe(84100)
  await receive(buyer, orderId)
  // A new request is accepted, so the earlier one, overtaken by the signature, no longer stands in
  // the way.
  expect((await askForMoney(buyer, orderId)).id).toBeTruthy()
})

test('what an album sent, and its courier brought back, is with its seller again, and paid back in time', async () => {
  const { seller, buyer } = await people({ seller: { posts: 1 }, buyer: rich })
  // One was to be fetched, and went by courier all the same.
  const { orderId: fetched } = await billed(
    seller,
    undefined,
    { buyId: buyer.id, deliveryMethod: '3' },
    1,
  )
  await payFromWallet(buyer, fetched)
  const { data: made } = await orderFromAlbum(buyer, seller, { num: 1, paymentMethod: '4' })
  const orderIds = [fetched, made.orderId]
  const listed = async (queryStatus: number) => {
    const wish = { queryStatus, queryKey: '' }
    const { data } = await seller.get('/api/orderApi/doGetMySalesOrderList', wish)
    return data.list.map(({ orderId }) => orderId).toSorted()
  }
  for (const orderId of orderIds) {
    const label = { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: `EA${orderId}` }
    await seller.post('/api/orderApi/deliverGoodsOrder', { orderId, ...label })
  }
  const today = timeText(now()).slice(0, 10)
  // The seller clears today's orders from the list. The courier's notice must bring both back
  // among those to be sent, or nobody would know of them.
  await seller.post('/api/orderApi/deletedOrder', {
    type: '2',
    orderIds: '',
    startTime: today,
    endTime: today,
  })
  expect(await listed(0)).toEqual([])
  await runJobs(db)
  for (const orderId of orderIds)
    await played.tell(`EA${orderId}`, '4', [step('已退回，寄件人已签收')])
  expect(await listed(2)).toEqual(orderIds.toSorted())
  // Nobody asked for money here. The seller does nothing for 15 days, and both orders are paid
  // back in full.
  await moveClock(15 * day + minute)
  expect([await balanceOf(db, buyer.id), await balanceOf(db, seller.id)]).toEqual([100000, 0])
})
