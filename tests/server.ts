import { randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'
import { codeAt, moveClockAt, peopleAt } from './people'

/**
 * A server for one test file: on a PostgreSQL server where TEST_DATABASE_URL names one, because
 * only there two requests really run at once, else on the embedded database. `fill` makes what it finds there.
 */
export async function testServer(
  fill?: (data: { folder: string; url?: string }) => Promise<unknown>,
) {
  const folder = mkdtempSync(join(tmpdir(), 'velvora-test-'))
  process.env.VELVORA_DATA = folder
  process.env.VELVORA_TEST = '1'
  process.env.PORT = '0'
  const database = await testDatabase()
  if (database) process.env.DATABASE_URL = database.url
  await fill?.({ folder, url: database?.url })
  const { startServer } = await import('@server/start')
  const server = await startServer()
  afterAll(async () => {
    await server.stop()
    await database?.drop()
    rmSync(folder, { recursive: true, force: true })
  })
  const origin = `http://127.0.0.1:${server.port}`
  return {
    origin,
    db: server.connection.db,
    people: peopleAt(origin),
    moveClock: moveClockAt(origin),
    codeOf: codeAt(origin),
    /** Requests really run side by side here. */
    concurrent: Boolean(database),
  }
}

/** An empty database on the PostgreSQL server of the tests, where there is one. */
export async function testDatabase() {
  const admin = process.env.TEST_DATABASE_URL
  if (!admin) return undefined
  const name = `test_${randomBytes(6).toString('hex')}`
  await onServer(admin, `create database ${name}`)
  return {
    url: Object.assign(new URL(admin), { pathname: `/${name}` }).href,
    drop: () => onServer(admin, `drop database ${name} with (force)`),
  }
}

async function onServer(url: string, statement: string) {
  const { default: pg } = await import('pg')
  const client = new pg.Client({ connectionString: url })
  await client.connect()
  await client.query(statement)
  await client.end()
}
