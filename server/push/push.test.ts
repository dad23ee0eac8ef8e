/*
 * Starts the real server next to a small HTTPS push service, and follows notices from the API or
 * `sendPush` until they arrive there decrypted. `subscriptionOf` makes a phone's keys and stores
 * them in `phones`, where the service looks them up by the path of the request. What arrives is
 * collected in `received`, and `status` is the answer that the service gives. These two and both
 * push tables are reset before each test, while Anna and Bo with their sessions last for the whole
 * run.
 */
import { createECDH, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import https from 'node:https'
import type { AddressInfo } from 'node:net'
import { createRequire } from 'node:module'
import { afterAll, beforeEach, expect, test } from 'vitest'
import { chatPhone, groupOf, joinBy } from '../../tests/chatPhone'
import { testServer } from '../../tests/server'

/**
 * The server's modules are imported only after this, because settings.ts reads the environment
 * once, as it loads.
 */
const { db, origin, people } = await testServer()
const { transaction } = await import('../db/transaction')
const { runJobs } = await import('../jobs')
const { pushNotice, pushSubscription } = await import('../db/schema')
const { sendPush, serverKeys } = await import('./push')
const { tellClosedNow } = await import('../domain/chat/closedPhones')

// A push service of our own. It reads what it gets, as only the phone could.
const { decrypt } = createRequire(import.meta.url)('http_ece')
const pem = readFileSync('tests/localhost.pem')
// web-push sends from this same process through the global agent, which would refuse the local
// certificate if it weren't named as an authority here.
https.globalAgent.options.ca = pem
const received: { phone: string; notice: object; headers: object; status: number }[] = []
let status = 201
const service = https.createServer({ key: pem, cert: pem }, async (request, response) => {
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part as Buffer)
  const phone = request.url!.slice(1)
  // `phones` is declared further down, which works because no request comes before the module has
  // run through. The path is the phone's name: "/annas" finds the keys of "annas".
  const { ecdh, auth } = phones.get(phone)!
  const keys = { version: 'aes128gcm', privateKey: ecdh, authSecret: auth }
  const notice = JSON.parse(String(decrypt(Buffer.concat(parts), keys)))
  // The status is kept with each notice, so a test that changes it midway can still tell refused
  // notices from taken ones.
  received.push({ phone, notice, headers: request.headers, status })
  response.writeHead(status).end()
})
// Port 0 lets the system choose a free one, so the address can be read only once the service
// listens.
await new Promise<void>((ready) => service.listen(0, ready))
afterAll(() => service.close())
const address = `https://localhost:${(service.address() as AddressInfo).port}`

const phones = new Map<string, { ecdh: ReturnType<typeof createECDH>; auth: string }>()
function subscriptionOf(phone: string) {
  const ecdh = createECDH('prime256v1')
  const p256dh = ecdh.generateKeys('base64url')
  const auth = randomBytes(16).toString('base64url')
  // The same name used again replaces the older keys under an unchanged endpoint. A notice
  // encrypted for the earlier subscription could then no longer be read.
  phones.set(phone, { ecdh, auth })
  return { endpoint: `${address}/${phone}`, p256dh, auth }
}

const { anna, bo } = await people({ anna: {}, bo: {} })
const notice = { title: '新订单', text: '王珺买了 2 件', open: '/pages/chat/chatList' }
const keep = (person: typeof anna, phone: string) =>
  person.postJson('/api/pushApi/keepSubscription', subscriptionOf(phone))
/**
 * Counts from the start of the test, not from the last call. The 300 ms afterwards let a surplus
 * notice show up in the returned names, and give the sender time to act on the answer, which goes
 * out only after the notice was recorded.
 */
const arrived = async (count: number) => {
  await expect.poll(() => received.length, { timeout: 20_000 }).toBe(count)
  await new Promise((done) => setTimeout(done, 300))
  return received.map(({ phone }) => phone)
}
// A notice that was refused with 500 goes back into its table, and a timer of `sendPush` may still
// fire two seconds later. Emptying the table keeps it out of the next test.
beforeEach(async () => {
  received.length = 0
  status = 201
  await db.delete(pushSubscription)
  await db.delete(pushNotice)
})

test('a notice reaches the phone of its person, who alone can read it, after the commit', async () => {
  // A start and a sign-in may tell it at the same time.
  const same = subscriptionOf('annas')
  // Both calls carry one session and one endpoint, so both may delete first and then insert. The
  // second insert meets the unique token hash and becomes an update instead of an error.
  const tell = () => anna.postJson('/api/pushApi/keepSubscription', same)
  expect((await Promise.all([tell(), tell()])).map(({ data }) => data?.kept)).toEqual([true, true])
  await keep(bo, 'bos')
  // The rollback takes the notice's row with it. The timers that `sendPush` has set run all the
  // same, but find nothing to send.
  await transaction(db, async (inside) => {
    await sendPush(inside, anna.id, notice)
    throw new Error('undone')
  }).catch(() => {})
  await transaction(db, (inside) => sendPush(inside, anna.id, { ...notice, title: '第二个' }))
  expect(await arrived(1)).toEqual(['annas'])
  expect(received[0]!.notice).toEqual({ ...notice, title: '第二个' })
  const { key } = (await bo.get('/api/pushApi/getKey', {})).data
  // All headers are searched as one string, so it doesn't matter which of them carries the
  // server's public key.
  expect(JSON.stringify(received[0]!.headers)).toContain(key)
  expect((await serverKeys(db)).publicKey).toBe(key)
})

