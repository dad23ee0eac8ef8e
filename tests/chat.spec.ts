/*
 * Plays whole conversations through real pages, several people at once, and compares what stands
 * on their screens. A test makes its people with `peopleAt`, opens their phones with `userOf`, and
 * then mixes two ways in: taps for what is being tested, and direct requests for what has to be
 * there beforehand or happens behind a page's back. `write` returns as soon as the button is
 * clicked, so whatever depends on a message first waits for `said`, which reads the screen that
 * isn't inert and so leaves out rooms lying beneath. Connections are cut by setting the browser
 * context offline, by aborting single requests, or by a line that dies silently. Listeners and
 * routes are set before the action that triggers them, since an event that has passed can't be
 * waited for.
 */
import { expect, type Page, type Route } from '@playwright/test'
import { WebSocket } from 'ws'
import { test } from './journey'
import { lineTo } from './line'
import { peopleAt } from './people'
import { listening, userOf } from './phones'
import { choose, picture } from './pictures'
import { ordered, payFromWallet, ship } from './trading'

/**
 * Derived from `userOf`, so that the helpers here follow whatever it returns.
 */
type User = Awaited<ReturnType<typeof userOf>>

/** The texts of the room, as they stand below each other. */
const said = ({ page }: Pick<User, 'page'>) => page.locator('.screen:not([inert]) .rich-text')

/**
 * Takes anything with a `page`, so it serves a bare tab as well as a user. The exact names keep
 * out labels and buttons that merely contain these words.
 */
async function write({ page }: { page: Page }, text: string) {
  await page.getByLabel('消息', { exact: true }).fill(text)
  await page.getByRole('button', { name: '发送', exact: true }).click()
}

// The count of texts is the thread through this test: the notice of joining makes 1, the two
// greetings 3, six more while cleo is offline 9, and cleo's late one 10.
test('three phones write in a group, one of them loses its connection: all show the same', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, cleo } = await peopleAt(baseURL!)({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
  })
  const [a, b, c] = await Promise.all([anna, ben, cleo].map((one) => userOf(browser, one)))
  // Elements taken from a mapped array may be undefined to the type checker; this narrows them for
  // the rest of the test.
  if (!a || !b || !c) return
  // Takes pictures when SHOTS names a folder. Otherwise it yields a value that isn't a promise,
  // which `await` accepts just as well.
  const shot = (page: Page, name: string) =>
    process.env.SHOTS && page.screenshot({ path: `${process.env.SHOTS}/${name}.png` })

  await a.page.goto('/pages/chat/grouplist')
  await expect(a.top).toContainText('点击右上角【发起群聊】')
  await shot(a.page, 'none')
  await a.tap('发起群聊')
  await a.page.getByRole('button', { name: '添加通讯录粉丝' }).click()
  await a.top.getByRole('checkbox', { name: '全选新粉丝' }).click()
  // The 2 are ben and cleo, who both follow anna. Asking for `expanded: false` finds the section
  // while it is folded, so the click unfolds it.
  await a.top.getByRole('button', { name: /新粉丝（2）/, expanded: false }).click()
  await shot(a.page, 'chooser')
  await a.tap('完成')
  await a.top.getByRole('button', { name: /anna的群聊/ }).click()
  // An array given to `toHaveText` checks number, order and wording together, and waits until they
  // fit. Here it also ensures that the room is open before its address is read.
  await expect(said(a)).toHaveText(['ben、cleo加入了群聊'])
  const address = a.page.url()
  await Promise.all([b, c].map(({ page }) => page.goto(address)))
  await Promise.all([b, c].map((one) => expect(said(one)).toHaveCount(1)))

  await write(a, '[耶]<b>今晚</b>上新')
  // The click on the button must not take the focus from the field, or the keyboard of a phone
  // would fold away between two messages.
  await expect(a.top.getByLabel('消息', { exact: true })).toBeFocused()
  await write(b, '好的')
  // Cleo has to hold both greetings before the connection goes; otherwise the count of 4 further
  // down would mean something else.
  await expect(said(c)).toHaveCount(3)
  await c.page.context().setOffline(true)
  await write(c, '[耶]隧道里写的')
  // The text stands in the room at once and is marked as being sent for as long as nothing has
  // confirmed it.
  await expect(c.top.getByRole('status', { name: '发送中' })).toBeVisible()
  // Awaited one by one, so the two take turns while cleo hears none of it.
  for (const text of ['一', '二', '三']) {
    await write(a, `a${text}`)
    await write(b, `b${text}`)
  }
  await expect(said(a)).toHaveCount(9)
  // Three from before and cleo's own waiting one; the six from anna and ben are missing.
  await expect(said(c)).toHaveCount(4)
  await shot(c.page, 'offline')
  await c.page.context().setOffline(false)
  // `allTextContents` reads once without waiting, so the tenth message must be there before the
  // list is taken as the measure for the others.
  await expect(said(a)).toHaveCount(10)
  const all = await said(a).allTextContents()
  // `toContain` on an array asks for an equal element. The tags are therefore shown as plain text,
  // and the emoji's code has gone from the text.
  expect(all).toContain('<b>今晚</b>上新')
  await expect(said(b)).toHaveText(all)
  // Cleo's page had its own message before the six that it missed, and still has to end in the
  // same order as anna's.
  await expect(said(c)).toHaveText(all)
  await expect(c.top.getByRole('status', { name: '发送中' })).toHaveCount(0)
  await shot(a.page, 'room')

  // The messages are read by now.
  await a.page.goto('/pages/chat/grouplist')
  // The row's preview is the last message. It is cleo's, though it was written before the six
  // others, and its emoji is a picture here too.
  const row = a.top.getByRole('button', { name: /anna的群聊/ })
  await expect(row).toContainText('cleo:隧道里写的')
  await expect(row.locator('[src*="/emoji/"]')).toBeVisible()
  await shot(a.page, 'list')
})

