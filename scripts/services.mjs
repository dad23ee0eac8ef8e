import { execFileSync, spawnSync } from 'node:child_process'
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'

const isRoot = process.getuid?.() === 0

function onPath(names) {
  for (const name of names)
    for (const folder of (process.env.PATH ?? '').split(delimiter))
      if (existsSync(join(folder, name))) return join(folder, name)
  return undefined
}

/** Debian's packages, where this may install them. */
function apt(...packages) {
  if (!isRoot || !onPath(['apt-get'])) return
  console.log(`Installing ${packages.join(', ')} …`)
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const options = { env, stdio: ['ignore', 'ignore', 'inherit'] }
  spawnSync('apt-get', ['update', '-qq'], options)
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options)
}

const browserNames = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
]
const findBrowser = () => process.env.CHROMIUM || onPath(browserNames)

/** A Chromium for the journeys, with a font for Chinese. */
export function browser() {
  if (!findBrowser()) apt('chromium', 'fonts-noto-cjk')
  return findBrowser()
}

function postgresFolder() {
  const debian = '/usr/lib/postgresql'
  if (existsSync(debian))
    for (const version of readdirSync(debian).toSorted((a, b) => b - a))
      if (existsSync(join(debian, version, 'bin/initdb'))) return join(debian, version, 'bin')
  const initdb = onPath(['initdb'])
  return initdb && onPath(['postgres']) ? join(initdb, '..') : undefined
}

export const freePort = () =>
  new Promise((done) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address()
      probe.close(() => done(port))
    })
  })

/**
 * A PostgreSQL server in a folder of its own, gone after the tests; undefined where there is none. It
 * writes to memory alone, or to a disk that takes so many milliseconds for each write.
 */
export async function postgres({ diskTakes = 0 } = {}) {
  if (!postgresFolder()) apt('postgresql')
  const bin = postgresFolder()
  if (!bin) return undefined
  const folder = mkdtempSync(join(tmpdir(), 'velvora-pg-'))
  const owner = {}
  if (isRoot) {
    // PostgreSQL refuses to run as root.
    const numbers = ['-u', '-g'].map((flag) =>
      Number(execFileSync('id', [flag, 'postgres'], { encoding: 'utf8' })),
    )
    ;[owner.uid, owner.gid] = numbers
    chownSync(folder, owner.uid, owner.gid)
  }
  const data = join(folder, 'data')
  const port = await freePort()
  const options = { ...owner, cwd: folder, stdio: ['ignore', 'ignore', 'inherit'] }
  const disk = diskTakes
    ? `-c commit_delay=${diskTakes * 1000} -c commit_siblings=0`
    : '-c fsync=off'
  const settings = `-p ${port} -c listen_addresses=127.0.0.1 -c unix_socket_directories= -c max_connections=400 ${disk}`
  execFileSync(
    join(bin, 'initdb'),
    ['-D', data, '-U', 'velvora', '-A', 'trust', '-E', 'UTF8', '--no-locale', '-N'],
    options,
  )
  const control = (...args) =>
    execFileSync(join(bin, 'pg_ctl'), ['-D', data, '-w', ...args], options)
  control('-l', join(folder, 'log'), '-o', settings, 'start')
  return {
    url: `postgres://velvora@127.0.0.1:${port}/postgres`,
    /** As after a crash: whatever isn't committed is lost, and so is every connection. */
    restart: () => control('-m', 'immediate', 'restart'),
    stop() {
      control('-m', 'immediate', 'stop')
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
