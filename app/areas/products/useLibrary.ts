import { ref } from 'vue'
import type { ColorSizeLibrary } from '@contract/families/labelApi'
import { request, succeeded } from '@/utils/request'

/** The seller's own colours and sizes; `use` runs after every reading of them. */
export function useLibrary(use: (library: ColorSizeLibrary) => void, productId?: string) {
  const library = ref<ColorSizeLibrary>()
  const failed = ref(false)
  async function load() {
    failed.value = false
    const reply = await request.get('/api/labelApi/doGetColorAndSize', { productId })
    if (!succeeded(reply)) return void (failed.value = true)
    library.value = reply.data
    use(reply.data)
  }
  void load()
  return { library, failed, load }
}
