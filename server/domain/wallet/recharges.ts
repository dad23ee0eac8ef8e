/*
 * Runs money that customers pay ahead into a shop. The seller keeps one offer, a price with a
 * bonus on top. payInAtShop checks the offer and then either credits at once from the wallet or
 * starts a provider payment, which the handler registered with onPaid credits once it is paid.
 * Both ways end in credit, which writes the recharge row and the ledger transfer under one id. Two
 * paged lists read the results back: customers from their recharges, partners from ledger entries,
 * each set against the balances that are left.
 */
import { and, count, desc, eq, inArray, max, or, sql, sum } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import type {
  MemberStoredValue,
  PartnerGoodsPayment,
  StoredValueOffer,
} from '@contract/families/storedValueApi'
import { yuan, yuanFixed } from '@contract/rules/money'
import { now, timeText } from '../../clock'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import type { PageWish } from '../../db/lists'
import {
  account,
  balance,
  entry,
  partnership,
  recharge,
  rechargeOffer,
  shop,
  staffMember,
} from '../../db/schema'
import { newId } from '../../ids'
import { found, refuse } from '../../refusal'
import { onErase } from '../accounts/leaving'
import { paymentWays } from '../../providers/paymentWays'
import { shopShownBy } from '../products/products'
import { returnAdvance, takesStoredValue } from './ahead'
import { isGivenAhead } from './claims'
import { transfer, type Leg } from './ledger'
import { checkPayPassword } from './payPassword'
import { onPaid, startPayment } from './payments'
import { storedValueAtShop } from './storedValue'

type Recharge = typeof recharge.$inferSelect
/** The offer that a customer takes. */
type Agreed = Omit<Recharge, 'id' | 'memberId' | 'createTime'>

/** Only open where customers can pay it in. */
async function offerOf(db: Db, shopId: string, held = false) {
  // Without a payment provider every offer counts as closed, even for someone who would pay from
  // the wallet, and takesStoredValue isn't asked.
  const takes = paymentWays().length > 0 && (await takesStoredValue(db, shopId, held))
  // The left join keeps a shop that never set an offer: it comes back with offer null, so only a
  // missing shop is refused below.
  const [row] = await db
    .select({ open: shop.openRecharge, offer: rechargeOffer })
    .from(shop)
    .leftJoin(rechargeOffer, eq(rechargeOffer.shopId, shop.userId))
    .where(eq(shop.userId, shopId))
  const { open, offer } = found(row, '店铺不存在')
  return { open: open && takes, offer }
}

/** The offer of a shop, and what the caller has left there. */
export async function shopsRechargeOffer(
  db: Db,
  { userId }: Caller,
  id: string,
): Promise<StoredValueOffer> {
  const shopId = await shopShownBy(db, id)
  const { open, offer } = await offerOf(db, shopId)
  return {
    openRecharge: open ? '1' : '0',
    rechargePrice: yuan(offer?.price),
    givePrice: yuan(offer?.bonus),
    surplus: yuan((await storedValueAtShop(db, userId, shopId))?.left),
  }
}

/** An offer of nothing doesn't open. */
export async function setRechargeOffer(
  db: Db,
  shopId: string,
  { open, ...offer }: { open: boolean; price: number; bonus: number },
) {
  // One row a shop: a second call replaces price and bonus instead of adding another offer.
  await db
    .insert(rechargeOffer)
    .values({ ...offer, shopId })
    .onConflictDoUpdate({ target: rechargeOffer.shopId, set: offer })
  // With a price of 0 and a bonus of 500 the offer is stored, but the shop stays closed, whatever
  // open says.
  await db
    .update(shop)
    .set({ openRecharge: open && offer.price > 0 })
    .where(eq(shop.userId, shopId))
}

interface Wish {
  /** The shop in view; of staff it is their company's. */
  shopId: string
  payBy: 'alipay' | 'wechat' | 'wallet'
  /**
   * Read only when payBy is 'wallet'.
   */
  payPassword: string
  /** The offer as the customer was shown it. */
  price: number
  bonus: number
}

