/*
 * Plays an editor's uploads by hand, with the picture chooser, the upload, the toasts and the
 * closing of the screen all replaced. A started upload leaves its resolver in `sent` under its
 * `src`, and `answer` completes it, so each test picks the order in which replies arrive.
 * `settled()` is mostly called before those answers and awaited after them, because its waiting is
 * what is tested.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import type { choosePictures } from '@/platform/pictures'
import { usePictureUploads } from './pictureUploads'

/**
 * `vi.mock` factories are moved above the imports, so what they use has to be hoisted with them.
 * `leave` can stay a plain variable, as it is only assigned once an editor calls `onClose`.
 */
const told = vi.hoisted(() => [] as string[])
const sent = vi.hoisted(() => new Map<string, (address: string) => void>())

let leave = () => {}
vi.mock('@/shell/screen', () => ({ onClose: (close: () => void) => (leave = close) }))
vi.mock('@/shell/feedback', () => ({ toast: (text: string) => told.push(text) }))
const chooser = vi.hoisted(() => ({ choose: (async () => []) as typeof choosePictures }))
vi.mock('@/platform/pictures', () => ({
  choosePictures: ((options) => chooser.choose(options)) as typeof choosePictures,
}))
vi.mock('./upload', () => ({
  uploadToStorage: (_: string, src: string) =>
    new Promise((resolve) =>
      sent.set(src, (address) =>
        resolve(
          address
            ? { code: '0000000', msg: '', data: { uploadFilePath: address } }
            : { code: '', msg: '网络不给力，上传失败', data: null },
        ),
      ),
    ),
}))

const editor = (stored: string[] = []) => effectScope().run(() => usePictureUploads({ stored }))!
/** Lets the server answer; "" is a lost connection. */
async function answer(src: string, address: string) {
  // At most three uploads run at once, so a fourth picture has no resolver until an earlier one is
  // finished.
  await vi.waitFor(() => expect(sent.has(src)).toBe(true))
  sent.get(src)!(address)
  sent.delete(src)
  // A whole timer turn lets the upload's `finally` run, which starts the next one or wakes
  // `settled`.
  await new Promise((resolve) => setTimeout(resolve))
}
beforeEach(() => {
  sent.clear()
  told.length = 0
})

test('addresses follow their pictures through dragging, removing and late answers', async () => {
  const { pictures, add, remove, settled } = editor(['http://shop.example/old.jpg'])
  for (const name of ['a', 'b', 'c', 'd']) add(`blob:https://shop.example/${name}`)
  const whole = settled()
  pictures.value = [...pictures.value].reverse()
  remove(pictures.value[1]!.id) // c
  // The order is now d, b, a, old. This answer frees the slot that d waits for; the one for c then
  // lands on a picture that is no longer listed.
  await answer('blob:https://shop.example/b', '/media/b.jpg')
  await answer('blob:https://shop.example/c', '/media/c.jpg')
  await answer('blob:https://shop.example/a', '/media/a.jpg')
  await answer('blob:https://shop.example/d', '/media/d.jpg')
  expect(await whole).toEqual([
    '/media/d.jpg',
    '/media/b.jpg',
    '/media/a.jpg',
    'http://shop.example/old.jpg',
  ])
})

test('photos that are still being read hold their places, and the editor waits for them', async () => {
  const { pictures, coming, choose, settled } = editor(['/media/old.jpg'])
  let readNext = () => {}
  chooser.choose = async ({ onChosen, onEach } = {}) => {
    onChosen!(3)
    // The second can't be read.
    for (const src of ['blob:1', 'blob:3']) {
      await new Promise<void>((resolve) => (readNext = resolve))
      onEach!({ src, width: 1, height: 1, size: 1 })
    }
    return []
  }
  void choose({ anew: true })
  const whole = settled()
  // The old picture stays until the first new one is read; only then does `anew` empty the list.
  expect([pictures.value.length, coming.value]).toEqual([1, 3])
  readNext()
  await answer('blob:1', '/media/1.jpg')
  expect([pictures.value.length, coming.value]).toEqual([1, 2])
  readNext()
  await answer('blob:3', '/media/3.jpg')
  // Three were chosen and two read, so the one left over is taken off when the chooser returns.
  expect(coming.value).toBe(0)
  expect(await whole).toEqual(['/media/1.jpg', '/media/3.jpg'])
})

test('a failed picture stops the editor until it is sent again', async () => {
  const { pictures, add, retry, settled } = editor()
  add('blob:x')
  await answer('blob:x', '')
  expect(pictures.value[0]).toMatchObject({ state: 'failed', address: '' })
  expect(await settled()).toBeUndefined()
  // One toast comes from the failed upload, the other from `settled`.
  expect(told).toHaveLength(2)
  retry(pictures.value[0]!.id)
  const whole = settled()
  await answer('blob:x', '/media/x.jpg')
  expect(await whole).toEqual(['/media/x.jpg'])
})

test('whoever leaves while a picture is on its way sends nothing', async () => {
  const { add, settled } = editor()
  add('blob:a')
  const whole = settled()
  // The running upload still finishes and wakes `settled`, which looks at `closed` before it looks
  // at the pictures.
  leave()
  await answer('blob:a', '/media/a')
  expect(await whole).toBeUndefined()
  expect(told).toEqual([])
})
