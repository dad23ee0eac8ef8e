/*
 * Stores the people of the demo in three steps: accounts with their shops, then the ties between
 * them, then addresses. Names are the keys throughout, and idOf turns each into the account id
 * under which rows are stored. Times are counted back with daysAgo, so the records spread over the
 * past instead of sharing one moment.
 */
import { eq } from 'drizzle-orm'
import { account, address, follow, partnership, shop, visit } from '../db/schema'
import { addAddress, setDefaultAddress } from '../domain/addresses/addresses'
import { newId } from '../ids'
import { hashPassword } from '../passwords'
import { bannersOf, headOf, wechatCodeOf } from './gallery'
import { demoPassword, type DemoPerson } from './people'
import type { DemoStep } from './world'

export const seedPeople: DemoStep = async (db, { people, idOf, daysAgo }) => {
  // Hashed once, outside the map: all demo accounts share one password and so one stored hash.
  const passwordHash = await hashPassword(demoPassword)
  /** Whoever belongs to a company has begun with its pictures. */
  const frontOf = (person: DemoPerson) =>
    bannersOf(people.find(({ name }) => name === person.company) ?? person)
  await db.insert(account).values(
    people.map((person, i) => ({
      id: idOf(person.name),
      phone: person.phone,
      passwordHash,
      name: person.name,
      head: headOf(person),
      autograph: person.autograph,
      telephone: person.phone,
      wechat: person.wechat,
      wechatImage: wechatCodeOf(person),
      shopType: person.shopType,
      sysLevel: person.sysLevel ?? '99',
      companyId: person.company ? idOf(person.company) : '',
      jumpShopId: person.company ? idOf(person.company) : '',
      staffName: person.staffName ?? '',
      isExpert: person.isExpert ?? false,
      createTime: daysAgo(400 - i * 20),
    })),
  )
  await db
    .insert(shop)
    .values(people.map((person) => ({ userId: idOf(person.name), banners: frontOf(person) })))
}

export const seedTies: DemoStep = async (db, { people, idOf, daysAgo }) => {
  // Kept in a variable because the visits below are built from the same pairs. The second name
  // followed by the third person (i = 2, n = 1) dates from 60 - 8 - 1 = 51 days ago.
  const follows = people.flatMap(({ name, follows }, i) =>
    follows.map((other, n) => ({
      followerId: idOf(name),
      followedId: idOf(other),
      createTime: daysAgo(60 - i * 4 - n),
    })),
  )
  await db.insert(follow).values(follows)
  await db.insert(partnership).values(
    people.flatMap(({ name, sellsFor = {} }) =>
      Object.entries(sellsFor).map(([supplier, state]) => ({
        partnerId: idOf(name),
        supplierId: idOf(supplier),
        state: state === 'approved' ? '3' : '1',
        createTime: daysAgo(state === 'approved' ? 30 : 0.1),
      })),
    ),
  )
  // Four visits for each follow, the one of five days ago with the other side. The shift of i / 50
  // days, about 29 minutes per follow, keeps visits of different follows from falling on the same
  // moment.
  await db.insert(visit).values(
    follows.flatMap(({ followerId, followedId }, i) =>
      [0.05, 1, 5, 18].map((days, n) => ({
        id: newId(),
        visitorId: followerId,
        shopId: followedId,
        side: n === 2 ? '1' : '2',
        time: daysAgo(days + i / 50),
      })),
    ),
  )
}

const hangzhou = { province: '330000', city: '330100', region: '330102' }
const guangzhou = { province: '440000', city: '440100', region: '440106' }

export const seedAddresses: DemoStep = async (db, { idOf, daysAgo }) => {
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
    // The index completes the phone to eleven digits, which holds for up to ten rows.
    const whom = { type, name, phone: `1200000010${i}`, ...place, address: street }
    const id = await addAddress(db, userId, whom)
    // True just for an owner's first row, and if that has type 1: 林夕女装 gets its default from index
    // 4, not from the two rows after it.
    if (type === '1' && rows.findIndex((row) => row[0] === owner) === i)
      await setDefaultAddress(db, userId, id, true)
    // Dates the stored row afterwards: 90 days ago for the first address, 84 for the seventh.
    await db
      .update(address)
      .set({ createTime: daysAgo(90 - i) })
      .where(eq(address.id, id))
  }
}
