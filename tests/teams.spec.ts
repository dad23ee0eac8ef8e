/*
 * Walks users through teams, group chats and the trading of goods between members, from founding
 * and inviting to shipping and dissolving. Each test creates its people with `peopleAt`, prepares
 * by API calls what it doesn't want to click through, and does the rest in pages from `userOf`.
 * The ids that come back from the API go into the addresses these pages open, so the preparation
 * has to be finished first. Some tests cut off, lose or hold back replies on purpose, to see what
 * the screens say in the meantime.
 */
import { expect, type Page } from '@playwright/test'
import { test } from './journey'
import { moveClockAt, peopleAt, type Person } from './people'
import { sentBy, tap, top, userOf } from './phones'
import { choose, picture } from './pictures'

/**
 * Founds a team by API and looks its id up in the captain's list afterwards, because the answer to
 * `addTeam` isn't used. It takes the first entry, so it expects a captain who has no other team.
 */
async function teamOf(captain: Person) {
  const team = { head: '/static/none.jpg', teamName: '杭州', description: '一起卖好货' }
  const rules = { publishPermission: 0, invitationPermission: 1 }
  await captain.post('/api/teamApi/addTeam', { ...team, ...rules })
  return (await captain.get('/api/teamApi/doGetMyTeamList')).data.list[0]!.teamId
}

test('a team is founded and joined, and a post taken over in it', async ({ browser, baseURL }) => {
  const { anna, ben } = await peopleAt(baseURL!)({
    anna: { posts: 1, pictures: ['/static/none.jpg'] },
    ben: {},
  })
  const [a, b] = await Promise.all([userOf(browser, anna), userOf(browser, ben)])
  await a.page.goto('/pages/chat/grouplist')
  await a.top.getByRole('button', { name: /^团队/ }).click()
  await a.tap('创建团队')
  await choose(a.page, '更换团队头像', [await picture('teal')])
  // `&` and `#` have a meaning in addresses, so a screen that passed the name on without encoding
  // it would lose a part of it.
  await a.top.getByPlaceholder('请输入团队名称').fill('A&B#1')
  await a.tap('完成创建')
  // The first try lacks the description and gets a hint instead of a team. Only the description is
  // added before the second try, so the name and the picture must have survived the first.
  await expect(a.page.getByText('请输入团队简述')).toBeVisible()
  await a.top.getByPlaceholder('跟团队成员简单描述一下吧~').fill('一起卖好货')
  await a.tap('完成创建')
  await a.top.getByRole('button', { name: /A&B#1/ }).click()
  await expect(a.top.getByRole('heading', { name: '已同步成员(0)' })).toBeVisible()

  // The team's own screen has the id in its address, and the heading awaited above shows that this
  // screen is open.
  const teamId = new URL(a.page.url()).searchParams.get('id')!
  await a.tap('邀请')
  await a.page.getByRole('button', { name: '分享好友' }).click()
  await b.page.goto(await sentBy(a.page))
  await a.page.goBack()
  await b.tap('加入团队')
  await expect(b.top).toContainText('还没有人分享素材')
  const productIds = [anna.posts[0]!.id]
  const wish = { teamId, productIds, isPrice: true }
  // The post enters the team only after ben has joined and seen the empty list, so his screen has
  // to fetch it when he opens the tab.
  await anna.postJson('/api/batchProductApi/batchSyncTeam', wish)
  await b.top.getByRole('tab', { name: '最新' }).click()
  await expect(b.cards).toContainText('未同步')
  await b.tap('转发')
  await b.tap('转存至相册')
  await expect(b.page.getByText('已保存')).toBeVisible()
  await a.top.getByRole('tab', { name: '最新' }).click()
  // The 1 is ben, who has just saved the post. The list behind the number must name him, where it
  // said 0 after the founding.
  await a.tap('同步人数：1')
  await expect(a.top.getByRole('button', { name: /ben/ })).toBeVisible()
})

test('a guest comes into a team by its code and a group by its card, and by no older one', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, cleo } = await peopleAt(baseURL!)({ anna: {}, ben: {}, cleo: {} })
  const teamId = await teamOf(anna)
  const a = await userOf(browser, anna)

  /** Follows a link without being signed in, and signs in there. */
  async function follow(who: Person, link: string, promise: string, way: string) {
    // A new context has no cookies and no storage, so the visitor arrives as a guest although
    // `who` already has an account.
    const page = await (await browser.newContext()).newPage()
    // The init script runs before the page's own scripts, so the flag is already set when the app
    // first loads.
    await page.addInitScript(() => localStorage.setItem('hideGuide', 'true'))
    await page.goto(link)
    await expect(top(page)).toContainText(promise)
    await tap(page, way)
    await top(page).getByPlaceholder('请输入手机号码').fill(who.phone)
    await top(page).getByPlaceholder('请输入密码').fill(who.password)
    await top(page).getByRole('checkbox').click()
    // `follow` returns right after this tap without waiting for the sign-in. The caller's next
    // step waits for its button, and that shows that the visitor came back to the invitation.
    await tap(page, '登录')
    return page
  }

  await a.page.goto(`/pages/team/teamDetail?id=${teamId}`)
  await a.tap('邀请')
  await a.page.getByRole('button', { name: '展示二维码' }).click()
  const drawn = await a.page.getByAltText('团队二维码').getAttribute('src')
  // The picture's address carries the invitation link as `str`, so the code needn't be read from
  // the drawing. `baseURL` is there because `src` may be a relative address.
  const code = new URL(drawn!, baseURL).searchParams.get('str')!
  const b = await follow(ben, code, '1人，邀请您加入团队', '登录后加入')
  await tap(b, '加入团队')
  await expect(top(b)).toContainText('还没有人分享素材')

  await a.page.goto('/pages/chat/grouplist')
  await a.tap('发起群聊')
  await a.page.getByRole('button', { name: '添加微信好友' }).click()
  const c = await follow(cleo, await sentBy(a.page), '1人，邀请您加入群聊', '登录后加入')
  await tap(c, '加入群聊')
  await expect(top(c).getByLabel('消息', { exact: true })).toBeVisible()

  // The link names a team that exists and its real captain, so a wrong id can't be the reason why
  // it is turned down.
  const old = `/static/share/?page=pages/share/joinTeam&id=${teamId}&userId=${anna.id}`
  const guest = await (await browser.newContext()).newPage()
  // The link is tried by cleo, who is signed in by now, and by a guest. Neither may be offered a
  // button to join.
  for (const page of [c, guest]) {
    await page.goto(old)
    await expect(top(page)).toContainText('该邀请已失效，请联系群主')
    await expect(top(page).getByRole('button', { name: /加入/ })).toHaveCount(0)
  }
})

