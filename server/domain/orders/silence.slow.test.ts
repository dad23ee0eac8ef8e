/*
 * Plays 48 random sales over 130 days against the test server and checks that goods and money
 * ended up on opposite sides. A `Life` records what really happens to a piece, a `Stand` what the
 * app believes. Each day `carry` moves the parcels, then the seller or the buyer may act through
 * `sell` or `buy`, honestly or not. At the end `faultOf` compares truth and app. The choices made
 * here come from one seeded generator, so the steps run strictly one after another: another order
 * would give other lives for the same seed.
 */
import { sql } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'
import { playKuaidi100 } from '../../../tests/kuaidi100'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'
import { askForMoney, billed, orderFromAlbum, ordered } from '../../../tests/trading'

/**
 * The order of these steps matters. The played courier service has to run before its settings can
 * go into the environment, and the server starts with them in place. `reach` needs the origin,
 * known only once the server is up.
 */
const played = await playKuaidi100()
afterAll(() => played.stop())
Object.assign(process.env, played.settings, { PUBLIC_URL: 'https://velvora.example' })
const { origin, db, people, moveClock } = await testServer()
played.reach(origin)
/**
 * Static imports are evaluated before the first statement of a module. Loaded dynamically, these
 * are asked for after the environment has been set.
 */
const { ago, day, minute, now, timeText } = await import('../../clock')
const { readRows } = await import('../../db/connection')
const { transaction } = await import('../../db/transaction')
const { bookPayment } = await import('../wallet/payments')

/** The same lives again: SEED=… */
const seed = Number(process.env.SEED) || Math.ceil(Math.random() * 1e9)
let last = seed
/**
 * A multiplicative generator modulo 2147483647. The product stays below 2^53 and is therefore
 * exact in a JavaScript number. A state of 0 would remain 0 for good, which is why a SEED of 0 is
 * replaced above. For a seed between 0 and the modulus the result is always under 1, so `any`
 * can't reach past its list.
 */
const random = () => (last = (last * 48271) % 2147483647) / 2147483647
const chance = (of: number) => random() < of
const any = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!

/** What a courier does with a parcel; nobody ever had one with a made-up number. */
type Way = 'comes' | 'returns' | 'lost' | 'none'
interface Parcel {
  number: string
  way: Way
  sent: number
  /**
   * The last state reported to the app, kept so that no notice is repeated; empty before the
   * first.
   */
  told: string
  arrives: () => void
}

/** One piece that is bought, and what really becomes of it, whatever anybody says. */
interface Life {
  side: 'mall' | 'album' | 'bill'
  pays: 'wallet' | 'wechat' | 'outside'
  byHand: boolean
  seller: Person & Character
  buyer: Person & Character
  /** Wants to give the goods back, and is in time. */
  regrets: boolean
  orderId: string
  /**
   * Where the piece really is. The final check takes this as the truth and measures the app by it.
   */
  goods: 'seller' | 'buyer' | 'way' | 'lost'
  /** Pieces that aren't with their seller any more. */
  out: number
  /**
   * The day of receipt. 0 means not yet, which is unambiguous because days start at 1.
   */
  received: number
  /**
   * An honest seller turned down a refund after receipt, so the buyer may rightly end up keeping
   * the goods.
   */
  refused: boolean
  parcels: Parcel[]
}
interface Character {
  lies: boolean
  /** Makes up numbers; another liar says that the goods leave tomorrow. */
  ships?: boolean
  /** Nobody hears of them after that day. */
  silentFrom: number
}

/** Where an order stands in the app. */
interface Stand {
  orderId: string
  state: string
  afterSaleId: string | null
  wish: string | null
  kind: string | null
  homeless: boolean
}
/**
 * The lateral join adds the latest after-sale case, with the id settling equal times, and keeps
 * orders that have none. A map by order id is enough because a life is one piece and so has one
 * parcel row.
 */
const readStands = async () => {
  const rows = await readRows<Stand>(
    db,
    sql`select parcel.order_id as "orderId", parcel.state, last.id as "afterSaleId",
      last.state as wish, last.kind, last.return_address = '' as homeless
    from parcel left join lateral (
      select * from after_sale where after_sale.order_id = parcel.order_id
      order by create_time desc, id desc limit 1) last on true`,
  )
  return new Map(rows.map((row) => [row.orderId, row]))
}

let numbers = 0
function send(life: Life, way: Way, today: number, arrives: () => void) {
  // The counter keeps numbers unique and the last letter tells the way: the first parcel, if it
  // comes, is EA1000001c.
  const number = `EA${1e6 + ++numbers}${way[0]}`
  life.parcels.push({ number, way, sent: today, told: '', arrives })
  return { logisticsCode: 'ems', logisticsCompany: 'EMS', logisticsNumber: number }
}

