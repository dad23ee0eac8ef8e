import type { SQL } from 'drizzle-orm'
import { getTableConfig, PgDialect } from 'drizzle-orm/pg-core'
import { expect, test } from 'vitest'
import { post } from '../../db/schema'
import { isOffShelf, isInAlbum } from './seen'

test('each small index of posts holds just those on the shelf, or those off it', () => {
  const textOf = (condition: SQL) => new PgDialect().sqlToQuery(condition).sql
  const shelves = [isInAlbum, isOffShelf].map((shelf) => textOf(shelf).split('.').at(-1)!)
  const conditions = getTableConfig(post)
    .indexes.map(({ config }) => config.where && textOf(config.where))
    .filter((condition) => condition?.includes('state'))
  expect(conditions.length).toBeGreaterThan(3)
  for (const condition of conditions)
    expect(shelves.some((shelf) => condition!.includes(shelf.replaceAll('"', '')))).toBe(true)
})
