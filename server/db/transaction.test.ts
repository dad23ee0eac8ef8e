import { expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { testServer } from '../../tests/server'

const { db, origin, people } = await testServer()
const { announce } = await import('../frames')
const { refuse } = await import('../refusal')
const { transaction } = await import('./transaction')

test('phones hear of what was written, and nothing of what was undone', async () => {
  const { anna } = await people({ anna: {} })
  const address = `${origin.replace('http', 'ws')}/websocket/sk${anna.id}`
  const socket = new WebSocket(address, ['velvora', anna.user.token])
  await new Promise((greeted) => socket.once('message', greeted))
  const heard: string[] = []
  socket.on('message', (data) => {
    const { jsonType } = JSON.parse(String(data))
    // Frames of the server's own have numbers.
    if (typeof jsonType === 'string') heard.push(jsonType)
  })

  const tell = (jsonType: string) => (db: Parameters<typeof announce>[0]) =>
    announce(db, anna.id, { jsonType })
  const undone = async (db: Parameters<typeof announce>[0]) => {
    await tell('undone')(db)
    refuse('')
  }
  await transaction(db, undone).catch(() => {})
  await transaction(db, async (db) => {
    await tell('first')(db)
    await transaction(db, undone).catch(() => {})
    await transaction(db, tell('part'))
    await tell('last')(db)
  })
  await expect.poll(() => heard).toEqual(['first', 'part', 'last'])
})
