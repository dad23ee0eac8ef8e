import { mkdirSync } from 'node:fs'
import type { Socket } from 'node:net'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { ClientBase, CustomTypesConfig, PoolClient } from 'pg'
import type { SQL } from 'drizzle-orm'
import type { PgDatabase, PgQueryResultHKT } from 'drizzle-orm/pg-core'
import { logError } from '../log'
import { root, settings } from '../settings'
import { onLine, type Line } from './line'
import { lockFolder } from './lock'
import { migrate, type Takeovers } from './migrate'
import { leastRoom, roomLeft } from './room'

/** The database, or the transaction of a request: the same interface. */
export type Db = PgDatabase<PgQueryResultHKT, Record<string, never>>

/** The rows of a query in SQL. */
export const readRows = async <Row>(db: Db, query: SQL) =>
  ((await db.execute(query)) as unknown as { rows: Row[] }).rows

export interface Connection {
  db: Db
  /** Hears what any server process on this database announces; `missed` runs after a gap in it. */
  listen(channel: string, hear: (payload: string) => void, missed?: () => void): Promise<void>
  close(): Promise<void>
}

/** Counts, amounts and their sums are numbers in every query; none comes near the limit of one. */
const wideNumbers = { int8: 20, numeric: 1700 }

export const options = { casing: 'snake_case' } as const
/** Dates and times, alone and in lists, in their own order: drizzle reads them itself. */
const times = [1082, 1114, 1115, 1182, 1184, 1185]
const asText = (value: string) => value
/** A build has its own: while an update is being fetched, the old one may start again. */
const isBuilt = fileURLToPath(import.meta.url).startsWith(join(root, 'dist'))
const migrations = join(root, isBuilt ? 'dist/server/migrations' : 'server/db/migrations')

/**
 * A database that falls silent must not hold requests for good. `patience` is how many milliseconds a
 * connection, and then a query, may be waited for: less than the app waits for its reply.
 */
export const connect = (takeovers: Takeovers = {}, patience = 20_000) =>
  settings.databaseUrl ? connectServer(takeovers, patience) : connectEmbedded(takeovers)

async function connectEmbedded(takeovers: Takeovers): Promise<Connection> {
  const folder = join(settings.dataFolder, 'db')
  mkdirSync(folder, { recursive: true })
  const unlock = await lockFolder(settings.dataFolder)
  const [{ PGlite }, { drizzle }] = await Promise.all([
    import('@electric-sql/pglite'),
    import('drizzle-orm/pglite'),
  ])
  const client = await PGlite.create(folder, {
    parsers: { [wideNumbers.int8]: Number, [wideNumbers.numeric]: Number },
  })
  const parsers = Object.fromEntries(times.map((type) => [type, asText]))
  const run =
    (on: Pick<typeof client, 'query'>): Line['run'] =>
    ({ text }, values) =>
      on.query(text, values, { parsers })
  const db = onLine(drizzle(client, options), {
    run: run(client),
    begin: (work) =>
      // Queries are all that drizzle asks of it.
      client.transaction((own) =>
        work(onLine(drizzle(own as unknown as typeof client, options), { run: run(own) })),
      ),
  })
  try {
    await migrate(db, migrations, takeovers)
  } catch (error) {
    await client.close()
    unlock()
    throw error
  }
  // A PostgreSQL server counts its rows and clears old ones by itself; this one has nobody for it,
  // and without the counts it reads a table of thousands from end to end.
  let full = false
  const tidy = () => full || client.exec('vacuum analyze').catch(() => {})
  async function watchRoom() {
    if (roomLeft() < leastRoom === full) return
    full = !full
    await client.exec(`set default_transaction_read_only = ${full ? 'on' : 'off'}`)
    if (full) logError('the database', new Error('the disk is full: nothing is written any more'))
  }
  const tidying = [
    setTimeout(tidy, 5 * 60_000),
    setInterval(tidy, 3600_000),
    setInterval(() => watchRoom().catch((error) => logError('the database', error)), 1000),
  ]
  for (const timer of tidying) timer.unref()
  return {
    db,
    async listen(channel, hear) {
      await client.listen(channel, hear)
    },
    async close() {
      tidying.forEach(clearTimeout)
      await client.close()
      unlock()
    },
  }
}

function giveUpAfter(silence: number, client: ClientBase) {
  const { stream } = (client as unknown as { connection: { stream: Socket } }).connection
  stream.setTimeout(silence, () => stream.destroy(new Error('no answer')))
}

