/*
 * Tests the address book and its spreadsheet export over HTTP against one shared test server. Each
 * test makes its own people, then checks both what the owner sees and what others are refused. The
 * steps within a test build on each other, so their order matters.
 */
import { inflateRawSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'
import { ordered, payFromWallet, ship } from '../../tests/trading'

const { origin, people } = await testServer()
/**
 * These codes are read back below as 浙江省杭州市西湖区.
 */
const hangzhou = { province: '330000', city: '330100', region: '330106' }

test('an address book: composed, searched, one default, closed to others', async () => {
  const { anna, bert, shop } = await people({
    anna: {
      follows: ['shop'],
      balance: 500,
      payPassword: true,
    },
    bert: {},
    shop: { products: 1 },
  })
  const save = (name: string, more = {}) =>
    anna.post('/api/userInfoApi/addReceiving', {
      type: 1,
      name,
      phone: '13900000000',
      address: '文三路 1 号',
      isDefault: 0,
      ...hangzhou,
      ...more,
    })
  const list = async (queryKey = '') =>
    (await anna.get('/api/userInfoApi/doGetReceivingList', { userId: anna.id, type: 1, queryKey }))
      .data.list
  await save('一号')
  // Again, because the answer was lost.
  await save('一号')
  await save('二号', { province: '110000', city: '110100', region: '110101' })
  // Three saves leave two rows, so the identical repeat added nothing. The newest address comes
  // first.
  expect((await list()).map((row) => row.allAddress)).toEqual([
    '北京市东城区 文三路 1 号',
    '浙江省杭州市西湖区 文三路 1 号',
  ])
  // The words match in different fields: 西湖 is in the address, 一号 in the name. The other address
  // lies in 东城 and drops out.
  expect((await list('西湖 一号')).map((row) => row.name)).toEqual(['一号'])
  // A percent sign is searched for as plain text; as an SQL wildcard it would match both rows.
  expect(await list('%')).toEqual([])

  // Newest first, hence the second address is taken before the first.
  const [second, first] = await list()
  const mark = (id: string, isDefault: number) =>
    anna.post('/api/userInfoApi/updateReceivingDefault', { id, type: 1, isDefault })
  // Marking both in turn shows that the later mark takes the default away from the earlier one.
  await mark(second!.id, 1)
  await mark(first!.id, 1)
  const { id, type, name, phone, address } = first!
  const saved = { id, type: type as '1', name, phone, address, ...hangzhou, isDefault: 0 }
  // The update sends isDefault 0, yet the address stays default below: editing doesn't clear the
  // mark. The default now also leads the list, ahead of the newer 二号.
  await anna.post('/api/userInfoApi/updateReceiving', { ...saved, name: '新名' })
  expect((await list()).map((row) => [row.name, row.isDefault])).toEqual([
    ['新名', '1'],
    ['二号', '0'],
  ])

  const read = (who: typeof bert) =>
    who.get('/api/userInfoApi/doGetReceivingList', { userId: anna.id, type: 1 })
  expect((await read(bert)).data.list).toEqual([])
  // A stranger sees nothing, and neither does the shop once the order is paid. Only after shipping
  // does the buyer's address appear to it.
  const orderId = await ordered(anna, shop)
  await payFromWallet(anna, orderId)
  expect((await read(shop)).data.list).toEqual([])
  await ship(shop, orderId)
  expect((await read(shop)).data.list).toMatchObject([{ name: '新名', isDefault: '1' }])
  // Bert owns none of these addresses, so he gets the same message as for a missing one, and the
  // last check shows nothing was changed.
  for (const reply of [
    await bert.post('/api/userInfoApi/deleteReceiving', { id }),
    await bert.post('/api/userInfoApi/updateReceiving', { ...saved, name: '别人' }),
    await bert.post('/api/userInfoApi/updateReceivingDefault', { id, type: 1, isDefault: 0 }),
  ])
    expect(reply.msg).toBe('地址不存在或已被删除')
  expect((await list())[0]).toMatchObject({ name: '新名', isDefault: '1' })
})

test('customers are exported as a spreadsheet, and nothing as no file', async () => {
  const { shop, other } = await people({ shop: {}, other: {} })
  // The name starts like a formula and holds angle brackets, and the phone starts with a zero, to
  // test what a spreadsheet could spoil.
  const customer = {
    type: 3,
    name: '=1+1 <林>',
    phone: '013900000000',
    address: '1 号',
    ...hangzhou,
  }
  await shop.post('/api/userInfoApi/addReceiving', customer as never)
  const download = (token: string) =>
    fetch(`${origin}/api/userInfoApi/exportReceivingList?type=3`, { headers: { token } })
  const file = await download(shop.user.token)
  expect(decodeURIComponent(file.headers.get('content-disposition')!)).toContain('客户.xlsx')
  const zip = Buffer.from(await file.arrayBuffer())
  const sheet = 'xl/worksheets/sheet1.xml'
  // In a ZIP file an entry's name stands just before its data if there is no extra field, so
  // inflating from the end of the name yields the sheet's XML.
  const text = inflateRawSync(zip.subarray(zip.indexOf(sheet) + sheet.length)).toString()
  // Brackets are escaped, while =1+1 and the leading zero survive as text.
  expect(text).toContain('>=1+1 &#60;林&#62;</t>')
  expect(text).toContain('>013900000000</t>')
  // No customers gives 404 instead of an empty file; no token gives 403.
  expect((await download(other.user.token)).status).toBe(404)
  expect((await download('')).status).toBe(403)
})
