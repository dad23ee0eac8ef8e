import { ask, tell, toast } from '@/shell/feedback'
import { device, openSettings } from '@/platform/device'
import { download } from '@/platform/files'
import { openOverlay } from '@/platform/overlay'
import { shareFiles } from '@/platform/systemShare'
import { timeLimit } from '@/shell/timeLimit'

/**
 * "byHand": the phone keeps nothing by a call, so a window shows the pictures to be kept by a long
 * press or one more tap; "left": the user closed the phone's own window.
 */
export type Kept = 'saved' | 'byHand' | 'left' | 'failed'

/**
 * Saves pictures or videos on the phone, one after another, in their order. The first failure ends
 * it. It says nothing; `saveAndTell`, `savaImg` and `savaVideo` have the words.
 */
async function saveToAlbum(list: string[]): Promise<Kept> {
  if (!list.length) return 'saved'
  if (device.inWechat) return keepByHand(list)
  const files: File[] = []
  for (const [index, address] of list.entries()) {
    const file = await fetched(address, index).catch(() => undefined)
    if (!file) return 'failed'
    if (device.system === 'iOS') files.push(file)
    else download(file, file.name)
  }
  if (!files.length) return 'saved'
  const result = await shareFiles(files)
  if (result === 'impossible') return keepByHand(list)
  if (result === 'shared') return 'saved'
  return result === 'later' ? 'byHand' : 'left'
}

async function fetched(address: string, index: number) {
  const reply = await fetch(address, { signal: timeLimit(60_000) })
  if (!reply.ok) throw new Error(String(reply.status))
  const file = await reply.blob()
  const ending =
    file.type.split(/[/+]/)[1]?.replace('jpeg', 'jpg').replace('quicktime', 'mov') ?? 'jpg'
  return new File([file], `velvora-${Date.now()}-${index + 1}.${ending}`, { type: file.type })
}

/** Not awaited: the caller's mask ends, and the window stays until it is closed. */
function keepByHand(list: string[]): Kept {
  const isFilm = /\.(mp4|mov|webm)(\?|$)/.test(list[0]!)
  if (isFilm) void tell('请点右上角"···"，选择在浏览器中打开后再保存视频')
  else void openOverlay('keepByHand', { list })
  return 'byHand'
}

/** Saves, and says `done` or what was in the way; `tellFailure` where a screen has its own words. */
export async function saveAndTell(
  list: string[],
  done: string,
  { icon, tellFailure = tellAlbumFailure }: { icon?: 'success'; tellFailure?: () => unknown } = {},
): Promise<Kept> {
  const kept = await saveToAlbum(list)
  if (kept === 'saved') toast(done, { icon })
  if (kept === 'failed') void tellFailure()
  return kept
}

/** Saves a post's pictures; its text has been copied before. */
export const savaImg = (list: string[]) => saveAndTell(list, '已保存至相册，文案已自动复制')
export const savaVideo = (address: string) => saveAndTell([address], '保存成功')

/** Not awaited by the savers, so that a mask around them ends before the question. */
async function tellAlbumFailure() {
  const text = '相册权限已关闭，需要允许访问你的"相册"权限，才可正常使用'
  if (await ask(text, { title: '保存失败', ok: '去设置' })) await openSettings()
}
