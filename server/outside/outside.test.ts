/*
 * Tests the outside pages over HTTP against a running test server, with domain functions called
 * directly where a state has to be set up or read. The tests share one server, one database and
 * one clock, which moveClock shifts for those that follow. The desk tests enter by password, keep
 * the cookie and send it back by hand.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { origin, db, people, moveClock } = await testServer()
/**
 * Loaded dynamically because static imports would run before testServer has finished.
 */
const { deskPassword } = await import('./desk/password')
const { onPaid, startPayment } = await import('../domain/wallet/payments')
const { applyForWithdrawal } = await import('../domain/wallet/withdrawals')
const { balanceOf, topUpWallet } = await import('../domain/wallet/wallet')

/**
 * Posts a form as the desk's own pages would, with a matching Origin that a test can override.
 * Redirects are not followed, so that location and set-cookie stay readable.
 */
const send = (path: string, fields: Record<string, string>, headers: Record<string, string> = {}) =>
  fetch(origin + path, {
    method: 'POST',
    body: new URLSearchParams(fields),
    headers: { Origin: origin, ...headers },
    redirect: 'manual',
  })

test('the desk opens only by its password, for its own pages, and shows words as words', async () => {
  const { anna } = await people({ anna: { account: { name: '<script>alert(1)</script>' } } })
  const content = '<img src=x onerror=alert(1)>'
  await anna.post('/api/friendsApi/complaintAlbum', { content, type: 3 })

  // Without a cookie the page must not give away the opinion that was just sent in.
  expect(await (await fetch(`${origin}/desk/opinions`)).text()).not.toContain('onerror')
  expect((await send('/desk/enter', { password: 'guess' })).status).toBe(401)
  const entered = await send('/desk/enter', { password: deskPassword() })
  // Keeps the name and value and cuts off the attributes, which a browser does not send back
  // either.
  const Cookie = entered.headers.get('set-cookie')!.split(';')[0]!
  const page = await (await fetch(`${origin}/desk/opinions`, { headers: { Cookie } })).text()
  // Proves that the opinion is on the page at all; without this the next check would pass on an
  // empty page.
  expect(page).toContain('&lt;img src=x onerror')
  expect(page).not.toMatch(/<img src=x|<script>alert/)

  const act = (headers: Record<string, string>) =>
    send('/desk/withdrawals/payOut', { id: '1' }, headers)
  // The cookie is valid here, so the foreign Origin alone must cause the refusal.
  expect((await act({ Cookie, Origin: 'https://elsewhere.example' })).status).toBe(403)
  expect((await act({})).headers.get('location')).toBeNull()
  // A redirect back to the page shows that the desk took the request; whether a withdrawal moved
  // is not checked here.
  expect((await act({ Cookie })).headers.get('location')).toBe('/desk/withdrawals')

  // A cookie that somebody kept is worth nothing any more.
  await send('/desk/leave', {}, { Cookie })
  expect((await act({ Cookie })).headers.get('location')).toBeNull()
})

test('the desk bears no guessing, and writes down who paid out what', async () => {
  const guess = (password: string) => send('/desk/enter', { password })
  // Sent at the same time, so the count of tries has to hold under parallel requests as well.
  const guesses = await Promise.all(Array.from({ length: 9 }, () => guess('guess')))
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(9)
  // The right password fails here because the tries are used up, not because of what was typed.
  expect((await guess(deskPassword())).status).toBe(401)
  // Sixteen minutes in milliseconds, after which the same password is let in.
  await moveClock(16 * 60_000)
  const Cookie = (await guess(deskPassword())).headers.get('set-cookie')!.split(';')[0]!

  const { anna } = await people({ anna: { account: { name: '安娜' }, balance: 50 } })
  const asked = { userId: anna.id, cents: 1250, openId: 'o1', wechatName: '' }
  const { id } = await applyForWithdrawal(db, asked)
  for (const step of ['begin', 'payOut'])
    await send(`/desk/withdrawals/${step}`, { id }, { Cookie })
  const records = await (await fetch(`${origin}/desk/records`, { headers: { Cookie } })).text()
  // The record holds the sentence that the action returned, with the 1250 cents written as 12.50.
  expect(records).toContain(`已确认到账：安娜 ${anna.phone}，￥12.50`)
})

