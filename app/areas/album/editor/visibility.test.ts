/*
 * Checks that a choice turned into ticks by `ticksOf` and back by `chosenBy` gives the same groups
 * and people, and that a group counts through `meant`, not through its members all being ticked.
 * Names are derived from ids by one pattern, so results can be compared whole.
 */
import { expect, test } from 'vitest'
import type { FriendEntry, FriendGroup } from '@contract/families/friendsApi'
import { chosenBy, ticksOf, type Visibility } from './visibility'

const group = (groupId: string, ...ids: string[]): FriendGroup => ({
  groupId,
  groupName: `组${groupId}`,
  list: ids.map((followUserId) => ({ followUserId, name: `粉${followUserId}` }) as FriendEntry),
  priceList: [],
})
/**
 * Group 3 has no fans and so adds no ticks: it survives through `meant` alone. No group has a fan
 * "z", who can only come back from `before.people`.
 */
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
  const meant = choice.groups.map(({ groupId }) => groupId)
  expect(chosenBy(fans, { ticked: ticksOf(fans, before), meant }, before)).toEqual(choice)
})

test('a group is meant by its own line alone: all of its fans are those fans, and nobody who comes later', () => {
  const before = { kind: 'some' as const, groups: groups('2'), people: people('a', 'b') }
  // The ticks are d, a, b and then c, which completes group 1. As only group 2 is meant, d is
  // covered by it, and a, b, c come out as people.
  const ticked = [...ticksOf(fans, before), 'c']
  const all = { groups: groups('2'), people: people('a', 'b', 'c') }
  expect(chosenBy(fans, { ticked, meant: ['2'] }, before)).toEqual(all)
  const whole = { groups: groups('2', '1'), people: [] }
  expect(chosenBy(fans, { ticked, meant: ['2', '1'] }, before)).toEqual(whole)
})
