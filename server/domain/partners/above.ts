import { and, desc, eq, inArray, or, type SQL } from 'drizzle-orm'
import { alias } from 'drizzle-orm/pg-core'
import { may, type Above } from '@contract/rules/account'
import { erasedPhone, personOf } from '../../context'
import type { Db } from '../../db/connection'
import { account, partnership } from '../../db/schema'
import { notify } from '../../notices'
import { readAccount } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { hasLeft, onErase } from '../accounts/leaving'
import { sellsFrom } from '../people/belonging'
import { takeStep } from '../steps'
import { machine } from './applications'
import { endExpert } from './experts'

/** The shop that somebody joined last as a partner, of those for which they still sell. */
async function shopAbove(db: Db, partnerId: string): Promise<Above> {
  const [supplier] = await db
    .select({ upperId: account.id, companyId: account.companyId })
    .from(partnership)
    .innerJoin(account, eq(account.id, partnership.supplierId))
    .where(and(eq(partnership.partnerId, partnerId), eq(partnership.state, 'granted')))
    .orderBy(desc(partnership.createTime))
    .limit(1)
  return supplier ?? {}
}

async function endPartnerships(db: Db, which: SQL) {
  const ended = await db
    .select()
    .from(partnership)
    .where(and(which, eq(partnership.state, 'granted')))
    .orderBy(partnership.id)
    .for('update')
  if (ended.length) await takeStep(db, machine, ended, 'end')
  return ended
}

/** Somebody sells for nobody any more: each of their shops hears it, and `why`. */
async function leaveSuppliers(db: Db, partnerId: string, why: string) {
  const { name } = await readAccount(db, partnerId)
  const message = `${name}${why}，不再是您的合伙人`
  for (const { supplierId } of await endPartnerships(db, eq(partnership.partnerId, partnerId)))
    await notify(db, supplierId, 'news', '合伙人已离开', { aboutId: partnerId, message })
}

const ends = {
  account: { title: '您代理的店铺已注销', why: '已注销账号' },
  ownGoods: { title: '您代理的店铺已切换身份', why: '已切换为分销店铺' },
  othersGoods: { title: '您代理的店铺已切换身份', why: '已切换为自营店铺' },
  shop: { title: '您代理的店铺已停止供货', why: '已停止供货' },
  nothingToSell: { title: '您代理的店铺已停止供货', why: '代理的店铺已停止供货' },
}

/**
 * Whoever sold the goods of a shop may choose anew once there are none, and so may the experts of a partner who
 * has nobody else's. Those of a shop that goes on with the goods of others stay, and hear why their fronts are
 * empty.
 */
async function freeSellers(db: Db, shopId: string, end: keyof typeof ends) {
  const { title, why } = ends[end]
  const { name, phone } = await readAccount(db, shopId)
  // Nobody knows it by the name that an erased account has.
  const shopName = phone === erasedPhone(shopId) ? '您代理的店铺' : name
  const partners = await endPartnerships(db, eq(partnership.supplierId, shopId))
  const isPartner = inArray(
    account.id,
    partners.map(({ partnerId }) => partnerId),
  )
  const below = await db
    .select({ id: account.id, isExpert: account.isExpert })
    .from(account)
    .where(or(isPartner, sellsFrom(shopId)))
    .orderBy(account.id)
  for (const { id, isExpert } of below) {
    const stays = isExpert && end === 'ownGoods'
    await notify(db, id, 'news', title, {
      aboutId: shopId,
      message: `${shopName}${why}，其商品已从您的商城下架${stays ? '' : '，您可以加入其他店铺'}`,
    })
    if (stays) continue
    if (isExpert) {
      await endExpert(db, id)
      await become(db, id, 'buyer')
      continue
    }
    const above = await shopAbove(db, id)
    await become(db, id, 'partner', above)
    if (!above.upperId) await freeSellers(db, id, 'nothingToSell')
  }
}

onErase('suppliers', {
  async close(db, userId) {
    await leaveSuppliers(db, userId, '已注销账号')
    await freeSellers(db, userId, 'account')
  },
  ends: {
    async ownGoods(db, userId) {
      const { kind } = personOf(await readAccount(db, userId))
      await freeSellers(db, userId, may(kind, 'leadExperts') ? 'ownGoods' : 'shop')
    },
    async othersGoods(db, userId) {
      await leaveSuppliers(db, userId, '已切换为自营店铺')
      await freeSellers(db, userId, 'othersGoods')
    },
  },
})

/** The version before left them below a shop that went. */
export async function freeLeftSellers(db: Db) {
  const shops = alias(account, 'shops')
  const gone = await db
    .selectDistinct({ id: shops.id })
    .from(shops)
    .innerJoin(account, sellsFrom(shops.id))
    .where(hasLeft(shops))
  for (const { id } of gone) await freeSellers(db, id, 'account')
}
