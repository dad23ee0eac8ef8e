/*
 * Pretends that the disk fills up and empties again, and watches the embedded database stop and
 * resume writing while it still reads.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'

/**
 * `vi.mock` is lifted above ordinary declarations, so the object its factory uses must be hoisted
 * too.
 */
const disk = vi.hoisted(() => ({ room: 1000 }))
vi.mock('./room', () => ({ roomLeft: () => disk.room, leastRoom: 100 }))

test('with its disk full the embedded database reads and refuses to write, until there is room', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velvora-room-'))
  Object.assign(process.env, { VELVORA_DATA: folder, DATABASE_URL: '' })
  const { connect } = await import('./connection')
  const { db, close } = await connect()
  // Resolves to the error code instead of throwing, so that polling can compare both outcomes;
  // 25006 is PostgreSQL's refusal to write in a read-only transaction.
  const write = () =>
    db.execute(sql`insert into failed_try values (gen_random_uuid()::text, 1, now())`).then(
      () => 'written',
      (error) => error.cause.code,
    )
  disk.room = 20
  await expect.poll(write, { timeout: 5000 }).toBe('25006')
  expect(await db.execute(sql`select 1`)).toBeTruthy()
  disk.room = 500
  await expect.poll(write, { timeout: 5000 }).toBe('written')
  await close()
  rmSync(folder, { recursive: true })
})
