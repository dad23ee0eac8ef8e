/*
 * Plays random days at a shop's counter against a real test server and compares the app with sums
 * done separately on paper. Each deed changes the form and the paper record together; afterwards
 * the screen must show what the paper says. Bills are written, saved, paid and corrected, while
 * prices, freight rules, names and goods change in between. After saving, the places that show a
 * bill must agree with the paper, and at the end the stock must too. One seeded generator makes
 * the choices of a day, so a failing day can be played again by its seed.
 */
import { eq } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'
import { hold, newPhone, phone, reload, setUp } from '../../../tests/phoneInHand'
import { testServer } from '../../../tests/server'

/**
 * The server has to stand before the modules below are loaded. They are therefore imported with
 * `await import`; a static import would run ahead of this line.
 */
const { db, people } = await testServer()
const { product, salesBill, salesBillLine, sku } = await import('@server/db/schema')
const { billSheet } = await import('@server/domain/billing/read')
const { books, findCustomers, nothingOffered } = await import('./books')
const { blankBill, buyerOf } = await import('./forms')
const { entryOf, marked } = await import('./lines')
const { useNewBill } = await import('./useNewBill')
const { useRevenueEntry } = await import('./useRevenueEntry')
const { useSavedBill } = await import('./useSavedBill')
type Kind = keyof typeof books

/**
 * Random numbers that follow from the seed. The state is shared by `random`, `any` and `chance`,
 * so one more call anywhere shifts all later choices, and an old seed then plays another day.
 */
function dice(seed: number) {
  // Seed 1 becomes 48271, so `random(5)` gives 1; the next state is 182605794, which gives 4. The
  // product stays below 2^53, so no digit is lost.
  const random = (most: number) => (seed = (seed * 48271) % 2147483647) % most
  return {
    random,
    // An empty list gives undefined in spite of the `!`, so callers look first whether there is
    // anything to pick.
    any: <T>(list: readonly T[]) => list[random(list.length)]!,
    chance: (percent: number) => random(100) < percent,
  }
}

// What a seller reckons with a pencil: amounts in yuan, nothing of it taken from the app.

interface Customer {
  id: string
  name: string
  /** Where goods are sent; only 浙江 and 广东 have a rule. */
  province: string
  /** Whether they buy at the price of the first level. */
  isOld: boolean
}
/**
 * The first `first` pieces cost `freight` together, and every further one costs `more`.
 */
interface Rule {
  first: number
  freight: number
  more: number
}
interface Shop {
  rules: Record<string, Rule>
  /** Of each article what everybody pays, and what old customers do. */
  prices: Record<string, { all: number; old: number }>
}
/**
 * The paper record of one bill, changed in place by the deeds. A colour missing from `prices` has
 * no typed price and goes by the agreed one or the shop's.
 */
interface Said {
  customer: Customer
  method: string
  /** By size, "article colour size", as all were called in the morning. */
  pieces: Record<string, number>
  /** By colour, "article colour". */
  prices: Record<string, number>
  /**
   * Three cases: missing means that the rule decides, a number was typed, and 'emptied' means that
   * the field was cleared and counts as 0.
   */
  freight?: number | 'emptied'
  /** The shop as it was when the bill was saved, and for whom that was. */
  deal?: { shop: Shop; customer: Customer; prices: Record<string, number>; hadGoods: boolean }
}
/**
 * The order matters: `rename` finds the next bigger or smaller size by its place in this list.
 */
const sizeNames = [
  'XS',
  'S',
  'M',
  'L',
  'XL',
  '2XL',
  '3XL',
  '4XL',
  '5XL',
  '6XL',
  '7XL',
  '8XL',
  '9XL',
]
/**
 * 'K1 red XL' gives 'K1 red'. This works as long as no colour has a space in its name.
 */
const colourOf = (size: string) => size.split(' ').slice(0, 2).join(' ')

/**
 * Reckons a bill from the paper record alone. Goods go by the price of each colour; freight goes
 * by the typed amount or else by the rule of the province. For a saved bill the old terms may go
 * on, prices and freight rule each under a condition of its own.
 */