// Fills a talk with a hundred numbered messages, so that a text tells its own place, then reads
// upwards from the newest.
test('older messages arrive above what is being read, without a jump', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const talk = await anna.post('/api/chatApi/doGetChatObject', { needContactId: ben.id })
  const { chatObjectId } = talk.data
  const address = `${baseURL!.replace('http', 'ws')}/websocket/sk${anna.id}`
  const socket = new WebSocket(address, ['velvora', anna.user.token])
  // The first frame shows that the server has taken the connection; sending starts after it.
  await new Promise((greeted) => socket.once('message', greeted))
  for (let n = 1; n <= 100; n++)
    socket.send(
      JSON.stringify({ jsonType: 1, messageType: 1, chatObjectId, key: n, message: `第${n}条` }),
    )
  const { page } = await userOf(browser, ben)
  // Asks for the id of the last entry in the list that ben gets. It is undefined while the list is
  // empty, which lets the poll go on.
  const asked = async () =>
    (await ben.get('/api/chatApi/doGetChatMessages', { chatObjectId })).data.list.at(-1)?.id
  // The page must open on the finished talk. Were messages still coming in, they would move the
  // list by themselves and spoil the measurement below.
  await expect.poll(asked).toBe('100')
  await page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  // The room opens at its newest end.
  await expect(page.getByText('第100条', { exact: true })).toBeInViewport()
  const list = page.getByRole('log')
  const read = page.getByText('第72条', { exact: true })
  // Scrolling up to the 72nd is what makes the page fetch older messages. Its position is taken
  // right after, before they arrive above it.
  await read.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const before = await read.boundingBox()
  // The 41st being attached shows that older messages are in; measured earlier, the position would
  // prove nothing.
  await expect(page.getByText('第41条', { exact: true })).toBeAttached()
  // Less than two pixels leaves room for rounding, but not for the height of a message.
  expect(Math.abs((await read.boundingBox())!.y - before!.y)).toBeLessThan(2)
  // Scrolls and reads in one step, and is called again by the poll: as older messages come in, the
  // next call goes up to the new end, until the first text is 第1条.
  const first = () =>
    list.evaluate((box) => {
      // The offset is negative because this list counts its scrolling from the bottom. Asking for
      // the full height overshoots, and the browser stops at the end.
      box.scrollTo({ top: -box.scrollHeight })
      return box.querySelector('.rich-text')?.textContent
    })
  await expect.poll(first, { intervals: [100] }).toBe('第1条')
  await expect(page.getByText('第1条', { exact: true })).toBeInViewport()
  // Messages far from there have left the page.
  const texts = await page.locator('.rich-text').allTextContents()
  // Any length will do, but the texts must run from 1 without a gap or a repeat: three of them
  // have to be 第1条, 第2条, 第3条.
  expect(texts).toEqual(texts.map((_, n) => `第${n + 1}条`))
  // Said in one go, they bear one time.
  await expect(list.getByText(/^(今天|昨天) /)).toHaveCount(1)
  socket.close()
})

