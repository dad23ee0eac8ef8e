import { at } from '../../clock'
import { salesroomOf, storefrontOf } from '../../demo/gallery'
import type { DemoStep } from '../../demo/world'
import { addStore } from './stores'

const hangzhou = { province: '330000', city: '330100', region: '330102' }
const huzhou = { province: '330000', city: '330500', region: '330502' }
const guangzhou = { province: '440000', city: '440100', region: '440111' }

const stores = [
  ['林夕女装', '林夕女装四季青店', '林夕', hangzhou, '杭海路31号四季青服装市场二楼2086'],
  ['林夕女装', '林夕女装湖州店', '林晓', huzhou, '红旗路86号浙北大厦一楼'],
  ['老周皮具', '老周皮具三元里批发部', '周建国', guangzhou, '解放北路1356号桂花岗皮具城A128'],
] as const

export const seed: DemoStep = async (db, { idOf, people, daysAgo }) => {
  for (const [n, [owner, shopName, contacts, place, address]] of stores.entries()) {
    const person = people.find(({ name }) => name === owner)!
    const pictures = [storefrontOf(person), salesroomOf(person)]
    const store = {
      ...{ shopName, contacts, ...place, address, wechat: person.wechat },
      ...{ phone: `1200000020${n}`, images: n === 1 ? pictures.toReversed() : pictures },
    }
    await at(daysAgo(60 - n), () => addStore(db, idOf(owner), store))
  }
}