function owedFor(said: Said, shop: Shop, byLevel: boolean) {
  const { customer, deal } = said
  const isOld = (who: Customer) => byLevel && who.isOld
  const priceOf = (colour: string) => {
    const { all, old } = shop.prices[colour.split(' ')[0]!]!
    // A price agreed at saving holds while the customer's level is the same, even if the customer
    // is another one. From old to not old, or back, today's price counts.
    const agreed = deal && isOld(deal.customer) === isOld(customer) && deal.prices[colour]
    // A company's prices have no decimals.
    const today = byLevel ? Math.floor(isOld(customer) ? old : all) : all
    // A typed price goes before all others. `||` is needed after that because `agreed` can be
    // false as well as undefined. Without either, K2 at 80.5 costs 80 at a company and 80.5
    // otherwise.
    return said.prices[colour] ?? (agreed || today)
  }
  const sizes = Object.entries(said.pieces)
  const count = sizes.reduce((all, [, num]) => all + num, 0)
  const goods = sizes.reduce((all, [size, num]) => all + num * priceOf(colourOf(size)), 0)
  // Typed customers all have an empty id, so the province has to be compared too: another address
  // ends the old freight rule.
  const isHeld = deal?.customer.id === customer.id && deal.customer.province === customer.province
  const rule = (isHeld ? deal.shop : shop).rules[customer.province]
  const isFree = ['自提', '到付'].includes(said.method)
  // With first 5, freight 8 and more 2, seven pieces cost 8 + 2 × 2 = 12, and three cost 8.
  // Without a rule or pieces, or with 自提 or 到付, it is 0.
  const ruled =
    rule && count && !isFree ? rule.freight + rule.more * Math.max(0, count - rule.first) : 0
  const typed = said.freight === 'emptied' ? 0 : said.freight
  /** Everything has come back, and nobody sends it again. */
  const isCalledOff = !count && Boolean(deal?.hadGoods)
  // `??` keeps a typed 0 as a real answer; only a missing amount falls back on the rule.
  const freight = isCalledOff ? 0 : (typed ?? ruled)
  return { count, goods, freight, total: goods + freight, priceOf, isHeld, isCalledOff }
}

/** An address that tells no province. */
const nowhere = '?'
const nobody: Customer = { id: '', name: '', province: '', isOld: false }

