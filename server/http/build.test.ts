import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterAll, afterEach, expect, test, vi } from 'vitest'
import { root } from '../settings'

const { putInPlace } = await import(join(root, 'scripts/prepare.mjs'))
const folder = mkdtempSync(join(tmpdir(), 'velvora-build-'))
afterAll(() => rmSync(folder, { recursive: true }))
afterEach(() => vi.useRealTimers())

/** A build whose files hold its number. */
function build(number: number, names: string[]) {
  for (const name of names) {
    const path = join(folder, 'fresh', name)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, String(number))
  }
  putInPlace(join(folder, 'fresh'), join(folder, 'app'))
}
const there = (...names: string[]) => names.filter((name) => existsSync(join(folder, 'app', name)))

test('a new build leaves to running servers and open apps what they may still ask for', () => {
  const day = 24 * 3600_000
  build(1, ['index.html', 'old.png', 'assets/main-1.js', 'assets/same.js'])
  vi.useFakeTimers({ now: Date.now() + 30 * day, toFake: ['Date'] })
  build(2, ['index.html', 'assets/main-2.js', 'assets/same.js'])
  expect(readFileSync(join(folder, 'app/index.html'), 'utf8')).toBe('2')
  expect(there('old.png', 'assets/main-1.js', 'assets/main-2.js')).toHaveLength(2)
  vi.setSystemTime(Date.now() + 5 * day)
  build(3, ['index.html', 'assets/main-3.js', 'assets/same.js'])
  expect(there('assets/main-1.js', 'assets/main-2.js', 'assets/main-3.js')).toHaveLength(3)
  vi.setSystemTime(Date.now() + 5 * day)
  build(4, ['index.html', 'assets/main-3.js'])
  expect(there('assets/main-1.js', 'assets/main-2.js', 'assets/same.js')).toEqual([
    'assets/main-2.js',
    'assets/same.js',
  ])
})
