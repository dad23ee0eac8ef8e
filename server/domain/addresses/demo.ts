import { eq } from 'drizzle-orm'
import { address } from '../../db/schema'
import type { DemoStep } from '../../demo/world'
import { addAddress, setDefaultAddress } from './addresses'

const hangzhou = { province: '330000', city: '330100', region: '330102' }
const guangzhou = { province: '440000', city: '440100', region: '440106' }

export const seed: DemoStep = async (db, { idOf, daysAgo }) => {
  const rows = [
    ['苏苏爱逛街', '1', '苏晓晓', hangzhou, '四季青街道江锦路88号3幢1202室'],
    ['苏苏爱逛街', '1', '苏晓晓（公司）', guangzhou, '体育西路191号中石化大厦B塔2508'],
    ['顾先生', '1', '顾明远', guangzhou, '珠江新城花城大道7号'],
    ['小满优选', '1', '陈小满', hangzhou, '望江东路332号望江国际2幢901室'],
    ['林夕女装', '1', '林夕', hangzhou, '杭海路31号四季青服装市场二楼2086'],
    ['林夕女装', '2', '林夕仓库', hangzhou, '杭海路601号三号仓'],
    ['林夕女装', '3', '王姐（湖州实体店）', hangzhou, '清泰街508号富春大厦一楼'],
  ] as const
  for (const [i, [owner, type, name, place, street]] of rows.entries()) {
    const userId = idOf(owner)
    const whom = { type, name, phone: `1200000010${i}`, ...place, address: street }
    const id = await addAddress(db, userId, whom)
    if (type === '1' && rows.findIndex((row) => row[0] === owner) === i)
      await setDefaultAddress(db, userId, id, true)
    await db
      .update(address)
      .set({ createTime: daysAgo(90 - i) })
      .where(eq(address.id, id))
  }
}