/** A shop with its customers and goods, and a bill that is written on one of its phones. */
async function counter(kind: Kind) {
  // A company has a staff account as its colleague. In the other kind the seller stands in on a
  // second phone with the same account.
  const account = kind === 'company' ? { sysLevel: '0' } : {}
  const { seller } = await people({ seller: { account, products: 2, stock: 500 } })
  const colleague =
    kind === 'company'
      ? (await people({ staff: { account: { sysLevel: '88', companyId: seller.id } } })).staff
      : seller
  const { data } = await seller.get('/api/freightTemplateApi/doGetProvince')
  const provinceIds = (name: string) =>
    data.list.flatMap(({ list }) => list).find((one) => one.name === name)!.id
  const shop: Shop = {
    rules: {},
    prices: { K1: { all: 159, old: 100 }, K2: { all: 80.5, old: 60 } },
  }
  const setRule = async (province: string, rule: Rule) => {
    // The rules are replaced and not changed in place: a saved deal holds a shallow copy of the
    // shop, and its rules would otherwise change with it. `setPrice` does the same with the
    // prices.
    shop.rules = { ...shop.rules, [province]: rule }
    await seller.post('/api/freightTemplateApi/addFreightTemplate', {
      type: '1',
      provinceIds: provinceIds(province),
      firstNum: rule.first,
      firstFreight: rule.freight,
      continuousNum: 1,
      continuousFreight: rule.more,
    })
  }
  await setRule('浙江', { first: 5, freight: 8, more: 2 })
  await setRule('广东', { first: 1, freight: 10, more: 1.5 })
  const setPrice = async (article: string, all: number) => {
    const { old } = shop.prices[article]!
    shop.prices = { ...shop.prices, [article]: { all, old } }
    const prices = { marketPrice: all * 100 }
    // 'K1' is the first product, 'K2' the second. The database keeps cents, the paper yuan, and
    // what old customers pay stays as it was.
    const { id } = seller.products[Number(article.slice(1)) - 1]!
    await db.update(product).set(prices).where(eq(product.id, id))
  }
  for (const [n, { id }] of seller.products.entries())
    await db
      .update(product)
      .set({ code: `K${n + 1}`, ...(n && { marketPrice: 8050, tagPrice: 12000 }) })
      .where(eq(product.id, id))
  if (kind === 'company')
    await seller.postJson('/api/companyApi/updateCompanyLevelConfig', {
      type: '2',
      lists: [{ name: '老客户', discount: '5', type: '2', levelCode: '' }],
    })
  /** What each size was called in the morning. */
  const called = new Map(
    seller.products.flatMap(({ skus }, n) =>
      skus.map(({ id, color, size }): [string, string] => [id, `K${n + 1} ${color} ${size}`]),
    ),
  )
  /** A colour gets another name, or all sizes of an article were one off. */
  async function rename({ any, chance }: Dice) {
    // Colours and sizes are read anew from the database, since an earlier renaming may have
    // changed them. `called` keeps the morning's names by id, so the paper isn't touched.
    const article = any(seller.products)
    const rows = await db.select().from(sku).where(eq(sku.productId, article.id))
    // All sizes of the article may have been deleted.
    if (!rows.length) return ''
    const { color } = any(rows)
    const ofColour = rows.filter((one) => one.color === color)
    // Of one that has lost a size nobody could tell that it was the same.
    if (ofColour.length > 1 && chance(50)) {
      for (const row of ofColour)
        await db
          .update(sku)
          .set({ color: `${color}*` })
          .where(eq(sku.id, row.id))
      return `${color} is ${color}* now`
    }
    const places = rows.map(({ size }) => sizeNames.indexOf(size))
    // Going down is possible only if the smallest size isn't already the first of the list.
    const isDown = Math.min(...places) > 0 && chance(50)
    // Each size moves to a place that is already free. Going up, the biggest is first: L becomes
    // XL before M becomes L, so a colour doesn't have two rows of one size in between. Going down,
    // it starts with the smallest.
    const inTurn = rows.toSorted(
      (a, b) => (sizeNames.indexOf(b.size) - sizeNames.indexOf(a.size)) * (isDown ? -1 : 1),
    )
    for (const { id, size } of inTurn)
      await db
        .update(sku)
        .set({ size: sizeNames[sizeNames.indexOf(size) + (isDown ? -1 : 1)] })
        .where(eq(sku.id, id))
    return `${article.name} is one size ${isDown ? 'smaller' : 'bigger'}`
  }
  const customers: Customer[] = []
  // Old and new customers share a province with a rule, and 江苏 has none, so its freight is 0
  // unless typed. In a shop without levels `isOld` has no effect on paper.
  for (const [name, province, isOld] of [
    ['阿芳', '浙江', false],
    ['老陈', '浙江', true],
    ['丽人', '江苏', false],
    ['佳佳', '广东', true],
  ] as const) {
    const form = { region: province, name, address: '', contactName: '', phone: '13800010001' }
    if (kind === 'own') await seller.post('/api/openOrderApi/addCustomer', form)
    else
      await seller.post('/api/dravikApi/addCustomer', {
        ...form,
        accountType: '批发商',
        simplify: name,
        address: '城里',
        contactName: name,
        priceType: isOld ? '老客户' : '零售价',
        priceKey: isOld ? '1' : '4',
      })
    // The id is looked up by name, and the first hit is taken, so no name here may be part of
    // another.
    const { data: found } = await seller.get('/api/openOrderApi/getCustomerList', {
      queryKey: name,
    })
    customers.push({ id: found.customerList[0]!.id, name, province, isOld })
  }
  return { seller, colleague, shop, called, customers, setRule, setPrice, rename }
}
type Counter = Awaited<ReturnType<typeof counter>>

type Editing = ReturnType<typeof useSavedBill>['editing']
type Dice = ReturnType<typeof dice>

/** An emptied freight was meant for the customer and the way before. */
function choose(said: Said, isAnother: boolean) {
  // A typed number such as 12 stays with another customer. Deleting the field, instead of setting
  // 0, hands the freight back to the rule.
  if (isAnother && said.freight === 'emptied') delete said.freight
}

