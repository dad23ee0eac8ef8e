import { eq } from 'drizzle-orm'
import { personOf, type Caller } from '../context'
import type { Db } from '../db/connection'
import { account } from '../db/schema'
import type { DemoProduct } from './products'
import type { DemoPerson } from './people'

export interface StoredProduct extends DemoProduct {
  id: string
  owner: string
  skus: { id: string; color: string; size: string; stock: number }[]
}

/** What earlier steps have stored, for later ones to build on. */
export interface DemoWorld {
  people: DemoPerson[]
  /** The account of the person or shop with this name. */
  idOf(name: string): string
  /** The own products of all shops, the newest first. */
  products: StoredProduct[]
  /** A moment some days before the start. */
  daysAgo(days: number): Date
}

export type DemoStep = (db: Db, world: DemoWorld) => Promise<void>

/** Lets a person of the demo do what the app does. */
export async function callerFor(db: Db, { idOf }: DemoWorld, name: string): Promise<Caller> {
  const [row] = await db
    .select()
    .from(account)
    .where(eq(account.id, idOf(name)))
  return { ...personOf(row!), tokenHash: '' }
}
