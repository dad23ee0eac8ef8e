import { expect } from '@playwright/test'
import { test } from './ownServer'
import { peopleAt } from './people'
import { sentBy, userOf } from './phones'

test.use({ settings: { NODE_ENV: 'production' } })

test('without a connection to WeChat a group invites by links; those of a removed member end', async ({
  browser,
  own,
}) => {
  test.slow()
  const { anna, ben, cleo } = await peopleAt(own.origin)({ anna: {}, ben: {}, cleo: {} })
  const [a, b, c] = await Promise.all([anna, ben, cleo].map((one) => userOf(browser, one)))
  await a!.page.goto(`${own.origin}/pages/chat/grouplist`)
  await a!.tap('发起群聊')
  await a!.page.getByRole('button', { name: '添加微信好友' }).click()
  const fromAnna = await sentBy(a!.page)

  await b!.page.goto(fromAnna)
  await b!.tap('加入群聊')
  await b!.tap('设置')
  await b!.tap('添加')
  await b!.page.getByRole('button', { name: '添加微信好友' }).click()
  const fromBen = await sentBy(b!.page)
  await c!.page.goto(fromBen)
  await expect(c!.top.getByRole('button', { name: '加入群聊' })).toBeVisible()

  const id = new URL(fromAnna).searchParams.get('teamId')
  await a!.page.goto(`${own.origin}/pages/team/teamUserDel?id=${id}`)
  await a!.top.getByRole('checkbox', { name: /ben/ }).click()
  await a!.tap('完成')
  await a!.page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(a!.page.getByText('删除成功')).toBeVisible()

  // Neither does the guest whom he invited come in, nor he himself by the owner's card.
  await c!.tap('加入群聊')
  await expect(c!.page.getByText('该邀请已失效，请联系群主').first()).toBeVisible()
  await b!.page.goto(fromAnna)
  await expect(b!.top).toContainText('该邀请已失效，请联系群主')
})