/** What somebody does at the form, on the phone and on paper. */
function hands(kind: Kind, { seller, customers, called }: Counter, { random, any, chance }: Dice) {
  const book = books[kind]
  // Needs at least one line. The colour is told by the first size of the row, through its id and
  // the morning's name.
  function pickRow(editing: Editing) {
    const line = any(editing.lines)
    const row = any(line.selectColorList)
    return { line, row, colour: colourOf(called.get(row.allsizeList[0]!.skuId)!) }
  }
  return {
    async chooseCustomer(editing: Editing, said: Said) {
      const customer = any(customers)
      // The customer is taken from the latest ones, found by a typed name, or handed over by the
      // choosing screen. If nobody listens for that screen, the buyer is set directly.
      const way = any(['latest', 'typed', 'screen'] as const)
      const asked = way === 'typed' ? customer.name : ''
      const found = (await findCustomers(book, asked))!.find(({ id }) => id === customer.id)!
      if (way === 'typed') {
        // While a name is being typed the buyer has no id. Choosing even the same customer again
        // therefore counts as a change, and an emptied freight lapses.
        editing.buyer = { ...nameOnly, buyName: asked }
        choose(said, said.customer.id !== '')
        choose(said, true)
      } else choose(said, said.customer.id !== customer.id)
      const choosing = phone().hears.get(`${book.folder}/chooseCustomer`)
      if (way === 'screen' && choosing) choosing(buyerOf(found))
      else editing.buyer = buyerOf(found)
      said.customer = customer
    },
    async typeCustomer(editing: Editing, said: Said) {
      // Addresses with the province that should be found in them: one by its city alone, one not
      // at all, and 新疆, which has no rule.
      const [address, province] = any([
        ['', ''],
        ['浙江省杭州市四季青路9号', '浙江'],
        ['杭州四季青路9号', '浙江'],
        ['四季青路9号', nowhere],
        ['新疆乌鲁木齐', '新疆'],
      ] as const)
      choose(said, said.customer.id !== '')
      editing.buyer = { ...nameOnly, buyName: '散客' }
      editing.form.address = address
      said.customer = { ...nobody, name: '散客', province }
    },
    async enter(editing: Editing, said: Said) {
      const at = random(2)
      const name = `K${at + 1}`
      const { id } = seller.products[at]!
      // Has to come before `entryOf`, which reads what is already billed from the screen opened
      // here.
      editing.enter(id)
      const reply = await book.readProduct(id)
      const { product: goods, warehouses } = reply.data!
      const entry = entryOf(goods, warehouses[0]!.colorList, phone().opened!.query.billed)
      const typed = chance(30) ? any([40, 50, 33.5]) : undefined
      const before = { ...said.pieces }
      // One to three sizes are counted, and the same one may come up twice; the last count stands.
      for (let n = random(3); n >= 0; n--) {
        const row = any(entry.selectColorList)
        const cell = any(row.allsizeList)
        const size = called.get(cell.skuId)!
        // One time in five the size gets the count it already has, so an entry that changes
        // nothing comes up too.
        cell.num = chance(20) ? (said.pieces[size] ?? 0) : random(5)
        said.pieces[size] = cell.num
      }
      // What was counted up and down again hasn't changed.
      const sizes = Object.entries(said.pieces).filter(([size, num]) => num !== (before[size] ?? 0))
      // A typed price is meant for the colours whose counts changed or, if none did, for all
      // colours of the article on the bill.
      const changed = new Set(sizes.map(([size]) => colourOf(size)))
      const price = typed === undefined ? null : String(typed)
      phone().hears.get(`${book.folder}/enterProduct`)!({ line: marked(entry, []), price })
      if (typed === undefined) return
      // Read after the entry was handed over, so that colours which have just come onto the bill
      // are among them.
      for (const colour of coloursOn(editing, called))
        if (colour.startsWith(name) && (changed.has(colour) || !changed.size))
          said.prices[colour] = typed
    },
    count(editing: Editing, said: Said) {
      if (!editing.lines.length) return
      const cell = any(pickRow(editing).row.allsizeList)
      // 0 to 8 pieces. A 0 stays on paper as a count, and the row stays on the form, unlike with
      // `remove`.
      cell.num = random(9)
      said.pieces[called.get(cell.skuId)!] = cell.num
    },
    typePrice(editing: Editing, said: Said) {
      if (!editing.lines.length) return
      const { row, colour } = pickRow(editing)
      // undefined empties the field: the typed price is struck from the paper too, and the agreed
      // or today's price counts again.
      const price = any([40, 45.5, 159, undefined])
      row.price = String(price ?? '')
      if (price) said.prices[colour] = price
      else delete said.prices[colour]
    },
    remove(editing: Editing, said: Said) {
      if (!editing.lines.length) return
      const { line, row, colour } = pickRow(editing)
      editing.remove(line, row)
      delete said.prices[colour]
      for (const size of Object.keys(said.pieces))
        if (colourOf(size) === colour) delete said.pieces[size]
    },
    chooseMethod(editing: Editing, said: Said) {
      // 寄付 stands twice, so it comes up two times in five.
      const method = any(['寄付', '寄付', '到付', '自提', '月结'])
      editing.freightMethod = method
      choose(said, said.method !== method)
      said.method = method
    },
    typeFreight(editing: Editing, said: Said) {
      const freight = any([12, 'emptied', 6.5] as const)
      editing.freight = freight === 'emptied' ? '' : String(freight)
      said.freight = freight
    },
  }
}
const nameOnly = { buyId: '', priceKey: '', priceType: '', rule: null }
/**
 * The colours in the order of the rows on the screen. `check` sets prices against them one by one,
 * so both must walk the lines in the same way.
 */
