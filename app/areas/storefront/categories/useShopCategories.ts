import { computed, ref } from 'vue'
import type { CategoryLabel } from '@contract/families/labelApi'
import { useBar, useDraft } from '@/shell/screen'
import { mayI } from '@/session/account'
import { useLastSeen } from '@/session/lastSeen'
import { useViewedShop } from '@/session/viewedShop'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'

const known = new Map<string, { labelList: CategoryLabel[] }>()

/** The categories of the shop in view, one group at a time; some may be marked, across groups. */
export function useShopCategories() {
  const shop = useViewedShop()
  const { last, keep } = useLastSeen(known)
  const reading = useReading(
    (options) =>
      request.get('/api/shoppingMall/doGetShopLabel', { shopUserId: shop.othersid }, options),
    {
      first: last,
      onRead: keep,
    },
  )
  const tree = computed(() => reading.data.value?.labelList)
  const chosen = useDraft('group', 0)
  const place = computed(() => Math.min(chosen.value, (tree.value?.length ?? 1) - 1))
  const marked = ref(new Set<string>())

  return {
    tree,
    failed: reading.failed,
    load: () => reading.load({ quiet: tree.value !== undefined }),
    place,
    group: computed(() => tree.value?.[place.value]),
    chooseGroup: (at: number) => (chosen.value = at),
    marked,
    mark: ({ labelId }: CategoryLabel) => marked.value.delete(labelId) || marked.value.add(labelId),
    markedLabels: () =>
      (tree.value ?? [])
        .flatMap(({ labelList }) => labelList)
        .filter(({ labelId }) => marked.value.has(labelId)),
  }
}

/**
 * The bar's buttons 设置, 多选, 确定 and 取消, the last two while several categories are chosen.
 * `arranges`: the viewer may set the categories up here.
 */
export function useSelectionMode() {
  const shop = useViewedShop()
  const arranges = computed(() => shop.isOwn && mayI('categories') && !mayI('resell'))
  const bar = useBar()
  const selecting = ref(false)

  function showButtons() {
    const settings = arranges.value && !selecting.value
    const shown = [settings, !selecting.value, selecting.value, selecting.value]
    shown.forEach((visible, index) => bar.setButton(index, { hidden: !visible }))
  }
  showButtons()

  return {
    arranges,
    selecting,
    start() {
      selecting.value = true
      showButtons()
    },
    end() {
      selecting.value = false
      showButtons()
    },
  }
}
