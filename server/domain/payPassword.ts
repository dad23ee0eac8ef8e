/*
 * Checks and sets the pay password that is stored as a hash on the account. Wrong tries are
 * counted in the wallet row and, until that write lands, in memory; a check adds both counts
 * before it hashes anything. A right password or a new one sets the stored count back to zero.
 */
import { eq, sql } from 'drizzle-orm'
import { now } from '../clock'
import type { Caller, Context } from '../context'
import type { Db } from '../db/connection'
import { account, wallet } from '../db/schema'
import { hashPassword, passwordFits } from '../passwords'
import { refuse } from '../refusal'

const triesAllowed = 5
const pause = 15 * 60_000

/**
 * Tries that aren't counted in the database yet: a wrong one is written only after its request was
 * refused, and until then others must not guess on.
 */
const underWay = new Map<string, number>()
const countUnderWay = (userId: string, delta: number) => {
  const count = (underWay.get(userId) ?? 0) + delta
  // Entries at zero are dropped, so the map holds only users with tries in progress.
  if (count > 0) underWay.set(userId, count)
  else underWay.delete(userId)
}

/** Refuses the request unless the caller's six-digit pay password is right. */
export async function checkPayPassword(
  db: Db,
  caller: Caller,
  password: string,
  ifRefused: Context['ifRefused'],
) {
  const { userId } = caller
  const [row] = await db
    .select({
      hash: account.payPasswordHash,
      wrong: wallet.wrongPasswords,
      time: wallet.wrongPasswordTime,
    })
    .from(account)
    .leftJoin(wallet, eq(wallet.userId, account.id))
    .where(eq(account.id, userId))
  if (!row?.hash) refuse('请先设置支付密码')
  // The pause runs from the latest wrong try; after it the stored count no longer matters. With 4
  // stored and 1 under way, the next try is refused unchecked.
  const recent = row.time && +now() - +row.time < pause ? row.wrong! : 0
  if (recent + (underWay.get(userId) ?? 0) >= triesAllowed)
    refuse('支付密码错误次数过多，请15分钟后再试')

  // No await may come between the limit check and this line, or parallel requests would all pass
  // on the same count.
  countUnderWay(userId, 1)
  // A comparison that throws counts as a wrong try.
  const fits = await passwordFits(password, row.hash).catch(() => false)
  if (fits) {
    countUnderWay(userId, -1)
    if (recent) await forgetTries(db, userId)
    return
  }
  setTimeout(() => countUnderWay(userId, -1), 5000).unref()
  const wrong = recent + 1
  ifRefused((kept) =>
    kept
      .insert(wallet)
      .values({ userId, wrongPasswords: 1, wrongPasswordTime: now() })
      .onConflictDoUpdate({
        target: wallet.userId,
        set: {
          wrongPasswords: recent ? sql`${wallet.wrongPasswords} + 1` : 1,
          wrongPasswordTime: now(),
        },
      }),
  )
  refuse(wrong < triesAllowed ? '支付密码错误' : '支付密码错误次数过多，请15分钟后再试')
}

/**
 * Without a wallet row this changes nothing, and none is needed.
 */
const forgetTries = (db: Db, userId: string) =>
  db.update(wallet).set({ wrongPasswords: 0 }).where(eq(wallet.userId, userId))

export async function setPayPassword(db: Db, userId: string, password: string) {
  if (!/^\d{6}$/.test(password)) refuse('请输入6位数字支付密码')
  await db
    .update(account)
    .set({ payPasswordHash: await hashPassword(password) })
    .where(eq(account.id, userId))
  await forgetTries(db, userId)
}