// Goes through both kinds of room, the group found by its team and the talk found by the other
// person, and loses the first request that either needs to open.
test('a room opens by itself though its first question was lost', async ({ browser, baseURL }) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: { follows: ['anna'] } })
  const { data } = await anna.postJson('/api/teamChatApi/addTeamChat', { list: [ben.id] })
  for (const [address, question] of [
    [`safegroupchat?id=${data.teamId}`, 'doGetTeamChat?*'],
    [`groupchat?id=${anna.id}`, 'doGetChatObject'],
  ]) {
    const { page, top } = await userOf(browser, ben)
    // Waits for a frame and not just for the socket, so the connection is known to be in use.
    const connected = page
      .waitForEvent('websocket')
      .then((line) => line.waitForEvent('framereceived'))
    // So that no new connection reminds it.
    const lose = (route: Route) => connected.then(() => route.abort())
    // With `times: 1` the route steps aside after one request, so a second question gets its
    // answer. The page isn't reloaded, so it has to ask again by itself.
    await page.route(`**/${question}`, lose, { times: 1 })
    await page.goto(`/pages/chat/${address}`)
    await expect(top.getByLabel('消息', { exact: true })).toBeVisible()
  }
})

// Ben and cleo stay in the room while anna changes the group from its settings; what they see has
// to change without a reload.
test('who is muted or taken out of a group while being there hears it at once', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben, cleo } = await peopleAt(baseURL!)({
    anna: {},
    ben: { follows: ['anna'] },
    cleo: { follows: ['anna'] },
  })
  const fans = { list: [ben.id, cleo.id] }
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', fans)).data
  const [a, b, c] = await Promise.all([anna, ben, cleo].map((one) => userOf(browser, one)))
  if (!a || !b || !c) return
  for (const { page } of [b, c]) await page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  // The notice of joining shows that both rooms have loaded, so what follows reaches them as news.
  await Promise.all([b, c].map((one) => expect(said(one)).toHaveCount(1)))

  await a.page.goto(`/pages/chat/groupset?id=${teamId}`)
  await a.tap('禁言成员')
  await a.top.getByRole('checkbox', { name: 'ben' }).click()
  await a.tap('保存')
  // The muting arrives as a new placeholder in the field, which still takes text and can be sent
  // from.
  await expect(b.page.getByPlaceholder('您已被禁言')).toBeVisible()
  await write(b, '还能说吗')
  // `getByText` doesn't look at placeholders, so this is a separate message that answers the
  // attempt.
  await expect(b.page.getByText('您已被禁言')).toBeVisible()

  await a.tap('移除')
  await a.top.getByRole('checkbox', { name: 'cleo' }).click()
  await a.tap('完成')
  await a.page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  // Cleo did nothing to cause this dialog. Its button leads out of the room to the list of groups,
  // which is empty again.
  await c.page
    .getByRole('alertdialog')
    .filter({ hasText: '您已被移出群聊' })
    .getByRole('button')
    .click()
  await expect(c.top).toContainText('点击右上角【发起群聊】')
  // What says that it is done closes by itself, and would take along what is opened meanwhile.
  await expect(a.page).not.toHaveURL(/teamUserDel/)
  await a.page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  await write(a, '只剩我们')
  // The exact list shows two things: ben's attempt while muted left no text behind, and neither
  // did cleo's removal.
  await expect(said(b)).toHaveText(['ben、cleo加入了群聊', '只剩我们'])

  // The chat doesn't disturb somebody who is busy elsewhere.
  await b.tap('店铺')
  await expect(b.shopName).toHaveText('anna')
  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: ben.id })
  // That nothing appears can't be waited for as an event, so the dialog gets half a second in
  // which it could have come.
  await b.page.waitForTimeout(500)
  await expect(b.page.getByRole('alertdialog')).toHaveCount(0)
  await b.page.goBack()
  await expect(b.top).toContainText('您不在该聊天中')
  await expect(b.page.getByLabel('消息', { exact: true })).toHaveCount(0)
})

