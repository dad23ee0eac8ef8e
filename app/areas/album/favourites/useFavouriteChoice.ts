import { computed, reactive, ref } from 'vue'

/** Favourites on their way into one card, in the order in which they were chosen. */
export function useFavouriteChoice(rows: () => { productId: string }[]) {
  const ids = ref<string[]>([])
  const shown = () => rows().map(({ productId }) => productId)
  const all = computed(() => !!ids.value.length && shown().every((id) => ids.value.includes(id)))
  const leave = (id: string) => (ids.value = ids.value.filter((other) => other !== id))

  return reactive({
    ids,
    /** Favourites that come later aren't chosen yet. */
    all,
    leave,
    toggle(id: string) {
      if (ids.value.includes(id)) leave(id)
      else ids.value = [...ids.value, id]
    },
    toggleAll() {
      ids.value = all.value ? [] : [...new Set([...ids.value, ...shown()])]
    },
  })
}
