import { and, eq, gt, inArray } from 'drizzle-orm'
import { may } from '@contract/rules/account'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { balance, shop } from '../../db/schema'
import { paymentWays } from '../../providers/paymentWays'
import { contentProduct, isContent, listedProduct } from '../products/products'

interface Sale {
  sellerId: string
  supplierIds: string[]
  /** The seller collects the money outside the app. */
  offline: boolean
}

const hasMoney = async (db: Db, { userId }: Caller, shopIds: string[]) => {
  const kinds = ['wallet', 'goodsMoney', 'storedValue', 'bonus']
  const own = and(eq(balance.owner, userId), inArray(balance.kind, kinds), gt(balance.cents, 0))
  return (await db.$count(balance, and(own, inArray(balance.at, ['', ...shopIds])))) > 0
}

/** The words for the people of a shop, and for all others. */
const troubles = {
  ownGoods: {
    own: '本店暂未开通收款，顾客还不能下单，请联系客服开通',
    others: '本店暂未开通在线支付，请联系卖家购买',
  },
  distributed: {
    own: '货款余额不足，请联系供货商充值',
    others: '该商品由供货商发货，暂不支持在线支付，请联系卖家购买',
  },
}

/**
 * Says why somebody can't pay for goods in a shop; "" where they can. Without a provider a seller can
 * only collect the money, and none that is to be shared with suppliers. Who has some here can spend it.
 */
export async function payTrouble(
  db: Db,
  caller: Caller,
  { sellerId, supplierIds, offline }: Sale,
): Promise<string> {
  const distributed = supplierIds.some((id) => id !== sellerId)
  if (paymentWays().length || (offline && !distributed)) return ''
  if (await hasMoney(db, caller, [sellerId, ...supplierIds])) return ''
  const { own, others } = distributed ? troubles.distributed : troubles.ownGoods
  return sellerId === caller.shopId ? own : others
}

/** Says to the people of a shop with goods of its own that nobody can buy there yet. */
export async function ownPayTrouble(db: Db, { kind, shopId }: Caller) {
  if (paymentWays().length || !may(kind, 'publish')) return ''
  const [own] = await db.select({ offline: shop.offline }).from(shop).where(eq(shop.userId, shopId))
  return own?.offline ? '' : troubles.ownGoods.own
}

/** The same of a product as it stands in a shop. */
export async function payTroubleOf(db: Db, caller: Caller, productId: string) {
  if (paymentWays().length) return ''
  const [row] = await db
    .select({
      sellerId: listedProduct.ownerId,
      supplierId: contentProduct.ownerId,
      offline: shop.offline,
    })
    .from(listedProduct)
    .innerJoin(contentProduct, isContent)
    .innerJoin(shop, eq(shop.userId, listedProduct.ownerId))
    .where(eq(listedProduct.id, productId))
  return row ? payTrouble(db, caller, { ...row, supplierIds: [row.supplierId] }) : ''
}
