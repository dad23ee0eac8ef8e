/*
 * Plays whole cases of writing, saving and changing bills against a test server and its database,
 * with one phone for each person or form. `begun` fills a new form, `written` also saves it and
 * gives its id, and `opened` loads a saved bill into a form of its own. Many cases save twice: the
 * first attempt shows what has changed meanwhile, the second agrees to it. Forms reckon in cents,
 * while `savedTotal` gives yuan from the database. A piece costs 159 yuan unless a case changes
 * the price.
 */
import { eq } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { billCustomer } from '../../../tests/billing'
import type { Person } from '../../../tests/people'
import { hold, newPhone, setUp } from '../../../tests/phoneInHand'
import { testServer } from '../../../tests/server'
import type { Buyer } from './forms'

/**
 * The server is set up before the modules below are loaded. Static imports would run ahead of this
 * line, hence the awaited ones.
 */
const { db, people } = await testServer()
const { product, salesBill, sku } = await import('@server/db/schema')
const { books, nothingOffered } = await import('./books')
const { buyerOf, noBuyer } = await import('./forms')
const { entryOf, marked } = await import('./lines')
const { useNewBill } = await import('./useNewBill')
const { useRevenueEntry } = await import('./useRevenueEntry')
const { useSavedBill } = await import('./useSavedBill')

const book = books.own
/**
 * A buyer with a name but no customer record, so that the form asks for terms by the typed
 * address.
 */
const passerBy = { ...noBuyer(), buyName: '散客' }
const choices = {
  offered: nothingOffered(),
  customers: [],
  readOffered: vi.fn(),
  readCustomers: vi.fn(),
}

/** Freight to a province, whatever is sent. */
async function setFreight(seller: Person, name: string, firstFreight: number) {
  const { data } = await seller.get('/api/freightTemplateApi/doGetProvince')
  const province = data.list.flatMap(({ list }) => list).find((one) => one.name === name)!
  // The first 99 cost `firstFreight` together and whatever follows adds 0, so the small bills here
  // pay one flat amount: 18 yuan for two pieces as for one.
  const amounts = { firstNum: 99, firstFreight, continuousNum: 1, continuousFreight: 0 }
  const rule = { type: '1' as const, provinceIds: province.id, ...amounts }
  await seller.post('/api/freightTemplateApi/addFreightTemplate', rule)
}

/** A form for a new bill, with pieces by "colour size" of the seller's product. */
async function begun(seller: Person, buyer: Buyer, pieces: Record<string, number>) {
  const phone = newPhone(seller)
  const bill = setUp(phone, () => useNewBill(book, choices))
  const { data } = await book.readProduct(seller.products[0]!.id)
  const entry = entryOf(data!.product, data!.warehouses[0]!.colorList)
  // Sizes that `pieces` doesn't name are set to 0, so the bill holds just what the case lists.
  for (const { colorName, allsizeList } of entry.selectColorList)
    for (const cell of allsizeList) cell.num = pieces[`${colorName} ${cell.sizeName}`] ?? 0
  // Plays the answer of the product entry: the form registered its listener under this path, and
  // the goods come onto the bill the way they do from the screen.
  phone.hears.get(`${book.folder}/enterProduct`)!({ line: entry, price: null })
  bill.editing.buyer = buyer
  bill.form.staffName = '小周'
  return { phone, bill }
}
async function written(...bill: Parameters<typeof begun>) {
  const { bill: form } = await begun(...bill)
  await form.save()
  expect(form.saved).toBe(true)
  return form.form.id
}
/**
 * The bill arrives from the server after the form is set up, so this waits for it. `form` is
 * unwrapped once and is the object that stood then; `editing` reads through to the current one.
 */
async function opened(seller: Person, id: string) {
  const phone = newPhone(seller)
  const bill = setUp(phone, () => useSavedBill(book, id))
  await vi.waitFor(() => expect(bill.form.value).toBeTruthy())
  return { phone, ...bill, form: bill.form.value! }
}
async function savedTotal(id: string) {
  const [bill] = await db.select().from(salesBill).where(eq(salesBill.id, id))
  return (bill!.goods + bill!.freight) / 100
}

// Two pieces make 318 yuan, saved without an address and so without freight. Typing one changes no
// sum yet. The first save learns of the 18 yuan, shows 336 and leaves 318 in the database; the
// second writes 336.
test('freight that nobody has seen yet is shown before it is saved', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  await setFreight(seller, '浙江', 18)
  const id = await written(seller, passerBy, { '红 S': 2 })
  const { phone, form, editing, save } = await opened(seller, id)
  form.address = '浙江省杭州市四季青路9号'
  expect(editing.sums.total).toBe(31_800)
  await save()
  expect(phone.said.join()).toContain('总金额现为￥336.00')
  expect([await savedTotal(id), editing.sums.total]).toEqual([318, 33_600])
  await save()
  expect(await savedTotal(id)).toBe(336)
})