/** A customer pays in. Answers a provider's order string; from the wallet it is done at once. */
export async function payInAtShop(db: Db, caller: Caller, wish: Wish) {
  const { payBy, price, bonus } = wish
  if (payBy === 'wallet') await checkPayPassword(db, caller, wish.payPassword)
  const shopId = await shopShownBy(db, wish.shopId)
  // Read anew at the moment of paying, since the offer may have changed while the customer looked
  // at it.
  const { open, offer } = await offerOf(db, shopId, true)
  if (!open || !offer) return refuse('该店铺暂无充值活动')
  // Compares the shop that was found, not wish.shopId, so the way through a staff member of the
  // own shop is refused too.
  if (shopId === caller.shopId) refuse('不能在自己的店铺充值')
  // Both numbers must match: someone who was shown 10000 with 1000 on top is refused once the
  // bonus is 500, rather than paying for less than they saw.
  if (offer.price !== price || offer.bonus !== bonus) refuse('充值活动已变化，请返回后重新确认')
  // Travels with the payment, so a later change of the offer doesn't touch what this customer
  // gets. staffId is filled only when the id in the wish led to another one, that of the company
  // behind a staff member.
  const agreed: Agreed = {
    shopId,
    price,
    bonus,
    staffId: wish.shopId === shopId ? '' : wish.shopId,
  }
  // Made up front, because the recharge row, the transfer and the payment's refId all share this
  // id.
  const [payId, memberId] = [newId(), caller.userId]
  if (payBy === 'wallet') {
    await credit(
      db,
      { ...agreed, id: payId, memberId },
      {
        kind: 'wallet',
        owner: memberId,
        cents: -price,
        category: 2,
        title: '店铺储值',
      },
    )
    return { payId }
  }
  // Nothing is credited yet: the handler below gets agreed back when the money has come. Ordering
  // without paying leaves no recharge.
  const order = await startPayment(db, {
    provider: payBy,
    purpose: 'recharge',
    refId: payId,
    agreed,
    at: shopId,
    cents: price,
    userId: memberId,
  })
  return payBy === 'alipay' ? { payId, alipay: order } : { payId, wxpay: order }
}

// The shop may have stopped taking stored value between order and payment, so this is asked again,
// and the money then goes to returnAdvance instead. The offer itself isn't read again: agreed
// counts.
onPaid<Agreed>('recharge', async (db, payment, agreed) => {
  const { refId: id, userId: memberId, provider, cents } = payment
  if (!(await takesStoredValue(db, agreed.shopId))) return returnAdvance(db, payment, '店铺储值')
  await credit(
    db,
    { ...agreed, id, memberId },
    { kind: 'provider', owner: provider, cents: -cents },
  )
})

/** The shop has the money from now on, and owes its worth and the bonus. */
async function credit(db: Db, made: Omit<Recharge, 'createTime'>, paid: Leg) {
  const { id, shopId, memberId, price, bonus } = made
  await db.insert(recharge).values({ ...made, createTime: now() })
  // Shared by the two balances that the customer gets at this shop. Price and bonus stay apart, so
  // that each can be shown and spent on its own.
  const held = { owner: memberId, at: shopId, category: 201 }
  // The legs must come to zero. For a price of 10000 and a bonus of 1000: -10000 from the payer,
  // +10000 to the shop's wallet, +10000 stored value, +1000 bonus, and -11000 issued by the shop.
  await transfer(db, id, [
    paid,
    {
      kind: 'wallet',
      owner: shopId,
      cents: price,
      category: 29,
      title: '会员储值',
      partnerId: memberId,
    },
    { ...held, kind: 'storedValue', cents: price, title: '储值金' },
    { ...held, kind: 'bonus', cents: bonus, title: '赠送金' },
    { kind: 'issued', owner: shopId, cents: -price - bonus },
  ])
}

/** The balances of a few people at a shop, by kind. */
async function keptAt(db: Db, shopId: string, owners: string[]) {
  // An empty page asks the database nothing.
  const rows = owners.length
    ? await db
        .select()
        .from(balance)
        .where(and(eq(balance.at, shopId), inArray(balance.owner, owners)))
    : []
  // Somebody without a balance of that kind has 0.
  return (owner: string, kind: string) =>
    rows.find((row) => row.owner === owner && row.kind === kind)?.cents ?? 0
}

