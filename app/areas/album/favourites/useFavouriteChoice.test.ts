/*
 * Runs one choice through a whole sequence of steps, each of which builds on the ids that the
 * steps before it left.
 */
import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { useFavouriteChoice } from './useFavouriteChoice'

it('keeps the order of choosing, through "全选", later rows and a favourite that goes', () => {
  const rows = reactive(['a', 'b', 'c', 'd'].map((productId) => ({ productId })))
  const choice = useFavouriteChoice(() => rows)
  for (const id of ['c', 'a', 'b', 'a']) choice.toggle(id)
  expect(choice.ids).toEqual(['c', 'b'])
  choice.toggleAll()
  expect(choice).toMatchObject({ ids: ['c', 'b', 'a', 'd'], all: true })

  rows.push({ productId: 'e' })
  expect(choice.all).toBe(false)
  choice.toggleAll()
  expect(choice.ids).toEqual(['c', 'b', 'a', 'd', 'e'])
  choice.leave('c')
  expect(choice.ids[0]).toBe('b')
  // Index 2 is "c", which was left before; the other four are all chosen, so this toggle clears
  // them.
  rows.splice(2, 1)
  choice.toggleAll()
  expect(choice.ids).toEqual([])
})
