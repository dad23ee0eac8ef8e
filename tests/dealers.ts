import type { Person } from './people'

const period = { startTime: '2027-01-01', endTime: '2099-12-31' }
const shown = { address: '浙江省杭州市拱墅区延安路385号', latitude: 30.27, longitude: 120.167 }

/** Gives a company's goods-control map a dealer in Hangzhou and somebody who may look; the dealer's id. */
export async function addDealer(administrator: Person) {
  const store = { name: '陈慧敏', phone: '13800000001', shopName: '武林店', rank: 'B' }
  const person = { name: '小雅', phone: '13800000002', label: '代理', provinces: '浙江' }
  for (const entry of [
    { type: '1', ...store, ...shown, ...period } as const,
    { type: '2', ...person, ...period } as const,
  ])
    await administrator.post('/api/regionUserApi/addRegionUser', entry)
  const { data } = await administrator.get('/api/regionUserApi/doGetUserList', { type: '1' })
  return data.list[0]!.id
}
