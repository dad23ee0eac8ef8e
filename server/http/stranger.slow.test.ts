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
const { sumStock } = await import('../domain/products/stockSums')
const { families } = await import('../families')

const operations = Object.entries(families).flatMap(([name, parts]) =>
  parts.flatMap(({ family }) =>
    Object.entries<Operation>(family).map(([key, operation]) => ({ name, key, operation })),
  ),
)
const tables = Object.values(schema).filter((one) => is(one, PgTable)) as PgTable[]

/** The secrets of others. Each gets a text of its own, which is looked for in all replies. */
const secrets: Partial<Record<keyof typeof schema, string[]>> = {
  account: ['phone', 'openId', 'unionId', 'passwordHash', 'payPasswordHash'],
  address: ['name', 'phone', 'address', 'allAddress'],
  agency: ['phone', 'wechat', 'address', 'message'],
  certificate: ['cardFront', 'cardBack', 'bankCard', 'bankPhone', 'usualPhone'],
  couponPush: ['phone'],
  merchant: ['cardFront', 'cardBack', 'bankCarUserName', 'bankCarNumber', 'openBank', 'phone'],
  payee: ['name', 'openId'],
  partnership: ['phone', 'wechat', 'address', 'message'],
  expert: ['phone', 'address'],
  priceApplication: ['phone', 'address', 'message'],
  space: ['answer'],
  billBook: ['uploadKey'],
  billCustomer: ['address', 'contactName', 'phone'],
  salesBill: ['remark', 'shareKey'],
  revenueRecord: ['remark'],
  regionUser: ['name', 'phone', 'shopName', 'address', 'passwordHash'],
  shopOrder: ['receivingName', 'receivingPhone', 'receivingAddress', 'remark', 'shareKey'],
  chatMember: ['inviteKey'],
  courierTrace: ['phone'],
  lentToken: ['value'],
  wechatIdentity: ['openId'],
  allocation: ['receivingName', 'receivingPhone', 'receivingAddress', 'supplierAddress'],
  message: ['body'],
  massMessage: ['message'],
  relation: ['note'],
  post: ['remarks'],
  product: ['remarks'],
}
const secret = '天机不可泄露'

/** Rows of others that anybody may change, by the operation: counters, and stock that is bought. */
const changing: Record<string, string[]> = {
  'friendsApi/addPopularity': ['shop_day'],
  'friendsApi/followUser': ['shop_day'],
  'mallOrderApi/orderSubmit': ['pieces', 'sku', 'shop_day'],
  'couponApi/joinTeamActivity': ['packet_team'],
  'shoppingMall/collectCoupons': ['shop_coupon'],
  // The link of an offered coupon is made to be taken by anybody.
  'couponApi/takeOfferedCoupon': ['coupon_push', 'user_coupon'],
}

/** Parcels travel on by themselves meanwhile, and stock is added up. */
const moving = ['courier_trace', 'stock_sum']

type Fields = Record<string, Field>
type Row = Record<string, unknown>
const fits = (field: Field, value: unknown) => field.safeParse(value).success

/** The usual fields of screens, where the record in hand says nothing. */
const usual: Row = { limit: '10', offset: '1', num: '1', payPassword: '123456' }
const samples = ['1', '2', '0', '13800000000', '2027-01-31', '红', '/media/demo/a.jpg', [], {}]

/**
 * A stranger's request with a record in hand: the values that it has under the same names, its own id
 * wherever another one is asked for, and something that fits for the rest; a `plain` question leaves that
 * out where it can.
 */
function fieldsOf(fields: Fields, row: Row, nth: number, plain = false): Row {
  function valueOf(name: string, field: Field): unknown {
    const { type, shape, element } = (field as any)._zod.def
    if (type === 'object') return fieldsOf(shape, row, nth, plain)
    if (type === 'array') return [valueOf(name, element)]
    if (name in usual) return usual[name]
    // Any text fits many fields; what takes no word is an id.
    const asksId = /ids?$/i.test(name) || !fits(field, '红')
    const mayBe = [row[name], ...(asksId ? [row.id] : [])]
    const told = mayBe.find((value) => value != null && value !== '' && fits(field, value))
    if (told === undefined && plain && fits(field, undefined)) return undefined
    const others = samples.filter((value) => fits(field, value))
    return told ?? others[nth % others.length]
  }
  const sent = Object.entries(fields).filter(([, field]) => field !== me && field !== mine)
  return Object.fromEntries(sent.map(([name, field]) => [name, valueOf(name, field)]))
}

async function call({ name, key, operation }: (typeof operations)[0], token: string, sent: object) {
  const asks = operation.verb === 'get'
  const json = operation.verb === 'postJson'
  const form = new URLSearchParams(
    Object.entries(sent)
      .filter(([, value]) => value !== undefined)
      .map(([field, value]) => [field, String(value)]),
  )
  const address = `${origin}/api/${name}/${key}`
  const headers = signedHeaders(token)
  const reply = asks
    ? await fetch(`${address}?${form}`, { headers })
    : await fetch(address, { method: 'POST', headers, body: json ? JSON.stringify(sent) : form })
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
  // Parcels on their way would move by themselves meanwhile.
  await db.update(schema.courierTrace).set({ nextTime: null })
  await sumStock(db)

  const rows: Row[] = []
  for (const table of tables) {
    const [first, ...more] = (await db.select().from(table).limit(20)) as Row[]
    rows.push(...[first, more.at(-1)].filter((row) => row !== undefined))
  }

  for (const [name, columns] of Object.entries(secrets)) {
    const table = schema[name as keyof typeof schema] as unknown as PgTable
    const values = columns.map((column) => {
      const { name: columnName } = getTableColumns(table)[column]!
      return sql`${sql.identifier(columnName.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`))} = ${secret} || ${keyOf(table)}`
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
    const { fields, verb } = entry.operation
    // A filter may hide what everybody is told, so that only every other question has one.
    const tries = rows.map((row, nth) =>
      fieldsOf(fields, row, nth, verb === 'get' && nth % 2 === 0),
    )
    const different = new Set(tries.map((sent) => JSON.stringify(sent)))
    const tell = async (sent: string) => {
      const { status, text } = await call(entry, stranger.user.token, JSON.parse(sent))
      const told = `${sent} ${text.slice(0, 200)}`
      if (text.includes(secret)) wrong.push(`${path} tells a secret: ${told}`)
      if (status >= 500) wrong.push(`${path} fails: ${told}`)
    }
    const waiting = [...different]
    while (waiting.length) await Promise.all(waiting.splice(0, 16).map(tell))
    const touched = (await records(since)).filter((record) => before.has(record))
    const names = new Set(touched.map((record) => record.split(' ')[0]!))
    for (const name of names)
      if (![...moving, ...(changing[path] ?? [])].includes(name))
        wrong.push(`${path} changes ${name} of others`)
  }
  const after = new Set(await records())
  const gone = [...before].filter((record) => !after.has(record)).map((record) => `gone: ${record}`)
  expect([...wrong, ...gone]).toEqual([])
}, 900_000)
