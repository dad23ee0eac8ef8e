import { and, eq, isNull, ne, not } from 'drizzle-orm'
import { isGoneWords, type AccountKind } from '@contract/rules/account'
import type { Db } from '../../db/connection'
import { account, priceApplication } from '../../db/schema'
import { found, refuse } from '../../refusal'
import { accountByPhone, lockedPerson } from '../accounts/accounts'
import { become } from '../accounts/becoming'
import { resells } from '../people/belonging'
import { endPrices } from './prices'

const others: Record<Exclude<AccountKind, 'seller'>, string> = {
  buyer: '该账号还没有开通店铺',
  partner: '该账号是合伙人，没有自己的商品',
  expert: '该账号是达人，没有自己的商品',
  head: '该账号已开通公司',
  store: '该账号是其他公司的下级店铺',
  staff: '该账号是其他公司的员工',
  gone: isGoneWords,
}

/** A seller becomes the head of a company; the shop and its goods stay as they are. */
export async function openCompany(db: Db, phone: string) {
  const { id, name } = found(await accountByPhone(db, phone), '账号不存在')
  const { kind } = await lockedPerson(db, id)
  if (kind !== 'seller') refuse(others[kind])
  await become(db, id, 'head', { upperId: id, companyId: id })
  return name
}

const below = (companyId: string) =>
  and(eq(account.companyId, companyId), ne(account.id, companyId))

/** A company becomes a seller again, as long as it has nobody whom only a company can let go. */
export async function closeCompany(db: Db, id: string) {
  const { kind } = await lockedPerson(db, id)
  if (kind !== 'head') refuse('该账号不是公司')
  const stay = and(not(resells()), isNull(account.removalTime))
  const members = await db.$count(account, and(below(id), stay))
  if (members) refuse(`公司还有${members}位员工或下级店铺，请先由公司移除`)
  const letIn = and(eq(priceApplication.companyId, id), eq(priceApplication.state, 'granted'))
  const customers = await db.$count(priceApplication, letIn)
  if (customers) refuse(`公司还有${customers}位已通过的客户，请先由公司取消`)
  const waiting = and(eq(priceApplication.companyId, id), eq(priceApplication.state, 'asked'))
  await endPrices(db, waiting, '客户申请已结束', '已不再是公司，请直接联系卖家')
  // Partners stay: any seller may have them.
  await db.update(account).set({ companyId: '' }).where(below(id))
  await become(db, id, 'seller')
}
