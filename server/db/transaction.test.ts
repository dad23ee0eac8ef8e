/*
 * Listens as a phone on a real WebSocket while transactions announce and fail, one of them by
 * itself and one inside another. What is announced before a refusal must never arrive, while the
 * rest comes in its order.
 */
import { expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { testServer } from '../../tests/server'
import type { Db } from './connection'

const { db, origin, people } = await testServer()
const { announce } = await import('../frames')
const { refuse } = await import('../refusal')
const { transaction } = await import('./transaction')

test('phones hear of what was written, and nothing of what was undone', async () => {
  const { anna } = await people({ anna: {} })
  const address = `${origin.replace('http', 'ws')}/websocket/sk${anna.id}`
  const socket = new WebSocket(address, ['velvora', anna.user.token])
  // The first message shows that the connection stands; an announcement made earlier could miss
  // it.
  await new Promise((greeted) => socket.once('message', greeted))
  const heard: string[] = []
  socket.on('message', (data) => {
    const { jsonType } = JSON.parse(String(data))
    // Frames of the server's own have numbers.
    if (typeof jsonType === 'string') heard.push(jsonType)
  })

  const tell = (jsonType: string) => (inside: Db) => announce(inside, anna.id, { jsonType })
  // Announces before it refuses, so that there is something to hold back.
  const undone = async (inside: Db) => {
    await tell('undone')(inside)
    refuse('')
  }
  await transaction(db, undone).catch(() => {})
  await transaction(db, async (inside) => {
    await tell('first')(inside)
    await transaction(inside, undone).catch(() => {})
    await transaction(inside, tell('part'))
    await tell('last')(inside)
  })
  // Frames arrive some time after the commit, hence the polling.
  await expect.poll(() => heard).toEqual(['first', 'part', 'last'])
})
