/*
 * Fills a seller's book through the server's HTTP API, so that tests start from records the server
 * made itself. writeBook runs the whole course: settings, a customer, a bill, a part payment and
 * an uploaded spreadsheet, then returns the ids that the server gave out along the way.
 */
import { workbook } from '@server/spreadsheet/write'
import type { Person } from './people'

const own = '/api/openOrderApi'
export const billDay = '2027-01-31'

/** A customer in somebody's book, by their name. */
export async function billCustomer(seller: Person, name = '阿芳女装', region = '浙江') {
  const form = { region, name, address: '浙江省义乌市稠州北路1号', contactName: '何芳' }
  await seller.post(`${own}/addCustomer`, { ...form, phone: '13800010001' })
  // Give each customer of one seller a distinct name: the record is found by searching for it, and
  // the first match is returned.
  const { data } = await seller.get(`${own}/getCustomerList`, { queryKey: name })
  return data.customerList[0]!
}

/** Sends a spreadsheet of goods to a shop, as its supplier does on a computer. */
export async function sendGoods(origin: string, seller: Person, rows: (string | number)[][]) {
  const { url } = (await seller.post(`${own}/doGetTransferOrderUrl`, {})).data
  const form = new FormData()
  // Rows must keep this order of columns: item number, colour, size, count, price.
  const heads = ['货号', '颜色', '尺码', '数量', '单价']
  form.set('file', new Blob([await workbook([heads, ...rows])]), 'goods.xlsx')
  // A relative url is resolved against origin. An HTTP error doesn't throw here; its text is
  // returned like any other reply.
  const reply = await fetch(new URL(url, origin), { method: 'POST', body: form })
  return reply.text()
}

/** A book with couriers and staff, a customer, a bill, its payment, and goods on their way. */
export async function writeBook(origin: string, seller: Person) {
  const names = { logisticsNameList: '中通快递,德邦快递', staffList: '小周' }
  await seller.post(`${own}/updateSellerSetting`, { ...names, alipayAccount: '', wxpayAccount: '' })
  const { id: buyId, name: buyName } = await billCustomer(seller)
  // The server issues the id first, and the bill is then submitted under it.
  const { id, orderCode, shareKey } = (await seller.post(`${own}/getNewOrder`, {})).data
  await seller.postJson(`${own}/submitNewOrder`, {
    order: {
      id,
      createTime: billDay,
      buyId,
      buyName,
      staffName: '小周',
      remark: '',
      freightMethod: '寄付',
      freight: 10,
      logisticsName: '中通快递',
      logisticsNumber: '',
      isDeliverGoods: true,
    },
    goods: seller.products[0]!.skus.map(({ id: skuId }) => ({ skuId, num: 2, price: 50 })),
  })
  const record = (await seller.post(`${own}/doGetRevenueRecordsNumber`, { buyId })).data
  await seller.post(`${own}/updateRevenueRecords`, {
    id: record.id,
    orderCode,
    buyId,
    ourAccount: '微信',
    statementDate: billDay,
    amountCollected: 200,
    moneyRemark: '先付一部分',
  })
  await sendGoods(origin, seller, [[seller.products[0]!.name, '红', 'S', 3, 30]])
  // This has to follow the upload, which creates the transfer; an empty list gives a fallback id
  // rather than an error.
  const { list } = (await seller.get(`${own}/doGetTransferOrderList`, { queryKey: '' })).data
  return { xsId: id, orderCode, shareKey, ssId: record.id, transferId: list[0]?.id ?? '' }
}