// Dora can spend 900, so that she is able to pay the order from her wallet. Ben never opens a
// phone; he is there to be a second receiver of the message to all.
test('a notice leads each side to its own order, and a message to all fans brings answers', async ({
  browser,
  baseURL,
}) => {
  const { anna, dora, ben } = await peopleAt(baseURL!)({
    anna: { products: 1 },
    dora: { follows: ['anna'], canSpend: 900 },
    ben: { follows: ['anna'] },
  })
  const [a, d] = await Promise.all([anna, dora].map((one) => userOf(browser, one)))
  if (!a || !d) return
  await a.page.goto('/')
  // The shop has to be loaded before the order is made, so that the count on the button arrives
  // while the page is open.
  await expect(a.cards).toHaveCount(1)
  const orderId = await ordered(dora, anna)
  await payFromWallet(dora, orderId)
  const messages = a.top.getByRole('button', { name: '消息', exact: true })
  await expect(messages).toContainText('1')
  await messages.click()
  await a.top.getByRole('button', { name: /订单消息/ }).click()
  await a.top.getByRole('button', { name: new RegExp(orderId) }).click()
  // The seller's notice leads to `orderinfoSell`. The buyer's check below asks for `orderinfo?`,
  // question mark included, which the seller's address wouldn't match.
  await expect(a.page).toHaveURL(/orderinfoSell/)
  // Shipping is what gives dora a notice of her own about the same order.
  await ship(anna, orderId)
  await d.page.goto('/pages/chat/messageOrder')
  await d.top.getByRole('button', { name: new RegExp(orderId) }).click()
  await expect(d.page).toHaveURL(/orderinfo\?/)

  await a.page.goto('/pages/chat/massMessage')
  await a.top.getByLabel('群发内容').fill('今晚上新')
  await a.tap('选择粉丝')
  await a.tap('全选')
  await a.tap('保存')
  // A double click stands for an impatient finger; the message must still go out once, as dora's
  // and ben's talks show below.
  await a.top.getByRole('button', { name: '发送', exact: true }).dblclick()
  await expect(a.page.getByText('发送成功')).toBeVisible()
  // The form leaves by itself after a success.
  await expect(a.page).not.toHaveURL(/massMessage/)
  await d.page.goto('/pages/chat/chatList')
  await d.top.getByRole('button', { name: /anna/ }).click()
  await expect(said(d)).toHaveText(['今晚上新'])
  // Ben's side is asked for directly. One entry means that the message reached him as well, and
  // not twice.
  const talk = await ben.post('/api/chatApi/doGetChatObject', { needContactId: anna.id })
  expect(talk.data.list).toHaveLength(1)

  // These three are begun without `await`, because the events they wait for happen during the
  // `goto` that follows.
  const socket = a.page.waitForEvent('websocket')
  const greeted = socket.then((one) => one.waitForEvent('framereceived'))
  const heard = listening(a.page)
  await a.page.goto('/')
  // Dora writes only when the connection has spoken and the page listens, so that her message
  // arrives live and raises a banner.
  await Promise.all([greeted, heard])
  await write(d, '留一件给我')
  const banner = a.page.getByRole('status').filter({ hasText: '留一件给我' })
  await banner.click()
  // The banner opens the talk with its history: the message to all stands first, dora's answer
  // last.
  await expect(said(a).first()).toHaveText('今晚上新')
  await expect(said(a).last()).toHaveText('留一件给我')
})

// Ben stays on the start page throughout, so the badge has to change by what the connection
// brings.
test('a badge follows somebody into a group, and out of it with all that waited there', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: { follows: ['anna'] } })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  // Prepared ahead of the `goto`, so neither the socket nor its first frame is missed.
  const socket = b.page.waitForEvent('websocket')
  const greeted = socket.then((one) => one.waitForEvent('framereceived'))
  const heard = listening(b.page)
  await b.page.goto('/')
  await Promise.all([greeted, heard])
  const badge = b.top.getByRole('button', { name: '消息', exact: true }).locator('.badge')
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list: [ben.id] })).data
  await a.page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  await write(a, '今晚上新')
  // That somebody joined is no news.
  await expect(badge).toHaveText('1')
  await anna.post('/api/teamApi/teamMembersDeleted', { teamId, deletedUserIds: ben.id })
  // The badge has to vanish as an element; one that reads 0 would fail here.
  await expect(badge).toHaveCount(0)
})

