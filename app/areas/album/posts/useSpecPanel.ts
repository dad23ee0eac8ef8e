import { reactive } from 'vue'
import type { PostSpecDetail } from '@contract/families/productAlbumApi'
import { whileBusy } from '@/shell/feedback'
import { succeeded } from '@/server/request'
import { readSpecs } from './reads'

/**
 * "价格库存" of a list of posts. The host shows it, best as a chunk of its own:
 *
 *     const specs = useSpecPanel()
 *     <SpecPanelSheet v-if="specs.of" v-model:show="specs.shown" :specs="specs.of" />
 */
export function useSpecPanel() {
  const panel = reactive({
    shown: false,
    of: undefined as PostSpecDetail | undefined,
    async open(postId: string) {
      const reply = await whileBusy(() => readSpecs(postId))
      if (succeeded(reply)) Object.assign(panel, { of: reply.data, shown: true })
    },
  })
  return panel
}
