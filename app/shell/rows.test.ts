/*
 * Runs `readQuery` on one set of kinds, where only `id` is required, and compares what is kept,
 * converted, dropped or refused.
 */
import { expect, test } from 'vitest'
import { maybe, number, oneOf, readQuery, record, text } from './rows'

const kinds = { id: text, type: maybe(oneOf(1, 2)), size: maybe(number), goods: maybe(record()) }

test.each([
  ['what was given stays as it is', { id: '7', type: 2, size: 0, goods: [1] }, undefined],
  [
    'an address gives numbers back',
    { id: '7', type: '2', size: '1.5' },
    { id: '7', type: 2, size: 1.5 },
  ],
  ['ids stay text', { id: 7 }, { id: '7' }],
  ['what is no such thing is left out', { id: '7', type: '3', size: '', goods: 'x' }, { id: '7' }],
  ['what no row asks for is left out', { id: '7', from: 'timeline' }, { id: '7' }],
  ['without what it needs there is no screen', { type: 1 }, null],
  ['nor with an empty id', { id: '' }, null],
])('%s', (_, given, read) => {
  // An expected `undefined` means "same as given", so a refused query, for which `readQuery` gives
  // undefined, is turned into null to stay distinct.
  expect(readQuery(kinds, given) ?? null).toEqual(read === undefined ? given : read)
})
