/*
 * Compares the states that queries ask for, taken from the contract's rules, with those written in
 * the conditions of partial indexes. It reads the table definitions alone, so no database is
 * needed.
 */
import { PgDialect, getTableConfig } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import { openCases } from '@contract/rules/afterSale'
import { allocationsIn } from '@contract/rules/allocation'
import { albumStates } from '@contract/rules/albumOrder'
import { standingApplications } from '@contract/rules/application'
import { mallStates } from '@contract/rules/mallOrder'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import { afterSale, allocation, orderParcel, partnership, shopOrder } from '.'

const underWay = ['unpaid', 'unsent', 'travelling'] as const

/** The states for which queries rely on a small index; one that it lacks makes them slow, unseen. */
test.each([
  ['shop_order_open_bought', shopOrder, statesIn(mallStates, ...underWay)],
  ['shop_order_open_partner', shopOrder, statesIn(mallStates, ...underWay)],
  ['parcel_open', orderParcel, statesIn(orderStages, ...underWay)],
  ['parcel_unsent', orderParcel, statesIn(albumStates, 'unsent')],
  ['parcel_sent', orderParcel, statesIn(orderStages, ...underWay)],
  ['after_sale_open', afterSale, openCases],
  ['allocation_running', allocation, allocationsIn('waiting', 'running')],
  ['partnership_current', partnership, standingApplications],
] as const)('the index %s holds the states that are asked for', (name, table, states) => {
  const index = getTableConfig(table).indexes.find(({ config }) => config.name === name)
  // An index that is missing or has no condition fails here, as both are taken for granted.
  const { sql } = new PgDialect().sqlToQuery(index!.config.where!)
  // Column names stand in double quotes, so only states match: `parcel_unsent` gives ["paid"]. A
  // state bound as a parameter would show as $1 and be missed.
  const held = [...sql.matchAll(/'(\w+)'/g)].map(([, state]) => state)
  // One way only: an index may hold more states than are asked for.
  expect(held).toEqual(expect.arrayContaining([...states]))
})