test('an own post goes into a team as it is, under a category', async ({ browser, baseURL }) => {
  const { anna } = await peopleAt(baseURL!)({ anna: { posts: 1, pictures: ['/static/none.jpg'] } })
  const teamId = await teamOf(anna)
  await anna.post('/api/teamApi/addTeamLabel', { teamId, labelName: '大衣' })
  const { id, content } = anna.posts[0]!
  const a = await userOf(browser, anna)
  await a.page.goto(`/pages/essay/redactEssay?id=${id}&isMe=true&isTeam=1`)
  await expect(a.top).toContainText(content)
  // Without a text box the post can be read here but not rewritten, which is what keeps it as it
  // is.
  await expect(a.top.getByRole('textbox')).toHaveCount(0)
  // Categories belong to a team, so asking for one first only brings a hint. The order that works
  // is to choose the team, confirm it, then choose the category and save.
  await a.tap('素材分类')
  await expect(a.page.getByText('请先选择团队')).toBeVisible()
  await a.tap('同步至团队')
  await a.top.getByRole('checkbox', { name: '杭州' }).click()
  await a.tap('确定')
  await a.tap('素材分类')
  await a.top.getByRole('radio', { name: '大衣' }).click()
  await a.tap('保存')
  // The same words now do something else: the first tap opened the choice of teams, while this
  // one, with team and category settled, sends the post.
  await a.tap('同步至团队')
  await expect(a.page.getByText('同步成功')).toBeVisible()
  const wish = { teamId, queryType: '0' } as const
  const { data } = await anna.get('/api/teamApi/doGetTeamProductList', wish)
  // Comparing ids shows that the team lists the very post, not a copy with an id of its own, and
  // that it is there just once.
  expect(data.list.map((post) => post.id)).toEqual([id])

  // The editor closes by itself, and would take along what is opened meanwhile.
  await expect(a.page).not.toHaveURL(/redactEssay/)
  await a.page.goto(`/pages/team/teamDetail?id=${teamId}`)
  await a.tap('更多')
  await a.tap('设为精华')
  await expect(a.cards.getByText('精华', { exact: true })).toBeVisible()
  await a.top.getByRole('button', { name: '转发' }).last().click()
  await a.tap('朋友圈')
  await expect(a.page.getByText(/分享到朋友圈/)).toBeVisible()
  // Three steps back undo three things one by one: the first takes away the hint about sharing,
  // the second the choice of ways, and the third leads to the team's screen.
  await a.page.goBack()
  await expect(a.page.getByText(/分享到朋友圈/)).toBeHidden()
  await a.page.goBack()
  await expect(a.page.getByRole('button', { name: '朋友圈' })).toBeHidden()
  await a.page.goBack()
  await expect(a.page).toHaveURL(/teamDetail/)
  await a.tap('更多')
  await a.tap('删除')
  // The word for deleting also stands in the menu, so the search is limited to the dialog, whose
  // button confirms the deletion.
  await a.page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(a.cards).toHaveCount(0)
})