const step = (context: string) => ({ time: timeText(now()), context })
const taken = step('已收取快件')

const ends = {
  comes: { state: '3', context: '已签收' },
  returns: { state: '4', context: '已退回，寄件人已签收' },
  lost: { state: '2', context: '包裹丢失' },
}

/** The couriers' day: what they bring, and what the service tells of it once it is asked to. */
async function carry(parcel: Parcel, today: number) {
  const { number, way, sent, arrives } = parcel
  const age = today - sent
  // The truth changes on the third day, whether or not the app follows the parcel. A made-up
  // number never arrives.
  if (way !== 'none' && age === 3) arrives()
  const known = played.followed.find((one) => one.number === number)
  if (!known || known.givenUp) return
  if (way === 'none') {
    // The app may ask for the same number again, so the wait until the service gives up counts
    // from the latest request.
    const follow = played.follows.findLast((one) => one.number === number)!
    if (follow.time < ago(2.9 * day)) await played.tell(number, '0', [], { status: 'abort' })
    return
  }
  // Some of the last notices never come.
  const isOver = age >= 3 && (way !== 'comes' || sent % 4)
  // A parcel sent on day 4 that comes is never reported as signed for, since 4 % 4 is 0; one sent
  // on day 5 is, from day 8 on. Returns and losses aren't held back this way.
  const told = isOver ? ends[way] : { state: '0', context: '已收取快件' }
  if (age < 1 || parcel.told === told.state) return
  parcel.told = told.state
  await played.tell(number, told.state, [step(told.context), ...(isOver ? [taken] : [])])
}

const handedOver = { logisticsCode: 'byhand', logisticsCompany: '当面交付', logisticsNumber: '' }

/**
 * Does at most one thing per call, and the order of the branches decides which: a refund asked for
 * before shipping is answered before anything is sent.
 */
async function sell(life: Life, { state, wish, kind, afterSaleId }: Stand, today: number) {
  const { seller, side, orderId } = life
  const family = side === 'mall' ? 'mallOrderApi' : 'orderApi'
  const review = (type: '1' | '2', more = {}) => {
    const answer = { afterSaleId: afterSaleId!, type, examineRemark: '马上发货', ...more }
    return seller.post('/api/afterSaleApi/reviewAfterSalesApplication', answer)
  }
  const ship = (label: typeof handedOver) =>
    seller.post(`/api/${family}/deliverGoodsOrder`, { orderId, ...label })
  if (state === 'paid' && wish === 'applied') await review(seller.lies ? '2' : '1')
  else if (state === 'paid' && life.byHand) await ship(handedOver)
  else if (state === 'paid' && seller.lies)
    await (seller.ships && ship(send(life, 'none', today, () => undefined)))
  else if (state === 'paid' && life.goods !== 'way' && life.goods !== 'buyer') {
    // Three parcels in five arrive, one is returned and one is lost.
    const way = any<Way>(['comes', 'comes', 'comes', 'returns', 'lost'])
    const label = send(life, way, today, () => {
      // `carry` runs this on a later day. A returned piece is back in stock, so `out` drops again.
      // A lost one stays out, and sending a replacement then brings `out` to 2.
      life.goods = ({ comes: 'buyer', returns: 'seller', lost: 'lost', none: 'way' } as const)[way]
      if (way === 'returns') life.out--
    })
    // If the app refuses the shipment nothing has left the seller, so the parcel that `send` noted
    // is removed before it can arrive.
    if ((await ship(label)).code !== '0000000') return life.parcels.pop()
    life.goods = 'way'
    life.out++
  } else if (state === 'shipped' && seller.lies && side === 'mall' && chance(0.2)) {
    // The liar swaps in another made-up number. `life.goods` stays untouched, since nothing moves.
    const { logisticsCode, logisticsNumber } = send(life, 'none', today, () => undefined)
    const label = { orderId, logisticsCode, logisticsNumber }
    await seller.post('/api/mallOrderApi/updateOrderLogisticNumber', label)
  } else if (state === 'done' && !seller.lies && wish === 'applied') {
    const own = { userId: seller.id, type: '1' as const }
    const { list } = (await seller.get('/api/userInfoApi/doGetReceivingList', own)).data
    life.refused ||= kind === 'refund'
    await (kind === 'refund' ? review('2') : review('1', { receivingId: list[0]!.id }))
  } else if (wish === 'posted' && !seller.lies && life.goods === 'seller')
    await seller.post('/api/afterSaleApi/afterSaleConfirmReceipt', { afterSaleId: afterSaleId! })
}

