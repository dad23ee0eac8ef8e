import { randomBytes } from 'node:crypto'
import { basename, join } from 'node:path'
import { Hono, type Context } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { replyCodes } from '@contract/reply'
import { kindOf, type Kind } from '../media/kinds'
import { storeFile, writeWhole } from '../media/store'
import { settings } from '../settings'

const megabyte = 1024 * 1024
const limits = { picture: 20 * megabyte, video: 100 * megabyte, sound: 10 * megabyte }
const names = { picture: '图片', video: '视频', sound: '语音' }

const done = (c: Context, data: object) => c.json({ code: replyCodes.done, msg: '上传成功', data })
const refused = (c: Context, msg: string) => c.json({ code: replyCodes.refused, msg, data: null })

/** Takes the part "file" if it is of the family that the address is for. */
async function take(c: Context, family: Kind['family']) {
  const form = await c.req.parseBody()
  const file = form.file
  if (!(file instanceof File) || file.size === 0) return { refusal: `请选择${names[family]}` }
  if (file.size > limits[family])
    return { refusal: `${names[family]}不能超过${limits[family] / megabyte}MB` }
  const bytes = new Uint8Array(await file.arrayBuffer())
  const kind = kindOf(bytes)
  // A voice recording may come in a container that films use too.
  const fits = kind?.family === family || (family === 'sound' && kind?.family === 'video')
  if (!kind || !fits) return { refusal: `不支持的${names[family]}格式` }
  return { form, bytes, kind }
}

async function picture(c: Context) {
  const taken = await take(c, 'picture')
  if ('refusal' in taken) return refused(c, taken.refusal!)
  const prefix = taken.form.isVideo === '1' ? 'videoImg-' : ''
  const address = await storeFile(taken.bytes, taken.kind, prefix)
  return done(c, { uploadFilePath: address, uploadFileName: address })
}

async function video(c: Context) {
  const taken = await take(c, 'video')
  if ('refusal' in taken) return refused(c, taken.refusal!)
  const address = await storeFile(taken.bytes, taken.kind)
  const cover = taken.form.cover
  if (cover instanceof File && cover.size < limits.picture) {
    const bytes = new Uint8Array(await cover.arrayBuffer())
    if (kindOf(bytes)?.family === 'picture')
      await writeWhole(
        join(settings.mediaFolder, address.slice('/media/'.length) + '.cover.jpg'),
        bytes,
      )
  }
  return done(c, {
    localAddress: address,
    uploadFilePath: address,
    taskId: basename(address).split('.')[0],
  })
}

async function sound(c: Context) {
  const taken = await take(c, 'sound')
  if ('refusal' in taken) return refused(c, taken.refusal!)
  const address = await storeFile(taken.bytes, taken.kind)
  return done(c, { uploadFilePath: address, taskId: randomBytes(8).toString('hex') })
}

export const uploads = new Hono()
  .use(
    bodyLimit({
      maxSize: limits.video + limits.picture,
      onError: (c) => {
        c.header('Connection', 'close')
        return refused(c, '文件太大')
      },
    }),
  )
  .post('/upload/uploadFile', picture)
  .post('/upload/uploadFileByHead', picture)
  .post('/upload/uploadFileAsyncImage', picture)
  .post('/upload/watermarkUploadFile', picture)
  .post('/uploadVideo/uploadFile', video)
  .post('/chat/upload/uploadFile', async (c) => {
    const form = await c.req.parseBody()
    const file = form.file
    const start =
      file instanceof File ? new Uint8Array(await file.slice(0, 16).arrayBuffer()) : undefined
    return start && kindOf(start)?.family === 'video' ? video(c) : picture(c)
  })
  .post('/chat/upload/chatUploadByAcc', sound)
