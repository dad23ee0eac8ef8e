import { computed, effectScope, onScopeDispose, shallowReactive, watch } from 'vue'
import { sharePage } from '@contract/rules/shareLinks'
import { config } from '@/shell/config'
import { onShow } from '@/shell/screen'
import { topScreen } from '@/shell/stack'
import { device } from './device'
import { writeLog } from './log'
import { cardPicture } from './pictureAddress'

/** A link with what is seen of it in a chat: its first line is the title. */
interface LinkCard {
  title: string
  image: string
  /** Page of the mini program with its query, "pages/home/home?share=9&id=…", or "/…" of this app. */
  path: string
}

/** WeChat's own browser scans and sends cards for pages whose operator has an account there. */
export const wechatHelps = device.inWechat && config.wechat.account

/** Names in a link are encoded too, but only once. */
const whole = (address: string) => new URL(address, config.publicUrl).href

export async function setWechatCard({ title, image, path }: LinkCard) {
  const { setPageCard } = await import('./wechatPage')
  const [first = '', ...rest] = title.split('\n')
  // A picture that the phone has drawn has no address.
  const picture = /^(data|blob):/.test(image) || !image ? '/icons/512.png' : cardPicture(image)
  await setPageCard({
    title: first || 'Velvora',
    desc: rest.join(' ') || 'Velvora',
    link: whole(path.startsWith('/') ? path : sharePage(path, config.publicUrl)),
    imgUrl: whole(picture),
  })
}

/** The cards of the open screens, the one that was shown last at the end. */
const cards = shallowReactive<(() => LinkCard | undefined)[]>([])

/** While a screen is open WeChat's "···" sends its card, unless one above it has its own. */
export function useWechatCard(card: () => LinkCard | undefined) {
  if (!wechatHelps) return
  const leave = () => {
    if (cards.includes(card)) cards.splice(cards.indexOf(card), 1)
  }
  onShow(() => {
    leave()
    cards.push(card)
  })
  onScopeDispose(leave)
  follow?.()
}

/** Once for the whole app, and not only as long as the screen that came first. */
let follow: (() => void) | undefined = () => {
  follow = undefined
  const present = computed(() => {
    const made = cards.map((card) => card()).filter((card) => card !== undefined)
    // Set anew with each screen: it may count for one address alone, or something else was shared.
    return JSON.stringify([made.at(-1), topScreen()?.id])
  })
  effectScope(true).run(() =>
    watch(
      present,
      (text) => {
        const [card] = JSON.parse(text) as [LinkCard | null]
        if (card) setWechatCard(card).catch((error) => writeLog(`微信分享: ${error}`))
      },
      { immediate: true },
    ),
  )
}
