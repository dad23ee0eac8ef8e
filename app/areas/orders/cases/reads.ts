/*
 * Fetches after-sale cases, a page of them for a role or a single one by id, and turns the
 * server's coded fields into words. Both readers pass their reply through the same mapping, so a
 * list row and an opened case have one shape.
 */
import type { AfterSaleCase } from '@contract/families/afterSaleApi'
import { afterSaleKinds, afterSaleStates } from '@contract/rules/afterSale'
import { paymentCodes } from '@contract/rules/mallOrder'
import { wordOf } from '@contract/rules/steps'
import type { PageAsked } from '@/server/pagedList'
import { request } from '@/server/request'
import { translated, translatedRows } from '@/server/words'
import type { CaseRole } from './caseScreens'

/**
 * The coded fields are taken out before the spread, so `isReturnGoods` and `types` leave only as
 * `kind` and `hasPictures`. State and kind are asserted to have a word; paymentMethod carries no
 * such assertion.
 */
const caseOf = ({ state, isReturnGoods, paymentMethod, types, ...one }: AfterSaleCase) => ({
  ...one,
  state: wordOf(afterSaleStates, state)!,
  kind: wordOf(afterSaleKinds, isReturnGoods)!,
  paymentMethod: wordOf(paymentCodes, paymentMethod),
  hasPictures: types === '2',
})
/** A buyer's wish to have the money for an item back. */
export type RefundCase = ReturnType<typeof caseOf>

const lists = {
  buyer: '/api/afterSaleApi/doGetMyAfterSaleListBuyId',
  supplier: '/api/afterSaleApi/doGetMyAfterSaleListBySupplier',
  distributor: '/api/afterSaleApi/doGetMyAfterSaleListByDistributor',
} as const

/** The buyer's list has no tabs. */
export const readCases = async (role: CaseRole, tab: number, page: PageAsked) =>
  translatedRows(
    role === 'buyer'
      ? await request.get(lists.buyer, page)
      : await request.get(lists[role], { queryState: tab, ...page }),
    caseOf,
  )

export const readCase = async (afterSaleId: string) =>
  translated(await request.get('/api/afterSaleApi/doGetAfterSaleDetail', { afterSaleId }), caseOf)
