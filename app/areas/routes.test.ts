import { expect, test } from 'vitest'
import type { RouteRow } from '@/shell/rows'
import { popups, routes } from './routes'

test('each popup window that a screen names has a row', () => {
  const named = Object.values<RouteRow>(routes).flatMap((row) => Object.values(row.popups ?? {}))
  expect(named.filter((path) => !(path in popups))).toEqual([])
})
