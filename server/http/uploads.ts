import { basename } from 'node:path'
import { Hono, type Context } from 'hono'
import sharp from 'sharp'
import { replyCodes } from '@contract/reply'
import type { Connection, Db } from '../db/connection'
import { logError } from '../log'
import { kindOf, type Kind } from '../media/kinds'
import { shownPapers } from '../media/papers'
import { fileOf, incoming, moveWhole } from '../media/store'
import { addressFor, beginUpload, dropUpload } from '../media/uploads'
import { Refusal, refuse } from '../refusal'
import { callerOf } from '../sessions'
import { readAway, receiveForm, type ReceivedFile, type ReceivedForm } from './form'

const megabyte = 1024 * 1024
const limits = { picture: 20 * megabyte, video: 100 * megabyte, sound: 10 * megabyte }
const longest = limits.video + limits.picture
/** A phone's sharpest camera; a small file may claim to hold far more, and cost gigabytes to open. */
const mostPoints = 64_000_000
const names = { picture: '图片', video: '视频', sound: '语音' }

/** Keeps a received file, and a cover beside it, and answers an address that opens to its owner. */
type Keep = (file: ReceivedFile, kind: Kind, more?: More) => Promise<string>
interface More {
  prefix?: string
  cover?: ReceivedFile
  /** Only its owner and whom the server shows it may see it. */
  paper?: boolean
}
type Taker = (form: ReceivedForm, keep: Keep) => Promise<object>

const keeper =
  (db: Db, userId: string): Keep =>
  async (file, kind, { cover, ...place } = {}) => {
    const bytes = file.size + (cover?.size ?? 0)
    const address = await addressFor(db, { userId, kind, bytes, ...place })
    if (cover) await moveWhole(cover.path, `${fileOf(address)}.cover.jpg`)
    await moveWhole(file.path, fileOf(address))
    return (await shownPapers(db, { address })).address
  }

let coming = 0
/** How many files are on their way: a server that is asked to end waits for them. */
export const uploadsComing = () => coming

async function received(c: Context, db: Db, take: Taker) {
  const { userId } = await callerOf(db, c.req.header('token') ?? '')
  const bytes = Number(c.req.header('content-length') ?? longest)
  if (bytes > longest) refuse('文件太大')
  const begun = await beginUpload(db, userId, bytes)
  coming++
  try {
    return await receiveForm(c.req.raw, incoming, longest, (form) => take(form, keeper(db, userId)))
  } finally {
    // The reply needs its moment too.
    setTimeout(() => coming--, 500)
    await dropUpload(db, begun)
  }
}

/** Answers what `take` kept, or the words with which it was refused. */
const upload =
  ({ db }: { db: Db }, take: Taker) =>
  async (c: Context) => {
    try {
      const data = await received(c, db, take)
      return c.json({ code: replyCodes.done, msg: '上传成功', data })
    } catch (error) {
      if (!c.req.raw.bodyUsed) await readAway(c.req.raw, longest).catch(() => {})
      if (error instanceof Refusal)
        return c.json({ code: error.code, msg: error.message, data: null })
      const lostConnection = (error as NodeJS.ErrnoException).code === 'ECONNRESET'
      if (!lostConnection) logError('an upload', error)
      return c.json({ code: replyCodes.refused, msg: '上传失败，请重试', data: null })
    }
  }

/** The kind of the part "file"; refuses what isn't one of that family. */
async function kindIn({ files: { file } }: ReceivedForm, family: Kind['family']) {
  if (!file?.size) return refuse(`请选择${names[family]}`)
  if (file.size > limits[family]) refuse(`${names[family]}不能超过${limits[family] / megabyte}MB`)
  const kind = kindOf(file.start)
  // A voice recording may come in a container that films use too.
  const fits = kind?.family === family || (family === 'sound' && kind?.family === 'video')
  if (!kind || !fits) return refuse(`不支持的${names[family]}格式`)
  if (kind.family === 'picture') await refuseHuge(file)
  return { file, kind }
}

async function refuseHuge({ path }: ReceivedFile) {
  const { width = 0, height = 0 } = await sharp(path)
    .metadata()
    .catch(() => refuse('图片已损坏，请换一张'))
  if (width * height > mostPoints) refuse('图片尺寸太大，请缩小后再上传')
}

const picture: Taker = async (form, keep) => {
  const { file, kind } = await kindIn(form, 'picture')
  const { isVideo, paper } = form.fields
  const address = await keep(file, kind, {
    prefix: isVideo === '1' ? 'videoImg-' : '',
    paper: paper === '1',
  })
  return { uploadFilePath: address, uploadFileName: address }
}

const video: Taker = async (form, keep) => {
  const { file, kind } = await kindIn(form, 'video')
  const { cover } = form.files
  const shown = cover && cover.size < limits.picture && kindOf(cover.start)?.family === 'picture'
  if (shown) await refuseHuge(cover)
  const address = await keep(file, kind, { cover: shown ? cover : undefined })
  return { localAddress: address, uploadFilePath: address, taskId: basename(address).split('.')[0] }
}

const sound: Taker = async (form, keep) => {
  const { file, kind } = await kindIn(form, 'sound')
  const address = await keep(file, kind)
  return { uploadFilePath: address, taskId: basename(address).split('.')[0] }
}

const pictureOrVideo: Taker = (form, keep) => {
  const { file } = form.files
  return (file && kindOf(file.start)?.family === 'video' ? video : picture)(form, keep)
}

export const uploads = (connection: Connection) =>
  new Hono()
    .post('/upload/uploadFile', upload(connection, picture))
    .post('/upload/uploadFileByHead', upload(connection, picture))
    .post('/upload/uploadFileAsyncImage', upload(connection, picture))
    .post('/upload/watermarkUploadFile', upload(connection, picture))
    .post('/uploadVideo/uploadFile', upload(connection, video))
    .post('/chat/upload/uploadFile', upload(connection, pictureOrVideo))
    .post('/chat/upload/chatUploadByAcc', upload(connection, sound))
