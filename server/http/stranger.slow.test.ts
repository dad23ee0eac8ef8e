import { getTableColumns, getTableName, is, sql } from 'drizzle-orm'
import { getTableConfig, PgTable } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import { me, mine, type Field } from '@contract/fields'
import type { Operation } from '@contract/operation'
import { signedHeaders } from '../../tests/people'
import { testServer } from '../../tests/server'

const { origin, people, db } = await testServer()
const schema = await import('../db/schema')
const { seedIfNew } = await import('../demo')
const { families } = await import('../families')
const { openSession } = await import('../sessions')

const operations = Object.entries(families).flatMap(([name, parts]) =>
  parts.flatMap(({ family }) =>
    Object.entries<Operation>(family).map(([key, operation]) => ({ name, key, operation })),
  ),
)
const tables = Object.values(schema).filter((one) => is(one, PgTable)) as PgTable[]

/** What nobody else may read. Each gets a text of its own, which is looked for in all replies. */
const secrets: Partial<Record<keyof typeof schema, string[]>> = {
  account: ['openId', 'unionId', 'passwordHash', 'payPasswordHash'],
  address: ['name', 'phone', 'address', 'allAddress'],
  certificate: ['cardFront', 'cardBack'],
  payee: ['name', 'openId'],
  shopOrder: ['receivingName', 'receivingPhone', 'receivingAddress', 'remark'],
}
const secret = '天机不可泄露'

/** Rows of others that anybody may change, by the operation: counters, and stock that is bought. */
const changing: Record<string, string[]> = {}

/** Values by the names under which replies tell them: what a screen would send. */
const known = new Map<string, Set<string>>()
function learn(reply: unknown) {
  if (typeof reply !== 'object' || reply === null) return
  for (const [name, value] of Object.entries(reply))
    if (typeof value === 'object') learn(value)
    else if (value !== '' && !Array.isArray(reply))
      known.set(name, (known.get(name) ?? new Set()).add(String(value)))
}

const samples = ['1', '2', '0', '13800000000', '2027-01-31', '红', '/media/demo/a.jpg', '123456']
const fits = (field: Field, value: unknown) => field.safeParse(value).success

/** The nth sensible value of a field: one that was told under its name, any id, or a plain one. */
function valueOf(name: string, field: Field, ids: string[], nth: number): unknown {
  const { type, shape, element } = (field as any)._zod.def
  if (type === 'object') return fieldsOf(shape, ids, nth)
  if (type === 'array') return [valueOf(name, element, ids, nth)]
  const told = [...(known.get(name) ?? [])].filter((value) => fits(field, value))
  const others = [...ids, ...samples].filter((value) => fits(field, value))
  // Most of what is told fits together, so all names move on at the same pace.
  const from = told.length && nth % 3 ? told : others
  return from.length ? from[nth % from.length] : [{}, []].find((value) => fits(field, value))
}

const fieldsOf = (fields: Record<string, Field>, ids: string[], nth: number) =>
  Object.fromEntries(
    Object.entries(fields)
      .filter(([, field]) => field !== me && field !== mine)
      .map(([name, field]) => [name, valueOf(name, field, ids, nth)]),
  )

async function call({ name, key, operation }: (typeof operations)[0], token: string, sent: object) {
  const asks = operation.verb === 'get'
  const json = operation.verb === 'postJson'
  const form = new URLSearchParams(
    Object.entries(sent)
      .filter(([, value]) => value !== undefined)
      .map(([field, value]) => [field, String(value)]),
  )
  const reply = await fetch(`${origin}/api/${name}/${key}${asks ? `?${form}` : ''}`, {
    method: asks ? 'GET' : 'POST',
    headers: signedHeaders(token),
    body: asks ? undefined : json ? JSON.stringify(sent) : form,
  })
  return { status: reply.status, text: await reply.text() }
}

const keyOf = (table: PgTable) => {
  const { columns, primaryKeys } = getTableConfig(table)
  const own = columns.filter(({ primary }) => primary)
  const names = own.length ? own : (primaryKeys[0]?.columns ?? columns)
  return sql.join(
    names.map((column) => sql`${column}::text`),
    sql` || ' ' || `,
  )
}
/** All records, or those that were written since a transaction. */
async function records(since = 0) {
  const all = tables.map(
    (table) => sql`select ${getTableName(table)} as name, ${keyOf(table)} as key from ${table}
      where ${table}.xmin::text::bigint >= ${since}`,
  )
  const { rows } = (await db.execute(sql.join(all, sql` union all `))) as unknown as {
    rows: { name: string; key: string }[]
  }
  return rows.map(({ name, key }) => `${name} ${key}`)
}
const transactionNow = async () => {
  const reply = await db.execute(sql`select txid_current()::text as id`)
  return Number((reply as unknown as { rows: { id: string }[] }).rows[0]!.id)
}

test('a stranger who tries everything reads no secret and changes nothing of others', async () => {
  await seedIfNew(db)
  const residents = await db.select({ id: schema.account.id }).from(schema.account)

  // What they see of their own names the records that the stranger will ask for.
  const ids = (await records()).map((record) => record.split(' ')[1]!)
  const some = ids.filter((id, i) => /^\d{15,}$/.test(id) && i % Math.ceil(ids.length / 60) === 0)
  for (const { id } of residents) {
    const token = await openSession(db, id, { device: 'test', from: '' })
    for (const entry of operations)
      if (entry.operation.verb === 'get' && !entry.operation.options.sheet)
        for (const nth of [0, 1, 2]) {
          const fields = fieldsOf(entry.operation.fields, [id, ...some], nth)
          const { text } = await call(entry, token, fields)
          learn(JSON.parse(text).data)
        }
  }
  for (const [name, columns] of Object.entries(secrets)) {
    const table = schema[name as keyof typeof schema] as unknown as PgTable
    const values = columns.map((column) => {
      const { name } = getTableColumns(table)[column]!
      return sql`${sql.identifier(name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`))} = ${secret} || ${keyOf(table)}`
    })
    await db.execute(sql`update ${table} set ${sql.join(values, sql`, `)}`)
  }

  const before = new Set(await records())
  const wrong: string[] = []
  for (const entry of operations) {
    const path = `${entry.name}/${entry.key}`
    // One may sign out or leave by one of them.
    const { stranger } = await people({ stranger: { balance: 1000, payPassword: true } })
    const since = await transactionNow()
    for (let nth = 0; nth < 12; nth++) {
      const fields = fieldsOf(entry.operation.fields, some, nth)
      const { status, text } = await call(entry, stranger.user.token, fields)
      const fault = text.includes(secret) ? 'tells a secret' : status >= 500 ? 'fails' : ''
      if (fault) wrong.push(`${path} ${fault}: ${JSON.stringify(fields)} ${text.slice(0, 200)}`)
    }
    const touched = (await records(since)).filter((record) => before.has(record))
    const names = new Set(touched.map((record) => record.split(' ')[0]!))
    for (const name of names)
      if (!changing[path]?.includes(name)) wrong.push(`${path} changes ${name} of others`)
  }
  const after = new Set(await records())
  const gone = [...before].filter((record) => !after.has(record))
  expect([...new Set(wrong)]).toEqual([])
  expect(gone).toEqual([])
}, 600_000)
