/*
 * Starts the server as a process of its own and checks what shows only there: its output, its
 * refusal to start, its behaviour in production and its end on SIGTERM. Processes given the same
 * folder find what earlier ones left, which is how accounts and balances from a trial run meet a
 * production start. Tests that need a clean beginning use a folder of their own inside the shared
 * one, and all of it is removed at the end.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { playProviders } from '../tests/payer'
import { ask, peopleAt } from '../tests/people'
import { startProcess } from '../tests/process'
import { root } from './settings'

const folder = mkdtempSync(join(tmpdir(), 'velvora-production-'))
afterAll(() => rmSync(folder, { recursive: true, force: true }))

test('a server that is run for real takes no play money, and nobody by a known password', async () => {
  // The trial run creates the demo account. It must end before the production process starts on
  // the same folder.
  const trial = await startProcess(folder, { VELVORA_TEST: '1' })
  const phone = '12000000001'
  const { demo } = await peopleAt(trial.origin)({ demo: { account: { phone } } })
  expect(trial.said.join()).toContain('payments are played')
  await trial.end('SIGTERM')

  const publicUrl = 'https://shop.example'
  const settings = { NODE_ENV: 'production', PUBLIC_URL: publicUrl, DESK_PASSWORD: 'am Tor 7' }
  const { origin, said, end } = await startProcess(folder, settings)
  const login = { phone, password: demo.password, loginType: 1 }
  const entered = await ask(origin, 'POST', '/api/loginApi/appLogin', login)
  // This token was given out by the trial run, so the request below shows that its sessions don't
  // carry over into production.
  const [token, path] = [demo.user.token, '/api/userInfoApi/doGetMyInfo']
  expect(entered.msg).toBe('演示账号已停用')
  expect((await ask(origin, 'GET', path, {}, { token })).msg).toContain('登录已过期')
  for (const closed of ['/outside/cashier?order=1', '/outside/wechat/identity', '/test/people'])
    expect((await fetch(origin + closed, { method: 'POST', body: '{}' })).status).toBe(404)
  // What the server prints must neither speak of played payments nor repeat the password of the
  // desk.
  expect(said.join()).not.toMatch(/played|am Tor 7/)
  // As it arrives through a proxy that speaks https.
  const desk = await fetch(`${origin}/desk/enter`, {
    method: 'POST',
    body: new URLSearchParams({ password: 'am Tor 7' }),
    headers: { Origin: publicUrl, 'Sec-Fetch-Site': 'same-origin' },
    redirect: 'manual',
  })
  // The test itself speaks plain http to the server, so Secure can't come from the connection.
  expect(desk.headers.get('set-cookie')).toContain('Secure')
  expect((await fetch(`${origin}/desk`)).headers.get('strict-transport-security')).toBeTruthy()
  await end('SIGTERM')
}, 60_000)

test('real payments begin on no play money, nor with half of their settings', async () => {
  const { settings, stop } = await playProviders()
  const tried = await startProcess(folder, { VELVORA_TEST: '1' })
  // Leaves a balance behind that no real payment covers, which the next start with real settings
  // has to refuse.
  await peopleAt(tried.origin)({ rich: { balance: 1 } })
  await tried.end('SIGTERM')
  await expect(startProcess(folder, settings)).rejects.toThrow('数据库中有模拟支付产生的余额')
  const { ALIPAY_SELLER_ID: _, ...half } = settings
  // The rejection is turned into text. Had the server started after all, the text would be that of
  // an object and the next line would fail.
  const trouble = String(await startProcess(folder, half).catch((error) => error))
  expect(trouble).toContain('缺少 ALIPAY_SELLER_ID')
  // A sentence for whoever runs it, and no lines of ours.
  expect(trouble).not.toContain('.ts:')
  await stop()
}, 60_000)

test('the log says when, and where the password of the desk lies from the first start on', async () => {
  // A folder that no process has used yet, since the password is made at the first start.
  const fresh = join(folder, 'fresh')
  const { said, end } = await startProcess(fresh, { NODE_ENV: 'production', DESK_PASSWORD: '' })
  // The last line that the process prints ends with the path of the file, which the pattern takes
  // from behind "password: ".
  const [, place] = /password: (.+)$/.exec(said.at(-1)!)!
  expect(readFileSync(place!, 'utf8')).toMatch(/^\w{12}\n$/)
  for (const line of said) expect(line).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d /)
  await end('SIGTERM')
}, 60_000)

test('a build that starts again beside newer sources leaves their changes of the tables alone', async () => {
  const project = join(folder, 'project')
  const migrations = 'server/db/migrations'
  // Only the build, its package.json and the migrations are copied; the packages are reached
  // through a link.
  for (const path of ['package.json', 'dist/server', migrations])
    cpSync(join(root, path), join(project, path), { recursive: true })
  symlinkSync(join(root, 'node_modules'), join(project, 'node_modules'))
  const journal = join(project, migrations, 'meta/_journal.json')
  const known = JSON.parse(readFileSync(journal, 'utf8'))
  // The copied entry gets the present time, so that it counts as newer than the migrations before
  // it.
  const next = { ...known.entries.at(-1), when: Date.now(), tag: 'next' }
  writeFileSync(journal, JSON.stringify({ ...known, entries: [...known.entries, next] }))
  // This isn't valid SQL. If the server tried to run it the start would fail, so a healthy answer
  // shows that it was left alone.
  writeFileSync(join(project, migrations, 'next.sql'), 'only the next version knows this')
  const { origin, end } = await startProcess(join(folder, 'old'), {}, { built: true, project })
  expect((await fetch(`${origin}/health`)).status).toBe(200)
  await end('SIGTERM')
}, 60_000)

test('a server that is asked to end waits for the film that somebody is sending', async () => {
  const { origin, end } = await startProcess(folder, { VELVORA_TEST: '1' })
  const { anna } = await peopleAt(origin)({ anna: {} })
  const film = new TextEncoder().encode('\0\0\0\x18ftypmp42')
  const head = '--x\r\nContent-Disposition: form-data; name="file"; filename="a"\r\n\r\n'
  // Holds the end of the process, which is asked for in the midst of the upload. Awaiting it
  // inside the stream would block both: the server waits for the rest of the body, and the body
  // would wait for the server.
  let ended: Promise<unknown> | undefined
  const body = new ReadableStream({
    async start(control) {
      control.enqueue(new TextEncoder().encode(head))
      control.enqueue(film)
      await new Promise((done) => setTimeout(done, 500))
      ended = end('SIGTERM')
      // The upload stays open for another 4.5 seconds after the signal, and only then comes the
      // closing boundary.
      await new Promise((done) => setTimeout(done, 4500))
      control.enqueue(new TextEncoder().encode('\r\n--x--'))
      control.close()
    },
  })
  const headers = { token: anna.user.token, 'Content-Type': 'multipart/form-data; boundary=x' }
  // Node's fetch takes a stream as a body only with duplex set to "half".
  const options = { method: 'POST', headers, body, duplex: 'half' }
  const reply = await fetch(`${origin}/uploadVideo/uploadFile`, options)
  expect(await reply.json()).toMatchObject({ code: '0000000' })
  await ended
}, 60_000)
