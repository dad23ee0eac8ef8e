import { smallPicture, videoCover } from '@/platform/pictureAddress'
import { shareToWechat } from '@/platform/share'
import { toast } from '@/shell/feedback'
import { saveAndTell } from '@/session/album'
import type { ProductShareData } from './shareRecords'

/** Pictures or a film with the words that go along. */
type Media = Pick<ProductShareData, 'albumType' | 'content' | 'imageList' | 'video'>

const isVideo = ({ albumType }: Media) => ['1', '3'].includes(String(albumType))

/** The picture on its card. */
export const cardCover = (media: Media) =>
  isVideo(media) ? videoCover(media.video ?? '') : smallPicture(media.imageList[0] ?? '')

type Scene = 'chat' | 'moments'
const sendPictures = (text: string, images: string[], scene: Scene) =>
  shareToWechat({ kind: images.length ? 'picture' : 'text', text, images, scene })

/** `images` stand for the pictures of the record, with the code on them. */
export function toFriend(media: Media, images = media.imageList) {
  const { content: text, video: href } = media
  if (text) toast('文本已复制，请手动粘贴至输入框')
  return isVideo(media)
    ? shareToWechat({ kind: 'video', text, href })
    : sendPictures(text, images, 'chat')
}

export const toMoments = (media: Media, images = media.imageList) =>
  isVideo(media)
    ? saveAndTell([media.video ?? ''], '视频已保存至相册,请前往朋友圈发布')
    : sendPictures(media.content, images, 'moments')
