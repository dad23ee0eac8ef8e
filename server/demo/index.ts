import { setTimeout as wait } from 'node:timers/promises'
import { inArray, like, sql } from 'drizzle-orm'
import { now } from '../clock'
import type { Db } from '../db/connection'
import { account } from '../db/schema'
import { transaction } from '../db/transaction'
import { newId } from '../ids'
import { endSessionsOf } from '../sessions'
import { settings } from '../settings'
import { demoPassword, demoPeople } from './people'
import { demoPhones, demoSteps, isDemoClosed } from './seeds'
import type { DemoWorld } from './world'

const demoAccounts = demoPeople.map(({ phone, name, role }) => ({
  phone,
  password: demoPassword,
  name,
  role,
}))

async function seedDemo(db: Db) {
  const ids = new Map(demoPeople.map(({ name }) => [name, newId()]))
  const start = +now()
  const world: DemoWorld = {
    people: demoPeople,
    idOf(name) {
      const id = ids.get(name)
      if (!id) throw new Error(`nobody in the demo is called "${name}"`)
      return id
    },
    products: [],
    daysAgo: (days) => new Date(start - days * 24 * 3600_000),
  }
  for (const step of await demoSteps()) await step(db, world)
  await db.execute(sql`analyze`)
}

/** Accounts that were tried out on this database before it became the one of real people. */
async function closeDemo(db: Db) {
  const left = await db
    .select()
    .from(account)
    .where(like(account.phone, `${demoPhones}%`))
  for (const { id } of left) await endSessionsOf(db, id)
  if (left.length)
    console.log(
      '演示账号已停用 / the demo accounts in this database are closed; VELVORA_DEMO=1 opens them',
    )
}

/** Fills a new database and names the accounts to sign in with. */
export async function seedIfNew(db: Db) {
  if (isDemoClosed) await closeDemo(db)
  if (!settings.demo) return
  await transaction(db, async (inside) => {
    // Several processes may start on one new database; filling it takes longer than a query may.
    while (!(await inside.$count(sql`(select 1 where pg_try_advisory_xact_lock(9945)) free`)))
      await wait(500)
    const [anybody] = await inside.select({ id: account.id }).from(account).limit(1)
    if (!anybody) await seedDemo(inside)
  })
  const phones = demoAccounts.map(({ phone }) => phone)
  const rows = await db
    .select({ phone: account.phone })
    .from(account)
    .where(inArray(account.phone, phones))
  // An older database has fewer of them, and some may be gone.
  const there = demoAccounts.filter(({ phone }) => rows.some((row) => row.phone === phone))
  if (there.length) console.log(`演示账号 / demo accounts，密码 / password: ${demoPassword}`)
  for (const { phone, name, role } of there) console.log(`  ${phone}  ${role}  ${name}`)
}
