import { reactive, ref } from 'vue'

/** Favourites on their way into one card, in the order in which they were chosen. */
export function useFavouriteChoice(rows: () => { productId: string }[]) {
  const ids = ref<string[]>([])
  const all = ref(false)
  const leave = (id: string) => (ids.value = ids.value.filter((other) => other !== id))

  return reactive({
    ids,
    /** "全选" was tapped last; what comes later is chosen by itself. */
    all,
    leave,
    toggle(id: string) {
      if (ids.value.includes(id)) leave(id)
      else ids.value = [...ids.value, id]
    },
    toggleAll() {
      all.value = !all.value
      const shown = rows().map(({ productId }) => productId)
      ids.value = all.value ? [...new Set([...ids.value, ...shown])] : []
    },
  })
}
