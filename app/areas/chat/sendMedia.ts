/*
 * Gets pictures, films, voices and animated throws into a conversation. Chosen or recorded media
 * go through `stored`, which uploads them and answers an address, or "" when there is none;
 * `chat.send` is called only with an address. Throws skip the upload, because their files already
 * have an address under `baseUrl`.
 */
import { replyCodes } from '@contract/reply'
import type { RoomKind } from './rooms'
import type { Room } from './useRoom'
import type { Sound } from '@/platform/audio'
import { choosePictures } from '@/platform/pictures'
import { chooseVideo } from '@/platform/video'
import { uploadToStorage, type UploadPath } from '@/server/upload'
import { config } from '@/shell/config'
import { ask, toast, whileBusy } from '@/shell/feedback'

const two = (value: number) => String(value).padStart(2, '0')
/**
 * 75 seconds give 1 whole minute and a rest of 15, so "01:15".
 */
const durationText = (seconds: number) => `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`

async function stored(
  local: string,
  path: UploadPath = '/chat/upload/uploadFile',
  /** A film's first frame. */
  cover = '',
) {
  const more: Record<string, Blob> = cover ? { cover: await (await fetch(cover)).blob() } : {}
  // Goes round again only when the reply has no code and the user agrees to resend; a refusal
  // shows its message and ends in "".
  for (;;) {
    const { code, msg, data } = await uploadToStorage(path, local, more)
    if (code === replyCodes.done && data?.uploadFilePath) return data.uploadFilePath
    if (code) toast(msg || '发送失败，请重试')
    // The connection failed. What was recorded or chosen is there but once.
    else if (await ask(msg, { ok: '重新发送' })) continue
    return ''
  }
}

/** Sends pictures, films and voices: each leaves as soon as it is stored, and what the connection failed goes again. */
export function mediaOf(chat: Pick<Room, 'send'>, kind: RoomKind) {
  const throwOne = (files: string[]) => {
    // `Math.random()` stays below 1, so the index stays inside the list: with three files, 0.9
    // gives 2.7 and so 2.
    const file = files[Math.floor(Math.random() * files.length)]
    const address = `${config.baseUrl}/static/chat/emoji/${file}.gif?${Date.now()}`
    chat.send('picture', address)
  }
  return {
    async pictures() {
      const chosen = await choosePictures({ count: kind.pictures })
      if (!chosen.length) return
      await whileBusy(async () => {
        // One upload after the other keeps the order of choice; a picture that yields "" is left
        // out and the next one still goes.
        for (const { src } of chosen) {
          const address = await stored(src)
          if (address) chat.send('picture', address)
        }
      }, '上传中')
    },
    async video() {
      const film = await chooseVideo()
      if (!film) return
      // Checked before the upload: 29 seconds pass, 30 don't, and either limit alone is enough to
      // refuse.
      if (film.seconds >= 30 || film.size >= 32_000_000) return toast('视频文件过大')
      const address = await whileBusy(() => stored(film.src, undefined, film.cover), '发送视频中')
      if (address) chat.send('video', address)
    },
    async voice({ src, seconds }: Sound) {
      const address = await stored(src, '/chat/upload/chatUploadByAcc')
      if (address) chat.send('voice', address, durationText(seconds))
    },
    throwHand: () => throwOne(['shitou', 'jiandao', 'bu']),
    throwDie: () => throwOne(['1', '2', '3', '4', '5', '6'].map((value) => `touzi${value}`)),
  }
}
