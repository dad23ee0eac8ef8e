import { partnership, relation } from '../../db/schema'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { startFollowing } from './follows'

export const seed: DemoStep = async (db, { people, idOf, daysAgo }) => {
  for (const [i, { name, follows }] of people.entries())
    for (const [n, other] of follows.entries())
      await startFollowing(db, idOf(name), idOf(other), daysAgo(60 - i * 4 - n))
  const black = { ownerId: idOf('林夕女装'), userId: idOf('潮男研究所'), black: true }
  await db.insert(relation).values(black)
  await db.insert(partnership).values(
    people.flatMap(({ name, sellsFor = {} }) =>
      Object.entries(sellsFor).map(([supplier, state]) => ({
        id: newId(),
        partnerId: idOf(name),
        supplierId: idOf(supplier),
        state: state === 'approved' ? ('granted' as const) : ('asked' as const),
        createTime: daysAgo(state === 'approved' ? 30 : 0.1),
      })),
    ),
  )
}
