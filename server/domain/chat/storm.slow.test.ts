/*
 * Puts one seller and 40 fans under load at once and checks the stored counters and the frames
 * received. Two mailings over HTTP run beside a loop of phone messages and read marks, all in the
 * same 40 talks. The checks come after the writers are done and rest on one total per talk.
 */
import { expect, test } from 'vitest'
import { chatPhone } from '../../../tests/chatPhone'
import type { Person } from '../../../tests/people'
import { testServer } from '../../../tests/server'

/**
 * The schema is imported after the server has started, since a static import would be evaluated
 * before this await.
 */
const { db, origin, people } = await testServer()
const { chat, chatMember, message } = await import('../../db/schema')

test('while a seller writes to many again and again, everybody writes and reads: nothing is lost', async () => {
  const names = Array.from({ length: 40 }, (_, n) => `fan${n}`)
  const wishes = Object.fromEntries(names.map((name) => [name, { follows: ['anna'] }]))
  const all: Record<string, Person> = await people({ anna: {}, ...wishes })
  const anna = all.anna!
  const port = Number(new URL(origin).port)
  const seller = await chatPhone(anna, port)
  const fans = await Promise.all(
    names.map(async (name) => {
      const fan = all[name]!
      const open = await fan.post('/api/chatApi/doGetChatObject', { needContactId: anna.id })
      return { talk: open.data.chatObjectId, phone: await chatPhone(fan, port) }
    }),
  )
  const friendIds = names.map((name) => all[name]!.id)
  const mailing = async () => {
    for (let n = 0; n < 10; n++) {
      const sent = await anna.post('/api/chatApi/groupSendMessage', {
        message: `mass${n}`,
        friendIds,
      })
      expect(sent.code).toBe('0000000')
    }
  }
  const talking = async () => {
    for (let n = 0; n < 20; n++) {
      for (const { talk, phone } of fans) {
        phone.say(talk, `fan${n}`)
        // Her phone has a hand's pace for all her talks together.
        if (n % 5 === 0) seller.say(talk, `seller${n}`, `${talk} ${n}`)
        // The marks run from 0 to 95 while a talk ends at 44 messages, so later rounds mark places
        // that don't exist; readPlace must still stay within the total.
        for (const one of [phone, seller]) one.send({ jsonType: 2, chatObjectId: talk, id: 5 * n })
      }
      await new Promise((done) => setTimeout(done, 20))
    }
  }
  await Promise.all([mailing(), mailing(), talking()])

  // Per talk: 20 from the fan, 2 mailings of 10, and 4 from the seller at n = 0, 5, 10 and 15.
  // That is 44, or 1760 over 40 talks.
  const each = 20 + 20 + 4
  await expect.poll(() => db.$count(message), { timeout: 20_000 }).toBe(fans.length * each)
  const chats = await db.select().from(chat)
  expect(chats.map(({ lastPlace }) => lastPlace)).toEqual(fans.map(() => each))
  const rows = await db.select().from(chatMember)
  expect(rows.every(({ lastPlace, readPlace }) => lastPlace === each && readPlace <= each)).toBe(
    true,
  )
  // The set counts a frame id once, so repeated deliveries can't hide a missing one.
  await expect
    .poll(() => fans.every(({ phone }) => new Set(phone.frames.map(({ id }) => id)).size >= each))
    .toBe(true)
})
