/*
 * Runs the picture saver and the export download against a faked network and compares what they
 * did. The fakes for fetching, keeping and telling append to one shared list, so the order of
 * steps counts too. A word in the address, such as `gone` or `lost`, picks the reply that the fake
 * fetch gives.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { savaImg } from './album'
import { downloadExport } from '@/server/upload'

/**
 * Hoisted, because `vi.mock` factories move above the imports and couldn't count on a constant
 * that is set later.
 */
const seen = vi.hoisted(() => [] as string[])

vi.mock('@/shell/feedback', () => ({
  toast: (text: string) => void seen.push(text),
  whileBusy: (work: () => unknown) => work(),
  // Answers no, so a failed save ends at the question and doesn't go on to the phone's settings.
  ask: async (text: string, { title = '' } = {}) => (seen.push(`${title}:${text}`), false),
}))
vi.mock('@/platform/device', () => ({ device: { system: 'Android' } }))
vi.mock('@/platform/overlay', () => ({}))
vi.mock('@/platform/files', () => ({
  // The full name holds the time of saving, so only its last five characters are noted: `1.jpg`
  // for the first picture.
  download: (_: File, name: string) => void seen.push(`kept ${name.slice(-5)}`),
}))
vi.mock('./savedFiles', () => ({ keepFile: async (name: string) => `文件/${name}` }))
vi.mock('@/server/request', () => ({
  requestHeaders: () => ({ token: 't' }),
  queryOf: () => 'a=1',
}))

beforeEach(() => {
  seen.length = 0
  vi.stubGlobal('location', { href: 'http://shop.example/' })
  vi.stubGlobal('fetch', async (address: string) => {
    seen.push(`asked ${address.split('?')[0]}`)
    if (address.includes('lost')) throw new TypeError('Failed to fetch')
    if (address.includes('much'))
      return new Response('数据超过50000行，请缩短时间后再导出', { status: 403 })
    const status = address.includes('gone') ? 404 : 200
    const type = address.includes('refused') ? 'application/json' : 'image/jpeg'
    return new Response('x', { status, headers: { 'Content-Type': type } })
  })
})
afterEach(() => vi.unstubAllGlobals())

const closedAlbum = '保存失败:相册权限已关闭，需要允许访问你的"相册"权限，才可正常使用'

test.each([
  [
    ['/a', '/b'],
    ['asked /a', 'kept 1.jpg', 'asked /b', 'kept 2.jpg', '已保存至相册，文案已自动复制'],
  ],
  [
    ['/a', '/gone', '/c'],
    ['asked /a', 'kept 1.jpg', 'asked /gone', closedAlbum],
  ],
  [['/lost'], ['asked /lost', closedAlbum]],
  [[], ['已保存至相册，文案已自动复制']],
])('saving %j goes picture by picture and says how it ended', async (list, expected) => {
  await savaImg(list)
  expect(seen).toEqual(expected)
})

test.each([
  ['/api/x/exportThing', 'dialog', '导出成功:已成功导出至文件/exportThing.xlsx'],
  ['/api/x/exportThing', 'toast', '导出成功'],
  ['/api/x/gone', 'dialog', '暂无可导出订单'],
  ['/api/x/refused', 'dialog', '暂无可导出订单'],
  ['/api/x/much', 'dialog', '数据超过50000行，请缩短时间后再导出'],
  ['/api/x/lost', 'dialog', '导出失败，请重试'],
] as const)('the export %s in the style %s ends in "%s"', async (path, style, expected) => {
  await downloadExport(path as never, {} as never, style)
  // Only the last entry counts here; the request was noted before it.
  expect(seen.at(-1)).toBe(expected)
})
