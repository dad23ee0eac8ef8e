import { spawn } from 'node:child_process'
import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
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

test('a running server finds all packages at every moment of an update, its own ones too', async () => {
  const project = join(folder, 'project')
  const packages = join(project, 'node_modules')
  const write = (path: string, text = '', mode = 0o644) => {
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, text, { mode })
  }
  for (const name of ['package.json', 'package-lock.json']) write(join(project, name), '{}')
  cpSync(join(root, 'scripts/prepare.mjs'), join(project, 'scripts/prepare.mjs'))
  write(
    join(project, 'bin/npm'),
    `#!/bin/sh
mkdir -p node_modules/.bin
for name in one .bin/vite .package-lock.json two; do sleep 0.1; printf $VERSION > node_modules/$name; done`,
    0o755,
  )
  const install = (version: string) => {
    const later = Date.now() / 1000 + 60
    utimesSync(join(project, 'package-lock.json'), later, later)
    const PATH = `${join(project, 'bin')}:${process.env.PATH}`
    const work = "import('./scripts/prepare.mjs').then(({ install }) => install())"
    const env = { PATH, VERSION: version }
    const child = spawn(process.execPath, ['-e', work], { cwd: project, env })
    return new Promise((done) => child.once('exit', done))
  }
  const found = (at: string) =>
    ['one', 'two'].map((name) => readFileSync(join(at, name), 'utf8')).join()

  // What npm itself has put there gives way.
  write(join(packages, 'one'), 'by hand')
  await install('old')
  const own = realpathSync(packages)
  const seen = new Set<string>()
  const watch = setInterval(() => seen.add(found(realpathSync(packages))), 1)
  await install('new')
  await new Promise((done) => setTimeout(done, 20))
  clearInterval(watch)
  expect([...seen]).toEqual(['old,old', 'new,new'])
  expect(found(own)).toBe('old,old')
  // Who builds from nothing keeps the packages, which may be out of reach just then.
  rmSync(join(project, 'dist'), { recursive: true, force: true })
  expect(found(packages)).toBe('new,new')
  await install('newer')
  expect(existsSync(own)).toBe(false)
})
