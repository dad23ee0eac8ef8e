import { reactive, ref } from 'vue'
import { toast } from '@/shell/feedback'

/** "全选" takes no more than these. */
const most = 20
const tooMany = () => toast(`一次最多选择${most}个`)

interface Shown {
  rows: { shopProductId: string }[]
  tail: { end: boolean }
  more: () => Promise<unknown>
}

/** Products that are chosen from a list: the first twenty by one tap, others one by one. */
export function useBatchChoice(list: Shown, { singles = Infinity } = {}) {
  const marked = ref(new Set<string>())
  const all = ref(false)
  const idsShown = () => list.rows.map(({ shopProductId }) => shopProductId)

  function clear() {
    marked.value.clear()
    all.value = false
  }

  return reactive({
    marked,
    all,
    /** In the order of the list. */
    ids: () => idsShown().filter((id) => marked.value.has(id)),
    clear,
    toggle(id: string) {
      if (marked.value.delete(id)) return
      if (marked.value.size >= singles) return tooMany()
      marked.value.add(id)
    },
    async toggleAll() {
      if (all.value) return clear()
      all.value = true
      // All are those of the list, whether or not somebody has scrolled there.
      if (idsShown().length < most && !list.tail.end) await list.more()
      const ids = idsShown()
      if (ids.length > most) tooMany()
      for (const id of ids.slice(0, most)) marked.value.add(id)
    },
  })
}
