/*
 * Answers requests about money paid ahead: a shop's recharge offer, paying in, the balances held
 * and the agency fee. Payment and balance work happens in the domain; the handlers rename fields,
 * translate payment codes and convert balances with yuan. After starting a payment, a client can
 * ask by payId whether it has gone through.
 */
import { storedValueApi } from '@contract/families/storedValueApi'
import { yuan } from '@contract/rules/money'
import { wordOf } from '@contract/rules/steps'
import { payStates, rechargeWays } from '@contract/rules/wallet'
import { answer } from '../answer'
import { supplierOf } from '../domain/partners/applications'
import { changeFee, partnerFee } from '../domain/partners/terms'
import {
  saversOf,
  partnersMoney,
  payInAtShop,
  setRechargeOffer,
  shopsRechargeOffer,
} from '../domain/wallet/recharges'
import { keptAhead } from '../domain/wallet/claims'
import { topUpGoodsMoney } from '../domain/wallet/goodsMoney'
import { hasPaid } from '../domain/wallet/payments'

/**
 * There are just two answers: a payment not known to be paid is reported as waiting, so a failed
 * one can't be told apart here.
 */
const payStateOf = (isPaid: boolean) => ({ payState: payStates[isPaid ? 'paid' : 'waiting'] })
export default answer(storedValueApi, {
  doGetShopStoredValueDetail: ({ shopId }, { caller, db }) =>
    shopsRechargeOffer(db, caller, shopId),
  // The contract's longer names become open, price and bonus, the same price and bonus that
  // submitOrder passes on.
  updateShopStoredValueDetail: (
    { openRecharge: open, rechargePrice: price, givePrice: bonus },
    { caller, db },
  ) => setRechargeOffer(db, caller.userId, { open, price, bonus }),
  submitOrder: (
    { shopId, payType, payPassword, rechargePrice: price, givePrice: bonus },
    { caller, db },
  ) => {
    // Turns the numeric or text code into the word payInAtShop expects. The `!` relies on the
    // contract admitting only codes found in rechargeWays.
    const payBy = wordOf(rechargeWays, payType)!
    return payInAtShop(db, caller, { shopId, payBy, payPassword, price, bonus })
  },
  async doGetRechargeState({ payId }, { caller, db }) {
    return payStateOf(await hasPaid(db, caller.userId, payId))
  },
  doGetMyDistributorList: ({ limit, offset }, { caller, db }) =>
    partnersMoney(db, caller.userId, { limit, offset }),
  doGetShopMemberStoredValueList: ({ limit, offset }, { caller, db }) =>
    saversOf(db, caller.userId, { limit, offset }),
  // price goes on as cents without conversion, so it must already be in cents. The caller is the
  // partner who tops up.
  createDistributorRechargeOrder: ({ price, shopOrderInfoId }, { caller, db }) =>
    topUpGoodsMoney(db, { partnerId: caller.userId, orderId: shopOrderInfoId, cents: price }),
  async doGetMyInfoMoney(_, { caller, db }) {
    // keptAhead is awaited once and gives back a function, which then yields the balance for each
    // kind by name.
    const held = await keptAhead(db, { at: caller.userId })
    const storedValue = yuan(held('storedValue'))
    // price and storedValue carry the same amount under two names; goodsPrice is the separate
    // goods money.
    return { price: storedValue, goodsPrice: yuan(held('goodsMoney')), storedValue }
  },
  async doGetDistributorRechargeOrderState({ payId }, { caller, db }) {
    return payStateOf(await hasPaid(db, caller.userId, payId))
  },
  async doGetShopAgencyPriceSet({ shopId }, { db }) {
    // The supplier is resolved first because partnerFee needs its id, which isn't taken to be the
    // shopId given.
    const { id } = await supplierOf(db, shopId)
    return partnerFee(db, id)
  },
  updateShopAgencyPriceSet: ({ price, agencyFee, single, num, invitationReward }, { caller, db }) =>
    changeFee(db, caller, { price, agencyFee, single, num, invitationReward }),
})
