/*
 * Builds the app, runs it as production servers on throwaway data, and prints what was measured
 * beside its targets. Each round starts its server through `withProcess`, which hands over once
 * the server is up and clears away process and folder afterwards. `print` adds every missed target
 * to one count, which decides the exit code at the end.
 */
import { spawn } from 'node:child_process'
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { brotliCompressSync } from 'node:zlib'
import { build, install, root } from './prepare.mjs'

/** Leaves out what other programs make slower. */
const countedOnly = process.argv.includes('counted')

install()
build()
/**
 * Loaded here because static imports would be resolved before `install` and `build` had run.
 */
const { browser, freePort, postgres } = await import('./services.mjs')
process.env.CHROMIUM = browser()
const { makePeople } = await import('./bench/people.mjs')
const { measureScroll, measureStart } = await import('./bench/browser.mjs')
const { measureGrowth } = await import('./bench/readings.mjs')
const { makeLongTalk, measureChat } = await import('./bench/chat.mjs')
const { measureServer } = await import('./bench/server.mjs')
const { takePhotos } = await import('./bench/photos.mjs')

/** The page beside which the start is measured, compressed as the app is. */
function placeBarePage() {
  const folder = join(root, 'dist/bare')
  // Emptied first, so that nothing from an earlier run is left beside the new copies.
  rmSync(folder, { recursive: true, force: true })
  cpSync(join(root, 'scripts/bench/bare'), folder, { recursive: true })
  // The names are read once before the loop, so the .br files written here aren't compressed
  // again.
  for (const name of readdirSync(folder)) {
    const path = join(folder, name)
    writeFileSync(`${path}.br`, brotliCompressSync(readFileSync(path)))
  }
}

const port = await freePort()
const origin = `http://127.0.0.1:${port}`

/** Runs `work` against a server of its own. */
const withServer = (databaseUrl, work) =>
  withProcess(databaseUrl, async (folder, pid) => {
    const photos = await takePhotos(join(folder, 'media'))
    await work(await makePeople(origin, photos), pid)
  })

async function withProcess(databaseUrl, work, listensAt = port) {
  const folder = mkdtempSync(join(tmpdir(), 'velvora-bench-'))
  const server = spawn(process.execPath, ['dist/server/main.js', '--empty'], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      ...process.env,
      NODE_ENV: 'production',
      PORT: String(listensAt),
      VELVORA_DATA: folder,
      VELVORA_TEST: '1',
      STAND_IN_PAYMENT: '1',
      DATABASE_URL: databaseUrl ?? '',
    },
  })
  // Listened for from the start: a server that dies early has then already settled this, and the
  // wait in `finally` can't hang.
  const ended = new Promise((done) => server.once('exit', done))
  try {
    let output = ''
    await new Promise((ready, fail) => {
      // Output comes in pieces, so it is gathered: "/de" and then "sk" still count as ready.
      server.stdout.on('data', (text) => (output += text).includes('/desk') && ready())
      // Once the server is ready this changes nothing, as the promise is settled by then.
      server.once('exit', () => fail(new Error('The server did not start.')))
    })
    await work(folder, server.pid)
  } finally {
    server.kill('SIGTERM')
    // The folder goes only after the process has ended, which might still write to it.
    await ended
    rmSync(folder, { recursive: true, force: true })
  }
}

let missed = 0
/**
 * With `counted` the timed rows are neither shown nor added to the misses.
 */
function print(title, { counted, timed }) {
  console.log(`\n${title}`)
  for (const [name, value, reached, target] of countedOnly ? counted : [...counted, ...timed]) {
    if (!reached) missed++
    const aim = target && `   (${target})`
    console.log(`  ${reached ? '  ' : '✘ '}${name.padEnd(42)} ${value}${aim}`)
  }
}

placeBarePage()
await withServer(undefined, async ({ seller, buyer }) => {
  const { user } = seller
  print('The mall home beside a page made by hand', await measureStart(origin, user))
  print('Scrolling through 10,000 products, slow phone', await measureScroll(origin, user))
  const room = await makeLongTalk(origin, seller, buyer)
  const talk = await measureScroll(origin, buyer.user, room)
  print('Scrolling through 10,000 messages, slow phone', talk)
})
/**
 * Where no database comes back, its rounds are skipped and count as no miss.
 */
const database = await postgres({ diskTakes: 5 })
process.on('exit', () => database?.stop())
if (database) {
  await withServer(database.url, async (people, pid) => {
    print('One process of the server', await measureServer(origin, pid, people))
    if (!countedOnly) print('A shop of 100,000 beside one of 500', await measureGrowth(origin))
  })
}
const shared = await postgres({ diskTakes: 5 })
process.on('exit', () => shared?.stop())
if (shared) {
  const databaseUrl = shared.url
  const second = await freePort()
  const measure = async () => {
    const said = await measureChat([origin, `http://127.0.0.1:${second}`])
    print('4,000 phones at two processes, 200 messages a second', said)
  }
  // Nested, so that both processes run at once on one database, each with its own port and folder;
  // the inner one ends first.
  await withProcess(databaseUrl, () => withProcess(databaseUrl, measure, second))
}
console.log(missed ? `\n${missed} targets missed` : '\nAll targets reached')
process.exitCode = missed ? 1 : 0