test('a phone belongs to who signed in there last, and to nobody after the sign-out', async () => {
  await keep(anna, 'shared')
  await keep(bo, 'shared')
  // Bo's subscription has removed Anna's, as both have the same endpoint. Of the two people only
  // Bo is reachable, so one notice is written.
  await sendPush(db, [anna.id, bo.id], notice)
  await arrived(1)
  // Bo stays signed out from here on, so later tests can't use his session.
  await bo.post('/api/loginApi/logOut', { userId: bo.id, token: bo.user.token })
  await sendPush(db, bo.id, notice)
  await runJobs(db)
  // The 1 is still the notice from before the sign-out; another would make the list ['shared',
  // 'shared'].
  expect(await arrived(1)).toEqual(['shared'])
  expect(await db.select().from(pushSubscription)).toEqual([])
})

test('what is said in a chat reaches closed phones: of a talk each time, of a group once until it is read', async () => {
  const { owner, fan } = await people({ owner: {}, fan: { follows: ['owner'] } })
  await keep(owner, 'owners')
  await keep(fan, 'fans')
  const group = await groupOf(owner, fan)
  const talk = await fan.post('/api/chatApi/doGetChatObject', { needContactId: owner.id })
  const phone = await chatPhone(fan, Number(new URL(origin).port))
  /** Messages that follow soon come as one notice. */
  const say = async (chatId: string, ...texts: string[]) => {
    for (const text of texts) phone.say(chatId, text)
    await expect.poll(phone.heard).toContain(texts.at(-1))
    await tellClosedNow(db)
  }
  await say(talk.data.chatObjectId, 'hello', 'anybody?')
  expect(await arrived(1)).toEqual(['owners'])
  const open = `/pages/chat/groupchat?talk=${talk.data.chatObjectId}`
  expect(received[0]!.notice).toEqual({ title: 'fan', text: 'anybody?', open })
  await say(talk.data.chatObjectId, 'please')
  await arrived(2)

  // That somebody joins is no news, so whoever had read all goes on hearing of messages.
  await joinBy(owner, (await people({ late: {} })).late, group)
  // Only "one" makes a notice, since the owner hasn't read the group when "two" follows. With the
  // two from the talk that makes three, and the third has the text of "one".
  await say(group, 'one')
  await say(group, 'two')
  await arrived(3)
  expect(received[2]!.notice).toEqual({
    title: 'owner的群聊',
    text: 'fan：one',
    open: `/pages/chat/safegroupchat?id=${group}`,
  })
})

test('what is said to a company reaches its staff, and what one of them says doesn’t', async () => {
  const { shop, buyer } = await people({ shop: { account: { sysLevel: '0' } }, buyer: {} })
  // The clerk is made in a second step because the account needs the shop's id as its company.
  const { clerk } = await people({ clerk: { account: { sysLevel: '88', companyId: shop.id } } })
  await keep(clerk, 'clerks')
  await keep(buyer, 'buyers')
  const { data } = await buyer.post('/api/chatApi/doGetChatObject', { needContactId: shop.id })
  const port = Number(new URL(origin).port)
  const [asks, answers] = await Promise.all([chatPhone(buyer, port), chatPhone(clerk, port)])
  asks.say(data.chatObjectId, 'hello')
  expect(await arrived(1)).toEqual(['clerks'])
  answers.say(data.chatObjectId, 'yes?')
  // Had the clerk's own answer come back to the clerk, "clerks" would stand here twice. Nothing
  // calls `tellClosedNow` in this test, so the long timeout of `arrived` leaves the server its own
  // pace.
  expect(await arrived(2)).toEqual(['clerks', 'buyers'])
})

// 404 and 410 say that the subscription is gone for good, so it is deleted. After a 500 it stays,
// and the notice waits for another try.
test.each([
  [410, 0],
  [404, 0],
  [500, 1],
])('a push service that answers %i leaves %i subscriptions', async (answer, left) => {
  await keep(anna, 'old')
  status = answer
  await sendPush(db, anna.id, notice)
  await arrived(1)
  expect(await db.select().from(pushSubscription)).toHaveLength(left)
})

test('a notice that a busy push service refused is sent again, once', async () => {
  await keep(anna, 'annas')
  status = 503
  await sendPush(db, anna.id, notice)
  // Not exactly one: the second timer of `sendPush` may repeat the refused notice before the
  // status changes.
  await expect.poll(() => received.length).toBeGreaterThan(0)
  status = 201
  const taken = () => received.filter((one) => one.status === 201).length
  // The jobs run again at each poll, because the notice is back in its table only after the sender
  // has dealt with the 503, and a single run could come too early.
  await expect.poll(async () => (await runJobs(db), taken())).toBe(1)
  await runJobs(db)
  expect(taken()).toBe(1)
})

// The refused ones differ from a known service in one point each: the scheme, the port, a longer
// host name, a user name before the real host, or another host altogether.
test.each([
  ['https://fcm.googleapis.com/fcm/send/abc', true],
  ['https://web.push.apple.com/abc', true],
  ['http://fcm.googleapis.com/fcm/send/abc', false],
  ['https://fcm.googleapis.com:8443/abc', false],
  ['https://fcm.googleapis.com.evil.example/abc', false],
  ['https://fcm.googleapis.com@10.0.0.1/abc', false],
  ['https://10.0.0.1/admin', false],
  ['file:///etc/passwd', false],
])('%s as a phone’s address: %s', async (endpoint, taken) => {
  const keys = subscriptionOf('any')
  // `endpoint` comes last so that it replaces the local one. The keys are valid in every case,
  // which leaves the address alone to decide.
  const { data } = await anna.postJson('/api/pushApi/keepSubscription', { ...keys, endpoint })
  expect(data.kept).toBe(taken)
})
