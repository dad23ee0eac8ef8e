import { expect, it } from 'vitest'
import { useFavouriteChoice } from './useFavouriteChoice'

it('keeps the order of choosing, through "全选" and a favourite that goes', () => {
  const rows = ['a', 'b', 'c', 'd'].map((productId) => ({ productId }))
  const choice = useFavouriteChoice(() => rows)
  for (const id of ['c', 'a', 'b', 'a']) choice.toggle(id)
  expect(choice.ids).toEqual(['c', 'b'])
  choice.toggleAll()
  expect(choice.ids).toEqual(['c', 'b', 'a', 'd'])
  choice.leave('c')
  expect(choice.ids[0]).toBe('b')
  choice.toggleAll()
  expect(choice.ids).toEqual([])
})