// The goods were entered at 159 yuan, and the price then rises to 200. Saving has to ask for the
// address's terms as well, and still must stop at the new 2 × 200 = 400 instead of writing it.
test('a price that a colleague has raised isn’t saved unseen, also where an address is typed', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { phone, bill } = await begun(seller, passerBy, { '红 S': 2 })
  const raised = { marketPrice: 20_000, tagPrice: 20_000 }
  await db.update(product).set(raised).where(eq(product.id, seller.products[0]!.id))
  bill.form.address = '浙江省杭州市四季青路9号'
  await bill.save()
  expect(bill.saved).toBe(false)
  expect(phone.said.join()).toContain('总金额现为￥400.00')
  expect(bill.editing.sums.total).toBe(40_000)
})

// The city in the second address is enough to find the province. `known` asks again because the
// address differs from the one its terms were read for. The 1000 cents of freight are then on the
// form before saving, so one save is enough.
test('an address that tells no province is asked for it, where the shop has rules', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  await setFreight(seller, '广东', 10)
  const { phone, bill } = await begun(seller, passerBy, { '红 S': 1 })
  bill.form.address = '四季青路9号'
  await bill.editing.known()
  await bill.save()
  expect([bill.saved, phone.said.at(-1)]).toEqual([false, expect.stringContaining('省份或城市')])
  bill.form.address = '广州市天河区1号'
  await bill.editing.known()
  await bill.save()
  expect([bill.saved, bill.editing.sums.freight]).toEqual([true, 1000])
})

// The bill starts with five black pieces, and the colleague adds six red ones. Taking black off in
// the older form must not undo that: its first save reports red going from none to six, and the
// second leaves 6 × 159 yuan.
test('whoever takes a colour off leaves what a colleague has added', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const id = await written(seller, passerBy, { '黑 S': 5 })
  const mine = await opened(seller, id)
  const theirs = await opened(seller, id)
  const { data } = await book.readProduct(seller.products[0]!.id)
  const [billed] = theirs.editing.billed
  const entry = entryOf(data!.product, data!.warehouses[0]!.colorList, billed)
  entry.selectColorList.find(({ colorName }) => colorName === '红')!.allsizeList[0]!.num = 6
  theirs.phone.hears.get(`${book.folder}/enterProduct`)!({ line: entry, price: null })
  await theirs.save()
  hold(mine.phone)
  const [line] = mine.editing.lines
  mine.editing.remove(line!, line!.selectColorList[0]!)
  await mine.save()
  expect(mine.phone.said.join()).toContain('红 S：无 → 6件')
  expect(mine.editing.sums.pieces).toBe(6)
  await mine.save()
  expect(await savedTotal(id)).toBe(6 * 159)
})

// Three pieces cost 477 yuan, with 8 of freight 485. The rule then becomes 10, but `fang` was read
// before and still carries the old one. The second customer gets today's rule by hand, so that the
// save whose answer is lost agrees with the server. Back at the first customer the form would
// reckon 485 again; it has to show 487 and be saved once more before that counts.
test('after a saving without an answer a form finds out what was agreed on', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  await setFreight(seller, '浙江', 8)
  const [fang, chen] = [await billCustomer(seller, '阿芳'), await billCustomer(seller, '老陈')]
  const id = await written(seller, buyerOf(fang), { '红 S': 3 })
  expect(await savedTotal(id)).toBe(485)
  const { phone, editing, save } = await opened(seller, id)
  await setFreight(seller, '浙江', 10)
  const now = await billCustomer(seller, '小王')
  editing.buyer = buyerOf({ ...chen, rule: now.rule })
  phone.losesAnswer = true
  await save()
  editing.buyer = buyerOf(fang)
  await save()
  expect(phone.said.join()).toContain('总金额现为￥487.00')
  expect(editing.sums.total).toBe(48_700)
  await save()
  expect(phone.said).toContain('提交成功')
  expect(await savedTotal(id)).toBe(487)
})

// Without couriers the form proposes 自提. Once there is one to choose, the proposal gives way to an
// empty field. `named` is reactive so that the form notices the exchange, and `nextTick` lets its
// watchers run first.
test('goods are picked up for as long as nobody has named a courier', async () => {
  const { seller } = await people({ seller: {} })
  const offered = { ...nothingOffered(), staff: [{ name: '小周', code: '' }] }
  const named = reactive({ ...choices, offered })
  const bill = setUp(newPhone(seller), () => useNewBill(book, named))
  expect(bill.form.freightMethod).toBe('自提')
  named.offered = { ...offered, couriers: ['中通'] }
  await nextTick()
  expect(bill.form.freightMethod).toBe('')
})

