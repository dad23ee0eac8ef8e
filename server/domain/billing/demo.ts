/*
 * Fills the demo world with billing data through the same functions that real shops use. The
 * company's warehouses come first, then each seller gets a book with customers, then one shop is
 * sent goods, and at last the bills are written. The books must precede the bills, because a bill
 * looks its customer up by name. Each dated step runs inside `at`, which sets the moment that it
 * reads from the clock.
 */
import type { Db } from '../../db/connection'
import { at, dayText, now } from '../../clock'
import { callerFor, type DemoStep, type DemoWorld } from '../../demo/world'
import { putInPlaces } from '../products/places'
import { newBill, saveBill } from './bills'
import { changeBook } from './book'
import { addCustomer, customersOf } from './customers'
import { newRecord, saveRecord } from './revenue'
import { sendTransfer, transferHeads } from './transfers'
import { addWarehouse } from './warehouses'

/**
 * Region, name, address, contact and phone, in the order in which openBook takes them apart. Bills
 * point at a customer by its place here, so moving one changes who buys.
 */
const customers = [
  ['浙江', '义乌小商品城 C区阿芳女装', '浙江省义乌市稠州北路1号C区3021', '何芳', '13800010001'],
  ['江苏', '常熟招商城丽人坊', '江苏省常熟市招商西路88号', '陆丽', '13800010002'],
  ['山东', '临沂批发城 佳佳服饰', '山东省临沂市兰山区工业大道12号', '孙佳', '13800010003'],
  ['湖北', '汉正街老陈档口', '', '', ''],
] as const

const company = '云裳服饰总部'
/** The salespeople of a shop, and the account where its money arrives. */
const sellers: Record<string, { staff: string[]; account: string }> = {
  林夕女装: { staff: ['林夕', '小周'], account: 'linxi_nvzhuang' },
  [company]: { staff: ['小雅', '阿强'], account: 'yunshang_hq' },
}
/** The days are those since a bill was written; `pieces` of each size. */
const bills: [shop: string, days: number, customer: number, products: number, pieces: number][] = [
  ['林夕女装', 6, 0, 2, 5],
  ['林夕女装', 3, 1, 1, 12],
  ['林夕女装', 0.2, 2, 3, 2],
  [company, 4, 1, 2, 6],
  [company, 1, 0, 1, 10],
]

async function openBook(db: Db, world: DemoWorld, shop: string) {
  const caller = await callerFor(db, world, shop)
  // The short name is the first two characters, such as 义乌. Key "4" is that of the price for
  // everybody.
  for (const [region, name, address, contactName, phone] of customers)
    await addCustomer(db, caller, {
      region,
      name,
      address,
      contactName,
      phone,
      accountType: '批发商',
      simplify: name.slice(0, 2),
      priceKey: '4',
      priceType: '零售价',
    })
  // The shop must have an entry in `sellers`; seed walks over its keys, so it has.
  const { staff, account } = sellers[shop]!
  await changeBook(db, caller.shopId, {
    couriers: ['中通快递', '德邦快递', '安能物流'],
    staff,
    alipayAccount: `${account}@example.com`,
    wxpayAccount: account,
  })
}

async function write(db: Db, world: DemoWorld, [shop, , buyer, count, num]: (typeof bills)[0]) {
  const shopId = world.idOf(shop)
  const staffName = sellers[shop]!.staff.at(-1)!
  const name = customers[buyer]![1]
  // The last four characters have to be enough to find the customer: 阿芳女装 for the first one. The
  // first hit is taken, so two names with the same ending would be mixed up.
  const { customerList } = await customersOf(db, shopId, { queryKey: name.slice(-4) })
  const customer = customerList[0]!
  const goods = world.products.filter(({ owner }) => owner === shop).slice(0, count)
  const { id, orderCode } = await newBill(db, shopId)
  // This is the day that seed has set for the bill, not the real one, and the payment below gets
  // the same.
  const day = dayText(now())
  // Only sizes with more than 2 * num + 10 in stock are billed, at most four of a product: 12
  // pieces each need a stock of at least 35.
  await saveBill(db, shopId, {
    id,
    createTime: day,
    customerId: customer.id,
    customerName: customer.name,
    staffName,
    remark: '',
    freightMethod: '寄付',
    freight: 1500,
    deliverable: true,
    logisticsName: '中通快递',
    logisticsNumber: '',
    goods: goods.flatMap(({ skus }) =>
      skus
        .filter(({ stock }) => stock > 2 * num + 10)
        .slice(0, 4)
        .map(({ id: skuId }) => ({
          skuId,
          num,
          price: 6800,
        })),
    ),
  })
  // Only bills of the first customer, whose place is 0, go on to get a payment. It names the bill
  // by its number.
  if (buyer) return
  const { id: recordId } = await newRecord(db, shopId, customer.id)
  await saveRecord(db, shopId, recordId, {
    billCode: orderCode,
    customerId: customer.id,
    ourAccount: '微信',
    statementDate: day,
    amount: 2e5,
    remark: '先付一部分',
    paymentMethod: '微信',
    expenseItem: '货款',
    createUserName: staffName,
  })
}

/** The company keeps a part of its goods elsewhere. */
async function fillWarehouses(db: Db, world: DemoWorld) {
  const sizes = world.products
    .filter(({ owner }) => owner === company)
    .flatMap((product) => product.skus)
  for (const [name, part] of [
    ['杭州仓', 0.5],
    ['广州仓', 0.2],
  ] as const) {
    const warehouseId = await addWarehouse(db, world.idOf(company), name)
    // Both shares are taken from the same starting stock, not from what the first warehouse left.
    // Of 15 pieces 7 go to one and 3 to the other, and as the parts add up to 0.7, they never
    // exceed the stock.
    const moves = sizes.map(({ id: skuId, stock }) => {
      return { skuId, warehouseId, num: Math.floor(stock * part) }
    })
    await putInPlaces(db, moves)
  }
}

/** A supplier's delivery that the shop still has to receive. */
async function sendGoods(db: Db, world: DemoWorld, shop: string) {
  // The fifth and sixth product of the shop. Their rows are texts in the order of the first five
  // heads, the last being half the price, rounded.
  const goods = world.products.filter(({ owner }) => owner === shop).slice(4, 6)
  const rows = goods.flatMap(({ code, price, skus }) =>
    skus
      .slice(0, 3)
      .map(({ color, size }) => [code, color, size, '20', String(Math.round(price * 0.5))]),
  )
  await sendTransfer(db, world.idOf(shop), [transferHeads.slice(0, 5), ...rows])
}

export const seed: DemoStep = async (db, world) => {
  await fillWarehouses(db, world)
  for (const shop of Object.keys(sellers)) {
    await at(world.daysAgo(30), () => openBook(db, world, shop))
  }
  await at(world.daysAgo(0.2), () => sendGoods(db, world, '林夕女装'))
  // A shop's bills stand from the oldest to the newest. nextNumber starts again at 1 when the day
  // differs from the one in the book, so going back to an earlier day would repeat its numbers.
  for (const bill of bills) await at(world.daysAgo(bill[1]), () => write(db, world, bill))
}