test('goods are asked for on the square, assigned, shipped and received', async ({
  browser,
  baseURL,
}) => {
  const fan = { follows: ['anna'] }
  const { anna, ben, cleo, dora } = await peopleAt(baseURL!)({
    anna: {},
    ben: { ...fan, address: true },
    cleo: fan,
    dora: fan,
  })
  const list = [ben.id, cleo.id, dora.id]
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list })).data
  const [b, c, d] = await Promise.all([ben, cleo, dora].map((one) => userOf(browser, one)))
  // To the type checker a mapped array has no fixed length, so each page might be undefined. This
  // line rules that out for the code below; with three people it doesn't end the test.
  if (!b || !c || !d) return
  // Dora opens the chat before anything is published and doesn't load it again, so the card has to
  // reach her open screen.
  await d.page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  await b.page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  await b.tap('调配广场')
  await b.top.getByRole('button', { name: /我要求货/ }).click()
  await choose(b.page, '上传图片', [await picture('teal')])
  await b.top.getByPlaceholder('请输入货号').fill('A-27')
  await b.top.getByLabel(/总金额/).fill('12345.60')
  await b.top.getByLabel('备注').fill('周五要穿')
  await expect(b.top).toContainText('林小满')
  await b.tap('发布')
  await expect(b.page.getByText('发布成功')).toBeVisible()

  // The card comes although the screen has closed by then.
  await d.top.locator('.card-picture').click()
  await expect(d.top).toContainText('A-27')
  await c.page.goto(`/pages/changepro/index?teamId=${teamId}`)
  await c.tap('我有货')
  // `times: 1` cuts off the first sending only. The second press of the same button gets through,
  // so the words must still be in their place after the failure.
  await c.page.route('**/launchComments', (route) => route.abort(), { times: 1 })
  await c.tap('发送')
  const lost = c.page.getByText('网络连接失败，请稍后重试')
  await expect(lost).toBeVisible()
  await c.tap('发送')
  await expect(c.cards).toContainText('我有货，请联系我吧~')
  // Once the second try has worked, the notice of the failure has to go. The short limit fails a
  // notice that lingers for longer than 1.5 seconds.
  await expect(lost).toBeHidden({ timeout: 1500 })

  await b.top.getByRole('button', { name: '指派订单' }).click()
  // Cleo is the only one who has answered, so there is just one button of this name to press.
  await b.tap('指派TA')
  await b.page.getByRole('button', { name: '确认指派给TA' }).click()
  // From here the two talk; whoever comes back finds the square, and no sheet over it.
  await b.page.getByRole('button', { name: /即时聊天/ }).click()
  await expect(b.top.getByLabel('消息', { exact: true })).toBeVisible()
  await b.page.goBack()
  // The square still stands as it was left, until its answer is there.
  await b.page.waitForTimeout(1500)
  await expect(b.cards).toContainText('A-27')
  await expect(b.page.getByRole('dialog')).toHaveCount(0)
  await b.tap('编辑')
  // An assigned order can no longer be edited. The refusal also shows that ben's screen knows of
  // the assignment after he came back from the chat.
  await expect(b.page.getByText('该信息已被接单，不能编辑')).toBeVisible()
  await c.tap('我的调配中心')
  await c.top.getByRole('button', { name: /我的接单/ }).click()
  await c.tap('查看详情')
  await c.tap('请选择快递公司')
  await c.top.getByText('顺丰').first().click()
  await c.top.getByPlaceholder('请输入快递编号').fill('SF123456')
  // Both steps are done, and their answers lost: the screens find out by themselves.
  for (const { page } of [b, c])
    await page.route('**/demandGoodsOrderApi/confirm*', async (route) => {
      // `fetch` lets the request reach the server, where it takes effect, and `abort` then tells
      // the page that it failed. Sending it again would ask for a step that is already done, so
      // the screen has to look up how things stand.
      await route.fetch()
      await route.abort()
    })
  await c.tap('确认发货')
  await expect(c.top).toContainText('等待对方收货')

  // The courier has heard of the parcel by now.
  await moveClockAt(baseURL!)(0)
  const { list: orders } = (
    await ben.get('/api/demandGoodsOrderApi/doGetOrderList', { teamId, type: '1' })
  ).data
  // Ben has published a single request in this group, so the first order in the list is the one
  // that cleo has shipped.
  await b.page.goto(`/pages/changepro/orderinfo?id=${orders[0]!.id}`)
  await expect(b.top).toContainText('SF123456')
  await expect(b.top).toContainText('商家已通知快递员上门取件')
  await b.tap('确认收货')
  await b.page.getByRole('button', { name: '确定' }).click()
  // The reply to this step was cut off as well, since the route is still in force. The finished
  // state must come from asking the server again.
  await expect(b.top).toContainText('已完成')
})

