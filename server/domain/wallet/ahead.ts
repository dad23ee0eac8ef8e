import { and, eq, gt, inArray, or, sql } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import { daysToClaim, openCases } from '@contract/rules/afterSale'
import { yuan } from '@contract/rules/money'
import { sumText } from '@contract/rules/sumText'
import { orderStages, statesIn } from '@contract/rules/orderStages'
import { ago, day, now } from '../../clock'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import { isOneOf } from '../../db/lists'
import {
  account,
  afterSale,
  balance,
  orderParcel,
  share,
  shop,
  userCoupon,
  type ShareSource,
} from '../../db/schema'
import { notify } from '../../notices'
import { refuse } from '../../refusal'
import { lockedPerson } from '../accounts/accounts'
import { comesBack, refundPayment, type Payment } from './payments'

/**
 * Only a shop with goods of its own can be paid ahead, because nothing else is ever given for it.
 * `held`: that stays so until the transaction has ended.
 */
export async function takesMoneyAhead(db: Db, shopId: string, held = true) {
  const query = db.select().from(account).where(eq(account.id, shopId))
  const [row] = await (held ? query.for('share') : query)
  return !!row && may(personOf(row).kind, 'publish')
}

/** Customers can buy something for it: an order that is settled outside takes none. `held` as above. */
export const takesStoredValue = async (db: Db, shopId: string, held?: boolean) =>
  (await takesMoneyAhead(db, shopId, held)) &&
  !(await db.$count(shop, and(eq(shop.userId, shopId), shop.offline)))

/** Money that was paid ahead can be spent there again. `held` as above. */
export const canReturnTo = (db: Db, source: ShareSource, shopId: string, held?: boolean) =>
  (source === 'goodsMoney' ? takesMoneyAhead : takesStoredValue)(db, shopId, held)

/** For a payment that came too late: by default to a shop that can't be paid ahead any more. */
export async function returnAdvance(
  db: Db,
  { id, userId, cents, provider }: Payment,
  title: string,
  why = '该店铺不再接受充值',
) {
  await refundPayment(db, id)
  const message = `${why}，本次付款${sumText(yuan(cents))}${comesBack(provider)}`
  await notify(db, userId, 'news', title, { message })
}

/** What was paid for orders out of money paid ahead, as long as it is expected that it may come back. */
const spentAt = (db: Db, shopId: string, kinds: readonly Kind[]) => {
  const isExpected = or(
    isOneOf(orderParcel.state, statesIn(orderStages, 'unsent', 'travelling')),
    gt(orderParcel.receivingTime, ago(daysToClaim * day)),
    inArray(
      share.itemId,
      db
        .select({ id: afterSale.itemId })
        .from(afterSale)
        .where(and(eq(afterSale.supplierId, shopId), isOneOf(afterSale.state, openCases))),
    ),
  )
  return db
    .select({ how: sql<'spent'>`'spent'` })
    .from(share)
    .innerJoin(orderParcel, eq(orderParcel.id, share.parcelId))
    .where(
      and(
        eq(share.supplierId, shopId),
        eq(share.role, 'supplier'),
        isOneOf(share.source, [...kinds]),
        eq(share.state, 'had'),
        isExpected,
      ),
    )
}

/** Coupons that were paid for and can still be used. */
export const isOwedCoupon = () =>
  and(
    sql`${userCoupon.paid} > 0`,
    inArray(userCoupon.state, ['held', 'giving']),
    gt(userCoupon.endTime, now()),
  )

const all = ['storedValue', 'bonus', 'goodsMoney', 'agencyFee', 'coupon'] as const
type Kind = (typeof all)[number]

/**
 * Customers, partners, and people who wait to become one may have paid a shop ahead: it is `kept` there
 * until they have had all of it, and what they have `spent` may come back for a while. What a partner
 * owes to the shop is no money of theirs.
 */
export async function moneyOfOthers(db: Db, shopId: string, kinds: readonly Kind[] = all) {
  const kept = db
    .select({ how: sql<'kept' | 'spent'>`'kept'` })
    .from(balance)
    .where(and(eq(balance.at, shopId), inArray(balance.kind, [...kinds]), gt(balance.cents, 0)))
  const waiting = db
    .select({ how: sql<'kept'>`'kept'` })
    .from(share)
    .where(
      and(
        eq(share.userId, shopId),
        sql`${share.state} = 'held'`,
        eq(share.role, 'advance'),
        sql`${kinds.includes('goodsMoney')}`,
      ),
    )
  const coupons = db
    .select({ how: sql<'kept'>`'kept'` })
    .from(userCoupon)
    .where(and(eq(userCoupon.shopId, shopId), isOwedCoupon(), sql`${kinds.includes('coupon')}`))
  // At one moment: each becomes the other.
  const found = await kept
    .unionAll(waiting)
    .unionAll(coupons)
    .unionAll(spentAt(db, shopId, kinds))
    .limit(1)
  return found[0]?.how
}

/** Turns on or off that a shop collects its money itself. What customers keep there couldn't be spent then. */
export async function collectOutside(db: Db, shopId: string, on: boolean) {
  await lockedPerson(db, shopId)
  const held = on && (await moneyOfOthers(db, shopId, ['storedValue', 'bonus']))
  if (held === 'kept') refuse('该店铺的顾客还有储值没有用完，暂不能开启线下收款')
  if (held) refuse('该店铺有用储值支付的订单还可能退款，暂不能开启线下收款')
  await db.update(shop).set({ offline: on }).where(eq(shop.userId, shopId))
}
