/*
 * Measures how long chat messages take from sending to arrival, and how many get lost.
 * `measureChat` makes people, one group and 300 pairs, connects a socket for each person, sends at
 * a steady rate for 15 seconds, waits for stragglers and then counts. Senders and receivers share
 * this process and its clock, so a message can carry its own time of sending. `makeLongTalk`
 * stands apart and fills a talk for reading.
 */
import { WebSocket } from 'ws'
import { ask } from './people.mjs'

const phonesEach = 2000
const groupSize = 500
const pairs = 300
/** A second, in all; one in ten goes to the group. */
const messages = 200
const seconds = 15

const pause = (ms) => new Promise((done) => setTimeout(done, ms))
const any = (list) => list[Math.floor(Math.random() * list.length)]

/** The owner of a group first, then the owner's fans, then everybody else. */
async function makePeople(origin, count) {
  const people = []
  // The first of each 500 is an owner whom the others of that batch follow. Callers rely on
  // positions: the first 500 become the group.
  for (let made = 0; made < count; made += groupSize) {
    const wishes = { [`p${made}`]: {} }
    for (let n = made + 1; n < Math.min(made + groupSize, count); n++)
      wishes[`p${n}`] = { follows: [`p${made}`] }
    const body = JSON.stringify(wishes)
    const reply = await fetch(`${origin}/test/people`, { method: 'POST', body })
    if (!reply.ok) throw new Error(`people: ${await reply.text()}`)
    people.push(...Object.values(await reply.json()))
  }
  return people
}

function connect(origin, { id, user }, hear) {
  const address = `${origin.replace('http', 'ws')}/websocket/sk${id}`
  const socket = new WebSocket(address, ['velvora', user.token])
  socket.on('message', (data) => hear(String(data)))
  // An open socket is not enough: the phone counts as connected at the server's first message.
  return new Promise((open, fail) => socket.once('message', () => open(socket)).once('error', fail))
}

/** A talk of two with 10,000 messages; answers where it is read. */
export async function makeLongTalk(origin, one, other) {
  const open = { needContactId: other.id }
  const path = '/api/chatApi/doGetChatObject'
  const { data } = await ask(origin, one.user.token, 'POST', path, open)
  const { chatObjectId } = data
  const texts = Array.from({ length: 10_000 }, (_, n) =>
    n % 7 ? `第${n}条` : `第${n}条，今晚上新的大衣还有三件，要的抓紧。`.repeat(3),
  )
  const body = JSON.stringify({ token: one.user.token, chatId: chatObjectId, texts })
  await fetch(`${origin}/test/talk`, { method: 'POST', body })
  return `/pages/chat/groupchat?id=${one.id}`
}

/** People talk in pairs and in one big group, their phones spread over all processes of a server. */
export async function measureChat(origins) {
  const [home] = origins
  const people = await makePeople(home, origins.length * phonesEach)
  const members = people.slice(0, groupSize)
  const make = async ({ user }, path, fields, body) =>
    (await ask(home, user.token, 'POST', path, fields, body)).data
  const list = members.slice(1).map(({ id }) => id)
  const { teamId } = await make(people[0], '/api/teamChatApi/addTeamChat', {}, { list })
  const talks = []
  // Starts behind the group, so nobody in a pair is a member: people 500 and 501, up to 1098 and
  // 1099.
  for (let n = groupSize; n < groupSize + 2 * pairs; n += 2) {
    const needContactId = people[n + 1].id
    const talk = await make(people[n], '/api/chatApi/doGetChatObject', { needContactId })
    talks.push({ id: talk.chatObjectId, two: [people[n], people[n + 1]] })
  }

  const times = { talk: [], group: [] }
  // The text of a chat message holds when it was sent; whatever has no such text is passed over.
  const hear = (text) => {
    const sent = /"sent ([\d.]+)"/.exec(text)
    if (sent) times[text.includes(teamId) ? 'group' : 'talk'].push(performance.now() - sent[1])
  }
  const phones = new Map()
  for (let n = 0; n < people.length; n += 100)
    await Promise.all(
      people.slice(n, n + 100).map(async (person, at) => {
        // Neighbours hang on different processes.
        phones.set(person.id, await connect(origins[at % origins.length], person, hear))
      }),
    )

  const told = { talk: 0, group: 0 }
  const say = (kind, { id }, chatObjectId) => {
    const key = `b${told.talk + told.group}`
    told[kind]++
    const message = `sent ${performance.now()}`
    phones.get(id).send(JSON.stringify({ jsonType: 1, messageType: 1, chatObjectId, key, message }))
  }
  const begun = performance.now()
  // Paced by the clock: after 0.1 s 20 messages are due, and after a delay the inner loop catches
  // up at once.
  for (let passed = 0; passed < seconds; passed = (performance.now() - begun) / 1000) {
    while (told.talk + told.group < passed * messages) {
      const talk = any(talks)
      if ((told.talk + told.group) % 10) say('talk', any(talk.two), talk.id)
      else say('group', any(members), teamId)
    }
    await pause(5)
  }
  await pause(3000)
  for (const socket of phones.values()) socket.terminate()

  // Both sides of a talk are expected to hear a message, the sender too: 2,700 sent make 5,400
  // arrivals. The larger of the two shortfalls counts, not their sum.
  const lost = Math.max(
    told.talk * 2 - times.talk.length,
    told.group * groupSize - times.group.length,
  )
  const row = (name, kind) => {
    const sorted = times[kind].toSorted((one, other) => one - other)
    // With nothing received the index is -1, which gives Infinity and fails the row.
    const at = (share) => sorted[Math.floor((sorted.length - 1) * share)] ?? Infinity
    const text = [0.5, 0.95, 0.99].map((share) => at(share).toFixed(0)).join(' / ')
    return [name, `${text} ms`, at(0.95) <= 50, '95 % within 50 ms']
  }
  return {
    counted: [['Messages lost on their way', String(lost), lost === 0, 'none']],
    timed: [
      row('Between two, 50 / 95 / 99 %', 'talk'),
      row(`In a group of ${groupSize}, 50 / 95 / 99 %`, 'group'),
    ],
  }
}
