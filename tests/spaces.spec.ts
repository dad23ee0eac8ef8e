import { expect, test } from '@playwright/test'
import { peopleAt } from './people'
import { userOf } from './phones'

test('who knows the answer buys in a space, until the owner bars the door', async ({
  browser,
  baseURL,
}) => {
  const pictures = ['/icons/512.png']
  const { seller, fan } = await peopleAt(baseURL!)({
    seller: { products: 2, pictures },
    fan: { follows: ['seller'], address: true },
  })
  const form = { cover: '/static/none.jpg', albumName: '老客专区', introduce: '', spaceAlbumId: '' }
  const guard = { jurisdiction: '2', question: '我们在哪个市场？', answer: '四季青' } as const
  await seller.post('/api/spaceAlbumApi/addSpaceAlbum', { ...form, ...guard })

  // The owner fills it from the mall front.
  const owner = await userOf(browser, seller)
  await owner.page.goto('/pages/home/space')
  await owner.top.getByRole('button', { name: /^老客专区/ }).click()
  await owner.tap('添加商品')
  await owner.page.getByText('导入已有商品').click()
  await owner.top.getByRole('checkbox').first().click()
  await owner.tap('确定')
  await expect(owner.top.getByText('照片 1')).toBeVisible()

  const guest = await userOf(browser, fan)
  await guest.page.goto(`/pages/home/otherSpace?id=${seller.id}&in=${seller.id}`)
  await guest.top.getByRole('button', { name: /^老客专区/ }).click()
  const answer = guest.page.getByPlaceholder('请输入答案')
  await answer.fill('义乌')
  await answer.press('Enter')
  await expect(guest.page.getByText('密码错误')).toBeVisible()
  await answer.fill('四季青')
  await answer.press('Enter')
  await guest.tap('购买')
  await expect(guest.page.getByText('购买数量')).toBeVisible()

  await owner.page.goto('/pages/home/space')
  await owner.tap('管理老客专区')
  await owner.page.getByText('访客管理').click()
  await owner.tap('加入黑名单')
  await owner.page.getByRole('button', { name: '确定', exact: true }).click()
  await expect(owner.top.getByText('移出黑名单')).toBeVisible()
  await guest.page.reload()
  await expect(guest.page.getByText('您暂无权限访问该相册').first()).toBeVisible()
})