async function buy(life: Life, { state, wish, afterSaleId, homeless }: Stand, today: number) {
  const { buyer, side, orderId, goods } = life
  const family = side === 'mall' ? 'mallOrderApi' : 'orderApi'
  // Being refused is an ordinary outcome in these lives, so a failed request is dropped instead of
  // ending the test.
  const ask = (type: '1' | '2') => askForMoney(buyer, orderId, 0, type).catch(() => undefined)
  const isOpen = ['applied', 'approved', 'posted', 'owed'].includes(wish ?? '')
  const post = (logisticsNumber: string) => {
    const label = { afterSaleId: afterSaleId!, logisticsCode: 'ems', logisticsNumber }
    return buyer.post('/api/afterSaleApi/afterSaleReturnGoods', label)
  }
  // Even a lying buyer confirms what really arrived. The day is noted only if the app accepted it.
  if (state === 'shipped' && goods === 'buyer') {
    const { code } = await buyer.post(`/api/${family}/confirmReceipt`, { orderId })
    if (code === '0000000') life.received = today
  } else if (side !== 'mall' || life.pays === 'outside') return
  else if (state === 'paid' && goods === 'seller' && !isOpen && today > 8) await ask('1')
  else if (state !== 'done') return
  else if (buyer.lies) {
    // Keeps the goods, and asks for the money when others have forgotten the sale, or sends nothing back.
    if (!isOpen) await ask(today > life.received + 16 ? '1' : '2')
    else if (wish === 'approved' && !homeless)
      await post(
        any(['', send(life, any(['none', 'returns']), today, () => undefined).logisticsNumber]),
      )
  } else if (!life.regrets) return
  else if (!wish && chance(0.5)) {
    // Meant to give the goods back, and takes the wrong wish back at once.
    const { id } = await askForMoney(buyer, orderId)
    await buyer.post('/api/afterSaleApi/cancelAfterSale', { afterSaleId: id })
  } else if (wish === 'approved' && !homeless && goods === 'buyer') {
    // The goods leave now, but the number isn't posted in this turn. A later turn does that,
    // perhaps after they have arrived.
    life.goods = 'way'
    send(life, 'comes', today, () => {
      life.goods = 'seller'
      life.out--
    })
  } else if (wish === 'approved' && goods !== 'buyer') {
    // Many type the number only when the time for it is over.
    const { number, sent } = life.parcels.at(-1)!
    // For a parcel sent on day 10 the number is posted in any turn from day 16 on; before that a
    // turn has one chance in five.
    if (today > sent + 5 || chance(0.2)) await post(number)
  } else if (!isOpen && wish !== 'refunded') await ask('2')
}

async function begin(n: number): Promise<Life> {
  const side = any(['mall', 'mall', 'mall', 'album', 'bill'] as const)
  const pays = any(['wallet', 'wallet', 'wechat', 'outside'] as const)
  const isFetched = side === 'bill' || chance(0.2)
  // At most one of the two lies, and neither does where the goods change hands at once.
  const liar = isFetched ? undefined : any(['seller', 'buyer', undefined] as const)
  const shop = { offline: side === 'mall' && pays === 'outside' }
  const made = await people({
    seller: { products: 1, posts: 1, address: true, shop },
    buyer: { canSpend: 1000 },
  })
  // The first day without a word. With 0 somebody never acts at all, with 4 the last active day is
  // 3.
  const silentFrom = () => any([0, 4, 8, 20, 40, 80])
  const seller = {
    ...made.seller,
    lies: liar === 'seller',
    ships: chance(0.5),
    silentFrom: silentFrom(),
  }
  const buyer = { ...made.buyer, lies: liar === 'buyer', silentFrom: silentFrom() }
  // Whoever hands goods over says so at once.
  if (isFetched) seller.silentFrom = 80
  // Whoever wants something is there for it.
  const regrets = !liar && !isFetched && chance(0.6)
  if (regrets || liar === 'buyer') buyer.silentFrom = 80
  const orderId = await order(side, pays, seller, buyer)
  const goods = isFetched ? 'buyer' : 'seller'
  // Goods that were fetched are with the buyer from the start, so one piece is already out of
  // stock.
  const facts = { goods, out: isFetched ? 1 : 0, received: 0, refused: false, parcels: [] } as const
  if (!orderId) throw new Error(`life ${n} of ${seed} has no order`)
  return { ...facts, parcels: [], side, pays, byHand: isFetched, seller, buyer, regrets, orderId }
}

