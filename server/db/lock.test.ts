/*
 * Checks that of two rivals for a folder one gets the lock, that a later one is refused while it
 * is held, and that unlocking frees it.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { lockFolder } from './lock'

const folder = mkdtempSync(join(tmpdir(), 'velvora-lock-'))
afterAll(() => rmSync(folder, { recursive: true }))

test('a folder has one process at a time, and what a killed one left behind stops nobody', async () => {
  // Listening at this path finds it taken and connecting to it fails, which lockFolder takes for a
  // holder that was killed.
  writeFileSync(join(folder, 'in-use'), '')
  const takers = await Promise.allSettled([lockFolder(folder), lockFolder(folder)])
  const unlock = takers.flatMap((taker) => (taker.status === 'fulfilled' ? [taker.value] : []))
  expect(unlock).toHaveLength(1)
  await expect(lockFolder(folder)).rejects.toThrow('VELVORA_DATA')
  unlock[0]!()
  const next = await lockFolder(folder)
  next()
})
