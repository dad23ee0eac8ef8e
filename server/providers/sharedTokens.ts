import { setTimeout as pause } from 'node:timers/promises'
import { and, eq, lt } from 'drizzle-orm'
import { minute, now } from '../clock'
import type { Db } from '../db/connection'
import { lentToken } from '../db/schema'
import type { SharedTokens } from './wechatAccount'

const inSeconds = (seconds: number) => new Date(+now() + seconds * 1000)
const never = new Date(0)
/** A new one is asked for so long before the old one's end. */
const early = 5 * minute

/**
 * Whoever finds a token near its end asks for the next one. The others go on with the old one, or wait
 * where there is none; no transaction does.
 */
export const sharedTokens = (database: Db): SharedTokens => ({
  async get(name, fetchNew) {
    const own = eq(lentToken.name, name)
    await database
      .insert(lentToken)
      .values({ name, endTime: never, askedUntil: never })
      .onConflictDoNothing()
    for (let tries = 0; tries < 60; tries++) {
      const [row] = await database.select().from(lentToken).where(own)
      const left = +row!.endTime - +now()
      if (left > early) return row!.value
      const [isOurs] = await database
        .update(lentToken)
        .set({ askedUntil: inSeconds(10), isRefused: false })
        .where(and(own, lt(lentToken.askedUntil, now()), eq(lentToken.endTime, row!.endTime)))
        .returning({ name: lentToken.name })
      if (isOurs) {
        try {
          const { value, seconds } = await fetchNew()
          const lent = { value, endTime: inSeconds(seconds), askedUntil: never }
          await database.update(lentToken).set(lent).where(own)
          return value
        } catch (error) {
          // Not asked again at once, by everybody.
          await database
            .update(lentToken)
            .set({ askedUntil: inSeconds(3), isRefused: true })
            .where(own)
          if (left > 0) return row!.value
          throw error
        }
      }
      if (left > 0) return row!.value
      if (row!.isRefused && row!.askedUntil > now()) break
      await pause(200)
    }
    throw new Error(`${name}: nobody got a new one`)
  },
  drop: (name, value) =>
    database
      .update(lentToken)
      .set({ endTime: never })
      .where(and(eq(lentToken.name, name), eq(lentToken.value, value))),
})