test('a trade is finished after its group was dissolved', async ({ browser, baseURL }) => {
  const fan = { follows: ['anna'] }
  const { anna, ben, cleo } = await peopleAt(baseURL!)({ anna: {}, ben: fan, cleo: fan })
  const list = [ben.id, cleo.id]
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list })).data
  const goods = { images: ['/static/none.jpg'], proCode: 'A-27', supplierId: '8' }
  const offer = { teamId, type: '2', ...goods } as const
  const orderId = (await ben.post('/api/demandGoodsOrderApi/addDemandGoodsOrder', offer)).data.id
  await cleo.post('/api/demandGoodsOrderApi/launchComments', { orderId, content: '我需要' })
  // Ben offers, cleo answers and ben assigns the order to her, in this order. From here the trade
  // is running, and it is the one that both warnings below count.
  await ben.post('/api/demandGoodsOrderApi/assignOrder', { orderId, receiverId: cleo.id })

  const [a, c] = await Promise.all([userOf(browser, anna), userOf(browser, cleo)])
  await c.page.goto(`/pages/changepro/mychange?teamId=${teamId}`)
  await c.top.getByRole('button', { name: '我的接单(1)' }).click()
  await expect(c.cards).toContainText('A-27')

  await a.page.goto(`/pages/team/teamUserDel?id=${teamId}`)
  await a.top.getByRole('checkbox', { name: /cleo/ }).click()
  await a.tap('完成')
  await expect(a.page.getByRole('alertdialog')).toContainText('还有1笔调配正在进行')
  // The page moves on without confirming the removal, so cleo is still a member when the group is
  // dissolved.
  await a.page.goto(`/pages/chat/groupset?id=${teamId}`)
  await a.tap('删除并退出')
  await expect(a.page.getByRole('alertdialog')).toContainText('还有1笔调配正在进行')
  const ended = a.page.waitForResponse(/closeTeam/)
  await a.page.getByRole('button', { name: '确定' }).click()
  // Cleo may look only after the server has answered, or she could still find the group as it was.
  await ended

  // The group is gone, so cleo starts from the list of chats and not from an address that carries
  // the group's id.
  await c.page.goto('/pages/chat/grouplist')
  await c.top.getByRole('button', { name: /我的调配中心/ }).click()
  await expect(c.cards).toContainText('A-27')
  // The button shows that the trade isn't merely kept for reading: its next step is still open to
  // cleo.
  await expect(c.top.getByRole('button', { name: '提交地址' })).toBeVisible()
})

test('a visitor who was refused reads why, and may ask a seller’s groups again', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: { follows: ['anna'] } })
  const b = await userOf(browser, ben)
  await ben.post('/api/teamChatApi/applyJoinGroup', { friendUserId: anna.id, remark: '' })
  // `shopRemark` is the reason that ben must find in the dialog, word for word.
  const refusal = { id: ben.id, teamId: '', state: '3', shopRemark: '只收老客户' } as const
  await anna.post('/api/teamChatApi/examineApplyJoinGroup', refusal)
  await b.page.goto(`/pages/home/others?id=${anna.id}`)
  await b.top.getByRole('button', { name: /群聊/ }).click()
  await expect(b.page.getByRole('alertdialog')).toContainText('只收老客户')
  // The button is picked by its position and not by its words, so this step depends on the way to
  // the form being the last one in the dialog.
  await b.page.getByRole('alertdialog').getByRole('button').last().click()
  await b.page.getByPlaceholder('请填写申请理由').fill('我买过三次')
  await b.page.getByRole('button', { name: '提交申请' }).click()
  await expect(b.page.getByText('已提交申请，等待卖家确认通过')).toBeVisible()
})

