import { eq, sql } from 'drizzle-orm'
import type { BillTerms } from '@contract/families/billRecords'
import {
  freightByTerms,
  type Agreed,
  type BuyingTerms,
  type LevelPrices,
  type RuleThere,
} from '@contract/rules/billSums'
import { yuan } from '@contract/rules/money'
import type { Db } from '../../db/connection'
import { account, type salesBill, type salesBillLine } from '../../db/schema'
import { freightRules } from '../orders/freight'
import { contentProduct as content, isContent, listedProduct as listed } from '../products/products'
import { priceLevels } from './book'
import { customerOf, withLevels } from './customers'
import { billableSizes, goodsColumns, levelPrices } from './goods'

export type Bill = typeof salesBill.$inferSelect
export type Line = typeof salesBillLine.$inferSelect

/** A customer, or the address of somebody who isn't among them. */
interface Buyer {
  customerId: string
  address?: string
}

async function buyingOf(db: Db, shopId: string, buyer: Buyer): Promise<BuyingTerms & RuleThere> {
  const { customerId, address = '' } = buyer
  const customer = customerId
    ? await customerOf(db, shopId, customerId)
    : { region: '', address, priceKey: '' }
  const ruleTo = await freightRules(db, shopId)
  return { of: customerId || address.trim(), priceKey: customer.priceKey, ...ruleTo(customer) }
}

/** How somebody buys from this shop today. */
export async function termsOf(db: Db, shopId: string, buyer: Buyer): Promise<BuyingTerms> {
  const { of, priceKey, rule } = await buyingOf(db, shopId, buyer)
  return { of, priceKey, rule }
}

/** Today's prices of products that the shop still has, with their brands and kinds. */
export async function factsToday(db: Db, shopId: string, productIds: string[]) {
  const ids = [...new Set(productIds)]
  const levels = ids.length ? await priceLevels(db, shopId) : []
  const rows = ids.length
    ? await db
        .select({ ...goodsColumns, id: listed.id })
        .from(listed)
        .innerJoin(content, isContent)
        .innerJoin(account, eq(account.id, content.ownerId))
        .where(sql`${listed.id} = any(${sql.param(ids)})`)
    : []
  return new Map(
    rows.map(({ id, brand, type, content: goods }) => {
      return [id, { brand, type, ...levelPrices(levels, goods) }]
    }),
  )
}

type Priced = Pick<Line, 'productId' | 'price'>

/** What the shop has no longer keeps the price that stands on the bill. */
export const factsOn =
  (today: Awaited<ReturnType<typeof factsToday>>, lines: Priced[]) =>
  (id: string): LevelPrices & { brand: string; type: string } => {
    const price = yuan(lines.find(({ productId }) => productId === id)?.price)
    const as = { priceOne: price, priceTwo: price, priceThree: price, priceFour: price }
    return today.get(id) ?? { brand: '', type: '', ...as }
  }

/** The facts of billed products. */
export async function factsOf(db: Db, shopId: string, lines: Priced[]) {
  const ids = lines.map(({ productId }) => productId)
  return factsOn(await factsToday(db, shopId, ids), lines)
}
export type Facts = Awaited<ReturnType<typeof factsOf>>

export const colourOf = ({ productId, color }: Pick<Line, 'productId' | 'color'>) =>
  `${productId} ${color}`

/** A saved bill as it was agreed on. */
export const agreedOn = ({ terms }: Bill, lines: Line[]): Agreed => ({
  terms: terms!,
  sizes: Object.fromEntries(
    lines.map(({ skuId, num, typed, price, weight, pieces }) => [
      skuId,
      {
        num,
        price: typed ? null : yuan(price),
        weight,
        pieces,
      },
    ]),
  ),
})

/** What a bill is reckoned with today: for a new address, or after the shop has changed something. */
export async function billTerms(
  db: Db,
  shopId: string,
  { buyId: customerId, address, list }: { buyId: string; address: string; list: string[] },
): Promise<BillTerms> {
  const { priceKey, rule, needsProvince } = await buyingOf(db, shopId, { customerId, address })
  const [customer] = customerId
    ? await withLevels(db, shopId, [await customerOf(db, shopId, customerId)])
    : []
  const levels = await priceLevels(db, shopId)
  const sizes = await billableSizes(db, shopId, list)
  return {
    customer: { priceKey, priceType: customer?.priceType ?? '', rule, needsProvince },
    goods: [...sizes.values()].map(({ skuId, weight, pieces, goods }) => {
      return { skuId, weight, pieces, ...levelPrices(levels, goods) }
    }),
  }
}

/** The freight alone, of goods to a customer. */
export async function freightOfGoods(
  db: Db,
  shopId: string,
  buyer: Buyer,
  goods: { skuId: string; num: number }[],
) {
  const { rule } = await termsOf(db, shopId, buyer)
  const ids = goods.map(({ skuId }) => skuId)
  const sizes = await billableSizes(db, shopId, ids)
  const sent = goods.flatMap(({ skuId, num }) => {
    const size = sizes.get(skuId)
    return size ? [{ num, pieces: size.pieces, weight: size.weight }] : []
  })
  return freightByTerms(rule, sent)
}