/** Customers who have paid in, each with all that they did; who came last stands first. */
export async function saversOf(db: Db, shopId: string, { limit = 15, offset = 1 }: PageWish) {
  const paid = eq(recharge.shopId, shopId)
  // Counts people, not recharges, to match the grouped list: someone who paid in three times is
  // one.
  const [all] = await db
    .select({ total: sql<number>`count(distinct ${recharge.memberId})`.mapWith(Number) })
    .from(recharge)
    .where(paid)
  const lastTime = max(recharge.createTime)
  // One row for each customer. Because '' sorts below any id, max(staffId) names a staff member
  // even if other recharges came without one; of several it takes the greatest id, not the latest.
  // memberId breaks ties in time, so pages don't overlap. offset is a page number from 1: page 3
  // of 15 skips 30.
  const rows = await db
    .select({
      memberId: recharge.memberId,
      memberHead: account.head,
      memberName: account.name,
      price: sum(recharge.price).mapWith(Number),
      bonus: sum(recharge.bonus).mapWith(Number),
      lastTime,
      // Also of staff who have left since, as this shop calls them.
      staffName: sql<string>`coalesce(
        (select ${staffMember.name} from ${staffMember}
          where ${staffMember.userId} = max(${recharge.staffId})
            and ${staffMember.companyId} = ${shopId}), '')`,
    })
    .from(recharge)
    .innerJoin(account, eq(account.id, recharge.memberId))
    .where(paid)
    .groupBy(recharge.memberId, account.id)
    .orderBy(desc(lastTime), desc(recharge.memberId))
    .limit(limit)
    .offset((offset - 1) * limit)
  const left = await keptAt(
    db,
    shopId,
    rows.map(({ memberId }) => memberId),
  )
  const list = rows.map((row): MemberStoredValue => {
    const { memberId, price, bonus } = row
    // What was used is never stored but derived: 10000 paid in with 4000 left shows 6000 used.
    const [priceLeft, bonusLeft] = [left(memberId, 'storedValue'), left(memberId, 'bonus')]
    return {
      memberId,
      memberHead: row.memberHead,
      memberName: row.memberName,
      staffName: row.staffName,
      createTime: timeText(row.lastTime),
      storedValuePrice: yuanFixed(price),
      givePrice: yuanFixed(bonus),
      usedBalance: yuanFixed(price - priceLeft),
      surplusBalance: yuanFixed(priceLeft),
      usedGive: yuanFixed(bonus - bonusLeft),
      surplusGive: yuanFixed(bonusLeft),
    }
  })
  return { list, total: all!.total }
}

/**
 * A second name for the same table, so that a partnership can be compared with newer ones of the
 * same two.
 */
const later = alias(partnership, 'later')

/** The partners of a shop with the money that they have paid in ahead, the newest one first. */
export async function partnersMoney(db: Db, shopId: string, { limit = 15, offset = 1 }: PageWish) {
  // Whoever sells for the shop no more stands here as long as something of theirs is left.
  const settled = and(
    eq(partnership.supplierId, shopId),
    partnership.credited,
    or(
      eq(partnership.state, 'granted'),
      sql`${partnership.partnerId} in (select ${balance.owner} from ${balance} where ${balance.at} = ${shopId}
        and ${balance.kind} in ('goodsMoney', 'agencyFee') and ${balance.cents} > 0)`,
    ),
    // Somebody who came back stands here once.
    sql`not exists (select from ${partnership} ${later} where ${later.supplierId} = ${shopId}
      and ${later.partnerId} = ${partnership.partnerId} and ${later.credited}
      and ${later.createTime} > ${partnership.createTime})`,
  )
  // Uses the same condition as the list, so the total fits its pages.
  const [all] = await db.select({ total: count() }).from(partnership).where(settled)
  const partners = await db
    .select({ userId: account.id, userHead: account.head, userName: account.name })
    .from(partnership)
    .innerJoin(account, eq(account.id, partnership.partnerId))
    .where(settled)
    .orderBy(desc(partnership.createTime), desc(partnership.id))
    .limit(limit)
    .offset((offset - 1) * limit)
  const ids = partners.map(({ userId }) => userId)
  const left = await keptAt(db, shopId, ids)
  // Adds up entries rather than balances, because a balance only tells what is left. Gives at most
  // two rows a partner, one for each kind.
  const came = ids.length
    ? await db
        .select({
          owner: entry.owner,
          kind: entry.kind,
          time: max(entry.time),
          cents: sum(entry.cents).mapWith(Number),
        })
        .from(entry)
        .where(
          and(
            inArray(entry.owner, ids),
            inArray(entry.kind, ['goodsMoney', 'agencyFee']),
            eq(entry.at, shopId),
            isGivenAhead,
          ),
        )
        .groupBy(entry.owner, entry.kind)
    : []
  const list = partners.map((partner): PartnerGoodsPayment => {
    const theirs = came.filter(({ owner }) => owner === partner.userId)
    const paidIn = (kind: string) => yuanFixed(theirs.find((one) => one.kind === kind)?.cents ?? 0)
    // The later of the two kinds' last times; a partner who never paid in has none, and the time
    // is then made from null.
    const last = theirs.map(({ time }) => +time!).toSorted((a, b) => b - a)[0]
    return {
      ...partner,
      price: paidIn('goodsMoney'),
      agencyFee: paidIn('agencyFee'),
      createTime: timeText(last ? new Date(last) : null),
      surplusPrice: yuanFixed(left(partner.userId, 'goodsMoney')),
      surplusAgencyFee: yuanFixed(left(partner.userId, 'agencyFee')),
    }
  })
  return { list, total: all!.total }
}

// Takes away only the offer; the recharges of customers are left alone here.
onErase('recharges', {
  erase: (db, userId) => db.delete(rechargeOffer).where(eq(rechargeOffer.shopId, userId)),
})
