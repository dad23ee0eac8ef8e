import { and, eq, inArray, sql } from 'drizzle-orm'
import { WebSocket } from 'ws'
import { picture } from '@contract/fields'
import { isGoneWords } from '@contract/rules/account'
import { longestMessage, messageTypes } from '@contract/rules/chat'
import { frameTypes } from '@contract/rules/frames'
import type { Caller } from '../../context'
import { bare } from '../../db/columns'
import { readRows, type Connection, type Db } from '../../db/connection'
import { account, chat, chatMember } from '../../db/schema'
import { transaction } from '../../db/transaction'
import { logError } from '../../log'
import { hasLeft } from '../accounts/leaving'
import { tellClosedNow } from './closedPhones'
import { receive, storedFrame, type NewMessage } from './messages'
import { isTooFast } from './pace'
import { channel, startPassing, type Line } from './passing'
import { identities, isInner } from './who'

/** The phones of this process: by their owners, and those of a company's staff by the company. */
const phones = new Map<string, Set<WebSocket>>()
const staffOf = (companyId: string) => `staff ${companyId}`

export function phoneOpened(phone: WebSocket, { userId, shopId }: Caller) {
  const hearsAs = userId === shopId ? [userId] : [userId, staffOf(shopId)]
  for (const id of hearsAs) phones.set(id, (phones.get(id) ?? new Set()).add(phone))
  phone.on('close', () => {
    for (const id of hearsAs) {
      phones.get(id)?.delete(phone)
      if (!phones.get(id)?.size) phones.delete(id)
    }
  })
}

/** Whose phones hear what is said in a conversation, as of the change of members with that number. */
const known = new Map<string, { members: number; ids: Promise<string[]> }>()

function idsOf(db: Db, chatId: string, members: number) {
  const before = known.get(chatId)
  if (before && before.members >= members) return before.ids
  if (known.size > 50_000) known.clear()
  const ids = readRows<{ id: string; inner: boolean }>(
    db,
    sql`select ${chatMember.userId} as id, ${isInner} as inner from ${chatMember}
      where ${chatMember.chatId} = ${chatId}`,
  ).then((rows) => rows.flatMap(({ id, inner }) => (inner ? [id] : [id, staffOf(id)])))
  known.set(chatId, { members, ids })
  ids.catch(() => known.delete(chatId))
  return ids
}

async function deliver(db: Db, line: Line) {
  const ids =
    'to' in line
      ? line.to.flatMap((id) => [id, staffOf(id)])
      : await idsOf(db, line.chatId, line.members)
  const here = new Set(ids.flatMap((id) => [...(phones.get(id) ?? [])]))
  if (!here.size) return
  const frame = line.frame ?? ('place' in line && (await storedFrame(db, line.chatId, line.place!)))
  const text = JSON.stringify(frame)
  for (const phone of here) if (phone.readyState === WebSocket.OPEN) phone.send(text)
}

/**
 * Read marks, written together at most once a second: one by one they would be the database's main work. Each
 * stays here until it is written.
 */
const reads = new Map<string, { chatId: string; userId: string; place: number }>()

export async function writeReads(db: Db) {
  const marks = new Map(reads)
  if (!marks.size) return
  const statement = sql`
    update ${chatMember} set ${bare(chatMember.readPlace)} = least(told.place, ${chat.lastPlace})
    from json_to_recordset(${JSON.stringify([...marks.values()])}::json) told("chatId" text, "userId" text, place bigint)
    join ${chat} on ${chat.id} = told."chatId"
    where ${chatMember.chatId} = told."chatId" and ${chatMember.userId} = told."userId"
      and ${chatMember.readPlace} < least(told.place, ${chat.lastPlace})`
  // Another statement may stand in the way, as a message to many does: a transaction is tried anew.
  await transaction(db, (inside) => inside.execute(statement))
  // One that has moved on meanwhile is another.
  for (const [name, mark] of marks) if (reads.get(name) === mark) reads.delete(name)
}

let writing: ReturnType<typeof setTimeout> | undefined
let written = 0
/** At once where little is read, so that a list opened next knows it already. */
function writeSoon(db: Db) {
  writing ??= setTimeout(
    () => {
      writing = undefined
      written = Date.now()
      writeReads(db).catch((error) => {
        logError('read marks', error)
        writeSoon(db)
      })
    },
    Math.max(20, written + 1000 - Date.now()),
  )
}

const text = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** Zero characters and halves of emoji can't be stored. */
const storable = (value: unknown) =>
  text(value)
    .replaceAll('\0', '')
    .replaceAll(/\p{Surrogate}/gu, '\ufffd')

/** Notices come from the server alone. */
const sendable = new Set<number>(
  Object.values(messageTypes).filter((type) => type !== messageTypes.notice),
)

