import { basename, join } from 'node:path'
import { Hono, type Context } from 'hono'
import { replyCodes } from '@contract/reply'
import { logError } from '../log'
import { kindOf, type Kind } from '../media/kinds'
import { incoming, moveWhole, storeFile } from '../media/store'
import { settings } from '../settings'
import { receiveForm, type ReceivedForm } from './form'

const megabyte = 1024 * 1024
const limits = { picture: 20 * megabyte, video: 100 * megabyte, sound: 10 * megabyte }
const longest = limits.video + limits.picture
const names = { picture: '图片', video: '视频', sound: '语音' }

type Taker = (form: ReceivedForm) => Promise<object | string>

/** Answers what `take` stored, or the words with which it refused. */
const upload = (take: Taker) => async (c: Context) => {
  if (Number(c.req.header('content-length')) > longest) {
    // What is still coming isn't read, so this connection can't carry another request.
    c.header('Connection', 'close')
    return c.json({ code: replyCodes.refused, msg: '文件太大', data: null })
  }
  const answer = await receiveForm(c.req.raw, incoming, longest, take).catch((error) => {
    const lostConnection = (error as NodeJS.ErrnoException).code === 'ECONNRESET'
    if (!lostConnection) logError('an upload', error)
    return '上传失败，请重试'
  })
  return typeof answer === 'string'
    ? c.json({ code: replyCodes.refused, msg: answer, data: null })
    : c.json({ code: replyCodes.done, msg: '上传成功', data: answer })
}

/** The kind of the part "file", or why it isn't taken as one of that family. */
function kindIn({ files: { file } }: ReceivedForm, family: Kind['family']): Kind | string {
  if (!file?.size) return `请选择${names[family]}`
  if (file.size > limits[family]) return `${names[family]}不能超过${limits[family] / megabyte}MB`
  const kind = kindOf(file.start)
  // A voice recording may come in a container that films use too.
  const fits = kind?.family === family || (family === 'sound' && kind?.family === 'video')
  return kind && fits ? kind : `不支持的${names[family]}格式`
}

const picture: Taker = async (form) => {
  const kind = kindIn(form, 'picture')
  if (typeof kind === 'string') return kind
  const prefix = form.fields.isVideo === '1' ? 'videoImg-' : ''
  const address = await storeFile(form.files.file!.path, kind, prefix)
  return { uploadFilePath: address, uploadFileName: address }
}

const video: Taker = async (form) => {
  const kind = kindIn(form, 'video')
  if (typeof kind === 'string') return kind
  const { file, cover } = form.files
  const address = await storeFile(file!.path, kind)
  if (cover && cover.size < limits.picture && kindOf(cover.start)?.family === 'picture') {
    const name = `${address.slice('/media/'.length)}.cover.jpg`
    await moveWhole(cover.path, join(settings.mediaFolder, name))
  }
  return { localAddress: address, uploadFilePath: address, taskId: basename(address).split('.')[0] }
}

const sound: Taker = async (form) => {
  const kind = kindIn(form, 'sound')
  if (typeof kind === 'string') return kind
  const address = await storeFile(form.files.file!.path, kind)
  return { uploadFilePath: address, taskId: basename(address).split('.')[0] }
}

const pictureOrVideo: Taker = (form) => {
  const { file } = form.files
  return file && kindOf(file.start)?.family === 'video' ? video(form) : picture(form)
}

export const uploads = new Hono()
  .post('/upload/uploadFile', upload(picture))
  .post('/upload/uploadFileByHead', upload(picture))
  .post('/upload/uploadFileAsyncImage', upload(picture))
  .post('/upload/watermarkUploadFile', upload(picture))
  .post('/uploadVideo/uploadFile', upload(video))
  .post('/chat/upload/uploadFile', upload(pictureOrVideo))
  .post('/chat/upload/chatUploadByAcc', upload(sound))
