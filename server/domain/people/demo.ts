import { follow, partnership } from '../../db/schema'
import type { DemoStep } from '../../demo/world'

export const seed: DemoStep = async (db, { people, idOf, daysAgo }) => {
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
}