// Coming back online makes the page ask for what it missed. That question is the one that gets
// lost, so a single attempt isn't enough.
test('what was said without a connection comes, though the first question for it is lost', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: { follows: ['anna'] } })
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list: [ben.id] })).data
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  for (const { page } of [a, b]) await page.goto(`/pages/chat/safegroupchat?id=${teamId}`)
  await expect(said(b)).toHaveCount(1)
  await b.page.context().setOffline(true)
  await write(a, '隧道里没听到的')
  await expect(said(a)).toHaveCount(2)
  // Listens before the connection returns, since the failing request may follow at once.
  const lost = b.page.waitForEvent('requestfailed', (one) => /doGetChatMessages/.test(one.url()))
  await b.page.route('**/doGetChatMessages*', (route) => route.abort(), { times: 1 })
  await b.page.context().setOffline(false)
  // Shows that the question was really asked and lost; the text below must then come by another
  // one.
  await lost
  await expect(said(b).last()).toHaveText('隧道里没听到的')
})

// Two things outlive the closed tab: a message that was sent but not delivered, and a draft that
// was still in the field.
test('what was written without a connection goes out when the app is opened again', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  // The context is the phone. Its storage and its offline state are shared by its tabs and last
  // when one of them is closed.
  const phone = a.page.context()
  const room = `/pages/chat/groupchat?id=${ben.id}`
  await b.page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  await a.page.goto(room)
  await write(a, '到了吗')
  // A first message that arrives shows that the connection works before it is cut.
  await expect(said(b)).toHaveText(['到了吗'])
  await phone.setOffline(true)
  await write(a, '我在电梯里')
  // Filled in but not sent: this must come back as a draft and not go out.
  await a.page.getByLabel('消息', { exact: true }).fill('马上就')
  // Closed while still offline, so the message can't leave from this tab any more.
  await a.page.close()
  await phone.setOffline(false)

  // Two tabs both know of it, and it is said once.
  const [page, other] = [await phone.newPage(), await phone.newPage()]
  // Both tabs start together and find the same waiting message. Ben's exact list of two would show
  // a second copy.
  await Promise.all([page, other].map((tab) => tab.goto('/')))
  await expect(said(b)).toHaveText(['到了吗', '我在电梯里'])
  await page.goto(room)
  await expect(page.getByLabel('消息', { exact: true })).toHaveValue('马上就')
  await expect(said({ page })).toHaveText(['到了吗', '我在电梯里'])
  // Signing out in one tab has to reach the other and take the stored draft along.
  await other.goto('/pages/shopMall/person/setting')
  await other.getByText('退出登录').click()
  await other.getByRole('button', { name: '确定' }).click()
  await expect(page).toHaveURL(/login/)
  // Read once, without retrying; the move to the login page above is what it waits for.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('马上就')
})

// Unlike the case before, no page is loaded after the connection returns: the second tab was open
// all the time and has to take over the message of the closed one.
test('what a closed tab had written without a connection goes out from the one that is left', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  const phone = a.page.context()
  const left = await phone.newPage()
  await b.page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  await a.page.goto(`/pages/chat/groupchat?id=${ben.id}`)
  await write(a, '到了吗')
  await left.goto(`/pages/chat/groupchat?id=${ben.id}`)
  // The second tab must have the room loaded before the phone goes offline, since it couldn't
  // fetch it afterwards.
  await expect(said({ page: left })).toHaveText(['到了吗'])
  await phone.setOffline(true)
  await write(a, '我在电梯里')
  await a.page.close()
  await phone.setOffline(false)
  for (const page of [b.page, left])
    await expect(said({ page })).toHaveText(['到了吗', '我在电梯里'])
})

// Going offline is something a browser notices; here the line falls silent instead, and the page
// has to find out by waiting in vain for an answer.
test('a line that died without a word is noticed by who writes, and by who looks again', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  // Anna's page goes through this line while ben connects directly, so its death touches one side.
  const line = await lineTo(baseURL!)
  // Installed before the page loads, so that the timers of the app run on this clock from the
  // start.
  await a.page.clock.install()
  /** Longer than a phone waits for an answer. */
  const longEnough = () => a.page.clock.runFor(11_000)
  await a.page.goto(`${line.origin}/pages/chat/groupchat?id=${ben.id}`)
  await b.page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  await write(a, '到了吗')
  await expect(said(b)).toHaveText(['到了吗'])

  line.die()
  // The message goes into the dead line. When the time for an answer has run out, it has to be
  // sent again, and ben must see it once.
  await write(a, '我在电梯里')
  await longEnough()
  await expect(said(b)).toHaveText(['到了吗', '我在电梯里'])
  await expect(a.top.getByRole('status', { name: '发送中' })).toHaveCount(0)

  line.die()
  await write(b, '刚到')
  // Anna writes nothing this time, so nothing of hers is waiting for an answer. The event stands
  // for looking at the app again, which has to start the check.
  await a.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await longEnough()
  await expect(said(a).last()).toHaveText('刚到')
  line.close()
})

