import type { Takeovers } from './db/migrate'
import { agreeOnFormerBills, followFormerCustomers } from './domain/billing/formerBills'
import { takePostsAlong } from './domain/chat/members'
import { endFormerSeats } from './domain/chat/settings'
import { correctStaffIncome } from './domain/company/oldStaffSales'
import { reopenSales } from './domain/orders/album/change'
import { freeLeftSellers } from './domain/partners/above'
import { emptyOldPlaces } from './domain/products/places'
import { takeOffMutualDebts } from './domain/wallet/debts'

/**
 * What the data of earlier versions needs beside the SQL of the migrations. All of those have run before, so that
 * these functions find the tables of today.
 */
export const takeovers: Takeovers = {
  emptyOldPlaces,
  reopenSales,
  endFormerSeats,
  takePostsAlong: (db) => takePostsAlong(db),
  correctStaffIncome,
  freeLeftSellers,
  agreeOnFormerBills,
  followFormerCustomers,
  takeOffMutualDebts,
}
