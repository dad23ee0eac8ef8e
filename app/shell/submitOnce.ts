import { ref } from 'vue'

/**
 * Sends once, however often it is tapped: further calls do nothing until the first has ended, and
 * none does anything any more when it answered true, since the screen is leaving then.
 *
 * `submit.busy` is true meanwhile, for the button.
 */
export function useSubmitOnce<A extends unknown[]>(work: (...args: A) => Promise<unknown>) {
  const busy = ref(false)
  let done = false
  const submit = async (...args: A): Promise<void> => {
    if (busy.value || done) return
    busy.value = true
    try {
      done = (await work(...args)) === true
    } finally {
      busy.value = false
    }
  }
  return Object.defineProperty(submit, 'busy', { get: () => busy.value }) as typeof submit & {
    readonly busy: boolean
  }
}