const coloursOn = (editing: Editing, called: Counter['called']) =>
  editing.lines.flatMap(({ selectColorList }) =>
    selectColorList.map(({ allsizeList }) => colourOf(called.get(allsizeList[0]!.skuId)!)),
  )

/** However busy the machine is. */
const isOpen = ({ form }: ReturnType<typeof useSavedBill>) =>
  vi.waitFor(() => expect(form.value).toBeTruthy(), 10_000)

/** The terms of a bill from the moment on at which it was saved. */
function dealOf(said: Said, shop: Shop, byLevel: boolean): Said['deal'] {
  // The record still has the deal from before here. If that holds, its shop is passed on, so a
  // freight rule outlasts any number of corrections. Assign the result to `said.deal` only after
  // the save that it describes.
  const { priceOf, isHeld } = owedFor(said, shop, byLevel)
  const sold = Object.keys(said.pieces).filter((size) => said.pieces[size])
  // Colours with a typed price are left out, since that price stands in the record itself. A
  // colour sold in several sizes comes up several times, and `fromEntries` makes one of them.
  const free = sold.map(colourOf).filter((colour) => said.prices[colour] === undefined)
  return {
    hadGoods: sold.length > 0,
    customer: said.customer,
    shop: isHeld ? said.deal!.shop : { ...shop },
    prices: Object.fromEntries(free.map((colour) => [colour, priceOf(colour)])),
  }
}

/** Every place that tells of a saved bill: the list, its detail, the sheet, and the customer's link. */
async function toldOf(kind: Kind, { seller }: Counter, id: string) {
  const own = '/api/openOrderApi'
  const [row] = await db.select().from(salesBill).where(eq(salesBill.id, id))
  const { code, shareKey: key } = row!
  const { orderList } = (await seller.get(`${own}/doGetOrderList`, { queryKey: '', limit: 500 }))
    .data
  const listed = orderList.find((one) => one.id === id)!
  const { order } = (await seller.get(`${own}/doGetOrderDetail`, { orderId: id })).data
  const link = (await seller.get(`${own}/doGetSharedOrder`, { xsId: id, key })).data.order
  const { rows } = await billSheet(db, seller.id, { customerId: '', queryKey: '' })
  // A row of the sheet is told by position: the bill's number first, the pieces fifth, the total
  // eighth. A new column in between would break this.
  const [, , , , count, , , total] = rows.find(([number]) => number === code)!
  const column = books[kind].billColumns.find(({ title }) => title === '实际金额')!
  // The list shows money as text: '￥1,234.5' has to become '1234.5' before it can be a number.
  const shown = String(column.text!(listed as never)).replaceAll(/[￥,]/g, '')
  return {
    code,
    counts: [listed.num, order.num, link.num, count],
    totals: [shown, listed.orderPrice, order.orderPrice, link.orderPrice, total].map(Number),
    owed: [listed.owed, order.owed].map(Number),
  }
}

/**
 * SEED plays one seed again; otherwise there are eight new ones, from 1 to a million. 0 is left
 * out because the generator would stay at 0.
 */
const seeds = process.env.SEED
  ? [Number(process.env.SEED)]
  : Array.from({ length: 8 }, () => 1 + Math.floor(Math.random() * 1e6))
/**
 * Every seed is played for both kinds, which makes sixteen days without SEED.
 */
const days = seeds.flatMap((seed) => (['own', 'company'] as const).map((kind) => ({ kind, seed })))

test.each(days)('a day at the counter, kind $kind, comes to what a pencil says, SEED=$seed', play)

/**
 * One whole day: the helpers inside share the shop, the phone, the log and the bills written so
 * far, so they work only in the order in which the loop near the end calls them.
 */