/** Pictures, films and voices lie on this server: any other would learn who hears and sees them. */
const files = new Set<number>([
  messageTypes.picture,
  messageTypes.video,
  messageTypes.voice,
  messageTypes.card,
])
const isStored = (address: string) => isThrow(address) || picture().safeParse(address).success
/** A hand or a die. It ends in the time of the throw, so that no two have one address. */
const isThrow = (address: string) => /^\/static\/chat\/emoji\/\w+\.gif(\?\d+)?$/.test(address)

/** How often a message couldn't be stored. */
const failures = new Map<string, number>()
const mostTries = 3

/**
 * Why a message isn't stored; "" when it is. An error means that the phone sends it again, with all that
 * follows it: the last try answers instead, or nothing later would ever get through.
 */
async function store(db: Db, caller: Caller, message: NewMessage) {
  const name = `${caller.userId} ${message.chatId} ${message.key}`
  try {
    const stored = await receive(db, caller, message)
    failures.delete(name)
    if (stored) return ''
    const [talk] = await db
      .select({ pair: chat.pair })
      .from(chat)
      .where(eq(chat.id, message.chatId))
    if (!talk?.pair) return '您已被禁言或不在该聊天中'
    const gone = and(inArray(account.id, talk.pair.split(':')), hasLeft())
    return (await db.$count(account, gone)) ? isGoneWords : '对方未接收该消息'
  } catch (error) {
    const tries = (failures.get(name) ?? 0) + 1
    if (failures.size > 10_000) failures.clear()
    failures.set(name, tries)
    if (tries < mostTries) throw error
    logError('a message', error)
    return '消息发送失败，请稍后再试'
  }
}

type Heard = Record<string, unknown>

/** A frame from a phone. Whatever it says, its sender is whom the connection belongs to. */
export async function heard(db: Db, phone: WebSocket, caller: Caller, frame: Heard) {
  const type = Number(frame.jsonType)
  if (type === frameTypes.read) noteRead(db, caller, frame)
  if (type === frameTypes.message) await hearMessage(db, phone, caller, frame)
}

function noteRead(db: Db, caller: Caller, frame: Heard) {
  const chatId = storable(frame.chatObjectId)
  const place = Number(frame.id)
  // Staff say whether they read it for their company.
  const userId = text(frame.receiveUserId) || caller.userId
  if (!Number.isSafeInteger(place) || !identities(caller).includes(userId)) return
  const before = reads.get(`${chatId} ${userId}`)?.place ?? 0
  reads.set(`${chatId} ${userId}`, { chatId, userId, place: Math.max(place, before) })
  writeSoon(db)
}

async function hearMessage(db: Db, phone: WebSocket, caller: Caller, frame: Heard) {
  const chatId = text(frame.chatObjectId)
  const key = storable(frame.key).slice(0, 40)
  const refused = (message: string) =>
    phone.send(JSON.stringify({ jsonType: 'messageRefused', chatObjectId: chatId, key, message }))
  const type = Number(frame.messageType)
  const said = storable(frame.message)
  // Phones name the whole address of a throw, whichever server that would be.
  const body =
    type === messageTypes.picture ? said.replace(/^https?:\/\/[^/]+(?=\/static\/)/, '') : said
  const speaker = text(frame.sendUserId)
  if (!key || !sendable.has(type) || !body) return refused('消息内容有误')
  if (files.has(type) && !isStored(body)) return refused('消息内容有误')
  if (speaker && !identities(caller).includes(speaker)) return refused('消息内容有误')
  if (body.length > longestMessage) return refused('内容太长，请分几次发送')
  if (isTooFast(caller.userId)) return refused('发送太频繁，请稍后再试')
  const duration = storable(frame.duration).slice(0, 10)
  const orderId = storable(frame.demandGoodsOrderId).slice(0, 40)
  const why = await store(db, caller, { chatId, key, type, body, duration, orderId })
  if (why) refused(why)
}

/** Answers how to stop. */
export async function startChat({ db, listen }: Connection) {
  const stopPassing = startPassing(db)
  await listen(
    channel,
    (line) => deliver(db, JSON.parse(line)).catch((error) => logError('a chat message', error)),
    // Messages of the meantime reached nobody here. The phones are told one by one, or all would ask at once.
    () => {
      for (const phone of new Set([...phones.values()].flatMap((theirs) => [...theirs])))
        setTimeout(() => phone.send(JSON.stringify({ jsonType: 'missed' })), Math.random() * 1000)
    },
  )
  return async () => {
    clearTimeout(writing)
    writing = undefined
    await writeReads(db).catch(() => {})
    await tellClosedNow(db)
    stopPassing()
  }
}
