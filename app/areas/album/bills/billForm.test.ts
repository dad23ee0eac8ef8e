import { expect, test } from 'vitest'
import { emptyBill, sentBill } from './billForm'

const copied = {
  buyId: '7',
  buyName: '苏苏爱逛街',
  receivingId: 'home',
  receivingName: '苏小姐',
  receivingPhone: '13900000001',
  receivingAddress: '浙江省杭州市 文三路1号',
}
const account = { buyId: '7', name: '苏苏爱逛街' }
const work = { ...account, id: 'work', name: '苏雨', phone: '13900000002', allAddress: '上海市' }

test.each([
  ['a copied order goes to its person', account, copied, '苏小姐', 'home'],
  ['an address that was chosen has its own', work, copied, '苏雨', 'work'],
  ['somebody without an address has a name', account, null, '苏苏爱逛街', undefined],
])('%s', (_, buyer, from, name, id) => {
  expect(sentBill(emptyBill(), buyer, from)).toMatchObject({ receivingName: name, receivingId: id })
})
