import { getTableColumns, getTableName, is } from 'drizzle-orm'
import { PgTable } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import * as schema from '../../db/schema'
import '../../families'
import { leavings } from './leaving'

/** Rows that stay under the bare id of somebody who left: the books, the shop's, those that others see. */
const staying = new Set([
  'share',
  'payment',
  'withdrawal',
  'shop',
  'opinion',
  // Erased by hand.
  'session',
  'relation',
  'staff_member',
  'expert',
  // A place in somebody else's team.
  'packet_team_member',
  // Of what they sent, other people's records name some.
  'upload',
  // Gone by themselves after a while.
  'long_frame',
  'answered_request',
])

test('whatever is kept of a person goes with the account, or stays for a reason', () => {
  const owned = [...leavings.values()].flatMap(({ owns = [] }) => owns.map(getTableName))
  const forgotten = Object.values(schema)
    .filter((table) => is(table, PgTable) && 'userId' in getTableColumns(table))
    .map((table) => getTableName(table as PgTable))
    .filter((name) => !staying.has(name) && !owned.includes(name))
  expect(forgotten).toEqual([])
})
