import { randomInt } from 'node:crypto'
import { and, desc, eq, gt, isNotNull, isNull, lt, sql } from 'drizzle-orm'
import type { SentCode } from '@contract/families/loginApi'
import { codePurposes, type CodePurpose } from '@contract/rules/signIn'
import { ago, day, hour, minute, now } from '../../clock'
import type { Db } from '../../db/connection'
import { smsCode } from '../../db/schema'
import { takeTurns, transaction } from '../../db/transaction'
import { newId } from '../../ids'
import { logError } from '../../log'
import { smsProvider } from '../../providers'
import type { SmsResult } from '../../providers/sms'
import { CountedRefusal, refuse } from '../../refusal'
import { settings } from '../../settings'
import { countTry, takeBackTry } from './tries'

/** The purpose of a code, as the tables have it; "old" and "new" are the two phones of a change of phone. */
type CodeType = (typeof codePurposes)[CodePurpose] | 'old' | 'new'

const lifetime = 10 * minute
/** Wrong codes until it no longer counts: for each who guesses, and for all of them together. */
const mostTries = { each: 5, all: 30 }

/**
 * What a phone may get. Carriers take one message a minute whatever it says, five an hour and ten a day.
 * Codes that wait at the desk need only the shortest countdown of a screen, a second less since its clock
 * isn't ours. Strangers at one address get no more than a share, and leave some to the phone's owner.
 */
const limits = {
  texted: { pause: minute, hourly: 5, daily: 10, strangers: { hourly: 3, daily: 6 } },
  waiting: { pause: 29_000, hourly: 20, daily: 20, strangers: { hourly: 10, daily: 12 } },
}
type Limits = (typeof limits)[keyof typeof limits]

/** The words for somebody whose message didn't go out. */
const troubles: Record<Exclude<SmsResult['state'], 'sent' | 'unanswered'>, string> = {
  tooOften: '验证码获取过于频繁，请稍后再试',
  wrongPhone: '请输入正确的手机号',
  failed: '短信发送失败，请稍后再试',
}
const overForToday = '今天获取验证码次数过多，请明天再试'

/**
 * Makes a code and sends it; the caller has checked that the phone may get one, and has no transaction
 * open, which would hold up others until the message is out. `stranger` is the address that asks, where
 * it isn't known to be the owner's.
 */
export async function sendCode(
  database: Db,
  phone: string,
  type: CodeType,
  stranger: string,
): Promise<SentCode> {
  const sms = smsProvider()
  const measure = limits[sms ? 'texted' : 'waiting']
  const { id, code, ...left } = await transaction(database, async (db) => {
    if (stranger) await countWish(db, wishesOf(phone, stranger), measure)
    return newCode(db, phone, type, measure)
  })
  if (!sms) {
    // The server's operator reads the code here or on the operator desk.
    if (!settings.production && !settings.testMode) console.info(`短信验证码 ${phone}: ${code}`)
    return { ...left, pause: 0 }
  }
  const { state, trouble } = await sms.sendCode(phone, code, lifetime / minute)
  if (trouble) logError('a code by SMS', trouble)
  const waits = { ...left, pause: limits.texted.pause / 1000 }
  if (state === 'sent') return waits
  // Nobody is kept out for what perhaps never came.
  if (stranger) for (const aim of wishesOf(phone, stranger)) await takeBackTry(database, aim)
  if (state === 'unanswered') {
    await database.update(smsCode).set({ isDoubtful: true }).where(eq(smsCode.id, id))
    return waits
  }
  // The code before it counts again.
  await database.delete(smsCode).where(eq(smsCode.id, id))
  return refuse(troubles[state])
}

const wishesOf = (phone: string, from: string) =>
  [`codes an hour ${phone} ${from}`, `codes a day ${phone} ${from}`] as const

async function countWish(db: Db, [anHour, aDay]: ReturnType<typeof wishesOf>, of: Limits) {
  const { hourly, daily } = of.strangers
  await countTry(db, anHour, { most: hourly, minutes: 60, said: troubles.tooOften })
  await countTry(db, aDay, { most: daily, minutes: day / minute, said: overForToday })
}

