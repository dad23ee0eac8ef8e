import { computed, ref, watch, type Ref } from 'vue'
import { replyCodes } from '@contract/reply'
import { succeeded, type Reply, type RequestOptions } from './request'
import { whileBusy } from '@/shell/feedback'

interface ReadingOptions<Data, First> {
  /** Stands there until something newer has come. */
  first?: First
  /** Hears what has come, in time for the same rendering. */
  onRead?: (data: Data) => void
}

/** Why a reading failed: true when the server wasn't reached, its own words when it refused. */
export const failureOf = ({ code, msg }: Reply<unknown>): true | string =>
  (code === replyCodes.refused && msg) || true

/**
 * One record that a screen shows, for `ReadWaiting`. What is there stays while it is read again, and
 * replies to an older question are dropped.
 *
 * `load({ quiet: true })` is for reads that nobody tapped for; `read` passes it on to the request. It waits
 * for the answer that is on its way: where people talk all the time, none would ever count on a slow line.
 */
export function useReading<Data, Options extends RequestOptions, First extends Data | undefined>(
  read: (options: Options) => Promise<Reply<Data>>,
  { first, onRead }: ReadingOptions<Data, First> = {},
) {
  const data = ref(first) as Ref<Data | First>
  /** The last reading, as `failureOf` tells it. */
  const failed = ref<boolean | string>(false)
  const refusal = computed(() => (typeof failed.value === 'string' ? failed.value : ''))
  let question = 0
  let answer: Promise<Reply<Data>> | undefined
  let later: Promise<Data | undefined> | undefined

  /** Answers what has come; nothing when it failed, or was asked anew meanwhile. */
  const load = (options = {} as Options): Promise<Data | undefined> =>
    options.quiet && answer ? (later ??= askLater(options)) : ask(options)

  async function askLater(options: Options) {
    while (answer) await answer
    later = undefined
    return ask(options)
  }

  async function ask(options: Options): Promise<Data | undefined> {
    const asked = ++question
    failed.value = false
    answer = read(options)
    const reply = await answer
    if (asked !== question) return undefined
    answer = undefined
    if (succeeded(reply)) {
      data.value = reply.data
      onRead?.(reply.data)
      return data.value
    }
    failed.value = failureOf(reply)
    return undefined
  }
  return { data, failed, refusal, load }
}

/**
 * What a tap needs while the screen still reads it: covers the screen until it is there. Nothing where it
 * doesn't come; then the screen says why.
 */
export async function whenRead<T>(value: () => T | undefined, failed: () => unknown) {
  const over = () => value() !== undefined || Boolean(failed())
  if (!over())
    await whileBusy(
      () => new Promise<void>((read) => watch(over, () => read(), { once: true, flush: 'sync' })),
    )
  return value()
}
