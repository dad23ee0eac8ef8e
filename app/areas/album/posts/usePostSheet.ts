import { reactive } from 'vue'
import { whileBusy } from '@/shell/feedback'
import { succeeded } from '@/server/request'
import { readSpecs, type Specs } from './reads'

/**
 * A sheet with the colours and sizes of a post, read anew for each opening: "价格库存" and the buying
 * sheet. The host shows them, best as chunks of their own:
 *
 *     const specs = usePostSheet()
 *     <SpecPanelSheet v-if="specs.of" v-model:show="specs.shown" :specs="specs.of" />
 *
 *     const buying = usePostSheet()
 *     <BuyingSheet v-if="buying.of" v-model:show="buying.shown" :specs="buying.of" />
 */
export function usePostSheet() {
  const sheet = reactive({
    shown: false,
    of: undefined as Specs | undefined,
    async open(postId: string) {
      const reply = await whileBusy(() => readSpecs(postId))
      if (!succeeded(reply)) return
      sheet.of = reply.data
      sheet.shown = true
    },
  })
  return sheet
}
