/*
 * Takes typed text through chatTextOf to its travelling markup and back through partsOfChatText,
 * expecting the same words with only emoji and line ends set apart. Tags typed by hand come back
 * as plain text.
 */
import { expect, test } from 'vitest'
import { chatTextOf, partsOfChatText, plainChatText } from './chat'

const read = (typed: string) => partsOfChatText(chatTextOf(typed, 'https://a.example'))

test.each([
  ['[微笑]', [{ emoji: 0 }]],
  ['好[呆]的', [{ text: '好' }, { emoji: 13 }, { text: '的' }]],
  // A code that stands twice means its first picture, and others are words.
  ['[哭笑][hello]', [{ emoji: 37 }, { text: '[hello]' }]],
  ['[[耶]', [{ text: '[' }, { emoji: 9 }]],
  ['一\n二', [{ text: '一' }, { line: true }, { text: '二' }]],
  ['<b onclick="x()">1</b></div>', [{ text: '<b onclick="x()">1</b></div>' }]],
  ['<img src=x onerror=alert(1)>', [{ text: '<img src=x onerror=alert(1)>' }]],
  ['', []],
])('%j is read as it was typed', (typed, parts) => {
  expect(read(typed)).toEqual(parts)
})

test('line blocks of the wire are line ends, and a picture of no emoji stays text', () => {
  // There are 48 emoji codes, so 77 matches the pattern but has no code; the match is skipped
  // without moving the end, and the tag stays text.
  const foreign = '<img src="https://b.example/static/chat/emoji/77.png" style="">'
  expect(partsOfChatText(`一<div style='height:100%'></div>${foreign}`)).toEqual([
    { text: '一' },
    { line: true },
    { text: foreign },
  ])
})

test('lists show an emoji as its code', () => {
  expect(plainChatText(chatTextOf('来了\n[耶] <i>', ''))).toBe('来了 [耶] <i>')
})
