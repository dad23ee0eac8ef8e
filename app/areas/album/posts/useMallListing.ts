import { reactive } from 'vue'
import { refusalOf } from '@contract/rules/account'
import { leadToFriends } from '@/areas/people/friendsGoods'
import '@/areas/products/events'
import type { PricedSize } from '@/areas/products/typedPrice'
import { emitEvent } from '@/shell/events'
import { ask, toast, whileBusy } from '@/shell/feedback'
import { useScreen } from '@/shell/screen'
import { account, mayI } from '@/session/account'
import { request, succeeded } from '@/server/request'
import { sizesToList } from './mallPrices'
import { readSpecs, type Specs } from './reads'

interface Host {
  done: string
  icon?: 'success'
  /** The editor that completes a post leads on to the mall. */
  completes?: 'mall'
}
const hosts = {
  cards: { done: '已成功上架到商城', completes: 'mall' },
  category: { done: '上架成功', icon: 'success' },
  editor: { done: '已成功上架商城' },
} as const satisfies Record<string, Host>

/**
 * Puts own posts onto the mall front. The host shows the sheet, best as a chunk of its own:
 *
 *     const mall = useMallListing('cards')
 *     <MallListingSheet v-if="mall.of" v-model:show="mall.shown" :specs="mall.of" :list="mall.list" />
 */
export function useMallListing(
  name: keyof typeof hosts,
  { onListed }: { onListed?: () => void } = {},
) {
  const host: Host = hosts[name]
  const { openScreen } = useScreen()
  const sheet = reactive({
    shown: false,
    of: undefined as Specs | undefined,
    /** Asks first. */
    async start(id: string) {
      const { kind } = account()
      if (kind === 'buyer') {
        toast('请先开通商城')
        return openScreen('pages/login/choseident')
      }
      if (!mayI('publish')) return leadToFriends(refusalOf(kind, 'publish'))
      if (await ask('是否上架到商城')) await sheet.offer(id)
    },
    /** Says what a post lacks, and leads to where it can be completed. */
    async offer(id: string) {
      const lacking =
        '上架的商品必须有：\n货号、颜色、尺码、价格\n该商品信息不全，\n请前往商品编辑完善'
      if ((await sheet.open(id)) || !(await ask(lacking, { ok: '现在就去完善' }))) return
      openScreen('pages/essay/redactEssay', { id, isMe: true, types: host.completes })
    },
    /** Answers false where the post lacks something that the mall needs. */
    async open(id: string) {
      const reply = await whileBusy(() => readSpecs(id, { mall: true }))
      if (!succeeded(reply)) return true
      if (!sizesToList(reply.data).length) return false
      sheet.of = reply.data
      sheet.shown = true
      return true
    },
    async list(sizes: PricedSize[]) {
      const list = sizes.map(({ size, price }) => ({ size, price }))
      const fields = { productId: sheet.of!.id, list }
      const reply = await request.postJson('/api/shoppingMall/addShopProductA', fields)
      if (!succeeded(reply)) return
      toast(host.done, { icon: host.icon })
      sheet.shown = false
      emitEvent('addProduct')
      onListed?.()
    },
  })
  return sheet
}