test('while data is on its way nothing untrue is said, and buttons wait for it', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: { follows: ['anna'] } })
  const teamId = await teamOf(anna)
  const list = [ben.id]
  const group = (await anna.postJson('/api/teamChatApi/addTeamChat', { list })).data
  const b = await userOf(browser, ben)
  /** Holds replies back until `go` is called. */
  async function held(page: Page, path: string) {
    // The empty function only gives `go` a value to start with. A promise runs its callback at
    // once, so `go` already holds `done` when `held` returns it.
    let go = () => {}
    const gone = new Promise<void>((done) => (go = done))
    await page.route(`**${path}*`, async (route) => {
      // Requests that match share one promise. After `go` has been called it stays fulfilled, so
      // later ones pass without waiting.
      await gone
      await route.continue()
    })
    return go
  }

  // The route must be there before the page is opened, or the first request would get through.
  let go = await held(b.page, '/api/productAlbumApi/doGetUserAlbumTopInfo')
  await b.page.goto(`/pages/home/others?id=${anna.id}`)
  // Dashes say that the number isn't known yet. A 0 at this point would be a claim, and it may
  // appear only when the reply has brought it.
  await expect(b.top.locator('dd').first()).toHaveText('--')
  await expect(b.top).not.toContainText('这个人很懒')
  go()
  await expect(b.top.locator('dd').first()).toHaveText('0')
  await expect(b.top).toContainText('这个人很懒')

  const a = await userOf(browser, anna)
  // Each row holds a screen, the request to hold back, the button to press and a part of the
  // address that must follow.
  for (const [screen, path, button, next] of [
    [`team/teamDetail?id=${teamId}`, 'teamApi/doGetTeamHome', '设置', 'team/teamSet'],
    [`chat/safegroupchat?id=${group.teamId}`, 'teamApi/doGetTeamChat', '店铺', `in=${anna.id}`],
    [`chat/groupchat?id=${ben.id}`, 'chatApi/doGetChatObject', '投诉', 'chat/chatTousu'],
  ]) {
    // The button to the shop is pressed by ben, who is a member and must land in anna's shop. The
    // other two screens are opened by anna.
    const { page } = button === '店铺' ? b : a
    go = await held(page, `/api/${path}`)
    await page.goto(`/pages/${screen}`)
    // The click comes before the reply, and the button has to remember it. Disabling the button
    // until then wouldn't do: `click` waits for an enabled one, while `go` is called only
    // afterwards.
    await page.getByRole('button', { name: button, exact: true }).click()
    go()
    await expect(page).toHaveURL(new RegExp(next!))
  }
})

test('a badge in the bar stands beside its word', async ({ browser, baseURL }) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list: [] })).data
  const goods = { images: ['/static/none.jpg'], proCode: 'A-27', supplierId: '8' }
  const offer = { teamId, type: '2', ...goods } as const
  // Anna's own open request is what gives the badge its 1.
  await anna.post('/api/demandGoodsOrderApi/addDemandGoodsOrder', offer)
  const a = await userOf(browser, anna)
  await a.page.goto(`/pages/changepro/index?teamId=${teamId}`)
  const button = a.page.getByRole('button', { name: '我的调配中心' })
  await expect(button.locator('.badge')).toHaveText('1')
  const gap = await button.evaluate((element) => {
    const word = document.createRange()
    // A text node has no box that can be measured, so a range is laid around the one that stands
    // just before the button's first element.
    word.selectNode(element.firstElementChild!.previousSibling!)
    const badge = element.querySelector('.badge')!.getBoundingClientRect()
    // If the word ends at 180 and the badge begins at 184, the gap is 4. A badge beginning at 176
    // gives -4 and so lies over the word.
    return badge.left - word.getBoundingClientRect().right
  })
  expect(gap).toBeGreaterThanOrEqual(0)
})

test('words for one post never stand below another, and wait for their own', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: { posts: 2, pictures: ['/static/none.jpg'] } })
  const teamId = await teamOf(anna)
  const productIds = anna.posts.map(({ id }) => id)
  await anna.postJson('/api/batchProductApi/batchSyncTeam', { teamId, productIds, isPrice: true })
  const a = await userOf(browser, anna)
  await a.page.goto(`/pages/team/teamDetail?id=${teamId}`)
  const line = a.top.getByLabel('评论', { exact: true })
  const comment = (at: number) => a.cards.nth(at).getByRole('button', { name: /评论/ }).click()
  await comment(0)
  await line.fill('这件留两件')
  // A click beside the line leaves it without sending, so the words stay behind as a draft for the
  // first post.
  await a.page.mouse.click(200, 100)
  await comment(1)
  await expect(line).toHaveValue('')
  await a.page.mouse.click(200, 100)
  await comment(0)
  // Coming back to the first post brings its draft again, so drafts are kept for each post and
  // aren't thrown away when another one is opened.
  await expect(line).toHaveValue('这件留两件')
})
