import { expect, test } from 'vitest'
import { inBothNames, inOurNames, inTheirNames } from './dravikNames'

const ours = {
  order: { id: '1', buyId: '2', buyName: '阿芳', remark: '' },
  goods: [{ skuId: '3' }],
}
const theirs = {
  order: { xsId: '1', khId: '2', name: '阿芳', remark: '' },
  goods: [{ spbmId: '3' }],
}

test('a bill comes and goes under the names of the company’s book', () => {
  expect(inTheirNames<typeof theirs>(ours, 'xsId')).toEqual(theirs)
  expect(inOurNames(theirs)).toEqual(ours)
})

test('an answer can be read by either names, and its own stay as they are', () => {
  const { order, goods } = inBothNames(ours)
  expect(order).toMatchObject({ ...ours.order, ...theirs.order, lwdwId: '2' })
  expect(goods).toEqual([{ skuId: '3', spbmId: '3' }])
  expect(inBothNames({ name: '阿芳', buyName: '芳' }).name).toBe('阿芳')
})
