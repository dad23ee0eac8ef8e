import { expect, test } from 'vitest'
import { money, paper, picture, pictures } from './fields'

test.each([
  ['/media/2027-01/ab12.jpg', true],
  ['/media/2027-01/ab12.mp4?x-oss-process=video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast', true],
  ['/media/2027-01/ab12.png?t=1798761600000', true],
  ['https://thirdwx.qlogo.cn/mmopen/vi_32/Ab-c/132', true],
  ['', true],
  ['https://elsewhere.example/seen.gif', false],
  ['//elsewhere.example/media/2027-01/ab12.jpg', false],
  ['https://thirdwx.qlogo.cn.elsewhere.example/132', false],
  ['/media/../api/loginApi/logOut', false],
  ['javascript:alert(1)', false],
])('%s may be shown as a picture: %s', (address, known) => {
  expect(picture().safeParse(address).success).toBe(known)
  expect(pictures(9).safeParse([address, '/media/demo/a.jpg']).success).toBe(known)
})

test.each([
  ['/papers/ab12.jpg?until=1798761600000&sign=x_y-z', '/papers/ab12.jpg'],
  ['/media/demo/LX-cardFront.jpg', '/media/demo/LX-cardFront.jpg'],
  ['/media/2027-01/ab12.jpg', undefined],
  ['https://elsewhere.example/papers/ab12.jpg', undefined],
])('%s is kept as the paper %s', (address, kept) => {
  expect(paper().safeParse(address).data).toBe(kept)
})

test.each([
  ['500.', 50000],
  ['.5', 50],
  ['12.50', 1250],
  ['1.234', undefined],
  ['.', undefined],
  ['', undefined],
  ['-1', undefined],
])('%s is an amount of %s cents', (typed, cents) => {
  expect(money.safeParse(typed).data).toBe(cents)
})
