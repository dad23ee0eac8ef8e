import { sharePage } from '@contract/rules/shareLinks'
import { tell, toast, whileBusy } from '@/shell/feedback'
import { config } from '@/shell/config'
import { loadRest } from '@/shell/rest'
import { device } from './device'
import { writeLog } from './log'
import { openOverlay } from './overlay'
import { storage } from './storage'
import { wechatHelps, setWechatCard } from './wechatCard'

export interface WechatShare {
  /** "card": a mini-program card, "link": a web page, "picture", "video" or "text". */
  kind: 'card' | 'link' | 'picture' | 'video' | 'text'
  title?: string
  text?: string
  image?: string
  /** Several pictures in place of `image`. */
  images?: string[]
  /** Page of the mini program with its query, "pages/home/home?share=9&id=…". */
  path?: string
  /** Address of the web page or of the video. */
  href?: string
  /** One chat, the Moments, or the favourites. */
  scene?: 'chat' | 'moments' | 'favorite'
}

/**
 * Sends something to WeChat. Outside its browser a window shows what goes there, and hands it to the
 * phone's own menu, or its link and code to whoever sends them on. False: WeChat refused, and the user
 * has been told.
 */
export async function shareToWechat(share: WechatShare): Promise<boolean> {
  await loadRest()
  const isLink = share.kind === 'card' || share.kind === 'link'
  if (wechatHelps && isLink && share.path) return shareByMenu(share, share.path)
  const link = share.href ?? (share.path ? sharePage(share.path, config.publicUrl) : '')
  const shared = storage.get<object[]>('wechatShares') ?? []
  const { image = '', images = [], ...rest } = share
  // A drawn picture is too large to be remembered.
  const kept = { ...rest, image: image.startsWith('data:') ? '' : image, link, time: Date.now() }
  storage.set('wechatShares', [kept, ...shared].slice(0, 20))
  if (share.kind === 'picture' && device.inWechat)
    await openOverlay('keepByHand', {
      list: images.length ? images : [image],
      hint: '长按图片，发送给朋友或保存图片',
    })
  else await openOverlay('wechatShare', { share, link })
  return true
}

/** No call opens WeChat's own menu, but it sends the card that was set before. */
async function shareByMenu({ title = '', image = '', scene }: WechatShare, path: string) {
  try {
    await whileBusy(() => setWechatCard({ title, image, path }))
  } catch (error) {
    writeLog(`微信分享: ${error}`)
    toast('分享失败，请重试')
    return false
  }
  const to = scene === 'moments' ? '分享到朋友圈' : '发送给朋友'
  await tell(`点右上角"···"，选择"${to}"`, { title: '分享' })
  return true
}

export const miniProgramCard = (card: { title: string; image: string; path: string }) =>
  shareToWechat({ kind: 'card', ...card })