async function newCode(db: Db, phone: string, type: CodeType, measure: Limits) {
  const time = now()
  const { pause, hourly, daily } = measure
  const isTexted = measure === limits.texted
  // One sending at a time for a phone, or two at once would both find the pause over.
  await takeTurns(db, `code ${phone}`)
  const sent = await db
    .select({ time: smsCode.sentTime })
    .from(smsCode)
    .where(
      and(
        eq(smsCode.phone, phone),
        gt(smsCode.sentTime, ago(day)),
        // Who got none of them would be kept out for long.
        eq(smsCode.isDoubtful, false),
      ),
    )
    .orderBy(desc(smsCode.sentTime))
  const left = daily - sent.length - 1
  if (left < 0) refuse(overForToday)
  const leftThisHour = hourly - sent.filter(({ time: at }) => at > ago(hour)).length - 1
  if (leftThisHour < 0) {
    const minutes = Math.ceil((+sent[hourly - 1]!.time + hour - +time) / minute)
    refuse(`获取过于频繁，请${minutes}分钟后再试`)
  }
  const last = await latest(db, phone, isTexted ? undefined : type)
  const wait = last ? +last.sentTime + pause - +time : 0
  if (wait > 0) refuse(`验证码已发送，请${Math.ceil(wait / 1000)}秒后再试`)

  const row = { id: newId(), code: String(randomInt(1_000_000)).padStart(6, '0') }
  await db.insert(smsCode).values({ ...row, phone, type, isTexted, sentTime: time })
  await db.delete(smsCode).where(lt(smsCode.sentTime, ago(2 * day)))
  return { ...row, left, leftThisHour }
}

/** Of one type, or of all. */
async function latest(db: Db, phone: string, type?: CodeType) {
  const [row] = await db
    .select()
    .from(smsCode)
    .where(and(eq(smsCode.phone, phone), type && eq(smsCode.type, type)))
    .orderBy(desc(smsCode.sentTime), desc(smsCode.id))
    .limit(1)
  return row
}

/**
 * Checks a code and marks it as accepted; it may be checked again with the next step. Call it
 * before anything is written: a wrong code is counted although the request is refused. `who` is the
 * address or the account that may be guessing, `by` names the one account that may go on with the code.
 */
export async function acceptCode(
  db: Db,
  phone: string,
  type: CodeType,
  code: string,
  who: string,
  by = '',
) {
  const row = await latest(db, phone, type)
  if (!row || row.usedTime || +now() - +row.sentTime > lifetime)
    return refuse('验证码已失效，请重新获取')
  const said = '验证码错误次数过多，请重新获取'
  const guesses = `code ${row.id} ${who}`
  await countTry(db, guesses, { most: mostTries.each, said })
  const [tried] = await db
    .update(smsCode)
    .set({ tries: sql`${smsCode.tries} + 1` })
    .where(and(eq(smsCode.id, row.id), lt(smsCode.tries, mostTries.all), isNull(smsCode.usedTime)))
    .returning()
  if (!tried) return refuse(said)
  if (tried.code !== code.trim()) throw new CountedRefusal('验证码错误，请重新输入')
  await db
    .update(smsCode)
    .set({ acceptedTime: now(), acceptedBy: by, tries: sql`${smsCode.tries} - 1` })
    .where(eq(smsCode.id, row.id))
  await takeBackTry(db, guesses)
}

/** Uses up the code that was accepted for this phone, or refuses: nothing changes twice by one code. */
export async function useAcceptedCode(db: Db, phone: string, type: CodeType, by = '') {
  const used = await db
    .update(smsCode)
    .set({ usedTime: now() })
    .where(
      and(
        eq(smsCode.phone, phone),
        eq(smsCode.type, type),
        eq(smsCode.acceptedBy, by),
        isNull(smsCode.usedTime),
        isNotNull(smsCode.acceptedTime),
        gt(smsCode.acceptedTime, ago(lifetime)),
      ),
    )
    .returning({ id: smsCode.id })
  if (used.length === 0) refuse('验证码已失效，请重新获取')
}

/** The last code has done its work just now: its answer may have been lost. */
export async function wasJustUsed(db: Db, phone: string, type: CodeType, code?: string, by = '') {
  const row = await latest(db, phone, type)
  if (!row?.usedTime || +now() - +row.usedTime > lifetime) return false
  return row.acceptedBy === by && (code === undefined || row.code === code.trim())
}

/** A code that comes together with what it allows. */
export async function useCode(db: Db, phone: string, type: CodeType, code: string, who: string) {
  await acceptCode(db, phone, type, code, who)
  await useAcceptedCode(db, phone, type)
}
