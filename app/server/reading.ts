import { ref, type Ref } from 'vue'
import { succeeded, type Reply } from './request'

/**
 * One record that a screen shows, for `ReadWaiting`. What is there stays while it is read again, and
 * replies to an older question are dropped.
 */
export function useReading<Data>(read: () => Promise<Reply<Data>>) {
  const data = ref() as Ref<Data | undefined>
  const failed = ref(false)
  let question = 0

  async function load() {
    const asked = ++question
    failed.value = false
    const reply = await read()
    if (asked !== question) return
    if (succeeded(reply)) data.value = reply.data
    else failed.value = true
  }
  return { data, failed, load }
}
