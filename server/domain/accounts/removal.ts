import { and, eq, gt, inArray, isNotNull, isNull, lt, ne, or, type SQL } from 'drizzle-orm'
import type { PgTable } from 'drizzle-orm/pg-core'
import { leastWithdrawal } from '@contract/rules/withdrawal'
import { now } from '../../clock'
import type { Db } from '../../db/connection'
import {
  account,
  address,
  cartLine,
  category,
  certificate,
  favourite,
  follow,
  freightTemplate,
  groupApplication,
  libraryColor,
  librarySize,
  mallItem,
  mallOrder,
  mallPackage,
  partnership,
  priceApplication,
  product,
  session,
  shop,
  smsCode,
  specImage,
  userCoupon,
  wallet,
  withdrawal,
} from '../../db/schema'
import { transaction } from '../../db/transaction'
import { refuse } from '../../refusal'
import { endSessionsOf } from '../../sessions'
import { changeAccount, removedAt } from './accounts'
import { balanceOf, moneyOnItsWay } from '../wallet/wallet'

/** What would be lost with an account, to its owner or to others; "" when it may go. */
async function tiesOf(db: Db, userId: string) {
  const any = async (table: PgTable, where: SQL | undefined) =>
    (await db.select().from(table).where(where).limit(1)).length > 0

  const [open] = await db
    .select({ id: mallOrder.id })
    .from(mallOrder)
    .innerJoin(mallPackage, eq(mallPackage.orderId, mallOrder.id))
    .innerJoin(mallItem, eq(mallItem.packageId, mallPackage.id))
    .where(
      and(
        or(
          eq(mallOrder.buyerId, userId),
          eq(mallPackage.supplierId, userId),
          eq(mallPackage.distributorId, userId),
        ),
        or(inArray(mallPackage.state, ['1', '2', '3']), eq(mallItem.refundState, '2')),
      ),
    )
    .limit(1)
  if (open) return '您还有未完成的订单，请处理完后再注销'

  const paidOut = and(eq(withdrawal.userId, userId), inArray(withdrawal.state, ['1', '2']))
  if ((await moneyOnItsWay(db, userId)) || (await any(withdrawal, paidOut)))
    return '您还有未到账的款项，请到账后再注销'
  // Less than this can't be had out of a wallet.
  if ((await balanceOf(db, userId)) >= leastWithdrawal) return '您的钱包里还有余额，请提现后再注销'
  const kept = and(
    or(eq(partnership.partnerId, userId), eq(partnership.supplierId, userId)),
    gt(partnership.goodsMoney, 0),
  )
  if (await any(partnership, kept)) return '您与合作店铺之间还有货款未结清，请结清后再注销'
  const members = and(eq(account.companyId, userId), ne(account.id, userId))
  return (await any(account, members)) ? '您的公司还有员工或下级店铺，请先移除后再注销' : ''
}

/** The shop closes at once, since from now on nobody can sign in to serve its buyers. */
export async function askRemoval(db: Db, userId: string) {
  await db
    .update(product)
    .set({ deletedTime: now() })
    .where(and(eq(product.ownerId, userId), isNull(product.deletedTime)))
  const tie = await tiesOf(db, userId)
  if (tie) refuse(tie)
  await changeAccount(db, userId, { removalTime: now() })
  await endSessionsOf(db, userId)
}

/** Erases the accounts whose time has come. Others' orders with them keep only the bare id. */
export async function eraseRemovedAccounts(db: Db) {
  const asked = await db
    .select({ id: account.id })
    .from(account)
    .where(and(isNotNull(account.removalTime), lt(account.removalTime, now())))
  for (const { id } of asked)
    await transaction(db, async (db) => {
      const [row] = await db.select().from(account).where(eq(account.id, id)).for('update')
      if (!row?.removalTime || removedAt(row.removalTime) > now()) return
      // An order may have been on its way when the account was given up: it is waited for.
      if (!(await tiesOf(db, id))) await erase(db, id, row.phone)
    })
}

/** Whatever belongs to one person alone, by its `userId`. */
const belongings = [
  ...[session, address, certificate, groupApplication, priceApplication, cartLine, favourite],
  ...[userCoupon, category, libraryColor, librarySize, specImage, freightTemplate],
]

async function erase(db: Db, id: string, phone: string) {
  const nothing = { passwordHash: '', payPasswordHash: '', head: '', autograph: '', telephone: '' }
  const nobody = { wechat: '', wechatImage: '', wechatName: '', birthday: '', sex: '' }
  const alone = { sysLevel: '99', companyId: '', jumpShopId: '', staffName: '', isExpert: false }
  await changeAccount(db, id, {
    ...nothing,
    ...nobody,
    ...alone,
    phone: `erased ${id}`,
    name: '已注销用户',
    openId: '',
    unionId: '',
    removalTime: null,
  })
  const front = { banners: [], qrCode: '', qrCodeTwo: '', certificatesState: '0', more: {} }
  await db.update(shop).set(front).where(eq(shop.userId, id))
  await db.update(wallet).set({ payeeOpenId: '', payeeName: '' }).where(eq(wallet.userId, id))
  for (const own of belongings) await db.delete(own).where(eq(own.userId, id))
  await db.delete(smsCode).where(eq(smsCode.phone, phone))
  await db.delete(follow).where(or(eq(follow.followerId, id), eq(follow.followedId, id)))
  await db
    .delete(partnership)
    .where(or(eq(partnership.partnerId, id), eq(partnership.supplierId, id)))
}
