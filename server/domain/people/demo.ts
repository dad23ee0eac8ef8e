/*
 * Gives the demo world its follows, one blacklisting and its partnerships, in this order. Follows
 * go through startFollowing, which keeps the fan counts in step with them; the other two are plain
 * inserts.
 */
import { partnership, relation } from '../../db/schema'
import type { DemoStep } from '../../demo/world'
import { newId } from '../../ids'
import { startFollowing } from './follows'

export const seed: DemoStep = async (db, { people, idOf, daysAgo }) => {
  // The last one has come just now.
  const since = (person: number, shop: number) => daysAgo((person - 1) * 4 + shop - 0.998)
  // Both positions count down to 1: the last follow of the last person lies 0.002 days back, about
  // three minutes, and that of the person before 4.002 days.
  for (const [i, { name, follows }] of people.entries())
    for (const [n, other] of follows.entries())
      await startFollowing(
        db,
        idOf(name),
        idOf(other),
        since(people.length - i, follows.length - n),
      )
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
