/*
 * Seeds what a few shops show beyond their goods: certificates, blind boxes and the price levels
 * of a company. Names become ids through idOf, which throws when nobody has the name, so a renamed
 * person has to be renamed here too.
 */
import { eq } from 'drizzle-orm'
import { blindBox, certificate, companyLevel, shop } from '../db/schema'
import { newId } from '../ids'
import { paperOf } from './gallery'
import type { DemoStep } from './world'

/** Two shops have shown their papers, one has boxes for newcomers, and a company has price levels. */
export const seedFronts: DemoStep = async (db, { idOf, people }) => {
  for (const [name, realName] of [
    ['林夕女装', '林夕'],
    ['云裳服饰总部', '沈云'],
  ] as const) {
    const userId = idOf(name)
    const businessLicense = paperOf(
      people.find((one) => one.name === name)!,
      'licence',
    )
    await db.insert(certificate).values({ userId, realName, businessLicense })
    // The shop's row must already be there: an update that matches no row changes nothing and
    // raises no error, so the state would silently stay unset.
    await db.update(shop).set({ certificatesState: '2' }).where(eq(shop.userId, userId))
  }

  const shopId = idOf('拾光饰品')
  await db.update(shop).set({ openBlindBox: true }).where(eq(shop.userId, shopId))
  await db.insert(blindBox).values([
    { id: newId(), shopId, type: '1', num: 20, amount: 500 },
    { id: newId(), shopId, type: '2', num: 40, amount: 1500, minCondition: 9900 },
    { id: newId(), shopId, type: '3', num: 20 },
  ])

  const companyId = idOf('云裳服饰总部')
  await db.insert(companyLevel).values([
    { companyId, type: '1', levelCode: '1.1', name: '一级门店', discount: '5' },
    { companyId, type: '1', levelCode: '1.2', name: '二级门店', discount: '5.5' },
    { companyId, type: '2', levelCode: '2.1', name: '老客户', discount: '6' },
  ])
}