// The people checked change like this: ben and cleo from the server, dora by hand, then ben
// leaves. Cleo and dora must remain.
test('who is muted stays so, also where the list came late and one of them has left', async ({
  browser,
  baseURL,
}) => {
  const follows = ['anna']
  const { anna, ben, cleo, dora } = await peopleAt(baseURL!)({
    anna: {},
    ben: { follows },
    cleo: { follows },
    dora: { follows },
  })
  const fans = { list: [ben.id, cleo.id, dora.id] }
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', fans)).data
  // Mutes ben and cleo beforehand, so the page has to start with their boxes checked.
  await anna.postJson('/api/teamChatApi/updateTeamChat', { teamId, list: [ben.id, cleo.id] })
  const { page, top, tap } = await userOf(browser, anna)
  // Loses the first request for the list, so that the people arrive by the reload button, after
  // the page has opened.
  await page.route('**/doGetTeamPeopleList*', (route) => route.abort(), { times: 1 })
  await page.goto(`/pages/chat/groupuser?id=${teamId}&type=muted`)
  await tap('重新加载')
  const checked = top.getByRole('checkbox', { checked: true })
  // Waits for both checks to be in place; dora's click then adds to them and doesn't replace them.
  await expect(checked).toHaveCount(2)
  await top.getByRole('checkbox', { name: 'dora' }).click()
  await ben.post('/api/teamApi/exitTeam', { teamId })
  await tap('保存')
  // The first save meets a list that has changed, and a dialog says so. Once it is closed, ben is
  // gone and two checks are left, so the second save goes through.
  await page.getByRole('alertdialog').getByRole('button').click()
  await expect(checked).toHaveCount(2)
  await tap('保存')
  await expect(page).not.toHaveURL(/groupuser/)
  const asked = { teamId, isDelete: '0', queryName: '' } as const
  const { list } = (await anna.get('/api/teamApi/doGetTeamPeopleList', asked)).data
  // `gag` is falsy for those who are muted, hence the negation.
  const muted = list.filter(({ gag }) => !gag).map(({ userId }) => userId)
  // The order of the people doesn't matter, so both sides are sorted before they are compared.
  expect(muted.toSorted()).toEqual([cleo.id, dora.id].toSorted())
})

test('a group whose muting was done without an answer is shown as muted', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const { teamId } = (await anna.postJson('/api/teamChatApi/addTeamChat', { list: [] })).data
  const { page, top } = await userOf(browser, anna)
  await page.goto(`/pages/chat/groupset?id=${teamId}`)
  // Lets the request reach the server and then drops its answer: the change is made, but the page
  // sees a failure.
  const cut = (route: Route) => route.fetch().then(() => route.abort())
  await page.route('**/updateTeamChatNoTalking*', cut, { times: 1 })
  const mute = top.getByRole('switch', { name: '禁言整群' })
  await mute.click()
  await expect(page.getByText('网络连接失败，请稍后重试')).toBeVisible()
  await expect(page.getByText('加载中')).toBeHidden()
  // Despite the error shown, the switch has to agree with what the server did, not with the failed
  // request.
  await expect(mute).toBeChecked()
})

// Anna opens another page over the talk and comes back to it by a banner, so the same talk lies
// there twice. The lower one mustn't announce what the upper one shows.
test('a talk that is open twice shows no banner over itself', async ({ browser, baseURL }) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  await a.page.clock.install()
  const hears = listening(a.page)
  await a.page.goto(`/pages/chat/groupchat?id=${ben.id}`)
  await hears
  await b.page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  await a.tap('投诉')
  const banner = a.page.getByRole('status').filter({ hasText: 'ben' })
  await write(b, '在吗')
  // Over the complaint page the banner is right, as the talk is covered there. Tapping it opens
  // the talk a second time.
  await banner.click()
  await expect(said(a)).toHaveText(['在吗'])
  await expect(banner).toBeHidden()
  // After a banner a talk stays quiet for half a minute; so long a silence also renews the line.
  await a.page.clock.fastForward(31_000)
  // Real time, which the faked clock doesn't replace: the renewed connection needs it to come up.
  await a.page.waitForTimeout(1500)
  await write(b, '还有吗')
  await expect(said(a)).toHaveText(['在吗', '还有吗'])
  await a.page.waitForTimeout(500)
  // Read once on purpose. `toHaveCount(0)` would keep trying, and so also pass for a banner that
  // shows and then goes away.
  expect(await banner.count()).toBe(0)
})

