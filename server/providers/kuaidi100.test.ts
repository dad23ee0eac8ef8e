/*
 * Tests the Kuaidi100 connection against a played service, with a small listener in the place of
 * our server. Parcels are followed through `service`, the played side then tells of them at the
 * listener, and what `read` makes of each notice gathers in `heard`. That list is emptied before
 * each test, and changed environment values are restored after each.
 */
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { playKuaidi100 } from '../../tests/kuaidi100'
import { playService } from '../../tests/playedService'
import { minute, moveClock } from '../clock'
import { settings } from '../settings'
import { connectKuaidi100, md5Of, stateOf, type TraceNotice } from './kuaidi100'

const played = await playKuaidi100()
settings.publicUrl = 'https://velvora.example'
// Must come before connecting, as the address and the keys are taken from the environment once, at
// that moment.
Object.assign(process.env, played.settings)
const service = connectKuaidi100()!

/** Stands for our own server, which hears the notices. */
const heard: TraceNotice[] = []
/**
 * When `read` throws, nothing is pushed to `heard` and no confirming answer goes back, so `tell`
 * gives false.
 */
const listener = await playService(({ path, body }) => {
  expect(path).toBe('/outside/couriers/notice')
  heard.push(service.read(body))
  return service.heard()
})
played.reach(listener.address)
beforeEach(() => void heard.splice(0))
afterEach(() => vi.unstubAllEnvs())
afterAll(() => Promise.all([played.stop(), listener.stop()]))

const parcel = { code: 'shunfeng', number: 'SF1234567890', phone: '13800000001' }
const way = [
  { time: '2027-01-02 10:00:00', context: '快件已到达【杭州中转部】' },
  { time: '2027-01-02 09:00:00', context: '顺丰速运 已收取快件' },
]

// The order of the texts matters: a query is signed with key and then customer behind it, a notice
// with its salt.
test.each([
  [
    'a query',
    ['{"com":"yuantong","num":"YT1234567890"}', 'testkey', 'testcustomer'],
    '1089B6427C497F829256BAA4B9F35C85',
  ],
  [
    'a notice',
    [
      '{"status":"polling","lastResult":{"state":"0","com":"yuantong","nu":"YT1234567890","data":[]}}',
      'testsalt',
    ],
    '0C16743FD18B6C9C8525A215CA941DA8',
  ],
])('the signature of %s', (_what, texts, signature) => {
  expect(md5Of(...texts)).toBe(signature)
})

test('states: its 3 is signed for, ours on its way', () => {
  // 301 and 501 count by their first figure, so they become 6 and 8, while 10, 13 and 14 are
  // looked up whole. The unknown 99 falls back to 3, on its way.
  const theirs = ['0', '1', '2', '3', '4', '5', '6', '7', '8', '10', '13', '14', '301', '501', '99']
  expect(theirs.map(stateOf)).toEqual([3, 3, 5, 6, 9, 8, 9, 3, 3, 3, 3, 7, 6, 8, 3])
})

test('a parcel is followed until it is signed for', async () => {
  expect(await service.follow(parcel)).toEqual({ state: 'followed' })
  // An answer may have been lost.
  expect(await service.follow(parcel)).toEqual({ state: 'followed' })
  const { number } = parcel
  // State 0 without entries means that nothing is known and stays 0; the same state with entries
  // becomes 3.
  expect(await played.tell(number, '0', [])).toBe(true)
  expect(await played.tell(number, '0', way)).toBe(true)
  // The service found another courier, and still means the one that we named.
  expect(await played.tell(number, '3', way, { status: 'shutdown', found: 'ems' })).toBe(true)
  // Just `abort` marks a parcel as given up; the `shutdown` above ends a parcel that was signed
  // for.
  expect(await played.tell(number, '0', [], { status: 'abort' })).toBe(true)
  const known = { code: 'shunfeng', number, isGivenUp: false }
  expect(heard).toEqual([
    { ...known, state: 0, entries: [] },
    { ...known, state: 3, entries: way },
    { ...known, state: 6, entries: way },
    { ...known, state: 0, entries: [], isGivenUp: true },
  ])
  expect(played.faults).toEqual([])
})

test('a notice counts only for its own parcel', async () => {
  const other = { ...parcel, number: 'SF0987654321' }
  await service.follow(other)
  expect(await played.tell(other.number, '3', way, { forged: true })).toBe(false)
  // A parcel of one's own tells its salt, but no other's.
  await service.follow({ ...parcel, number: 'SF5544332211' })
  // The two parcels followed in this test, in that order. Signing a notice about the second with
  // the salt of the first must fail, because `read` works out the salt anew from the code and
  // number in the notice.
  const [theirs, mine] = played.followed.slice(-2)
  const { salt } = mine!.parameters
  mine!.parameters.salt = theirs!.parameters.salt
  expect(await played.tell(mine!.number, '3', way)).toBe(false)
  mine!.parameters.salt = salt
  expect(heard).toEqual([])
  // One fault for the forged notice and one for the foreign salt; taking them out leaves the
  // listener's list empty.
  expect(listener.faults.splice(0)).toHaveLength(2)
})

// 700 isn't among the known codes and so is final, 600 can pass once the key is mended, and a
// missing phone is refused before anything is sent.
test.each([
  ['a number that no courier has', { ...parcel, number: 'SF1' }, {}, 'never', '700'],
  ['no phone where one is needed', { ...parcel, phone: '' }, {}, 'never', '手机号'],
  ['a wrong key', parcel, { KUAIDI100_KEY: 'wrong' }, 'later', '600'],
])('%s can’t be followed', async (_what, followed, wrong, state, trouble) => {
  for (const [name, value] of Object.entries(wrong)) vi.stubEnv(name, value)
  // Connects anew, because `service` keeps the key it was made with.
  const said = await connectKuaidi100()!.follow(followed)
  expect(said).toEqual({ state, trouble: expect.stringContaining(trouble) })
  // Cleared so that these expected faults don't fail a later test that wants none.
  played.faults.splice(0)
})

test('a parcel is asked for once in half an hour', async () => {
  const asked = { ...parcel, number: 'SF1122334455' }
  // Nobody knows the parcel yet, but the question still uses up its half hour, so the next one is
  // refused although an answer is there by then.
  expect(await service.find(asked)).toBeUndefined()
  played.ways.set(asked.number, { state: '5', data: way })
  await expect(service.find(asked)).rejects.toThrow('501')
  moveClock(31 * minute)
  expect(await service.find(asked)).toEqual({ state: 8, entries: way })
  expect(played.faults).toEqual([])
})

test('without settings no parcel is followed, with half of them the server doesn’t start', () => {
  // An empty value counts as a missing one. This stub still holds at the second one below, so by
  // then both settings are gone and the service is simply absent.
  vi.stubEnv('KUAIDI100_CUSTOMER', '')
  expect(connectKuaidi100).toThrow('缺少 KUAIDI100_CUSTOMER。')
  vi.stubEnv('KUAIDI100_KEY', '')
  expect(connectKuaidi100()).toBeUndefined()
})
