/*
 * Holds the requests for visit counters, visitors, their export and buyers. Callers name a side in
 * words and `visitedSides` gives the code that is sent; for buyers the `state` in the reply is
 * translated by way of `mallStates`.
 */
import type { TransactionClient } from '@contract/families/shoppingMall/visitors'
import { mallStates } from '@contract/rules/mallOrder'
import { visitedSides, type VisitedSide } from '@contract/rules/visits'
import type { PageAsked } from '@/server/pagedList'
import { request, type RequestOptions } from '@/server/request'
import { downloadExport } from '@/server/upload'
import { inWords, translatedRows } from '@/server/words'

export const readVisitCounters = (side: VisitedSide, options: RequestOptions) =>
  request.get('/api/shopDataApi/doGetVisitorAndPopularity', { type: visitedSides[side] }, options)

interface VisitWish {
  startTime: string
  endTime: string
}
/** The visitors of a period; `tab` is the place of its tab. */
export const readVisitors = (
  side: VisitedSide,
  { tab, ...days }: VisitWish & { tab: number },
  page: PageAsked,
  options: RequestOptions,
) => {
  // Tabs count from 0 but `timeType` from 1, as text: tab 0 is sent as '1', tab 3 as '4'. `tab`
  // was taken out of `days` above, so it isn't sent itself.
  const fields = { type: visitedSides[side], timeType: `${tab + 1}`, ...days, ...page }
  return request.get('/api/shopDataApi/doGetVisitor', fields, options)
}
export const saveVisitors = (side: VisitedSide, days: VisitWish) =>
  downloadExport('/api/shoppingMall/exportVisitor', { type: visitedSides[side], ...days })

const buyerOf = (sent: TransactionClient) => inWords(sent, { state: mallStates })
/**
 * Derived from the translation, so that the type follows whatever `buyerOf` returns.
 */
export type Buyer = ReturnType<typeof buyerOf>

/** The buyers of the mall front since the day that a filter names by its position. */
export const readBuyers = async (filter: number, page: PageAsked, options: RequestOptions) =>
  translatedRows(
    await request.get(
      '/api/shoppingMall/doGetTransactionClientList',
      { queryType: filter, ...page },
      options,
    ),
    buyerOf,
  )
