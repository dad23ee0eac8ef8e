/*
 * Checks the seed tables against each other: each name in follows, company, expertOf and sellsFor
 * must belong to a listed person, and no two products across the shops may share a code.
 */
import { expect, test } from 'vitest'
import { demoProductsOf } from './products'
import { demoPeople } from './people'

test('the tables of the demo name only people that exist', () => {
  const names = new Set(demoPeople.map(({ name }) => name))
  const products = demoPeople.flatMap(demoProductsOf)
  const mentioned = demoPeople.flatMap(({ follows, company, expertOf, sellsFor = {} }) => [
    ...follows,
    ...[company, expertOf].filter((name) => name !== undefined),
    ...Object.keys(sellsFor),
  ])
  expect(mentioned.filter((name) => !names.has(name))).toEqual([])
  expect(new Set(products.map(({ code }) => code)).size).toBe(products.length)
})
