/*
 * Checks that stored orders and money agree with one another, by queries that return just the rows
 * breaking a rule. Several rules work out one amount in two ways, such as a balance and the sum of
 * its entries, and report where the two differ. The conditions built first are spliced into those
 * queries; faultsInBooks then runs them one by one and turns the rows it gets into readable lines.
 * It reads and never writes.
 */
import { mallStates } from '@contract/rules/mallOrder'
import { returnedShares } from '@contract/rules/payment'
import { orderStages, orderStates, statesIn, type OrderStage } from '@contract/rules/orderStages'
import { sql, type SQL } from 'drizzle-orm'
import type { Db } from '@server/db/connection'
import { isOneOf } from '@server/db/lists'
import {
  balance,
  entry,
  orderItem,
  orderParcel,
  payment,
  pieces,
  share,
  shopDay,
  shopOrder,
  sku,
  skuPieces,
} from '@server/db/schema'

/**
 * Gives an SQL condition, not a boolean, so it works only in a query that has orderParcel, named
 * parcel in the raw text, among its tables. Two rules use it. Held shares must belong to a parcel
 * that is unsent or travelling. An item in a travelling parcel may be restocked only when it is
 * fully refunded: with 500 paid and 200 refunded, restocked is a fault.
 */
const isAt = (...stages: OrderStage[]) =>
  isOneOf(orderParcel.state, statesIn(orderStages, ...stages))
/**
 * Parts the shares given back from those that still stand. With 700 standing and 300 returned, the
 * item must show paid 1000 and refunded 300, and a payment behind just these shares must have
 * cents minus refunded at 700.
 */
const isReturned = isOneOf(share.state, returnedShares)
/**
 * Ended mall orders are counted by these states and compared with the totals in shopDay: sales per
 * parcel, distributions and purchases per order, hidden ones left out. A shop without totals
 * counts as 0, so 3 ended orders and no row is a fault.
 */
const endedStates = statesIn(mallStates, 'received', 'calledOff')

