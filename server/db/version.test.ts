/*
 * Makes a database in a temporary folder, falsifies the hashes of its migrations and expects the
 * next `connect` to fail with advice that names the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { afterAll, expect, test } from 'vitest'

const folder = mkdtempSync(join(tmpdir(), 'velvora-version-'))
afterAll(() => rmSync(folder, { recursive: true }))
// Set before the imports below, so that modules which read the environment while loading find the
// folder.
Object.assign(process.env, { VELVORA_DATA: folder, DATABASE_URL: '' })
const { connect } = await import('./connection')
const { startTrouble } = await import('../startTrouble')

test('the data of a version with other tables is refused, with the way to begin anew', async () => {
  const first = await connect()
  await first.close()
  const again = await connect()
  // One unknown hash is enough for a refusal.
  await again.db.execute(sql`update drizzle.__drizzle_migrations set hash = 'of another version'`)
  await again.close()
  const trouble = await connect().catch(startTrouble)
  expect(trouble).toContain(`begin anew: with another folder by VELVORA_DATA, or delete ${folder}`)
})
