import { spawnSync } from 'node:child_process'
import {
  existsSync,
  lstatSync,
  readdirSync,
  statSync,
  utimesSync,
  writeFileSync,
  mkdirSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))
const windows = process.platform === 'win32'

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Velvora needs Node 20.19 or newer; this is ${process.versions.node}.`)
  process.exit(1)
}

/** Runs a command to its end; ends this one too if it fails. */
export function run(command, args, options = {}) {
  const result = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: windows,
    ...options,
  })
  if (result.status !== 0) process.exit(result.status ?? 1)
}

export const tool = (name) => join(root, 'node_modules', '.bin', windows ? `${name}.cmd` : name)

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)

/** Installs the packages when they are missing or older than the lock file. */
export function install() {
  const folder = join(root, 'node_modules')
  // A linked folder belongs to another checkout, and installing would empty it there.
  if (lstatSync(folder, { throwIfNoEntry: false })?.isSymbolicLink()) return
  const mark = join(folder, '.package-lock.json')
  const lock = join(root, 'package-lock.json')
  if (changed(mark) >= changed(lock) && changed(mark) > 0) return
  console.log('Installing packages …')
  run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])
  const time = new Date()
  if (existsSync(mark)) utimesSync(mark, time, time)
}

function newest(path) {
  const info = statSync(path)
  if (!info.isDirectory()) return info.mtimeMs
  return Math.max(info.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
}

const sources = ['app', 'contract', 'server', 'public', 'index.html', 'package-lock.json'].concat(
  readdirSync(root).filter((name) => /^vite.*\.config\.ts$/.test(name)),
)

/** Builds app and server when a source is newer than the last build. */
export function build({ always = false } = {}) {
  const mark = join(root, 'dist', 'built')
  const paths = sources.map((name) => join(root, name)).filter(existsSync)
  if (!always && Math.max(...paths.map(newest)) < changed(mark)) return
  console.log('Building …')
  const started = new Date()
  run(tool('vite'), ['build', '--logLevel', 'warn'])
  run(tool('vite'), ['build', '--config', 'vite.server.config.ts', '--logLevel', 'warn'])
  mkdirSync(dirname(mark), { recursive: true })
  writeFileSync(mark, '')
  utimesSync(mark, started, started)
}
