/*
 * Checks that switching off the choice of all clears marks beyond the first twenty too.
 */
import { expect, test } from 'vitest'
import { useBatchChoice } from './useBatchChoice'

test('off means none, also of those that stood further down', async () => {
  const rows = Array.from({ length: 25 }, (_, n) => ({ shopProductId: String(n) }))
  const choice = useBatchChoice({ rows, tail: { end: true }, more: async () => {} })
  choice.toggle('21')
  await choice.toggleAll()
  // Twenty from the top and '21', marked before, make 21.
  expect(choice.ids()).toHaveLength(21)
  await choice.toggleAll()
  choice.toggle('0')
  expect(choice.ids()).toEqual(['0'])
})