test('an app gives its log when the desk has asked for it, and only then', async () => {
  const { anna } = await people({ anna: {} })
  const entered = await send('/desk/enter', { password: deskPassword() })
  const Cookie = entered.headers.get('set-cookie')!.split(';')[0]!
  const wanted = async () => (await anna.post('/api/log/doGetUserLogState')).data.isUpload
  const shown = async () => (await fetch(`${origin}/desk/logs`, { headers: { Cookie } })).text()

  // Nobody has asked yet, so this log must be dropped; the last line of the test looks for its
  // text.
  await anna.postJson('/api/log/uploadLog', { log: '没有人要' })
  expect(await wanted()).toBe('0')
  // The country code and the spaces are there on purpose: the desk must still find the account by
  // this phone.
  await send('/desk/logs/ask', { phone: `+86 ${anna.phone} ` }, { Cookie })
  expect(await wanted()).toBe('1')
  await anna.postJson('/api/log/uploadLog', { log: '请求错误 <b>' })
  // One upload uses up the request, so the app is not asked a second time.
  expect(await wanted()).toBe('0')
  const page = await shown()
  expect(page).toContain('请求错误 &lt;b&gt;')
  expect(page).not.toContain('没有人要')
})

test('the cashier books a payment before it tells the app, and once', async () => {
  const { anna } = await people({ anna: {} })
  // Says what a paid top-up does, so that a booking can be seen in the balance.
  onPaid('topUp', (tx, { userId, cents }) => topUpWallet(tx, userId, cents))
  const asked = { provider: 'alipay', purpose: 'topUp', refId: '1', userId: anna.id } as const
  const pay = async (choice: string) => {
    const order = await startPayment(db, { ...asked, cents: 1250 })
    const path = `/outside/cashier?provider=alipay&order=${order}`
    const answer = await (await send(path, { choice })).text()
    // Sends the same choice again for the same order. The balances below would be 2500 and 5000 if
    // the second one were booked too.
    if (choice !== 'cancel') await send(path, { choice })
    return answer
  }
  expect(await pay('cancel')).toContain('data-outcome="cancelled"')
  expect(await balanceOf(db, anna.id)).toBe(0)
  expect(await pay('pay')).toContain('data-outcome="done"')
  expect(await balanceOf(db, anna.id)).toBe(1250)
  // Here the page does not tell the app of any outcome, yet the money is booked: 1250 from before
  // and 1250 now make 2500.
  expect(await pay('untold')).not.toContain('data-outcome')
  expect(await balanceOf(db, anna.id)).toBe(2500)
})

test('a shared link leads to the post or the product that it names', async () => {
  const { seller } = await people({ seller: { posts: 1, products: 1 } })
  const opened = async (id: string) => {
    // In this link qr_qr stands where an & would, and the server has to find id and bindId all the
    // same.
    const link = `${origin}/static/share/?share=4qr_qrid=${id}qr_qrbindId=${seller.id}`
    const reply = await fetch(link, { redirect: 'manual' })
    return reply.headers.get('location')
  }
  const [post, product] = [seller.posts[0]!.id, seller.products[0]!.id]
  // Both links have the same form, so the server must tell from the id whether to open the post or
  // the product.
  expect(await opened(post)).toBe(`/pages/home/detail?in=${seller.id}&id=${post}`)
  expect(await opened(product)).toBe(
    `/pages/shopMall/cheap/pro_detail?in=${seller.id}&id=${product}`,
  )
})

