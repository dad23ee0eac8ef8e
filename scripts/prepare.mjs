import { spawnSync } from 'node:child_process'
import {
  copyFileSync,
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readFileSync,
  readdirSync,
  readlinkSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { dirname, join, relative, resolve, sep } from 'node:path'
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
  if (result.error) console.error(`${command}: ${result.error.message}`)
  if (result.status !== 0) process.exit(result.status ?? 1)
}

export const tool = (name) => join(root, 'node_modules', '.bin', windows ? `${name}.cmd` : name)

const changed = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)

const packages = join(root, '.packages')
const linkOf = (path) =>
  lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ? readlinkSync(path) : ''

/**
 * Installs the packages when they are missing or older than the lock file. Running servers load some of
 * theirs only when they need them: so the new ones are put together aside, `node_modules` is a link that
 * is then turned to them in one step, and those that it led to before stay until the next time.
 */
export function install() {
  const folder = join(root, 'node_modules')
  const before = linkOf(folder) && resolve(root, linkOf(folder))
  // A folder linked elsewhere belongs to another checkout, and installing would empty it there.
  if (before && !before.startsWith(root + sep)) return
  const lock = changed(join(root, 'package-lock.json'))
  const installed = changed(join(folder, '.package-lock.json'))
  if (installed >= lock && installed > 0 && existsSync(tool('vite'))) return
  console.log('Installing packages …')
  mkdirSync(packages, { recursive: true })
  for (const name of readdirSync(packages))
    if (dirname(before) !== join(packages, name)) rmSync(join(packages, name), { recursive: true })
  const fresh = join(packages, String(Date.now()))
  mkdirSync(fresh)
  for (const name of ['package.json', 'package-lock.json', '.npmrc'])
    if (existsSync(join(root, name))) copyFileSync(join(root, name), join(fresh, name))
  // In production, too, it is built here.
  run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], { cwd: fresh })
  const time = new Date()
  const mark = join(fresh, 'node_modules', '.package-lock.json')
  if (existsSync(mark)) utimesSync(mark, time, time)

  const [link, left] = ['link', 'left'].map((name) => join(packages, name))
  const made = join(fresh, 'node_modules')
  // Windows links folders by their whole address, and replaces no link.
  symlinkSync(windows ? made : relative(root, made), link, 'junction')
  const isThere = !!lstatSync(folder, { throwIfNoEntry: false })
  if (isThere && (windows || !before)) renameSync(folder, left)
  renameSync(link, folder)
  rmSync(left, { recursive: true, force: true })
}

function newest(path) {
  const info = statSync(path)
  if (!info.isDirectory()) return info.mtimeMs
  return Math.max(info.mtimeMs, ...readdirSync(path).map((name) => newest(join(path, name))))
}

const sources = ['app', 'contract', 'server', 'public', 'index.html', 'package-lock.json'].concat(
  readdirSync(root).filter((name) => /^vite.*\.config\.ts$/.test(name)),
)

const filesIn = (folder) =>
  existsSync(folder)
    ? readdirSync(folder, { recursive: true, withFileTypes: true })
        .filter((entry) => entry.isFile())
        .map((entry) => relative(folder, join(entry.parentPath, entry.name)).replaceAll(sep, '/'))
    : []
const aWeek = 7 * 24 * 3600_000

/**
 * Puts a fresh build where the last one may be in use: by a server that goes on running, and by phones
 * that opened the app days ago. Their files have the build's mark in their names, and stay for a week.
 */
export function putInPlace(fresh, folder) {
  const isMarked = (name) => name.startsWith('assets/')
  const names = filesIn(fresh)
  // The files that a page asks for are there before the page.
  const askedFor = names.filter(isMarked)
  for (const name of new Set([...askedFor, ...names])) {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    renameSync(join(fresh, name), join(folder, name))
  }
  rmSync(fresh, { recursive: true })

  const note = `${folder}.left.json`
  const before = existsSync(note) ? JSON.parse(readFileSync(note, 'utf8')) : {}
  const left = {}
  for (const name of filesIn(folder)) {
    if (names.includes(name)) continue
    const since = before[name] ?? Date.now()
    if (isMarked(name) && Date.now() - since < aWeek) left[name] = since
    else rmSync(join(folder, name))
  }
  writeFileSync(note, JSON.stringify(left))
}

/** Builds app and server when a source is newer than the last build. */
export function build({ always = false } = {}) {
  const mark = join(root, 'dist', 'built')
  const paths = sources.map((name) => join(root, name)).filter(existsSync)
  if (!always && Math.max(...paths.map(newest)) < changed(mark)) return
  console.log('Building …')
  const started = new Date()
  const fresh = (name) => join(root, 'dist', 'fresh', name)
  const make = (name, ...options) =>
    run(tool('vite'), ['build', '--logLevel', 'warn', '--outDir', fresh(name), ...options])
  make('app')
  make('server', '--config', 'vite.server.config.ts')
  const migrations = join(root, 'server', 'db', 'migrations')
  cpSync(migrations, join(fresh('server'), 'migrations'), { recursive: true })
  for (const name of ['server', 'app']) putInPlace(fresh(name), join(root, 'dist', name))
  rmSync(fresh(''), { recursive: true })
  mkdirSync(dirname(mark), { recursive: true })
  writeFileSync(mark, '')
  utimesSync(mark, started, started)
}
