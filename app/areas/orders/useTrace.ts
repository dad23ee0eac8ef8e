/*
 * Turns the server's tracking reply into a trace whose entries have day and clock apart, and keeps
 * a reading of a parcel's newest step. The getter is watched: a change that leaves both code and
 * number filled starts a reading, and its reply, cut to one entry, goes through `traceFor`.
 */
import { computed, watch } from 'vue'
import type { TrackingResult } from '@contract/families/mallOrderApi'
import { wordOf } from '@contract/rules/steps'
import { trackingStates, type TrackingState } from '@contract/rules/tracking'
import { useReading } from '@/server/reading'
import { request } from '@/server/request'
import { translated } from '@/server/words'

export interface Parcel {
  logisticsCode: string
  logisticsNumber: string
  phone?: string
}

export interface ParcelTrace {
  /** The receiving address, where it is told. */
  address?: string
  state?: TrackingState
  /** The newest entry first. */
  list: { day: string; clock: string; context: string }[]
}

export const traceFor = (
  address: string | undefined,
  { state, list }: TrackingResult,
): ParcelTrace => ({
  address,
  state: wordOf(trackingStates, state),
  list: list.map(({ time, context }) => {
    // "Monday 10:20" becomes the day "Monday" and the clock "10:20"; without a space the clock
    // stays empty.
    const [day = '', clock = ''] = time.split(' ')
    return { day, clock, context }
  }),
})

/** The latest step of a parcel, read anew with whatever it follows from; nothing is asked without a number. */
export function useLatestStep(wanted: () => { parcel: Parcel; address: string }) {
  const isSent = computed(() => {
    const { logisticsCode, logisticsNumber } = wanted().parcel
    return !!logisticsCode && !!logisticsNumber
  })
  const { data, failed, load } = useReading(async () => {
    const { parcel, address } = wanted()
    const path = '/api/mallOrderApi/doGetKuaiDi'
    return translated(await request.get(path, { ...parcel }, { quiet: true }), (found) =>
      traceFor(address, { ...found, list: found.list.slice(0, 1) }),
    )
  })
  watch(wanted, () => isSent.value && load(), { immediate: true })
  // Data read for an earlier parcel may still be held once the number is gone, so it is hidden
  // here.
  const trace = computed(() => (isSent.value ? data.value : undefined))
  return { isSent, trace, failed, load }
}