// Finishes the choice without choosing anybody; the group must still be founded and appear in
// anna's list.
test('a group begins with its owner alone, and is no news to them', async ({
  browser,
  baseURL,
}) => {
  const { anna } = await peopleAt(baseURL!)({ anna: {} })
  const a = await userOf(browser, anna)
  await a.page.goto('/pages/chat/grouplist')
  await a.tap('发起群聊')
  await a.page.getByText('添加通讯录粉丝').click()
  await a.tap('完成')
  await expect(a.page.getByText('添加成功')).toBeVisible()
  await expect(a.top.getByRole('button', { name: /anna的群聊/ })).toBeVisible()
})

// Anna blocks ben for a single message at a time and answers in between, so the undelivered ones
// come to stand among delivered ones.
test('what wasn’t delivered stays where it was written, until it is taken away', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({
    anna: { follows: ['ben'] },
    ben: { follows: ['anna'] },
  })
  const [a, b] = await Promise.all([anna, ben].map((one) => userOf(browser, one)))
  if (!a || !b) return
  await a.page.goto(`/pages/chat/groupchat?id=${ben.id}`)
  await b.page.goto(`/pages/chat/groupchat?id=${anna.id}`)
  for (const [text, answer] of [
    ['在吗', '刚看到'],
    ['喂', '在的'],
  ] as const) {
    await anna.post('/api/friendsApi/addBlacklist', { friendId: ben.id })
    await write(b, text)
    // From the second round on there are two such marks, and Playwright refuses a check on a
    // locator that matches several elements; hence `last()`.
    await expect(b.top.getByText('未送达').last()).toBeVisible()
    await anna.post('/api/friendsApi/deleteBlacklist', { friendId: ben.id })
    await write(a, answer)
    await expect(said(b).last()).toHaveText(answer)
  }
  // Offline, ben gets a third kind of text, one that is still waiting. It has to line up behind
  // the others.
  await b.page.context().setOffline(true)
  await write(b, '要两件')
  await expect(said(b)).toHaveText(['在吗', '刚看到', '喂', '在的', '要两件'])
  await b.tap('删除')
  // Deleting removes the first undelivered text alone; the second one and the waiting one keep
  // their places.
  await expect(said(b)).toHaveText(['刚看到', '喂', '在的', '要两件'])
})

test('a photo that is refused keeps none of the others back', async ({ browser, baseURL }) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const { page, tap, top } = await userOf(browser, anna)
  await page.goto(`/pages/chat/groupchats?id=${ben.id}`)
  let sent = 0
  // A refusal arrives as an ordinary reply whose code tells of the failure, unlike the broken
  // connection in the next test.
  const refusal = { code: '0000001', msg: '图片无法读取', data: null }
  await page.route('**/chat/upload/uploadFile', (route) =>
    ++sent === 2 ? route.fulfill({ json: refusal }) : route.continue(),
  )
  await tap('更多')
  await choose(page, '图片', await Promise.all(['teal', 'tan', 'navy'].map(picture)))
  await expect(page.getByText('图片无法读取')).toBeVisible()
  await expect(top.getByRole('log').locator('img[src*="/media/"]')).toHaveCount(2)
})

test('photos whose connection broke go again, without being chosen anew', async ({
  browser,
  baseURL,
}) => {
  const { anna, ben } = await peopleAt(baseURL!)({ anna: {}, ben: {} })
  const { page, tap, top } = await userOf(browser, anna)
  await page.goto(`/pages/chat/groupchats?id=${ben.id}`)
  let broken = 0
  await page.route('**/chat/upload/uploadFile', (route) =>
    ++broken === 2 ? route.abort() : route.continue(),
  )
  await tap('更多')
  await choose(page, '图片', await Promise.all(['teal', 'tan', 'navy'].map(picture)))
  const question = page.getByRole('alertdialog', { name: '网络不给力，上传失败' })
  await question.getByRole('button', { name: '重新发送' }).click()
  await expect(top.getByRole('log').locator('img[src*="/media/"]')).toHaveCount(3)
})
