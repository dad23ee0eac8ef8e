import type { SessionUser } from '@contract/families/loginApi'
import { isGoneWords, type Account } from '@contract/rules/account'
import { and, eq, inArray, ne, not } from 'drizzle-orm'
import { now, timeText } from '../../clock'
import { personOf } from '../../context'
import type { Db } from '../../db/connection'
import { account, payee, shop, staffMember } from '../../db/schema'
import { demoPhones, isDemoClosed, seeds } from '../../demo/seeds'
import { newId } from '../../ids'
import { notify } from '../../notices'
import { hashPassword } from '../../passwords'
import { found, refuse } from '../../refusal'
import { announceChange, openSession, type Place } from '../../sessions'
import { workingDaysAfter } from '../../workingDays'
import { isCommon } from './commonPasswords'
import { announceName, greet, takeOver, welcome } from './joining'
import { hasLeft } from './leaving'

type Values = Partial<typeof account.$inferInsert>
type NewAccount = Values & { phone: string; name: string }

/** Makes an account with its shop. */
export async function createAccount(db: Db, values: NewAccount) {
  const id = values.id ?? newId()
  const [row] = await db
    .insert(account)
    .values({ shopType: '1', createTime: now(), ...values, id })
    .returning()
  await db.insert(shop).values({ userId: id })
  await welcome(db, id)
  return row!
}

export async function readAccount(db: Db, userId: string) {
  const [row] = await db.select().from(account).where(eq(account.id, userId))
  return found(row, '账号不存在')
}

/** Somebody's account, locked until the transaction has ended: two changes at once take turns. */
export async function lockedPerson(db: Db, userId: string) {
  const [row] = await db.select().from(account).where(eq(account.id, userId)).for('update')
  return personOf(found(row, '该用户已注销'))
}

/** Refuses to begin something with somebody who has given the account up. */
export function checkHere({ kind }: Pick<Account, 'kind'>) {
  if (kind === 'gone') refuse(isGoneWords)
}

export async function accountByPhone(db: Db, phone: string) {
  const [row] = await db.select().from(account).where(eq(account.phone, phone))
  return row
}

/** The one way to change what an account is: the server remembers callers for a moment. */
export async function changeAccount(db: Db, userId: string, values: Values) {
  await db.update(account).set(values).where(eq(account.id, userId))
  if ('name' in values || 'shopType' in values) await announceName(db, userId)
  await announceChange(db, userId)
}

export async function refuseTakenPhone(db: Db, phone: string) {
  if (await accountByPhone(db, phone)) refuse('该手机号已注册，请直接登录')
}

/** The hash to keep of a new password. */
export async function newPassword(password: string, phone: string) {
  if (password.length < 8) refuse('密码至少8位')
  if (isCommon(password, phone)) refuse('密码过于简单，容易被猜到，请换一个')
  return hashPassword(password)
}

/** A company has named the phone and typed the password of its staff, and nobody has proved the phone since. */
const isUnproved = (userId: string) =>
  and(eq(staffMember.userId, userId), not(staffMember.ownPassword), ne(staffMember.state, 'left'))

/** Whether the phone of an account is known to be its owner's: only then what is sent to it is theirs. */
export const isPhoneProved = async (db: Db, userId: string) =>
  !(await db.$count(staffMember, isUnproved(userId)))

/** Ends the ways into an account, and to its money, that somebody else may have set. */
export async function forgetTyped(db: Db, userId: string) {
  await changeAccount(db, userId, { passwordHash: '' })
  await db.delete(payee).where(eq(payee.userId, userId))
}

/** Call it wherever a code has shown that the phone is in the hands of whoever uses the account. */
export async function provePhone(db: Db, userId: string) {
  const [first] = await db
    .update(staffMember)
    .set({ ownPassword: true })
    .where(isUnproved(userId))
    .returning({ companyId: staffMember.companyId })
  if (!first) return
  await forgetTyped(db, userId)
  await takeOver(db, userId)
  const { name } = await readAccount(db, first.companyId)
  await notify(db, userId, 'news', '手机号已验证，公司设置的登录密码已失效', {
    aboutId: first.companyId,
    message: `您的手机号由「${name}」添加为员工，如有误请联系该公司删除。请用验证码登录，或用您自己设置的密码登录`,
  })
}

/** Signs an account in on this device and answers the record that the phone keeps. */
export async function signIn(db: Db, userId: string, place: Place): Promise<SessionUser> {
  // Two sign-ins at once take turns, so that the later one ends the earlier.
  const [row] = await db.select().from(account).where(eq(account.id, userId)).for('update')
  const user = found(row, '账号不存在')
  if (isDemoClosed && user.phone.startsWith(demoPhones)) refuse('演示账号已停用')
  if (user.removalTime) {
    const day = timeText(removedAt(user.removalTime)).slice(0, 16)
    refuse(`该账号已申请注销，将于${day}永久删除，不能再登录`)
  }
  if (personOf(user).kind === 'staff') {
    const closed = and(eq(staffMember.userId, userId), eq(staffMember.state, 'closed'))
    if (await db.$count(staffMember, closed)) refuse('您的员工账号已关闭，请联系公司')
  }
  const token = await openSession(db, userId, place)
  await greet(db, userId)
  return {
    userId,
    token,
    isCompany: user.companyId ? '1' : '0',
    sysLevel: user.sysLevel,
    companyId: user.companyId,
    jumpShopId: user.jumpShopId,
    isExpert: user.isExpert,
    staffName: user.staffName,
    shopType: user.shopType,
    accountType: user.accountType,
    head: user.head,
    name: user.name,
  }
}

/** Those of some people who have given their account up. */
export async function leftAmong(db: Db, ids: string[]) {
  const rows = await db
    .select({ id: account.id })
    .from(account)
    .where(and(inArray(account.id, ids), hasLeft()))
  return rows.map(({ id }) => id)
}

export async function namesOf(db: Db, ids: string[]) {
  const rows = await db
    .select({ id: account.id, name: account.name })
    .from(account)
    .where(inArray(account.id, ids))
  return (userId: string) => rows.find(({ id }) => id === userId)?.name ?? ''
}

/** When an account that asked for it is erased. */
export const removedAt = (asked: Date) => workingDaysAfter(asked, 2)

seeds('accounts', [], () => import('./demo'))
