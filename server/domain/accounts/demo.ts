/*
 * Fills the accounts of a demo world: one account row and one front row for each of the people
 * given, with ids from idOf and times counted back by daysAgo. Companies, staff and experts are
 * tied together by name, which idOf turns into an id.
 */
import { dayText } from '../../clock'
import { account, shop } from '../../db/schema'
import { bannersOf, headOf, wechatCodeOf } from '../../demo/gallery'
import { demoPassword, type DemoPerson } from '../../demo/people'
import type { DemoStep } from '../../demo/world'
import { hashPassword } from '../../passwords'

export const seed: DemoStep = async (db, { people, idOf, daysAgo }) => {
  // One hash serves all the rows, since everybody signs in with the same demo password.
  const passwordHash = await hashPassword(demoPassword)
  /** Whoever belongs to a company has begun with its pictures. */
  const frontOf = (person: DemoPerson) =>
    bannersOf(people.find(({ name }) => name === person.company) ?? person)
  /** The first buyer's is on the day on which the demo begins. */
  const birthdayOf = ({ shopType }: DemoPerson, i: number) =>
    shopType === '0' ? `${1987 + i}${dayText(daysAgo(23 * (i - 1))).slice(4)}` : ''
  // The shop an expert sells for comes before the company; who has neither gets an empty id.
  const above = ({ company, expertOf = company }: DemoPerson) => (expertOf ? idOf(expertOf) : '')
  await db.insert(account).values(
    people.map((person, i) => ({
      id: idOf(person.name),
      phone: person.phone,
      passwordHash,
      name: person.name,
      head: headOf(person),
      autograph: person.autograph,
      telephone: person.phone,
      birthday: birthdayOf(person, i),
      wechat: person.wechat,
      wechatImage: wechatCodeOf(person),
      shopType: person.shopType,
      sysLevel: person.sysLevel ?? '99',
      companyId: person.company ? idOf(person.company) : '',
      jumpShopId: above(person),
      staffName: person.staffName ?? '',
      isExpert: !!person.expertOf,
      createTime: daysAgo(400 - i * 20),
    })),
  )
  // Staff get a front as well, with the banners of their company.
  await db
    .insert(shop)
    .values(people.map((person) => ({ userId: idOf(person.name), banners: frontOf(person) })))
}
