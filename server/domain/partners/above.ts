import { and, desc, eq, inArray, isNotNull, isNull, like, ne, or } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { shopTypes } from '@contract/rules/account'
import { erasedPhone } from '../../context'
import type { Db } from '../../db/connection'
import { account, expert, partnership } from '../../db/schema'
import { notify } from '../../notices'
import { changeAccount, readAccount } from '../accounts/accounts'
import { onErase } from '../accounts/leaving'
import { sellsFrom } from '../people/belonging'

export const nobodyAbove = { jumpShopId: '', companyId: '' }

/** The shop that somebody joined last as a partner, but for those that go. */
export async function shopAbove(db: Db, partnerId: string, goes = '') {
  const [supplier] = await db
    .select({ jumpShopId: account.id, companyId: account.companyId })
    .from(partnership)
    .innerJoin(account, eq(account.id, partnership.supplierId))
    .where(
      and(
        eq(partnership.partnerId, partnerId),
        eq(partnership.state, 'granted'),
        ne(partnership.supplierId, goes),
        isNull(account.removalTime),
      ),
    )
    .orderBy(desc(partnership.createTime))
    .limit(1)
  return supplier ?? nobodyAbove
}

const ends = {
  account: { title: '您代理的店铺已注销', why: '已注销账号' },
  ownGoods: { title: '您代理的店铺已切换身份', why: '已切换为分销店铺' },
}

/**
 * Whoever sold the goods of a shop may choose anew once there are none. Its experts stay where it goes on with
 * the goods of others, and hear why their fronts are empty.
 */
async function freeSellers(db: Db, userId: string, end: keyof typeof ends) {
  const { title, why } = ends[end]
  const { name, phone } = await readAccount(db, userId)
  // Nobody knows it by the name that an erased account has.
  const shopName = phone === erasedPhone(userId) ? '您代理的店铺' : name
  const partners = db
    .select({ id: partnership.partnerId })
    .from(partnership)
    .where(and(eq(partnership.supplierId, userId), eq(partnership.state, 'granted')))
  const isPartner = and(eq(account.shopType, shopTypes.partner), inArray(account.id, partners))
  const freed = await db
    .select({ id: account.id, isExpert: account.isExpert })
    .from(account)
    .where(or(isPartner, sellsFrom(userId)))
  for (const { id, isExpert } of freed) {
    const stays = isExpert && end === 'ownGoods'
    const buys = { ...nobodyAbove, shopType: '0', sysLevel: '99', isExpert: false }
    if (!stays) await changeAccount(db, id, isExpert ? buys : await shopAbove(db, id, userId))
    await notify(db, id, 'news', title, {
      aboutId: userId,
      message: `${shopName}${why}，其商品已从您的商城下架${stays ? '' : '，您可以加入其他店铺'}`,
    })
  }
  if (end === 'account') await db.delete(expert).where(eq(expert.shopId, userId))
}

onErase('suppliers', {
  close: (db, userId) => freeSellers(db, userId, 'account'),
  ends: { ownGoods: (db, userId) => freeSellers(db, userId, 'ownGoods') },
})

/** The version before left them below a shop that went. */
export async function freeLeftSellers(db: Db) {
  const shops = alias(account, 'shops')
  const isGone = or(isNotNull(shops.removalTime), like(shops.phone, erasedPhone('%')))
  const gone = await db
    .selectDistinct({ id: shops.id })
    .from(shops)
    .innerJoin(account, sellsFrom(shops.id))
    .where(isGone)
  for (const { id } of gone) await freeSellers(db, id, 'account')
}
