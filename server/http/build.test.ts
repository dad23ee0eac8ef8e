import { spawn } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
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

test('packages are put together aside: a running server finds all of them, before and after', async () => {
  const project = join(folder, 'project')
  const packages = join(project, 'node_modules')
  const write = (path: string, text = '', mode = 0o644) => {
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, text, { mode })
  }
  for (const name of ['one', 'two', '.bin/vite', '.package-lock.json'])
    write(join(packages, name), 'old')
  for (const name of ['package.json', 'package-lock.json']) write(join(project, name), '{}')
  utimesSync(join(project, 'package-lock.json'), 2e9, 2e9)
  cpSync(join(root, 'scripts/prepare.mjs'), join(project, 'scripts/prepare.mjs'))
  write(
    join(project, 'bin/npm'),
    `#!/bin/sh
rm -rf node_modules && mkdir -p node_modules/.bin
for name in one .bin/vite .package-lock.json two; do sleep 0.1; printf new > node_modules/$name; done`,
    0o755,
  )
  const installing = spawn(
    process.execPath,
    ['-e', "import('./scripts/prepare.mjs').then(({ install }) => install())"],
    { cwd: project, env: { PATH: `${join(project, 'bin')}:${process.env.PATH}` } },
  )
  const seen = new Set<string>()
  const watch = setInterval(() => {
    const found = ['one', 'two'].map((name) => {
      const path = join(packages, name)
      return existsSync(path) ? readFileSync(path, 'utf8') : 'none'
    })
    seen.add(found.join())
  }, 2)
  await new Promise((done) => installing.once('exit', done))
  await new Promise((done) => setTimeout(done, 20))
  clearInterval(watch)
  // Folders can't be exchanged in one step: for the blink between two there is none.
  seen.delete('none,none')
  expect([...seen]).toEqual(['old,old', 'new,new'])
  expect(existsSync(join(project, 'dist/packages'))).toBe(false)
})