test('a poster of what only some may see is drawn for its owner alone', async () => {
  const { anna, berta } = await people({ anna: { posts: 1 }, berta: { follows: ['anna'] } })
  const form = { type: 0, content: '只给老客', jurisdiction: '2' } as const
  const lists = { images: ['/media/a.jpg'], groupList: [], peopleList: [{ userId: berta.id }] }
  const made = await anna.postJson('/api/productAlbumApi/addProduct', { ...form, ...lists })
  const draw = async (productId: string, token = '') => {
    const address = `${origin}/api/shareApi/shareProduct?userId=${anna.id}&productId=${productId}`
    return (await fetch(address, { headers: { token } })).status
  }
  const own = made.data.productId
  // An ordinary post is drawn without a token, which shows that the 404 below comes from the
  // limits on the other one.
  expect(await draw(anna.posts[0]!.id)).toBe(200)
  expect(await draw(own)).toBe(404)
  // Even berta, whom peopleList names, gets the same 404 as a stranger.
  expect(await draw(own, berta.user.token)).toBe(404)
  expect(await draw(own, anna.user.token)).toBe(200)
})

test('an order is drawn with its amounts, and nothing else in their place', async () => {
  const draw = (total: string) => {
    const fields = { image: '', goods: '1194', total, freight: '0', code: 'P-1' }
    return fetch(`${origin}/api/shareApi/orderCard?${new URLSearchParams(fields)}`)
  }
  // The sound amount comes first, so that the 400 after it can be laid to the words in place of
  // the total.
  expect((await draw('1194')).headers.get('content-type')).toBe('image/jpeg')
  expect((await draw('加我微信')).status).toBe(400)
})

test('a paper that lies on the server is drawn into no picture that anybody may see', async () => {
  const { mediaFolder } = (await import('../settings')).settings
  const size = { width: 40, height: 40, channels: 3 as const }
  // A plain blue card, whose red is 0, makes it easy to tell from one pixel whether it was drawn.
  const card = await sharp({ create: { ...size, background: '#0000ff' } })
    .png()
    .toBuffer()
  const isDrawn = async (folder: string) => {
    await mkdir(join(mediaFolder, folder), { recursive: true })
    await writeFile(join(mediaFolder, folder, 'card.png'), card)
    const fields = { image: `/media/${folder}/card.png`, goods: '1', total: '1', freight: '0' }
    const reply = await fetch(`${origin}/api/shareApi/orderCard?${new URLSearchParams(fields)}`)
    // This point lies inside the square from 40 to 360 where the card's goods picture goes. The
    // bound of 50 leaves room for what JPEG does to the colour.
    const spot = { left: 200, top: 200, width: 1, height: 1 }
    const [red] = await sharp(await reply.arrayBuffer())
      .extract(spot)
      .raw()
      .toBuffer()
    return red! < 50
  }
  // The first folder shows that a stored picture does get drawn, so the false for papers means
  // something.
  expect([await isDrawn('2027-01'), await isDrawn('papers')]).toEqual([true, false])
})

test('a code takes as many letters as fit, of any script, and refuses more', async () => {
  const code = async (text: string) =>
    (await fetch(`${origin}/api/shareApi/downQRCODE?str=${encodeURIComponent(text)}`)).status
  // The measure is bytes, not letters: 货 takes three in UTF-8, so the four texts have 2700, 3000,
  // 2900 and 3000 bytes, and the limit lies between 2900 and 3000.
  const asked = ['货'.repeat(900), '货'.repeat(1000), 'x'.repeat(2900), 'x'.repeat(3000)].map(code)
  expect(await Promise.all(asked)).toEqual([200, 400, 200, 400])
})

test('a stream that was announced in WeChat shows in the album of its seller alone', async () => {
  const { anna, ben } = await people({ anna: {}, ben: {} })
  const announce = (token: string) =>
    fetch(`${origin}/outside/wechat/live`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', token },
      body: JSON.stringify({ isLive: true }),
    })
  // It is ben who asks in both cases, so the test sees the album as another user does, not just as
  // the seller.
  const stateOf = async (who: typeof anna) =>
    (await ben.get('/api/productAlbumApi/doGetUserAlbumTopInfo', { friendUserId: who.id })).data
      .liveState
  // An unknown token must be turned away, or anybody could announce a stream.
  expect((await announce('nobody')).ok).toBe(false)
  expect((await announce(anna.user.token!)).ok).toBe(true)
  // The state of ben stays '0', which shows that the announcement was tied to the token's owner.
  expect([await stateOf(anna), await stateOf(ben)]).toEqual(['1', '0'])
})
