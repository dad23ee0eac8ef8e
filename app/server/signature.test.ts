import { createHash } from 'node:crypto'
import { expect, it } from 'vitest'
import { shortMd5 } from './signature'

it.each(['', 'a', 'vlvr1700000000000', 'x'.repeat(55)])('signs "%s" as everybody does', (text) => {
  expect(shortMd5(text)).toBe(createHash('md5').update(text).digest('hex'))
})
