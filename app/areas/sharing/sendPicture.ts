import { shareToWechat } from '@/platform/share'
import { shareFiles } from '@/platform/systemShare'
import { toast, whileBusy } from '@/shell/feedback'

/** Hands a picture to the phone's share sheet, or where there is none to WeChat. */
export async function sendPicture(address: string) {
  const file = await whileBusy(async () => (await fetch(address)).blob()).catch(() => undefined)
  if (!file?.type.startsWith('image/')) return toast('分享失败,请重试')
  const result = await shareFiles([new File([file], 'velvora.jpg', { type: file.type })])
  if (result === 'impossible') await shareToWechat({ kind: 'picture', image: address })
}
