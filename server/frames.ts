import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'
import { eq, lt } from 'drizzle-orm'
import { WebSocketServer, type WebSocket } from 'ws'
import { ago, minute, now } from './clock'
import type { Caller } from './context'
import type { Connection, Db } from './db/connection'
import { notifyAll } from './db/notify'
import { account, longFrame } from './db/schema'
import { heard, phoneOpened } from './domain/chat/live'
import { newId } from './ids'
import { logError } from './log'
import { Refusal } from './refusal'
import { accountCodes, callerOf, onSessionChange } from './sessions'

const channel = 'frames'
/** The database passes on at most 8000 bytes; longer frames wait in a table. */
const longest = 7000
/** Tabs of one browser, and connections that broke without a word. */
const mostOpen = 20

/** Inside a transaction the frame leaves after the commit, or never. */
export async function announce(db: Db, userId: string, frame: object) {
  const payload = JSON.stringify({ to: userId, frame })
  if (Buffer.byteLength(payload) <= longest) return notifyAll(db, channel, payload)
  const id = newId()
  await db.insert(longFrame).values({ id, userId, frame, time: now() })
  await notifyAll(db, channel, JSON.stringify({ long: id }))
}

function recordOf(text: string): Record<string, unknown> | undefined {
  try {
    const frame = JSON.parse(text)
    return frame instanceof Object ? frame : undefined
  } catch {
    return undefined
  }
}

/**
 * The app-wide websocket: `/websocket/sk<userId>`, the session proved by the second subprotocol. `greet`
 * makes the frame that an opened app hears first.
 */
export async function serveFrames(
  connection: Connection,
  server: Server,
  greet: (db: Db, caller: Caller) => Promise<object>,
) {
  const open = new Map<string, Set<WebSocket>>()
  const signedIn = new WeakMap<WebSocket, { token: string; shopId: string }>()
  /** Phones that left their network without a word would hold their connections for ever. */
  const silent = new WeakSet<WebSocket>()
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: 1024 * 1024,
    handleProtocols: () => 'velvora',
  })

  const deliver = (userId: string, frame: object) => {
    const text = JSON.stringify(frame)
    for (const socket of open.get(userId) ?? []) socket.send(text)
  }
  await connection.listen(channel, async (payload) => {
    const { to, frame, long } = JSON.parse(payload)
    if (!long) return deliver(to, frame)
    const [row] = await connection.db.select().from(longFrame).where(eq(longFrame.id, long))
    if (row) deliver(row.userId, row.frame)
  })

  const sayEnded = (socket: WebSocket) => {
    socket.send(JSON.stringify({ jsonType: 'sessionEnded' }))
    socket.close()
  }
  /** An open app learns at once what its user may do by now, or that the session has ended. */
  await onSessionChange(connection, async (userId) => {
    if (!open.has(userId)) return
    const others: WebSocket[] = []
    for (const socket of open.get(userId) ?? []) {
      const { token, shopId } = signedIn.get(socket)!
      const caller = await callerOf(connection.db, token).catch((error) => {
        if (error instanceof Refusal) sayEnded(socket)
      })
      if (caller && caller.shopId !== shopId) others.push(socket)
    }
    const [codes] = await connection.db
      .select({ ...accountCodes, staffName: account.staffName })
      .from(account)
      .where(eq(account.id, userId))
    deliver(userId, { jsonType: 'account', ...codes })
    // Whoever speaks for a company from now on hears it on their next connection.
    for (const socket of others) socket.close()
  })

  server.on('upgrade', async (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    socket.on('error', () => {})
    const userId = /^\/websocket\/sk([\w-]+)$/.exec(request.url ?? '')?.[1]
    const token = (request.headers['sec-websocket-protocol'] ?? '').split(',')[1]?.trim() ?? ''
    const caller = await callerOf(connection.db, token).catch((error) => error as Error)
    // A phone that was away meanwhile would otherwise knock for ever, and its user learn nothing.
    if (caller instanceof Refusal)
      return sockets.handleUpgrade(request, socket, head, (client) => {
        client.on('error', () => {})
        sayEnded(client)
      })
    if (!userId || caller instanceof Error || caller.userId !== userId) {
      socket.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, socket, head, (client) => {
      const theirs = open.get(userId) ?? new Set()
      open.set(userId, theirs.add(client))
      if (theirs.size > mostOpen) {
        const [oldest] = theirs
        theirs.delete(oldest!)
        oldest!.terminate()
      }
      signedIn.set(client, { token, shopId: caller.shopId })
      phoneOpened(client, caller)
      // One after another: messages are stored in the order in which they were sent. After an error
      // nothing more is, and the phone sends all of it again on its next connection.
      let turn: Promise<unknown> = Promise.resolve()
      let failed = false
      client.on('message', (data) => {
        const text = String(data)
        if (text === 'ping') return client.send('pong')
        const frame = recordOf(text)
        if (frame)
          turn = turn
            .then(() => (failed ? undefined : heard(connection.db, client, caller, frame)))
            .catch((error) => {
              logError('a frame', error)
              failed = true
              client.close()
            })
      })
      client.on('pong', () => silent.delete(client))
      client.on('error', () => {})
      client.on('close', () => {
        theirs.delete(client)
        if (theirs.size === 0 && open.get(userId) === theirs) open.delete(userId)
      })
      client.send('连接成功')
      greet(connection.db, caller)
        .then((frame) => client.send(JSON.stringify(frame)))
        .catch((error) => logError('the greeting of an opened app', error))
    })
  })

  const cleaning = setInterval(() => {
    for (const client of sockets.clients) {
      if (silent.has(client)) client.terminate()
      silent.add(client)
      client.ping()
    }
    const old = ago(minute)
    connection.db
      .delete(longFrame)
      .where(lt(longFrame.time, old))
      .catch(() => {})
  }, 60_000)
  cleaning.unref()

  return () => {
    clearInterval(cleaning)
    for (const client of sockets.clients) client.terminate()
  }
}
