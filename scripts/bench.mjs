import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build, install, root, run, tool } from './prepare.mjs'

install()
build()
run(tool('vite'), ['build', '--config', 'scripts/bench/vite.config.ts', '--logLevel', 'warn'])
const { browser, freePort, postgres } = await import('./services.mjs')
process.env.CHROMIUM = browser()
const { makePeople } = await import('./bench/people.mjs')
const { measureScroll, measureStart } = await import('./bench/browser.mjs')
const { measureGrowth } = await import('./bench/readings.mjs')
const { makeLongTalk, measureChat } = await import('./bench/chat.mjs')
const { measureServer } = await import('./bench/server.mjs')

const port = await freePort()
const origin = `http://127.0.0.1:${port}`

/** Runs `work` against a server of its own, with the demo's pictures. */
const withServer = (databaseUrl, work) =>
  withProcess({ databaseUrl, port, ready: '12000000014' }, async () =>
    work(await makePeople(origin)),
  )

async function withProcess({ databaseUrl, port, ready: said, more = [] }, work) {
  const folder = mkdtempSync(join(tmpdir(), 'velvora-bench-'))
  const server = spawn(process.execPath, ['dist/server/main.js', ...more], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
    env: {
      ...process.env,
      NODE_ENV: 'production',
      VELVORA_DEMO: more.length ? '' : '1',
      PORT: String(port),
      VELVORA_DATA: folder,
      VELVORA_TEST: '1',
      DATABASE_URL: databaseUrl ?? '',
    },
  })
  const ended = new Promise((done) => server.once('exit', done))
  try {
    let output = ''
    await new Promise((ready, fail) => {
      server.stdout.on('data', (text) => (output += text).includes(said) && ready())
      server.once('exit', () => fail(new Error('The server did not start.')))
    })
    return await work()
  } finally {
    server.kill('SIGTERM')
    await ended
    rmSync(folder, { recursive: true, force: true })
  }
}

function print(title, rows) {
  console.log(`\n${title}`)
  for (const [name, value, target] of rows)
    console.log(`  ${name.padEnd(40)} ${value}${target && `   (target ${target})`}`)
}

await withServer(undefined, async (people) => {
  const { user } = people.seller
  print('Mall home, 4x slower processor, 1.6 Mbit/s, 150 ms', await measureStart(origin, user))
  print('Scrolling a feed of 1,000 products', await measureScroll(origin, user))
  const path = await makeLongTalk(origin, people.seller, people.buyer)
  const room = { path, row: '.message', yDistance: 9000, speed: 18_000 }
  print('Scrolling a talk of 10,000 messages', await measureScroll(origin, people.buyer.user, room))
  print('Server, embedded database, 16 callers', await measureServer(origin, people))
})
const slow = await postgres({ slowDisk: true })
if (slow) {
  const empty = { databaseUrl: slow.url, ready: 'Velvora:', more: ['--empty'] }
  const second = await freePort()
  await withProcess({ ...empty, port }, () =>
    withProcess({ ...empty, port: second }, async () => {
      const title =
        'Chat, two processes with 2,000 phones each, 200 messages a second, a disk of 5 ms'
      print(title, await measureChat([origin, `http://127.0.0.1:${second}`]))
    }),
  )
  slow.stop()
}
const database = await postgres()
if (database) {
  await withServer(database.url, async (people) => {
    print('Server, PostgreSQL, 16 callers', await measureServer(origin, people))
    const { rows, failed } = await measureGrowth(origin)
    print('Any question in a shop of 100,000 products and orders beside a small one', rows)
    if (failed) process.exitCode = 1
  })
  database.stop()
}
