import { expect, test } from 'vitest'
import type { FriendEntry, FriendGroup } from '@contract/families/friendsApi'
import { chosenBy, ticksOf, type Visibility } from './visibility'

const group = (groupId: string, ...ids: string[]): FriendGroup => ({
  groupId,
  groupName: `组${groupId}`,
  list: ids.map((followUserId) => ({ followUserId, name: `粉${followUserId}` }) as FriendEntry),
  priceList: [],
})
const fans = [group('1', 'a', 'b', 'c'), group('2', 'd'), group('3')]
const groups = (...ids: string[]) => ids.map((groupId) => ({ groupId, groupName: `组${groupId}` }))
const people = (...ids: string[]) => ids.map((userId) => ({ userId, name: `粉${userId}` }))

test.each<[string, Omit<Visibility, 'kind'>]>([
  ['a whole group', { groups: groups('1'), people: [] }],
  ['some of a group', { groups: [], people: people('a', 'b') }],
  ['a group and somebody outside of it', { groups: groups('2'), people: people('c') }],
  ['a group in which nobody is now', { groups: groups('2', '3'), people: [] }],
  ['somebody who follows no more', { groups: groups('1'), people: people('z') }],
])('%s stays chosen when it is only looked at', (_, choice) => {
  const before = { kind: 'others' as const, ...choice }
  expect(chosenBy(fans, ticksOf(fans, before), before)).toEqual(choice)
})

test('the last of a group makes it whole, whoever was taken off goes', () => {
  const before = { kind: 'some' as const, groups: groups('2'), people: people('a', 'b') }
  const ticked = [...ticksOf(fans, before), 'c'].filter((id) => id !== 'd')
  expect(chosenBy(fans, ticked, before)).toEqual({ groups: groups('1'), people: [] })
})
