/*
 * Signs people in, signs pages and sends messages through the providers while a played WeChat
 * answers them. Its settings go into the environment before the account and the site are
 * connected, because connecting reads them. Tests steer it through `played`: they change the
 * person, take tokens back and read what was asked and sent. Only the person is put back before
 * each test; counts and messages run on, so another test that asks for a ticket or sends a message
 * would change what is expected here.
 */
import { createHash } from 'node:crypto'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playWechat } from '../../tests/wechat'
import { minute, moveClock } from '../clock'
import { settings } from '../settings'
import { wechatProof } from './wechat'
import { connectWechatAccount, pageText, wechatTemplate, type SharedTokens } from './wechatAccount'
import { connectWechatSite, type WechatSignIn } from './wechatSignIn'

const home = 'https://velvora.example'
const back = `${home}/outside/wechat/return`
const played = await playWechat(home)
settings.publicUrl = home
Object.assign(process.env, played.settings)
const account = connectWechatAccount()!
const site = connectWechatSite()!

const fresh = { ...played.person }
// Written back into the same object, since the played WeChat looks at that one; a new object in
// its place would not do.
beforeEach(() => void Object.assign(played.person, fresh))
afterEach(() => {
  vi.unstubAllEnvs()
  // `splice(0)` empties the list while reading it, so a fault fails its own test and not the next
  // ones too.
  expect(played.faults.splice(0)).toEqual([])
})
afterAll(() => played.stop())

/** Keeps each token until it is dropped. */
function newTokens(): SharedTokens {
  // How long a token holds is ignored here: only `drop` makes `get` fetch again.
  const kept = new Map<string, string>()
  return {
    async get(name, fetchNew) {
      if (!kept.has(name)) kept.set(name, (await fetchNew()).value)
      return kept.get(name)!
    },
    async drop(name, value) {
      // Compared first, so that a late drop of an old token leaves a newer one under the same name
      // alone.
      if (kept.get(name) === value) kept.delete(name)
    },
  }
}

/** A browser goes to WeChat and comes back with a code. */
async function codeBy(address: string) {
  // The redirect leads to the shop's address, which nobody plays. Its `location` already holds the
  // code, so it isn't followed.
  const reply = await fetch(address, { redirect: 'manual' })
  const to = new URL(reply.headers.get('location') ?? '')
  expect(to.href).toMatch(`${back}?code=`)
  expect(to.searchParams.get('state')).toBe('state-1')
  return to.searchParams.get('code')!
}
const comeBack = async (by: WechatSignIn) => codeBy(by.askAddress(back, 'state-1'))

