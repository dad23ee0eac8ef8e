import type { ColorSizeLibrary } from '@contract/families/labelApi'
import { useReading } from '@/utils/reading'
import { request } from '@/utils/request'

/** The seller's own colours and sizes; `use` runs after every reading of them. */
export function useLibrary(use: (library: ColorSizeLibrary) => void, productId?: string) {
  const reading = useReading(() => request.get('/api/labelApi/doGetColorAndSize', { productId }))
  async function load() {
    await reading.load()
    if (reading.data.value && !reading.failed.value) use(reading.data.value)
  }
  void load()
  return { library: reading.data, failed: reading.failed, load }
}
