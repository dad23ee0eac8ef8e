import { computed, ref } from 'vue'
import type { CategoryLabel } from '@contract/families/labelApi'
import { useBar, useDraft } from '@/shell/screen'
import { mayI } from '@/session/account'
import { useLastSeen } from '@/session/lastSeen'
import { useViewedShop } from '@/session/viewedShop'
import { request, succeeded } from '@/server/request'

const known = new Map<string, CategoryLabel[]>()

/** The categories of the shop in view, one group at a time; some may be marked, across groups. */
export function useShopCategories() {
  const shop = useViewedShop()
  const { last, keep } = useLastSeen(known)
  const tree = ref(last)
  const failed = ref(false)
  const chosen = useDraft('group', 0)
  const place = computed(() => Math.min(chosen.value, (tree.value?.length ?? 1) - 1))
  const marked = ref(new Set<string>())

  async function load() {
    failed.value = false
    const fields = { shopUserId: shop.othersid }
    const reply = await request.get('/api/shoppingMall/doGetShopLabel', fields, {
      quiet: tree.value !== undefined,
    })
    if (!succeeded(reply)) return (failed.value = !tree.value)
    tree.value = reply.data.labelList
    keep(tree.value)
    marked.value.clear()
  }

  return {
    tree,
    failed,
    load,
    place,
    group: computed(() => tree.value?.[place.value]),
    chooseGroup: (at: number) => (chosen.value = at),
    marked,
    mark: ({ labelId }: CategoryLabel) => marked.value.delete(labelId) || marked.value.add(labelId),
    markedNames: () =>
      (tree.value ?? [])
        .flatMap(({ labelList }) => labelList)
        .filter(({ labelId }) => marked.value.has(labelId))
        .map(({ labelName }) => labelName),
  }
}

/** The bar's buttons 设置, 多选, 确定 and 取消, the last two while several categories are chosen. */
export function useSelectionMode() {
  const shop = useViewedShop()
  const bar = useBar()
  const selecting = ref(false)

  function showButtons() {
    const settings = shop.isOwn && mayI('manage') && !selecting.value
    const shown = [settings, !selecting.value, selecting.value, selecting.value]
    shown.forEach((visible, index) => bar.setButton(index, { hidden: !visible }))
  }
  showButtons()

  return {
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