/** Rules of orders and money, each as a query for the rows that break it. */
const faults: Record<string, SQL> = {
  'a transfer that doesn’t add up': sql`
    select transfer_id from ${entry}
    group by transfer_id, kind in ('wallet', 'escrow', 'provider', 'payout') having sum(cents) <> 0`,
  'a balance that isn’t the sum of its entries': sql`
    select owner, kind, at from (
      select owner, kind, at, cents from ${balance}
      union all
      select owner, kind, at, -cents from ${entry}
      where kind not in ('escrow', 'provider', 'payout', 'issued')
    ) sides group by owner, kind, at having sum(cents) <> 0`,
  'held money that isn’t that of its shares': sql`
    select of_id from (
      select of_id, cents from ${entry} where kind = 'escrow'
      union all
      select of_id, -cents from ${share} where state = 'held'
    ) sides group by of_id having sum(cents) <> 0`,
  'an item whose shares aren’t what was paid, or what was given back': sql`
    select id from ${orderItem} left join lateral (
      select coalesce(sum(cents), 0) as paid,
        coalesce(sum(cents) filter (where ${isReturned}), 0) as refunded,
        coalesce(sum(cents) filter (where role = 'partner'
          or role = 'expert' and parcel.distributor_id <> ''), 0) as commission
      from ${share} join ${orderParcel} on parcel.id = parcel_id where item_id = order_item.id
    ) shares on true
    where order_item.paid <> shares.paid or order_item.refunded <> shares.refunded
      or order_item.commission <> shares.commission`,
  'a parcel whose shares aren’t its total': sql`
    select id from ${orderParcel} where pay_time is not null
      and freight + greatest(0, coalesce(new_price, goods) - coupon) <>
        (select coalesce(sum(cents), 0) from ${share} where parcel_id = parcel.id)`,
  'money held for a parcel that has arrived, or not held before': sql`
    select share.id from ${share} join ${orderParcel} on parcel.id = share.parcel_id
    where (share.state = 'held' and not ${isAt('unsent', 'travelling')})
      or (share.state = 'released' and receiving_time is null)`,
  'a provider’s payment that isn’t what it still pays': sql`
    select id from ${payment} where state = 'paid' and purpose in ('order', 'partnerFee') and cents - refunded <>
      (select coalesce(sum(cents), 0) from ${share}
        where source_id = payment.id and not ${isReturned})`,
  'an item that is free again although it was sold, or the other way round': sql`
    select order_item.id from ${orderItem} join ${orderParcel} on parcel.id = order_item.parcel_id
    where restocked and (${isAt('unpaid')} or ${isAt('travelling')} and refunded < paid)
      or not restocked and receiving_time is null and delivery_time is null
        and ${isAt('calledOff')}`,
  'a size that shows another stock than there is': sql`
    select sku.id, sku.stock, pieces.stock as pieces from ${sku} left join ${skuPieces} on sku_id = sku.id
      left join ${pieces} on pieces.id = pieces_id
    where pieces.stock is distinct from sku.stock`,
  'an order that doesn’t stand where its parcels do': sql`
    select id from ${shopOrder} where status <> (
      select state from ${orderParcel} where order_id = shop_order.id
      order by array_position(${sql.param(orderStates)}::text[], state) limit 1)`,
  'staff whose earnings aren’t those of their sales': sql`
    select staff_id, cents from (
      select staff_id, sum(staff_earnings) as cents from (
        select distinct parcel_id, item_id, staff_id, staff_earnings from ${share}
        where staff_id <> '' and not ${isReturned}
      ) item group by staff_id
    ) sold where cents <> (select coalesce(sum(staff_earnings), 0) from ${shopDay}
      where shop_id = staff_id and day = '')`,
  'a count of ended orders that isn’t what the lists hold': sql`
    with ended (kind, shop_id, orders) as (
      select 'sales', supplier_id, count(*) from ${orderParcel}
      where side = 'mall' and ${isOneOf(orderParcel.state, endedStates)} and not hidden_for_supplier
      group by 2
      union all
      select 'distributions', seller_id, count(*) from ${shopOrder}
      where side = 'mall' and distributed and ${isOneOf(shopOrder.status, endedStates)}
        and exists (select from ${orderParcel}
          where order_id = shop_order.id and not hidden_for_distributor)
      group by 2
      union all
      select 'purchases', buyer_id, count(*) from ${shopOrder}
      where side = 'mall' and ${isOneOf(shopOrder.status, endedStates)} and not hidden_for_buyer
      group by 2
    ), counted as (
      select shop_id, sum(ended_sales) as sales, sum(ended_distributions) as distributions,
        sum(ended_purchases) as purchases
      from ${shopDay} where day = '' group by shop_id
    )
    select kind, shop_id, orders from ended left join counted using (shop_id)
    where orders <> coalesce(case kind when 'sales' then sales
      when 'distributions' then distributions else purchases end, 0)`,
}

/** Names each fault with the first records that show it; nothing when the books are right. */
export async function faultsInBooks(db: Db) {
  // A query that fails rejects the whole call, so a broken rule can't pass for a kept one.
  const found: string[] = []
  // One rule is one statement, so Postgres reads both of its sides from the same snapshot. Split
  // in two, it could report a write that came in between.
  for (const [name, query] of Object.entries(faults)) {
    // The limit is appended to the query, so no rule may end in a limit or a semicolon of its own.
    // The limit 1 in the rule on order status sits inside a subquery, which picks the parcel whose
    // state comes first in orderStates: with parcels at the second and fourth state, the order
    // must stand at the second.
    const { rows } = (await db.execute(sql`${query} limit 3`)) as unknown as { rows: object[] }
    if (rows.length) found.push(`${name}: ${JSON.stringify(rows)}`)
  }
  return found
}