// Both forms know the colour as 红 while the stock calls it 玫红 by the time they save, so matching
// by colour name would fail. One adds three of the second size, the other lowers the first from
// two to one: joined, that makes four pieces.
test('two people’s changes join, also where a colour got another name meanwhile', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const id = await written(seller, passerBy, { '红 S': 2 })
  const [mine, theirs] = [await opened(seller, id), await opened(seller, id)]
  await db.update(sku).set({ color: '玫红' }).where(eq(sku.color, '红'))
  theirs.editing.lines[0]!.selectColorList[0]!.allsizeList[1]!.num = 3
  await theirs.save()
  hold(mine.phone)
  mine.editing.lines[0]!.selectColorList[0]!.allsizeList[0]!.num = 1
  await mine.save()
  expect(mine.editing.sums.pieces).toBe(1 + 3)
  await mine.save()
  expect(await savedTotal(id)).toBe(4 * 159)
})

// Of five pieces the bill took four, which leaves one in stock. For this bill five are therefore
// available and six are not. Its row is taken off before the entry is opened, so the four can be
// known only from `agreed`, which lists the sizes by `skuId`.
test('what a saved bill took of the stock is there for it, also after its row was taken off', async () => {
  const { seller } = await people({ seller: { products: 1, stock: 5 } })
  const id = await written(seller, passerBy, { '红 S': 4 })
  const { phone, editing } = await opened(seller, id)
  const [line] = editing.lines
  editing.remove(line!, line!.selectColorList[0]!)
  editing.enter(line!.productId)
  const { billed, agreed } = phone.opened!.query
  const { data } = await book.readProduct(line!.productId)
  const stock = data!.warehouses[0]!.colorList
  const entry = entryOf(data!.product, stock, billed)
  const cell = entry.selectColorList
    .flatMap((row) => row.allsizeList)
    .find(({ skuId }) => skuId in agreed.sizes)!
  // Sets the one cell that the bill had agreed on and tells whether any size is then marked as out
  // of stock.
  const isShortOf = (num: number) => {
    cell.num = num
    return marked(entry, stock, agreed).selectColorList.some((row) =>
      row.allsizeList.some(({ outStock }) => outStock),
    )
  }
  expect([isShortOf(5), isShortOf(6)]).toEqual([false, true])
})

// The first save reaches the server with three pieces, though the form doesn't hear of it. After
// the bill was changed there, a save with four is not taken over: the form reports the difference,
// shows the saved three and counts as saved. Only then can `begin` empty it for the next bill.
test('a bill that was saved without an answer and changed since makes room for the next', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const { phone, bill } = await begun(seller, passerBy, { '红 S': 3 })
  phone.losesAnswer = true
  await bill.save()
  await book.setDeliverable(bill.form.id, true)
  bill.editing.lines[0]!.selectColorList[0]!.allsizeList[0]!.num = 4
  await bill.save()
  expect(phone.said.at(-1)).toContain('红 S：3件 → 4件')
  expect([bill.saved, bill.editing.sums.pieces]).toEqual([true, 3])
  await bill.begin()
  expect([bill.saved, bill.editing.sums.pieces]).toEqual([false, 0])
})

test('money is proposed for the bill of today, though that of yesterday was left open', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const bills = [
    await begun(seller, passerBy, { '红 S': 1 }),
    await begun(seller, passerBy, { '红 S': 2 }),
  ]
  // One revenue form serves both bills, and it keeps what the first round left in it. The changed
  // date makes that entry one of another day, so the second round must propose the second bill's
  // code and 318 yuan in place of the first one's 159.
  const revenue = setUp(newPhone(seller), () => useRevenueEntry(book))
  for (const { bill, phone } of bills) {
    hold(phone)
    await bill.save()
    await revenue.begin(bill.form)
    expect(revenue.form).toMatchObject({
      orderCode: bill.form.orderCode,
      amountCollected: String(bill.editing.sums.total / 100),
    })
    // The night is over.
    revenue.form.statementDate = '2099-12-31'
  }
})

// The older form still holds three red pieces when black ones are entered on it. `entryOf` gets
// today's stock, where the colour is 玫红, together with the bill's line, where it is 红. The result
// must be the two black pieces alone, not five with the red ones back under either name.
test('a colour that a colleague took off stays off, also where other goods were entered under new names', async () => {
  const { seller } = await people({ seller: { products: 1 } })
  const id = await written(seller, passerBy, { '红 S': 3 })
  const [mine, theirs] = [await opened(seller, id), await opened(seller, id)]
  const [line] = theirs.editing.lines
  theirs.editing.remove(line!, line!.selectColorList[0]!)
  await theirs.save()
  await db.update(sku).set({ color: '玫红' }).where(eq(sku.color, '红'))
  hold(mine.phone)
  const { data } = await book.readProduct(line!.productId)
  const entry = entryOf(data!.product, data!.warehouses[0]!.colorList, mine.editing.billed[0])
  entry.selectColorList.find(({ colorName }) => colorName === '黑')!.allsizeList[0]!.num = 2
  mine.phone.hears.get(`${book.folder}/enterProduct`)!({ line: entry, price: null })
  await mine.save()
  expect(mine.editing.sums.pieces).toBe(2)
})
