/*
 * Checks out the given commit in a temporary folder, starts its server on a PostgreSQL database,
 * fills that through the server and writes the dump, gzipped, to tests/former/database.sql.gz. The
 * order matters: goods and bills, the grown shop, the server's end, the dump, and then the
 * clearing away. Some paths are relative, so it has to be run from the project's root.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { makeShop } from '../../scripts/bench/grownShop.mjs'
import { postgres } from '../../scripts/services.mjs'
import { peopleAt } from '../people.ts'
import { startProcess } from '../process.ts'
import { buyFrom, goodsOf } from '../sides.ts'
import { billed, ship } from '../trading.ts'

/**
 * Keeps the database of an earlier version for the test of its update: `npx tsx tests/former/make.mjs COMMIT`. That
 * version's own server fills it.
 */
const [commit] = process.argv.slice(2)
if (!commit) throw new Error('Of which version? npx tsx tests/former/make.mjs COMMIT')
const project = mkdtempSync(join(tmpdir(), 'velvora-former-'))
execFileSync('git', ['worktree', 'add', '--detach', '--force', project, commit])
// A new worktree holds only what git tracks, so the old server borrows the packages installed
// here.
symlinkSync(join(process.cwd(), 'node_modules'), join(project, 'node_modules'))
const database = await postgres()
if (!database) throw new Error('This needs PostgreSQL.')
const data = join(project, 'data')
const server = await startProcess(
  data,
  { VELVORA_TEST: '1', DATABASE_URL: database.url },
  { project },
)

/** A post that sold out on the mall, was listed there anew and counted again; and unpaid bills for its buyer. */
async function listedTwice(origin) {
  const { seller, fan } = await peopleAt(origin)({
    seller: { posts: 1, stock: 50 },
    fan: { canSpend: 9000 },
  })
  const goods = goodsOf(seller)
  const post = await goods.publish({ '红 S': 5, '黑 S': 5 })
  const first = await goods.list(post)
  // Five is all there is of 红 S, so this order empties it before the goods are listed again.
  const { orderId } = await buyFrom(fan, seller.id, 'mall', first, '红 S', 5)
  await ship(seller, orderId)
  await goods.delete(first)
  await goods.list(post)
  await goods.count('album', post, { '红 S': 100, '黑 S': 100 })
  const homes = await fan.get('/api/userInfoApi/doGetReceivingList', { userId: fan.id, type: '1' })
  const { id: receivingId, name, phone, allAddress } = homes.data.list[0]
  const where = { receivingId, receivingName: name, receivingAddress: allAddress }
  for (const _ of [1, 2]) await billed(seller, phone, { buyId: fan.id, ...where })
}
await listedTwice(server.origin)
const world = await makeShop(server.origin, 20)
await server.end('SIGTERM')

/**
 * Plain INSERT statements can be run by an ordinary client, where the default COPY needs its data
 * streamed. Without maxBuffer Node would stop at one mebibyte.
 */
const dump = execFileSync(
  'pg_dump',
  ['--no-owner', '--column-inserts', '--rows-per-insert=500', database.url],
  {
    maxBuffer: 1e9,
    encoding: 'utf8',
  },
)
// What begins so is for psql alone.
const sql = dump.replaceAll(/^\\.*\n/gm, '')
/**
 * JSON.stringify adds no line breaks here, so commit and world fit into one SQL comment and can be
 * read from the first line. The reset is there because pg_dump's script changes search_path for
 * the session that runs it.
 */
const people = JSON.stringify({ commit, world })
writeFileSync(
  'tests/former/database.sql.gz',
  gzipSync(`-- ${people}\n${sql}reset search_path;`, { level: 9 }),
)
await database.stop()
execFileSync('git', ['worktree', 'remove', '--force', project])
rmSync(project, { recursive: true, force: true })
