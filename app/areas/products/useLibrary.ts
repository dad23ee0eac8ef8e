import type { ColorSizeLibrary } from '@contract/families/labelApi'
import { store } from '@/session/store'
import { useReading } from '@/server/reading'
import { request, succeeded, type RequestOptions } from '@/server/request'

const read = (options?: RequestOptions) =>
  request.get('/api/labelApi/doGetColorAndSize', {}, options)

/** As it was last read, and whose it is: its screens show it at once, and without a connection. */
let last: { userId: string; library: ColorSizeLibrary } | undefined

/** For an editor whose screens will need it soon. */
export async function readLibraryAhead() {
  const { userId } = store.userInfo
  const reply = await read({ quiet: true })
  if (succeeded(reply)) last = { userId, library: reply.data }
}

/** The seller's own colours and sizes; `use` runs whenever there are others than before. */
export function useLibrary(use = () => {}) {
  const { userId } = store.userInfo
  const known = last?.userId === userId ? last.library : undefined
  let quiet = known !== undefined
  const reading = useReading(() => read({ quiet }))
  const library = reading.data
  library.value = known

  async function load() {
    await reading.load()
    if (!library.value || reading.failed.value) return
    last = { userId, library: library.value }
    use()
  }
  /** Marks made before the reply stay, unless the library has changed. */
  async function refresh() {
    const before = JSON.stringify(known)
    // The screen is set up by then.
    await Promise.resolve()
    use()
    await reading.load()
    quiet = false
    if (JSON.stringify(library.value) === before) return
    last = { userId, library: library.value! }
    use()
  }
  if (known) void refresh()
  else void load()
  return { library, failed: reading.failed, load }
}
