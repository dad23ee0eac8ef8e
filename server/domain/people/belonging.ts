import { sql, type SQLWrapper } from 'drizzle-orm'
import { alias, type AnyPgColumn } from 'drizzle-orm/pg-core'
import { shopTypes } from '@contract/rules/account'
import { account, balance, companyLevel, partnership, priceApplication } from '../../db/schema'

/**
 * Who belongs to whom: staff and stores to a company, partners and experts to a shop, customers to the
 * level at which a company let them in. An account's codes are compared here and in `accountOf` alone:
 * `companyId` also stands with partners and experts of a company's shops, and says nothing by itself.
 */

type Id = SQLWrapper | string
/** `account`, or an alias of it. */
type Person = Record<'id' | 'sysLevel' | 'companyId' | 'shopType', AnyPgColumn>

export const isStaffOf = (companyId: Id, person: Person = account) =>
  sql<boolean>`(${person.companyId} = ${companyId} and ${person.sysLevel} = '88')`

/** The company for which somebody works; null for anybody else. */
export const employerOf = (person: Person = account) =>
  sql<string | null>`(case when ${person.sysLevel} = '88' then nullif(${person.companyId}, '') end)`

/** A shop below a company, whatever its level. */
export const isStoreOf = (companyId: Id, person: Person = account) =>
  sql<boolean>`(${person.companyId} = ${companyId} and ${person.sysLevel} like '1.%')`

/** Whoever keeps no shop only buys. */
export const keepsShop = sql<boolean>`(${account.shopType} <> '0')`

/** Sells the goods of others. */
export const resells = (person: Person = account) =>
  sql<boolean>`(${person.shopType} = ${sql.raw(`'${shopTypes.partner}'`)})`

/** Shows the goods of this shop on the own front: its experts, and partners who joined it last. */
export const sellsFrom = (shopId: Id) =>
  sql<boolean>`(${account.jumpShopId} = ${shopId} and ${resells()})`

/** Sells a shop's goods for a commission. */
export const sellsFor = (supplierId: Id, partnerId: Id) => sql<boolean>`exists (
  select from ${partnership} where ${partnership.partnerId} = ${partnerId}
    and ${partnership.supplierId} = ${supplierId} and ${partnership.state} = 'granted')`

/**
 * Buys from a shop as its partners do: also whoever sells for it no more, as long as money that they paid ahead
 * is left there.
 */
export const isPartnerOf = (supplierId: Id, partnerId: Id) => sql<boolean>`(
  ${sellsFor(supplierId, partnerId)} or exists (select from ${balance} where ${balance.owner} = ${partnerId}
    and ${balance.at} = ${supplierId} and ${balance.kind} = 'goodsMoney' and ${balance.cents} > 0))`

const store = alias(account, 'store')

/**
 * The discount at which somebody buys from a company, in tenths of the tag price; "" for none, or where
 * the level is no longer in use. A store has its own level, anybody else the one that was granted to them:
 * whatever they become to the company besides, they keep it.
 */
export const levelDiscount = (companyId: Id, userId: Id) => sql<string>`coalesce((
  select ${companyLevel.discount} from ${companyLevel}
  where ${companyLevel.companyId} = ${companyId} and ${companyLevel.levelCode} = coalesce(
    (select ${store.sysLevel} from ${account} ${store}
      where ${store.id} = ${userId} and ${isStoreOf(companyId, store)}),
    (select ${priceApplication.levelCode} from ${priceApplication}
      where ${priceApplication.companyId} = ${companyId} and ${priceApplication.userId} = ${userId}
        and ${priceApplication.state} = 'granted'))), '')`
