/*
 * Reads the movements of the wallet, the withdrawals, the money for goods and the bonus of a shop.
 * Kinds and periods go out as the server's codes, with the page fields spread beside them, and
 * records come back through a function that puts them into words. Of the exported readers,
 * `readGoodsMovements` alone returns the reply untranslated.
 */
import type { BalanceRecord, WithdrawalRecord } from '@contract/families/moneyApi'
import type { StoredValueOffer } from '@contract/families/storedValueApi'
import {
  aheadKinds,
  movementKinds,
  withdrawalPeriods,
  type AheadKind,
  type MovementKind,
  type WithdrawalPeriod,
} from '@contract/rules/wallet'
import { withdrawalStates } from '@contract/rules/withdrawal'
import { momentsOf } from '@/platform/chinaDay'
import type { PageAsked } from '@/server/pagedList'
import { request } from '@/server/request'
import { inWords, translated, translatedRows } from '@/server/words'

const movementOf = (record: BalanceRecord) => inWords(record, { type: movementKinds })

export const readMovements = async (kind: MovementKind, page: PageAsked) =>
  translatedRows(
    await request.get('/api/moneyApi/doGetBalanceRecordList', {
      type: movementKinds[kind],
      ...page,
    }),
    movementOf,
  )

/**
 * Exported with its type, so that a record from another request can be put into the same words.
 */
export const withdrawalOf = (record: WithdrawalRecord) =>
  inWords(record, { state: withdrawalStates })
export type Withdrawal = ReturnType<typeof withdrawalOf>

export const readWithdrawals = async (period: WithdrawalPeriod, page: PageAsked) =>
  translatedRows(
    await request.get('/api/moneyApi/doGetWithdrawalRecord', {
      queryType: withdrawalPeriods[period],
      ...page,
    }),
    withdrawalOf,
  )

/**
 * `days` has whatever shape `momentsOf` accepts; the fields made from it are spread last.
 */
export const readGoodsMovements = (
  kind: AheadKind,
  days: Parameters<typeof momentsOf>[0],
  page: PageAsked,
) =>
  request.post('/api/shoppingMall/doGetPaymentGoodsRecordList', {
    ...page,
    moneyType: aheadKinds[kind],
    ...momentsOf(days),
  })

/**
 * Keeps three fields and drops the rest, which is why `readOfferToMe` adds `surplus` again.
 * `openRecharge` is compared as text: '1' gives true, anything else false.
 */
const offerOf = ({ openRecharge, rechargePrice, givePrice }: StoredValueOffer) => ({
  openRecharge: openRecharge === '1',
  rechargePrice,
  givePrice,
})
export type RechargeOffer = ReturnType<typeof offerOf>

const readOffer = (shopId: string) =>
  request.get('/api/storedValueApi/doGetShopStoredValueDetail', { shopId })
/** The bonus that a shop gives to customers who pay in ahead. */
export const readRechargeOffer = async (shopId: string) =>
  translated(await readOffer(shopId), offerOf)
/** The same for one of them, who may have something left there. */
export const readOfferToMe = async (shopId: string) =>
  translated(await readOffer(shopId), (sent) => ({ ...offerOf(sent), surplus: sent.surplus }))
