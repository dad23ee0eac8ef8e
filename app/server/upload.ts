import type { SentTo, SheetPath } from '@contract/api'
import { replyCodes, type ApiResponse } from '@contract/reply'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { keepFile, openFile } from '@/session/savedFiles'
import { isLocal } from '@/platform/pictureAddress'
import { choosePictures } from '@/platform/pictures'
import { config } from '@/shell/config'
import { queryOf, requestHeaders } from './request'
import { timeLimit } from '@/shell/timeLimit'

export type UploadPath =
  | '/upload/uploadFile'
  | '/upload/uploadFileByHead'
  | '/upload/uploadFileAsyncImage'
  | '/upload/watermarkUploadFile'
  | '/uploadVideo/uploadFile'
  | '/chat/upload/uploadFile'
  | '/chat/upload/chatUploadByAcc'
  | '/api/productAlbumApi/exclImportAction'

interface UploadedFile {
  /** Address of a stored picture. */
  uploadFilePath?: string
  /** Stored name of a watermark picture. */
  uploadFileName?: string
  /** Address of a stored video. */
  localAddress?: string
  taskId?: string
}

const patience = 60_000

/**
 * Sends one local file and answers the server's reply. It never rejects: without a connection the
 * reply has no code, and a `msg` to show. Local addresses come from `choosePictures` and its like.
 */
export async function uploadToStorage(
  path: UploadPath,
  local: string,
  fields: Record<string, string | Blob> = {},
  options: { onProgress?: (part: number) => void; signal?: AbortSignal } = {},
): Promise<ApiResponse<UploadedFile | null>> {
  const failed = (msg: string) => ({ code: '', msg, data: null })
  const file = await fetch(local)
    .then((reply) => reply.blob())
    .catch(() => undefined)
  if (!file) return failed('文件已失效，请重新选择')

  return new Promise((resolve) => {
    const request = new XMLHttpRequest()
    const stop = () => request.abort()
    // The clock runs only while nothing moves: a film on a slow line may take its time.
    let clock = setTimeout(stop, patience)
    // Some browsers let a request hang when the connection has gone.
    addEventListener('offline', stop)
    const answer = (reply: ApiResponse<UploadedFile | null>) => {
      clearTimeout(clock)
      removeEventListener('offline', stop)
      resolve(reply)
    }
    request.upload.onprogress = ({ loaded, total }) => {
      clearTimeout(clock)
      clock = setTimeout(stop, patience)
      options.onProgress?.(total ? loaded / total : 0)
    }
    request.onload = () => {
      try {
        const reply = JSON.parse(request.responseText)
        answer('code' in reply ? reply : failed('上传失败，请重试'))
      } catch {
        answer(failed('上传失败，请重试'))
      }
    }
    request.onerror = request.onabort = () => answer(failed('网络不给力，上传失败'))
    options.signal?.addEventListener('abort', stop)

    const form = new FormData()
    for (const [name, value] of Object.entries(fields)) form.append(name, value)
    form.append('file', file, `file.${file.type.split('/')[1] ?? 'bin'}`)
    request.open('POST', config.ossUrl + path)
    for (const [name, value] of Object.entries(requestHeaders()))
      request.setRequestHeader(name, value)
    request.send(form)
  })
}

/** Uploads a picture unless it is stored already. "": it failed, and the user has been told. */
export async function uploadPicture(
  picture: string,
  path: UploadPath = '/upload/uploadFile',
  fields: Record<string, string> = {},
): Promise<string> {
  if (!isLocal(picture)) return picture
  const { code, msg, data } = await uploadToStorage(path, picture, fields)
  if (code === replyCodes.done && data?.uploadFilePath) return data.uploadFilePath
  toast(msg || '图片上传失败，请检查图片或者您的网络环境')
  return ''
}

/** One picture, chosen and uploaded. "": there was none, or it failed and the user has been told. */
export async function newPicture(path?: UploadPath, fields?: Record<string, string>) {
  const [picture] = await choosePictures()
  return picture ? whileBusy(() => uploadPicture(picture.src, path, fields), '图片上传中') : ''
}

/** Uploads a video with its first frame. Nothing: it failed, and the user has been told. */
export async function uploadVideo(
  video: { src: string; cover?: string },
  options: { onProgress?: (part: number) => void; signal?: AbortSignal } = {},
): Promise<{ localAddress: string; taskId: string } | undefined> {
  const cover = video.cover ? await (await fetch(video.cover)).blob() : undefined
  const fields = { localAddress: video.src, ...(cover ? { cover } : {}) }
  const reply = await uploadToStorage('/uploadVideo/uploadFile', video.src, fields, options)
  const { localAddress, taskId = '' } = reply.data ?? {}
  if (reply.code === replyCodes.done && localAddress) return { localAddress, taskId }
  toast(reply.msg || '视频上传失败，请重试')
  return undefined
}

type ExportStyle = 'dialog' | 'toast' | 'customer'

/** Fetches a spreadsheet, keeps it among the saved files and tells how it went. */
export const downloadExport = <P extends SheetPath>(
  path: P,
  fields: SentTo<P>,
  style: ExportStyle = 'dialog',
) => whileBusy(() => fetchExport(`${config.baseUrl}${path}?${queryOf(fields)}`, style), '导出中')

async function fetchExport(address: string, style: ExportStyle): Promise<void> {
  let saved: string
  try {
    const reply = await fetch(address, {
      headers: requestHeaders(),
      signal: timeLimit(patience),
    })
    // A refusal comes as a reply like any other, and must not be kept as a spreadsheet.
    const refused = reply.headers.get('content-type')?.includes('json')
    if (reply.status === 403) return toast(await reply.text())
    if (reply.status !== 200 || refused) return toast('暂无可导出订单')
    saved = await keepFile(exportName(reply, address), await reply.blob())
  } catch {
    return toast('导出失败，请重试')
  }
  if (style === 'toast') return toast('导出成功')
  const question =
    style === 'dialog'
      ? ask(`已成功导出至${saved}`, { title: '导出成功' })
      : ask(`导出成功,地址：${saved},是否现在打开?`)
  // Not awaited: the mask ends when the outcome is shown.
  void question.then((open) => (open ? openFile(saved) : undefined))
}

/** The server's name for it, or one from the operation: "exportOrder.xlsx". */
function exportName(reply: Response, address: string) {
  const given = /filename\*?=(?:UTF-8'')?"?([^";]+)/i.exec(
    reply.headers.get('content-disposition') ?? '',
  )?.[1]
  if (given) return decodeURIComponent(given)
  return `${new URL(address, location.href).pathname.split('/').pop()}.xlsx`
}
