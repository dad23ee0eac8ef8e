import { eq } from 'drizzle-orm'
import type { Caller } from '../../context'
import type { Db } from '../../db/connection'
import { account } from '../../db/schema'
import { hashPassword, passwordFits } from '../../passwords'
import { CountedRefusal, refuse } from '../../refusal'
import { readAccount } from '../accounts/accounts'
import { countTry, forgetTries } from '../accounts/tries'

const aimAt = (userId: string) => `pay password ${userId}`

/** Refuses the request unless the caller's six-digit pay password is right. It comes before any write. */
export async function checkPayPassword(db: Db, caller: Caller, password: string) {
  const { userId } = caller
  const [row] = await db
    .select({ hash: account.payPasswordHash })
    .from(account)
    .where(eq(account.id, userId))
  if (!row?.hash) refuse('请先设置支付密码', { needsPayPassword: true })
  await countTry(db, aimAt(userId), { said: '支付密码错误次数过多，请15分钟后再试' })
  if (!(await passwordFits(password, row.hash))) throw new CountedRefusal('支付密码错误')
  await forgetTries(db, aimAt(userId))
}

/** Refuses, with a count, unless this was set by the code that has been used up since. */
export async function refuseNewPassword(db: Db, userId: string, password: string) {
  await countTry(db, aimAt(userId))
  const { payPasswordHash } = await readAccount(db, userId)
  if (!(await passwordFits(password, payPasswordHash)))
    throw new CountedRefusal('验证码已失效，请重新获取')
  await forgetTries(db, aimAt(userId))
}

export async function setPayPassword(db: Db, userId: string, password: string) {
  if (!/^\d{6}$/.test(password)) refuse('请输入6位数字支付密码')
  await db
    .update(account)
    .set({ payPasswordHash: await hashPassword(password) })
    .where(eq(account.id, userId))
  await forgetTries(db, aimAt(userId))
}
