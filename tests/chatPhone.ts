import { WebSocket } from 'ws'
import type { Person } from './people'

/** A phone with an open connection to a server's port, and every frame that it was sent. */
export async function chatPhone({ id, user }: Person, port: number) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/websocket/sk${id}`, ['velvora', user.token])
  const frames: Record<string, any>[] = []
  await new Promise((greeted) => socket.once('message', greeted))
  socket.on('message', (data) => {
    const frame = JSON.parse(String(data))
    // The count of visitors comes by itself.
    if (frame.jsonType !== 6) frames.push(frame)
  })
  return {
    frames,
    /** The people's messages; the one that the group was founded may arrive sooner or later. */
    heard: () =>
      frames
        .filter(({ jsonType, sendUserId }) => jsonType === 1 && sendUserId)
        .map(({ message }) => message),
    send: (frame: object) => socket.send(JSON.stringify(frame)),
    say: (chatObjectId: string, message: string, key = message, more = {}) =>
      socket.send(
        JSON.stringify({ jsonType: 1, messageType: '1', chatObjectId, key, message, ...more }),
      ),
    isClosed: () => socket.readyState === WebSocket.CLOSED,
    close: () => new Promise((closed) => socket.once('close', closed).close()),
  }
}

/** A group chat of somebody with fans. */
export async function groupOf(owner: Person, ...fans: Person[]) {
  const list = fans.map(({ id }) => id)
  const { data } = await owner.postJson('/api/teamChatApi/addTeamChat', { list })
  // The founding is told after the reply; phones that open later don't hear it.
  await new Promise((told) => setTimeout(told, 300))
  return data.teamId
}

/** Joins a group or a team by an invitation that one of its members has just made. */
export async function joinBy(host: Person, guest: Person, teamId: string) {
  const { data } = await host.get('/api/shareApi/doGetInvitation', { teamId })
  return guest.post('/api/shareApi/joinGroup', { teamId, key: data.key })
}
