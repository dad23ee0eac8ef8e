import { and, eq, gte, inArray, sql } from 'drizzle-orm'
import { now, startOf } from '../clock'
import type { Db } from '../db/connection'
import { upload } from '../db/schema'
import { takeTurns, transaction } from '../db/transaction'
import { newId } from '../ids'
import { refuse } from '../refusal'
import type { Kind } from './kinds'
import { newAddress } from './store'

const mostADay = 1024 ** 3

/** Takes room from what somebody may send in a day, before the first byte of a file is read. */
export async function beginUpload(database: Db, userId: string, bytes: number) {
  const address = `coming ${newId()}`
  await transaction(database, async (db) => {
    await takeTurns(db, `upload ${userId}`)
    const sent = sql<number>`coalesce(sum(${upload.bytes}), 0)::bigint`.mapWith(Number)
    const [row] = await db
      .select({ sent })
      .from(upload)
      .where(and(eq(upload.userId, userId), gte(upload.time, startOf('day'))))
    if (row!.sent + bytes > mostADay) refuse('今天上传的内容已达上限，请明天再试')
    await db.insert(upload).values({ address, userId, bytes, time: now() })
  })
  return address
}

interface NewFile {
  userId: string
  kind: Kind
  bytes: number
  prefix?: string
  /** Only its owner and whom the server shows it may see it. */
  paper?: boolean
}

/**
 * The address of a new file. It is written down before the file is there: what no record knows of would lie on
 * the disk for good, and could be named by nobody.
 */
export async function addressFor(db: Db, { userId, kind, bytes, ...place }: NewFile) {
  const { address, secret } = newAddress(kind, place)
  await db.insert(upload).values({ address, userId, bytes, secret, time: now() })
  return address
}

export const dropUpload = (db: Db, begun: string) =>
  db.delete(upload).where(eq(upload.address, begun))

/** Files of users, wherever a text names them. */
export const storedFiles = String.raw`/(?:media/\d{4}-\d\d|papers)/[\w-]+\.\w+`
const inText = new RegExp(storedFiles, 'g')

/**
 * A file that a request names stays, and must still be there: a picture that waited in a draft for
 * days is gone by then. Papers are named by nobody but their owner.
 */
export async function nameFiles(db: Db, userId: string, fields: unknown) {
  const named = [...new Set(JSON.stringify(fields).match(inText))]
  if (!named.length) return
  const found = await db
    .update(upload)
    .set({ namedTime: now() })
    .where(inArray(upload.address, named))
    .returning({ address: upload.address, userId: upload.userId })
  const there = found.filter((one) => one.userId === userId || !one.address.startsWith('/papers/'))
  if (there.length < named.length) refuse('有图片或视频已失效，请删除后重新添加')
}