async function play({ kind, seed }: { kind: Kind; seed: number }) {
  const roll = dice(seed)
  const { random, any, chance } = roll
  const store = await counter(kind)
  const { seller, colleague, shop, called, setRule, setPrice } = store
  const byLevel = kind === 'company'
  const book = books[kind]
  const deeds = hands(kind, store, roll)
  type Deed = keyof typeof deeds
  const all = Object.keys(deeds) as Deed[]
  /** Somebody waits for what these read. */
  const asking: Deed[] = ['chooseCustomer', 'enter']
  const mine = newPhone(seller)
  hold(mine)
  const offered = { ...nothingOffered(), ...(await book.readOffered()) }
  const choices = { offered, customers: [], readOffered: vi.fn(), readCustomers: vi.fn() }

  const log: string[] = []
  // Goes with the expectations as their message, so that a failure shows the deeds that led to it.
  const told = () => [...log, ...phone().said].join('\n')
  const sums = (said: Said) => owedFor(said, shop, byLevel)
  function check(editing: Editing, said: Said) {
    // The form reckons in cents and the paper in yuan. All amounts here are whole or half yuan,
    // which floating point holds exactly, so they can be compared without rounding.
    const { count, goods, freight, priceOf } = sums(said)
    const shown = editing.sums
    // A freight that was typed waits for the first goods.
    const charged = said.deal || editing.lines.length ? freight : 0
    expect(
      [shown.pieces, shown.goods / 100, shown.freight / 100, shown.total / 100],
      told(),
    ).toEqual([count, goods, charged, goods + charged])
    const prices = editing.lines.flatMap((line) =>
      line.selectColorList.map((row) => Number(editing.priceOf(line, row))),
    )
    expect(prices, told()).toEqual(coloursOn(editing, called).map(priceOf))
  }
  async function act(editing: Editing, said: Said, deed: Deed, isLast = false) {
    // What the form asks by itself may get no answer: it asks again before it is saved.
    phone().isDeaf = !asking.includes(deed) && chance(30)
    // The first wait lets the form's own question run while the phone may still be deaf. Then the
    // phone hears again, and the second wait below gets the answer. With `isLast` there is neither
    // wait nor check, so the next save meets an unfinished form.
    await deeds[deed](editing, said)
    if (!isLast) await editing.known({ quiet: true })
    phone().isDeaf = false
    log.push(`${deed} ${JSON.stringify({ ...said, deal: undefined })}`)
    // The screen shows what it knows.
    if (isLast) return
    await editing.known()
    check(editing, said)
  }
  /** Taps until it is saved: then the bill comes to what stood on the screen. */
  async function tapSave(id: () => string, editing: Editing, save: () => unknown, done: string) {
    // A tap may bring something other than success, and four are allowed. The total is read before
    // each one, because the saved bill must equal what was on the screen when the successful tap
    // was made.
    for (let n = 0; n < 4; n++) {
      const shown = editing.sums.total
      phone().said = []
      await save()
      log.push(`saving ${shown / 100}: ${phone().said.join()}`)
      if (!phone().said.includes(done)) continue
      const [bill] = await db.select().from(salesBill).where(eq(salesBill.id, id()))
      return expect(bill!.goods + bill!.freight, told()).toBe(shown)
    }
    expect.fail(`it can't be saved\n${told()}`)
  }
  /** A form wants to know that no freight is meant: a company's always, others where no rule can be found. */
  function sayNoFreight(editing: Editing, said: Said) {
    // Applies to all bills of a company, but in the other kind only to an address without a
    // province.
    if (!byLevel && said.customer.province !== nowhere) return
    // Nothing needs saying if there is a freight, or if the way of sending bears none. Otherwise 0
    // is typed on the form and on paper alike.
    if (sums(said).freight || ['自提', '到付'].includes(said.method)) return
    editing.freight = '0'
    said.freight = 0
  }

  interface Written {
    id: string
    said: Said
    paid: number
  }
  const bills: Written[] = []
  const gone: string[] = []
  async function checkSaved({ id, said, paid }: Written) {
    const { count, total } = sums(said)
    const { counts, totals, owed, code } = await toldOf(kind, store, id)
    expect(counts, told()).toEqual(counts.map(() => count))
    // The totals stay as they are after a payment; only what is owed goes down by it.
    expect([...totals, ...owed], told()).toEqual([
      ...totals.map(() => total),
      ...owed.map(() => total - paid),
    ])
    return code
  }
  /** Its money is proposed as it stands now, and some of it comes. */
  async function collect(bill: Written) {
    const orderCode = await checkSaved(bill)
    const revenue = setUp(mine, () => useRevenueEntry(book))
    await revenue.begin({ ...blankBill(), saved: true, orderCode })
    // If nothing is due, or too much was paid, the form must propose 0 and no buyer.
    const due = sums(bill.said).total - bill.paid
    const { form } = revenue
    expect([Number(form.amountCollected), form.buyer.buyId], told()).toEqual(
      due > 0 ? [due, bill.said.customer.id] : [0, ''],
    )
    if (due <= 0 || chance(30)) return
    // Half is rounded up to whole yuan: of 159 due, 80 are paid.
    form.amountCollected = String(chance(50) ? due : Math.ceil(due / 2))
    Object.assign(form, { ourAccount: '微信', paymentMethod: '微信', createUserName: '小周' })
    bill.paid += Number(form.amountCollected)
    log.push(`paid ${form.amountCollected}`)
    await revenue.save()
    expect(mine.said, told()).toContain('保存成功')
    await checkSaved(bill)
  }

  async function write() {
    log.push('— a new bill')
    // Kept as a function so that `reload` can build the form again, which must then show the same
    // bill.
    const open = () => useNewBill(book, choices)
    mine.drafts.clear()
    mine.said = []
    let writing = setUp(mine, open)
    // The way that the form proposes goes onto the paper, or the first check would reckon with
    // another one.
    const method = writing.form.freightMethod
    const said: Said = { customer: nobody, method, pieces: {}, prices: {} }
    // 5 to 14 deeds, with about one reload in ten.
    for (let n = 5 + random(10); n > 0; n--) {
      await act(writing.editing, said, any(all))
      if (chance(90)) continue
      log.push('reload')
      writing = reload(mine, open)
      check(writing.editing, said)
    }
    // Taken only now, since each reload replaces `writing` and an earlier `editing` would belong
    // to the old form.
    const { form, editing } = writing
    // A loop, because an entry can consist of zeros alone, or set sizes back to 0.
    while (!sums(said).count) await act(editing, said, 'enter')
    if (!said.customer.name) await act(editing, said, 'chooseCustomer')
    if (!said.method) await act(editing, said, 'chooseMethod')
    sayNoFreight(editing, said)
    form.staffName = '小周'
    form.logisticsName = '中通'
    if (!form.orderCode) await writing.begin()
    const bill = { id: '', said, paid: 0 }
    if (byLevel && chance(40)) {
      const payment = { expenseItem: '货款', bank: '微信', ourAccount: '微信' }
      bill.paid = 20
      Object.assign(form.payment, { ...payment, paymentMethod: '微信', createUserName: '小周' })
      form.payment.amountCollected = '20'
    }
    if (chance(40)) {
      log.push('the answer is lost')
      mine.losesAnswer = true
      // The server may have saved the bill although the phone doesn't hear of it. What is changed
      // next must end up in that bill and not in a second one.
      await writing.save()
      if (chance(50)) await act(editing, said, any(['count', 'typePrice']))
      while (!sums(said).count) await act(editing, said, 'enter')
      sayNoFreight(editing, said)
      // The payment is corrected from 20 to 30 on the form and on paper. Later checks expect 30 in
      // all, so the first 20 mustn't count as well.
      if (bill.paid && chance(50)) form.payment.amountCollected = String((bill.paid = 30))
    } else {
      // Somebody is in a hurry, and the shop isn't what it was a moment ago.
      if (chance(50)) await act(editing, said, 'typeCustomer', true)
      // The form isn't told of this price. The paper reckons with it at once, so the saved bill
      // must come to the new one.
      if (chance(30)) await setPrice('K1', 150 + random(40))
      sayNoFreight(editing, said)
    }
    await tapSave(() => writing.form.id, editing, writing.save, '开单成功')
    bill.id = writing.form.id
    said.deal = dealOf(said, shop, byLevel)
    bills.push(bill)
    await collect(bill)
  }

  /** Somebody corrects a bill, and perhaps a colleague adds a piece meanwhile. */
  async function correct(bill: Written) {
    const { id, said } = bill
    // A saved bill has the colours that were sold, and no others.
    for (const size of Object.keys(said.pieces)) if (!said.pieces[size]) delete said.pieces[size]
    // A typed price goes with its colour: if it stayed on paper, it would come back when the
    // colour is entered again.
    const sold = Object.keys(said.pieces).map(colourOf)
    for (const colour of Object.keys(said.prices))
      if (!sold.includes(colour)) delete said.prices[colour]
    await checkSaved(bill)

    log.push('an old bill is opened')
    const theirs = newPhone(colleague)
    const open = () => useSavedBill(book, id)
    // Half of the time a colleague has opened the bill before anything is changed, and so still
    // sees the old counts later.
    const there = chance(50) ? setUp(theirs, open) : undefined
    if (there) await isOpen(there)
    const here = setUp(mine, open)
    await isOpen(here)
    check(here.editing, said)
    // The counts that the colleague sees; the piece added further down is reckoned from them and
    // not from the newer ones.
    const before = { ...said.pieces }
    if (chance(60)) log.push(await store.rename(roll))
    // With a colleague at the same bill, entering, removing and typing prices are left out, so the
    // rows stay those that both have opened.
    const theirOwn: Deed[] = ['count', 'chooseCustomer', 'chooseMethod', 'typeFreight']
    for (let n = random(4); n >= 0; n--) await act(here.editing, said, any(there ? theirOwn : all))
    sayNoFreight(here.editing, said)
    if (!there && chance(40)) {
      const saved = () => db.select().from(salesBill).where(eq(salesBill.id, id))
      // Compared after the lost answer: if the row has changed, the save took hold and new terms
      // count from then on. If not, the old deal stays.
      const asItWas = JSON.stringify(await saved())
      log.push('the answer is lost')
      mine.losesAnswer = true
      await here.save()
      mine.losesAnswer = false
      // Whether goods have come back is still known from before.
      const { hadGoods } = said.deal!
      if (JSON.stringify(await saved()) !== asItWas)
        said.deal = { ...dealOf(said, shop, byLevel)!, hadGoods }
      // Changed once more without waiting, so that the next save has to cope with both the lost
      // answer and a new change.
      await act(here.editing, said, any(['count', 'chooseCustomer']), true)
      sayNoFreight(here.editing, said)
    }
    await tapSave(() => id, here.editing, here.save, '提交成功')
    // Must come before the new deal, which forgets that there were goods. With a typed 12 left on
    // paper, the empty bill would owe 12 again.
    if (sums(said).isCalledOff) delete said.freight
    said.deal = dealOf(said, shop, byLevel)
    // What has left the shop is sold no more, also by a colleague who still sees it.
    const forSale = (there?.editing.lines ?? []).flatMap(({ selectColorList }) =>
      selectColorList.flatMap(({ allsizeList }) =>
        allsizeList
          .filter(({ skuId }) => !gone.includes(skuId))
          .map((cell) => ({ cell, size: called.get(cell.skuId)! })),
      ),
    )
    if (there && forSale.length) {
      hold(theirs)
      const { cell, size } = any(forSale)
      // The colleague's count replaces what was written on this phone for that size; the other
      // sizes keep the newer counts.
      said.pieces[size] = cell.num = (before[size] ?? 0) + 1
      log.push(`a colleague writes ${size} ${cell.num}`)
      await there.save()
      // After the first tap the colleague's form must show the changes of both. Only the second
      // one has to report success.
      check(there.editing, said)
      sayNoFreight(there.editing, said)
      await there.save()
      expect(theirs.said, told()).toContain('提交成功')
      // The own phone is taken up again before the money is collected with it.
      hold(mine)
      said.deal = dealOf(said, shop, byLevel)
    }
    await collect(bill)
  }

  for (let n = 0; n < 5; n++) {
    await write()
    log.push('the shop has other prices and rules')
    if (chance(50))
      await setRule(any(['浙江', '广东']), { first: 2, freight: 5 + random(9), more: 1 })
    if (chance(50)) await setPrice('K1', 150 + random(40))
    // Up to three sizes of K2 are deleted, one after the other: the number already gone is the
    // place of the next.
    if (chance(50) && gone.length < 3) {
      const { id, color, size } = seller.products[1]!.skus[gone.length]!
      await db.delete(sku).where(eq(sku.id, id))
      gone.push(id)
      log.push(`K2 ${color} ${size} leaves the shop`)
    }
    if (chance(40)) log.push(await store.rename(roll))
    // Any bill of the day so far, so some are corrected several times and others under much older
    // terms.
    await correct(any(bills))
  }

  const lines = await db.select().from(salesBillLine)
  const stock = await db.select().from(sku)
  // The ids from the morning are still right after renaming. A size has 500 less what stands on
  // all bills together, so lost answers and corrections mustn't book anything twice. Deleted sizes
  // have no stock left to compare.
  for (const { id } of seller.products.flatMap(({ skus }) => skus)) {
    const sold = lines.filter(({ skuId }) => skuId === id).reduce((sum, { num }) => sum + num, 0)
    if (!gone.includes(id)) expect(stock.find((row) => row.id === id)!.stock).toBe(500 - sold)
  }
}