async function connectServer(takeovers: Takeovers, patience: number): Promise<Connection> {
  const [{ default: pg }, { drizzle }] = await Promise.all([
    import('pg'),
    import('drizzle-orm/node-postgres'),
  ])
  for (const type of Object.values(wideNumbers)) pg.types.setTypeParser(type, Number)
  // A server that vanished without a word is noticed by what doesn't answer.
  const server = { connectionString: settings.databaseUrl, keepAlive: true }
  let closed = false
  const onConnect = (client: ClientBase) => {
    // One may break while a transaction has it: nobody else listens then, and its queries tell it.
    client.on('error', () => {})
    // Where the server can't end a query any more, its silence does.
    giveUpAfter(patience * 1.5, client)
    // Compiling a query takes longer than any of ours does.
    return client.query(`set jit = off; set statement_timeout = ${patience}`)
  }
  const pool = new pg.Pool({ ...server, max: 20, onConnect, connectionTimeoutMillis: patience })
  pool.on('error', (error) => closed || logError('the database', error))
  // An update takes as long as it takes.
  const patient = new pg.Pool({ ...server, max: 1, idleTimeoutMillis: 0 })
  patient.on('error', () => {})
  const types = {
    getTypeParser: (type: number, format?: 'text') =>
      times.includes(type) ? asText : pg.types.getTypeParser(type, format),
  } as CustomTypesConfig
  const run =
    (on: Pick<PoolClient, 'query'>): Line['run'] =>
    (statement, values) =>
      on.query({ ...statement, values, types })
  /** Each connection keeps its own, and with it the queries that were built for it. */
  const known = new WeakMap<PoolClient, Db>()
  function dbOn(client: PoolClient) {
    if (!known.has(client))
      known.set(client, onLine(drizzle(client, options), { run: run(client) }))
    return known.get(client)!
  }
  async function begin<T>(on: typeof pool, work: (db: Db) => Promise<T>) {
    const client = await on.connect()
    /** A connection on which no one knows what is open is closed. */
    let unclear = true
    try {
      await client.query('begin')
      const done = await work(dbOn(client)).catch(async (error) => {
        await client.query('rollback')
        unclear = false
        throw error
      })
      await client.query('commit')
      unclear = false
      return done
    } finally {
      client.release(unclear)
    }
  }
  const dbOf = (on: typeof pool) =>
    onLine(drizzle(on, options), { run: run(on as never), begin: (work) => begin(on, work) })
  const db = dbOf(pool)
  try {
    // Several processes start at once; one brings the database up to date, the others wait for it.
    await patient.query('select pg_advisory_lock(9944)')
    await migrate(dbOf(patient), migrations, takeovers)
  } finally {
    await patient.end()
  }

  const hearers = new Map<string, ((payload: string) => void)[]>()
  const gaps: (() => void)[] = []
  /** The one connection that hears; whoever comes while it is being opened waits for the same. */
  let listener: Promise<InstanceType<typeof pg.Client>> | undefined
  async function openListener() {
    const client = new pg.Client(server)
    client.on('notification', ({ channel, payload }) =>
      hearers.get(channel)?.forEach((hear) => hear(payload ?? '')),
    )
    client.on('error', () => {})
    await client.connect()
    giveUpAfter(patience * 3, client)
    // This connection only listens, so nothing else would tell that nobody speaks any more.
    const asking = setInterval(() => client.query('select 1').catch(() => {}), patience)
    client.on('end', () => {
      clearInterval(asking)
      listener = undefined
      hearAgain()
    })
    for (const channel of hearers.keys()) await client.query(`listen "${channel}"`)
    return client
  }
  function hearAgain() {
    if (closed) return
    setTimeout(() => {
      if (closed) return
      listener ??= openListener()
      listener.then(
        () => gaps.forEach((missed) => missed()),
        () => {
          listener = undefined
          hearAgain()
        },
      )
    }, 1000)
  }
  return {
    db,
    async listen(channel, hear, missed) {
      hearers.set(channel, [...(hearers.get(channel) ?? []), hear])
      if (missed) gaps.push(missed)
      listener ??= openListener()
      await (await listener).query(`listen "${channel}"`)
    },
    async close() {
      closed = true
      await (await listener?.catch(() => undefined))?.end()
      await pool.end()
    },
  }
}
