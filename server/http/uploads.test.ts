/*
 * Sends files to a running server over HTTP and checks what comes back from the addresses it
 * gives: whole films, covers, resized pictures, refusals in words, and files that vanish in time.
 * The tests share one server, database, clock and media folder, so a file or row that one leaves
 * behind is there for the next. Most uploads go through `send`, whose reply holds the address that
 * `stored` or a plain fetch then opens. Where the way of sending matters, a test builds the body
 * or even the connection by hand.
 */
import { readdirSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { eq } from 'drizzle-orm'
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { testServer } from '../../tests/server'

const { origin, people, db, moveClock } = await testServer()
/**
 * Imported here and not at the top, because static imports are evaluated before `testServer()` has
 * run.
 */
const { settings } = await import('../settings')
const { upload, certificate, opinion } = await import('../db/schema')
const { newId } = await import('../ids')
const { forgetUnnamedFiles } = await import('../media/unnamed')
const { markedPicture } = await import('../media/marked')
const { anna, bert } = await people({ anna: {}, bert: {} })
const headers = { token: anna.user.token }

/**
 * Its 40 by 30 points serve as a mark: a cover of that size can be told to be this picture.
 */
const picture = await sharp({ create: { width: 40, height: 30, channels: 3, background: 'red' } })
  .jpeg()
  .toBuffer()
/**
 * After the head come 60,000 repeats of `\r\n--x`, each of which begins like the line between two
 * parts of a form. A reader that takes such a beginning for the end of the part would cut the film
 * short.
 */
const film = Buffer.concat([Buffer.from('\0\0\0\x18ftypmp42'), Buffer.alloc(300_000, '\r\n--x')])

/**
 * 16,000 × 16,000 makes 256 million points, but one colour in a palette packs into a small file,
 * so a limit on bytes alone would let it through.
 */
const vast = await sharp({
  create: { width: 16_000, height: 16_000, channels: 3, background: 'red' },
})
  .png({ palette: true })
  .toBuffer()

/**
 * Texts become plain fields and buffers become file parts. Only the token is set as a header,
 * since fetch has to write the Content-Type with its own boundary. An empty token is sent as it
 * is; the default stands in only for a missing one.
 */
async function send(path: string, parts: Record<string, string | Buffer>, token = headers.token) {
  const form = new FormData()
  for (const [name, part] of Object.entries(parts))
    form.append(name, typeof part === 'string' ? part : new Blob([new Uint8Array(part)]))
  const reply = await fetch(origin + path, { method: 'POST', body: form, headers: { token } })
  return (await reply.json()) as { code: string; msg: string; data: Record<string, string> }
}
const stored = async (address: string) => {
  const reply = await fetch(origin + address)
  return { type: reply.headers.get('content-type'), body: Buffer.from(await reply.arrayBuffer()) }
}

test('a film comes back whole, with the frame that the phone sent as its cover', async () => {
  const parts = { localAddress: 'blob:片', cover: picture, file: film }
  const { data } = await send('/uploadVideo/uploadFile', parts)
  expect((await stored(data.localAddress!)).body.equals(film)).toBe(true)
  const snapshot = 'x-oss-process=video/snapshot,t_1000,f_jpg,w_0,h_0,m_fast'
  const cover = await sharp((await stored(`${data.localAddress}?${snapshot}`)).body).metadata()
  // The film holds no real frames, so this size can only come from the cover that was sent along.
  expect([cover.width, cover.height]).toEqual([40, 30])
  const onCard = `${data.localAddress}?x-oss-process=image/resize,s_240/format,jpg`
  expect((await sharp((await stored(onCard)).body).metadata()).format).toBe('jpeg')
})

test('a film from the album can be edited on the mall, cover and all', async () => {
  const { data } = await send('/uploadVideo/uploadFile', { cover: picture, file: film })
  const size = { color: '红', size: 'S', sizeType: 1, sizeTotal: 1, skuStock: 5 } as const
  const post = await anna.postJson('/api/productAlbumApi/addProduct', {
    content: '新片',
    type: 1,
    video: data.uploadFilePath!,
    retailPrice: '99',
    skuStockList: [size],
  })
  const list = [{ size: 'S', price: '99' }]
  await anna.postJson('/api/shoppingMall/addShopProductA', { productId: post.data.productId, list })
  const goods = await anna.get('/api/shoppingMall/doGetProductList', { shopUserId: anna.id })
  const { shopProductId } = goods.data.list[0]!
  const kept = (await anna.get('/api/shoppingMall/jumpEditProduct', { shopProductId })).data
  // Pictures and film go back just as `jumpEditProduct` gave them, so the editing has to accept
  // the cover address that the server itself made.
  const edit = { id: shopProductId, content: '新的文字', images: kept.images, video: kept.video }
  expect(kept.images).toContain('videoImg-')
  expect((await anna.postJson('/api/shoppingMall/editProduct', edit)).msg).toBe('操作成功')
})

// The photo is 300 × 400. `s_120` cuts a square, `w_120` keeps the shape (400 × 120 / 300 = 160),
// and `w_720` doesn't enlarge, so 300 × 400 stays. sharp reports AVIF as `heif`.
test.each([
  ['s_120', 'image/avif,image/webp', ['heif', 120, 120]],
  ['s_120', 'image/webp', ['webp', 120, 120]],
  ['w_120', 'image/avif', ['heif', 120, 160]],
  ['w_720', 'image/avif', ['webp', 300, 400]],
  // For the card of a link, whoever fetches it.
  ['s_240/format,jpg', 'image/avif', ['jpeg', 240, 240]],
])('a list gets a picture as %s for a phone that takes %s', async (size, Accept, expected) => {
  const create = { width: 300, height: 400, channels: 3, background: 'red' } as const
  const photo = await sharp({ create }).jpeg().toBuffer()
  const { uploadFilePath } = (await send('/upload/uploadFile', { file: photo })).data
  const address = `${origin}${uploadFilePath}?x-oss-process=image/resize,${size}`
  const reply = await fetch(address, { headers: { Accept } })
  const { format, width, height } = await sharp(await reply.arrayBuffer()).metadata()
  expect([format, width, height]).toEqual(expected)
  // Expected for the fixed jpg, too, where Accept changes nothing.
  expect(reply.headers.get('vary')).toBe('Accept')
})

test('a form may arrive cut at any byte', async () => {
  const boundary = 'edge'
  const head = `--${boundary}\r\nContent-Disposition: form-data; name=`
  const body = Buffer.concat([
    Buffer.from(`${head}"isVideo"\r\n\r\n1\r\n${head}"file"; filename="a.jpg"\r\n\r\n`),
    picture,
    Buffer.from(`\r\n--${boundary}--\r\n`),
  ])
  // The cuts fall after the first dash, between `\r` and `\n` of the first line, inside the second
  // boundary (`--e|dge`), inside the closing one (`\r\n-|-edge--`), and before the last line
  // break.
  const cuts = [1, 7, 64, body.length - 9, body.length - 2]
  for (const cut of cuts) {
    const pieces = [body.subarray(0, cut), body.subarray(cut)]
    const stream = new ReadableStream({
      async pull(control) {
        const piece = pieces.shift()
        if (!piece) return control.close()
        // The pause gives the first piece time to leave alone; sent together, both could arrive as
        // one and the cut would test nothing.
        await new Promise((done) => setTimeout(done, 5))
        control.enqueue(new Uint8Array(piece))
      },
    })
    // Node's fetch takes a stream as a body only with `duplex: 'half'`.
    const options = { method: 'POST', body: stream, duplex: 'half' }
    const type = { 'Content-Type': `multipart/form-data; boundary=${boundary}` }
    const sent = { headers: { ...headers, ...type }, ...options }
    const reply = await fetch(`${origin}/upload/uploadFile`, sent)
    const { data } = (await reply.json()) as { data: { uploadFilePath: string } }
    expect(data.uploadFilePath).toContain('/videoImg-')
    expect((await stored(data.uploadFilePath)).body.equals(picture)).toBe(true)
  }
})

// The picture of 21 MB begins as a valid one, so its size is what counts. The thirty fields bring
// no file either, yet get other words than `no file`: their number is refused before the missing
// file is noticed.
test.each([
  ['a page', { file: Buffer.from('<html><script>alert(1)</script>') }, '不支持的图片格式'],
  ['a film as a picture', { file: film }, '不支持的图片格式'],
  ['an empty file', { file: Buffer.alloc(0) }, '请选择图片'],
  ['no file', { isVideo: '1' }, '请选择图片'],
  [
    'a picture of 21 MB',
    { file: Buffer.concat([picture, Buffer.alloc(21 << 20)]) },
    '不能超过20MB',
  ],
  ['a small file of 256 million points', { file: vast }, '图片尺寸太大'],
  [
    'a form without end',
    Object.fromEntries(Array.from({ length: 30 }, (_, n) => [`field${n}`, ''])),
    '上传失败',
  ],
])('%s is refused in words', async (_, parts, words) => {
  expect((await send('/upload/uploadFile', parts)).msg).toContain(words)
})

test('a connection that broke leaves nothing on the disk, and refused files neither', async () => {
  const stop = new AbortController()
  // The stream is never closed and the file part has no closing boundary, so the upload hangs half
  // done until it is aborted.
  const body = new ReadableStream({
    start: (control) =>
      control.enqueue(
        new TextEncoder().encode(
          '--x\r\nContent-Disposition: form-data; name="file"; filename="a"\r\n\r\nabc',
        ),
      ),
  })
  const type = { 'Content-Type': 'multipart/form-data; boundary=x' }
  const options = { method: 'POST', body, duplex: 'half', signal: stop.signal }
  // The catch is attached at once, so that the abort ends in a value to compare and not in an
  // unhandled rejection.
  const sending = fetch(`${origin}/upload/uploadFile`, {
    headers: { ...headers, ...type },
    ...options,
  }).catch(() => 'broken')
  const incoming = () => readdirSync(join(settings.mediaFolder, 'incoming'))
  // Waiting for the file first matters: an abort before the server wrote anything would leave an
  // empty folder and prove nothing. Exactly one also means that the uploads refused above left
  // none.
  await expect.poll(incoming).toHaveLength(1)
  stop.abort()
  expect(await sending).toBe('broken')
  await expect.poll(incoming).toHaveLength(0)
})

test('nobody sends without a session, and each account only so much a day', async () => {
  const sendAs = (token: string) => send('/upload/uploadFile', { file: picture }, token)
  expect((await sendAs('')).msg).toContain('登录已过期')
  // Puts Bert 3000 bytes below 1 GiB, so that a few small pictures fill the day.
  const much = { address: 'much', userId: bert.id, bytes: 1024 ** 3 - 3000, time: new Date() }
  await db.insert(upload).values(much)
  // All thirty go at once: if each only looked at the sum before the others were counted, far more
  // than a dozen would get in.
  const answers = await Promise.all(Array.from({ length: 30 }, () => sendAs(bert.user.token)))
  const taken = answers.filter(({ code }) => code === '0000000').length
  expect([taken > 0, taken < 12]).toEqual([true, true])
  expect(answers.map(({ msg }) => msg)).toContain('今天上传的内容已达上限，请明天再试')
  await moveClock(24 * 3600_000)
  expect((await sendAs(bert.user.token)).code).toBe('0000000')
})

test('who sends much hears why it is refused, and no broken connection', async () => {
  // As a browser does it: all is sent before anything is heard.
  const phone = connect(Number(new URL(origin).port), '127.0.0.1').pause()
  // Never fulfils, only rejects. A failed write calls its callback as well and would pass for
  // sent, so the races below need this promise to notice a broken connection.
  const broken = new Promise((_, fail) => phone.once('error', fail))
  const write = (part: string | Buffer) => new Promise((sent) => phone.write(part, sent))
  const head = 'Host: a\r\nContent-Type: multipart/form-data; boundary=x\r\nConnection: close'
  // Announces 8 MiB and carries no token, so the refusal is settled long before the body has
  // ended. The server has to go on taking the rest, or the phone sees a reset instead of the
  // answer.
  await write(`POST /upload/uploadFile HTTP/1.1\r\n${head}\r\nContent-Length: ${8 << 20}\r\n\r\n`)
  for (let part = 0; part < 8; part++) {
    await Promise.race([write(Buffer.alloc(1 << 20)), broken])
    await new Promise((later) => setTimeout(later, 20))
  }
  // `Connection: close` in the request lets the reading come to an end.
  expect(await Promise.race([text(phone), broken])).toContain('登录已过期')
})

test('a file that no record names goes after a day, also what somebody leaves behind', async () => {
  const { cara, dora, erna } = await people({ cara: {}, dora: {}, erna: {} })
  const sendOne = async ({ user }: typeof cara) =>
    (await send('/upload/uploadFile', { file: picture }, user.token)).data.uploadFilePath!
  const exists = async (address: string) => (await fetch(origin + address)).ok
  const setHead = (head: string) => cara.post('/api/userInfoApi/updateUserHead', { head })
  // All four are Cara's uploads, but the banner will be named by Dora only, `unused` by nobody,
  // and `next` only after it has expired.
  const [head, banner, unused, next] = [
    await sendOne(cara),
    await sendOne(cara),
    await sendOne(cara),
    await sendOne(cara),
  ] as const
  await setHead(head)
  await dora.post('/api/userInfoApi/updateUserBackgroundImage', { backgroundImage: [banner] })
  // Only the marked one is named, and drawn when somebody looks at it.
  const original = await sendOne(erna)
  const mark = { type: '1', content: '永', sorting: 1 }
  const marked = await markedPicture(original, [mark])
  await erna.post('/api/userInfoApi/updateUserHead', { head: marked })
  const small = `${unused}?x-oss-process=image/resize,w_120`
  // Looked at once beforehand, so that the small version has been made and has to go along with
  // its original.
  expect(await exists(small)).toBe(true)

  await moveClock(25 * 3600_000)
  // The marked picture is first opened here, a day later, so its original must have been kept for
  // it although no record names that one directly.
  expect(await Promise.all([head, banner, original, marked].map(exists))).toEqual([
    true,
    true,
    true,
    true,
  ])
  expect(await Promise.all([unused, small].map(exists))).toEqual([false, false])
  // A picture that was kept in a draft for too long is refused in words, not shown broken for good.
  expect((await setHead(next)).msg).toContain('已失效')

  await cara.post('/api/loginApi/logOut', { removeAccount: true })
  await moveClock(6 * 24 * 3600_000)
  // Cara's head goes with her account. The banner stays, though she uploaded it, because Dora's
  // record still names it.
  expect(await Promise.all([head, banner].map(exists))).toEqual([false, true])
})

test('an identity card is seen by its owner, and by an address that ends', async () => {
  const parts = { file: picture, paper: '1' }
  const { data } = await send('/upload/uploadFileByHead', parts)
  const sent = data.uploadFilePath!
  // The record holds the bare path; what the upload returned has a query that opens it for a
  // while.
  const cardFront = sent.replace(/\?.*/, '')
  await db.insert(certificate).values({ userId: anna.id, realName: '安娜', cardFront })
  const shownTo = async (who: typeof anna) =>
    (await who.get('/api/userInfoApi/doGetCertificatesDetail', { userId: anna.id })).data.cardFront
  const address = await shownTo(anna)
  const open = async (path: string) => (await fetch(origin + path)).status
  // Bert gets an empty text instead of an address, and the bare path opens nothing.
  expect([await shownTo(bert), await open(cardFront)]).toEqual(['', 404])
  expect([await open(sent), await open(address)]).toEqual([200, 200])
  expect(await open(`/media${cardFront}`)).toBe(404)
  // Raising the first digit of `until` would put the end far off, so an address altered by hand
  // has to fail.
  expect(await open(address.replace(/until=\d/, 'until=9'))).toBe(404)
  await moveClock(2 * 3600_000)
  expect(await open(address)).toBe(404)
})

test('a file is kept that one row of a long table names', async () => {
  const { fay } = await people({ fay: {} })
  const sendOne = async () =>
    (await send('/upload/uploadFile', { file: picture }, fay.user.token)).data.uploadFilePath!
  const [named, unnamed] = [await sendOne(), await sendOne()]
  const about = { userId: fay.id, respondentUserId: '', createTime: new Date() }
  // The only row that names the file stands in the middle of 400 long ones, so a search that stops
  // after the first part of the table would miss it and delete the picture.
  const rows = Array.from({ length: 400 }, (_, n) => {
    const image = n === 200 ? named : ''
    return { ...about, id: newId(), content: '长'.repeat(500), type: '3', image }
  })
  await db.insert(opinion).values(rows)
  // Makes both files old and takes away any note that they were named, so that only the search
  // through the records can tell them apart.
  await db
    .update(upload)
    .set({ time: new Date(0), namedTime: null })
    .where(eq(upload.userId, fay.id))
  await forgetUnnamedFiles(db, 1)
  const there = await Promise.all(
    [named, unnamed].map(async (one) => (await fetch(origin + one)).ok),
  )
  expect(there).toEqual([true, false])
})
