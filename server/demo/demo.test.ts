import { expect, test } from 'vitest'
import { colours } from './colours'
import { goodsOf } from './goods'
import { demoPeople } from './people'

test('the tables of the demo name only people and colours that exist', () => {
  const names = new Set(demoPeople.map(({ name }) => name))
  const goods = demoPeople.flatMap(goodsOf)
  const mentioned = demoPeople.flatMap(({ follows, company, sellsFor = {} }) => [
    ...follows,
    ...(company ? [company] : []),
    ...Object.keys(sellsFor),
  ])
  expect(mentioned.filter((name) => !names.has(name))).toEqual([])
  expect(goods.flatMap((one) => one.colours).filter((colour) => !(colour in colours))).toEqual([])
  expect(new Set(goods.map(({ code }) => code)).size).toBe(goods.length)
})
