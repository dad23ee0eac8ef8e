import { reactive, ref } from 'vue'
import { toast } from '@/shell/feedback'

/** "全选" takes no more than these. */
const most = 20
const tooMany = () => toast(`一次最多选择${most}个`)

/** Products that are chosen from a list: the first twenty by one tap, others one by one. */
export function useBatchChoice(
  shown: () => { shopProductId: string }[],
  { singles = Infinity } = {},
) {
  const marked = ref(new Set<string>())
  const all = ref(false)
  const idsShown = () => shown().map(({ shopProductId }) => shopProductId)

  return reactive({
    marked,
    all,
    /** In the order of the list. */
    ids: () => idsShown().filter((id) => marked.value.has(id)),
    clear() {
      marked.value.clear()
      all.value = false
    },
    toggle(id: string) {
      if (marked.value.delete(id)) return
      if (marked.value.size >= singles) return tooMany()
      marked.value.add(id)
    },
    toggleAll() {
      all.value = !all.value
      const ids = idsShown()
      if (all.value && ids.length > most) tooMany()
      for (const id of ids.slice(0, most))
        if (all.value) marked.value.add(id)
        else marked.value.delete(id)
    },
  })
}
