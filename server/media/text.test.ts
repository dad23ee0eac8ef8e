/*
 * Measures and wraps texts with the real font, loaded once before the tests run.
 */
import { expect, test } from 'vitest'
import { chineseFont } from './text'

const { linesOf, widthOf } = await chineseFont()

test('rare characters of names are there, and Latin letters are narrower', () => {
  expect(widthOf('喆珺翀', 10)).toBe(30)
  expect(widthOf('ill', 10)).toBeLessThan(widthOf('WWW', 10) / 2)
})

// Size 10 and width 40 hold four Chinese characters. "四，" is one piece of 20, which no longer fits
// after 30.
test.each([
  ['短', 1, ['短']],
  ['一二三四五六', 2, ['一二三四', '五六']],
  ['一二三四五六七八九十', 2, ['一二三四', '五六七…']],
  ['一二三四，五六', 2, ['一二三', '四，五六']],
  ['一二 cotton 三', 3, ['一二', 'cotton', '三']],
  ['aaaaaaaaaaaa', 3, ['aaaaaaa', 'aaaaa']],
  ['一\n\n二', 3, ['一', '', '二']],
  ['💕', 1, ['']],
])('%j in lines of four characters', (text, most, lines) => {
  expect(linesOf(text, 10, 40, most)).toEqual(lines)
})
