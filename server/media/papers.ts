import { createHmac, timingSafeEqual } from 'node:crypto'
import { inArray } from 'drizzle-orm'
import { hour, now } from '../clock'
import type { Db } from '../db/connection'
import { upload } from '../db/schema'

const sign = (secret: string, until: string) =>
  createHmac('sha256', secret).update(until).digest('base64url')

/**
 * An identity card lies under no address that stays. For whom may see it now it gets one for an
 * hour; a request may send that back, and the record keeps only what it names.
 */
export async function shownPapers<Key extends string>(db: Db, papers: Record<Key, string>) {
  const addresses = Object.values<string>(papers).filter((one) => one.startsWith('/papers/'))
  const rows = addresses.length
    ? await db.select().from(upload).where(inArray(upload.address, addresses))
    : []
  const until = String(+now() + hour)
  const shown = (address: string) => {
    const secret = rows.find((row) => row.address === address)?.secret
    return secret ? `${address}?until=${until}&sign=${sign(secret, until)}` : address
  }
  return Object.fromEntries(
    Object.entries<string>(papers).map(([key, address]) => [key, shown(address)]),
  ) as Record<Key, string>
}

export async function mayOpenPaper(db: Db, address: string, until: string, signature: string) {
  if (!(Number(until) > +now())) return false
  const [row] = await db
    .select()
    .from(upload)
    .where(inArray(upload.address, [address]))
  const [given, right] = [Buffer.from(signature), Buffer.from(row ? sign(row.secret, until) : '')]
  return given.length === right.length && timingSafeEqual(given, right)
}