test('one person is the same in WeChat and on a computer, with an id for each app', async () => {
  expect(account.askAddress(back, 's')).toMatch(/#wechat_redirect$/)
  const inWechat = await account.personOf(await comeBack(account))
  const onComputer = await site.personOf(await comeBack(site))
  expect(inWechat).toMatchObject({
    unionId: 'union-anna',
    nickName: '安娜',
    avatarUrl: 'https://thirdwx.qlogo.cn/mmopen/a/132',
  })
  expect(onComputer!.unionId).toBe(inWechat!.unionId)
  // An `openId` counts for one app alone, so the two differ although the person is the same.
  expect([onComputer!.appId, onComputer!.openId]).not.toContain(inWechat!.openId)
  // For payments nobody is asked, and only the id is told.
  const quietly = await codeBy(account.quietAddress(back, 'state-1'))
  expect(await account.openIdOf(quietly)).toBe(inWechat!.openId)
})

test('apps that aren’t bound together tell no common id, and a snapshot is nobody', async () => {
  played.person.isBound = false
  expect((await account.personOf(await comeBack(account)))!.unionId).toBe('')
  // `grantOf` gives nothing for a snapshot, so `personOf` ends before it asks for a name.
  played.person.isSnapshot = true
  expect(await account.personOf(await comeBack(account))).toBeUndefined()
})

test('a code counts once, for its own app and for five minutes', async () => {
  const code = await comeBack(account)
  // The refusal to the wrong app doesn't use the code up: the account can still take it in the
  // next step.
  await expect(site.personOf(code)).rejects.toThrow('40029')
  await account.personOf(code)
  await expect(account.personOf(code)).rejects.toThrow('40163')
  const late = await comeBack(account)
  moveClock(6 * minute)
  // One promise serves both expectations, so they look at the same refusal and the code is handed
  // in once.
  const refusal = account.personOf(late)
  await expect(refusal).rejects.toThrow('40029')
  await expect(refusal).rejects.not.toThrow(played.settings.WECHAT_APP_SECRET)
})

test('a page is signed for the address that WeChat’s browser holds for it', async () => {
  const example = pageText(
    'sM4AOVdWfPE4DxkXGEs8VMCPGGVi4C3VM0P37wVUCFvkVAy_90u5h9nbSlYy3-Sl-HhTdfl2fzFy1AOcHKP7qg',
    'Wm3WZYTPz0wzccnW',
    1414587457,
    'http://mp.weixin.qq.com?params=value#top',
  )
  // The hash fits only if `pageText` cuts off "#top" and leaves the rest of the address as it is.
  expect(createHash('sha1').update(example).digest('hex')).toBe(
    '0f9de62fce790f9a083d5c99e95740ceb90c27ed',
  )
  const tokens = newTokens()
  const page = `${home}/pages/shopMall/index?from=singlemessage&isappinstalled=0`
  const signature = (await account.signPage(tokens, `${page}#top`))!
  expect(await played.checks(signature, page)).toBe('config:ok')
  expect(await played.checks(signature, `${home}/`)).toBe('config:invalid signature')
  // Tickets are scarce.
  await account.signPage(tokens, `${home}/`)
  // Both signatures used the ticket kept in `tokens`; with new tokens for the second page the
  // count would be 2.
  expect(played.asked['/cgi-bin/ticket/getticket']).toBe(1)
  // A host that merely begins like ours, another scheme and an address that can't be parsed: none
  // has our origin.
  for (const foreign of ['https://velvora.example.evil.example/', 'http://velvora.example/', ''])
    expect(await account.signPage(tokens, foreign)).toBeUndefined()
})

test('a message reaches who follows the account, also after WeChat has taken a token back', async () => {
  const tokens = newTokens()
  const template = wechatTemplate('WECHAT_ORDER_TEMPLATE')!
  const { openId } = (await account.personOf(await comeBack(account)))!
  const send = (id: string) =>
    account.send(tokens, template, {
      id,
      openId,
      url: `${home}/pages/shopMall/order/orderinfo?id=1`,
      facts: {
        title: '新订单'.repeat(10),
        text: '羊毛大衣\r\n 红色\n',
        time: '2027-01-02 09:00:00',
        number: '1',
      },
    })
  expect(await send('1')).toEqual({ state: 'refused' })
  played.follow()
  // The same id may go again, since the refused message was never kept.
  expect(await send('1')).toEqual({ state: 'sent' })
  played.forgetToken()
  // The kept token is refused now, so `withToken` drops it, fetches another and sends once more.
  expect(await send('2')).toEqual({ state: 'sent' })
  expect([...played.messages.keys()]).toEqual(['1', '2'])
  // The title has 30 characters and is cut to 20: six times three and two more. In the text, the
  // line break with its space becomes one space.
  expect(played.messages.get('2')!.data).toEqual({
    thing1: { value: '新订单新订单新订单新订单新订单新订单新订' },
    thing2: { value: '羊毛大衣 红色' },
    time3: { value: '2027-01-02 09:00:00' },
  })
  played.forgetToken()
  played.demands.isAddressUnknown = true
  // `unsent` and not `refused`: the message can go out once the setting is mended.
  expect(await send('3')).toEqual({
    state: 'unsent',
    trouble: expect.stringContaining('IP白名单'),
  })
})

test('without settings nothing is connected, with wrong ones the server doesn’t start', () => {
  vi.stubEnv('WECHAT_SITE_SECRET', '')
  // One setting of the two is a mistake and throws; none at all means that the site isn't wanted.
  expect(connectWechatSite).toThrow('缺少 WECHAT_SITE_SECRET。')
  vi.stubEnv('WECHAT_SITE_ID', '')
  expect(connectWechatSite()).toBeUndefined()

  expect(wechatProof()).toBeUndefined()
  vi.stubEnv('WECHAT_PROOF', 'MP_verify_abc.txt:abc')
  expect(wechatProof()).toEqual({ name: 'MP_verify_abc.txt', content: 'abc' })
  vi.stubEnv('WECHAT_PROOF', '../index.html:abc')
  expect(wechatProof).toThrow('WECHAT_PROOF 应为')

  // In turn: no colon, nothing after it, a field without a fact, a fact that doesn't exist beside
  // a good one, and a field without a name.
  for (const wrong of ['id', 'id:', 'id:thing1', 'id:thing1=title,thing2=price', 'id:=title']) {
    vi.stubEnv('WECHAT_ORDER_TEMPLATE', wrong)
    expect(() => wechatTemplate('WECHAT_ORDER_TEMPLATE'), wrong).toThrow('应为模板ID')
  }
  vi.stubEnv('WECHAT_APP_ID', '')
  // The template is still a wrong one here, but the missing account setting is found before it is
  // parsed.
  expect(() => wechatTemplate('WECHAT_ORDER_TEMPLATE')).toThrow('缺少 WECHAT_APP_ID')
})