async function order(side: Life['side'], pays: Life['pays'], seller: Person, buyer: Person) {
  const pickup = { buyId: buyer.id, deliveryMethod: '3' } as const
  const makes = {
    mall: () => ordered(buyer, seller),
    album: async () => (await orderFromAlbum(buyer, seller, { num: 1 })).data.orderId,
    bill: async () => (await billed(seller, undefined, pickup, 1)).orderId,
  }
  const orderId = await makes[side]()
  const family = side === 'mall' ? 'mallOrderApi' : 'orderApi'
  if (pays === 'outside') await seller.post(`/api/${family}/confirmCollectionOrder`, { orderId })
  else {
    const wish = { orderId, payPassword: '123456', remark: '' }
    const paymentMethod = pays === 'wallet' ? '4' : '2'
    const { data } = await buyer.post('/api/mallOrderApi/orderPayment', { ...wish, paymentMethod })
    // No notice of a WeChat payment arrives here, so the payment is booked directly.
    if (pays === 'wechat') await transaction(db, (tx) => bookPayment(tx, data.wxpay!))
  }
  return orderId
}

/** The money is with whoever lacks the goods, the stock counts what is there, and what was to go back did. */
async function faultOf(life: Life, { state, wish, kind }: Stand) {
  const { orderId, seller, buyer, side, pays, byHand, goods, out, regrets } = life
  // Alphabetically 'app' comes before 'buyer' and 'buyer' before 'seller'. So `max` names the
  // seller as soon as one share is theirs, and the app only if all are held. Without shares the
  // answer is ''.
  const [money] = await readRows<{ at: string }>(
    db,
    sql`select coalesce(max(case state when 'held' then 'app' when 'takenBack' then 'buyer' else 'seller' end), '') as at
    from share where of_id = ${orderId}`,
  )
  const [product] = side === 'mall' ? seller.products : seller.posts
  // Each SKU is taken to start with 5 pieces; what is missing from that has to equal `out`.
  const [shelf] = await readRows<{ missing: number }>(
    db,
    sql`select sum(5 - stock)::int as missing from sku where product_id = ${product!.id}`,
  )
  const isSold = goods === 'buyer'
  // 'app' fits neither case, so money still held after the last day is a fault. If the piece was
  // lost, the buyer must have the money.
  const isPaidRight = money!.at === (isSold ? 'seller' : 'buyer')
  const isEndedRight = (state === 'done') === isSold
  // The app holds no money that was paid outside, so there the order's state is judged: done if,
  // and only if, the buyer has the goods.
  const isRight = pays === 'outside' ? isEndedRight : isPaidRight
  const canReturn = side === 'mall' && pays !== 'outside' && life.received && !life.refused
  // A buyer who wanted to return the goods, and could have, must not still have them.
  const isStuck = regrets && canReturn && isSold
  if (isRight && shelf!.missing === out && !isStuck) return undefined
  const liar = [seller, buyer].findIndex(({ lies }) => lies)
  const silentFrom = [seller.silentFrom, buyer.silentFrom]
  const is = { goods, money: money!.at, state, wish, kind, missing: shelf!.missing, out }
  return { side, pays, byHand, regrets, liar: ['seller', 'buyer'][liar], silentFrom, ...is }
}

test(`whoever is silent, late or lying: goods and money are never with one and the same (SEED=${seed})`, async () => {
  const lives: Life[] = []
  // Started one by one, since parallel starts would mix up the draws of the generator.
  for (let n = 0; n < 48; n++) lives.push(await begin(n))
  for (let today = 1; today <= 130; today++) {
    const stands = await readStands()
    for (const life of lives) {
      // The couriers go first, so whoever acts today finds the goods where they have just arrived.
      // The stands, however, are those from the start of the day.
      for (const parcel of life.parcels) await carry(parcel, today)
      const stand = stands.get(life.orderId)!
      // Silence receives, too.
      if (stand.state === 'done') life.received ||= today
      // One side acts per day at most. With both present the seller does in 60 percent of cases
      // and the buyer in 60 percent of the rest, which is 24 percent.
      if (today < life.seller.silentFrom && chance(0.6)) await sell(life, stand, today)
      else if (today < life.buyer.silentFrom && chance(0.6)) await buy(life, stand, today)
    }
    // No deadline ends in the very second in which somebody acts, so that a life repeats.
    await moveClock(day + minute)
  }
  // Read afresh, because the last day changed things after the loop had read its stands.
  const stands = await readStands()
  const faults = await Promise.all(lives.map((life) => faultOf(life, stands.get(life.orderId)!)))
  expect(faults.filter(Boolean)).toEqual([])
}, 600_000)
