import { expect, test } from 'vitest'
import { operatorAt } from '../../../tests/desk'
import { testServer } from '../../../tests/server'

const { origin, db, people } = await testServer()
const { deskPassword } = await import('./password')
const { newId } = await import('../../ids')
const { revenueRecord, withdrawal } = await import('../../db/schema')

test('payments that wait come first, and all others by search and pages', async () => {
  const { anna, ben } = await people({
    anna: { account: { name: '安娜 & Co' } },
    ben: { account: { name: '本' } },
  })
  const note = (shopId: string, customerName: string, day: string, settled?: Date) => {
    const time = new Date(day)
    const times = { statementTime: time, createTime: time, writeOffTime: settled }
    const form = { code: newId(), customerId: '', customerName, amount: 10_000, saved: true }
    return { id: newId(), shopId, ...form, ...times }
  }
  const settled = Array.from({ length: 60 }, (_, n) =>
    note(anna.id, `付清的客户${n + 10}`, '2026-12-01', new Date()),
  )
  await db.insert(revenueRecord).values([note(ben.id, '久等的客户', '2026-01-01'), ...settled])
  const desk = await operatorAt(origin, deskPassword())
  const customers = async (query = '') =>
    (await desk.show(`payments${query}`)).match(/(付清|久等)的客户\d*/g)

  const [first, second] = [await customers(), await customers('?page=2')]
  expect(first![0]).toBe('久等的客户')
  expect(new Set([...first!, ...second!]).size).toBe(61)
  expect(await customers(`?search=${ben.phone}`)).toEqual(['久等的客户'])
  const found = await customers(`?search=${encodeURIComponent('安娜 客户42')}`)
  expect(found).toEqual(['付清的客户42'])
  expect(await customers('?search=100%25')).toBeNull()
})

test('who has waited longest for a withdrawal stands first, however many are open', async () => {
  const { anna } = await people({ anna: {} })
  const wishes = Array.from({ length: 60 }, (_, n) => ({
    id: newId(),
    userId: anna.id,
    cents: 100 + n,
    charge: 0,
    openId: '',
    wechatName: '',
    createTime: new Date(Date.UTC(2026, 0, 1 + n)),
    ...(n < 5 && { state: 'paidOut' as const, endTime: new Date(Date.UTC(2026, 5, 1 + n)) }),
  }))
  await db.insert(withdrawal).values(wishes.toReversed())
  const desk = await operatorAt(origin, deskPassword())
  const sums = async (query: string) =>
    [...(await desk.show(`withdrawals${query}`)).matchAll(/￥1\.(\d\d)/g)].map(([, n]) => Number(n))
  const shown = [...new Set([...(await sums('')), ...(await sums('?page=2'))])]
  expect(shown).toEqual([...Array.from({ length: 55 }, (_, n) => n + 5), 4, 3, 2, 1, 0])
})

test('only a company gets a warehouse', async () => {
  const { head, buyer } = await people({
    head: { account: { sysLevel: '0', name: '云裳总部' } },
    buyer: { account: { shopType: '0', name: '小林' } },
  })
  const desk = await operatorAt(origin, deskPassword())
  const add = ({ phone }: { phone: string }) =>
    desk.act('warehouses/add', { phone, name: '杭州仓' })
  expect(await add(buyer)).toBe('小林不是公司账号，没有仓库')
  expect(await desk.show('warehouses')).toContain(`value="${head.phone}">云裳总部`)
  expect(await add(head)).toBe('已新增：云裳总部 杭州仓')
})

test('a seller gets a company, hires, and gives it up when nobody is left', async () => {
  const { head, partner } = await people({
    head: {},
    partner: { account: { shopType: '2' } },
  })
  const desk = await operatorAt(origin, deskPassword())
  const open = ({ phone }: { phone: string }) => desk.act('companies/open', { phone })
  const terms = { proportion: '3', rebate: '', department: '销售部', dateEntry: '2027-01-01' }
  const clerk = { staffName: '小雅', phone: '13911112222', password: 'hx82mq1z', ...terms }
  const hire = async () =>
    (await head.post('/api/companyApi/addStaffUser', { ...clerk, commissionType: '1' })).msg
  expect(await open(partner)).toBe('该账号是合伙人，没有自己的商品')
  expect(await hire()).toContain('权限')
  expect(await open(head)).toContain('已开通公司')
  expect(await hire()).toBe('操作成功')
  expect(await open(head)).toBe('该账号已开通公司')

  const close = () => desk.act('companies/close', { id: head.id })
  expect(await close()).toBe('公司还有1位员工或下级店铺，请先由公司移除')
  const shown = await desk.show('companies')
  expect(shown).toContain(head.phone)
  // The button would only be refused.
  expect(shown).not.toContain('取消公司')
  const wish = { state: '1', salesType1: '3', salesType2: '0' } as const
  const { list } = (await head.get('/api/companyApi/doGetStaffUserList2', wish)).data
  await head.post('/api/companyApi/deleteStaffUser', { staffId: list[0]!.id })
  expect(await close()).toContain('已取消公司')
  expect(await hire()).toContain('权限')
  expect(await desk.show('companies')).not.toContain(head.phone)
})

test('the operator lets a shop read the phones of its visitors', async () => {
  const { seller } = await people({ seller: {} })
  const desk = await operatorAt(origin, deskPassword())
  const path = '/api/shopDataApi/doGetVisitorAndPopularity'
  const reads = async () => (await seller.get(path, { type: '1' })).data.showVisitorPhone
  expect(await reads()).toBe(false)
  await desk.act('shops/turn', { id: seller.id, switch: 'showVisitorPhone', on: '1' })
  expect(await reads()).toBe(true)
  await desk.act('shops/turn', { id: seller.id, switch: 'showVisitorPhone' })
  expect(await reads()).toBe(false)
})
